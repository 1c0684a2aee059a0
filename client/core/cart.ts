import { observable, type ObservableMap } from 'mobx'
import { events } from './events.ts'
import { ownerOfEntries } from './http.ts'

/** A product picked for the next sales order. The same product in another unit is an item of its own. */
export interface CartItem {
  /** Product number. */
  id: number
  /** Whole number; an item of 0 stays until it is removed, and orders skip it. */
  qty: number
  unit: string
  /** Price of one unit, as it is shown. */
  price: string
  /** Base units in one unit. */
  repkQty: number
}

type Items = readonly CartItem[]

const place = 'cart'
const none: Items = []

/** By user, as its products belong to his company. Those who have signed out find theirs again, in this run alone. */
let carts: ObservableMap<string, Items> | undefined
const ofAll = () => (carts ??= observable.map(readKept(), { deep: false }))

function readKept(): [owner: string, items: Items][] {
  const kept = JSON.parse(sessionStorage.getItem(place) ?? 'null') as { owner: string; items: Items } | null
  return kept ? [[kept.owner, kept.items]] : []
}

/** What a tab's user has picked for his next sales order. It outlasts a new start of the application. */
export const cart = {
  /** Stands for the order that it becomes; another one once that has been sent, or the cart emptied. */
  order: {} as object,

  get: (): Items => ofAll().get(ownerOfEntries()) ?? none,

  set(items: Items): void {
    ofAll().set(ownerOfEntries(), items)
    cart.keep()
  },

  /** Lets the next start of the application find it. */
  keep(): void {
    const items = cart.get()
    if (items.length) sessionStorage.setItem(place, JSON.stringify({ owner: ownerOfEntries(), items }))
    else sessionStorage.removeItem(place)
  },

  count: (): number => cart.get().reduce((sum, { qty }) => sum + qty, 0),
}

// Nothing is left on the device, and an answer to the last user's order is none to the next one's.
events.on('signedOut', () => {
  cart.order = {}
  sessionStorage.removeItem(place)
})
