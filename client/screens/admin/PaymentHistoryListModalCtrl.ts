/*
 * Shows two tables in one modal: the bills through the inherited listing, the payments through a
 * second grid of its own. `open` starts the payments beside the inherited opening and ends when
 * both are done.
 */
import { askAlongside } from '../../core/openScreen.ts'
import type { ScreenContext } from '../../core/screen.ts'
import type { GridColumn } from '../../forms/definitions.ts'
import { initListingService } from '../../forms/initListingService.ts'
import type { Grid, TableConfig } from '../../forms/tableConfig.ts'
import { TableListing } from './TableListing.ts'

/** All bills and, beneath them, all payments, the newest first, in a slide over the billing dashboard. */
export default class PaymentHistoryListModalCtrl extends TableListing {
  /**
   * The inherited names are kept, since this static field hides the one of the base class.
   */
  static override refs = [...TableListing.refs, 'payments']
  payments: TableConfig = {
    tName: 'payment_listing',
    tCols: [],
    tSearches: [],
    tOptions: { api: { model: 'CompanyPaymentHistories', method: 'search' } },
  }

  constructor(context: ScreenContext) {
    super(context, {
      tName: 'payment_history_listing',
      table: 'company_payments',
      opening: { part: ['CompanyPayments', 'CompanyPaymentHistories', 'BillingDashboard'], right: false },
      api: { model: 'CompanyPayments', method: 'search' },
    })
  }

  override async open(): Promise<void> {
    // If the grid isn't there its search is skipped, but the columns are still loaded.
    const payments = askAlongside(() => Promise.all([this.find<Grid>('payment_listing')?.search(), this.#define()]))
    await super.open()
    await payments
  }

  async #define() {
    const { columnsConfig } = await initListingService.getListing('company_payment_histories')
    // A new object with the same name and options; only the columns are exchanged.
    this.payments = { ...this.payments, tCols: columnsConfig }
  }

  protected override adjust(column: GridColumn): GridColumn {
    // Reaches the bills alone, as the payments' columns don't pass through here. Columns without a
    // date format stay as they are.
    return column.colFormatDate ? { ...column, colFormatDate: 'ddd, D MMM YYYY' } : column
  }
}
