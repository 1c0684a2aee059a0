/*
 * Turns deliveries and order states into SQL statements and leaves running them to the caller, in
 * the order given. Each function packs its rows into one JSON parameter that the database unfolds,
 * so the number of statements stays the same however many rows there are. Empty input gives no
 * statements.
 */
import { type Sql, sql } from '../../database/sql.ts'
import type { Delivery, OpenOrder } from './delivery.ts'

/** The statements that add to what invoices have taken of orders. */
export function writeDeliveries(deliveries: readonly Delivery[]): Sql[] {
  if (!deliveries.length) return []
  const taken = deliveries.map(({ invoice, order, product, quantity }) => ({
    bill: invoice.header.hd_transno,
    bill_type: invoice.header.hd_type2,
    order: order.header.hd_transno,
    order_type: order.header.hd_type2,
    product,
    quantity,
  }))
  // Grouping is required: an upsert fails if it meets the same key twice. Deliveries of 3 and 2
  // with the same key become one row of 5, and a stored 4 then grows to 9.
  const stored = sql`insert into order_deliveries
      (dlv_bill_no, dlv_bill_type, dlv_order_no, dlv_order_type, dlv_product_no, dlv_qty)
    select bill, bill_type, "order", order_type, product, sum(quantity)
    from json_to_recordset(${JSON.stringify(taken)}::json)
      as taken (bill integer, bill_type text, "order" integer, order_type text, product integer, quantity numeric)
    group by 1, 2, 3, 4, 5
    on conflict (dlv_bill_no, dlv_bill_type, dlv_order_no, dlv_order_type, dlv_product_no)
      do update set dlv_qty = order_deliveries.dlv_qty + excluded.dlv_qty`
  // Only a negative quantity can bring a stored row down to zero: 5 and then -5 leaves 0, which
  // the delete removes. It has to follow the insert that does the sum.
  const emptied = deliveries.flatMap(({ invoice, quantity }) => (quantity < 0 ? invoice.header.hd_transno : []))
  return emptied.length
    ? [stored, sql`delete from order_deliveries where dlv_bill_no = any(${emptied}) and dlv_qty = 0`]
    : [stored]
}

/** The statement that stores how far orders are delivered. */
export function writeOrderStates(orders: readonly Pick<OpenOrder, 'header' | 'lines'>[]): Sql[] {
  if (!orders.length) return []
  const states = orders.map(({ header, lines }) => ({
    no: header.hd_transno,
    type: header.hd_type2,
    done: header.hd_order_done,
    undelivered: header.hd_undelivered,
    lines: lines.map(({ dt_transeqno, dt_backorder }) => ({ line: dt_transeqno, backorder: dt_backorder })),
  }))
  // The lines take store and creation date from the header row just updated, so a header that
  // isn't found leaves its lines untouched. An order without lines still gets its header updated.
  return [
    sql`with headers as (
        update ord_header set hd_order_done = done, hd_undelivered = undelivered
        from json_to_recordset(${JSON.stringify(states)}::json)
          as state (no integer, type text, done integer, undelivered numeric, lines json)
        where hd_doc = 'AR-ORD' and hd_transno = no and hd_type1 = 'AR' and hd_type2 = type
        returning hd_transno, hd_type2, hd_store, hd_sys_add_date, lines)
      update ord_detail set dt_backorder = backorder, dt_store = hd_store, dt_sys_add_date = hd_sys_add_date
      from headers, json_to_recordset(lines) as state (line integer, backorder numeric)
      where dt_transno = hd_transno and dt_transeqno = line and dt_type1 = 'AR' and dt_type2 = hd_type2`,
  ]
}
