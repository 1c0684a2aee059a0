/*
 * Reports what a company has used and owes, and takes in the payments that a checkout tells of.
 * The usage and bill queries go by the company of the session, whereas a payment notice uses no
 * session: its signed custom text names the company, whose schema the transaction is then opened
 * on. Bills are brought up to date before they are read, and a stored payment settles them in the
 * same transaction.
 */
import { createHmac, timingSafeEqual } from 'node:crypto'
import {
  type Bill,
  billingRoute,
  type CheckoutMethod,
  type ExtendedCompany,
  plan,
} from '../../../common/actions/admin/billing.ts'
import { badRequest, forbidden } from '../../core/appError.ts'
import type { Company, Handlers, Service } from '../../core/call.ts'
import { logFault } from '../../core/logFault.ts'
import { sql } from '../../database/sql.ts'
import { countActiveUsers, thisMonth, updateBills } from './bills.ts'
import { findCredit, readPayer, storePayment } from './payBills.ts'

export const usageHandlers: Handlers<typeof ExtendedCompany> = {
  async getUsages(call) {
    const { db, session } = call
    // The total relation size takes in indexes and TOAST data, so it exceeds the bare rows.
    const database = await db.row<{ size: number }>(sql`select sum(pg_total_relation_size(oid)) as size
      from pg_class where relnamespace = ${session.company.schema}::regnamespace and relkind = 'r'`)
    // A sum over no rows is null, hence coalesce: a company without files gets 0 for both.
    const storage = await db.row<Record<string, number>>(sql`select
        coalesce(sum(size) filter (where mime_type like 'image/%'), 0) as pictures,
        coalesce(sum(size) filter (where mime_type not like 'image/%'), 0) as documents
      from kestrova.files where company_id = ${session.company.id}`)
    const { maxFreeActiveUsers, maxFreeGB } = plan
    return {
      usages: {
        totalActiveUsers: await countActiveUsers(call),
        plan: { maxFreeActiveUsers, maxFreeGB },
        database: database!,
        storage: storage!,
      },
    }
  },
}

export const checkoutHandlers: Handlers<typeof CheckoutMethod> = {
  async getPaypalIPNConfig({ service, session: { company, rights } }) {
    const { publicUrl, checkout } = service.settings
    const demoPath = demoCheckoutPath(service, company)
    const place = demoPath ? { url: publicUrl + demoPath, merchant: company.custId } : checkout
    // Without a checkout to go to, or without the full right to billing, the answer is null and
    // tells nothing of the merchant.
    if (!place || rights.get(billingRoute) !== 'full') return { result: null }
    return { result: { merchantId: place.merchant, urlValidation: place.url, comp_id: company.id } }
  },

  async getBillInfo(call) {
    // Must come first, since it can add this month's bill or raise its count, and the bills and
    // credit below are read after that.
    await updateBills(call)
    const month = thisMonth(call)
    const bills = await call.db.rows<Bill>(sql`select * from company_payments order by cpm_created_date desc`)
    const currentBill = bills.find(({ cpm_created_date }) => cpm_created_date === month) ?? null
    // The list runs from newest to oldest. If it is May and there are bills for May, April, March
    // and February, latestBill is April's and older holds March and February.
    const [latestBill = null, ...older] = bills.filter(({ cpm_created_date }) => cpm_created_date < month)
    const rows = older.filter(({ cpm_payment_status }) => !cpm_payment_status)
    const credit = await findCredit(call.db)
    return { result: { currentBill, latestBill, overdueBills: { count: rows.length, rows }, credit } }
  },

  async notice({ service, address }, { reference, custom, amount, signature }) {
    const { checkout } = service.settings
    const sent = Buffer.from(signature.toLowerCase())
    // The digest is lower-case hex, which is why the signature sent is put in lower case before
    // the two are compared.
    const right =
      checkout && createHmac('sha256', checkout.secret).update(`${reference}|${custom}|${amount}`).digest('hex')
    // timingSafeEqual throws on inputs of different length, so the lengths are compared first.
    if (!right || sent.length !== right.length || !timingSafeEqual(sent, Buffer.from(right))) throw forbidden()
    const company = readPayer(service, custom)
    // The amount may be negative, for money given back. "12.5" and "12.5000" pass, "12.505" does
    // not.
    if (!company || !reference || !isAmount.test(amount)) {
      logFault(`A signed payment names no company or no amount: ${JSON.stringify({ reference, custom, amount })}`)
      throw badRequest('{{fields}} has a value that can not be stored.', ['reference', 'custom', 'amount'])
    }
    // A reference already stored with the same amount is skipped there, so a repeated notice also
    // gets true.
    await service.database.transaction(company.schema, (db) =>
      storePayment(db, company, { reference, amount, address }),
    )
    return { result: true }
  },
}

/** Dollars in whole cents. */
const isAmount = /^-?\d{1,12}(\.\d{1,2}0*)?$/

/** Where a demo company pays without money; others have no such page. Only the service can make its mark. */
export const demoCheckoutPath = ({ secretKey }: Service, { id, custId }: Company): string | undefined =>
  custId === 'DEMO' ? `/checkout/${secretKey.sign(`checkout ${id}`)}` : undefined
