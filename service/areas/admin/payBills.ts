import type { Bill, BillReference } from '../../../common/actions/admin/billing.ts'
import { todayIn } from '../../../common/rules/businessDays.ts'
import { exact, zero } from '../../../common/rules/decimal.ts'
import { badRequest } from '../../core/appError.ts'
import type { Company, Service } from '../../core/call.ts'
import type { Db } from '../../database/database.ts'
import { sql } from '../../database/sql.ts'

/** The bills that a payment is for. */
export interface Cart {
  company: Company
  bills: number[]
}

/** Reads the `custom` of a checkout; nothing when it names no company or no bills. */
export function readCart({ companies }: Service, custom: string): Cart | undefined {
  try {
    const { comp, bills } = JSON.parse(Buffer.from(custom, 'base64').toString()) as BillReference
    const company = companies.find(comp)
    const numbers = bills.map(({ cpm }) => cpm)
    return company && numbers.every(Number.isSafeInteger) ? { company, bills: numbers } : undefined
  } catch {
    return undefined
  }
}

/** What is still open of a cart; it stays so until the transaction ends. */
export async function findUnpaid(db: Db, cart: Cart): Promise<{ bills: Bill[]; sum: string }> {
  const bills = await db.rows<Bill>(sql`select * from company_payments
    where cpm_no = any(${cart.bills}::bigint[]) and cpm_payment_status = 0 order by cpm_created_date for update`)
  return { bills, sum: bills.reduce((sum, bill) => sum.plus(bill.cpm_final_price), zero).toFixed(2) }
}

/** Marks a cart's open bills paid, for their exact sum only. A payment that is known already changes nothing. */
export const payBills = ({ database }: Service, cart: Cart, reference: string, amount: string): Promise<void> =>
  database.transaction(cart.company.schema, async (db) => {
    const { bills, sum } = await findUnpaid(db, cart)
    if (await db.row(sql`select from company_payment_histories where cpmh_reference = ${reference}`)) return
    if (!bills.length || !exact(amount).eq(sum))
      throw badRequest('The amount is not that of the unpaid bills.', ['amount'])
    await db.run(sql`with paid as (
        update company_payments set cpm_payment_status = 1, cpm_payment_date = ${todayIn(cart.company.timeZone)}
        where cpm_no = any(${bills.map(({ cpm_no }) => cpm_no)}) returning cpm_no, cpm_final_price)
      insert into company_payment_histories (cpm_no, cpmh_reference, cpmh_amount, cpmh_sys_add_date)
      select cpm_no, ${reference}, cpm_final_price, now() from paid`)
  })
