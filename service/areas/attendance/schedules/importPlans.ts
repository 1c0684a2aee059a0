/*
 * Turns the rows of a sheet into plans and answers with what was stored and what was not. The
 * heading row gives the place of each column; each further row then becomes either a plan or a
 * text with the reason against it. The plans are written portion by portion, while `replace`
 * decides about days that have a plan already and notes the rows that lose. What was written feeds
 * the notices, and both kinds of failed rows end up in `error`, in the order of the sheet.
 */
import type { ScheduleImportError } from '../../../../common/actions/attendance/schedules/scheduleRows.ts'
import type { Noticed } from '../../../../common/actions/replies.ts'
import { showDay, todayIn } from '../../../../common/rules/businessDays.ts'
import { findMisplacedRange } from '../../../../common/rules/findMisplacedRange.ts'
import { foldText } from '../../../../common/rules/makeAlike.ts'
import { type Employment, isEmployed } from '../../../../common/rules/isEmployed.ts'
import { dayTypes, type Plan, shiftFields, shiftFromPattern } from '../../../../common/rules/plan.ts'
import { readSheetDate } from '../../../../common/rules/readSheetDate.ts'
import { badRequest } from '../../../core/appError.ts'
import type { Call, Row } from '../../../core/call.ts'
import { someOf } from '../../../../common/rules/someOf.ts'
import { portionsOf } from '../../../core/writeLong.ts'
import { type Sql, sql } from '../../../database/sql.ts'
import { bearsOthersName } from './bearsOthersName.ts'
import { findHolidays } from './holidays.ts'
import { origins } from './settlePlans.ts'
import { type Day, employeesOf, keyOf, lockEmployees } from './storedPlans.ts'
import { tellApproved } from './tellApproved.ts'
import { tellOnLeave } from './tellOnLeave.ts'
import { isTaken, writePlans } from './writePlans.ts'

const headings = ['code', 'date', 'name', 'pattern']

/**
 * Stores the good rows of a sheet as plans, and lists the others with their reasons. From tomorrow on a row also replaces
 * what an earlier sheet or a generation has made. Shops open on holidays, and other sheets just fill in each weekday: so its
 * user hears who is to work on one.
 */
export async function importPlans(call: Call, [head = [], ...rows]: readonly string[][]) {
  // Columns may stand in any order and case: the headings Name, Code, Pattern, Date give [1, 3, 0,
  // 2]. A heading that isn't there gives -1, as does an empty sheet for all four.
  const columns = headings.map((heading) => head.findIndex((text) => text?.toLowerCase() === heading))
  if (columns.includes(-1)) throw badRequest('Wrong Format Excel')
  // Inactive employees are read as well, so that their rows get a reason of their own instead of
  // "Unknown employee".
  const [employees, patterns] = await Promise.all([
    byCode(
      call,
      sql`select emp_code as code, emp_id, emp_firstname, emp_lastname, emp_nicname, emp_active, emp_branchid,
          emp_datejoined, emp_dateresigned, emp_dateretired, emp_daterejoined
        from thp_employee where emp_sys_delete_flag = 0`,
    ),
    byCode(call, sql`select wpt_code as code, * from thp_workpattern_time where wpt_sys_delete_flag = 0`),
  ])
  const isOthersName = bearsOthersName([...employees.values()])
  // A string is the reason why the row can't be planned, and the first check that fails gives it.
  // The employee has to be known before his name, state and employment can be checked.
  const planOf = (code: string, date: string | undefined, name: string, shift: string): Plan | string => {
    const employee = employees.get(foldText(code))
    const pattern = patterns.get(foldText(shift))
    if (!employee) return 'Unknown employee'
    if (isOthersName(name, employee)) return 'This is the name of another employee'
    if (!employee.emp_active) return 'Inactive employee'
    if (!date) return 'The date can not be read'
    if (!isEmployed(employee as unknown as Employment, date)) return 'Does not work here on this day'
    const day = { ws_employee: employee.emp_id as number, ws_date: date, ws_location1: employee.emp_branchid }
    // This comes before the check of the pattern, as a day off needs none.
    if (shift.toLowerCase() === 'day off') return { ...day, ws_day_type1: dayTypes.dayOff }
    if (!pattern) return 'Unknown time pattern'
    const times = shiftFromPattern(shiftFields[0], pattern)
    if (findMisplacedRange(times)) return 'The times of this pattern are out of order'
    return { ...day, ws_day_type1: dayTypes.work, ...times }
  }
  const readLine = (row: readonly string[]) => {
    const cells = columns.map((column) => row[column] ?? '')
    const [code, typed, name, pattern] = cells as [string, string, string, string]
    // Of a bare number nobody knows from which day it counts.
    const date = Number(typed) ? undefined : readSheetDate(typed)
    const shown = { ws_employee: code, ws_date: date ?? typed, name, pattern }
    // A row with nothing in these four columns is dropped without an error.
    return cells.some(Boolean) ? [{ shown, plan: planOf(code, date, name, pattern) }] : []
  }
  const lines: ReturnType<typeof readLine> = []
  for await (const some of portionsOf(rows)) lines.push(...some.flatMap(readLine))

  const today = todayIn(call.session.company.timeZone)
  // Holds the plan objects themselves, not their keys, so that of two rows for one day just the
  // one that lost is reported.
  const taken = new Set<Plan>()
  // Days that earlier portions of this sheet have written. Without it a later row would replace
  // them like plans of an earlier sheet, as they have the same origin.
  const read = new Set<string>()
  // Answers the plan that is to replace the stored one, or undefined where the stored one stays.
  // If today is 2031-03-03, a generated plan of 2031-03-04 gives way, but one of 2031-03-03
  // doesn't.
  const replace = (stored: Plan, plan: Plan) => {
    const isRenewed = stored.ws_pattern === origins.generated && plan.ws_date > today && !read.has(keyOf(plan))
    return isRenewed ? plan : void taken.add(plan)
  }
  const good = lines.flatMap(({ plan }) => (typeof plan === 'string' ? [] : [plan]))
  const created: Day[] = []
  const worked: Day[] = []
  const free: Plan[] = []
  // Covers the employees of all portions before the first one is written.
  await lockEmployees(call, employeesOf(good))
  for await (const some of portionsOf(good)) {
    const written = await writePlans(call, some, replace, { origin: origins.generated })
    for (const plan of written) read.add(keyOf(plan))
    created.push(...written.map(({ ws_employee, ws_date }) => ({ ws_employee, ws_date })))
    worked.push(...written.filter((plan) => plan.ws_day_type1 === dayTypes.work))
    free.push(...written.filter((plan) => plan.ws_day_type1 === dayTypes.dayOff))
  }
  // Rows replace no plan of a day that has passed.
  const notices = [await tellHolidays(call, worked), await tellApproved(call, created), await tellOnLeave(call, free)]
  const told = notices.flatMap(({ notice = [] }) => notice)
  const planned = new Set(created.map(keyOf))
  return {
    created,
    ...(told.length ? { notice: told } : {}),
    error: lines.flatMap(({ shown, plan }): ScheduleImportError[] => {
      if (typeof plan === 'string') return [{ ...shown, description: plan }]
      // Where this sheet has written the day itself, the row lost to another row; otherwise to a
      // plan that was there before.
      return taken.has(plan) ? [{ ...shown, description: planned.has(keyOf(plan)) ? isSecond : isTaken }] : []
    }),
  }
}

const isSecond = 'Another row has planned this day. Add a second shift in a calendar.'

async function tellHolidays(call: Call, worked: readonly Day[]): Promise<Noticed> {
  const holidays = await findHolidays(call, worked)
  const days = worked.filter((day) => holidays.has(keyOf(day)))
  // Sorted before they are formatted, as the text order of YYYY-MM-DD is the order of the dates.
  const dates = [...new Set(days.map(({ ws_date }) => ws_date))].sort().map(showDay)
  const values = { count: employeesOf(days).length, days: someOf(dates).join(', ') }
  return days.length ? { notice: [{ text: workOnHolidays, values }] } : {}
}

const workOnHolidays = 'Employees who are now planned to work on a holiday: {{count}} ({{days}}).'

/**
 * Keys are folded as the look-ups in `planOf` fold theirs. Of codes that fold alike, the last row
 * wins.
 */
const byCode = async ({ db }: Call, query: Sql): Promise<Map<string, Row>> =>
  new Map((await db.rows(query)).map((row) => [foldText(String(row.code)), row]))
