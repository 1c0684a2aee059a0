/*
 * Reads, saves, switches and deletes the planned days of a department's employees, and mails them
 * on request. A save holds the stored days first, lets `writePlans` meet them with what was sent
 * by way of the callbacks given here, and gathers its refusals so that one reply carries them
 * together. Switching and deleting share `demandPlan`, which has to run before the change, because
 * the messages about approved days are worked out from the state it returns.
 */
import type { RefusedDay } from '../../../../common/actions/attendance/schedules/scheduleRows.ts'
import { dayTypes, type Plan, seenOf } from '../../../../common/rules/plan.ts'
import { AppError, notFound } from '../../../core/appError.ts'
import type { Call } from '../../../core/call.ts'
import { someOf } from '../../../../common/rules/someOf.ts'
import { sql } from '../../../database/sql.ts'
import { hasChanged } from './demandOrder.ts'
import { keepHolidays } from './holidays.ts'
import { awaitMailing, mailPlans } from './mailPlans.ts'
import { readPeriod } from './periods.ts'
import { demandReach } from './reach.ts'
import { isActive, readEmployees } from './readEmployees.ts'
import { removePlans } from './savePlans.ts'
import type { ScheduleHandlers } from './ScheduleHandlers.ts'
import { type Day, employeesOf, holdDays, readPlans } from './storedPlans.ts'
import { tellApproved } from './tellApproved.ts'
import { tellOnLeave } from './tellOnLeave.ts'
import { tellPlanned } from './tellPlanned.ts'
import {
  changeShift,
  changeUnlessLeave,
  isChanged,
  isLeave,
  isTaken,
  keep,
  nameDay,
  readSent,
  writePlans,
} from './writePlans.ts'

const done = { result: true }
/** Days that one message names. */
const mostNamed = 5

/** The editor of a department's days. */
export const editorHandlers: ScheduleHandlers<
  | 'getFlexibleWorkSchedule'
  | 'createFlexibleWorkSchedule'
  | 'getMailing'
  | 'switchWorkDay'
  | 'generateDayOff'
  | 'deleteFlexibleWorkSchedule'
> = {
  async getFlexibleWorkSchedule(call, { dateFrom, dateTo, deptId }) {
    const period = readPeriod([dateFrom, dateTo])
    const employees = new Map((await readEmployees(call, sql`emp_deptid = ${deptId}`)).map((one) => [one.emp_id, one]))
    const plans = await readPlans(call, [...employees.keys()], ...period)
    return { data: plans.map((plan) => ({ ...plan, Employee: employees.get(plan.ws_employee)! })) }
  },

  async createFlexibleWorkSchedule(call, { creates, updates, seen, sendMail, searches }) {
    // The order matters: new days come first and changed ones after them, and the two lines below
    // tell them apart by their place alone.
    const sent = await readSent(call, [...creates, ...updates])
    const added = new Set(sent.slice(0, creates.length))
    // `seen` runs parallel to `updates`: with two creates and three updates, `seen[0]` belongs to
    // `sent[2]`. Without `seen` the map is empty, and no day counts as outdated.
    const seenBy = new Map(seen?.map((day, place) => [sent[creates.length + place], day]))
    const refused: RefusedDay[] = []
    const refuse = ({ ws_employee, ws_date }: Plan, reason: string, stored?: Plan) => {
      refused.push({ ws_employee, ws_date, reason, stored: seenOf(stored) })
      return undefined
    }
    const isOutdated = (one: Plan, stored?: Plan) =>
      seenBy.has(one) && hasChanged(Object.keys(seenOf()), stored, seenBy.get(one))
    // A new day that meets a stored plan is refused whatever that plan holds. Leave is tested
    // before staleness, so a day that has become leave meanwhile is refused as leave.
    const meet = (stored: Plan, one: Plan) => {
      if (added.has(one)) return refuse(one, isTaken, stored)
      if (stored.ws_day_type1 === dayTypes.leave) return refuse(one, isLeave, stored)
      return isOutdated(one, stored) ? refuse(one, isChanged, stored) : changeShift(stored, one)
    }
    const before = await holdDays(call, sent)
    const written = await writePlans(call, sent, meet, {
      // Without a stored plan, what the user saw is compared with nothing. The day is returned
      // even if refused, as the refusals end the save below.
      begin(one) {
        if (isOutdated(one)) refuse(one, isChanged)
        return one
      },
    })
    // Thrown after the whole batch has been met, so the error lists all refused days and not just
    // the first.
    if (refused[0]) await refuseDays(call, refused, refused[0].reason)
    const told = await tellPlanned(call, written, before)
    if (sendMail === true) {
      // A missing or unreadable department becomes 0. The set below keeps an employee who is both
      // planned here and on the staff from being mailed twice.
      const staff = await readEmployees(call, isActive, sql`emp_deptid = ${Number(searches?.department) || 0}`)
      const readers = new Set([...employeesOf(sent), ...staff.map(({ emp_id }) => emp_id)])
      const mailing = await mailPlans(call, [...readers], readPeriod([searches?.dateFrom, searches?.dateTo]))
      return { ...done, mailing, ...told }
    }
    return { ...done, ...told }
  },

  getMailing: async (call, { batch }) => awaitMailing(call, batch),

  async switchWorkDay(call, change) {
    const before = await demandPlan(call, change)
    await writePlans(call, await readSent(call, [change]), changeUnlessLeave)
    return { ...done, ...(await tellApproved(call, [change], before)) }
  },

  async generateDayOff(call, { dayOffArray }) {
    const daysOff = dayOffArray.map((day) => ({ ...day, ws_day_type1: dayTypes.dayOff }))
    const begin = await keepHolidays(call, daysOff)
    const written = await writePlans(call, daysOff, keep, { begin, skipsAway: true })
    return { ...done, ...(await tellOnLeave(call, written)) }
  },

  async deleteFlexibleWorkSchedule(call, day) {
    const before = await demandPlan(call, day)
    await removePlans(call, [day])
    return { ...done, ...(await tellApproved(call, [day], before)) }
  },
}

/** Ends a save whose days others have planned since. The message names the first of them with their employees. */
async function refuseDays(call: Call, days: RefusedDay[], reason: string): Promise<never> {
  const employees = await readEmployees(call, sql`emp_id = any(${employeesOf(days)})`)
  // One message can state one reason, so it names the days that share the first one's. With three
  // taken and two changed days it names the three, while `days` still carries all five.
  const named = days
    .filter((day) => day.reason === reason)
    .map((day) => nameDay(employees.find(({ emp_id }) => emp_id === day.ws_employee)!, day.ws_date))
  const fields = someOf(named, mostNamed)
  throw new AppError(409, 'duplicate', `{{fields}}: ${reason}`, fields, { days })
}

async function demandPlan(call: Call, day: Day) {
  await demandReach(call, [day.ws_employee])
  const held = await holdDays(call, [day])
  if (!held.size) throw notFound()
  return held
}
