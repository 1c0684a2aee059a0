/*
 * Lists stock by store and product and feeds a chart from the same answer. The inherited screen
 * demands a choice first, then ask fetches the rows for the table and sets the bars as a side
 * effect. Searches may overlap, so a counter decides which of them may fill the chart.
 */
import { productReports } from '../../../common/actions/reports/productReports.ts'
import { reportRoutes } from '../../../common/routes/reportRoutes.ts'
import { resource } from '../../core/resource.ts'
import type { Bar } from '../../forms/bar.ts'
import type { SearchRequest, TableConfig } from '../../forms/tableConfig.ts'
import { storeField } from '../periodreports/reportGroups.ts'
import { availabilityColumn, productFields, sumColumn, textColumn } from './productFields.ts'
import ProductReportCtrl, { openingOf } from './ProductReportCtrl.ts'

/** What each store has of the products searched for. A bar of the chart leads to one product's stores. */
export default class StockBalanceCtrl extends ProductReportCtrl {
  static override refs = [...ProductReportCtrl.refs, 'bars']
  readonly title = 'Stock Balance'
  readonly #route = reportRoutes.stock
  protected readonly opening = openingOf(this.#route, 'ReportProductStockBalance')
  protected override readonly needsChoice = true
  bars: Bar[] = []
  /**
   * Number of the latest search, raised by each call of ask.
   */
  #newest = 0
  tableConfig: TableConfig = {
    tName: 'stock_balance',
    tCols: [
      textColumn('Store', 'st_code'),
      textColumn('Code', 'prdt_code'),
      { ...textColumn('Name', 'prdt_name1'), colHideDevice: true },
      sumColumn('Balance', 'prdt_bal'),
      availabilityColumn,
      { ...sumColumn('Confirmed SO Quantity', 'so_qty'), colAggregate: undefined },
    ],
    tSearches: [...productFields, storeField],
    tOptions: {
      isAggregate: true,
      toolBar: {
        table: true,
        chart: true,
        search: true,
        searchToggle: true,
        copyTo: { text: 'Stock Balance', templates: 1 },
      },
    },
  }
  /**
   * Reads tableConfig, so it has to be initialised after it. The store counts as a choice too.
   */
  protected override readonly replayed = this.tableConfig.tSearches.map(({ id }) => id)

  protected async ask(request: SearchRequest) {
    const turn = ++this.#newest
    // The bars of the search before would pass for those of one that fails.
    this.bars = []
    const { data } = await resource(productReports).search(request)
    // If search 2 starts while search 1 is under way, the late answer to 1 finds 1 against 2 and
    // leaves the bars alone. Its rows are still returned to the caller.
    if (turn === this.#newest)
      this.bars = data.charts.map(({ prdt_no, prdt_code, prdt_bal }) => ({
        label: prdt_code,
        value: prdt_bal,
        path: `${this.#route}/Store/ByProduct/${prdt_no}`,
      }))
    return data
  }
}
