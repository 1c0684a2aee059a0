import type { ReturnTerms } from '../../../common/rules/creditReturn.ts'
import { basePriceOf, taxOf } from '../../../common/rules/makeLine.ts'
import type { Db } from '../../database/database.ts'
import { join, type Sql, sql } from '../../database/sql.ts'
import { salesBill } from '../sales/documentKinds.ts'
import { readSettings } from '../sales/readBasis.ts'
import { readDebtor } from '../sales/readDebtor.ts'
import { readProducts } from '../sales/readProducts.ts'
import { type Sale, termsOfSale } from './termsOfSale.ts'

/** By what a debtor's return of so many pieces is credited on a day; undefined when there is no such product. */
export async function readReturnTerms(
  db: Db,
  debtorNo: number | null,
  productNo: number,
  quantity: number,
  day: string,
) {
  const [[product], debtor, settings, sale] = await Promise.all([
    readProducts(db, [productNo], debtorNo, day),
    debtorNo ? readDebtor(db, debtorNo) : undefined,
    readSettings(db),
    debtorNo ? findSale(db, debtorNo, productNo, quantity, day) : undefined,
  ])
  if (!product) return undefined
  const { billTax, isTaxableOnly } = settings
  const today: ReturnTerms = {
    ...taxOf(product),
    billTax: billTax && isTaxableOnly && product.prdt_taxable !== 1 ? 0 : billTax,
    cost: basePriceOf(product, debtor ?? {}).price ?? 0,
    pieces: 1,
    free: 0,
    returned: 0,
    odd: { amount: 0, lineTax: 0, billTax: 0 },
  }
  return { unit: product.prdt_unit, sale, terms: sale ? termsOfSale(sale, productNo) : today }
}

/**
 * The invoice that a return is credited by: the last one of which so many pieces have not come back yet. What was charged
 * for comes back before what was free. A claim that is taken back goes by the invoice that it was credited by.
 */
function findSale(db: Db, debtorNo: number, productNo: number, quantity: number, day: string) {
  const isSale = sql`hd_doc = ${salesBill.doc} and hd_customer = ${debtorNo} and hd_trandate <= ${day}
    and hd_bilctrl_type is distinct from 'P' and hd_active = 1 and hd_idocstat_code <> 'New'`
  // Each is found in a debtor's newest invoices, however many he has.
  const lastWhere = (isWanted: Sql) => sql`(
    select bill_header.ctid from bill_header
    cross join lateral (
      select sum(dt_qty) as pieces,
        coalesce(sum(dt_qty) filter (where dt_amount <> 0) > 0 and sum(dt_amount) > 0, false) as is_charged
      from bill_detail
      where (dt_transno, dt_type1, dt_type2) = (hd_transno, hd_type1, hd_type2) and dt_prdcode = ${productNo}
      having sum(dt_qty) > 0) sold
    left join claims on (cm_bill_no, cm_bill_type, cm_product_no) = (hd_transno, hd_type2, ${productNo})
    where ${isSale} and ${isWanted}
    order by hd_trandate desc, hd_sys_add_date desc, hd_transno desc limit 1)`
  const hasSoMany = sql`coalesce(claims.pieces, 0) + ${quantity}::numeric <= sold.pieces`
  const claimed = sql`(
    select bill_header.ctid from middle_claim_memo claim
    join claims using (cm_bill_no, cm_bill_type, cm_product_no)
    join bill_header on (hd_transno, hd_type2) = (cm_bill_no, cm_bill_type)
    where cm_debtor = ${debtorNo} and cm_product_no = ${productNo} and ${isSale}
      and least(cm_qty, claims.pieces) >= ${-quantity}::numeric
    order by cm_qty = ${-quantity}::numeric desc, cm_no desc limit 1)`
  const wanted = quantity < 0 ? [claimed] : [lastWhere(sql`${hasSoMany} and is_charged`), lastWhere(hasSoMany)]
  return db.row<Sale>(sql`
    with claims as (
      select cm_bill_no, cm_bill_type, cm_product_no, sum(cm_qty) as pieces from middle_claim_memo
      where cm_debtor = ${debtorNo} group by 1, 2, 3)
    select row_to_json(sale) as header, lines, (
      select coalesce(json_object_agg(cm_product_no, pieces), '{}') from claims
      where (cm_bill_no, cm_bill_type) = (hd_transno, hd_type2)) as returned
    from bill_header sale
    cross join lateral (
      select json_agg(line order by dt_transeqno) as lines from bill_detail line
      where (dt_transno, dt_type1, dt_type2) = (hd_transno, hd_type1, hd_type2) and dt_prdcode is not null) sold
    where sale.ctid = coalesce(${join([...wanted, lastWhere(sql`is_charged`), lastWhere(sql`true`)])})`)
}
