import type { ColumnDefinition } from '../../forms/definitions.ts'
import type { Row, TableConfig, ToolBarOptions } from '../../forms/tableConfig.ts'
import { periodColumns } from '../attendance/schedules/lookUps.ts'
import { AnalysisScreen } from './AnalysisScreen.ts'
import { keysOf, type PeopleSearch, peopleFields, thisDay } from './searchFields.ts'

/** A report that borrows search panel and tool bar from a listing, and draws its table itself. */
export abstract class PanelReportScreen extends AnalysisScreen {
  /** The values of the search panel. */
  searches: PeopleSearch & { dateFrom: string | null; dateTo: string | null; groupBy?: string | null } = thisDay()
  abstract readonly pageTitle: string
  abstract readonly tableId: string

  abstract search(): Promise<void>

  protected abstract get toolBar(): ToolBarOptions

  protected get moreFields(): ColumnDefinition[] {
    return []
  }

  protected override async enter(): Promise<boolean> {
    const grid = this.find<{ searchFields: Row }>(this.tableId)
    if (grid) grid.searchFields = this.searches
    return super.enter()
  }

  get tableConfig(): TableConfig {
    const { branch, departments, employees } = peopleFields(this.searches, this.managed)
    const fields = [branch, departments, ...periodColumns('Date From', 'Date To'), employees, ...this.moreFields]
    return {
      tName: this.tableId,
      tCols: [],
      tSearches: this.isGranted ? fields : [],
      tOptions: { isTable: false, toolBar: { search: true, searchToggle: true, ...this.toolBar } },
    }
  }

  /** What a search sends; without a branch of its own it names those that the user manages. */
  protected get request() {
    const { branchId, departmentId, employee, dateFrom, dateTo } = this.searches
    return {
      ...this.reach,
      dateFrom,
      dateTo,
      branchId: keysOf(branchId || this.managed),
      departmentId: keysOf(departmentId),
      employee: keysOf(employee),
    }
  }
}
