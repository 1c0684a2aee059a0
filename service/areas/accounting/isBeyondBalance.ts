import { type Sql, sql } from '../../database/sql.ts'

/**
 * Whether an amount is more than its party's balance, though that holds no money on account. Cash is paid out in steps of
 * 5 cents, and a transfer may lack an invoice's rounding: what this leaves tells neither.
 */
export const isBeyondBalance = (balance: Sql, amount: number): Sql =>
  sql`(${balance} * ${Math.sign(amount)}::int > -1 and ${balance} * ${Math.sign(amount)}::int <= ${Math.abs(amount) - 1})`
