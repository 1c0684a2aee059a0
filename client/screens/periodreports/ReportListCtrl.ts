import { findLevel } from '../../../common/routes/periodReports.ts'
import { root } from '../../core/root.ts'
import { redirect } from '../../core/router.ts'
import type { ScreenContext } from '../../core/screen.ts'
import type { FoundRows, Row, SearchRequest, TableConfig } from '../../forms/tableConfig.ts'
import PeriodReportCtrl from './PeriodReportCtrl.ts'
import { addressOf } from './reportCalls.ts'

/** The stores, sources or salesmen to choose from. */
export default class ReportListCtrl extends PeriodReportCtrl {
  tableConfig: TableConfig
  /** The first list isn't a search of the user's, so it isn't remembered. */
  #isOpen = false

  constructor(context: ScreenContext) {
    super(context)
    this.tableConfig = {
      tName: `${this.report.period.toLowerCase()}_sale_report`,
      tCols: this.group.columns,
      tSearches: this.group.searches(this.report),
      tOptions: { toolBar: { search: true, searchToggle: true } },
    }
  }

  override async open(): Promise<void> {
    const { path } = this.context
    const { key } = this.group.member!
    const before = root.pageBack.path === path ? root.pageBack[key] : undefined
    await this.show(before ? { [key]: before } : undefined)
  }

  override async search(request: SearchRequest): Promise<FoundRows | readonly Row[]> {
    const found = await this.group.search!(request)
    const { key } = this.group.member!
    if (this.#isOpen && !this.closed) root.pageBack = { ...root.pageBack, path: this.context.path, [key]: request[key] }
    this.#isOpen = true
    return found
  }

  override get clickRow() {
    return (row: Row) => {
      const cut = `${row.dbtr_no ? 'ByDebtor' : ''}${row.prdt_no ? 'ByProduct' : ''}`
      redirect(addressOf(findLevel(this.report, 'figures', cut)!, row))
    }
  }
}
