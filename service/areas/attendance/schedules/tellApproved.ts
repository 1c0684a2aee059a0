import type { Noticed } from '../../../../common/actions/replies.ts'
import type { Plan } from '../../../../common/rules/plan.ts'
import { sheetHours } from '../../../../common/rules/sheetHours.ts'
import type { Call } from '../../../core/call.ts'
import { sql } from '../../../database/sql.ts'
import { isCountedAlike } from '../clocks/isCountedAlike.ts'
import { decisions, type Sheet } from '../clocks/sheetRecords.ts'
import { type Day, holdDays, keyOf, selectDays } from './storedPlans.ts'

/**
 * Tells a planner how many approved sheets of the days that he has changed keep their hours, though these give others now.
 * `before` are the plans that the days had, by `keyOf`: hours that an approver has typed are none of the plan's doing.
 */
export async function tellApproved(
  call: Call,
  days: readonly Day[],
  before: ReadonlyMap<string, Plan> = new Map(),
): Promise<Noticed> {
  const sheets = await call.db.rows<Sheet>(sql`select * from thp_timesheet
    where (time_empid, time_checkdate) in ${selectDays(days)} and time_approval_status = ${decisions.approved}
      and time_sys_delete_flag = 0`)
  if (!sheets.length) return {}
  const zone = call.session.company.timeZone
  const dayOf = (sheet: Sheet): Day => ({ ws_employee: sheet.time_empid, ws_date: sheet.time_checkdate })
  const after = await holdDays(call, sheets.map(dayOf))
  const isKept = (sheet: Sheet) => {
    const [had, has] = [before, after].map((plans) => plans.get(keyOf(dayOf(sheet))))
    const isChanged = JSON.stringify(sheetHours(sheet, had, zone)) !== JSON.stringify(sheetHours(sheet, has, zone))
    // The clocks of a second shift that nobody had planned lie on the next day, or nowhere.
    const isLonger = Boolean(has?.ws_normal_start2) && !had?.ws_normal_start2 && !sheet.time_checkin2
    return isLonger || (isChanged && !isCountedAlike(sheet, has, zone))
  }
  const count = sheets.filter(isKept).length
  return count ? { notice: [{ text: keepHours, values: { count } }] } : {}
}

const keepHours =
  'Time sheets that keep the hours with which they were approved: {{count}}. Submit them in "Time Attendance Adjustment" to have them counted anew.'
