/*
 * Searches single clocks by period, place, employee and clock type, and lays the same rows out in
 * two ways: for the screen with a band above each employee's clocks, and as a flat list for other
 * programs. The search fills the rows through showClocks of the base class; both tables are
 * getters that read those rows, so showing or exporting them sends no new search. The by-branch
 * setting drops the station column, shows the branch instead and adds the branch to the choices
 * that a search may start from.
 */
import type { RawClockRow } from '../../../common/actions/hranalytics/reportRows.ts'
import { t } from '../../core/translations.ts'
import { companyTime } from '../../device/companyTime.ts'
import type { ColumnDefinition } from '../../forms/definitions.ts'
import { decodeHtmlEntity } from '../../forms/htmlEntities.ts'
import { spokenFormat } from '../../forms/spokenFormat.ts'
import { refuse } from '../../forms/validation.ts'
import { instantOf } from '../attendance/clocks/clockRecord.ts'
import { columnOf, periodColumns } from '../attendance/schedules/lookUps.ts'
import { groupRows } from '../../forms/groupRows.ts'
import { titlesOf } from '../../forms/employeeTitles.ts'
import { RawClockScreen } from './RawClockScreen.ts'
import { band, type Column, lineUnder, type ReportTable } from './reportTable.ts'
import { branchField, departmentField, employeesField, keysOf, thisMonth } from './searchFields.ts'

const clockTypeField = columnOf('clockType', 'Clock Type', 'select', {
  model: 'QelSetting',
  optId: 'qelt_no',
  optText: '{{qelt_name}}',
  where: { qelt_action_field: 'clock_action' },
  placeholder: 'Select Clock Type',
})

const column = (text: string, width: number, read: (row: RawClockRow) => string | null): Column<RawClockRow> => ({
  text: t(text),
  width,
  cell: (row) => ({ text: decodeHtmlEntity(read(row)), kind: 'text' }),
})

const typeColumn = (text: string) => column(text, 150, (row) => t(row.clock_type ?? ''))
const placeColumn = () => column('Location', 160, (row) => row.clock_location)
const stationColumn = () => column('Station ID', 80, (row) => row.stationid)

/** The clocks of a department or of some employees, as they were taken. */
export default class RawTimesheetReportCtrl extends RawClockScreen {
  readonly pageTitle: string = 'Detailed Time Sheet'
  searches = {
    ...thisMonth(),
    branchId: null as number | null,
    deptId: null as number | null,
    empId: null as number[] | null,
    clockType: null as number | null,
  }

  get searchOptions(): ColumnDefinition[] {
    const { searches, managed } = this
    // Without a chosen department the employee field gets no condition on department or activity,
    // so the spread adds nothing.
    const ofDepartment = searches.deptId ? { emp_deptid: searches.deptId, emp_active: 1 } : {}
    return [
      ...periodColumns('Date From', 'Date To'),
      ...(managed ? [branchField({ where: { cb_no: managed } })] : []),
      departmentField('deptId', { afterSelected: () => (searches.empId = null) }),
      employeesField('empId', { where: { ...ofDepartment, emp_branchid: managed } }),
      clockTypeField,
    ]
  }

  async getRawTimesheet(): Promise<void> {
    // The clock type is taken out because it narrows a search but does not suffice for one: with
    // nothing else chosen the request is refused below.
    const { clockType, ...chosen } = this.searches
    const [deptId, empId] = [keysOf(chosen.deptId), keysOf(chosen.empId)]
    if (!chosen.branchId && !deptId.length && !empId.length) {
      const text = this.isByBranch ? 'Branch , Department or Employee' : 'Department or Employee'
      const people = ['deptId', 'empId']
      return refuse(
        this.searches,
        this.isByBranch ? ['branchId', ...people] : people,
        t(`${text} must be select!`),
        'error',
      )
    }
    // An empty branch choice falls back on the managed branches, so the request still carries them
    // when a department or employee alone was chosen.
    const branchId = keysOf(chosen.branchId || this.managed)
    await this.showClocks(() => ({ branchId, deptId, empId, clockType, ...this.reach }))
  }

  /** Each employee's clocks in local time. */
  get emplist(): ReportTable {
    // Date and time both come from the same instant in company time, so a clock near midnight can
    // not show the date of one zone beside the time of another.
    const columns: Column<RawClockRow>[] = [
      column('Date', 104, (row) => companyTime.show(instantOf(row)).format(spokenFormat('MMM DD, YYYY'))),
      column('Time', 76, (row) => companyTime.show(instantOf(row)).format('HH:mm:ss')),
      { text: t('Picture'), width: 64, align: 'center', cell: (row) => this.pictureCell(row) },
      typeColumn('Clock Type'),
      placeColumn(),
      ...(this.isByBranch ? [] : [stationColumn()]),
    ]
    // Built from all rows at once, before they are grouped, so that one function names every band.
    const titleOf = titlesOf(this.clocks ?? [])
    // A group exists because of at least one row, which is why its first row can be read without a
    // check. The band spans six columns, or five by branch, where the station is left out.
    const lines = groupRows(this.clocks ?? [], (row) => row.emp_id).flatMap(([, rows]) => {
      const title = [titleOf(rows[0]!), this.isByBranch && decodeHtmlEntity(rows[0]!.emp_branch)]
      return [band(title.filter(Boolean).join(' · '), columns.length), ...rows.map(lineUnder(columns))]
    })
    return { headings: columns, lines }
  }

  /** A plain list for other programs, with the times that the screen shows. */
  get rawdata(): ReportTable {
    const columns: Column<RawClockRow>[] = [
      column('Employee Code', 0, (row) => row.emp_code),
      column('Firstname', 0, (row) => row.emp_firstname),
      column('Lastname', 0, (row) => row.emp_lastname),
      {
        text: t('Date'),
        // The text follows the spoken format, while day keeps the plain YYYY-MM-DD form of the
        // same moment.
        cell: (row) => {
          const time = companyTime.show(instantOf(row))
          return { text: time.format(spokenFormat('DD MMM YYYY')), day: time.format('YYYY-MM-DD') }
        },
      },
      column('Time', 0, (row) => companyTime.show(instantOf(row)).format('HH:mm:ss')),
      ...(this.isByBranch
        ? [column('Branch', 0, (row) => row.emp_branch), placeColumn()]
        : [placeColumn(), stationColumn()]),
      typeColumn('Type'),
      column('Note', 0, () => ''),
    ]
    // Before the first search there are no rows, and the result is the headings without lines.
    return { headings: columns, lines: (this.clocks ?? []).map(lineUnder(columns)) }
  }
}
