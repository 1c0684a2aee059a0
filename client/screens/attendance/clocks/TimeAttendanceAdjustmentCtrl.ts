/*
 * Shows the time sheets in a searchable grid and hands the chosen row to the modal card that
 * corrects it. The row travels through `root.viewParams`, while the card gets this screen as its
 * opener and uses it to learn whether it may edit and to reload the grid after saving.
 */
import { modalHelper } from '../../../core/modals.ts'
import { root } from '../../../core/root.ts'
import { Screen } from '../../../core/screen.ts'
import { today } from '../../../forms/dates.ts'
import type { ColumnDefinition, GridColumn } from '../../../forms/definitions.ts'
import { openListing } from '../../../forms/openListing.ts'
import { employeeOptions } from '../../../forms/personnelOptions.ts'
import type { Grid, Row, TableConfig } from '../../../forms/tableConfig.ts'

const date = { colFormat: 'date', colFormatDate: 'DD/MM/YYYY' }
const dateTime = { colFormat: 'datetime', colFormatDate: 'DD/MM/YYYY HH:mm' }

/**
 * The order of the keys is that of the columns. Each field's name serves as its heading too, and
 * the format is spread last, so it can override the defaults.
 */
const columns: GridColumn[] = Object.entries({
  emp_code: {},
  emp_name: {},
  emp_title_name: {},
  emp_nicname: {},
  ws_date: date,
  time_checkin: dateTime,
  time_checkout: dateTime,
  time_sys_last_mod_date: dateTime,
  time_sys_last_mod_user: {},
}).map(([field, format]) => ({ colHead: field, colField: field, ordering: false, ...format }))

/**
 * The two dates name each other by their ids, so renaming one means changing the other's option as
 * well.
 */
const searches: ColumnDefinition[] = [
  {
    id: 'employee',
    title: 'Employee',
    type: 'select',
    options: { ...employeeOptions, where: { emp_active: 1, emp_sys_delete_flag: 0 } },
  },
  {
    id: 'dateFrom',
    title: 'Date From',
    type: 'date',
    options: { dfFormat: 'DD/MM/YYYY', dfSyncDateStart: '#dateTo', isPast: true },
  },
  {
    id: 'dateTo',
    title: 'Date To',
    type: 'date',
    options: { dfFormat: 'DD/MM/YYYY', dfSyncDateEnd: '#dateFrom', isPast: true },
  },
]

/** Lists time sheets, the newest first; a row opens the card that corrects its times. */
export default class TimeAttendanceAdjustmentCtrl extends Screen {
  static refs = ['tableConfig']
  readonly tableConfig: TableConfig = {
    tName: 'ta_adjustment_listing',
    tCols: columns,
    tSearches: searches,
    tOptions: {
      toolBar: { search: true, searchToggle: false },
      colTools: true,
      colToolOptions: { url: (row) => this.callModal(row) },
      api: { model: 'ExtendedTimeAttendance', method: 'getTimeAttendanceAdjustment' },
    },
  }

  /**
   * The card asks for this through its opener. It is false as long as there is no grid.
   */
  get isReadOnly(): boolean {
    return Boolean(this.grid?.isReadOnly)
  }

  get grid(): Grid | undefined {
    return this.find<Grid>(this.tableConfig.tName)
  }

  override async open(): Promise<void> {
    await openListing(this, { part: ['Employee', 'WorkSchedule', 'TimeSheet', 'TimeAttendance'] }, (grid) => {
      // The first list is that of all days; the panel then offers today.
      const listing = grid.search({})
      // The search has already been started with no criteria, so these dates only fill the panel
      // for the next one.
      Object.assign(grid.searchFields, { dateFrom: today(), dateTo: today() })
      return listing
    })
  }

  callModal(row: Row): void {
    // This must come before the modal is shown, because the card takes its row from here when it
    // is constructed.
    root.viewParams = row
    const id = 'TimeAttendanceAdjCardModal'
    modalHelper.showModal({ id, templateUrl: `hr/${id}View`, title: 'TimeAttendanceAdjustment', opener: this })
  }
}
