/*
 * Shows what sold best in one store or in the whole company, over a day, a week, a month or a
 * year. The context's member names that period and picks both the route and the service method,
 * while `st_no` and `view_by` come from the address. `ask` fetches the rows and, on the way, fills
 * `today`, `week` and `isFull`, from which `facts` is put together, so the facts are complete only
 * once `ask` has run. A click goes through `clickRow` to the product's modal.
 */
import { ReportProduct } from '../../../common/actions/periodreports/codeLookUps.ts'
import { mostTopSellers, productReports } from '../../../common/actions/reports/productReports.ts'
import type { Period } from '../../../common/routes/periodReports.ts'
import { reportRoutes } from '../../../common/routes/reportRoutes.ts'
import { modalHelper } from '../../core/modals.ts'
import { resource } from '../../core/resource.ts'
import { root } from '../../core/root.ts'
import { replace } from '../../core/router.ts'
import { awaitTexts, t } from '../../core/translations.ts'
import type { Row, TableConfig } from '../../forms/tableConfig.ts'
import { type Fact, todayFact, writeFacts } from '../periodreports/reportScreen.ts'
import { sumColumn, textColumn } from './productFields.ts'
import ProductReportCtrl, { openingOf } from './ProductReportCtrl.ts'

/**
 * `as const` keeps the method names literal, so that the resource can be indexed with them and the
 * answer stays typed.
 */
const calls = {
  Today: 'getTopSellingByDay',
  Weekly: 'getTopSellingByWeekly',
  Monthly: 'getTopSellingByMonthly',
  Yearly: 'getTopSellingByYearly',
} as const

/** What a store or the company has sold best. A product that is clicked opens beside the list. */
export default class TopSellingCtrl extends ProductReportCtrl {
  readonly title = 'Top Selling Report'
  /**
   * Has to stand above `#route`, `opening` and `tableConfig`: class fields are set from top to
   * bottom, and these are built from it.
   */
  readonly subtitle = this.context.member as Period
  readonly #route = reportRoutes.topSelling(this.subtitle)
  protected readonly opening = openingOf(this.#route, 'ReportProductTopSelling')
  /** The company's day, and the days of its week. */
  today = ''
  week = ''
  /** The list is full, so its sum is hardly that of all sales. */
  isFull = false
  /**
   * `about` is a function because the facts aren't known yet while this field is set. The name of
   * the table ends in `_drill`, which keeps it apart from the list of stores:
   * `top_selling_weekly_drill` here, `top_selling_weekly` there.
   */
  tableConfig: TableConfig = {
    tName: `top_selling_${this.subtitle.toLowerCase()}_drill`,
    tCols: [
      { ...textColumn('Product', 'dt_desc'), colSize: '70%' },
      this.context.params.view_by === '1' ? sumColumn('Amount', 'nett_sales') : sumColumn('Qty', 'qty_sales'),
    ],
    tSearches: [],
    tOptions: {
      isPaginated: false,
      isAggregate: true,
      notCardView: true,
      toolBar: {
        info: true,
        infoToggle: true,
        copyTo: { text: 'Top Selling Report', about: () => writeFacts(this.facts), templates: 2 },
      },
    },
  }

  /**
   * An address without a store names nothing to ask for, so it leads to the route of the period,
   * where one is chosen.
   */
  override async open(): Promise<void> {
    if (this.context.params.st_no) await super.open()
    else replace(this.#route)
  }

  /**
   * All three are awaited together, the texts because `t` is needed further down. Only the weekly
   * report asks for dates; otherwise `undefined` takes their place. When one of them fails, none
   * of the fields is touched.
   */
  protected async ask() {
    const { st_no, view_by } = this.context.params
    const [{ data, today }, dates] = await Promise.all([
      resource(productReports)[calls[this.subtitle]]({ st_no: Number(st_no), view_by: Number(view_by) }),
      this.subtitle === 'Weekly' ? resource(ReportProduct).getTopSellingWeeklyByPeriod({}) : undefined,
      awaitTexts(),
    ])
    this.today = today
    // Exactly `mostTopSellers` rows count as a full list, even if no further product was sold.
    this.isFull = data.length === mostTopSellers
    // Only the first row of dates is used. An empty answer, or none, gives an empty text.
    this.week = dates?.data.map(({ fromdate, todate }) => `${fromdate} - ${todate}, ${t('Weekly')}`)[0] ?? ''
    return data
  }

  /**
   * 'COMPANY' is a word and gets translated; the code of a store is shown as it is.
   */
  override get facts(): readonly Fact[] {
    const { st_code, view_by } = this.context.params
    return [
      { label: t('By Store: '), value: st_code === 'COMPANY' ? t(st_code) : st_code },
      this.subtitle === 'Weekly'
        ? { label: t('Date Period: '), value: this.week }
        : todayFact(this.today, this.subtitle === 'Today' ? "Today's" : this.subtitle),
      // The sales reports count invoices as they were written.
      {
        label: '',
        value: t(this.isFull ? 'The best {{most}}, less returned goods' : 'Less returned goods', {
          most: mostTopSellers,
        }),
      },
      // Whoever pays authors by the copies sold has to take these off.
      ...(view_by === '1' ? [] : [{ label: '', value: t('With free goods') }]),
    ]
  }

  override get clickRow() {
    return (row: Row) => this.viewCatalog(row)
  }

  /**
   * The number of the product travels in `root.viewParams` and not among the modal's options, so
   * it is set before the modal is shown.
   */
  viewCatalog({ prdt_no }: Row): void {
    root.viewParams = { prdt_no }
    modalHelper.showModal({
      id: 'productCatalogModal',
      title: 'Product Catalog',
      templateUrl: 'reports/products/ProductDetailModal',
      controller: 'ProductDetailCtrl',
      opener: this,
    })
  }
}
