/*
 * Reads a month of plans and single employees for the calendars, and stores what their forms send.
 * Both writing handlers pass a record through readSent, addRests and writePlans, then answer with
 * the day as read back from the database, joined with what tellPlanned returns. An update also
 * holds the opened day first, because its earlier state serves both the check for changes made
 * meanwhile and tellPlanned. updateDay decides whether a record changes its day, moves it or adds
 * a shift on another date.
 */
import {
  monthRowTimes,
  type ScheduleCalendarRow,
} from '../../../../common/actions/attendance/schedules/scheduleRows.ts'
import { firstOfMonth } from '../../../../common/rules/businessDays.ts'
import { dayTypes, type Plan, seenOf, shiftFields, timeFieldsOf } from '../../../../common/rules/plan.ts'
import { AppError, notFound } from '../../../core/appError.ts'
import type { Call, Row } from '../../../core/call.ts'
import { join, name, sql } from '../../../database/sql.ts'
import { addRests } from './addRests.ts'
import { hasChanged } from './demandOrder.ts'
import { readMonth } from './periods.ts'
import { demandReach, isPlanInReach } from './reach.ts'
import { readEmployees } from './readEmployees.ts'
import { removePlans } from './savePlans.ts'
import type { ScheduleHandlers } from './ScheduleHandlers.ts'
import { changePlan } from './settlePlans.ts'
import { type Day, holdDays, keyOf, readPlans } from './storedPlans.ts'
import { tellPlanned } from './tellPlanned.ts'
import { changeShift, isChanged, readSent, refuse, writePlans } from './writePlans.ts'

const times = join(Object.entries(monthRowTimes).map(([shown, field]) => sql`${name(field)} as ${name(shown)}`))
const isWorked = sql`ws_day_type1 = ${dayTypes.work} and ws_normal_start1 is not null`

/** The month calendars with their two forms. */
export const monthHandlers: ScheduleHandlers<
  'getWorkScheduleByYearMonth' | 'getEmployee' | 'createWorkSchedule' | 'updateWorkSchedule'
> = {
  async getWorkScheduleByYearMonth(call, { year, month, ids }) {
    // An impossible month ends the call with 400 here. The range excludes its end: December 2024
    // runs from 2024-12-01 to before 2025-01-01. Two shifts, 08:00 to 12:00 and 13:00 to 17:00,
    // show as 08:00 to 17:00.
    const first = readMonth(year, month)
    return {
      data: await call.db.rows<ScheduleCalendarRow>(sql`select ws_employee as emp_id, ws_date as work_date,
          ws_day_type1 as work_day_type, true as planned, ${times},
          case when ${isWorked} then ws_normal_start1 else '00:00:00' end as start_time,
          case when ${isWorked} then coalesce(ws_normal_end2, ws_normal_end1) else '23:59:59' end as end_time
        from thp_workschedule
        where ws_employee = any(${ids ?? []}) and ws_date >= ${first} and ws_date < ${firstOfMonth(first, 1)}
          and ws_sys_delete_flag = 0 and ${isPlanInReach(call)}
        order by array_position(${ids ?? []}, ws_employee), ws_date`),
    }
  },

  async getEmployee(call, { empId }) {
    // The reach is part of the query, so an employee beyond it gives the same 404 as an unknown
    // one.
    const [employee] = await readEmployees(call, sql`emp_id = ${empId}`)
    if (!employee) throw notFound()
    return employee
  },

  async createWorkSchedule(call, record) {
    const [sent] = (await readSent(call, [record])) as [Plan]
    const written = await writePlans(call, [await addRests(call, sent)], refuse, { named: [sent] })
    return { ...(await readDay(call, sent)), ...(await tellPlanned(call, written)) }
  },

  async updateWorkSchedule(call, { empId, workDate, data, second, seen }) {
    const opened = { ws_employee: empId, ws_date: workDate }
    await demandReach(call, [empId])
    const before = await holdDays(call, [opened])
    const stored = before.get(keyOf(opened))
    // Compares only the day type and the times that the calendar shows. Without a stored plan or
    // without seen values there is no check, and the update goes on.
    if (stored && seen && hasChanged(['ws_day_type1', ...Object.values(monthRowTimes)], stored, seen))
      throw new AppError(409, 'changed', isChanged, undefined, { stored: seenOf(stored) })
    const day = await updateDay(call, opened, data)
    // The form shows no rests, so the shift takes its own along.
    const rest = stored?.ws_normal_start2 && { ws_rest_start: stored.ws_rest_start2, ws_rest_end: stored.ws_rest_end2 }
    // This runs after the first record, which may have moved the opened day away already. Rests
    // sent with the second record win over the stored ones.
    if (second) await updateDay(call, opened, { ...rest, ...second }, second)
    return { ...(await readDay(call, day)), ...(await tellPlanned(call, [opened, day], before)) }
  },
}

/** Stores one record that was sent for an opened day, and answers the day on which it now stands. */
async function updateDay(call: Call, opened: Day, record: Row, named = record): Promise<Plan> {
  // The employee comes last, so a record can change the date but never the person. Without a date
  // of its own it keeps the opened one.
  const [read] = (await readSent(call, [{ ...opened, ...record, ws_employee: opened.ws_employee }])) as [Plan]
  // Read again instead of passed in, as an earlier record of the same call may have changed or
  // removed the plan.
  const stored = (await holdDays(call, [opened])).get(keyOf(opened))
  const isStaying = Boolean(stored) && read.ws_date === opened.ws_date
  // With 2024-05-06 opened, a record for 2024-05-07 without any field of the second shift is
  // written as a plan of its own, and the 6th is left as it is.
  const isApart = !isStaying && 'ws_date' in record && !timeFieldsOf(shiftFields[1]).some((field) => field in read)
  const sent = await addRests(call, read, isApart ? undefined : stored)
  if (isStaying) await writePlans(call, [sent], changeShift, { named: [read] })
  // A second shift on a date of its own, which may be the one that its day has just moved away from.
  else if (isApart) await writePlans(call, [{ ws_day_type1: dayTypes.work, ...sent }], refuse, { named: [named] })
  else if (!stored) throw notFound()
  else {
    // Leave belongs to its date and doesn't move along.
    const ws_day_type1 = stored.ws_day_type1 === dayTypes.leave ? dayTypes.work : stored.ws_day_type1
    // The new date is written before the old one is removed. If writing throws, the removal is
    // never reached.
    await writePlans(call, [changePlan({ ...stored, ws_day_type1 }, sent)], refuse, { named: [read] })
    await removePlans(call, [opened])
  }
  return sent
}

/**
 * Relies on a plan being there, so call it only after the day was written.
 */
const readDay = async (call: Call, { ws_employee, ws_date }: Day) =>
  (await readPlans(call, [ws_employee], ws_date, ws_date))[0]!
