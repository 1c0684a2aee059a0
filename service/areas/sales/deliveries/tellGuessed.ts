import type { Noticed } from '../../../../common/actions/replies.ts'
import type { OpenOrder } from './delivery.ts'

/**
 * Tells who saves an invoice which orders it delivers where another one may be meant. He knows them by what their
 * customers call them.
 */
export function tellGuessed(invoice: string, orders: readonly Pick<OpenOrder, 'header'>[]): Noticed {
  const named = orders.map(({ header: { hd_refno, hd_yourno, hd_name1 } }) => {
    const mark = [hd_yourno, hd_name1].filter(Boolean).join(', ')
    return mark ? `${hd_refno} (${mark})` : hd_refno
  })
  return named.length ? { notice: [{ text: isDelivered, values: { invoice, orders: named.join(', ') } }] } : {}
}

const isDelivered =
  '{{invoice}} delivers {{orders}}. If another order is meant, write its number into "Your Ref." of the invoice. If none is, order again what is still to come.'
