import type { Cost, ReturnTerms } from '../../../common/rules/creditReturn.ts'
import { basePriceOf, taxOf } from '../../../common/rules/makeLine.ts'
import type { Db } from '../../database/database.ts'
import { sql } from '../../database/sql.ts'
import { readSettings } from '../sales/readBasis.ts'
import { readDebtor } from '../sales/readDebtor.ts'
import { readProducts } from '../sales/readProducts.ts'
import { findSales, type SoldPart } from './findSales.ts'
import { type Sale, termsOfSale } from './termsOfSale.ts'

/** So many pieces of a return, and by what they are credited. */
export interface ReturnPart extends SoldPart {
  terms: ReturnTerms
}

/** By what a debtor's return of so many pieces is credited on a day; undefined when there is no such product. */
export async function readReturnTerms(
  db: Db,
  debtorNo: number | null,
  productNo: number,
  quantity: number,
  day: string,
  withWaiting = false,
): Promise<{ unit: string; parts: ReturnPart[] } | undefined> {
  const [[product], debtor, settings, sold] = await Promise.all([
    readProducts(db, [productNo], debtorNo, day),
    debtorNo ? readDebtor(db, debtorNo) : undefined,
    readSettings(db),
    findSales(db, debtorNo, productNo, quantity, day, withWaiting),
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
  const parts = await Promise.all(
    sold.map(async ({ sale, ...part }) => {
      const terms = (sale && termsOfSale(sale, productNo)) ?? today
      const credited = quantity < 0 ? await readCredited(db, debtorNo, productNo, part.quantity, sale) : undefined
      return { ...part, sale, terms: { ...terms, ...credited } }
    }),
  )
  return { unit: product.prdt_unit, parts }
}

/**
 * What a debtor's claims for a product have credited by an invoice, or by none, and for how many pieces. Without an invoice
 * each went by the price of its day, so the last one for as many counts alone while it hasn't been taken back.
 */
async function readCredited(db: Db, debtorNo: number | null, productNo: number, quantity: number, sale?: Sale) {
  const { hd_transno = null, hd_type2 = null } = sale?.header ?? {}
  const found = await db.row<Cost & { pieces: number }>(sql`
    select sum(cm_qty) as pieces, sum(cm_amount) as amount, coalesce(sum(line_tax), 0) as "lineTax",
      coalesce(sum(bill_tax), 0) as "billTax"
    from middle_claim_memo left join lateral (
      select sum(lg_debit - lg_credit) filter (where lg_userdefine8 is not null) as line_tax,
        sum(lg_debit - lg_credit) filter (where lg_userdefine8 is null) as bill_tax
      from ledger_detail where lg_transno = cm_posting and lg_transeqno > 2) taxes on true
    where cm_debtor = ${debtorNo} and cm_product_no = ${productNo}
      and cm_bill_no is not distinct from ${hd_transno} and cm_bill_type is not distinct from ${hd_type2}
    group by grouping sets ((), (abs(cm_qty), abs(cm_amount)))
    having sum(cm_qty) > 0
      and (grouping(abs(cm_qty)) = 1 or (${!sale} and abs(cm_qty) = ${Math.abs(quantity)}::numeric))
    order by grouping(abs(cm_qty)), max(cm_no) desc limit 1`)
  if (!found) return {}
  const { pieces: returned, ...credited } = found
  return { returned, credited }
}
