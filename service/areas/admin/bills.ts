import { plan } from '../../../common/actions/admin/billing.ts'
import { todayIn } from '../../../common/rules/businessDays.ts'
import type { Call, Row } from '../../core/call.ts'
import { sql } from '../../database/sql.ts'
import type { SavingRule } from '../../entities/rules.ts'
import { lockBills, settleBills } from './payBills.ts'

/** What every bill is for. */
export const product = { cpm_prdcode: 'USERS', cpm_prdname: 'Active users above the free tier' }

/** The first day of the company's present month. */
export const thisMonth = ({ session }: Call): string => `${todayIn(session.company.timeZone).slice(0, 8)}01`

export const countActiveUsers = async ({ db }: Call): Promise<number> =>
  (await db.row<{ count: number }>(
    sql`select count(*) from usermst where user_active = 1 and user_sys_delete_flag = 0`,
  ))!.count

/** Every change of the number of active users is billed at once, so a month's bill knows its highest count. */
export const billingRule: SavingRule = {
  async follow(call, after, before) {
    const countOf = (user?: Row) => (user?.user_active ? 1 : 0)
    const added = countOf(after) - countOf(before)
    if (added) await updateBills(call, added)
  },
}

/** Brings the bills up to this month. `added`: by how many the number of active users has just changed. */
export async function updateBills(call: Call, added = 0): Promise<void> {
  // Two who add a user at once would each count only his own.
  await lockBills(call.db, call.session.company)
  const count = await countActiveUsers(call)
  const month = thisMonth(call)
  const newest = await call.db.row<{ next: string | null }>(
    sql`select (max(cpm_created_date) + interval '1 month')::date as next from company_payments`,
  )
  // A count above the free tier has had a bill ever since it was reached, so it has held since the newest one.
  await bill(call, newest?.next ?? month, month, count - added)
  // Older versions let a paid bill stay as it was, so the present month's may lag behind.
  if (added >= 0) await bill(call, month, month, count)
  await settleBills(call.db, call.session.company)
}

/** Gives each month a bill for at least so many users. One that was paid owes what it grows by. */
async function bill({ db }: Call, from: string, to: string, users: number) {
  const billed = users - plan.maxFreeActiveUsers
  if (billed <= 0 || from > to) return
  await db.run(sql`update company_payments set cpm_unit = ${billed}, cpm_final_price = ${billed} * cpm_price_per_unit,
      cpm_payment_status = 0
    where cpm_created_date between ${from} and ${to} and cpm_unit < ${billed}`)
  // Not "on conflict", which would leave gaps in the bills' numbers.
  await db.run(sql`insert into company_payments
      (cpm_created_date, cpm_prdcode, cpm_prdname, cpm_unit, cpm_price_per_unit, cpm_final_price,
        cpm_paid)
    select month, ${product.cpm_prdcode}, ${product.cpm_prdname}, units, price, units * price, 0
    from generate_series(${from}::timestamp, ${to}::timestamp, '1 month') month,
      (values (${billed}::numeric, ${plan.pricePerUser}::numeric)) plan (units, price)
    where not exists (select from company_payments where cpm_created_date = month)`)
}
