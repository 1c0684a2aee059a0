import { exact, toPlaces } from '../../../common/rules/decimal.ts'
import type { Db } from '../../database/database.ts'
import { sql } from '../../database/sql.ts'
import type { OpenOrder } from './delivery.ts'
import { OpenOrders } from './OpenOrders.ts'
import { deliverLate, readLaterSales } from './readLaterSales.ts'
import { readDelivered } from './readOpenOrders.ts'

interface Suspect extends Pick<OpenOrder, 'header' | 'lines'> {
  /** What it has got from invoices that were there before it. */
  taken: { no: number; type: string; product: number; quantity: number }[]
}

/**
 * Opens the orders again that an older version ended whenever an invoice from before them was saved again. What that has
 * sold more since it keeps, and later invoices now deliver what they had to pass by.
 */
export async function mendDeliveries(db: Db): Promise<void> {
  for (const order of await readSuspects(db)) {
    const since = order.header.hd_sys_add_date
    const later = await readLaterSales(db, order, since)
    const wrong = order.taken.flatMap(({ no, type, product, quantity }) => {
      const sale = later.find(({ header }) => header.hd_transno === no && header.hd_type2 === type)
      // The order has got a later date since.
      if (!sale) return []
      const excess = toPlaces(exact(quantity).minus(sale.taken.get(product) ?? 0), 6)
      return excess > 0 ? { no, type, product, excess } : []
    })
    if (!wrong.length) continue
    await db.run(sql`
      update order_deliveries set dlv_qty = dlv_qty - excess
      from json_to_recordset(${JSON.stringify(wrong)}::json)
        as wrong (no integer, type text, product integer, excess numeric)
      where (dlv_bill_no, dlv_bill_type, dlv_product_no) = (no, type, product)
        and (dlv_order_no, dlv_order_type) = (${order.header.hd_transno}, ${order.header.hd_type2})`)
    await db.run(sql`delete from order_deliveries where dlv_qty = 0`)
    const orders = new OpenOrders()
    orders.add(order, await readDelivered(db, order.header))
    await deliverLate(db, orders, order, since)
    for (const statement of orders.write()) await db.run(statement)
  }
}

const readSuspects = (db: Db) =>
  db.rows<Suspect>(sql`
    select to_jsonb(ordered) as header, (
        select json_agg(line order by dt_transeqno) from ord_detail line
        where (dt_transno, dt_type1, dt_type2) = (ordered.hd_transno, 'AR', ordered.hd_type2)) as lines,
      json_agg(json_build_object('no', dlv_bill_no, 'type', dlv_bill_type, 'product', dlv_product_no,
        'quantity', dlv_qty)) as taken
    from order_deliveries
    join bill_header bill on bill.hd_doc = 'AR-BIL' and (bill.hd_transno, bill.hd_type2) = (dlv_bill_no, dlv_bill_type)
    join ord_header ordered on ordered.hd_doc = 'AR-ORD'
      and (ordered.hd_transno, ordered.hd_type2) = (dlv_order_no, dlv_order_type)
    where bill.hd_active = 1 and ordered.hd_active = 1 and bill.hd_sys_add_date < ordered.hd_sys_add_date
    group by ordered.hd_doc, ordered.hd_transno, ordered.hd_type1, ordered.hd_type2, ordered.*
    order by ordered.hd_sys_add_date`)
