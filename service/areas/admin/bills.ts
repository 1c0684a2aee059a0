import { plan } from '../../../common/actions/admin/billing.ts'
import { todayIn } from '../../../common/rules/businessDays.ts'
import type { Call } from '../../core/call.ts'
import { type Sql, sql } from '../../database/sql.ts'
import type { SavingRule } from '../../entities/rules.ts'
import { deciding } from '../access/accountRule.ts'
import { isInUseOn } from '../access/mayEnter.ts'
import { lockBills, settleBills } from './payBills.ts'

/** What every bill is for. */
export const product = { cpm_prdcode: 'USERS', cpm_prdname: 'Active users above the free tier' }

/** The first day of the company's present month. */
export const thisMonth = ({ session }: Call): string => `${todayIn(session.company.timeZone).slice(0, 8)}01`

/** How many are in use on a day: whoever has left has no account, and costs nothing. */
const usersOn = (day: Sql) => sql`(select count(*) from usermst where ${isInUseOn(sql`(${day})::date`)})`

export const countActiveUsers = async ({ db, session }: Call): Promise<number> =>
  (await db.row<{ count: number }>(sql`select ${usersOn(sql`${todayIn(session.company.timeZone)}`)} as count`))!.count

const counted = ['user_active', 'user_emp_id']

/**
 * Every change of the number of active users is billed at once, so a month's bill knows its highest count. The months
 * before it are billed first, by what held in them.
 */
export const billingRules: Readonly<Record<string, SavingRule>> = {
  User: {
    async lock(call, changed) {
      if (!changed || counted.some((field) => field in changed)) await updateBills(call)
    },
    async follow(call, after, before) {
      if (counted.some((field) => after?.[field] !== before?.[field])) await billSince(call, thisMonth(call))
    },
  },
  Employee: {
    async lock(call, changed) {
      if (changed && deciding.some((field) => field in changed)) await updateBills(call)
    },
    async follow(call, after, before) {
      if (after && before && deciding.some((field) => after[field] !== before[field]))
        await billSince(call, thisMonth(call))
    },
  },
}

/** Brings the bills up to this month. */
export async function updateBills(call: Call): Promise<void> {
  // Two who add a user at once would each count only his own.
  await lockBills(call.db, call.session.company)
  const month = thisMonth(call)
  const newest = await call.db.row<{ next: string | null }>(
    sql`select (max(cpm_created_date) + interval '1 month')::date as next from company_payments`,
  )
  await billSince(call, newest?.next && newest.next < month ? newest.next : month)
}

/**
 * Gives each month a bill for at least those who are in use today, or were on its last day. One that was paid owes what
 * it grows by.
 */
async function billSince(call: Call, from: string) {
  const { db, session } = call
  const { company } = session
  const day = sql`least(month + interval '1 month' - interval '1 day', ${todayIn(company.timeZone)}::date)`
  const billed = sql`(
    select month, ${usersOn(day)} - ${plan.maxFreeActiveUsers}::integer as units, ${plan.pricePerUser}::numeric as price
    from generate_series(${from}::timestamp, ${thisMonth(call)}::timestamp, '1 month') month) billed`
  await db.run(sql`update company_payments set cpm_unit = units, cpm_final_price = units * cpm_price_per_unit,
      cpm_payment_status = 0
    from ${billed} where cpm_created_date = month and cpm_unit < units and units > 0`)
  // Not "on conflict", which would leave gaps in the bills' numbers.
  await db.run(sql`insert into company_payments
      (cpm_created_date, cpm_prdcode, cpm_prdname, cpm_unit, cpm_price_per_unit, cpm_final_price, cpm_paid)
    select month, ${product.cpm_prdcode}, ${product.cpm_prdname}, units, price, units * price, 0
    from ${billed} where units > 0 and not exists (select from company_payments where cpm_created_date = month)
    order by month`)
  await settleBills(db, company)
}
