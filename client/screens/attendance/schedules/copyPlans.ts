import { addDays, daysBetween } from '../../../../common/rules/businessDays.ts'
import { dayTypes, type Plan } from '../../../../common/rules/plan.ts'
import { entityResource } from '../../../core/resource.ts'
import type { Week, WeekCalendar } from './weekCalendar.ts'
import type { WeekSearch } from './weekSearch.ts'

/**
 * The work days and days off of a week, moved to another. They name only what is filled in: of a plan's seventy fields few
 * are, and a branch may have a thousand employees.
 */
export function copyPlans({ days, department }: WeekCalendar, [monday]: Week): Plan[] {
  const offset = daysBetween(days[0]!.date, monday)
  return department
    .flatMap(({ employees }) => employees.flatMap(({ shift }) => shift))
    .filter(({ ws_day_type1 }) => ws_day_type1 === dayTypes.work || ws_day_type1 === dayTypes.dayOff)
    .map((plan) => keepFilled({ ...plan, wsLeave: undefined, ws_date: addDays(plan.ws_date, offset) }))
}

const keepFilled = (plan: Plan) => Object.fromEntries(Object.entries(plan).filter(([, value]) => value)) as Plan

/** Does one of the copies meet a day that has a plan? */
export async function hasDuplicates(copies: readonly Plan[], target: WeekSearch): Promise<boolean> {
  const { weeks, branch, depart, employees } = target
  const where = {
    ...(branch && { emp_branchid: branch }),
    ...(depart?.length && { emp_deptid: depart }),
    ...(employees?.length && { emp_id: employees }),
  }
  const { data } = await entityResource<Plan>('WorkSchedule', []).getSelectOptions({
    attributes: ['ws_employee', 'ws_date'],
    where: { $and: { ws_date: { $between: weeks } } },
    join: [{ type: 'belongsTo', target: { foreignKey: 'ws_employee' }, model: 'Employee', required: true, where }],
  })
  const planned = new Set(data.map(keyOf))
  return copies.some((copy) => planned.has(keyOf(copy)))
}

const keyOf = ({ ws_employee, ws_date }: Plan) => `${ws_employee} ${ws_date}`
