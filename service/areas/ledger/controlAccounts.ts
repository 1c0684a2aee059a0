import { sql } from '../../database/sql.ts'
import { standardAccounts } from './readChart.ts'

/** The accounts on which the balances of parties stand. Only what changes those balances may touch them. */
export const isControlAccount = sql`(acct_code in (${standardAccounts.debtors}, ${standardAccounts.creditors})
  or acct_no in (
    select dbtr_acno from debtormst where dbtr_acno is not null and dbtr_sys_delete_flag = 0
    union select crdt_acno from creditormst where crdt_acno is not null and crdt_sys_delete_flag = 0))`
