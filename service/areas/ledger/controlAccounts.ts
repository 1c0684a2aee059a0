import { balanceAccounts } from '../../../common/dictionary/accounting/party.ts'
import { tableOf } from '../../../common/dictionary/dictionary.ts'
import { badRequest } from '../../core/appError.ts'
import { demandYes } from '../../core/ask.ts'
import type { Row } from '../../core/call.ts'
import type { Db } from '../../database/database.ts'
import { sql } from '../../database/sql.ts'
import { allOf, whereConditions } from '../../entities/conditions.ts'
import type { SavingRule } from '../../entities/rules.ts'
import { standardAccounts } from '../../../common/rules/standardAccounts.ts'

/** The accounts on which the balances of parties stand. Only what changes those balances may touch them. */
export const isControlAccount = sql`(acct_code in (${standardAccounts.debtors}, ${standardAccounts.creditors})
  or acct_no in (
    select dbtr_acno from debtormst where dbtr_acno is not null and dbtr_sys_delete_flag = 0
    union select crdt_acno from creditormst where crdt_acno is not null and crdt_sys_delete_flag = 0))`

/** Refuses an account for other postings where balances stand: it would no longer show what is owed. */
export async function refuseControl(db: Db, record: Row, field: string): Promise<void> {
  const account = record[field]
  if (account && (await db.row(sql`select from accountmst where acct_no = ${account} and ${isControlAccount}`)))
    throw badRequest('{{fields}}: The balances of debtors or creditors stand on this account.', [field])
}

/** Refuses an account on which no balance can stand, as that of an expense: it would no longer show what was spent. */
export async function demandBalanceAccount(db: Db, record: Row, field: string): Promise<void> {
  const account = record[field]
  const isOne = allOf(whereConditions(tableOf('Account')!, balanceAccounts))
  if (account && !(await db.row(sql`select from accountmst where acct_no = ${account} and ${isOne}`)))
    throw badRequest('{{fields}}: No balance of a debtor or creditor can stand on this account.', [field])
}

/** A record whose account takes what documents post beside their party's balance. */
export const postedRule = (field: string): SavingRule => ({
  async follow({ db }, after, before) {
    if (after && after[field] !== before?.[field]) await refuseControl(db, after, field)
  },
})

/**
 * Whoever has gone to another bank sets the former account inactive. What debtors pay, and suppliers get, would still be
 * booked there: the new bank's account would lack it, and the cash book no longer offers the former one to move it from.
 */
export const moneyRule: SavingRule = {
  async follow(call, after, before) {
    if (!call.answers || !before?.acct_activate || !after || after.acct_activate) return
    const takesMoney = await call.db.row(sql`select from accountmst where acct_no = ${after.acct_no}
      and (acct_code in (${standardAccounts.bank}, ${standardAccounts.cash})
        or acct_no in (select dbtr_bank_acno from debtormst where dbtr_sys_delete_flag = 0
          union select crdt_bank_acno from creditormst where crdt_sys_delete_flag = 0))`)
    if (takesMoney) demandYes(call, 'isClosed', isUsed, {})
  },
}

const isUsed =
  'Receipts and payments still go to this account. If you have a new bank, answer "No" and give this account its name. Set it inactive all the same?'
