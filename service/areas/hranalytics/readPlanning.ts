/*
 * Works out the planned hours of each plan day from its shift times. Plans and approved leave are
 * read side by side and matched by employee and day. The shift times are then placed as spans,
 * measured in minutes and turned into hours only at the end, so that sums and halves are taken
 * before any conversion.
 */
import type { PlannedHours, PlanningRow, ReportedPlan } from '../../../common/actions/hranalytics/reportRows.ts'
import { isOverlapping, type PlacedShift, placeShifts, type Span } from '../../../common/rules/placeShifts.ts'
import { dayTypes, type PlanTimes, shiftFields, timeFieldsOf } from '../../../common/rules/plan.ts'
import { toHours } from '../../../common/rules/roundHours.ts'
import type { Call } from '../../core/call.ts'
import { names, sql } from '../../database/sql.ts'
import { readAll } from '../../entities/readAll.ts'
import { plansOf } from './readAttendance.ts'
import { readLeaveDays } from './readLeaveDays.ts'
import { asDay, employeeColumns, type Scope } from './scope.ts'

/** The planned hours of every plan day of a scope. */
export async function readPlanning(call: Call, scope: Scope): Promise<PlanningRow[]> {
  const [plans, leaveDays] = await Promise.all([
    readAll<PlanningRow & ReportedPlan>(
      call.db,
      sql`select ${employeeColumns}, ws_employee, ${asDay('ws_date')}, ws_day_type1,
          ${names(shiftFields.flatMap(timeFieldsOf))}
        from ${plansOf(scope)} order by emp_code, thp_workschedule.ws_date`,
    ),
    readLeaveDays(call, scope),
  ])
  // The key joins number and date, as in 7 and '2024-04-01' to '72024-04-01'. The query groups by
  // employee and day, so no key comes twice.
  const leaves = new Map(leaveDays.map((day) => [day.ws_employee + day.ws_date, day]))
  return plans.map((plan) => {
    const { ws_employee, ws_date, ws_day_type1, emp_code, emp_firstname, emp_lastname, emp_nicname } = plan
    const leave = leaves.get(ws_employee + ws_date)
    // A day that is not of type work gets its hours from an empty plan. The half day must be
    // spread last, since it replaces the first shift's hours.
    return {
      ws_employee,
      ws_date,
      ws_day_type1,
      emp_code,
      emp_firstname,
      emp_lastname,
      emp_nicname,
      approval_name1: leave?.approval_name1 ?? null,
      ...hoursOf(ws_day_type1 === dayTypes.work ? plan : {}),
      ...(leave?.is_half && { num_shift1_hours: halfDay(plan) }),
    }
  })
}

const minutesOf = (...spans: (Span | undefined)[]) =>
  spans.reduce((sum, span) => sum + (span ? span.end - span.start : 0), 0)
const hours = (...spans: (Span | undefined)[]) => toHours(minutesOf(...spans))

function hoursOf(plan: PlanTimes): PlannedHours {
  const [first, second] = placeShifts(plan)
  return {
    num_shift1_hours: hours(first?.regular),
    num_shift2_hours: hours(second?.regular),
    num_shift1_eot_hours: hours(first?.early),
    num_shift1_ot_hours: hours(first?.ot),
    num_shift2_eot_hours: hours(second?.early),
    num_shift2_ot_hours: hours(second?.ot),
    num_rest_hours: hours(...restsOf(first), ...restsOf(second)),
    num_ot_rest_hours: hours(within(first?.ot, first?.otRest)),
  }
}

/**
 * Half of both shifts less their rests: 09:00 to 18:00 with a rest of one hour gives (540 - 60) /
 * 2 = 240 minutes, so 4 hours.
 */
function halfDay(plan: PlanTimes): number {
  const shifts = placeShifts(plan)
  const rests = shifts.flatMap((shift) => restsOf(shift))
  return toHours((minutesOf(...shifts.map((shift) => shift?.regular)) - minutesOf(...rests)) / 2)
}

/**
 * Rests are cut to the regular span: one from 13:00 to 14:00 counts half an hour in a shift that
 * ends at 13:30.
 */
const restsOf = (shift?: PlacedShift) =>
  [shift?.rest, shift?.restBeforeLunch, shift?.restAfterLunch].map((rest) => within(shift?.regular, rest))

/** The part of a rest that lies in its work: whoever moves a shift in the calendar sees no rests. */
const within = (work?: Span, rest?: Span): Span | undefined =>
  work && rest && isOverlapping(work, rest)
    ? { start: Math.max(work.start, rest.start), end: Math.min(work.end, rest.end) }
    : undefined
