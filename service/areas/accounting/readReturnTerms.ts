import type { ReturnTerms } from '../../../common/rules/creditReturn.ts'
import { basePriceOf, taxOf } from '../../../common/rules/makeLine.ts'
import type { Db } from '../../database/database.ts'
import { readSettings } from '../sales/readBasis.ts'
import { readDebtor } from '../sales/readDebtor.ts'
import { readProducts } from '../sales/readProducts.ts'
import { findSales, type SoldPart } from './findSales.ts'
import { termsOfSale } from './termsOfSale.ts'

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
): Promise<{ unit: string; parts: ReturnPart[] } | undefined> {
  const [[product], debtor, settings, sold] = await Promise.all([
    readProducts(db, [productNo], debtorNo, day),
    debtorNo ? readDebtor(db, debtorNo) : undefined,
    readSettings(db),
    findSales(db, debtorNo, productNo, quantity, day),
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
  const parts = sold.map((part) => ({ ...part, terms: part.sale ? termsOfSale(part.sale, productNo) : today }))
  return { unit: product.prdt_unit, parts }
}
