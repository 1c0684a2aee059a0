import type { SalesDocumentLine } from '../../../common/rules/documentLine.ts'
import { showPrice } from '../../../common/rules/showPrice.ts'
import { type CartItem, cart } from '../../core/cart.ts'
import { events } from '../../core/events.ts'

/** Quantities come from text boxes too. */
type Picked = Omit<CartItem, 'qty'> & { qty: number | string }

const Title = 'Sales Order'
const add = (NotificationCount: number) => events.emit('kvTopMenu.NotificationNumberAdd', { Title, NotificationCount })
const clear = () => events.emit('kvTopMenu.NotificationNumberClear')

/** The cart from which the next sales order begins; the top menu shows how much it holds. */
export const salesOrderServices = {
  /** What the lines of the next order name as the cart that they came from. */
  getOrder: (): object => cart.order,
  getProducts: (): readonly CartItem[] => cart.get(),
  getProduct: (id: number, unit: string): CartItem | undefined =>
    cart.get().find((item) => item.id === id && item.unit === unit),
  getProductCount: (): number => cart.count(),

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

  /** Goes along with a line that an order has taken from here: the next look into the catalogue finds its quantity. */
  follow(before: SalesDocumentLine, after: SalesDocumentLine): void {
    const { prdt_no: id, prdt_unit: unit, unit_size: repkQty, unit_price, qty } = after
    const old = salesOrderServices.getProduct(id, before.prdt_unit)
    if (!old || before.cart !== cart.order) return
    const left = { ...old, qty: old.qty - before.qty }
    const isEmptied = left.qty <= 0 && unit !== old.unit
    const items = cart.get().flatMap((item) => (item !== old ? [item] : isEmptied ? [] : [left]))
    const same = items.find((item) => item.id === id && item.unit === unit)
    if (same) keep(items.map((item) => (item === same ? { ...same, qty: same.qty + qty } : item)))
    else keep([...items, { id, unit, repkQty, price: showPrice(unit_price), qty }])
  },

  /**
   * Takes out what an order sells as it is sent: whatever becomes of its answer, the next customer doesn't buy it again.
   * What has been picked for him stays. Answers what puts it back for an order that is refused.
   */
  takeOrdered(lines: readonly SalesDocumentLine[]): () => void {
    const [order, before] = [cart.order, cart.get()]
    const ordered = lines.filter((line) => line.cart === order)
    if (!ordered.length) return () => undefined
    const left = before.map((item) => {
      const own = ordered.filter((line) => line.prdt_no === item.id && line.prdt_unit === item.unit)
      return { ...item, qty: own.reduce((rest, { qty }) => rest - qty, item.qty) }
    })
    const next = {}
    cart.order = next
    keep(left.filter(({ qty }) => qty > 0))
    return () => {
      // Somebody else's cart, or an emptied one, gets nothing back.
      if (cart.order !== next) return
      cart.order = order
      keep(before)
    }
  },

  clearProductList(): void {
    cart.order = {}
    cart.set([])
    clear()
  },
}

function put(picked: Picked, quantityOf: (before: number) => number) {
  const old = salesOrderServices.getProduct(picked.id, picked.unit)
  if (old) cart.set(cart.get().map((item) => (item === old ? { ...old, qty: quantityOf(old.qty) } : item)))
  else cart.set([...cart.get(), { ...picked, qty: quantityOf(0) }])
}

/** Keeps these items; the badge goes along. */
function keep(left: readonly CartItem[]) {
  const before = salesOrderServices.getProductCount()
  cart.set(left)
  const more = salesOrderServices.getProductCount() - before
  if (more > 0) add(more)
  else events.emit('kvTopMenu.NotificationNumberDeduct', { Title, NotificationCount: -more })
}

const toWhole = (quantity: number | string) => Math.trunc(Number(quantity)) || 0

// The next user has a cart of his own.
events.on('signedOut', clear)
