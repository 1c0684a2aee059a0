/*
 * Reads a week of employees with their plans, leave and departments, saves a single day of it, and
 * copies days onto others. Both ways of writing clean the records with `readSent`, fetch the plans
 * that stand so far, store through `writePlans` and hand both states to `tellPlanned`. What
 * differs is how a stored day meets the one sent: a save merges the fields, a copy replaces the
 * day.
 */
import type { WeekEmployee } from '../../../../common/actions/attendance/schedules/scheduleRows.ts'
import { datesBetween, daysBetween } from '../../../../common/rules/businessDays.ts'
import { isEmployed } from '../../../../common/rules/isEmployed.ts'
import { dayTypes, type Plan, type ShiftFields, shiftFields, timeFieldsOf } from '../../../../common/rules/plan.ts'
import { AppError, badRequest } from '../../../core/appError.ts'
import type { Call, Row } from '../../../core/call.ts'
import { sql } from '../../../database/sql.ts'
import { hasChanged } from './demandOrder.ts'
import { keepHolidays } from './holidays.ts'
import { readPeriod } from './periods.ts'
import { demandReach } from './reach.ts'
import { readApprovedLeave } from './readApprovedLeave.ts'
import { isActive, readEmployees } from './readEmployees.ts'
import { readWeekOf } from './readWeekOf.ts'
import type { ScheduleHandlers } from './ScheduleHandlers.ts'
import { holdDays, keyOf, readPlans } from './storedPlans.ts'
import { tellPlanned } from './tellPlanned.ts'
import { changeShift, isChanged, readSent, writePlans } from './writePlans.ts'

/**
 * Spread over each copied record, so that a copy doesn't carry the documents of the day it was
 * taken from.
 */
const noDocuments = { ws_document_names: null, ws_document1: null, ws_document2: null, ws_document3: null }

/** The week calendars. */
export const weekHandlers: ScheduleHandlers<
  'getFlexibleWorkScheduleCalendar' | 'setFlexibleWorkScheduleCalendar' | 'copyFlexibleWorkScheduleCalendar'
> = {
  async getFlexibleWorkScheduleCalendar(call, { weeks, branch, depart, employees: chosen }) {
    const week = readPeriod(weeks)
    // From the 1st to the 7th are 6 days, so a whole week passes and an eighth day is refused.
    if (daysBetween(...week) > 6) throw badRequest('There is no such period.')
    // Brings in those who are no longer active but have plans in this week; without it `isShown`
    // would never get to see them.
    const isPlanned = sql`emp_id in (select ws_employee from thp_workschedule
      where ws_date between ${week[0]} and ${week[1]} and ws_sys_delete_flag = 0)`
    // An empty list of departments or employees sets no condition, so it means everybody rather
    // than nobody.
    const found = await readEmployees(
      call,
      sql`(${isActive} or ${isPlanned})`,
      ...(branch ? [sql`emp_branchid = ${branch}`] : []),
      ...(depart?.length ? [sql`emp_deptid = any(${depart})`] : []),
      ...(chosen?.length ? [sql`emp_id = any(${chosen})`] : []),
    )
    const ids = found.map(({ emp_id }) => emp_id)
    const [plans, leaves, departments] = await Promise.all([
      readPlans(call, ids, ...week),
      readApprovedLeave(call, ids, ...week),
      call.db.rows<{ dept_id: number; dept_deptname: string }>(sql`select dept_id, dept_deptname from thp_department`),
    ])
    const dates = datesBetween(...week)
    const employees = found.map((employee) => ({
      ...employee,
      Department: departments.find(({ dept_id }) => dept_id === employee.emp_deptid) ?? null,
      WorkSchedules: plans.filter(({ ws_employee }) => ws_employee === employee.emp_id),
      ApprovalRequestHeaders: leaves.filter(({ aprq_emp_request }) => aprq_emp_request === employee.emp_id),
    }))
    // Whoever has left stands in the weeks that he was planned for.
    const isShown = (employee: WeekEmployee) =>
      employee.WorkSchedules.length > 0 || dates.some((date) => isEmployed(employee, date))
    // Drops whoever is active but neither planned nor employed on any of these dates; a single day
    // of employment is enough to stay.
    return { data: employees.filter(isShown) }
  },

  async setFlexibleWorkScheduleCalendar(call, { data, seen, weeks }) {
    const [sent] = (await readSent(call, [data])) as [Plan]
    // Without `seen` nothing is compared and the save replaces what is stored, which is what the
    // refusal offers for a second try.
    if (seen) await demandShift(call, sent, seen)
    // Has to come before `writePlans`, as the earlier state can't be read once the day is
    // overwritten.
    const before = await holdDays(call, [sent])
    const written = await writePlans(call, [sent], changeShift)
    return { data: await readWeekOf(call, sent.ws_employee, weeks), ...(await tellPlanned(call, written, before)) }
  },

  async copyFlexibleWorkScheduleCalendar(call, { data }) {
    // Approval marks are no fields that users set, so they never arrive.
    const copies = await readSent(
      call,
      data.map((record) => ({ ...record, ...noDocuments })),
    )
    const [begin, before] = [await keepHolidays(call, copies), await holdDays(call, copies)]
    const isFree = ({ ws_day_type1: type }: Plan) => type === dayTypes.leave || type === dayTypes.holiday
    // A target day that is leave or a holiday stays untouched. On any other day the copy takes the
    // place of the whole plan, and `begin` shapes only days that had none.
    const written = await writePlans(call, copies, (stored, copy) => (isFree(stored) ? undefined : copy), {
      begin,
      // Whoever copies a week sees no single rest.
      named: copies.map(() => ({})),
      skipsAway: true,
    })
    return { result: true, ...(await tellPlanned(call, written, before)) }
  },
}

/** Refuses a change to a shift, or to the kind of day, that somebody else has changed since it was seen. */
async function demandShift(call: Call, sent: Plan, seen: Row) {
  // `writePlans` demands this too, but only after the comparison below has already told something
  // about the stored day.
  await demandReach(call, [sent.ws_employee])
  const stored = (await holdDays(call, [sent])).get(keyOf(sent))
  // A kind of day in `sent` touches every shift; otherwise a shift counts only if its pattern or
  // one of its times was sent. Somebody else's change to the times of the second shift therefore
  // doesn't stop a change to the first.
  const isTouched = (shift: ShiftFields) =>
    ['ws_day_type1', shift.pattern, ...timeFieldsOf(shift)].some((field) => field in sent)
  const fields = ['ws_day_type1', ...shiftFields.filter(isTouched).flatMap(timeFieldsOf)]
  if (hasChanged(fields, stored, seen)) throw new AppError(409, 'changed', isChanged)
}
