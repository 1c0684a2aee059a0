import type Big from 'big.js'
import { exact, zero } from '../../../common/rules/decimal.ts'
import { demandYes } from '../../core/ask.ts'
import type { Call } from '../../core/call.ts'
import { someOf } from '../../core/someOf.ts'
import { type Goods, goodsOf, type Price } from './goods.ts'
import { OpenOrders } from './OpenOrders.ts'
import type { Sale } from './prepareSale.ts'
import type { SentRow } from './sentDocument.ts'

/** More would cover the screen. */
const mostNamed = 10

/**
 * Asks before a new invoice charges something else for a piece than the orders that it delivers. It begins with the
 * prices of its day and without their discounts, and what is made to measure has no price at all.
 */
export async function demandOrderedPrices(call: Call, sale: Sale, rows: readonly SentRow[]): Promise<void> {
  if (!call.answers) return
  const { header, lines } = sale
  const turned = lines.map((line) => turn(goodsOf('AR', line), line.dt_qty, line.dt_price))
  const orders = await OpenOrders.of(call.db, [sale, { header, lines: turned }])
  orders.deliver(sale)
  const asOrdered = orders.takingsOf(sale)
  // What is marked as free is meant to be.
  const isGift = (goods: Goods) => rows.some(({ dt_prdcode, foc }) => foc === 1 && dt_prdcode === -goods)
  const others = asOrdered.filter(({ order, goods }) => !order && !isGift(goods))
  const otherwise = { header, lines: others.map(({ goods, quantity, price }) => turn(goods, quantity, price)) }
  orders.deliver(otherwise)

  const takings = [
    ...asOrdered.map((taking) => ({ ...taking, sold: taking.goods })),
    ...orders.takingsOf(otherwise).map((taking) => ({ ...taking, sold: -taking.goods })),
  ]
  const named = takings.flatMap(({ order, goods, sold, price, quantity }) => {
    const ordered = order?.lines.filter((line) => goodsOf('AR', line) === goods && line.dt_qty > 0) ?? []
    const own = lines.filter((line) => goodsOf('AR', line) === sold && line.dt_price === price)
    const charged = pricePaid(header, own)
    // Both amounts are rounded to the cent.
    const isKept = ordered.some((line) =>
      pricePaid(order!.header, [line]).minus(charged).times(quantity).abs().lte(0.01),
    )
    if (!ordered.length || isKept) return []
    const [off, given] = [discountOf(order!.header, ordered[0]!), discountOf(header, own[0]!)]
    const gross = pricePaid({}, ordered)
    return `${own[0]!.dt_desc} ${showPrice(gross)}${off === given || gross.eq(0) ? '' : ` - ${off}%`}`
  })
  const prices = someOf([...new Set(named)], mostNamed).join(', ')
  if (prices) demandYes(call, 'isPriceMeant', orderedOtherwise, { prices })
}

const orderedOtherwise = 'Ordered at other prices: {{prices}}. Save with the prices of this invoice?'

/** The same pieces free where they were charged for, and the other way round. */
const turn = (goods: Goods, dt_qty: number, dt_price: Price) => ({
  dt_prdcode: Math.abs(goods),
  dt_qty,
  dt_price,
  dt_amount: goods > 0 ? 0 : undefined,
})

interface Priced {
  dt_amount: number
  dt_qty: number
  dt_discountable?: number | null
}

/** Percent that a line has off with its whole document. */
const discountOf = ({ hd_percent }: { hd_percent?: number | null }, { dt_discountable }: Priced): number =>
  dt_discountable === 0 ? 0 : Number(hd_percent ?? 0)

/** What a piece costs after all discounts. */
function pricePaid(header: { hd_percent?: number | null }, lines: readonly Priced[]): Big {
  const keptOf = (line: Priced) => exact(100).minus(discountOf(header, line)).div(100)
  const amount = lines.reduce((sum, line) => sum.plus(exact(line.dt_amount).times(keptOf(line))), zero)
  return amount.div(lines.reduce((sum, { dt_qty }) => sum.plus(dt_qty), zero))
}

const showPrice = (price: Big) => (price.eq(price.round(2)) ? price.toFixed(2) : exact(price.toFixed(4)).toFixed())
