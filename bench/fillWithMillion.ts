import type pg from 'pg'

/** A million orders of three lines, laid in directly and once. All but those of the last day are delivered. */
export async function fillWithMillion(client: pg.Client): Promise<void> {
  if ((await client.query('select from ord_header where hd_transno = 5000001')).rowCount) return
  const indexes = await client.query(
    `select indexname, indexdef from pg_indexes where schemaname = current_schema()
      and tablename in ('ord_header', 'ord_detail') and indexname not like '%_pkey'`,
  )
  for (const { indexname } of indexes.rows) await client.query(`drop index ${indexname}`)
  await client.query(`
    insert into ord_header (hd_doc, hd_transno, hd_type1, hd_type2, hd_refno, hd_trandate, hd_customer, hd_salesman,
      hd_store, hd_source, hd_active, hd_name1, hd_vat_amt, hd_xtax, hd_round, hd_amount, hd_order_done,
      hd_sys_add_date)
    select 'AR-ORD', 5000000 + n, 'AR', 'SO', 'B' || n, day, 1 + (hashint4(n) & 15), 1 + (hashint4(n) >> 4 & 3),
      1 + (hashint4(n) >> 8 & 3), 1 + (hashint4(n) >> 12 & 3), 1, 'Customer', 1.2, 0, 0, 21.2,
      (day < current_date - 1)::integer, day + n % 43200 * interval '1 second'
    from (select n, current_date - 1095 + (n::bigint * 1095 / 1000000)::integer as day
      from generate_series(1, 1000000) n) given`)
  await client.query(`
    insert into ord_detail (dt_transno, dt_transeqno, dt_type1, dt_type2, dt_trandate, dt_customer, dt_salesman,
      dt_prdcode, dt_active, dt_desc, dt_qty, dt_price, dt_amount, dt_gross_vat_amount)
    select hd_transno, line, hd_type1, hd_type2, hd_trandate, hd_customer, hd_salesman,
      1 + (hashint4(hd_transno + line) & 127), 1, 'Product', 1, 20, 20, 1.2
    from ord_header, generate_series(1, 3) line where hd_transno between 5000001 and 6000000`)
  for (const { indexdef } of indexes.rows) await client.query(indexdef)
  await client.query('vacuum analyze ord_header, ord_detail, document_days')
}
