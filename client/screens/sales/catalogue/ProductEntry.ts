import { computed, makeObservable, observable, observableRef } from 'mobx'
import type { CatalogueProduct } from '../../../../common/actions/sales/invPrdtGroupList.ts'
import { exact, toPlaces } from '../../../../common/rules/decimal.ts'
import { showPrice } from '../../../../common/rules/showPrice.ts'
import type { CartItem } from '../../../core/cart.ts'
import { addressOf } from '../../../core/config.ts'
import { notyHelper } from '../../../core/notices.ts'
import { plainFigure } from '../../../core/numbers.ts'
import { t } from '../../../core/translations.ts'
import { salesOrderServices as cart } from '../salesOrderServices.ts'
import { decodeName } from '../../../forms/decodeName.ts'

/** A unit in which a product can be put into the cart. */
export type Offer = Pick<CartItem, 'unit' | 'price' | 'repkQty'>

const belowZero = 'QUANTITY OF PRODUCT CANT BE LESS THAN 0'

/** A product of the catalogue, on its tile and in its slide. Its quantity is always that of the cart. */
export class ProductEntry {
  /** As it was read last. */
  product: CatalogueProduct
  readAt = Date.now()
  readonly name1: string
  readonly name2: string
  /** Address of its picture, if it has one. */
  readonly picture: string | undefined
  /** The unit that was chosen in its slide. */
  chosen: Offer | undefined = undefined
  /** What stands in the quantity box while somebody types. */
  typed: string | undefined = undefined

  constructor(product: CatalogueProduct) {
    this.product = product
    this.name1 = decodeName(product.prdt_name1)
    this.name2 = decodeName(product.prdt_name2)
    this.picture = product.picture ? addressOf(product.picture) : undefined
    makeObservable(this, {
      product: observableRef,
      chosen: observableRef,
      typed: observable,
      qty: computed,
      isChosen: computed,
    })
  }

  /** In stock, less what is promised, with what is on its way. */
  get avail_qty(): number {
    const { store_balance, so_qty, waiting_qty, po_qty } = this.product
    return toPlaces(exact(store_balance).minus(so_qty).minus(waiting_qty).plus(po_qty), 6)
  }

  get baseOffer(): Offer {
    const { prdt_unit, prdt_price } = this.product
    return { unit: prdt_unit, price: showPrice(prdt_price), repkQty: 1 }
  }

  get offer(): Offer {
    return this.chosen ?? this.baseOffer
  }

  get qty(): number {
    return cart.getProduct(this.product.prdt_no, this.offer.unit)?.qty ?? 0
  }

  get isChosen(): boolean {
    return this.qty > 0
  }

  addOne(): void {
    this.settleTyped()
    cart.addSingleProduct(this.#item(1))
    tellBriefly(t('1 {{unit}} {{name}} ADDED', this.#names()), 'success')
  }

  takeOne(): void {
    this.settleTyped()
    const { qty } = this
    if (qty < 1) return tellBriefly(t(belowZero), 'warning')
    if (qty > 1) cart.deductProduct(this.#item(1))
    else cart.deleteProduct(this.product.prdt_no, this.offer.unit)
    const text = qty > 1 ? '1 {{unit}} {{name}} DEDUCTED' : '{{name}} ({{unit}}) REMOVED FROM CART'
    tellBriefly(t(text, this.#names()), 'success')
  }

  /** Puts the typed quantity into the cart; an empty box means 0. */
  settleTyped(): void {
    const text = this.typed === undefined ? undefined : plainFigure(this.typed)
    this.typed = undefined
    const problem = findProblem(text ?? '')
    if (problem) tellBriefly(t(problem), 'warning')
    else if (text !== undefined) cart.handleProduct(this.#item(Number(text)))
  }

  #item = (qty: number): CartItem => ({ id: this.product.prdt_no, qty, ...this.offer })
  #names = () => ({ unit: this.offer.unit, name: this.name1 })
}

function findProblem(text: string): string | undefined {
  if (Number(text) < 0) return belowZero
  if (/\.\d/.test(text)) return 'DECIMAL IS NOT ALLOWED'
  return /^\d{0,9}$/.test(text) ? undefined : 'QUANTITY IS NOT VALID'
}

/** A notice that is gone before the next tap, and never catches one. */
export const tellBriefly = (text: string, type: 'success' | 'warning'): void =>
  notyHelper.notify(text, type, { modal: false, progressBar: false, timeout: type === 'success' ? 250 : 500 })
