import type Big from 'big.js'
import { exact, zero } from '../../../common/rules/decimal.ts'
import { demandYes } from '../../core/ask.ts'
import type { Call } from '../../core/call.ts'
import { someOf } from '../../core/someOf.ts'
import { goodsOf } from './goods.ts'
import { OpenOrders } from './OpenOrders.ts'
import type { Sale } from './prepareSale.ts'

/** More would cover the screen. */
const mostNamed = 10

/**
 * Asks before a new invoice charges something else for a piece than the orders that it delivers: whoever invoices a month
 * in the next one gets the new prices offered, and his customer would pay them.
 */
export async function demandOrderedPrices(call: Call, sale: Sale): Promise<void> {
  if (!call.answers) return
  const orders = await OpenOrders.of(call.db, [sale])
  orders.deliver(sale)
  const named = orders.takingsOf(sale).flatMap(({ order, goods, price, quantity }) => {
    const ordered = order?.lines.filter((line) => goodsOf('AR', line) === goods && line.dt_qty > 0) ?? []
    const sold = sale.lines.filter((line) => goodsOf('AR', line) === goods && line.dt_price === price)
    const charged = pricePaid(sold)
    // Both amounts are rounded to the cent.
    const isKept = ordered.some((line) => pricePaid([line]).minus(charged).times(quantity).abs().lte(0.01))
    return !ordered.length || isKept ? [] : `${sold[0]!.dt_desc} ${showPrice(pricePaid(ordered))}`
  })
  const prices = someOf([...new Set(named)], mostNamed).join(', ')
  if (prices) demandYes(call, 'isPriceMeant', orderedOtherwise, { prices })
}

const orderedOtherwise = 'Ordered at other prices: {{prices}}. Save with the prices of this invoice?'

/** What a piece costs after its line's discount. */
function pricePaid(lines: readonly { dt_amount: number; dt_qty: number }[]): Big {
  const sum = (field: 'dt_amount' | 'dt_qty') => lines.reduce((all, line) => all.plus(line[field]), zero)
  return sum('dt_amount').div(sum('dt_qty'))
}

const showPrice = (price: Big) => (price.eq(price.round(2)) ? price.toFixed(2) : exact(price.toFixed(4)).toFixed())
