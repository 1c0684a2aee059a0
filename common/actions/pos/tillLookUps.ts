import { action, notOffered, type } from '../action.ts'
import type { DataReply } from '../replies.ts'
import type { CatalogueProduct } from '../sales/invPrdtGroupList.ts'
import { selectRequest } from '../selectRequest.ts'
import { posRoutes } from './posRoutes.ts'

export interface PaymentType {
  tpop_no: number
  tpop_name1: string
  /** 1 cash, 3 card, 6 voucher. */
  tpop_nature: number
}

export interface TileCategory {
  cate_no: number
  cate_code: string
  cate_name1: string | null
}

export type TileProduct = Omit<
  CatalogueProduct,
  'prdt_min_price' | 'store_balance' | 'so_qty' | 'po_qty' | 'waiting_qty'
>

/** So many tiles a till shows at most. */
export const mostTiles = 200

const { entry, registration, mapping, bills, closings } = posRoutes
const right = { routes: [entry] }

export const PosTypeOfPayment = {
  getTypeofPayment: action({
    method: 'GET',
    path: '/api/mobilePOS/TypeOfPayment',
    right,
    reply: type<DataReply<PaymentType>>(),
  }),
  /** `ccard_no` is the typed text. */
  getCreditCardInfo: action({
    method: 'GET',
    path: '/api/CreditCardMaster',
    right,
    input: { ...selectRequest, ccard_no: 'text?' },
    reply: type<DataReply<{ ccard_no: number; ccard_code: string; ccard_name1: string }>>(),
  }),
  /** The till reaches no payment gateway. */
  getMOLPayInfo: notOffered('GET', '/api/mobilePOS/MOLPayInfo'),
}

/** The till's half of the product lists. */
export const tillProducts = {
  /** Store, debtor and bank account of a device's counter; no row when there are none. */
  getMappingPOSDebtor: action({
    method: 'GET',
    path: '/api/mappingValue/GetPOSMappingDebtor/:uuid',
    right,
    input: { uuid: 'text' },
    reply: type<DataReply<Record<'mv_source_key1' | 'mv_target_key1' | 'mv_target_key2', number>>>(),
  }),
  getPOSPrdtCategoryAll: action({
    method: 'GET',
    path: '/api/InventoryCategory/GetInvCategoryAll',
    right,
    reply: type<DataReply<TileCategory>>(),
  }),
  getPOSPrdtGroupAll: action({
    method: 'GET',
    path: '/api/InventoryGroup/GetInvGroupAll',
    right,
    reply: type<DataReply<{ grpinv_no: number; grpinv_code: string }>>(),
  }),
  /** The first 200 active products by their sorting, then their code, at the prices of a till's debtor. */
  getDefaultProductCategory: action({
    method: 'GET',
    path: '/api/Product/DefaultProductCategoryList',
    right,
    input: { dbtr_no: 'integer?' },
    reply: type<DataReply<TileProduct>>(),
  }),
  /** The same of one category. */
  getAllProductCategory: action({
    method: 'GET',
    path: '/api/Product/ProductCategoryList/:prdt_category',
    right,
    input: { prdt_category: 'integer', dbtr_no: 'integer?' },
    reply: type<DataReply<TileProduct>>(),
  }),
}

const storesAt = (path: string, ...routes: string[]) =>
  action({
    method: 'GET',
    path,
    right: { routes },
    input: { ...selectRequest, st_code: 'text?' },
    reply: type<DataReply<{ st_no: number; st_code: string; st_name1: string }>>(),
  })

export const ExtendedStoremst = { getActiveStore: storesAt('/api/activestore', mapping) }

export const tillStores = {
  /** The stores that can have a counter. */
  getStoreDebtorMapping: storesAt('/api/MappingValue/DebtorStore', registration),
  /** Those, and the ones that have a counter from earlier days. */
  getPOSoutletMapping: storesAt('/api/MappingValue/posoutletmapping', bills, closings),
}
