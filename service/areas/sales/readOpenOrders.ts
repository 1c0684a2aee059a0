/*
 * Finds the orders that a set of invoices touches and reads each with its lines, what has been
 * delivered of it and what the changed invoices hold. readOpenOrders nets the sold quantities in
 * memory, then passes two JSON lists to one statement. That walks the open order lines from the
 * oldest until the need is covered, and adds the orders that changed invoices have taken from.
 * readDelivered answers for a single order from the same table of deliveries.
 */
import { sumQuantities } from '../../../common/rules/sumQuantities.ts'
import type { Db } from '../../database/database.ts'
import { fixed, type Sql, Slot, sql } from '../../database/sql.ts'
import type { DocumentKey } from './documentKey.ts'
import type { Delivered } from './followDeliveries.ts'
import type { Invoice, OpenOrder } from './delivery.ts'

type StoredOrder = OpenOrder['header'] &
  Pick<OpenOrder, 'lines'> & {
    /** Base units by product that invoices have taken, and what the changed ones among them have. */
    delivered: [product: number, quantity: number][]
    /**
     * Holds only what invoices given with `before` have taken. The sums in `delivered` include it
     * already, so the two must not be added up.
     */
    taken: Taken[]
  }

/** What an invoice, by number and type, has taken of an order. */
export interface Taken {
  /**
   * Identifies an invoice only together with its type, which is why the joins compare both.
   */
  no: number
  type: string
  product: number
  quantity: number
}

/**
 * Reads the orders that invoices can deliver: of each product the oldest open ones, as many as they need, and those that
 * they have delivered so far.
 */
export async function readOpenOrders(db: Db, invoices: readonly Invoice[]): Promise<StoredOrder[]> {
  // Sums the lines of each invoice by product first, so a product on two lines is wanted once.
  // Without savedAt an invoice can reach orders whenever they were saved, as 'infinity' is later
  // than any time.
  const wanted = invoices.flatMap(({ header, lines, before, savedAt }) =>
    [...sumQuantities(lines)].flatMap(([product, sold]) => {
      // An invoice that had 6 and now sells 10 wants 4 more; one that goes down to 5 gets -1 and
      // asks for nothing.
      const quantity = sold - (before?.get(product) ?? 0)
      const { hd_customer: debtor, hd_trandate: day } = header
      return quantity > 0 ? { debtor, day, product, quantity, saved: savedAt ?? 'infinity' } : []
    }),
  )
  // An invoice with `before` is listed even if it wants nothing more, so that the orders it has
  // taken from are still read.
  const changed = invoices.flatMap(({ header, before }) => (before ? header : []))
  if (!wanted.length && !changed.length) return []
  // The order of the two lists matters: slot 0 takes what is wanted, slot 1 the changed invoices.
  return db.rows<StoredOrder>(selectOpenOrders(JSON.stringify(wanted), JSON.stringify(changed)))
}

/** Reads what invoices have taken from one order. */
export async function readDelivered(
  db: Db,
  { hd_transno, hd_type2 }: Pick<DocumentKey, 'hd_transno' | 'hd_type2'>,
): Promise<Delivered> {
  const rows = await db.rows<{ product: number; quantity: number }>(sql`
    select dlv_product_no as product, sum(dlv_qty) as quantity from order_deliveries
    where dlv_order_no = ${hd_transno} and dlv_order_type = ${hd_type2} group by 1`)
  // A product of which nothing was taken is missing from the map, not 0.
  return new Map(rows.map(({ product, quantity }) => [product, quantity]))
}

/**
 * Type, number and line break ties between orders of the same day and time. The walk below goes on
 * to whatever is greater than the last line, so its comparison must list these columns in this
 * same order.
 */
const place = sql`dt_trandate, dt_sys_add_date, dt_type2, dt_transno, dt_transeqno`

/** The oldest open line `of` a debtor and product that fits; one at a time, since there may be thousands. */
const oldestLine = (of: Sql, after = sql``) => sql`lateral (
  select ${place}, dt_backorder from ord_detail
  where dt_active = 1 and dt_backorder <> 0 and dt_type1 = 'AR' and dt_customer = ${of}.debtor
    and dt_prdcode = ${of}.product and dt_trandate <= ${of}.day
    and dt_sys_add_date <= ${of}.saved ${after}
  order by ${place} limit 1) line`

/**
 * Wants for the same debtor and product are added up under the latest day and save time, so an
 * order can be read that is too late for one of the invoices. With 10 wanted and open lines of 4,
 * 3 and 5, `reached` leaves 6, 3 and -2, then stops. The plain union keeps an order once, however
 * many products or invoices lead to it. The orders come back unsorted, only their lines are
 * sorted.
 */
const selectOpenOrders = fixed(
  'select open orders',
  sql`with recursive wanted as (
    select debtor, product, max(day) as day, max(saved) as saved, sum(quantity) as quantity
    from json_to_recordset(${new Slot(0)}::json)
      as given (debtor integer, product integer, day date, saved timestamptz, quantity numeric)
    group by debtor, product),
  changed as (
    select hd_transno, hd_type2 from json_to_recordset(${new Slot(1)}::json) as given (hd_transno integer, hd_type2 text)),
  reached as (
    select debtor, product, day, saved, quantity - dt_backorder as quantity, ${place}
    from wanted cross join ${oldestLine(sql`wanted`)}
    union all
    select debtor, product, day, saved, quantity - line.dt_backorder, ${sql`line.dt_trandate, line.dt_sys_add_date,
      line.dt_type2, line.dt_transno, line.dt_transeqno`}
    from reached cross join ${oldestLine(
      sql`reached`,
      sql`and (ord_detail.dt_trandate, ord_detail.dt_sys_add_date, ord_detail.dt_type2, ord_detail.dt_transno,
        ord_detail.dt_transeqno) > (reached.dt_trandate, reached.dt_sys_add_date, reached.dt_type2, reached.dt_transno,
        reached.dt_transeqno)`,
    )}
    where quantity > 0),
  orders as (
    select dt_transno as no, dt_type2 as type from reached
    union
    select dlv_order_no, dlv_order_type from changed
      join order_deliveries on (dlv_bill_no, dlv_bill_type) = (hd_transno, hd_type2))
  select hd_transno, hd_type2, hd_customer, hd_trandate, hd_sys_add_date, hd_active, hd_amount, hd_undelivered,
    (select json_agg(json_build_object('dt_transeqno', dt_transeqno, 'dt_prdcode', dt_prdcode, 'dt_qty', dt_qty,
        'dt_amount', dt_amount, 'dt_backorder', dt_backorder) order by dt_transeqno)
      from ord_detail where dt_transno = no and dt_type1 = 'AR' and dt_type2 = type) as lines,
    (select coalesce(json_agg(json_build_array(product, quantity)), '[]') from (
      select dlv_product_no as product, sum(dlv_qty) as quantity from order_deliveries
      where dlv_order_no = no and dlv_order_type = type group by 1) taken) as delivered,
    (select coalesce(json_agg(json_build_object('no', dlv_bill_no, 'type', dlv_bill_type, 'product', dlv_product_no,
        'quantity', dlv_qty)), '[]')
      from changed join order_deliveries on (dlv_bill_no, dlv_bill_type) = (hd_transno, hd_type2)
      where dlv_order_no = no and dlv_order_type = type) as taken
  from orders cross join lateral (
    select * from ord_header
    where hd_doc = 'AR-ORD' and hd_transno = no and hd_type1 = 'AR' and hd_type2 = type limit 1) header`,
)
