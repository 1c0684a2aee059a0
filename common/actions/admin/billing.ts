import { action, type } from '../action.ts'

export const billingRoute = '/Billing/Dashboard'

/** What a month costs. Storage is measured against its free tier, and never billed. */
export const plan = { maxFreeActiveUsers: 5, maxFreeGB: 1, pricePerUser: 2.5 }

export interface CompanyUsages {
  totalActiveUsers: number
  plan: { maxFreeActiveUsers: number; maxFreeGB: number }
  /** In bytes. */
  database: { size: number }
  /** Bytes by kind of file. */
  storage: Record<string, number>
}

export interface Bill {
  cpm_no: number
  /** The first of its month. */
  cpm_created_date: string
  cpm_prdcode: string
  cpm_prdname: string
  cpm_unit: number
  cpm_price_per_unit: number
  cpm_final_price: number
  /** What payments have settled of the price so far. */
  cpm_paid: number
  /** 1 when paid. */
  cpm_payment_status: number
  cpm_payment_date: string | null
}

export interface BillInfo {
  /** This month's. */
  currentBill: Bill | null
  /** The newest before this month. */
  latestBill: Bill | null
  /** All other unpaid ones. */
  overdueBills: { count: number; rows: Bill[] }
  /** What was paid beyond all bills; the next ones take it. */
  credit: number
}

export interface CheckoutConfig {
  merchantId: string
  /** Address that the cart's form is posted to. */
  urlValidation: string
  comp_id: number
}

/** Who pays, and for which bills. It travels through the checkout as `custom`, the base64 of its JSON. */
export interface BillReference {
  comp: number
  /** Number and date of the first bill. */
  cpm: number
  ccd: string
  bills: { cpm: number }[]
}

const right = { routes: [billingRoute] }

export const ExtendedCompany = {
  getUsages: action({ method: 'GET', path: '/api/Billing/Usages', right, reply: type<{ usages: CompanyUsages }>() }),
}

export const CheckoutMethod = {
  /** `result` is null when the service has no checkout, and for those who may only look. */
  getPaypalIPNConfig: action({
    method: 'GET',
    path: '/api/CheckoutMethod/GetPaypalIPNConfig',
    right,
    reply: type<{ result: CheckoutConfig | null }>(),
  }),
  getBillInfo: action({
    method: 'GET',
    path: '/api/CheckoutMethod/GetBillInfo',
    right,
    reply: type<{ result: BillInfo }>(),
  }),
  /** The checkout tells of a payment, of whatever amount; `signature` is the hex HMAC-SHA256 of the other three joined by "|". */
  notice: action({
    method: 'POST',
    path: '/public/api/Checkout/Notice',
    right: 'public',
    input: { reference: 'text', custom: 'text', amount: 'text', signature: 'text' },
    reply: type<{ result: boolean }>(),
  }),
}
