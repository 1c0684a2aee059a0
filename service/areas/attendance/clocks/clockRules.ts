import { clockRoutes } from '../../../../common/actions/attendance/clocks/clockRoutes.ts'
import { type Sql, sql } from '../../../database/sql.ts'
import type { SavingRule } from '../../../entities/rules.ts'
import { reachBy, showingClocks, widestReach } from './clockReach.ts'

/** `isOf` gets the keys of the employees within reach, as a query in brackets. */
const withinReach = (isOf: (employees: Sql) => Sql): SavingRule => ({
  // Whoever has left may want his photos deleted. His hours stay.
  partRights: { [clockRoutes.adjustment]: { deletesFiles: true } },
  within(call) {
    const reach = widestReach(call, showingClocks)
    return reach === 'everyone' ? undefined : isOf(sql`(select emp_id from thp_employee where ${reachBy(call, reach)})`)
  },
})

/** Whose sheets, clocks and photos the standard actions give. */
export const clockRules = {
  TimeSheet: withinReach((employees) => sql`time_empid in ${employees}`),
  TimeSheetPictures: withinReach(
    (employees) => sql`time_id in (select time_id from thp_timesheet where time_empid in ${employees})`,
  ),
  RawTimeSheet: withinReach((employees) => sql`clock_empid in ${employees}`),
  RawTimeSheetPictures: withinReach(
    (employees) => sql`clock_no in (select clock_no from thp_rawtimesheet where clock_empid in ${employees})`,
  ),
}
