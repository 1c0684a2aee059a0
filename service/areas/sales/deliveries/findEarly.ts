import { addDays, showDay, todayIn } from '../../../../common/rules/businessDays.ts'
import { sumQuantities } from '../../../../common/rules/sumQuantities.ts'
import { ask } from '../../../core/ask.ts'
import type { Call } from '../../../core/call.ts'
import { someOf } from '../../../../common/rules/someOf.ts'
import type { Db } from '../../../database/database.ts'
import { sql } from '../../../database/sql.ts'
import type { Taking } from './delivery.ts'
import { salesBill } from '../documentKinds.ts'
import { type Goods, goodsOf, subtract, sumGoods } from './goods.ts'
import type { OpenOrders } from './OpenOrders.ts'
import type { Sale } from '../prepareSale.ts'
import { nearly } from './reviewDelivery.ts'
import { hasReference, isForOther, isNamed, mayHaveName } from './signs.ts'

/** More would cover the screen. */
const mostDays = 3

/** So much of an order whose day has come is more than was packed a little over. */
const noLittle = 0.2

/** Days in which somebody who buys without ordering has done so before. */
const remembered = 7

/**
 * Asks whether an invoice brings what was ordered for a later day, and answers the goods of which it does, with blanks
 * between. Many date an order by the day on which it is due, and invoice it the evening before, or its customer comes
 * early, or wants one invoice for the month, to which the rest is added: it would stay open, and its goods be brought
 * again. But he may as well take more of them today: what is due, and a little over, is no other day's, nor is what he
 * buys each day. What the invoice has `stored` already is settled, and so is what it names. A wedding is paid before
 * its day: whoever was asked whether it is delivered would say no, and never hear of the price that was agreed.
 */
export async function findEarly(
  call: Call,
  { header, lines }: Sale,
  orders: OpenOrders,
  stored: Sale['lines'] = [],
): Promise<string | null> {
  const sale = { header, lines: takeOff(lines, stored) }
  const settled = sumGoods('AR', stored)
  const takingsOf = (invoice: Added) => {
    orders.deliver(invoice)
    const takings = orders.takingsOf(invoice)
    orders.putBack(invoice)
    return takings
  }
  const own = takingsOf(sale)
  const over = new Set(own.flatMap(({ order, goods }) => (order ? [] : goods)))
  // Where many share a record, he may get what another one is waiting for, as his own order is for tomorrow.
  const signs = orders.signsOf(sale)
  const ofOthers = own.flatMap(({ order, goods }) => (order && isForOther(order, signs) ? goods : []))
  const wanted = new Set([...over, ...ofOthers])
  if (!wanted.size) return null
  const dueOf = (of: Goods) =>
    own.reduce(
      (due, { order, goods, quantity }) => (order && goods === of ? subtract(due, -quantity) : due),
      settled.get(of) ?? 0,
    )
  const all = takingsOf({ ...sale, header: { ...header, hd_early: [...wanted].join(' ') } })
  const later = all.filter(
    (taking) => taking.order && dayOf(taking) > header.hd_trandate && !isNamed(taking.order, header),
  )
  const today = todayIn(call.session.company.timeZone)
  // Nearly all of an order for a day to come is no chance. A school wants one invoice for each class: to its thirty books
  // three are added of the five ordered since.
  const leastOf = (taking: Taking) => (dayOf(taking) > today ? nearly : noLittle)
  const isBrought = (taking: Taking) => taking.quantity > dueOf(taking.goods) || shareOf(taking) >= leastOf(taking)
  const brought = later.filter(isBrought).map(({ goods }) => goods)
  const usual = brought.length ? await findUnordered(call.db, sale) : new Set()
  // Where many share a record, it is others who buy without ordering.
  const references = orders.referencesOf(sale)
  const isOwn = ({ order }: Taking) => hasReference(order!, references) || mayHaveName(order!, header)
  const ofBuyer = new Set(later.filter(isOwn).map(({ goods }) => goods))
  const isUnusual = (goods: Goods) => over.has(goods) && !usual.has(Math.abs(goods))
  const early = new Set(brought.filter((goods) => ofBuyer.has(goods) || isUnusual(goods)))
  if (!early.size) return null
  const asked = later.filter(({ goods }) => early.has(goods))
  const named = [...new Set(asked.map(dayOf))].sort().map((day) => {
    const goods = asked.filter((taking) => dayOf(taking) === day).map((taking) => nameTaking(sale, taking))
    return `${someOf(goods).join(', ')} (${showDay(day)})`
  })
  return ask(call, 'isEarly', isOrdered, { goods: someOf(named, mostDays).join(', ') }) ? [...early].join(' ') : null
}

type Added = Pick<Sale, 'header' | 'lines'>

/** What lines sell beyond others. */
function takeOff(lines: Sale['lines'], others: Sale['lines']): Sale['lines'] {
  const left = sumGoods('AR', others)
  return lines.flatMap((line) => {
    const goods = goodsOf('AR', line)
    const part = Math.min(left.get(goods) ?? 0, line.dt_qty)
    left.set(goods, subtract(left.get(goods), part))
    return part < line.dt_qty ? { ...line, dt_qty: subtract(line.dt_qty, part) } : []
  })
}

const dayOf = ({ order }: Taking) => order!.header.hd_trandate

const nameTaking = ({ lines }: Added, { goods, quantity }: Taking) =>
  `${quantity} × ${lines.find(({ dt_prdcode }) => dt_prdcode === Math.abs(goods))!.dt_desc}`

/** Which part was taken of the goods that its order had left. */
function shareOf({ order, goods, quantity }: Taking): number {
  const lines = order!.lines.filter((line) => goodsOf('AR', line) === goods)
  return quantity / lines.reduce((left, { dt_backorder }) => subtract(left, -dt_backorder), 0)
}

/** The products of which the customer has bought about as much without an order in these days. */
async function findUnordered(db: Db, { header, lines }: Added): Promise<ReadonlySet<number>> {
  const { hd_customer, hd_trandate } = header
  const sold = [...sumQuantities(lines)]
  const found = await db.rows<{ product: number }>(sql`
    select distinct product from bill_header
      join order_deliveries on (dlv_bill_no, dlv_bill_type, dlv_type1) = (hd_transno, hd_type2, hd_type1)
      join unnest(${sold.map(([product]) => product)}::integer[], ${sold.map(([, quantity]) => quantity)}::numeric[])
        as sold (product, quantity) on product = dlv_product_no
    where hd_customer = ${hd_customer} and hd_trandate between ${addDays(hd_trandate, -remembered)} and ${addDays(hd_trandate, -1)}
      and hd_doc = ${salesBill.doc} and hd_active = 1 and dlv_order_no = 0 and dlv_qty >= quantity / 2`)
  return new Set(found.map(({ product }) => product))
}

const isOrdered =
  'Ordered for a later day: {{goods}}. Is this already the invoice for it? It then leaves the open orders.'
