import { exact, toPlaces } from './decimal.ts'
import { changeLine, type SalesDocumentLine } from './documentLine.ts'
import type { DocumentSettings } from './documentSettings.ts'
import type { SellingUnit } from './sellingUnits.ts'
import { rateOf } from './taxRate.ts'

export interface LineTax {
  vat_no: number | null
  vat_type: string | null
  vat_rate: number | null
}

/** A product as documents take it in: its prices hold for one base unit. */
export interface PricedProduct {
  prdt_no: number
  prdt_code: string
  prdt_name1: string
  prdt_name2: string | null
  prdt_unit: string
  /** The debtor's own price when one of the two flags is 1. */
  prdt_price: number
  /** What it costs whoever has no price of his own; 0 where single ones aren't for everybody. */
  prdt_list_price: number
  prdt_price_A: number | null
  prdt_price_B: number | null
  prdt_price_C: number | null
  prdt_price_D: number | null
  prdt_price_E: number | null
  prdt_price_F: number | null
  isDebtorCategoryPrice: number
  isCustomerPreplanPrice: number
  prdt_discountable: number | null
  prdt_taxable: number | null
  /** 0 once it is no longer sold. */
  prdt_active?: number
  /** Lowest price of one base unit; empty when any will do. */
  prdt_min_price: number | null
  TaxGroup: LineTax | null
  InventoryGroup: { TaxGroup: LineTax | null } | null
  /** The unit that documents take first; null for the base unit. */
  Repack: SellingUnit | null
  Repacks: SellingUnit[]
  /** Stock in all stores; null when the product never moved. */
  SummaryPrdtMovementByStore: { summst_prdt_stock: number } | null
  /** Place of the line that asked for the product. */
  current_index?: number | null
}

/** What a debtor's prices depend on. */
export interface PriceTerms {
  /** 1 is the list price, 2 to 7 are the prices A to F. */
  dbtr_price_category?: number | null
  settings: Pick<DocumentSettings, 'hasRepacking' | 'hasCategoryPrices'>
}

/**
 * A new line of a product at the debtor's price, in the unit asked for, else in the one that documents take first. One
 * in which it isn't sold gives its base unit.
 */
export function makeLine(
  product: PricedProduct,
  quantity: number,
  terms: PriceTerms,
  wanted = product.Repack?.repk_unit,
): SalesDocumentLine {
  const units = priceUnits(product, terms)
  const isBase = wanted === product.prdt_unit && wanted !== product.Repack?.repk_unit
  const chosen = isBase ? undefined : units.find(({ repk_unit }) => repk_unit === wanted)
  const unit_price = chosen?.repk_price ?? basePriceOf(product, terms).price
  const line: SalesDocumentLine = {
    prdt_no: product.prdt_no,
    parent_prdtno: 0,
    prdt_code: `${product.prdt_code} : ${product.prdt_name1}`,
    prdt_code_alone: product.prdt_code,
    prdt_name: product.prdt_name1,
    prdt_unit: chosen?.repk_unit ?? product.prdt_unit,
    unit_size: chosen?.repk_qty ?? 1,
    repk_no: chosen?.repk_no ?? 0,
    units,
    qty: quantity,
    unit_price,
    own_price: unit_price,
    dt_price_net: 0,
    dt_percent: 0,
    foc: false,
    promotion: false,
    lastBillPrice: false,
    price: 0,
    ...taxOf(product),
    prdt_discountable: product.prdt_discountable,
    prdt_taxable: product.prdt_taxable,
    store_balance: product.SummaryPrdtMovementByStore?.summst_prdt_stock ?? 0,
    stock_unit: product.prdt_unit,
  }
  return changeLine(line, {})
}

/** The line that says the second name of the product in the line below it. */
export const makeSecondNameLine = (
  line: SalesDocumentLine,
  product: PricedProduct,
  name: string,
): SalesDocumentLine => ({
  ...line,
  prdt_no: 0,
  parent_prdtno: product.prdt_no,
  prdt_code: `${product.prdt_code} : ${name}`,
  prdt_code_alone: '0',
  prdt_name: name,
  prdt_unit: '',
  units: [],
  qty: 0,
  unit_price: 0,
  price: 0,
  store_balance: 0,
  stock_unit: '',
})

/** The selling units of a product with their prices for a debtor; none while products are sold in base units only. */
function priceUnits(product: PricedProduct, terms: PriceTerms): SellingUnit[] {
  if (!terms.settings.hasRepacking) return []
  const { price, source } = basePriceOf(product, terms)
  if (source === 'list') return product.Repacks
  const isForAll = source === 'debtor' || terms.settings.hasCategoryPrices
  return product.Repacks.map((unit) => {
    const isBase = unit.repk_unit === product.prdt_unit
    const timesPieces = (each: number) => toPlaces(exact(each).times(exact(unit.repk_qty)), 6)
    const ofPieces = timesPieces(price)
    // A larger unit may be cheaper still by its own price. Where that is just the list price of its pieces, whoever pays
    // more for each pays more for it too. One that nobody has priced gives nothing away.
    const least = Math.min(ofPieces, timesPieces(product.prdt_list_price || price))
    const isCheaper = unit.repk_qty >= 1 && unit.repk_price > 0 && unit.repk_price < least
    return isBase || (isForAll && !isCheaper) ? { ...unit, repk_price: ofPieces } : unit
  })
}

/** The tax of a product, else that of its group. */
export function taxOf(product: PricedProduct): Pick<SalesDocumentLine, 'vat_no' | 'vat_type' | 'vat_rate'> {
  const tax = product.TaxGroup ?? product.InventoryGroup?.TaxGroup
  return { vat_no: tax?.vat_no ?? null, vat_type: tax?.vat_type ?? null, vat_rate: tax ? rateOf(tax) : 0 }
}

/**
 * Price of one base unit. A price agreed with the debtor stands above his category; a category without a price of its
 * own pays the list price.
 */
export function basePriceOf(
  product: PricedProduct,
  { dbtr_price_category: category }: Pick<PriceTerms, 'dbtr_price_category'>,
): { price: number; source: 'debtor' | 'category' | 'list' } {
  const {
    prdt_price_A: a,
    prdt_price_B: b,
    prdt_price_C: c,
    prdt_price_D: d,
    prdt_price_E: e,
    prdt_price_F: f,
  } = product
  if (product.isCustomerPreplanPrice === 1) return { price: product.prdt_price, source: 'debtor' }
  const own = product.isDebtorCategoryPrice === 1 ? product.prdt_price : [a, b, c, d, e, f][(category ?? 0) - 2]
  return own ? { price: own, source: 'category' } : { price: product.prdt_price, source: 'list' }
}
