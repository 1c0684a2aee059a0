import type { EmployeeAttendance, LeaveDayRow } from '../../../common/actions/hranalytics/reportRows.ts'
import type { ColumnDefinition } from '../../forms/definitions.ts'
import { type EmployeeItem, toEmployeeItem } from '../../forms/employeeItem.ts'
import { periodColumns } from '../attendance/schedules/lookUps.ts'
import { jsonGroupbyService } from '../../forms/jsonGroupbyService.ts'
import { AnalysisScreen } from './AnalysisScreen.ts'
import type { PunctualFilter } from './punctualRows.ts'
import type { Grouping } from './punctualTable.ts'
import { choiceField, groupByField, thisMonth } from './searchFields.ts'

export type EmployeeClockStatus = 'clocked' | 'clockedUnplanned' | 'noPattern' | 'forgot' | 'noSchedule'

const filters = [
  ['ZeroLateness', 'Zero lateness'],
  ['LateIn', 'Late in'],
  ['EarlyOut', 'Early out'],
] as const

export const periodFields = [groupByField, ...periodColumns('Date From', 'Date To')]
export const filterField = choiceField('filterBy', 'Filter By', filters, { placeholder: 'All' })

/** The punctuality table beside a list of employees, each of whom can be unticked. */
export abstract class PunctualityTableScreen extends AnalysisScreen {
  static refs = ['tmpTimesheets', 'statuses']
  readonly pageTitle: string = 'Daily Punctuality Report'
  searches = {
    ...thisMonth(),
    groupBy: 'Date' as Grouping | null,
    filterBy: null as PunctualFilter | null,
    branchId: null as number | number[] | null,
    departmentId: null as number | number[] | null,
    employee: null as number[] | null,
    /** Keys of the employees whom the choices have listed. */
    employees: [] as number[],
  }
  employees: EmployeeItem[] = []
  /** What the last search told of each employee. */
  statuses = new Map<number, EmployeeClockStatus>()
  /** Every row of the last search that belongs into the table. */
  tmpTimesheets: EmployeeAttendance[] = []

  /** The choices of who is listed. */
  abstract get placeFields(): ColumnDefinition[]

  abstract getDailyPunctual(): Promise<void>

  get timesheets(): EmployeeAttendance[] {
    const hidden = new Set(this.employees.filter(({ isChecked }) => !isChecked).map(({ emp_id }) => emp_id))
    return this.tmpTimesheets.filter(({ emp_id }) => !hidden.has(emp_id))
  }

  clickEmployeeItem(employee: EmployeeItem): void {
    employee.isChecked = !employee.isChecked
  }

  /** Searches; `isWhole` keeps those without clocks in the table, `isListing` adds whoever isn't in the list yet. */
  protected async show(
    fetch: () => Promise<{ data: unknown[]; ws: LeaveDayRow[] }>,
    { isWhole = false, isListing = false },
  ): Promise<void> {
    this.tmpTimesheets = []
    const reply = await this.ask('rows', fetch)
    if (!reply) return
    const rows = reply.data as EmployeeAttendance[]
    const leaves = jsonGroupbyService.key(reply.ws, 'ws_employee')
    const listed = new Set(this.employees.map(({ emp_id }) => emp_id))
    if (isListing)
      this.employees.push(...rows.filter(({ emp_id }) => !listed.has(emp_id)).map((row) => toEmployeeItem(row)))
    this.statuses = new Map(rows.map((row) => [row.emp_id, this.statusOf(row)]))
    this.tmpTimesheets = rows
      .filter(({ TimeSheets }) => isWhole || TimeSheets.length)
      .map((row) => ({ ...row, leaves: leaves[row.emp_id] }))
  }

  protected statusOf({ TimeSheets, WorkSchedules, emp_workpattern_day }: EmployeeAttendance): EmployeeClockStatus {
    if (TimeSheets.length) return WorkSchedules?.length ? 'clocked' : 'clockedUnplanned'
    if (emp_workpattern_day === null) return 'noPattern'
    return WorkSchedules?.length ? 'forgot' : 'noSchedule'
  }
}
