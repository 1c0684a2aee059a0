import type Big from 'big.js'
import { exact, toCents, toPlaces } from '../../../../common/rules/decimal.ts'
import { restatePrice } from '../../../../common/rules/restatePrice.ts'
import { readChosenUnit } from '../../../../common/rules/sellingUnits.ts'
import { showPrice } from '../../../../common/rules/showPrice.ts'
import { demandYes } from '../../../core/ask.ts'
import type { Call } from '../../../core/call.ts'
import { someOf } from '../../../../common/rules/someOf.ts'
import { findDayPriced } from './findDayPriced.ts'
import { goodsOf, subtract, sumGoods } from './goods.ts'
import { isPackedOver } from './isPackedOver.ts'
import type { OpenOrders } from './OpenOrders.ts'
import type { Sale } from '../prepareSale.ts'
import type { SentRow } from '../sentDocument.ts'

/** More would cover the screen. */
const mostNamed = 10

/**
 * Asks before an invoice charges something else for a piece than the orders that it delivers. It begins with the prices
 * of its day and without their discount on the whole, and what is made to measure has no price at all. Whoever pays the
 * prices of the day is asked about them once, not each time that the price list has moved. What it has `stored` for the
 * same orders already is only corrected.
 */
export async function demandOrderedPrices(
  call: Call,
  { header, lines: all }: Sale,
  rows: readonly SentRow[],
  orders: OpenOrders,
  stored: Sale['lines'] = [],
): Promise<void> {
  const added = findAdded(
    all.map((line, at) => ({ ...line, isGift: rows[at]!.foc === 1 })),
    stored,
  )
  if (!added.length) return
  const sale = { header, lines: added }
  const unpriced = added.flatMap((line) =>
    line.dt_amount === 0 && !line.isGift ? { ...line, dt_amount: undefined } : [],
  )
  orders.deliver(sale)
  // Unless it was ordered like that, what costs nothing without being marked as free may only lack its price, and what is
  // charged for may lack that mark.
  const asOrdered = orders.takingsOf(sale)
  const isLeft = ({ dt_prdcode }: (typeof unpriced)[number]) =>
    asOrdered.some(({ order, goods }) => !order && goods === -dt_prdcode!)
  const charged = asOrdered.flatMap(({ order, goods, price, quantity }) =>
    order || goods < 0 ? [] : { dt_prdcode: goods, dt_price: price, dt_qty: quantity, dt_amount: 0 },
  )
  const others = [...unpriced.filter(isLeft), ...charged]
  // Where it brings what was ordered for a later day, the gifts of that day come with it.
  const early = header.hd_early && [...sumGoods('AR', others).keys()].join(' ')
  const lacking = { header: { ...header, hd_early: early }, lines: others }
  orders.deliver(lacking)

  const takings = [
    ...asOrdered.map((taking) => ({ ...taking, sold: taking.goods })),
    ...orders.takingsOf(lacking).map((taking) => ({ ...taking, sold: -taking.goods })),
  ]
  const left = new Map<Paid, number>()
  const differing = takings.flatMap(({ order, goods, sold, price, quantity }) => {
    const ordered = order?.lines.filter((line) => goodsOf('AR', line) === goods && line.dt_qty > 0) ?? []
    // What had no price at all was no gift.
    if (!ordered.length || (goods < 0 && !ordered[0]!.dt_rec_price)) return []
    const own = added.filter((line) => goodsOf('AR', line) === sold && line.dt_price === price)
    // A discount on the whole that was typed is meant; one that is missing may be forgotten.
    const isLowered = goods > 0 && ordered[0]!.dt_discountable !== 0
    const off = header.hd_percent || !isLowered ? 0 : Number(order!.header.hd_percent ?? 0)
    const kept = exact(100).minus(off).div(100)
    const share = exact(100)
      .minus((isLowered && header.hd_percent) || 0)
      .div(100)
    // Prices may hold their tax by now, or no longer: what was promised is what the customer pays in the end.
    const promised = ordered.map((line) =>
      exact(restatePrice(toPlaces(pricePaid(line), 10), taxOfLine(line), taxOfLine(own[0]!))),
    )
    const promises = ordered.map((line, at) => ({ line, price: promised[at]!.times(kept) }))
    // Of 200,000 pages at one price and the next ones at a lower, earlier invoices may have had the first.
    const isKept =
      takePromised(left, quantity, own, promises, share) === quantity && !orders.isTakenBeyond(order!, goods, price)
    const isOfList = !off && [...ordered, ...own].every(costsAsListed)
    if (isKept || isPackedOver(orders, sale, order!, goods)) return []
    // Whoever sells a case types what the case costs.
    const size = sizeOf(own[0]!)
    const name = size === 1 ? own[0]!.dt_desc : `${own[0]!.dt_desc} (${own[0]!.dt_unit})`
    const shared = { name, off, isOfList, goods, order: order!.header }
    return promised.map((one) => ({ ...shared, price: one.times(size), isDearer: one.lt(pricePaid(own[0]!)) }))
  })
  const ofList = differing.filter(({ isOfList }) => isOfList)
  const ofDay = await findDayPriced(call.db, header.hd_trandate, ofList)
  const asked = differing.filter((one) => !ofDay.includes(one))
  const prices = someOf(namePrices(asked), mostNamed).join(', ')
  if (prices) demandYes(call, 'isPriceMeant', orderedOtherwise, { prices })
}

/**
 * The lines that an invoice has beside its `stored` ones. A product's only line may get another price; a second one at
 * the price of today brings what came later.
 */
function findAdded<Line extends Priced & { dt_prdcode?: number | null }>(
  lines: readonly Line[],
  stored: Sale['lines'],
): Line[] {
  const more = new Map<unknown, number>()
  for (const { dt_prdcode } of lines) more.set(dt_prdcode, (more.get(dt_prdcode) ?? 0) + 1)
  for (const { dt_prdcode } of stored) more.set(dt_prdcode, (more.get(dt_prdcode) ?? 0) - 1)
  const keyOf = ({ dt_prdcode, dt_price }: Pick<Line, 'dt_prdcode' | 'dt_price'>) => `${dt_prdcode} ${dt_price}`
  const known = new Set(stored.map(keyOf))
  return lines.filter((line) => more.get(line.dt_prdcode)! > 0 && !known.has(keyOf(line)))
}

const orderedOtherwise = 'Ordered at other prices: {{prices}}. Save with the prices of this invoice, as billed in full?'

/** Each product once, at its price or, after weeks of other ones, from the lowest to the highest. */
function namePrices(lines: readonly { name: string | null; price: Big; off: number }[]): string[] {
  const named = lines.map(({ name, off }) => {
    const alike = lines.filter((line) => line.name === name && line.off === off).map((line) => line.price)
    const [lowest, ...others] = alike.sort((one, other) => one.cmp(other)).map((price) => showPrice(price.toFixed()))
    const highest = others.at(-1) ?? lowest
    return `${name} ${lowest}${highest === lowest ? '' : `–${highest}`}${off ? ` - ${off}%` : ''}`
  })
  return [...new Set(named)]
}

/** Whether nobody typed its price or a discount. */
const costsAsListed = ({ dt_price, dt_rec_price, dt_amount, dt_qty }: Priced) =>
  dt_price === dt_rec_price && toCents(exact(dt_price).times(dt_qty)).eq(dt_amount)

type Priced = { dt_price?: number | null; dt_rec_price?: number; dt_amount: number; dt_qty: number }

const taxOfLine = (line: Partial<Pick<Sale['lines'][number], 'dt_pvat_type' | 'dt_pvat_percent'>>) => ({
  vat_type: line.dt_pvat_type ?? null,
  vat_rate: line.dt_pvat_percent ?? null,
})

/**
 * Takes so many pieces out of what an order's lines and those that charge them have `left` at the same price, and answers
 * how many there are: of two sofas only the second may be at half the price, and that once. What was taken off an order's
 * line may be taken off the whole invoice, which leaves this `share` of its prices.
 */
function takePromised(
  left: Map<Paid, number>,
  quantity: number,
  lines: readonly Paid[],
  promises: readonly { line: Paid; price: Big }[],
  share: Big,
): number {
  const leftOf = (line: Paid) => left.get(line) ?? line.dt_qty
  let missing = quantity
  for (const own of lines) {
    const size = sizeOf(own)
    const told = (price: Big) => showPrice(price.times(size).toFixed())
    for (const { line, price } of promises) {
      const part = Math.min(leftOf(line), leftOf(own), missing)
      // Both amounts are rounded to the cent. Whoever types the price that he was told has it rounded, too.
      const isKept = [pricePaid(own), pricePaid(own).times(share)].some(
        (paid) => price.minus(paid).times(part).abs().lte(0.01) || told(price) === told(paid),
      )
      if (part <= 0 || !isKept) continue
      for (const one of [line, own]) left.set(one, subtract(leftOf(one), part))
      missing = subtract(missing, part)
    }
  }
  return subtract(quantity, missing)
}

type Paid = { dt_amount: number; dt_qty: number; dt_repk_text?: string | null }

/** Base units for which a line's price is typed. */
const sizeOf = ({ dt_repk_text }: Paid) => readChosenUnit(dt_repk_text)?.size ?? 1

/** What a piece costs after its line's discount. */
const pricePaid = ({ dt_amount, dt_qty }: Paid): Big => exact(dt_amount).div(dt_qty)
