/*
 * Lays orders 5000001 to 6000000 into the order tables in two batches, both through
 * `insertOrders`. The 900,000 delivered ones go in first, while the secondary indexes are dropped,
 * and get their deliveries. Then the indexes are made again and the tables analyzed, and the
 * 100,000 open ones follow.
 */
import type pg from 'pg'

const open = 100_000

/**
 * A million orders of three lines, laid in directly and once, as their invoices leave them: all but the newest hundred
 * thousand are delivered. The planner has not yet counted these.
 */
export async function fillWithMillion(client: pg.Client): Promise<void> {
  // The first order's presence means that the tables were filled before. The select names no
  // columns, so the row count is what tells.
  if ((await client.query('select from ord_header where hd_transno = 5000001')).rowCount) return
  // The definitions must be read before the drop, since they vanish from `pg_indexes` with the
  // indexes.
  const indexes = await client.query(
    `select indexname, indexdef from pg_indexes where schemaname = current_schema()
      and tablename in ('ord_header', 'ord_detail', 'order_deliveries') and indexname not like '%_pkey'`,
  )
  for (const { indexname } of indexes.rows) await client.query(`drop index ${indexname}`)
  await insertOrders(client, 1, 1_000_000 - open)
  // The range covers all the million, but the open orders aren't in yet and so get no deliveries.
  // Lines of one order with the same product are summed into one row.
  await client.query(`
    insert into order_deliveries (dlv_type1, dlv_bill_no, dlv_bill_type, dlv_order_no, dlv_order_type, dlv_customer,
      dlv_product_no, dlv_qty)
    select 'AR', dt_transno, 'INV', dt_transno, dt_type2, dt_customer, dt_prdcode, sum(dt_qty) from ord_detail
    where dt_transno between 5000001 and 6000000 group by 2, 4, 5, 6, 7`)
  for (const { indexdef } of indexes.rows) await client.query(indexdef)
  await client.query('vacuum analyze ord_header, ord_detail, order_deliveries, document_days')
  await insertOrders(client, 1_000_001 - open, 1_000_000)
}

async function insertOrders(client: pg.Client, first: number, last: number) {
  // 0 for the batch that begins at 1, and 1 for the one that begins at 900,001. The SQL calculates
  // with it: an open order has 0 as done and 63.6 undelivered.
  const isOpen = Number(first > 1)
  // The days spread evenly: n = 500,000 gives 547, which is 548 days ago. The amount of 63.6 is
  // three lines of 20 and three times 1.2 of tax.
  await client.query(`
    insert into ord_header (hd_doc, hd_transno, hd_type1, hd_type2, hd_refno, hd_trandate, hd_customer, hd_salesman,
      hd_store, hd_source, hd_active, hd_name1, hd_vat_amt, hd_xtax, hd_round, hd_amount, hd_order_done, hd_undelivered,
      hd_sys_add_date)
    select 'AR-ORD', 5000000 + n, 'AR', 'SO', 'B' || n, day, 1 + (hashint4(n) & 15), 1 + (hashint4(n) >> 4 & 3),
      1 + (hashint4(n) >> 8 & 3), 1 + (hashint4(n) >> 12 & 3), 1, 'Customer', 3.6, 0, 0, 63.6, ${1 - isOpen},
      ${isOpen} * 63.6, day + n % 43200 * interval '1 second'
    from (select n, current_date - 1095 + (n::bigint * 1095 / 1000000)::integer as day
      from generate_series(${first}, ${last}) n) given`)
  // Reads the headers back by number, so it must run after they are inserted.
  await client.query(`
    insert into ord_detail (dt_transno, dt_transeqno, dt_type1, dt_type2, dt_trandate, dt_customer, dt_salesman,
      dt_prdcode, dt_active, dt_desc, dt_qty, dt_backorder, dt_price, dt_amount, dt_gross_vat_amount, dt_store,
      dt_sys_add_date)
    select hd_transno, line, hd_type1, hd_type2, hd_trandate, hd_customer, hd_salesman,
      1 + (hashint4(hd_transno + line) & 127), 1, 'Product', 1, ${isOpen}, 20, 20, 1.2, hd_store, hd_sys_add_date
    from ord_header, generate_series(1, 3) line where hd_transno between ${5_000_000 + first} and ${5_000_000 + last}`)
}
