import type { Db } from '../../database/database.ts'
import { sql } from '../../database/sql.ts'
import type { Composed } from './composeDocument.ts'
import type { Bill, Taking } from './delivery.ts'
import type { DocumentKey } from './documentKey.ts'
import { salesBill } from './documentKinds.ts'
import { subtract } from './goods.ts'
import { OpenOrders } from './OpenOrders.ts'
import { readSale } from './readSale.ts'

/** A customer's orders for new invoices, and those that wait for a decision. */
interface Left {
  orders: OpenOrders
  waiting: readonly Composed[]
}

/**
 * Reads what a customer's orders leave for new invoices once those that wait for a decision are approved: what these bring
 * is stored only then.
 */
export async function readOrdersLeft(db: Db, customer: number, invoices: readonly Bill[] = []): Promise<Left> {
  const keys = await db.rows<DocumentKey>(sql`select hd_doc, hd_transno, hd_type1, hd_type2 from bill_header
    where hd_customer = ${customer} and hd_doc = ${salesBill.doc} and hd_active = 0 and hd_counted_id is null
    order by hd_sys_last_mod_date`)
  const sales = await Promise.all(keys.map((key) => readSale(db, salesBill, key)))
  const waiting = sales.map((sale) => ({ ...sale, savedAt: sale.header.hd_sys_last_mod_date }))
  const orders = await OpenOrders.of(db, [...waiting, ...invoices])
  for (const invoice of waiting) orders.deliver(invoice)
  return { orders, waiting }
}

/** What each invoice that waits brings of some products: all pieces, and those that no order has asked for. */
export const listWaiting = ({ orders, waiting }: Left, products: Iterable<number>) =>
  waiting.flatMap((invoice) =>
    [...products].flatMap((product) => {
      const taken = orders.takingsOf(invoice).filter(({ goods }) => Math.abs(goods) === product)
      if (!taken.length) return []
      const { hd_refno: reference, hd_trandate: day } = invoice.header
      const name = invoice.lines.find(({ dt_prdcode }) => dt_prdcode === product)!.dt_desc
      return {
        product,
        reference,
        day,
        name,
        pieces: count(taken),
        unordered: count(taken.filter(({ order }) => !order)),
      }
    }),
  )

const count = (takings: readonly Taking[]) => takings.reduce((sum, { quantity }) => subtract(sum, -quantity), 0)
