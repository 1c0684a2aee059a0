import { showDay } from '../../../common/rules/businessDays.ts'
import { ask } from '../../core/ask.ts'
import type { Call } from '../../core/call.ts'
import { someOf } from '../../core/someOf.ts'
import type { Taking } from './delivery.ts'
import { type Goods, goodsOf, subtract } from './goods.ts'
import type { Sale } from './prepareSale.ts'
import { readOrdersLeft } from './readOrdersLeft.ts'

/** More would cover the screen. */
const mostDays = 3

/**
 * Asks whether a new invoice brings what was ordered for a later day, and answers the goods of which it does, with blanks
 * between. Many date an order by the day on which it is due, and invoice it the evening before, or its customer comes
 * early: it would stay open, and its goods be brought again. But he may as well take more of them today: what is due, and
 * a little over, is no other day's.
 */
export async function findEarly(call: Call, sale: Sale): Promise<string | null> {
  if (!call.answers) return null
  const takingsOf = async (invoice: Sale) => {
    const { orders } = await readOrdersLeft(call.db, invoice.header.hd_customer, [invoice])
    orders.deliver(invoice)
    return orders.takingsOf(invoice)
  }
  const own = await takingsOf(sale)
  const over = new Set(own.flatMap(({ order, goods }) => (order ? [] : goods)))
  if (!over.size) return null
  const dueOf = (of: Goods) =>
    own.reduce((due, { order, goods, quantity }) => (order && goods === of ? subtract(due, -quantity) : due), 0)
  const all = await takingsOf({ ...sale, header: { ...sale.header, hd_early: [...over].join(' ') } })
  const later = all.filter((taking) => taking.order && dayOf(taking) > sale.header.hd_trandate)
  const isBrought = (taking: Taking) => taking.quantity > dueOf(taking.goods) || isMostOf(taking)
  const early = new Set(later.filter(isBrought).map(({ goods }) => goods))
  if (!early.size) return null
  const asked = later.filter(({ goods }) => early.has(goods))
  const named = [...new Set(asked.map(dayOf))].sort().map((day) => {
    const goods = asked.filter((taking) => dayOf(taking) === day).map((taking) => nameTaking(sale, taking))
    return `${someOf(goods).join(', ')} (${showDay(day)})`
  })
  return ask(call, 'isEarly', isOrdered, { goods: someOf(named, mostDays).join(', ') }) ? [...early].join(' ') : null
}

const dayOf = ({ order }: Taking) => order!.header.hd_trandate

const nameTaking = ({ lines }: Sale, { goods, quantity }: Taking) =>
  `${quantity} × ${lines.find(({ dt_prdcode }) => dt_prdcode === Math.abs(goods))!.dt_desc}`

/** Whether nearly all of the goods was taken out of the order: at least four fifths of what it had left. */
function isMostOf({ order, goods, quantity }: Taking): boolean {
  const lines = order!.lines.filter((line) => goodsOf('AR', line) === goods)
  return quantity >= 4 * lines.reduce((left, { dt_backorder }) => subtract(left, -dt_backorder), 0)
}

const isOrdered = 'Ordered for a later day: {{goods}}. Does this invoice deliver it already?'
