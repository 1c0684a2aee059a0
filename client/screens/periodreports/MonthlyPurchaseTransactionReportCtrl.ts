/*
 * Lists purchases for the month or the day named in the address. Opening the screen triggers the
 * grid's search, the grid calls back into the search here, and that picks one of two service calls
 * by the parameters. The reply's count then adjusts the table config. A clicked row is translated
 * into the key that the document screen reads.
 */
import { type Purchase, purchaseListings } from '../../../common/actions/periodreports/periodReports.ts'
import { openScreen } from '../../core/openScreen.ts'
import { resource } from '../../core/resource.ts'
import { Screen } from '../../core/screen.ts'
import type { GridColumn } from '../../forms/definitions.ts'
import { failAsNotFound } from '../../forms/failAsNotFound.ts'
import type { AnsweredRows, Grid, Row, SearchRequest, TableConfig } from '../../forms/tableConfig.ts'
import { showDocument } from './documentSlides.ts'
import { pageLong } from './pageLong.ts'
import type { ReportScreen } from './reportScreen.ts'

const columns: GridColumn[] = [
  { colHead: 'Document', colField: 'hd_refno' },
  { colHead: 'Date', colField: 'hd_trandate', colAlign: 'right', colFormat: 'date', colFormatDate: 'DD/MM/YYYY' },
  { colHead: 'Supplier', colField: 'supplier', colAlign: 'right' },
  { colHead: 'Amount', colField: 'hd_amount', colAlign: 'right', colFormat: 'number' },
]

/** The purchases of the whole company in a month or on a day. One that is clicked opens beside them. */
export default class MonthlyPurchaseTransactionReportCtrl extends Screen implements ReportScreen {
  static refs = ['tableConfig']
  readonly title = 'Purchase Transaction Report'
  readonly facts = []
  /**
   * The columns are copied with ordering added, so the shared constant above stays as it is.
   */
  tableConfig: TableConfig = {
    tName: 'purchase_transactions',
    tCols: columns.map((column) => ({ ...column, ordering: true })),
    tSearches: [],
    tOptions: { isPaginated: false },
  }

  /** Any of the purchase reports gives the right, which the service sees to. */
  override async open(): Promise<void> {
    // The search starts only once the screen has opened, and is left out if no grid is registered
    // under the table's name.
    if (await openScreen(this, { part: 'PeriodReports', right: false }))
      await this.find<Grid>(this.tableConfig.tName)?.search()
  }

  async search(request: SearchRequest): Promise<AnsweredRows> {
    const { month, year, hd_trandate } = this.context.params
    // An address that names neither a year nor a day has no period to ask for, so the list stays
    // empty and no request is made.
    if (!year && !hd_trandate) return []
    const { getPurchaseTransactionByDate, getPurchaseTransactionByMonth } = resource(purchaseListings)
    // 500 rows are asked for unless the request brings its own limit.
    const page = { limit: 500, ...request }
    // A day goes before a month when the address has both. Month and year are text in the address
    // and are sent as numbers; the day is passed on as it stands.
    const { data } = await (hd_trandate
      ? getPurchaseTransactionByDate({ ...page, hd_trandate })
      : getPurchaseTransactionByMonth({ ...page, hd_type1: 'AP', month: Number(month), year: Number(year) })
    ).catch(failAsNotFound)
    this.tableConfig = pageLong(this.tableConfig, data.count, 500)
    return data
  }

  /**
   * Gives out an arrow function, so the grid can call it on its own and it still opens the
   * document from this screen.
   */
  get clickRow() {
    return (row: Row) => {
      const { hd_transno, hd_type1, hd_type2, hd_refno, crdt_code, crdt_name1 } = row as unknown as Purchase
      // The document screen looks for the bill under these three names, and without all of them it
      // takes the row as having no bill.
      const key = { inv_link_transno: hd_transno, inv_link_type1: hd_type1, inv_link_type2: hd_type2 }
      showDocument(this, 'Creditor', { ...key, lg_refno1: hd_refno, crdt_code, crdt_name1 })
    }
  }
}
