import { exact } from '../../../common/rules/decimal.ts'
import { showPrice } from '../../../common/rules/showPrice.ts'
import { priceTillLine } from '../../../common/rules/tillBill.ts'
import { root } from '../../core/root.ts'
import { readTillDiscount, readTillFigure, showMoney } from './tillFigures.ts'
import { ask, warnAt } from './tillNotices.ts'
import { TillSlide } from './TillSlide.ts'

/**
 * Changes the quantity and the discount of a line, or takes the line away. A return pays back what was paid, so its price
 * can be typed.
 */
export default class mobilePosChangeModalCtrl extends TillSlide {
  static refs = ['line']
  readonly line = this.till.edited!
  qty = String(this.line.qty)
  unit_price = showPrice(this.line.unit_price)
  item_discount = showMoney(this.line.item_discount)
  #written = this.qty

  get isReturn(): boolean {
    return (this.#read().qty ?? 0) < 0
  }

  /** What a piece costs, as it is shown where it can't be typed. */
  get price(): string {
    return showPrice(this.#read().unit_price)
  }

  get amount(): number {
    const { qty, unit_price, item_discount } = this.#read()
    return item_discount === undefined ? 0 : priceTillLine(qty, unit_price, item_discount).amount
  }

  /**
   * One more or one less, but never past 0: whoever takes the last one off means no return. That comes with the next
   * press, for a phone's keys for figures may have no minus.
   */
  step(by: 1 | -1): void {
    const qty = exact(this.#read().qty)
    const next = qty.plus(by)
    this.qty = this.#written = qty.times(next).lt(0) ? '0' : next.toFixed()
  }

  save(): void {
    const { qty, unit_price, item_discount } = this.#read()
    if (qty === undefined) return warnAt(this, 'qty', 'Quantity is not in correct format')
    // Whoever is only refused presses minus once more, and pays for what he meant to take off.
    if (!qty) return this.#askToDelete()
    if (qty > 0 && this.line.qty < 0 && this.line.product.prdt_active === 0)
      return warnAt(this, 'qty', 'This article is no longer sold.')
    if (unit_price === undefined || unit_price < 0)
      return warnAt(this, 'unit_price', 'Unit Price Is Not In Correct Format')
    if (item_discount === undefined) return warnAt(this, 'item_discount', 'Item Discount Is Not In Correct Format')
    if (item_discount < 0 || item_discount > 100)
      return warnAt(this, 'item_discount', 'A discount lies between 0 and 100 percent.')
    this.till.onLineEdited({ qty, unit_price, item_discount })
    this.cancel()
  }

  /** A finger slips more easily than a mouse, so a device asks first. */
  delete(): void {
    if (root.isDeviceShell) this.#askToDelete()
    else this.#remove()
  }

  #askToDelete() {
    ask('Are you sure you want to delete?', () => this.#remove(), 'Close')
  }

  #remove() {
    this.till.deleteItem()
    this.cancel()
  }

  #read() {
    // What the system wrote is clear; a typed 1.125 may mean two things where decimals follow a comma.
    const qty = this.qty === this.#written ? Number(this.qty) : readTillFigure(this.qty, 3)
    const item_discount = readTillDiscount(this.item_discount)
    return { qty, unit_price: this.#readPrice((qty ?? 0) < 0), item_discount }
  }

  /** What is sold costs what it costs today, also where a return stood. */
  #readPrice(isReturn: boolean) {
    const { line, unit_price } = this
    if (!isReturn) return line.qty < 0 ? line.product.prdt_price : line.unit_price
    return unit_price === showPrice(line.unit_price) ? line.unit_price : readTillFigure(unit_price, 4)
  }
}
