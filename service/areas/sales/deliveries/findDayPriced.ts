import type { Db } from '../../../database/database.ts'
import { sql } from '../../../database/sql.ts'
import { salesBill, salesOrder } from '../documentKinds.ts'
import { nameOf, type OpenOrder, referenceOf } from './delivery.ts'
import type { Goods } from './goods.ts'
import { written } from './readOpenOrders.ts'
import { nearly } from './reviewDelivery.ts'

/** Days after which a price list that has moved is asked about again. */
const remembered = 62

/** Days after which an order's prices are a promise, such as those of roses for Valentine's Day. */
const fresh = 7

interface Ordered {
  order: OpenOrder['header']
  goods: Goods
  /** The invoice charges more than was ordered. */
  isDearer: boolean
}

/**
 * Of which of these goods, all ordered by one customer, he expects the prices of an invoice's `day`, whatever they cost
 * when he ordered them: so it had been when the price list had moved last between an order and its invoice. Who has
 * taken a lower price hasn't agreed to a higher one, and what was agreed with him for a time is a promise until something
 * else is agreed. What he pays later settles that of the same product, and changes no earlier promise of others; nor does
 * what he had paid before, where he has ordered far ahead. What is weighed a little over its order, and so goes into an
 * older one, tells nothing. Of those who share a record each has a name of his own or, as they pay at once, a reference: a
 * firm that buys on credit may give each order a new one.
 */
export async function findDayPriced<One extends Ordered>(db: Db, day: string, ordered: readonly One[]): Promise<One[]> {
  if (!ordered.length) return []
  const { order: header } = ordered[0]!
  const found = await db.rows<{ place: number }>(sql`
    with moved as materialized (
      select dlv_product_no, dlv_qty, dlv_price = sold.dt_rec_price as "isOfDay",
        dlv_price = sold.dt_rec_price and dlv_price < ordered.dt_price as "isCut",
        bill.hd_trandate, bill.hd_transno, bill.hd_sys_add_date as saved
      from bill_header bill
        join order_deliveries delivered on (dlv_bill_no, dlv_bill_type, dlv_type1) =
          (bill.hd_transno, bill.hd_type2, bill.hd_type1)
        join bill_detail sold on (sold.dt_transno, sold.dt_type2, sold.dt_type1) =
          (bill.hd_transno, bill.hd_type2, bill.hd_type1)
          and (sold.dt_prdcode, sold.dt_price) = (dlv_product_no, dlv_price)
        join ord_detail ordered on (ordered.dt_transno, ordered.dt_type2, ordered.dt_type1) =
          (dlv_order_no, dlv_order_type, dlv_type1) and ordered.dt_prdcode = dlv_product_no
        join ord_header own on own.hd_doc = ${salesOrder.doc} and (own.hd_transno, own.hd_type2, own.hd_type1) =
          (dlv_order_no, dlv_order_type, dlv_type1)
        join debtormst on dbtr_no = bill.hd_customer
        left join termmst on term_no = dbtr_term
      where bill.hd_customer = ${header.hd_customer}
        and bill.hd_trandate >= ${header.hd_trandate}::date - ${remembered}::integer
        and bill.hd_doc = ${salesBill.doc} and bill.hd_active = 1 and dlv_free = 0
        and coalesce(nullif(${written('own.hd_name1')}, ${written('dbtr_name1')}), '') = ${nameOf(header)}
        and (term_days > 0 or coalesce(${written('own.hd_yourno')}, '') = ${referenceOf(header)})
        and ordered.dt_price = ordered.dt_rec_price and ordered.dt_price not in (0, sold.dt_rec_price)
        and dlv_qty > ${1 - nearly}::numeric * (select max(beside.dlv_qty) from order_deliveries beside
          where (beside.dlv_bill_no, beside.dlv_bill_type, beside.dlv_type1, beside.dlv_product_no) =
            (bill.hd_transno, bill.hd_type2, bill.hd_type1, delivered.dlv_product_no)))
    select place from unnest(${ordered.map(({ goods }) => goods)}::integer[],
      ${ordered.map(({ isDearer }) => isDearer)}::boolean[],
      ${ordered.map(({ order }) => order.hd_trandate)}::date[],
      ${ordered.map(({ order }) => order.hd_sys_add_date)}::timestamptz[])
      with ordinality as one (product, "isDearer", wanted, placed, place)
    where (select "isOfDay" from moved
      where (dlv_product_no = product or (saved < placed and placed > now() - ${fresh} * interval '1 day'))
        and not ("isDearer" and "isCut")
      order by hd_trandate desc, hd_transno desc, dlv_qty desc limit 1)
    and not exists (select from cust_preplanmst
      where pre_debtor_no = ${header.hd_customer} and pre_product_no = product
      having bool_or(coalesce(pre_start_date, '-infinity') <= greatest(wanted, placed::date)
          and coalesce(pre_end_date, 'infinity') >= least(wanted, placed::date))
        and not bool_or(pre_sys_delete_flag = 0
          and ${day}::date between coalesce(pre_start_date, '-infinity') and coalesce(pre_end_date, 'infinity')))`)
  return found.map(({ place }) => ordered[place - 1]!)
}
