import { attendanceScreens } from '../../../../common/dictionary/people/screens.ts'
import type { Call } from '../../../core/call.ts'
import { raw, type Sql, sql } from '../../../database/sql.ts'
import type { SavingRule } from '../../../entities/rules.ts'

const overseeing = attendanceScreens.filter((route) => !route.endsWith('/MyTimeClockHistory'))

/** Who holds only his own history reads only his own rows. */
const ownRows = (isOf: (employee: number | null) => Sql): SavingRule => ({
  within: ({ session }: Call) =>
    overseeing.some((route) => session.rights.has(route)) ? raw('true') : isOf(session.employeeId),
})

/** Whose sheets, clocks and photos the standard actions give. */
export const clockRules = {
  TimeSheet: ownRows((employee) => sql`time_empid = ${employee}`),
  TimeSheetPictures: ownRows(
    (employee) => sql`time_id in (select time_id from thp_timesheet where time_empid = ${employee})`,
  ),
  RawTimeSheet: ownRows((employee) => sql`clock_empid = ${employee}`),
  RawTimeSheetPictures: ownRows(
    (employee) => sql`clock_no in (select clock_no from thp_rawtimesheet where clock_empid = ${employee})`,
  ),
}
