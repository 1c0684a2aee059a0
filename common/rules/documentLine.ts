import { exact, toCents, toPlaces, zero } from './decimal.ts'
import type { SellingUnit } from './sellingUnits.ts'

/**
 * A line of a sales document while somebody works on it. Every change makes a new record with its amounts worked out.
 */
export interface SalesDocumentLine {
  /** 0 on a line that only says the second name of the product above it. */
  prdt_no: number
  parent_prdtno: number
  /** Code and name, as the line is shown. */
  prdt_code: string
  prdt_code_alone: string
  prdt_name: string
  /** Unit in which the line is sold; `unit_size` tells how many base units it holds. */
  prdt_unit: string
  unit_size: number
  /** Number of that unit, 0 for the product's base unit. */
  repk_no: number
  /** All selling units with their prices for the document's debtor. */
  units: readonly SellingUnit[]
  qty: number
  unit_price: number
  /** The unit price without any promotion. */
  own_price: number
  /** Somebody has typed that price, so it holds whoever the debtor is. */
  isPriceTyped?: boolean
  /** The line's discount, 0 or below. */
  dt_price_net: number
  dt_percent: number
  /** Free of charge. */
  foc: boolean
  /** The unit price is that of a promotion. */
  promotion: boolean
  /** The unit price is what the debtor paid last. */
  lastBillPrice: boolean
  /** Amount after the discount. */
  price: number
  vat_no: number | null
  vat_type: string | null
  vat_rate: number
  prdt_discountable: number | null
  prdt_taxable: number | null
  store_balance: number
  /** The product's base unit, in which its stock is counted. */
  stock_unit: string
  /** The cart that a new order has taken it from: that goes along with its changes until the order is stored. */
  cart?: object
  /** Its place among the products that were entered one after the other since the document was opened. */
  entered?: number
  /** The day whose prices it was made with; nothing on a stored line, which keeps its price. */
  pricedFor?: string
  dt_userdefine1?: string | null
  /** Of a stored line: its place, its sort key, its mark and what of it is delivered. */
  transeqno?: number
  dt_sorting?: string | null
  dt_match_id?: string | null
  delivered?: 'none' | 'partly' | 'fully'
  /** So many base units. */
  delivered_qty?: number
  /** The same of all lines that are like it but for their remarks, where nobody knows which of them are delivered. */
  alike?: { ordered_qty: number; delivered_qty: number }
}

/** What of a stored line is delivered, in its own unit. Where a piece of a carton is missing, that can only be counted. */
export const tellDelivered = ({ delivered_qty = 0, unit_size, stock_unit }: Delivered): string => {
  const inUnits = toPlaces(exact(delivered_qty).div(unit_size), 4)
  const isExact = exact(inUnits).times(unit_size).eq(delivered_qty)
  return isExact ? String(inUnits) : `${delivered_qty} ${stock_unit}`
}

type Delivered = Pick<SalesDocumentLine, 'delivered_qty' | 'unit_size' | 'stock_unit'>

/** Another quantity, price or free of charge: the discount no longer holds. Another price ends a promotion, too. */
export function changeLine(
  line: SalesDocumentLine,
  change: Partial<Pick<SalesDocumentLine, 'qty' | 'unit_price' | 'foc'>>,
): SalesDocumentLine {
  const { unit_price } = change
  const priced = unit_price === undefined ? {} : { own_price: unit_price, promotion: false }
  const changed = { ...line, ...change, ...priced, dt_price_net: 0, dt_percent: 0 }
  return { ...changed, price: toPlaces(grossOf(changed), 2) }
}

/** Sells the line in another unit, at that unit's price. What is taken back stays so, whatever promotion there is. */
export function chooseUnit(line: SalesDocumentLine, unit: SellingUnit): SalesDocumentLine {
  const isReturn = line.unit_price < 0 && unit.repk_price > 0
  return changeLine(
    {
      ...line,
      prdt_unit: unit.repk_unit,
      unit_size: unit.repk_qty,
      repk_no: unit.repk_no ?? 0,
      isPriceTyped: isReturn,
    },
    { unit_price: isReturn ? -unit.repk_price : unit.repk_price },
  )
}

/** How many base units the line sells. */
export const piecesOf = ({ qty, unit_size }: Pick<SalesDocumentLine, 'qty' | 'unit_size'>): number =>
  toPlaces(exact(qty).times(unit_size), 6)

/**
 * Takes the price that a base unit has in a promotion, in whole cents unless the line's own price has fractions of
 * them, or the piece or its unit is so small that they count, as with 12,000 copies at 0.0145. A lower one of its own
 * stays, and comes back once no promotion fits.
 */
export function takePromotion(line: SalesDocumentLine, price?: number): SalesDocumentLine {
  const { own_price, unit_size } = line
  const places = Math.min(price ?? 1, unit_size) >= 1 && toCents(exact(own_price)).eq(own_price) ? 2 : 6
  const offered = price === undefined ? undefined : toPlaces(exact(price).times(unit_size), places)
  const promotion = offered !== undefined && offered <= own_price
  const unit_price = promotion ? offered : own_price
  const priced = unit_price === line.unit_price ? line : changeLine(line, { unit_price })
  return { ...priced, own_price, promotion }
}

/** Takes the prices that the debtor paid last, by unit. A unit that he never bought keeps its own. */
export function takeLastPrices(
  line: SalesDocumentLine,
  prices: Readonly<Record<string, number | undefined>>,
): SalesDocumentLine {
  const units = line.units.map((unit) => ({ ...unit, repk_price: prices[unit.repk_unit] ?? unit.repk_price }))
  const unit_price = prices[line.prdt_unit]
  return unit_price ? { ...changeLine(line, { unit_price }), units, lastBillPrice: true } : { ...line, units }
}

export type LineDiscount = { percent: number } | { amount: number }

/** Why a line can't have this discount, as the notice says it. */
export function refuseDiscount(line: SalesDocumentLine, discount: LineDiscount): string | undefined {
  const gross = beforeDiscount(line)
  if ('percent' in discount) {
    if (gross.eq(0)) return 'Product price should not be empty'
    if (discount.percent < 0 || discount.percent > 100) return 'Disc (%) should between 0 ~ 100'
    // What is taken back, such as empties, has none either way.
    return gross.lt(0) ? 'Discount amount larger than the price' : undefined
  }
  if (discount.amount < 0) return 'Discount Amount should larger than 0'
  if (gross.eq(0)) return 'Product price should not be empty'
  return gross.lt(discount.amount) ? 'Discount amount larger than the price' : undefined
}

type Amounts = Pick<SalesDocumentLine, 'foc' | 'qty' | 'unit_price' | 'price' | 'dt_price_net' | 'dt_percent'>

/**
 * What a line is worth whose amount wasn't sent: quantity times price, less the discount that was sent as an amount or,
 * without one, as a percentage.
 */
export function valueLine({ dt_price_net, dt_percent, ...sold }: Omit<Amounts, 'price'>): Amounts {
  const line = { ...sold, price: toPlaces(grossOf(sold), 2), dt_price_net: 0, dt_percent: 0 }
  if (!dt_price_net) return dt_percent ? discountLine(line, { percent: dt_percent }) : line
  const discounted = discountLine(line, { amount: -dt_price_net })
  return { ...discounted, dt_percent: dt_percent || discounted.dt_percent }
}

/** Gives the line a discount in place of the one it has. A free line keeps none. */
export function discountLine<Line extends Amounts>(line: Line, discount: LineDiscount): Line {
  if (line.foc) return line
  const gross = beforeDiscount(line)
  const amount = 'percent' in discount ? gross.times(discount.percent).div(100) : exact(discount.amount)
  const left = toCents(gross.minus(amount))
  // Half a cent may come to nothing.
  const given = gross.minus(left)
  const percent = 'percent' in discount ? discount.percent : gross.eq(0) ? 0 : toPlaces(given.times(100).div(gross), 2)
  return { ...line, price: toPlaces(left, 2), dt_price_net: toPlaces(left.minus(gross), 2), dt_percent: percent }
}

const grossOf = (line: Pick<SalesDocumentLine, 'foc' | 'qty' | 'unit_price'>) =>
  line.foc ? zero : toCents(exact(line.unit_price).times(exact(line.qty)))

const beforeDiscount = (line: Amounts) => exact(line.price).minus(exact(line.dt_price_net))
