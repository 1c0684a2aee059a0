import type { Noticed } from '../../../../common/actions/replies.ts'
import { someOf } from '../../../core/someOf.ts'
import type { Composed } from '../composeDocument.ts'
import type { findUnsure } from './findUnsure.ts'
import type { OpenOrders } from './OpenOrders.ts'

/** Tells whoever saves an invoice what is unsure of its orders. He knows the orders by what their customers call them. */
export function tellUnsure(invoice: string, { guessed, missed }: ReturnType<typeof findUnsure>): Noticed {
  const named = [...guessed, ...missed].map(({ header: { hd_refno, hd_yourno, hd_name1, hd_remark }, lines }) => {
    const written = [hd_remark, ...lines.map(({ dt_userdefine1 }) => dt_userdefine1)]
    const remarks = new Set(written.flatMap((remark) => (remark ? begin(remark) : [])))
    const mark = [hd_yourno, hd_name1, ...someOf([...remarks], 3)].filter(Boolean).join(', ')
    return mark ? `${hd_refno} (${mark})` : hd_refno
  })
  const text = missed.length ? isMissed : isDelivered
  return named.length ? { notice: [{ text, values: { invoice, orders: named.join(', ') } }] } : {}
}

/** A colour fits, and how a gate is to be made can be told by its first words. */
const begin = (remark: string) => (remark.length > 40 ? `${remark.slice(0, 40)}…` : remark)

/** Tells who takes an invoice back which later ones now deliver its orders: the goods may as well be still to come. */
export function tellSuccessors(orders: OpenOrders, successors: readonly Composed[]): Noticed {
  // What they had taken before has a number.
  const taken = successors.map((bill) => orders.takingsOf(bill).flatMap(({ order, no }) => (order && !no ? order : [])))
  const invoices = successors.flatMap(({ header }, at) => (taken[at]!.length ? header.hd_refno : []))
  return tellUnsure(someOf(invoices).join(', '), { guessed: [...new Set(taken.flat())], missed: [] })
}

const isDelivered =
  '{{invoice}} delivers {{orders}}. If another order is meant, write its number into "Your Ref." of the invoice. If none is, order again what is still to come.'
const isMissed =
  'The order that {{invoice}} names has nothing left for it. Open at other prices: {{orders}}. If that is meant, write its number into "Your Ref." of the invoice, and correct the prices.'
