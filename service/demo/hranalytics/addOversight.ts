import { type ReportRoutes, reportRoutes } from '../../../common/actions/hranalytics/reportRoutes.ts'
import { addDays } from '../../../common/rules/businessDays.ts'
import { givePicture } from '../../areas/attendance/clocks/givePicture.ts'
import { addRole } from '../../areas/companies/giveRoles.ts'
import type { Call } from '../../core/call.ts'
import { sql } from '../../database/sql.ts'

/** The role of those who read the reports of their own branches. */
export const addBranchManagerRole = (call: Call): Promise<number> =>
  addRole(call, {
    name: 'Branch Manager',
    note: 'Attendance of the own branches',
    full: Object.values<ReportRoutes>(reportRoutes).flatMap(([, byBranch]) => byBranch ?? []),
  })

/**
 * Two warnings in each department: one of the last days, with a colleague's face, which stands, and an older one; of
 * those every other shows the employee himself and is dismissed.
 */
export async function addWarnings(call: Call, today: string): Promise<void> {
  const { db } = call
  const people = await db.rows<{ emp_id: number; portrait: string }>(sql`select distinct on (emp_deptid) emp_id,
      clock_pict as portrait
    from thp_employee join thp_rawtimesheet on clock_empid = emp_id
    where clock_pict is not null and not exists (select from usermst where user_emp_id = emp_id)
    order by emp_deptid, emp_code`)
  for (const [place, { emp_id, portrait }] of people.entries()) {
    await db.run(sql`update thp_employee set emp_picture1 = ${portrait} where emp_id = ${emp_id}`)
    for (const daysAgo of [place % 3, 4 + place]) {
      const clock = await db.row<{ clock_no: number }>(sql`select clock_no from thp_rawtimesheet
        where clock_empid = ${emp_id} and clock_pict is null
        order by abs(clock_date - ${addDays(today, -daysAgo)}::date), clock_time limit 1`)
      if (!clock) continue
      const isDismissed = daysAgo > 3 && place % 2 === 0
      const photo = isDismissed ? portrait : people.at(place - 1)!.portrait
      await givePicture(call, clock.clock_no, photo)
      // Drawn faces are not compared.
      await db.run(sql`with compared as (update thp_rawtimesheet set clock_face_due = 0
          where clock_no = ${clock.clock_no} returning clock_no, (clock_date + clock_time) at time zone 'UTC' as at)
        insert into thp_face_warning (emp_id, raw_time_id, face_warning_sys_delete_flag, face_warning_sys_last_mod_date)
        select ${emp_id}, clock_no, ${Number(isDismissed)}, at from compared`)
    }
  }
}
