import type { Plan } from '../../../../common/rules/plan.ts'
import { notFound } from '../../../core/appError.ts'
import { sql } from '../../../database/sql.ts'
import type { SavingRule } from '../../../entities/rules.ts'
import { demandOrder } from './demandOrder.ts'
import { followPlans } from './followPlans.ts'
import { demandReach, isPlanInReach } from './reach.ts'
import { readEmployees } from './readEmployees.ts'
import { changePlan, origins, settlePlans } from './settlePlans.ts'
import { holdDays, keyOf, lockEmployees, selectDays } from './storedPlans.ts'
import { tellApproved } from './tellApproved.ts'
import { demandEmployed, refuse } from './writePlans.ts'

/** The entry form saves a plan as the calendars do, and the standard actions show only plans within reach. */
export const planRule: SavingRule = {
  within: isPlanInReach,

  async prepare(call, values, before) {
    const day = (before ?? values) as Plan
    if (!day.ws_employee || !day.ws_date) return // refused next, as blank
    await demandReach(call, [day.ws_employee])
    // Someone else may have changed the day while this call waited for it.
    const held = await holdDays(call, [day])
    const [stored] = held.values()
    if (before && !stored) throw notFound()
    // A caller may send the whole record, also the time pattern that it was read with.
    const changed = Object.fromEntries(Object.entries(values).filter(([field, value]) => value !== before?.[field]))
    const plan = before ? changePlan(stored!, changed) : day
    if (!before && stored) refuse()
    if (!before) demandEmployed(call, (await readEmployees(call, sql`emp_id = ${day.ws_employee}`))[0]!, day.ws_date)
    demandOrder(plan, values, stored)
    const [settled] = await settlePlans(call, [plan], origins.byHand, held)
    // A plan that was set aside gives way to the new one.
    if (!stored)
      await call.db.run(sql`delete from thp_workschedule where (ws_employee, ws_date) in ${selectDays([day])}`)
    Object.assign(values, settled, !before && { ws_first_add_date: new Date().toISOString() })
  },

  async follow(call, after, before) {
    const plan = (after ?? before) as Plan
    if (!after) {
      await demandReach(call, [plan.ws_employee])
      await lockEmployees(call, [plan.ws_employee])
    }
    await followPlans(call, [plan])
    const had = new Map(before ? [[keyOf(before as Plan), before as Plan]] : [])
    return (await tellApproved(call, [plan], had)).notice
  },
}
