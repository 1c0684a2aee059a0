import { action, type } from '../action.ts'

export const ExtendedProduct = {
  /** The stock of a product, or what is ordered of it, that another own unit would count anew. */
  getRecounted: action({
    method: 'GET',
    path: '/api/Product/Recounted/:prdt_no',
    right: { routes: ['/Inventory/Master/Product'] },
    input: { prdt_no: 'integer', prdt_unit: 'text' },
    reply: type<{ stock: number }>(),
  }),
}
