import { action, type } from '../action.ts'
import type { DataReply } from '../replies.ts'

/** A product as the catalogue shows it. Prices and quantities count base units. */
export interface CatalogueProduct {
  prdt_no: number
  prdt_code: string
  prdt_name1: string
  prdt_name2: string | null
  prdt_barcode: string | null
  prdt_unit: string
  prdt_price: number
  prdt_min_price: number | null
  /** Path of its picture, which opens without a session header; null without one. */
  picture: string | null
  /** Stock of all stores. */
  store_balance: number
  /** What confirmed sales orders and purchase orders have still to deliver. */
  so_qty: number
  po_qty: number
  /** What invoices hold that wait for an approval. */
  waiting_qty: number
}

const catalogue = '/Inventory/Transaction/CartOrder'
const pages = { routes: [`${catalogue}/ListOfProducts`] }

/** The call for the active values of one attribute, by name: each row has their number and their first name. */
const valuesAt = (path: string, ...routes: string[]) =>
  action({ method: 'GET', path, right: { routes }, reply: type<DataReply<Record<string, string | number>>>() })

/** The catalogue: products by the values of their five attributes. */
export const InvPrdtGroupList = {
  /**
   * One page, counted from 1, of the active products by code, or those of them that are named. "null" or 0 stands for any
   * value.
   */
  getAllProduct: action({
    method: 'GET',
    path: '/api/Product/ProductGroupList/:prdt_group/:prdt_category/:prdt_brand/:prdt_model/:prdt_color',
    right: pages,
    input: {
      prdt_group: 'integer?',
      prdt_category: 'integer?',
      prdt_brand: 'integer?',
      prdt_model: 'integer?',
      prdt_color: 'integer?',
      page: 'integer?',
      products: 'integers?',
    },
    reply: type<DataReply<CatalogueProduct>>(),
  }),
  /** The first page of all products. */
  getDefaultProduct: action({
    method: 'GET',
    path: '/api/Product/DefaultProductList',
    right: pages,
    reply: type<DataReply<CatalogueProduct>>(),
  }),
  getPrdtGroup: valuesAt('/api/InventoryGroup/GetInvGroup', `${catalogue}/ProductList`),
  getPrdtCategory: valuesAt(
    '/api/InventoryCategory/GetInvCategory',
    `${catalogue}/ProductCategoryList`,
    '/MobilePOS/MobilePosEntry',
  ),
  getPrdtBrand: valuesAt('/api/InventoryBrand/GetInvBrand', `${catalogue}/ProductBrandList`),
  getPrdtModel: valuesAt('/api/InventoryModel/GetInvModel', `${catalogue}/ProductModelList`),
  getPrdtColor: valuesAt('/api/InventoryColor/GetInvColor', `${catalogue}/ProductColorList`),
}
