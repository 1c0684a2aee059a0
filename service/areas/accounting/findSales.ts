import { exact, toPlaces } from '../../../common/rules/decimal.ts'
import type { Db } from '../../database/database.ts'
import { type Sql, sql } from '../../database/sql.ts'
import { salesBill } from '../sales/documentKinds.ts'
import type { Sale } from './termsOfSale.ts'

/** So many pieces of a return are credited by this invoice; by today's price without one. */
export interface SoldPart {
  quantity: number
  sale?: Sale
}

/** A recall brings back what was delivered day by day, but a slip of the keys must not read all that there is. */
const mostInvoices = 400

/**
 * The invoices that a return is credited by: the last one of which so many pieces have not come back yet; without such a
 * one the newest, one after the other, what was charged for before what was free. More than was ever sold goes by one
 * that charged for it. What is taken back goes by the invoices of the claim for as many, else by those of the newest
 * claims, whoever's they are now. Invoices that wait for an approval only count if they are `withWaiting`.
 */
export async function findSales(
  db: Db,
  debtorNo: number | null,
  productNo: number,
  quantity: number,
  day: string,
  withWaiting = false,
): Promise<SoldPart[]> {
  const found = debtorNo ? await readSales(db, debtorNo, productNo, quantity, day, withWaiting) : []
  if (!found.length) return [{ quantity }]
  let rest = exact(quantity).abs()
  const taken = found.map(({ left }) => {
    const pieces = rest.lt(left) ? rest : exact(Math.max(left, 0))
    rest = rest.minus(pieces)
    return pieces
  })
  const last = Math.max(
    found.findIndex((one) => one.is_charged),
    0,
  )
  taken[last] = taken[last]!.plus(rest)
  return found.flatMap(({ sale }, place) =>
    taken[place]!.eq(0) && quantity
      ? []
      : { quantity: toPlaces(taken[place]!, 6) * Math.sign(quantity), sale: sale ?? undefined },
  )
}

interface Found {
  /** None for a claim of goods that no invoice had sold. */
  sale: Sale | null
  /** Pieces that may still come back or, below 0, be taken back. */
  left: number
  is_charged: boolean
}

async function readSales(
  db: Db,
  debtorNo: number,
  productNo: number,
  quantity: number,
  day: string,
  withWaiting: boolean,
) {
  const pieces = Math.abs(quantity)
  const claims = sql`claims as (
    select cm_bill_no, cm_bill_type, cm_product_no, sum(cm_qty) as back, max(cm_no) as last from middle_claim_memo
    where cm_debtor = ${debtorNo} group by 1, 2, 3)`
  const isSale = sql`hd_doc = ${salesBill.doc} and hd_customer = ${debtorNo} and hd_trandate <= ${day}
    and hd_bilctrl_type is distinct from 'P' and (hd_active = 1 and hd_idocstat_code <> 'New'
      or ${withWaiting} and hd_active = 0 and hd_trandate < ${day})`
  const sales = sql`
    select bill_header.ctid as id, "left", is_charged, hd_trandate, hd_sys_add_date, hd_transno from bill_header
    cross join lateral (
      select sum(dt_qty) as pieces,
        coalesce(sum(dt_qty) filter (where dt_amount <> 0) > 0 and sum(dt_amount) > 0, false) as is_charged
      from bill_detail
      where (dt_transno, dt_type1, dt_type2) = (hd_transno, hd_type1, hd_type2) and dt_prdcode = ${productNo}
        and dt_amount >= 0
      having sum(dt_qty) > 0) sold
    left join claims on (cm_bill_no, cm_bill_type, cm_product_no) = (hd_transno, hd_type2, ${productNo})
    cross join lateral (select pieces - coalesce(back, 0) as "left") remaining
    where ${isSale}`
  const newest = sql`hd_trandate desc, hd_sys_add_date desc, hd_transno desc`
  const ofBill = sql`
    left join bill_header on hd_doc = ${salesBill.doc} and (hd_transno, hd_type2) = (cm_bill_no, cm_bill_type)`
  const isOwn = sql`cm_debtor = ${debtorNo} and cm_product_no = ${productNo}`
  // One save may have made a claim for each of several invoices.
  const claimed = sql`
    select bill_header.ctid as id, cm_qty as "left", true as is_charged, cm_no as place from middle_claim_memo ${ofBill}
    where ${isOwn} and cm_sys_add_date = (
      select cm_sys_add_date from middle_claim_memo claim join claims using (cm_product_no)
      where ${isOwn} and coalesce(claim.cm_bill_no, 0) = coalesce(claims.cm_bill_no, 0)
        and coalesce(claim.cm_bill_type, '') = coalesce(claims.cm_bill_type, '')
      group by 1 having sum(cm_qty) = ${pieces}::numeric and bool_and(cm_qty between 0 and back)
      order by 1 desc limit 1)`
  const newestClaims = sql`
    select bill_header.ctid as id, back as "left", true as is_charged,
      row_number() over (order by back >= ${pieces}::numeric desc, last desc) as place
    from claims ${ofBill} where cm_product_no = ${productNo} and back > 0 order by place limit ${mostInvoices}`
  // Found in a debtor's newest invoices, however many he has.
  const whole = sql`
    select id, "left", is_charged, 1 as place from (
      ${sales} and is_charged and "left" >= ${pieces}::numeric order by ${newest} limit 1) last`
  const several = sql`
    select id, "left", is_charged, row_number() over () as place from (
      ${sales} order by "left" > 0 desc, is_charged desc, ${newest} limit ${mostInvoices}) all_left`
  const read = (picked: Sql) =>
    db.rows<Found>(sql`
      with ${claims}, picked as (${picked})
      select "left", is_charged, case when id is not null then
        json_build_object('header', row_to_json(header), 'lines', lines, 'returned', (
          select coalesce(json_object_agg(cm_product_no, back), '{}') from claims
          where (cm_bill_no, cm_bill_type) = (hd_transno, hd_type2))) end as sale
      from picked left join bill_header header on header.ctid = id
      left join lateral (
        select coalesce(json_agg(line order by dt_transeqno), '[]') as lines from bill_detail line
        where (dt_transno, dt_type1, dt_type2) = (hd_transno, hd_type1, hd_type2) and dt_prdcode is not null
      ) sold on true
      order by place`)
  for (const picked of quantity < 0 ? [claimed, newestClaims] : [whole, several]) {
    const found = await read(picked)
    if (found.length) return found
  }
  return []
}
