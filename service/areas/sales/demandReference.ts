import { demandYes } from '../../core/ask.ts'
import type { Call } from '../../core/call.ts'
import { someOf } from '../../core/someOf.ts'
import { sql } from '../../database/sql.ts'
import { referenceOf, storedReference } from './delivery.ts'
import { OpenOrders } from './OpenOrders.ts'
import type { Sale } from './prepareSale.ts'

/**
 * Asks before a new invoice is stored without a reference, where several jobs of its customer have the same goods on order:
 * it might close that of the car which is still in the shop. What is all that one order has left speaks for itself.
 */
export async function demandReference(call: Call, sale: Sale): Promise<void> {
  const { header, lines } = sale
  if (!call.answers || referenceOf(header)) return
  const products = lines.flatMap(({ dt_prdcode, dt_qty }) => (dt_qty ? (dt_prdcode ?? []) : []))
  const jobs = await call.db.rows<{ reference: string }>(sql`
    select min(hd_yourno) as reference from ord_detail
      join ord_header on (hd_transno, hd_type1, hd_type2) = (dt_transno, dt_type1, dt_type2) and hd_doc = 'AR-ORD'
    where dt_active = 1 and dt_backorder <> 0 and dt_type1 = 'AR' and dt_customer = ${header.hd_customer}
      and dt_prdcode = any(${products}) and dt_trandate <= ${header.hd_trandate} and ${storedReference} <> ''
    group by ${storedReference} order by min(dt_trandate), 1`)
  if (jobs.length < 2) return
  const orders = await OpenOrders.of(call.db, [sale])
  orders.deliver(sale)
  const [one, ...others] = new Set(orders.takingsOf(sale).map(({ order }) => order))
  if (one?.header.hd_order_done && !others.length) return
  const references = someOf(jobs.map(({ reference }) => reference)).join(', ')
  demandYes(call, 'isWithoutReference', isOrdered, { references })
}

const isOrdered = 'These goods are ordered under several references: {{references}}. Save without "Your Ref."?'
