import type { SellingUnit } from '../../rules/sellingUnits.ts'
import { action, type } from '../action.ts'
import type { DataReply } from '../replies.ts'

export const ExtendedRepack = {
  /** The selling units of a product, always in the same order. */
  getRepackProduct: action({
    method: 'GET',
    path: '/api/Repack/Product/:repk_product_no',
    right: {
      routes: [
        '/Inventory/Transaction/SalesOrder',
        '/Inventory/Transaction/TaxInvoice',
        '/Inventory/Transaction/CartOrder',
      ],
    },
    input: { repk_product_no: 'integer' },
    reply: type<DataReply<SellingUnit>>(),
  }),
}
