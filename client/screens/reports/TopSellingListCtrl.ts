/*
 * Lists the stores, headed on the first page by a row for the whole company, and leads a click to
 * the best sellers of that row. The context's member gives the period, which settles the route,
 * the table's name and the placeholder of the store field. `ask` gets the stores from the search
 * that the store group has already and puts the company's row before them. `clickRow` takes the
 * measure from the grid, notes it in `root.pageBack` and writes it into the address.
 */
import { wholeCompany } from '../../../common/actions/reports/productReports.ts'
import type { Period } from '../../../common/routes/periodReports.ts'
import { reportRoutes } from '../../../common/routes/reportRoutes.ts'
import { fillPath } from '../../core/encoding.ts'
import { HttpFailure } from '../../core/http.ts'
import { notyHelper } from '../../core/notices.ts'
import { root } from '../../core/root.ts'
import { redirect } from '../../core/router.ts'
import { awaitTexts, t } from '../../core/translations.ts'
import type { FoundRows, Grid, Row, SearchRequest, TableConfig } from '../../forms/tableConfig.ts'
import { reportGroups, storeField } from '../periodreports/reportGroups.ts'
import { textColumn } from './productFields.ts'
import ProductReportCtrl, { openingOf } from './ProductReportCtrl.ts'

/**
 * These values become `view_by` in the address. There '1' makes the next screen sum amounts,
 * anything else quantities.
 */
const measures = [
  { text: 'By Qty', value: '0' },
  { text: 'By Amount', value: '1' },
]

/** The stores whose top sellers can be seen, after a row for the whole company. */
export default class TopSellingListCtrl extends ProductReportCtrl {
  readonly title = 'Top Selling Report'
  readonly subtitle = this.context.member as Period
  readonly #route = reportRoutes.topSelling(this.subtitle)
  protected readonly opening = openingOf(this.#route, 'ReportProductTopSelling')
  /**
   * The yearly report changes only the placeholder, in a copy, since `storeField` itself is
   * shared.
   */
  tableConfig: TableConfig = {
    tName: `top_selling_${this.subtitle.toLowerCase()}`,
    tCols: [textColumn('Store', 'st_name1')],
    tSearches: [
      this.subtitle === 'Yearly'
        ? { ...storeField, options: { ...storeField.options, placeholder: 'All Stores' } }
        : storeField,
      { id: 'view_by', title: '', type: 'radioBox', options: { data: measures } },
    ],
    tOptions: { toolBar: { search: true, searchToggle: true } },
  }
  /**
   * Taken from the searches themselves, so it stands below `tableConfig` and follows when a field
   * is added there.
   */
  protected override readonly replayed = this.tableConfig.tSearches.map(({ id }) => id)

  protected async ask(request: SearchRequest) {
    // The company's row needs no stores, but it needs the right.
    const stores = reportGroups.Store.search!(request).catch((failure: unknown) => {
      // A refusal must get through: whoever lacks the right may not be left with the company's
      // row. Other failures end as `undefined`.
      if (failure instanceof HttpFailure && failure.status === 403) throw failure
    })
    const [found] = await Promise.all([stores, awaitTexts()])
    const company = { st_no: wholeCompany, st_code: 'COMPANY', st_name1: t('COMPANY') }
    // Only a failed search ends here; a search without hits still brings its rows and count.
    if (!found) {
      if (!this.closed) notyHelper.notify(t('Data not found.'), 'warning')
      return [company]
    }
    const { rows, count } = found as FoundRows
    // Later pages have an offset and get stores alone, so the company stands in the list once.
    return { rows: request.offset ? rows : [company, ...rows], count }
  }

  /** The measure holds as it stands, searched with or not, and stands so again on the way back. */
  override get clickRow() {
    return ({ st_no, st_code }: Row) => {
      // A grid that isn't there, or no choice in it, means '0', by quantity.
      const view_by = this.find<Grid>(this.tableConfig.tName)?.searchFields.view_by ?? '0'
      // The spread keeps whatever else is noted for the way back.
      root.pageBack = { ...root.pageBack, view_by }
      redirect(fillPath(`${this.#route}/ByStore/:st_no/:st_code/:view_by`, { st_no, st_code, view_by }, false))
    }
  }
}
