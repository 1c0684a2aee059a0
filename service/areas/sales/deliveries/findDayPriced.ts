import type { Db } from '../../../database/database.ts'
import { type Sql, sql } from '../../../database/sql.ts'
import { salesBill, salesOrder } from '../documentKinds.ts'
import { nameOf, type OpenOrder, referenceOf } from './delivery.ts'
import type { Goods } from './goods.ts'
import { written } from './readOpenOrders.ts'
import { nearly } from './reviewDelivery.ts'

/** Days after which a price list that has moved is asked about again. */
const remembered = 62

/** Days by which an order may always be older than those whose customer has paid the prices of the day. */
const mostOlder = 7

interface Ordered {
  order: OpenOrder['header']
  goods: Goods
  /** The invoice charges more than was ordered. */
  isDearer: boolean
}

/**
 * Of which of these goods, all ordered by one customer, he pays the prices of an invoice's `day`, whatever they cost
 * when he ordered them. The last delivery tells that before which the price list had moved, if it is
 * - of the same product, or was invoiced before he ordered this one
 * - of an order that had waited about as long: roses for Valentine's Day are ordered weeks ahead, to know their price
 * - none at a lower price, where this one is higher: he was only glad of that
 *
 * An invoice that also has some pieces at the price of that order kept both apart, whichever it delivers by them. What
 * was agreed with him for a time stays a promise until something else is agreed. What is weighed a little over
 * its order, and so goes into an older one, tells nothing. Of those who share a record each has a name of his own or,
 * as they pay at once, a reference: a firm that buys on credit may give each order a new one.
 */
export async function findDayPriced<One extends Ordered>(db: Db, day: string, ordered: readonly One[]): Promise<One[]> {
  if (!ordered.length) return []
  const { order: header } = ordered[0]!
  /** Whether a price of the product was agreed at a `moment` for any of these days. */
  const isAgreed = (moment: Sql, first: Sql, last: Sql) => sql`exists (select from cust_preplanmst
    where pre_debtor_no = ${header.hd_customer} and pre_product_no = product
      and (pre_sys_delete_flag = 0 or pre_sys_last_mod_date > ${moment})
      and coalesce(pre_start_date, '-infinity') <= ${last} and coalesce(pre_end_date, 'infinity') >= ${first})`
  const found = await db.rows<{ place: number }>(sql`
    with taken as materialized (
      select order_deliveries.*, hd_trandate, hd_sys_add_date as saved,
        max(dlv_qty) over (partition by dlv_bill_no, dlv_bill_type, dlv_product_no) as most
      from bill_header
        join order_deliveries on (dlv_bill_no, dlv_bill_type, dlv_type1) = (hd_transno, hd_type2, hd_type1)
      where hd_doc = ${salesBill.doc} and hd_active = 1 and hd_customer = ${header.hd_customer}
        and hd_trandate >= ${day}::date - ${remembered}::integer),
    moved as materialized (
      select taken.*, dlv_price = sold.dt_rec_price and not exists (
          select from bill_detail kept where kept.dt_qty > 0 and kept.dt_price = ordered.dt_price
            and (kept.dt_transno, kept.dt_type2, kept.dt_type1, kept.dt_prdcode) =
              (dlv_bill_no, dlv_bill_type, dlv_type1, dlv_product_no)) as "isOfDay",
        dlv_price = sold.dt_rec_price and dlv_price < ordered.dt_price as "isCut",
        saved - own.hd_sys_add_date as waited
      from taken
        join bill_detail sold on (sold.dt_transno, sold.dt_type2, sold.dt_type1, sold.dt_prdcode, sold.dt_price) =
          (dlv_bill_no, dlv_bill_type, dlv_type1, dlv_product_no, dlv_price)
        join ord_detail ordered on (ordered.dt_transno, ordered.dt_type2, ordered.dt_type1, ordered.dt_prdcode) =
          (dlv_order_no, dlv_order_type, dlv_type1, dlv_product_no)
        join ord_header own on own.hd_doc = ${salesOrder.doc} and (own.hd_transno, own.hd_type2, own.hd_type1) =
          (dlv_order_no, dlv_order_type, dlv_type1)
        join debtormst on dbtr_no = ${header.hd_customer}
        left join termmst on term_no = dbtr_term
      where dlv_free = 0 and dlv_qty > ${1 - nearly}::numeric * most
        and ordered.dt_price = ordered.dt_rec_price and ordered.dt_price not in (0, sold.dt_rec_price)
        and coalesce(nullif(${written('own.hd_name1')}, ${written('dbtr_name1')}), '') = ${nameOf(header)}
        and (term_days > 0 or coalesce(${written('own.hd_yourno')}, '') = ${referenceOf(header)}))
    select place from unnest(${ordered.map(({ goods }) => goods)}::integer[],
      ${ordered.map(({ isDearer }) => isDearer)}::boolean[],
      ${ordered.map(({ order }) => order.hd_trandate)}::date[],
      ${ordered.map(({ order }) => order.hd_sys_add_date)}::timestamptz[])
      with ordinality as one (product, "isDearer", wanted, placed, place)
    where (select "isOfDay" from moved
      where (dlv_product_no = product or saved < placed) and not ("isDearer" and "isCut")
        and now() - placed < 2 * waited + ${mostOlder} * interval '1 day'
      order by hd_trandate desc, dlv_bill_no desc, dlv_qty desc limit 1)
    and (${isAgreed(sql`now()`, sql`${day}::date`, sql`${day}::date`)}
      or not ${isAgreed(sql`placed`, sql`least(wanted, placed::date)`, sql`greatest(wanted, placed::date)`)})`)
  return found.map(({ place }) => ordered[place - 1]!)
}
