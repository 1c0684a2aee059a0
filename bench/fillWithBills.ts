import type pg from 'pg'

/** The products that were made for the bills, of which the first thousand have a brand of their own. */
export interface Range {
  first: number
  brand: number
}

/**
 * A million bills of three lines and three years, one in twenty a purchase, for 300,000 new products of which the first
 * sell most. Every product is in stock in two stores, the first among them, and a tenth of the bills are of tours.
 * One bill in seven has a discount, and so has one line in seven.
 */
export const fillWithBills = (client: pg.Client): Promise<Range> => (filled ??= fill(client))

let filled: Promise<Range> | undefined

async function fill(client: pg.Client): Promise<Range> {
  const {
    rows: [range],
  } = await client.query<Range>(`
    with brand as (insert into brandmst (brnd_code, brnd_name1) values ('BENCH', 'Bench') returning brnd_no),
    products as (
      insert into productmst (prdt_code, prdt_name1, prdt_unit, prdt_price, prdt_barcode, prdt_brand)
      select 'Z' || lpad(n::text, 6, '0'), 'Product ' || n, 'PCS', 20, 7000000000000 + n,
        case when n <= 1000 then brnd_no end
      from generate_series(1, 300000) n, brand returning prdt_no)
    select min(prdt_no) as first, min(brnd_no) as brand from products, brand`)
  const indexes = await client.query(`select indexname, indexdef from pg_indexes where schemaname = current_schema()
    and tablename in ('bill_header', 'bill_detail') and indexname not like '%_pkey'`)
  for (const { indexname } of indexes.rows) await client.query(`drop index ${indexname}`)
  await client.query(`
    set maintenance_work_mem = '256MB';
    insert into bill_header (hd_doc, hd_transno, hd_type1, hd_type2, hd_refno, hd_trandate, hd_customer, hd_salesman,
      hd_store, hd_source, hd_active, hd_name1, hd_vat_amt, hd_xtax, hd_round, hd_amount, hd_sys_add_date,
      hd_discount)
    select side || '-BIL', 5000000 + n, side,
      case when side = 'AP' then 'PINV' when n % 2 = 0 then 'POS' else 'INV' end,
      'B' || n, day, 1 + (hashint4(n) & 15), 1 + (hashint4(n) >> 4 & 3), 1 + (hashint4(n) >> 8 & 3),
      1 + (hashint4(n) >> 12 & 3), 1, 'Customer', 3.6, 0, 0, 63.6, day + n % 43200 * interval '1 second',
      (n % 7 = 0)::integer
    from (select n, current_date - 1095 + (n::bigint * 1095 / 1000000)::integer as day,
      case n % 20 when 7 then 'AP' else 'AR' end as side from generate_series(1, 1000000) n) given;
    insert into bill_detail (dt_transno, dt_transeqno, dt_type1, dt_type2, dt_trandate, dt_customer, dt_salesman,
      dt_prdcode, dt_active, dt_desc, dt_qty, dt_price, dt_amount, dt_gross_vat_amount, dt_price_net)
    select hd_transno, line, hd_type1, hd_type2, hd_trandate, hd_customer, hd_salesman,
      ${range!.first} + floor(300000 ^ random())::integer - 1, 1, 'Product', 1, 20, 20, 1.2,
      -((hd_transno + line) % 7 = 0)::integer
    from bill_header, generate_series(1, 3) line where hd_transno between 5000001 and 6000000;
    insert into merc_movement (move_date, move_store_no, move_product_no, move_qty)
    select current_date - 1095, store, ${range!.first} + n, hashint4(n + store) & 1023
    from generate_series(0, 299999) n, unnest(array[1, 2 + n % 3]) store;
    insert into agentmst (agnt_code, agnt_name1) select 'A' || n, 'Agency ' || n from generate_series(1, 4) n;
    insert into tour_guidemst (tg_code, tg_name1) select 'G' || n, 'Guide ' || n from generate_series(1, 8) n;
    insert into tour_registration (tour_id, tour_sticker, tour_date, tour_pax, tour_agent_no, tour_guide_no)
    select 1 + n, 'S' || n, current_date - 1095 + n * 1095 / 10000, 20, 1 + n % 4, 1 + n % 8
    from generate_series(0, 10000) n;
    insert into tour_sales_mapping (tour_id, hd_transno, hd_type1, hd_type2)
    select 1 + n / 100, 5000000 + n, 'AR', 'POS' from generate_series(10, 1000000, 10) n`)
  for (const { indexdef } of indexes.rows) await client.query(indexdef)
  await client.query(`vacuum analyze bill_header, bill_detail, document_days, productmst, present_stock, product_years,
    agentmst, tour_guidemst, tour_registration, tour_sales_mapping`)
  return range!
}
