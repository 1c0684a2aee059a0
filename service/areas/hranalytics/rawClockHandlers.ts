import type { ReportTimeSheet } from '../../../common/actions/hranalytics/analyses.ts'
import { reportRoutes } from '../../../common/actions/hranalytics/reportRoutes.ts'
import type { RawClockRow } from '../../../common/actions/hranalytics/reportRows.ts'
import type { Handlers } from '../../core/call.ts'
import { sql } from '../../database/sql.ts'
import { readAll } from '../../entities/readAll.ts'
import { readThumbnail } from '../files/fileStore.ts'
import { asDay, employeeColumns, instantsOf, scopeOf } from './scope.ts'

/** Most clocks of an answer that carries their thumbnails. */
const mostPictured = 200

export const rawClockHandlers: Handlers<typeof ReportTimeSheet> = {
  async getRawTimeSheets(call, { empId, clockType, ...search }) {
    const scope = scopeOf(call, reportRoutes.rawClocks, { ...search, employee: empId })
    const [start, end] = instantsOf(scope)
    const data = await readAll<RawClockRow>(
      call.db,
      sql`select ${employeeColumns}, cb_name1 as emp_branch, clock_station as stationid, ${asDay('clock_date')},
          clock_time, clock_location, qelt_name as clock_type, coalesce(clock_full_pict, '') as clock_full_pict,
          case when clock_full_pict is null then 'missing' else 'search' end as clock_pict
        from thp_employee join thp_rawtimesheet on clock_empid = emp_id and clock_sys_delete_flag = 0
        left join py_companybranchmst on cb_no = emp_branchid
        left join qel_setting on qelt_no = clock_type
        where ${scope.people} and clock_date between ${start.slice(0, 10)} and ${end.slice(0, 10)}
          and clock_date + clock_time >= ${start}::timestamp and clock_date + clock_time < ${end}::timestamp
          ${clockType ? sql`and clock_type = ${clockType}` : sql``}
        order by emp_code, thp_rawtimesheet.clock_date, clock_time`,
    )
    if (data.length <= mostPictured)
      await Promise.all(
        data.map(async (row) => (row.clock_pict = (await readThumbnail(call, row.clock_full_pict)) ?? row.clock_pict)),
      )
    return { data }
  },
}
