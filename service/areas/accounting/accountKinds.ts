import { sql } from '../../database/sql.ts'
import { standardAccounts } from '../ledger/readChart.ts'

const ofType = (type: number) => sql`acct_type = ${type} and acct_activate = 1 and acct_sys_delete_flag = 0`

const [bank, cash] = [ofType(2), ofType(3)]

/** Conditions on the accounts that the cash book takes. Only a party's own documents may touch his control account. */
export const accountKinds = {
  BANK: bank,
  CASH: cash,
  /** Where the money goes: an account of the ledger, or another that holds money. */
  journal: sql`(${bank} or ${cash} or ${ofType(1)} and acct_code not in (${standardAccounts.debtors}, ${standardAccounts.creditors})
    and acct_no not in (
      select dbtr_acno from debtormst where dbtr_acno is not null and dbtr_sys_delete_flag = 0
      union select crdt_acno from creditormst where crdt_acno is not null and crdt_sys_delete_flag = 0))`,
}
