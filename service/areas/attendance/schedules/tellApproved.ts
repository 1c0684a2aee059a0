import type { Told } from '../../../../common/actions/replies.ts'
import type { Call } from '../../../core/call.ts'
import { sql } from '../../../database/sql.ts'
import { isCountedAlike } from '../clocks/isCountedAlike.ts'
import { decisions, type Sheet } from '../clocks/sheetRecords.ts'
import { type Day, holdDays, selectDays } from './storedPlans.ts'

/** Tells a planner how many approved sheets of the days that he has changed keep other hours than these now give. */
export async function tellApproved(call: Call, days: readonly Day[]): Promise<{ notice?: readonly Told[] }> {
  const sheets = await call.db.rows<Sheet>(sql`select * from thp_timesheet
    where (time_empid, time_checkdate) in ${selectDays(days)} and time_approval_status = ${decisions.approved}
      and time_sys_delete_flag = 0`)
  if (!sheets.length) return {}
  const plans = [...(await holdDays(call, days)).values()]
  const count = sheets.filter((sheet) => {
    const isOwn = (day: Day) => day.ws_employee === sheet.time_empid && day.ws_date === sheet.time_checkdate
    return !isCountedAlike(sheet, plans.find(isOwn), call.session.company.timeZone)
  }).length
  return count ? { notice: [{ text: keepHours, values: { count } }] } : {}
}

const keepHours =
  'Time sheets that keep the hours with which they were approved: {{count}}. Submit them in "Time Attendance Adjustment" to have them counted anew.'
