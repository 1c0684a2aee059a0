import { action, notOffered, type } from '../action.ts'
import type { CheckReply } from './inventSalesOrder.ts'

const right = { routes: ['/Inventory/Transaction/SalesOrder', '/Inventory/Transaction/TaxInvoice'] }
const price = { prdt_no: 'integer', dbtr_no: 'integer', bill_date: 'date' } as const

/** What sales screens ask the service while its checks are switched on. */
export const KestrovaAPIChecking = {
  /** `bil_type` is the document type, `doc_type` the class. */
  checkOutOfStock: action({
    method: 'GET',
    path: '/api/KestrovaAPIChecking/checkOutOfStock/:store_balance/:bil_qty/:bil_type/:doc_type',
    right,
    input: { store_balance: 'number', bil_qty: 'number', bil_type: 'text', doc_type: 'text' },
    reply: type<CheckReply>(),
  }),
  /**
   * Whether the second name of a product gets a line of its own. `doctype` is the document type, `billtype` the class.
   */
  checkPrdtName2Insert: action({
    method: 'GET',
    path: '/api/KestrovaAPIChecking/checkPrdtName2Insert',
    right,
    input: { doctype: 'text?', billtype: 'text' },
    reply: type<{ data: { auto_insert: string } }>(),
  }),
  /** Saving an order asks for its approval itself. */
  insertWorkflow: notOffered('PUT', '/api/insertWorkflow/create'),
  /**
   * What the debtor paid last for the unit that documents take first; `status` 1 when he ever bought it. `last_prices`
   * tells the same of every unit in which he bought the product.
   */
  lastSalesPrice: action({
    method: 'GET',
    path: '/api/KestrovaAPIChecking/lastSalesPrice/:prdt_no/:dbtr_no/:bill_date',
    right,
    input: price,
    reply: type<{ body: { status: number; last_price?: number; last_prices: Record<string, number> } }>(),
  }),
  /** Lowest price of a base unit in a promotion of so many of them; without `final_price` there is none. */
  getPromotionPrice: action({
    method: 'GET',
    path: '/api/KestrovaAPIChecking/getPromotionPrice/:prdt_no/:qty/:dbtr_no/:bill_date',
    right,
    input: { ...price, qty: 'number' },
    reply: type<{ body: { final_price?: number } }>(),
  }),
  /**
   * What an order can get of a product, by product number: the stock of the order's store, less what other orders have
   * still to get. A new order has no number yet; its type names the store. Without one there is no stock to tell of,
   * and anything can be ordered.
   */
  prdtStockBalance: action({
    method: 'POST',
    path: '/api/KestrovaAPIChecking/getStockBalance',
    right,
    input: { product_no: 'integer', hd_transno: 'integer?', hd_type1: 'text?', hd_type2: 'text?' },
    reply: type<{ body: { stock_balance: Record<string, number> } }>(),
  }),
}
