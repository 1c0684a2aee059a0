import { observable } from 'mobx'
import { events } from '../../core/events.ts'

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

/** Quantities come from text boxes too. */
type Picked = Omit<CartItem, 'qty'> & { qty: number | string }

const Title = 'Sales Order'
const add = (NotificationCount: number) => events.emit('kvTopMenu.NotificationNumberAdd', { Title, NotificationCount })
const clear = () => events.emit('kvTopMenu.NotificationNumberClear')

const cart = observable.box<readonly CartItem[]>([], { deep: false })

/**
 * The cart from which the next sales order begins. It lives as long as the application runs; the top menu shows how
 * much it holds.
 */
export const salesOrderServices = {
  getProducts: (): readonly CartItem[] => cart.get(),
  getProduct: (id: number, unit: string): CartItem | undefined =>
    cart.get().find((item) => item.id === id && item.unit === unit),
  getProductCount: (): number => cart.get().reduce((sum, { qty }) => sum + qty, 0),

  /** Sets the quantity of an item, which joins the cart if need be. */
  handleProduct(picked: Picked): void {
    put(picked, () => toWhole(picked.qty))
    clear()
    add(salesOrderServices.getProductCount())
  },

  /** Adds to the quantity of an item, which joins the cart if need be. */
  addSingleProduct(picked: Picked): void {
    put(picked, (before) => before + toWhole(picked.qty))
    add(toWhole(picked.qty))
  },

  /** Takes from the quantity of an item, which stays even with nothing left. */
  deductProduct({ id, unit, qty }: Picked): void {
    keep(
      cart
        .get()
        .map((item) => (item.id === id && item.unit === unit ? { ...item, qty: item.qty - toWhole(qty) } : item)),
    )
  },

  deleteProduct: (id: number, unit: string): void =>
    keep(cart.get().filter((item) => item.id !== id || item.unit !== unit)),
  /** Removes a product in all its units. */
  deleteSingleProduct: (id: number): void => keep(cart.get().filter((item) => item.id !== id)),

  clearProductList(): void {
    cart.set([])
    clear()
  },
}

function put(picked: Picked, quantityOf: (before: number) => number) {
  const old = salesOrderServices.getProduct(picked.id, picked.unit)
  if (old) cart.set(cart.get().map((item) => (item === old ? { ...old, qty: quantityOf(old.qty) } : item)))
  else cart.set([...cart.get(), { ...picked, qty: quantityOf(0) }])
}

/** Keeps these items; the badge falls by what is gone. */
function keep(left: readonly CartItem[]) {
  const before = salesOrderServices.getProductCount()
  cart.set(left)
  events.emit('kvTopMenu.NotificationNumberDeduct', {
    Title,
    NotificationCount: before - salesOrderServices.getProductCount(),
  })
}

const toWhole = (quantity: number | string) => Math.trunc(Number(quantity)) || 0

// Products belong to a company: whoever signs in next begins with an empty cart.
events.on('signedOut', () => salesOrderServices.clearProductList())
