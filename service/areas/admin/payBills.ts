import type { Bill, BillReference } from '../../../common/actions/admin/billing.ts'
import { todayIn } from '../../../common/rules/businessDays.ts'
import { exact, zero } from '../../../common/rules/decimal.ts'
import { owedOf } from '../../../common/rules/owedOf.ts'
import type { Company, Service } from '../../core/call.ts'
import type { Db } from '../../database/database.ts'
import { sql } from '../../database/sql.ts'
import { audit } from '../../entities/audit.ts'

/** What the checkout tells of a payment. */
export interface Payment {
  reference: string
  /** A decimal number in dollars; below 0 when money was given back. */
  amount: string
  /** Whoever told of it. */
  address: string
}

/** The company that the `custom` of a checkout names, if any. */
export function readPayer({ companies }: Service, custom: string): Company | undefined {
  try {
    const { comp } = JSON.parse(Buffer.from(custom, 'base64').toString()) as BillReference
    return companies.find(comp)
  } catch {
    return undefined
  }
}

/** Holds a company's bills and payments until the transaction ends: each change counts on all earlier ones. */
export const lockBills = (db: Db, company: Company): Promise<unknown> =>
  db.run(sql`select pg_advisory_xact_lock(hashtext('bills'), ${company.id})`)

/** Keeps a payment, whatever the company owes, and settles its bills with it. One that is known already changes nothing. */
export async function storePayment(db: Db, company: Company, { reference, amount, address }: Payment): Promise<void> {
  await lockBills(db, company)
  const stored = await db.row<{ cpmh_no: number }>(sql`
    insert into company_payment_histories (cpmh_reference, cpmh_amount, cpmh_sys_add_date)
    select ${reference}, ${amount}::numeric, now() where not exists (
      select from company_payment_histories where cpmh_reference = ${reference} and cpmh_amount = ${amount}::numeric)
    returning cpmh_no`)
  if (!stored) return
  const entry = { key: stored.cpmh_no, text: `${reference} : $${exact(amount).toFixed(2)}` }
  audit({ db, address, session: { login: 'checkout' } }, 'CompanyPaymentHistories', 'Insert', [entry])
  await settleBills(db, company)
}

/** What no bill has taken of the company's payments. */
export const findCredit = async (db: Db): Promise<number> =>
  (await db.row<{ credit: number }>(sql`select
    (select coalesce(sum(cpmh_amount), 0) from company_payment_histories) -
    (select coalesce(sum(cpm_paid), 0) from company_payments) as credit`))!.credit

/** Lets the bills take the credit, the oldest first. What was given back opens the newest ones again. */
export async function settleBills(db: Db, company: Company): Promise<void> {
  let credit = exact(await findCredit(db))
  if (credit.eq(0)) return
  const bills = await db.rows<Bill>(sql`select * from company_payments order by cpm_created_date`)
  for (const bill of credit.lt(0) ? bills.toReversed() : bills) {
    const limit = credit.lt(0) ? exact(-bill.cpm_paid) : owedOf(bill)
    const part = limit.abs().lt(credit.abs()) ? limit : credit
    if (part.eq(0)) continue
    credit = credit.minus(part)
    await db.run(sql`update company_payments set cpm_paid = cpm_paid + ${part.toFixed()}::numeric,
      cpm_payment_status = case when cpm_paid + ${part.toFixed()}::numeric < cpm_final_price then 0 else 1 end,
      cpm_payment_date = ${todayIn(company.timeZone)} where cpm_no = ${bill.cpm_no}`)
  }
}

/** The bills that are still open, the oldest first, and what is owed for all of them. */
export async function findOpenBills(db: Db): Promise<{ bills: Bill[]; sum: string }> {
  const bills = await db.rows<Bill>(
    sql`select * from company_payments where cpm_payment_status = 0 order by cpm_created_date`,
  )
  return { bills, sum: bills.reduce((sum, bill) => sum.plus(owedOf(bill)), zero).toFixed(2) }
}

/**
 * Older versions took a bill as paid by its exact price, and wrote a payment once for each bill that it paid. It may be
 * told again, so it becomes one.
 */
export async function mendOlderBills(db: Db): Promise<void> {
  await db.run(sql`update company_payments set
    cpm_paid = case cpm_payment_status when 1 then cpm_final_price else 0 end where cpm_paid is null`)
  await db.run(sql`with parts as (
      delete from company_payment_histories part where exists (
        select from company_payment_histories other where other.cpmh_no <> part.cpmh_no
          and (other.cpmh_reference, other.cpmh_sys_add_date) = (part.cpmh_reference, part.cpmh_sys_add_date))
      returning *)
    insert into company_payment_histories (cpmh_reference, cpmh_amount, cpmh_sys_add_date)
    select cpmh_reference, sum(cpmh_amount), cpmh_sys_add_date from parts group by 1, 3 order by 3`)
}
