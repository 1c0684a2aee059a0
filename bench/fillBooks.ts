import type pg from 'pg'

/** Numbers of the items made here begin above this one. */
const base = 100_000_000

/**
 * Gives 500 new debtors a million invoices of three years, of which the newest 100,000 are open; every ten of the
 * others were paid by a receipt a month later. The first twenty debtors' invoices have bills of five lines behind them.
 * The ledger's own lines are left out: no list reads them. Answers the first debtor's number.
 */
export async function fillBooks(client: pg.Client): Promise<number> {
  const { rows } = await client.query(`insert into debtormst (dbtr_code, dbtr_name1, dbtr_term, dbtr_balance)
    select 'M' || n, 'Million ' || n, 4, 200 * 100.05 from generate_series(1, 500) n returning dbtr_no`)
  const first: number = rows[0].dbtr_no
  const invoices = `(select n, ${first} + n % 500 as party, current_date - (999999 - n) * 1095 / 1000000 as day,
    ${base + 1_000_000} + n / 5000 * 500 + n % 500 as receipt,
    least(current_date, current_date + 30 - (995000 - n / 5000 * 5000) * 1095 / 1000000) as paid
    from generate_series(0, 999999) n) invoice`
  const item = `insert into debtor_detail ("APAR_TRANSNO", "APAR_TYPE1", "APAR_TYPE2", apar_dbcr_no, apar_transdate,
    apar_sysdate, apar_duedate, apar_refno1, apar_amount, apar_balance, apar_active, apar_term, apar_salesman)`
  await client.query(`
    ${item} select ${base} + n, 'AR', 'INV', party, day, day, day + 30, 'M' || n, 100.05,
      case when n < 900000 then 0 else 100.05 end, 1, 4, 1 from ${invoices};
    ${item} select receipt, 'AR', 'REC', party, paid, paid, paid, 'R' || n, -1000.5, 0, 1, 4, 1
      from ${invoices} where n < 900000 and n % 5000 < 500;
    insert into settlements (stl_paying, stl_paid, stl_amount, stl_ledger, stl_party, stl_transdate, stl_sysdate)
      select receipt, ${base} + n, 100.05, 'AR', party, paid, paid from ${invoices} where n < 900000;
    insert into bill_header (hd_doc, hd_transno, hd_type1, hd_type2, hd_refno, hd_customer, hd_trandate, hd_store,
      hd_terms, hd_amount, hd_active, hd_idocstat_code)
      select 'AR-BIL', ${base} + n, 'AR', 'INV', 'M' || n, party, day, 1, 4, 100.05, 1, 'Confirmed'
      from ${invoices} where n % 500 < 20;
    insert into bill_detail (dt_transno, dt_transeqno, dt_type1, dt_type2, dt_prdcode, dt_qty, dt_price)
      select ${base} + n, line, 'AR', 'INV', 1 + (n + line) % 50, 1, 20.01
      from ${invoices}, generate_series(1, 5) line where n % 500 < 20`)
  await client.query('vacuum analyze debtormst, debtor_detail, settlements, bill_header, bill_detail')
  return first
}
