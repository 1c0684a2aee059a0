/*
 * Builds the SQL that stores what bills take from orders, forgets it, and records how far the
 * orders are delivered; running it is left to the caller. Rows travel as one JSON parameter, so a
 * single statement serves however many there are.
 */
import { names, type Sql, sql } from '../../../database/sql.ts'
import type { Bill, OpenOrder, Taking } from './delivery.ts'

/** The statement that stores what bills have taken, in its order. */
export function writeTakings(takings: readonly (Taking & { bill: Bill })[]): Sql {
  // The sign of `goods` becomes a column of its own: -57 is stored as product 57 with `dlv_free`
  // 1, and 57 with 0. A taking without an order gets 0 and '' for its key.
  const rows = takings.map(({ bill, order, customer, address, goods, price, quantity }) => ({
    dlv_type1: bill.header.hd_type1,
    dlv_bill_no: bill.header.hd_transno,
    dlv_bill_type: bill.header.hd_type2,
    dlv_order_no: order?.header.hd_transno ?? 0,
    dlv_order_type: order?.header.hd_type2 ?? '',
    dlv_customer: customer,
    dlv_delto: address,
    dlv_product_no: Math.abs(goods),
    dlv_free: Number(goods < 0),
    dlv_price: price,
    dlv_qty: quantity,
  }))
  // The first row names the columns for all, so an empty list throws here.
  const columns = names(Object.keys(rows[0]!))
  // `dlv_no` isn't among the columns, which leaves it to the table.
  return sql`insert into order_deliveries (${columns})
    select ${columns} from json_populate_recordset(null::order_deliveries, ${JSON.stringify(rows)}::json)`
}

/** The statement that forgets stored takings. */
export const dropTakings = (takings: readonly { bill: Bill; no: number }[]): Sql => sql`delete from order_deliveries
  where dlv_bill_no = any(${takings.map(({ bill }) => bill.header.hd_transno)}) and dlv_no = any(${takings.map(({ no }) => no)})`

/** The statement that stores how far orders are delivered. */
export function writeOrderStates(orders: readonly Pick<OpenOrder, 'header' | 'lines'>[]): Sql {
  const states = orders.map(({ header, lines }) => ({
    no: header.hd_transno,
    side: header.hd_type1,
    type: header.hd_type2,
    done: header.hd_order_done,
    undelivered: header.hd_undelivered,
    lines: lines.map(({ dt_transeqno, dt_backorder }) => ({ line: dt_transeqno, backorder: dt_backorder })),
  }))
  // Lines are updated only through the headers that the first update returns, so an order whose
  // key or `hd_doc` doesn't match, such as 'AR-ORD' for side 'AR', keeps its lines too.
  return sql`with headers as (
      update ord_header set hd_order_done = done, hd_undelivered = undelivered
      from json_to_recordset(${JSON.stringify(states)}::json)
        as state (no integer, side text, type text, done integer, undelivered numeric, lines json)
      where hd_doc = side || '-ORD' and hd_transno = no and hd_type1 = side and hd_type2 = type
      returning hd_transno, hd_type1, hd_type2, lines)
    update ord_detail set dt_backorder = backorder
    from headers, json_to_recordset(lines) as state (line integer, backorder numeric)
    where dt_transno = hd_transno and dt_transeqno = line and dt_type1 = hd_type1 and dt_type2 = hd_type2`
}
