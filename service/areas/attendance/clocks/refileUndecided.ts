import type { Call } from '../../../core/call.ts'
import { sql } from '../../../database/sql.ts'
import { type Day, lockEmployees } from '../schedules/storedPlans.ts'
import { leavesOut } from './keepDecided.ts'
import { type EmployeeDay, refileDays } from './refileDays.ts'
import { decisions } from './sheetRecords.ts'

/** Works out anew all sheets that nobody has decided yet: the company's clocks show another time than before. */
export async function refileUndecided(call: Call): Promise<void> {
  const { db } = call
  // Whoever clocks in meanwhile waits, and is then filed by the new time.
  const employees = await db.rows<{ emp_id: number }>(sql`select emp_id from thp_employee`)
  await lockEmployees(
    call,
    employees.map(({ emp_id }) => emp_id),
  )
  await refileInLots(
    call,
    await db.rows<EmployeeDay>(sql`select time_empid as employee, time_checkdate as date from thp_timesheet
      where time_approval_status is null and time_sys_delete_flag = 0`),
  )
}

/** Days that are worked out before others have their turn. */
const mostDays = 250

/**
 * Works out the sheets of any number of days, some at a time. Answers the approved days that have got back a clock from a
 * day beside them, and keep their hours without it.
 */
export async function refileInLots(call: Call, days: readonly EmployeeDay[]): Promise<Day[]> {
  const inOrder = days.toSorted((a, b) => a.employee - b.employee || (a.date < b.date ? -1 : 1))
  const lacking: Day[] = []
  for (let done = 0; done < inOrder.length; done += mostDays)
    for (const { sheet, clocks } of await refileDays(call, inOrder.slice(done, done + mostDays))) {
      const returned = clocks.filter(({ clock_id }) => clock_id !== sheet.time_id)
      if (sheet.time_approval_status === decisions.approved && leavesOut(sheet, returned))
        lacking.push({ ws_employee: sheet.time_empid, ws_date: sheet.time_checkdate })
    }
  return lacking
}
