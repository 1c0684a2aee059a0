import { type IObservableValue, observable } from 'mobx'
import { events } from './events.ts'
import { ownerOfEntries } from './http.ts'
import { RequestId } from './RequestId.ts'

/** A product picked for the next sales order. The same product in another unit is an item of its own. */
export interface CartItem {
  /** Product number. */
  id: number
  /** Whole number; an item of 0 stays until it is removed, and orders skip it. */
  qty: number
  unit: string
  /** Price of one unit, with two decimals. */
  price: string
  /** Base units in one unit. */
  repkQty: number
}

interface Kept {
  owner: string
  items: readonly CartItem[]
  /** Value of the request that orders them. */
  order?: string
}

const place = 'cart'
const none: readonly CartItem[] = []
let kept: IObservableValue<Kept> | undefined
const box = () =>
  (kept ??= observable.box<Kept>(JSON.parse(sessionStorage.getItem(place) ?? 'null') ?? { owner: '', items: none }, {
    deep: false,
  }))

/** Its products belong to a company. */
const ownerNow = ownerOfEntries

let order: RequestId | undefined

/** What a tab's user has picked for his next sales order. It outlasts a new start of the application. */
export const cart = {
  /**
   * The request of the order that it becomes. A page that ends before its order is answered shows the cart again, which
   * must not be ordered twice.
   */
  get order(): RequestId {
    const { order: value } = box().get()
    return (order ??= Object.assign(new RequestId(), value && { value }))
  },

  /** What is left of it becomes another order. */
  beginOrder(): void {
    order = new RequestId()
  },

  get(): readonly CartItem[] {
    const { owner, items } = box().get()
    return owner === ownerNow() ? items : none
  },

  set(items: readonly CartItem[]): void {
    const next = { owner: ownerNow(), items, order: cart.order.value }
    box().set(next)
    if (items.length) sessionStorage.setItem(place, JSON.stringify(next))
    else sessionStorage.removeItem(place)
  },

  count: (): number => cart.get().reduce((sum, { qty }) => sum + qty, 0),
}

// Also in a tab that has opened no order since its start.
events.on('signedOut', () => {
  cart.beginOrder()
  cart.set(none)
})
