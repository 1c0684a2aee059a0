import { workSchedule } from '../../../../common/dictionary/people/workSchedule.ts'
import type { PlannedEmployee } from '../../../../common/actions/attendance/schedules/scheduleRows.ts'
import { dayTypes, type Plan } from '../../../../common/rules/plan.ts'
import { showDay, todayIn } from '../../../../common/rules/businessDays.ts'
import { isEmployed, isExpected } from '../../../../common/rules/isEmployed.ts'
import { employeeDisplayName } from '../../../../common/rules/employeeNames.ts'
import { AppError, badRequest } from '../../../core/appError.ts'
import type { Call, Row } from '../../../core/call.ts'
import { sql } from '../../../database/sql.ts'
import { demandReadableFiles } from '../../../entities/findFile.ts'
import { checkReferences, editable } from '../../../entities/save.ts'
import { demandOrder } from './demandOrder.ts'
import { demandReach } from './reach.ts'
import { readEmployees } from './readEmployees.ts'
import { savePlans } from './savePlans.ts'
import { changePlan, type Origin } from './settlePlans.ts'
import { employeesOf, holdDays, keyOf } from './storedPlans.ts'

/** What becomes of a day that has a plan; nothing leaves it as it is. */
export type Meeting = (stored: Plan, sent: Plan) => Plan | undefined

export const isTaken = 'Employee already have Work Schedule on this day'
export const isLeave = 'This day is now leave.'
export const isChanged = 'Someone else has changed this day in the meantime. Save again to replace it.'

/** Refuses a second plan for a day. */
export const refuse = (): never => {
  throw new AppError(409, 'duplicate', isTaken)
}

export const keep: Meeting = () => undefined

/** Changes the fields sent, unless the day has become leave since the planner saw it. */
export const changeUnlessLeave: Meeting = (stored, sent) => {
  if (stored.ws_day_type1 === dayTypes.leave) throw new AppError(409, 'on_leave', isLeave)
  return changeShift(stored, sent)
}

/**
 * Changes the fields sent but for those that the calendars take from the employee, who may have another branch and another
 * week by now.
 */
export const changeShift = (stored: Plan, { ws_location1: _branch, ws_schedule: _week, ...sent }: Plan): Plan =>
  changePlan(stored, sent)

/** Records from a client with only the fields that users may set, each with its employee and date. */
export async function readSent(call: Call, records: readonly Row[]): Promise<Plan[]> {
  const plans = records.map((record) => editable(call, workSchedule, record, true) as Plan)
  for (const plan of plans) await demandReadableFiles(call, workSchedule, plan)
  const blank = workSchedule.key.filter((field) => plans.some((plan) => !plan[field]))
  if (blank.length) throw badRequest('Data can not be blank.', blank)
  // A day still names the pattern that it was planned from after that has been deleted.
  await checkReferences(call, workSchedule, plans, { mayBeDeleted: true })
  return plans
}

/** What a caller of `writePlans` may add for each of the days sent. */
interface Wishes {
  /** Changes a plan for a day that has none yet. */
  begin?: (sent: Plan) => Plan
  /** The fields that the user saw, where `sent` has others too. */
  named?: readonly Row[]
  /** Leaves out the days on which their employees don't work here, which are refused otherwise. */
  skipsAway?: boolean
  /** What made the days; a planner, unless told otherwise. */
  origin?: Origin
}

/** An employee's day as a refusal names it. */
export const nameDay = (employee: PlannedEmployee, date: string): string =>
  `${employeeDisplayName(employee)} ${showDay(date)}`

/** Whether a day can get its first plan. For who is inactive that is only one that has passed. */
const isOpen = ({ session }: Call, employee: PlannedEmployee, date: string) =>
  isEmployed(employee, date) && (employee.emp_active === 1 || date <= todayIn(session.company.timeZone))

/** Refuses a first plan for a day on which its employee doesn't work here. */
export function demandEmployed(call: Call, employee: PlannedEmployee, date: string): void {
  if (!isOpen(call, employee, date))
    throw badRequest('{{fields}}: Does not work here on this day', [nameDay(employee, date)])
}

/**
 * Stores what a user planned, all or nothing, and answers the plans written. A new day that names no branch lies at the
 * employee's.
 */
export async function writePlans(
  call: Call,
  sent: readonly Plan[],
  meet: Meeting,
  { begin = (one) => one, named = sent, skipsAway = false, origin }: Wishes = {},
): Promise<Plan[]> {
  await demandReach(call, employeesOf(sent))
  const stored = await holdDays(call, sent)
  const employees = new Map(
    (await readEmployees(call, sql`emp_id = any(${employeesOf(sent)})`)).map((one) => [one.emp_id, one]),
  )
  const written = new Map<string, Plan>()
  for (const [place, one] of sent.entries()) {
    const employee = employees.get(one.ws_employee)!
    const before = written.get(keyOf(one)) ?? stored.get(keyOf(one))
    const isMeant = isOpen(call, employee, one.ws_date) && isExpected(employee, one.ws_date)
    if (!before && skipsAway && !isMeant) continue
    if (!before) demandEmployed(call, employee, one.ws_date)
    const plan = before ? meet(before, one) : { ws_location1: employee.emp_branchid, ...begin(one) }
    if (!plan) continue
    demandOrder(plan, named[place]!, before, sent.length > 1 ? [nameDay(employee, one.ws_date)] : [])
    written.set(keyOf(one), plan)
  }
  await savePlans(call, [...written.values()], origin, stored)
  return [...written.values()]
}
