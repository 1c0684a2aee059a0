import type { Db } from '../../../database/database.ts'
import { sql } from '../../../database/sql.ts'
import type { Composed } from '../composeDocument.ts'
import type { DocumentKey } from '../documentKey.ts'
import { salesBill } from '../documentKinds.ts'
import { sumGoods } from './goods.ts'
import { OpenOrders } from './OpenOrders.ts'
import { readSale } from '../readSale.ts'

/** A customer's orders for new invoices, and those that wait for a decision. */
interface Left {
  orders: OpenOrders
  waiting: readonly Composed[]
}

/**
 * Reads what a customer's orders leave for new invoices once those that wait for a decision are approved: what these bring
 * is stored only then. Of the goods of an `invoice` orders for later days are there too, and both free and charged ones.
 */
export async function readOrdersLeft(db: Db, customer: number, invoice?: Composed): Promise<Left> {
  const keys = await db.rows<DocumentKey>(sql`select hd_doc, hd_transno, hd_type1, hd_type2 from bill_header
    where hd_customer = ${customer} and hd_doc = ${salesBill.doc} and hd_active = 0 and hd_counted_id is null
    order by hd_sys_last_mod_date`)
  const sales = await Promise.all(keys.map((key) => readSale(db, salesBill, key)))
  const waiting = sales.map((sale) => ({ ...sale, savedAt: sale.header.hd_sys_last_mod_date }))
  const orders = await OpenOrders.of(db, [...waiting, ...(invoice ? [withAllGoods(invoice)] : [])])
  for (const one of waiting) orders.deliver(one)
  return { orders, waiting }
}

function withAllGoods({ header, lines }: Composed) {
  const all = lines.flatMap((line) => [line, { ...line, dt_amount: line.dt_amount ? 0 : undefined }])
  return { header: { ...header, hd_early: [...sumGoods('AR', all).keys()].join(' ') }, lines: all }
}
