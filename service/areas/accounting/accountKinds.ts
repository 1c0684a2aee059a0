import { sql } from '../../database/sql.ts'
import { isControlAccount } from '../ledger/controlAccounts.ts'

const ofType = (type: number) => sql`acct_type = ${type} and acct_activate = 1 and acct_sys_delete_flag = 0`

const [bank, cash] = [ofType(2), ofType(3)]

/** Conditions on the accounts that the cash book takes. */
export const accountKinds = {
  BANK: bank,
  CASH: cash,
  /** Where the money goes: an account of the ledger, or another that holds money. */
  journal: sql`(${bank} or ${cash} or ${ofType(1)} and not ${isControlAccount})`,
}
