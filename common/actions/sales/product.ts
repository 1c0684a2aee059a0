import { action, type } from '../action.ts'

export const ExtendedProduct = {
  /** How much of a product all stores have, in its own unit. */
  getStock: action({
    method: 'GET',
    path: '/api/Product/Stock/:prdt_no',
    right: { routes: ['/Inventory/Master/Product'] },
    input: { prdt_no: 'integer' },
    reply: type<{ stock: number }>(),
  }),
}
