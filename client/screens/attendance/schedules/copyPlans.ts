import { addDays, daysBetween } from '../../../../common/rules/businessDays.ts'
import { isExpected } from '../../../../common/rules/isEmployed.ts'
import { dayTypes, type Plan } from '../../../../common/rules/plan.ts'
import { entityResource } from '../../../core/resource.ts'
import type { Week, WeekCalendar } from './weekCalendar.ts'
import type { WeekSearch } from './weekSearch.ts'

/**
 * The shifts and days off of a week, moved to another; leave belongs to its date, so the shift beneath it is worked there.
 * They name only what is filled in: of a plan's seventy fields few are, and a branch may have a thousand employees.
 */
export function copyPlans({ days, department }: WeekCalendar, [monday]: Week): Plan[] {
  const offset = daysBetween(days[0]!.date, monday)
  return department
    .flatMap(({ employees }) => employees.flatMap(({ shift }) => shift))
    .filter(({ ws_day_type1, ws_normal_start1 }) => ws_day_type1 === dayTypes.dayOff || ws_normal_start1)
    .map((plan) => {
      const ws_day_type1 = plan.ws_day_type1 === dayTypes.dayOff ? dayTypes.dayOff : dayTypes.work
      return keepFilled({ ...plan, ws_day_type1, wsLeave: undefined, ws_date: addDays(plan.ws_date, offset) })
    })
}

/** People whom a day of the copied week left without a plan in the other, by date: a holiday has no shift to copy. */
export function findUnplanned(copied: WeekCalendar, target: WeekCalendar): Map<string, string[]> {
  const offset = daysBetween(copied.days[0]!.date, target.days[0]!.date)
  const employeesOf = ({ department }: WeekCalendar) => department.flatMap(({ employees }) => employees)
  const before = new Map(employeesOf(copied).map(({ empId, shift }) => [empId, shift]))
  const unplanned = new Map<string, string[]>()
  for (const { date } of target.days)
    for (const { empId, empTitle, employment, shift } of employeesOf(target)) {
      const wasPlanned = before.get(empId)?.some(({ ws_date }) => addDays(ws_date, offset) === date)
      if (wasPlanned && isExpected(employment, date) && !shift.some(({ ws_date }) => ws_date === date))
        unplanned.set(date, [...(unplanned.get(date) ?? []), empTitle])
    }
  return unplanned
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
