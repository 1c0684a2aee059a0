import { timeSheet } from '../../../../common/dictionary/people/timeSheet.ts'
import { addDays } from '../../../../common/rules/businessDays.ts'
import { shiftFields, timeFieldsOf } from '../../../../common/rules/plan.ts'
import type { DayPlan } from '../../../../common/rules/timedShifts.ts'
import type { Db } from '../../../database/database.ts'
import { fixed, listSlot, raw, sql } from '../../../database/sql.ts'
import type { Sheet, StoredClock } from './sheetRecords.ts'
import type { Stretch } from './workOutSheets.ts'

/** Days of an employee, both ends included. */
export interface EmployeeDays {
  employee: number
  from: string
  to: string
}

/** The clocks, plans and sheets that bear on the sheets of these days; nothing for employees without clocks there. */
export async function readStretches(db: Db, around: readonly EmployeeDays[]): Promise<Stretch[]> {
  const clocks = await db.rows<StoredClock>(selectClocks(...widen(around, 2, 3)))
  const stretches = new Map<number, Stretch>()
  for (const clock of clocks) {
    const employee = clock.clock_empid
    if (!stretches.has(employee)) stretches.set(employee, { employee, clocks: [], plans: [], sheets: [] })
    stretches.get(employee)!.clocks.push(clock)
  }
  const clocked = around.filter(({ employee }) => stretches.has(employee))
  if (!clocked.length) return []
  const [plans, sheets] = await Promise.all([
    db.rows<DayPlan & { ws_employee: number }>(selectPlans(...widen(clocked, 3, 3))),
    db.rows<Sheet>(selectSheets(...widen(clocked, 3, 3))),
  ])
  for (const plan of plans) stretches.get(plan.ws_employee)!.plans.push(plan)
  for (const sheet of sheets) stretches.get(sheet.time_empid)!.sheets.push(sheet)
  return [...stretches.values()]
}

const widen = (around: readonly EmployeeDays[], before: number, after: number) => [
  around.map(({ employee }) => employee),
  around.map(({ from }) => addDays(from, -before)),
  around.map(({ to }) => addDays(to, after)),
]

/** `offset 0` keeps the planner from joining whole tables: each employee's rows are found by their index. */
const selectAround = (table: string, columns: string, prefix: string, employee: string, date: string) =>
  fixed(
    `${table} around`,
    sql`select found.* from unnest(${listSlot(0, 'int')}, ${listSlot(1, 'date')}, ${listSlot(2, 'date')})
        as days (employee, first_day, last_day),
      lateral (select ${raw(columns)} from ${raw(table)} where ${raw(prefix + employee)} = employee
        and ${raw(prefix + date)} between first_day and last_day and ${raw(prefix)}sys_delete_flag = 0 offset 0) found`,
  )

const clockColumns = `clock_no, clock_empid, clock_id, clock_is_moved, clock_pict, clock_location, clock_latitude,
  clock_longitude, extract(epoch from clock_date + clock_time) * 1000 as at`
/**
 * A day's work stays together: by the date of its clocks, which is that of UTC, the first day would lack whoever came before
 * eight in Malaysia, and beside a forgotten clock all days from there on would become nights. What lasts for half a day may
 * be a night at home, and is looked at anew.
 */
const selectClocks = fixed(
  'clocks around',
  sql`select found.* from unnest(${listSlot(0, 'int')}, ${listSlot(1, 'date')}, ${listSlot(2, 'date')})
        as days (employee, first_day, last_day),
      lateral (select ${raw(clockColumns)} from thp_rawtimesheet where clock_empid = employee
        and clock_date between first_day - 1 and last_day + 2 and clock_sys_delete_flag = 0
        and coalesce((select time_checkdate from thp_timesheet where time_id = clock_id
          and (clock_date + clock_time) at time zone 'UTC' between time_checkin and time_checkout
          and time_checkout - time_checkin < interval '11.5 hours'), clock_date) between first_day and last_day
        offset 0) found`,
)
const planColumns = ['ws_employee', 'ws_date', ...shiftFields.flatMap(timeFieldsOf)].join(', ')
const selectPlans = selectAround('thp_workschedule', planColumns, 'ws_', 'employee', 'date')
const sheetColumns = Object.keys(timeSheet.columns).join(', ')
const selectSheets = selectAround('thp_timesheet', sheetColumns, 'time_', 'empid', 'checkdate')
