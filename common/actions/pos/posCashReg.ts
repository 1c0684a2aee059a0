import { action, sharing, type } from '../action.ts'
import type { DataReply } from '../replies.ts'
import { selectRequest } from '../selectRequest.ts'
import { posRoutes } from './posRoutes.ts'

export interface Counter {
  cr_id: number
  cr_no: number
  cr_store: number
  /** The number as a text. */
  cr_code: string
  cr_desc: string
  /** The device that sells as this counter; null once it has taken another. */
  cr_userdefine1: string | null
  st_code: string
  st_name1: string
}

/** A counter with who opened it and when, while it is open. */
export interface OfferedCounter extends Counter {
  tcr_opentime: string | null
  user_login_name: string | null
}

/** An open session of a counter. */
export interface PosSession {
  tcr_no: number
  tcr_id: number
  tcr_pos_store_no: number
  tcr_open_amt: number
  tcr_opentime: string
  PosCashRegmst: { cr_code: string; cr_desc: string; Store: { st_code: string; st_name1: string } }
  /** Who opened it. */
  User: { user_login_name: string }
  /** Who asks, and so sells: the next bill counts as this user's. */
  cashier: string
  /** The company's, in which the till tells its days and times. */
  timeZone: string
}

/** What a receipt says of its store. */
export type StoreAddress = Record<`st_address${1 | 2 | 3 | 4}` | 'st_tel' | 'st_fax', string | null>

/** What it says of the company. */
export interface CompanyName {
  comp_name: string
  comp_regno: string | null
}

/** The figures of a session. Sums are null where there was nothing to add up. */
export type PosClosingData = [
  [
    {
      tcr_open_amt: number
      tcr_opentime: string
      user_login_name: string
      tcr_close_amt: number | null
      tcr_close_userno: number | null
      /** Who closed the counter, where that was not the one who had opened it. */
      closed_by: string | null
      tcr_closetime: string | null
      timeZone: string
    },
  ],
  [{ cash_total_sales: number | null; cash_trn_count: number }],
  [{ ccard_total_sales: number | null; ccard_trn_count: number }],
  [{ total_trn_count: number }],
  [StoreAddress & { cr_code: string; cr_store: number; st_code: string; st_name1: string }],
  [CompanyName & Record<'comp_tel' | 'comp_fax' | 'comp_gst_no', string | null>],
  [{ total_item_discount: number }],
  [{ total_bill_discount: number | null }],
]

interface Closing {
  no_receipt: number
  /** When it closed, on the company's clocks. */
  receipt_time: string
  store: string
  cashreg: string
  /** Who opened the counter, and behind a "/" who closed it, where that was somebody else. */
  cashier: string
}

const { start, registration, opening, entry, mapping, bills, closings, closing } = posRoutes
const selling = { routes: [start, registration, opening, entry] }
const mapped = { store_no: 'integer', debtor_no: 'integer', account_no: 'integer' } as const
const savedOn = (route: string) =>
  ({ method: 'PUT', right: { routes: [route], write: true }, list: true, reply: type<object[]>() }) as const

/** Counters, their sessions, and where the bills of each store go. */
export const PosCashReg = {
  getAccount: sharing('GET', '/api/Account/:acct_no'),
  /**
   * The counter of a device; 404 when it has none. `isDoubtful` tells that a browser that is new to the till may not be
   * this one: another has a counter of its own, or a store has none yet.
   */
  getUUID: action({
    method: 'GET',
    path: '/api/PosCashRegister/getDevideUUID/:cr_userdefine1',
    right: selling,
    input: { cr_userdefine1: 'text' },
    reply: type<DataReply<Counter> & { isDoubtful: boolean }>(),
  }),
  /** The highest counter number; 0 before the first. */
  getLastId: action({
    method: 'GET',
    path: '/api/PosCashRegister/getLastId',
    right: selling,
    reply: type<DataReply<{ cr_no: number }>>(),
  }),
  /** A device that sells as another counter names its `cr_id` in `given_up`; that one must be closed. */
  create: action({
    ...savedOn(registration),
    path: '/api/PosCashRegister/RegisterNew',
    input: {
      store_no: 'integer',
      cr_no: 'integer',
      counter_name: 'text',
      device_id: 'text',
      given_up: 'integer?',
    },
  }),
  /** The counters that a device can be registered for. */
  getOffered: action({
    method: 'GET',
    path: '/api/PosCashRegister/getOffered',
    right: { routes: [registration] },
    reply: type<DataReply<OfferedCounter> & { timeZone: string }>(),
  }),
  /**
   * Lets a device sell as a counter in place of `held_by`, the device that the user was shown. An open session comes
   * along; the device gives up the counter that it had, which must be closed.
   */
  takeOver: action({
    ...savedOn(registration),
    path: '/api/PosCashRegister/TakeOver',
    input: { cr_id: 'integer', device_id: 'text', held_by: 'text?' },
  }),
  /** The session is that of the counter's own store, whichever is named. */
  openCounter: action({
    ...savedOn(opening),
    path: '/api/PosCashRegister/OpenCounter',
    input: { tcr_pos_store_no: 'integer?', tcr_id: 'integer', tcr_open_amt: 'number' },
  }),
  /** 404 while the counter is closed. */
  checkCounterOpen: action({
    method: 'GET',
    path: '/api/PosCashRegister/checkCounterOpen:tcr_id',
    right: selling,
    input: { tcr_id: 'integer' },
    reply: type<DataReply<PosSession>>(),
  }),
  /** `device_id` is minded as with bills. */
  closeCounter: action({
    ...savedOn(entry),
    path: '/api/PosCashRegister/CloseCounter',
    input: { tcr_no: 'integer', tcr_id: 'integer', tcr_close_amt: 'number', device_id: 'text?' },
  }),
  getClosingData: action({
    method: 'GET',
    path: '/api/PosCashRegister/getClosingData:tcr_no',
    right: { routes: [entry, closings, closing] },
    input: { tcr_no: 'integer' },
    reply: type<{ data: PosClosingData }>(),
  }),
  getCounter: action({
    method: 'GET',
    path: '/api/PosCashRegister/getCounter',
    right: { routes: [bills, closings] },
    input: { ...selectRequest, cr_code: 'text?' },
    reply: type<DataReply<Pick<Counter, 'cr_id' | 'cr_no' | 'cr_code'>>>(),
  }),
  /** Sessions by the day on which they closed, the newest first. `Counter` is a counter's number. */
  getReportListingData: action({
    method: 'GET',
    path: '/api/PosCashRegister/getReportListingData',
    right: { routes: [closings] },
    input: { DateFrom: 'date?', DateTo: 'date?', Store: 'integer?', Counter: 'integer?' },
    reply: type<DataReply<Closing> & { today: string }>(),
  }),
  storeMapDebtorCreate: action({
    ...savedOn(mapping),
    path: '/api/PosCashRegister/storeMapDebtorCreate',
    input: mapped,
  }),
  storeMapDebtorUpdate: action({
    ...savedOn(mapping),
    path: '/api/PosCashRegister/storeMapDebtorUpdate',
    input: { ...mapped, mv_no: 'integer' },
  }),
  /** The active bank and cash accounts. */
  getBankAccCode: action({
    method: 'GET',
    path: '/api/PosCashReg/BankAccCode',
    right: { routes: [mapping] },
    input: { ...selectRequest, acct_name1: 'text?' },
    reply: type<DataReply<{ acct_no: number; acct_code: string; acct_name1: string }>>(),
  }),
}
