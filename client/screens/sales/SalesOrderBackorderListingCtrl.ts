/*
 * Describes a listing of backorders as data and answers its searches. Opening the screen hands the
 * whole instance to openListing, so the table definition and the search method travel together.
 * Criteria go to the order header resource as they come, and only the rows of its answer are
 * returned.
 */
import { type Backorder, ExtendedOrderHeader } from '../../../common/actions/sales/orderHeader.ts'
import { resource } from '../../core/resource.ts'
import { Screen } from '../../core/screen.ts'
import { nearerDay } from '../../forms/dateValue.ts'
import { openListing } from '../../forms/openListing.ts'
import type { SearchRequest, TableConfig } from '../../forms/tableConfig.ts'

const entry = '/Inventory/Transaction/SalesOrder'
/**
 * Spread into the three number columns, so they stay alike; `as const` keeps the values literal
 * types instead of plain strings.
 */
const figure = { colFormat: 'number', colAlign: 'right', ordering: false } as const

/** Lists the orders of which something is still to be delivered, whenever they were taken. */
export default class SalesOrderBackorderListingCtrl extends Screen {
  static refs = ['tableConfig']
  /**
   * The search on hd_customer picks a debtor by dbtr_no but shows code and name. None of the four
   * urlParam fields has a column here, so rows need to carry more than the table shows.
   */
  tableConfig: TableConfig = {
    tName: 'salesOrderBackorderListing',
    tCols: [
      { colHead: 'Date', colField: 'hd_trandate', colFormat: 'date', colFormatDate: 'YYYY-MM-DD', ordering: false },
      { colHead: 'Reference No', colField: 'hd_refno', ordering: false },
      { colHead: 'Debtor', colField: 'dbtr_name1', ordering: false },
      { colHead: 'Quantity', colField: 'dt_qty', ...figure },
      { colHead: 'Backorder Quantity', colField: 'dt_backorder', ...figure },
      { colHead: 'Amount', colField: 'hd_amount', ...figure },
    ],
    tSearches: [
      { id: 'hd_trandate', title: 'Date', type: 'date', options: { dfFormat: 'YYYY-MM-DD', ...nearerDay } },
      {
        id: 'hd_customer',
        title: 'Customer',
        type: 'select',
        options: {
          model: 'InventSalesOrder',
          optId: 'dbtr_no',
          optText: ['dbtr_code', 'dbtr_name1'],
          sorting: { column: 'dbtr_code' },
          placeholder: 'Select Debtor',
          defaultTrigger: false,
        },
      },
      { id: 'hd_refno', title: 'Refno', type: 'text', options: {} },
    ],
    tOptions: {
      toolBar: { entry, search: true, searchToggle: true },
      colTools: true,
      colToolOptions: {
        url: entry,
        urlParam: ['hd_transno', 'hd_type1', 'hd_type2', 'hd_customer'].map((index) => ({ index })),
      },
    },
  }

  override async open(): Promise<void> {
    await openListing(this, { part: 'SalesDocument' })
  }

  async search(criteria: SearchRequest): Promise<Backorder[]> {
    // The cast changes the type only. Nothing is caught here, so a failed request rejects to the
    // caller.
    return (await resource(ExtendedOrderHeader).salesOrderBackorderList(criteria as object)).data
  }
}
