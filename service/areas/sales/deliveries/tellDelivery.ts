import type { Noticed } from '../../../../common/actions/replies.ts'
import type { Delivering } from '../../../../common/actions/sales/inventTaxInvoice.ts'
import { someOf } from '../../../../common/rules/someOf.ts'
import type { Composed } from '../composeDocument.ts'
import type { Bill, OpenOrder, Taking } from './delivery.ts'
import { sumOf, sumPriced } from './goods.ts'
import type { OpenOrders } from './OpenOrders.ts'
import type { reviewDelivery } from './reviewDelivery.ts'

/** Tells whoever saves an invoice which orders it delivers, and what is unsure of them. */
export function tellDelivery(
  invoice: string,
  { delivered, beyond, guessed, missed }: ReturnType<typeof reviewDelivery>,
): Delivering {
  return {
    ...(delivered && { delivered: describeAll(delivered) }),
    ...(beyond.length && { beyond: someOf(beyond, 3) }),
    ...tellUnsure(invoice, missed.length ? isMissed : isDelivered, [...guessed, ...missed]),
  }
}

const tellUnsure = (invoice: string, text: string, orders: readonly OpenOrder[]): Noticed =>
  orders.length
    ? {
        notice: [
          { text, values: { invoice, orders: orders.map((order) => describe(order, remarksOf(order))).join(', ') } },
        ],
      }
    : {}

/** A month's invoice takes many orders: the newest tells whether it has reached into the next month. */
function describeAll(orders: readonly OpenOrder[]): string[] {
  const dayOf = ({ header }: OpenOrder) => header.hd_trandate
  const names = orders.toSorted((one, other) => dayOf(one).localeCompare(dayOf(other))).map((order) => describe(order))
  return names.length > 5 ? [...names.slice(0, 4), '…', names.at(-1)!] : names
}

interface Described {
  header: Pick<OpenOrder['header'], 'hd_refno' | 'hd_yourno' | 'hd_name1'>
}

/** An order's number with what its customer calls it, and its `remarks` where that isn't enough. */
export function describe(
  { header: { hd_refno, hd_yourno, hd_name1 } }: Described,
  remarks: readonly string[] = [],
): string {
  const mark = [...new Set([hd_yourno, hd_name1, ...remarks].filter(Boolean))].join(', ')
  return mark ? `${hd_refno} (${mark})` : hd_refno!
}

/** Where an order's goods go, and what it says of them. */
function remarksOf({ header, lines }: OpenOrder): string[] {
  const written = [header.street, header.hd_remark, ...lines.map(({ dt_userdefine1 }) => dt_userdefine1)]
  return someOf([...new Set(written.flatMap((remark) => (remark ? begin(remark) : [])))], 3)
}

/** A colour fits, and how a gate is to be made can be told by its first words. */
const begin = (remark: string) => (remark.length > 40 ? `${remark.slice(0, 40)}…` : remark)

/** Tells who takes an invoice back which later ones now deliver its orders: the goods may as well be still to come. */
export function tellSuccessors(orders: OpenOrders, successors: readonly Composed[]): Noticed {
  // What they had taken before has a number.
  const taken = successors.map((bill) => orders.takingsOf(bill).flatMap(({ order, no }) => (order && !no ? order : [])))
  const invoices = successors.flatMap(({ header }, at) => (taken[at]!.length ? header.hd_refno : []))
  return tellUnsure(someOf(invoices).join(', '), isDelivered, [...new Set(taken.flat())])
}

/**
 * Tells who takes goods off an invoice, or moves it to another customer, which orders want them again: a parcel that was
 * refused would be packed once more. `former`: what the invoice had taken.
 */
export function tellReopened(orders: OpenOrders, bill: Bill, former: readonly Taking[]): Noticed {
  const now = orders.takingsOf(bill)
  // Of an order from which nothing came back the bill has the same takings.
  const kept = new Set(now)
  const isOfParty = ({ order, customer }: Taking) => order && customer === former[0]?.customer
  const [before, after] = [former, now].map((takings) => sumPriced(takings.filter(isOfParty)))
  const reopened = former.flatMap((taking) => {
    const { order, goods } = taking
    const isLess = sumOf(after!.get(goods)) < sumOf(before!.get(goods))
    return order && isLess && !kept.has(taking) && orders.leftOf(order, goods) ? order : []
  })
  const named = someOf([...new Set(reopened)].map((order) => describe(order)))
  return named.length ? { notice: [{ text: areOpenAgain, values: { orders: named.join(', ') } }] } : {}
}

const isDelivered =
  '{{invoice}} delivers {{orders}}. If another order is meant, write its number into "Your Ref." of the invoice. If none is, order again what is still to come.'
const areOpenAgain =
  'Open again: {{orders}}. New invoices deliver these orders first. If the goods are no longer wanted, lower their quantities there to what is delivered, or to 0.'
const isMissed =
  'The order that {{invoice}} names has nothing left for it. Open at other prices: {{orders}}. If that is meant, write its number into "Your Ref." of the invoice, and correct the prices.'
