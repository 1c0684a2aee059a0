/*
 * Shows one product's balance in each store, as a table and as a chart. The product comes from the
 * route, and since needsChoice stays false, the inherited begin searches at once. Each search
 * brings rows and bars, and the first also fetches the heading that facts hands to the page.
 */
import { ReportProduct } from '../../../common/actions/periodreports/codeLookUps.ts'
import { stockDetail } from '../../../common/actions/reports/productReports.ts'
import { reportRoutes } from '../../../common/routes/reportRoutes.ts'
import { resource } from '../../core/resource.ts'
import { replace } from '../../core/router.ts'
import type { Bar } from '../../forms/bar.ts'
import type { SearchRequest, TableConfig } from '../../forms/tableConfig.ts'
import type { Fact } from '../periodreports/reportScreen.ts'
import { availabilityColumn, sumColumn, textColumn } from './productFields.ts'
import ProductReportCtrl, { openingOf } from './ProductReportCtrl.ts'

/** How the stock of one product is spread over the stores. */
export default class StockBalanceDetailCtrl extends ProductReportCtrl {
  static override refs = [...ProductReportCtrl.refs, 'bars']
  readonly title = 'Stock Balance'
  readonly #route = reportRoutes.stock
  protected readonly opening = openingOf(this.#route, 'ReportProductStockBalance')
  bars: Bar[] = []
  /** Code and name of the product. */
  heading = ''
  tableConfig: TableConfig = {
    tName: 'stock_balance_detail',
    tCols: [textColumn('Store', 'st_code'), sumColumn('Balance', 'balance'), availabilityColumn],
    tSearches: [],
    tOptions: {
      isAggregate: true,
      notCardView: true,
      toolBar: { table: true, chart: true, info: true, infoToggle: true },
    },
  }

  /**
   * Without a product in the route nothing is opened, and the user lands on the stock report
   * instead.
   */
  override async open(): Promise<void> {
    if (this.context.params.product) await super.open()
    else replace(this.#route)
  }

  override get facts(): readonly Fact[] {
    return [{ label: '', value: this.heading }]
  }

  /**
   * The product is spread last, so nothing in the request can replace the one from the route. The
   * name is fetched alongside, and only while the heading is empty. If either call fails, the
   * whole search fails and the bars stay as they were.
   */
  protected async ask(request: SearchRequest) {
    const product = Number(this.context.params.product)
    const [{ data }] = await Promise.all([
      resource(stockDetail).getRow({ ...request, product }),
      this.heading ? undefined : this.#name(product),
    ])
    this.bars = data.charts.map(({ st_code, balance }) => ({ label: st_code, value: balance }))
    return data
  }

  async #name(prdt_no: number) {
    // The record itself has prices, which are not for everybody who keeps the stock.
    const { data } = await resource(ReportProduct).getList({ where: { prdt_no }, limit: 1 })
    // No match leaves the heading empty, so the next search asks again. Otherwise both parts are
    // trimmed: "T1 " and "Tea " give "T1: Tea".
    const [named] = data as { prdt_code: string; prdt_name1: string }[]
    this.heading = named ? `${named.prdt_code.trim()}: ${named.prdt_name1.trim()}` : ''
  }
}
