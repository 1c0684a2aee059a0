/*
 * Brings older orders and invoices to the form in which deliveries are now kept. Each document
 * with hd_active 0 is first tied to the audit entry of its last counted form, because countedLines
 * reads such invoices through that tie. Deliveries are then either replayed for all orders through
 * OpenOrders or only split into paid and free goods. What invoices sold beyond that goes under
 * order 0, and last of all the rows get their invoice's hd_delto. Each step reads what the ones
 * before it stored.
 */
import type { Db } from '../../database/database.ts'
import { name, sql } from '../../database/sql.ts'
import { lockBooks } from '../ledger/lockBooks.ts'
import type { Bill, OpenOrder } from './deliveries/delivery.ts'
import { salesBill, salesOrder } from './documentKinds.ts'
import { OpenOrders } from './deliveries/OpenOrders.ts'
import { invoiceSale } from './saleKinds.ts'
import { shareDiscounts } from './shareDiscounts.ts'

/** Older versions found out from the log what a sale was when it last counted. This stores it. */
export async function mendOlderSales(db: Db): Promise<void> {
  await lockBooks(db)
  // Walks back from a document to the form before its last change, and on while that form is
  // inactive too. If hd_match_id is 30, and entry 30 is inactive and points to 20, which was
  // active, hd_counted_id becomes 20. A document that never reaches an active form keeps null.
  for (const { doc, header, headerAudit } of [salesOrder, salesBill])
    await db.run(sql`
      with recursive forms as (
        select hd_transno, hd_type2, hd_active, hd_match_id, null::text as change from ${name(header.table)}
        where hd_doc = ${doc} and hd_active = 0 and hd_counted_id is null
        union all
        select forms.hd_transno, forms.hd_type2, before.hd_active, before.hd_match_id, id_no
        from forms join ${name(headerAudit.table)} before on id_no = forms.hd_match_id and action = 'Before'
        where forms.hd_active = 0)
      update ${name(header.table)} waiting set hd_counted_id = change from forms
      where forms.hd_active = 1 and waiting.hd_doc = ${doc}
        and (waiting.hd_transno, waiting.hd_type2) = (forms.hd_transno, forms.hd_type2)`)
  // They counted a product's sales before the bill's discount.
  for (const kind of [salesOrder, salesBill]) await db.run(shareDiscounts(kind, sql`hd_doc = ${kind.doc}`))
  // A single order without hd_undelivered means that none was ever followed, so everything is
  // replayed. Otherwise the takings stand and are only split. Say an order delivered 4 paid pieces
  // and then 2 free ones, and its invoices took 5 and 1: the first lies beside 0 to 4 and 4 to 5,
  // which gives 4 paid and 1 free, the second beside 5 to 6, which gives 1 free.
  if (await db.row(sql`select from ord_header where hd_undelivered is null limit 1`)) await deliverAll(db)
  else await tellFreeApart(db)
  // Whatever an invoice sold that no order accounts for gets a row with order 0. With 10 sold and
  // 6 taken from orders, 4 are added. These rows are subtracted as well, so a second run finds a
  // sum of 0 and adds nothing.
  await db.run(sql`
    insert into order_deliveries (dlv_type1, dlv_bill_no, dlv_bill_type, dlv_order_no, dlv_order_type, dlv_customer,
      dlv_product_no, dlv_free, dlv_qty)
    select 'AR', no, type, 0, '', customer, product, free, sum(quantity)
    from (
      select hd_transno, hd_type2, hd_customer, dt_prdcode, (dt_amount = 0)::integer, dt_qty from ${countedLines}
      union all
      select dlv_bill_no, dlv_bill_type, dlv_customer, dlv_product_no, dlv_free, -dlv_qty from order_deliveries
      where dlv_type1 = 'AR') sides (no, type, customer, product, free, quantity)
    group by no, type, customer, product, free having sum(quantity) <> 0`)
  // Comes after the insert so that the new rows get their hd_delto too; "is distinct from" also
  // catches those that are still null.
  await db.run(sql`
    update order_deliveries set dlv_delto = hd_delto
    from (select distinct hd_transno, hd_type2, hd_delto from ${countedLines} where hd_delto is not null) sent
    where (dlv_bill_no, dlv_bill_type, dlv_type1) = (hd_transno, hd_type2, 'AR') and dlv_delto is distinct from hd_delto`)
}

/** Invoices as they count, or counted last, with each line. */
const countedLines = sql`(
  select hd_transno, hd_type2, hd_customer, hd_delto, hd_trandate, hd_sys_add_date, dt_prdcode, dt_qty, dt_amount, dt_price
  from bill_header join bill_detail on (dt_transno, dt_type1, dt_type2) = (hd_transno, hd_type1, hd_type2)
  where ${invoiceSale.isOwn} and hd_active = 1 and dt_prdcode is not null
  union all
  select header.hd_transno, header.hd_type2, header.hd_customer, header.hd_delto, header.hd_trandate,
    header.hd_sys_add_date, dt_prdcode, dt_qty, dt_amount, dt_price
  from bill_header waiting join audit_bill_header header on header.id_no = waiting.hd_counted_id and header.action = 'Before'
  join audit_bill_detail line on line.id_no = header.id_no and line.action = 'Before'
  where waiting.hd_active = 0 and dt_prdcode is not null) counted`

/**
 * Invoices took a product from an order whether it was free or not, its first lines first. Laid end to end, each taking
 * belongs to the lines that lie beside it.
 */
const tellFreeApart = (db: Db) =>
  db.run(sql`
    with former as (delete from order_deliveries where dlv_type1 is null returning *),
    taken as (
      select *, sum(dlv_qty) over (partition by dlv_order_no, dlv_order_type, dlv_product_no order by dlv_no) as taken_to
      from former),
    delivered as (
      select dt_transno, dt_type2, dt_prdcode, hd_customer, (dt_amount = 0)::integer as free, dt_qty - dt_backorder as part,
        sum(dt_qty - dt_backorder) over (partition by dt_transno, dt_type2, dt_prdcode order by dt_transeqno) as part_to
      from ord_header join ord_detail on (dt_transno, dt_type1, dt_type2) = (hd_transno, hd_type1, hd_type2)
      where hd_doc = 'AR-ORD' and dt_qty <> dt_backorder),
    beside as (
      select *, least(taken_to, part_to) - greatest(taken_to - dlv_qty, part_to - part) as quantity
      from taken join delivered on (dt_transno, dt_type2, dt_prdcode) = (dlv_order_no, dlv_order_type, dlv_product_no))
    insert into order_deliveries (dlv_type1, dlv_bill_no, dlv_bill_type, dlv_order_no, dlv_order_type, dlv_customer,
      dlv_product_no, dlv_free, dlv_qty)
    select 'AR', dlv_bill_no, dlv_bill_type, dlv_order_no, dlv_order_type, hd_customer, dlv_product_no, free, sum(quantity)
    from beside where quantity > 0 group by dlv_no, 2, 3, 4, 5, 6, 7, 8 order by dlv_no`)

/** Before orders noted what is left of them no invoice delivered any. The stored ones do so now, the first saved first. */
async function deliverAll(db: Db): Promise<void> {
  // Leaves no order with null, not even those that the replay passes by because they have no lines
  // or hd_active 9. A null would start the whole replay again next time.
  await db.run(sql`update ord_header set hd_undelivered = hd_amount`)
  await db.run(sql`update ord_detail set dt_store = hd_store, dt_sys_add_date = hd_sys_add_date from ord_header
    where (dt_transno, dt_type1, dt_type2) = (hd_transno, hd_type1, hd_type2)`)
  // Customers are taken from the orders, since without an order there is nothing to deliver.
  // Invoices of the others get their rows under order 0 later.
  for (const { no } of await db.rows<{ no: number }>(sql`select distinct hd_customer as no from ord_header`)) {
    const orders = new OpenOrders()
    // Sorted by when they were saved, and at the same moment orders before invoices, as true sorts
    // first when descending. Invoices come without an amount or line numbers of their own, so 0
    // fills these columns of the union.
    const documents = await db.rows<(Bill | OpenOrder) & { isOrder: boolean }>(sql`
      select "isOrder", json_build_object('hd_transno', hd_transno, 'hd_type1', 'AR', 'hd_type2', hd_type2,
          'hd_customer', hd_customer, 'hd_delto', hd_delto, 'hd_trandate', hd_trandate,
          'hd_sys_add_date', hd_sys_add_date, 'hd_amount', hd_amount, 'hd_active', hd_active) as header,
        json_agg(json_build_object('dt_transeqno', dt_transeqno, 'dt_prdcode', dt_prdcode, 'dt_qty', dt_qty,
          'dt_amount', dt_amount, 'dt_price', dt_price) order by dt_transeqno) as lines
      from (
        select true as "isOrder", hd_transno, hd_type2, hd_customer, hd_delto, hd_trandate, hd_sys_add_date, hd_amount,
          hd_active, dt_transeqno, dt_prdcode, dt_qty, dt_amount, dt_price
        from ord_header join ord_detail on (dt_transno, dt_type1, dt_type2) = (hd_transno, hd_type1, hd_type2)
        where hd_doc = 'AR-ORD' and hd_active <> 9
        union all
        select false, hd_transno, hd_type2, hd_customer, hd_delto, hd_trandate, hd_sys_add_date, 0, 1, 0, dt_prdcode,
          dt_qty, dt_amount, dt_price
        from ${countedLines}) documents
      where hd_customer = ${no}
      group by "isOrder", hd_transno, hd_type2, hd_customer, hd_delto, hd_trandate, hd_sys_add_date, hd_amount, hd_active
      order by hd_sys_add_date, "isOrder" desc`)
    // An invoice meets only the orders added before it: one saved at 10:00 can take from an order
    // of 9:00 but not from one of 11:00.
    for (const { isOrder, ...document } of documents)
      if (isOrder) orders.add(document as OpenOrder)
      else orders.deliver(document)
    for (const statement of orders.write()) await db.run(statement)
  }
}
