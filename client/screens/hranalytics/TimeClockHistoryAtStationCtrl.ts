/*
 * Shows the clocks still queued in the device's local store, with names taken from the employee
 * list stored beside them. Opening the screen reads both, builds the rows once and hands them to
 * the grid; a search then filters those rows in memory and never reads the queue again. This lets
 * the screen work with no service at all, but a clock queued after opening does not appear until
 * the screen is opened anew.
 */
import type { StationEmployee } from '../../../common/actions/attendance/clocks/employee.ts'
import type { ClockTime } from '../../../common/actions/attendance/clocks/timeSheet.ts'
import { plainCode, readingsOf } from '../../../common/rules/clockCodes.ts'
import { localDBService } from '../../core/localDBService.ts'
import { t } from '../../core/translations.ts'
import { spokenFormat } from '../../forms/spokenFormat.ts'
import type { Grid, Row, TableConfig } from '../../forms/tableConfig.ts'
import { showKept } from '../attendance/clocks/clockRecord.ts'
import { columnOf } from '../attendance/schedules/lookUps.ts'
import { AnalysisScreen } from './AnalysisScreen.ts'
import { titleOf } from '../../forms/employeeTitles.ts'

type HistoryRow = Record<'emp_code' | 'emp_name' | 'datetime' | 'datetime_view', string>

const tSearches = [
  columnOf('emp_code', 'Employee Code', 'text'),
  columnOf('emp_name', 'Employee Name', 'text'),
  columnOf('datetime', 'Date', 'date', { dfFormat: 'YYYY-MM-DD', isPast: true }),
]

/** The clocks that wait on this device until the service can be reached. */
export default class TimeClockHistoryAtStationCtrl extends AnalysisScreen {
  static refs = ['tableConfig']
  readonly tableConfig: TableConfig = {
    tName: 'tas_listing',
    tCols: [
      { colHead: 'Employee Code', colField: 'emp_code' },
      { colHead: 'Employee Name', colField: 'emp_name' },
      { colHead: 'Datetime', colField: 'datetime_view' },
    ],
    tSearches,
    tOptions: { toolBar: { search: true, searchToggle: true, copyTo: { text: 'Time Clock History' } } },
  }
  #rows: HistoryRow[] = []

  override async open(): Promise<void> {
    // A queue is most worth looking at while the service is away.
    if (!(await this.enter({ denied: 'path', preventInjector: true, runsOffline: true }))) return
    const queue = await localDBService.getClockTimes<ClockTime>()
    const cache = await localDBService.getEmployeeList<{ employees: StationEmployee[] }>()
    // Names are keyed by the plain form of the code, and the lookup below tries each reading of a
    // queued code until one has a name. With no stored list the map is empty and each row gets the
    // text for an undefined name.
    const names = new Map(cache?.employees.map((employee) => [plainCode(employee.emp_code), titleOf(employee)]))
    this.#rows = (queue?.data ?? []).map(({ data: { emp_code, datetime } }) => {
      const at = showKept(datetime)
      return {
        emp_code: String(emp_code),
        emp_name: readingsOf(String(emp_code)).flatMap((code) => names.get(code) ?? [])[0] ?? t('Undefined name'),
        datetime: at.format('YYYY-MM-DD HH:mm:ss'),
        datetime_view: at.format(spokenFormat('HH:mm, ddd, D MMM YYYY')),
      }
    })
    this.find<Grid>(this.tableConfig.tName)?.commitListing(this.#rows)
  }

  /** The rows that hold the text of every filled field. */
  search(fields: Row): HistoryRow[] {
    // An empty field counts as empty text, which every value contains, so it filters nothing.
    // Matching is by part: E1 also finds XE1, and 2024-03-05 finds 2024-03-05 07:30:00.
    return this.#rows.filter((row) =>
      tSearches.every(({ id }) => row[id as keyof HistoryRow].includes((fields[id] as string | null) ?? '')),
    )
  }
}
