import { ask } from '../../core/ask.ts'
import type { Call } from '../../core/call.ts'
import { someOf } from '../../core/someOf.ts'
import { OpenOrders } from './OpenOrders.ts'
import type { Sale } from './prepareSale.ts'

/**
 * Asks whether a new invoice brings what was ordered for a later day. Many date an order by the day on which it is due,
 * and invoice it the evening before, or its customer comes early: it would stay open, and its goods be brought again. But
 * he may as well take more of them today.
 */
export async function isEarly(call: Call, sale: Sale): Promise<boolean> {
  if (!call.answers) return false
  const takingsOf = async (invoice: Sale) => {
    const orders = await OpenOrders.of(call.db, [invoice])
    orders.deliver(invoice)
    return orders.takingsOf(invoice)
  }
  if ((await takingsOf(sale)).every(({ order }) => order)) return false
  const later = (await takingsOf({ ...sale, isEarly: true })).flatMap(({ order, goods, quantity }) => {
    const day = order?.header.hd_trandate ?? ''
    if (day <= sale.header.hd_trandate) return []
    const { dt_desc } = sale.lines.find(({ dt_prdcode }) => dt_prdcode === Math.abs(goods))!
    return `${quantity} × ${dt_desc} (${day.split('-').reverse().join('/')})`
  })
  return later.length > 0 && ask(call, 'isEarly', isOrdered, { goods: someOf(later).join(', ') })
}

const isOrdered = 'Ordered for a later day: {{goods}}. Does this invoice deliver it already?'
