import { action, type } from '../action.ts'
import type { DataReply } from '../replies.ts'
import type { StoreAddress } from './posCashReg.ts'
import { posRoutes } from './posRoutes.ts'

/** What a receipt says of a bill as a whole. */
export interface TillHeader {
  /** Who saved the bill. */
  user_login_name: string
  hd_refno: string
  hd_gross: number
  hd_discount: number
  hd_vat_amt: number
  hd_round: number
  hd_amount: number
  hd_sys_last_mod_date: string
}

/** A bill that has just been paid. */
interface PaidHeader extends TillHeader {
  hd_pos_received_amount: number
  hd_pos_change_amount: number
  /** The debtor's tax type, as it held for the bill. */
  hd_vat_type: string | null
  /** How it was paid; absent from what older versions have answered. */
  tpop_nature?: number
}

/** What it says of a line. */
export interface TillLine {
  /** The product's code. */
  dt_sorting: string
  dt_desc: string
  dt_qty: number
  dt_price: number
  /** The line's amount less quantity times price. */
  dt_price_net: number
  dt_amount: number
  dt_pvat_type: string | null
  /** Rate of its tax. */
  dt_pvat_percent: number
  dt_gross_vat_amount: number
}

/** A line of a stored bill, with all that the bill's receipt tells. */
export interface TillBillRow extends TillHeader, TillLine, StoreAddress {
  /** Here the product's code. */
  dt_prdcode: string
  dt_amt: number
  vat_type: string | null
  tpop_nature: number
  pymt_received_amt: number
  bil_change: number
  /** The masked card number; "0" for cash. */
  pymt_info2: string
  cr_code: string
  st_code: string
  timeZone: string
}

interface ListedBill {
  hd_transno: number
  hd_type1: string
  hd_type2: string
  hd_trandate: string
  hd_refno: string
  hd_counter: string
  hd_store: string
  hd_amount: number
  /** Who saved it. */
  user_login_name: string
}

/** The three `mv_` fields name what the three numbers stand for. */
interface PosStoreMapping {
  mv_no: number
  mv_source_key1: string
  mv_target_key1: string
  mv_target_key2: string
  st_no: number
  dbtr_no: number
  acct_no: number
}

const { entry, bills, bill, mapping, mappings } = posRoutes

/** Bills of the till. */
export const PosSaveBill = {
  /**
   * Store, debtor and account come from the session's store; amounts and taxes from the rule. `pymt_bil_amount` is the
   * total that the cashier has seen, `pymt_info1` and `pymt_info2` are a card's type and number. `device_id` is refused
   * once another device sells as the session's counter; without it only who opened the session sells there.
   */
  create: action({
    method: 'PUT',
    path: '/api/mobilePOS/Create',
    writes: ['BillHeader', 'BillDetail', 'PosPymtDetail'],
    right: { routes: [entry], write: true },
    list: true,
    input: {
      billHeader: { hd_trandate: 'date', hd_discount: 'number?' },
      billDetail: [{ dt_prdcode: 'integer', dt_qty: 'number', dt_price: 'number', dt_percent: 'number?' }],
      pymtDetail: {
        pymt_cashreg_id: 'integer',
        pymt_type: 'integer',
        pymt_bil_amount: 'number',
        pymt_received_amt: 'number?',
        pymt_info1: 'integer?',
        pymt_info2: 'text?',
      },
      device_id: 'text?',
    },
    reply: type<[PaidHeader, TillLine[]]>(),
  }),
  /** The total of the bill that was stored under the key of a save, and how it was paid; null when there is none. */
  findStored: action({
    method: 'GET',
    path: '/api/mobilePOS/Stored/:key',
    right: { routes: [entry] },
    input: { key: 'text' },
    reply: type<{ hd_amount: number | null; tpop_nature?: number }>(),
  }),
  /** The tax of a bill by rate, after the bill's discount; `amount` is what the lines of that rate come to. */
  GetGstSummaryFooter: action({
    method: 'GET',
    path: '/api/BillDetail/GstSummaryFooter/:transno/:dt_type1/:dt_type2',
    right: { routes: [entry, bills, bill] },
    input: { transno: 'integer', dt_type1: 'text', dt_type2: 'text' },
    reply: type<DataReply<{ vat_rate: number; amount: number; vat_amount: number }>>(),
  }),
  /** The bills of a day, the newest first. `hd_counter` is a counter's number. */
  GetMobilePosListing: action({
    method: 'GET',
    path: '/api/mobilePOSListing',
    right: { routes: [bills] },
    input: { hd_trandate: 'date?', hd_refno: 'text?', hd_store: 'integer?', hd_counter: 'integer?' },
    reply: type<DataReply<ListedBill>>(),
  }),
  /** Those of today. */
  GetDefaultMobilePosListing: action({
    method: 'GET',
    path: '/api/GetDefaultMobilePosListing',
    right: { routes: [bills] },
    reply: type<DataReply<ListedBill> & { today: string }>(),
  }),
  GetMobilePosListingDetail: action({
    method: 'GET',
    path: '/api/mobilePOSListing/detail/:hd_refno',
    right: { routes: [bills, bill] },
    input: { hd_refno: 'text' },
    reply: type<DataReply<TillBillRow>>(),
  }),
  GetStoreMapping: action({
    method: 'GET',
    path: '/api/mobilePOSStoreMappingList',
    right: { routes: [mapping, mappings] },
    input: { mv_no: 'integer?', mv_source_key1: 'integer?', mv_target_key1: 'integer?' },
    reply: type<DataReply<PosStoreMapping>>(),
  }),
}
