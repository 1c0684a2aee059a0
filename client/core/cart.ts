import { type IObservableValue, observable } from 'mobx'
import { authorization } from './http.ts'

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
}

const place = 'cart'
const none: readonly CartItem[] = []
let kept: IObservableValue<Kept> | undefined
const box = () =>
  (kept ??= observable.box<Kept>(JSON.parse(sessionStorage.getItem(place) ?? 'null') ?? { owner: '', items: none }, {
    deep: false,
  }))

/** Its products belong to a company. */
const ownerNow = () => `${authorization.issuer} ${authorization.holder}`

/** What a tab's user has picked for his next sales order. It outlasts a new start of the application. */
export const cart = {
  get(): readonly CartItem[] {
    const { owner, items } = box().get()
    return owner === ownerNow() ? items : none
  },

  set(items: readonly CartItem[]): void {
    const next = { owner: ownerNow(), items }
    box().set(next)
    if (items.length) sessionStorage.setItem(place, JSON.stringify(next))
    else sessionStorage.removeItem(place)
  },

  count: (): number => cart.get().reduce((sum, { qty }) => sum + qty, 0),
}
