/*
 * Answers the raw clock report in two steps: one query reads the clocks of the employees in the
 * caller's scope, and a short enough answer then gets its thumbnails from the file store.
 */
import type { ReportTimeSheet } from '../../../common/actions/hranalytics/analyses.ts'
import { reportRoutes } from '../../../common/actions/hranalytics/reportRoutes.ts'
import type { RawClockRow } from '../../../common/actions/hranalytics/reportRows.ts'
import type { Handlers } from '../../core/call.ts'
import { sql } from '../../database/sql.ts'
import { readAll } from '../../entities/readAll.ts'
import { readThumbnail } from '../files/fileStore.ts'
import { asDay, employeeColumns, isClockedIn, scopeOf, withClocks } from './scope.ts'

/** Most clocks of an answer that carries their thumbnails. */
const mostPictured = 200

export const rawClockHandlers: Handlers<typeof ReportTimeSheet> = {
  async getRawTimeSheets(call, { empId, clockType, ...search }) {
    // `empId` is set after the spread, so it replaces any `employee` in the search, even when it
    // is undefined.
    const scope = scopeOf(call, reportRoutes.rawClocks, { ...search, employee: empId })
    const data = await readAll<RawClockRow>(
      call.db,
      sql`select ${employeeColumns}, cb_name1 as emp_branch, clock_station as stationid, ${asDay('clock_date')},
          clock_time, clock_location, qelt_name as clock_type, coalesce(clock_full_pict, '') as clock_full_pict,
          case when clock_full_pict is null then 'missing' else 'search' end as clock_pict
        from thp_employee ${withClocks}
        left join py_companybranchmst on cb_no = emp_branchid
        left join qel_setting on qelt_no = clock_type
        where ${scope.people} and ${isClockedIn(scope)}
          ${clockType ? sql`and clock_type = ${clockType}` : sql``}
        order by emp_code, thp_rawtimesheet.clock_date, clock_time`,
    )
    // With 200 rows each thumbnail is read, with 201 none, and the rows keep the 'missing' or
    // 'search' of the query. That word also stays where no thumbnail is found.
    if (data.length <= mostPictured)
      await Promise.all(
        data.map(async (row) => (row.clock_pict = (await readThumbnail(call, row.clock_full_pict)) ?? row.clock_pict)),
      )
    return { data }
  },
}
