import { showDay } from '../../../common/rules/businessDays.ts'
import { ask } from '../../core/ask.ts'
import type { Call } from '../../core/call.ts'
import { someOf } from '../../core/someOf.ts'
import type { OpenOrder, Taking } from './delivery.ts'
import { type Goods, goodsOf, subtract } from './goods.ts'
import type { Sale } from './prepareSale.ts'
import { readOrdersLeft } from './readOrdersLeft.ts'

/** More would cover the screen. */
const mostOrders = 3

/**
 * Asks whether a new invoice brings what was ordered for a later day or another job, and answers the goods of which it
 * does, with blanks between. Many date an order by the day on which it is due, and invoice it the evening before, or its
 * customer comes early: it would stay open, and its goods be brought again. But he may as well take more of them today:
 * what is due, and a little over, is no other order's.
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
  const others = all.filter((taking) => taking.order && !own.some(({ order }) => order && isSame(order, taking.order!)))
  const isBrought = (taking: Taking) => taking.quantity > dueOf(taking.goods) || isMostOf(taking)
  const early = new Set(others.filter(isBrought).map(({ goods }) => goods))
  if (!early.size) return null
  const asked = others.filter(({ goods }) => early.has(goods))
  const named = [...new Set(asked.map(({ order }) => order!))].toSorted(byDay).map((order) => {
    const goods = asked.filter((taking) => taking.order === order).map((taking) => nameTaking(sale, taking))
    const { hd_trandate, hd_yourno } = order.header
    return `${someOf(goods).join(', ')} (${[showDay(hd_trandate), hd_yourno].filter(Boolean).join(', ')})`
  })
  return ask(call, 'isEarly', isOrdered, { goods: someOf(named, mostOrders).join(', ') }) ? [...early].join(' ') : null
}

const isSame = ({ header: one }: OpenOrder, { header: other }: OpenOrder) =>
  one.hd_transno === other.hd_transno && one.hd_type2 === other.hd_type2

const byDay = ({ header: one }: OpenOrder, { header: other }: OpenOrder) =>
  one.hd_trandate < other.hd_trandate ? -1 : Number(one.hd_trandate > other.hd_trandate)

const nameTaking = ({ lines }: Sale, { goods, quantity }: Taking) =>
  `${quantity} × ${lines.find(({ dt_prdcode }) => dt_prdcode === Math.abs(goods))!.dt_desc}`

/** Whether nearly all of the goods was taken out of the order: at least four fifths of what it had left. */
function isMostOf({ order, goods, quantity }: Taking): boolean {
  const lines = order!.lines.filter((line) => goodsOf('AR', line) === goods)
  return quantity >= 4 * lines.reduce((left, { dt_backorder }) => subtract(left, -dt_backorder), 0)
}

const isOrdered = 'Ordered for another day or reference: {{goods}}. Does this invoice deliver it already?'
