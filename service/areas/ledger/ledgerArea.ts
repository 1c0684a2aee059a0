import { AppError } from '../../core/appError.ts'
import { name, sql } from '../../database/sql.ts'
import type { SavingRule } from '../../entities/rules.ts'
import { defineArea } from '../defineArea.ts'
import { standardAccounts } from './readChart.ts'

/** A record with a balance can't be deleted. It is read after the deletion, which has waited for any posting. */
const keptWithBalance = (table: string, prefix: string): Required<Pick<SavingRule, 'follow'>> => ({
  async follow({ db }, after, before) {
    if (after) return
    const hasBalance = await db.row(sql`select from ${name(table)}
      where ${name(`${prefix}no`)} = ${before![`${prefix}no`]} and ${name(`${prefix}balance`)} <> 0`)
    if (hasBalance) throw new AppError(409, 'has_balance', 'This record has a balance and can not be deleted.')
  },
})

const accountRule: SavingRule = {
  async follow(call, after, before) {
    const isStandard = Object.values<unknown>(standardAccounts).includes(before?.acct_code)
    if (isStandard && after?.acct_code !== before!.acct_code)
      throw new AppError(409, 'standard_account', 'Documents are posted to this account: it must keep its code.')
    await keptWithBalance('accountmst', 'acct_').follow(call, after, before)
  },
}

/** The books: ledger, open items and stock. They have no calls of their own; the documents' areas post to them. */
export const ledgerArea = defineArea({
  resources: {},
  handlers: {},
  rules: {
    Account: accountRule,
    Debtor: keptWithBalance('debtormst', 'dbtr_'),
    Creditor: keptWithBalance('creditormst', 'crdt_'),
  },
})
