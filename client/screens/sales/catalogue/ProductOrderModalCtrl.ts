/*
 * Edits the quantity of one cart line in a slide. The line's data comes from a shared object that
 * is read when the slide is constructed; the typed text stays in `fields` until it is saved, and
 * meanwhile gives the amount on show. Saving and deleting go through the same check of the item's
 * quantity before they touch the cart and close the slide.
 */
import { exact } from '../../../../common/rules/decimal.ts'
import { showPrice } from '../../../../common/rules/showPrice.ts'
import { modalHelper } from '../../../core/modals.ts'
import { notyHelper } from '../../../core/notices.ts'
import { root } from '../../../core/root.ts'
import { Screen } from '../../../core/screen.ts'
import { loadOwnParts, t } from '../../../core/translations.ts'
import { salesOrderServices as cart } from '../salesOrderServices.ts'

/** Changes the quantity of the cart's line that its opener has put into `root.salesOrderItems`. */
export default class ProductOrderModalCtrl extends Screen {
  readonly item = root.salesOrderItems!
  fields = { qty: String(this.item.qty ?? '') }

  get figures() {
    const { price } = this.item
    // Text that doesn't begin with a number counts as 0, and so gives 0.00.
    const amount = exact(price).times(Number.parseInt(this.fields.qty, 10) || 0)
    return { price: showPrice(price), amount: amount.toFixed(2) }
  }

  override async open(): Promise<void> {
    await loadOwnParts(this, ['Catalogue'])
  }

  save(): void {
    const { item } = this
    item.qty = this.fields.qty
    if (!this.#isWhole()) return
    const line = cart.getProducts().find(({ id }) => id === item.id)
    // The line keeps its other values, such as unit and price, and only its quantity is replaced;
    // a quantity of 0 leaves the line as it is.
    if (line && Number(item.qty)) cart.handleProduct({ ...line, qty: item.qty })
    this.closeModal()
  }

  delete(): void {
    if (!this.#isWhole()) return
    cart.deleteSingleProduct(this.item.id)
    delete this.item.qty
    this.closeModal()
  }

  closeModal(): void {
    modalHelper.close(this.context.modalName)
  }

  #isWhole() {
    const isWhole = /^\d+$/.test(String(this.item.qty))
    if (!isWhole) notyHelper.notify(t('Quantity can only be number!'), 'warning')
    return isWhole
  }
}
