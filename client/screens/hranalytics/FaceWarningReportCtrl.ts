import type { WarningSearch } from '../../../common/actions/hranalytics/faceWarnings.ts'
import { modalHelper } from '../../core/modals.ts'
import { root } from '../../core/root.ts'
import type { GridColumn } from '../../forms/definitions.ts'
import type { Grid, Row, TableConfig } from '../../forms/tableConfig.ts'
import { periodColumns } from '../attendance/schedules/lookUps.ts'
import { AnalysisScreen } from './AnalysisScreen.ts'
import {
  activeBranches,
  activeDepartments,
  activeEmployees,
  branchField,
  choiceField,
  departmentField,
  employeesField,
  thisMonth,
} from './searchFields.ts'

const dateTime = { colFormat: 'datetime', colFormatDate: 'DD/MM/YYYY HH:mm' }
const tCols: GridColumn[] = [
  { colHead: 'Employee ID', colField: 'emp_id' },
  { colHead: 'Raw Timesheet ID', colField: 'raw_time_id', ...dateTime },
  { colHead: 'Modified', colField: 'face_warining_sys_last_mod_date', ...dateTime },
]

const verdicts = [
  [0, 'Different Person'],
  [1, 'Same Person'],
] as const

const tSearches = [
  employeesField('emp_id', { where: activeEmployees }),
  ...periodColumns('Date From', 'Date To'),
  choiceField('delete_flag', 'Options', verdicts, { placeholder: 'Different Person' }),
  branchField({ where: activeBranches }),
  departmentField('departmentId', { where: activeDepartments }),
]

/** The clocks whose photo shows another face; a row opens its review. */
export default class FaceWarningReportCtrl extends AnalysisScreen {
  static refs = ['tableConfig']
  readonly tableConfig: TableConfig = {
    tName: 'face_warning_listing',
    tCols,
    tSearches,
    searchValues: { ...thisMonth(), delete_flag: 0 },
    tOptions: {
      toolBar: { search: true, searchToggle: true, copyTo: { text: 'FaceWarningReport' } },
      colTools: true,
      colToolOptions: { url: (row) => this.callModal(row) },
      api: { model: 'FaceWarning', method: 'search' },
      export: { api: { model: 'FaceWarning', method: 'export' } },
    },
  }

  get grid() {
    return this.find<Grid & { toRequest(): WarningSearch & Row }>(this.tableConfig.tName)
  }

  override async open(): Promise<void> {
    if (await this.enter({ denied: 'path' })) await this.grid?.search()
  }

  /** The review steps through the search that was answered, whatever has been typed since. */
  callModal(row: Row): void {
    const { limit: _limit, offset: _offset, ...searches } = this.grid?.toRequest() ?? {}
    root.viewParams = { ...row, searches }
    modalHelper.showModal({
      id: 'FaceWarningReportModal',
      templateUrl: 'reports/hr/FaceWarningReportModalView',
      title: 'FaceWarningReport',
      opener: this,
    })
  }
}
