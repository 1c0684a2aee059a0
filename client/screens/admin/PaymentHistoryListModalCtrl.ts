import type { ScreenContext } from '../../core/screen.ts'
import type { GridColumn } from '../../forms/definitions.ts'
import { TableListing } from './TableListing.ts'

/** All bills, the newest first, in a slide over the billing dashboard. */
export default class PaymentHistoryListModalCtrl extends TableListing {
  constructor(context: ScreenContext) {
    super(context, {
      tName: 'payment_history_listing',
      table: 'company_payments',
      opening: { part: ['CompanyPayments', 'BillingDashboard'], right: false },
      api: { model: 'CompanyPayments', method: 'search' },
    })
  }

  protected override adjust(column: GridColumn): GridColumn {
    return column.colFormatDate ? { ...column, colFormatDate: 'ddd, D MMM YYYY' } : column
  }
}
