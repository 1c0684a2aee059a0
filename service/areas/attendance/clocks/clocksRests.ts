import { type Sql, sql } from '../../../database/sql.ts'

/** Whether the employee of a time sheet has clocked a rest in the two weeks before it or after it. */
export const clocksRests: Sql = sql`exists (select from thp_timesheet other
  where other.time_empid = thp_timesheet.time_empid and other.time_rest_checkin is not null
    and other.time_checkdate between thp_timesheet.time_checkdate - 14 and thp_timesheet.time_checkdate + 14)`
