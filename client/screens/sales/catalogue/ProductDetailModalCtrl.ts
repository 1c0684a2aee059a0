/*
 * Shows one catalogue product in a modal and lets its selling unit be chosen. It works on the very
 * entry that the opening list holds, so a choice written to that entry changes its offer and cart
 * quantity everywhere. Units are fetched on opening, and only where the list has repacking.
 */
import type { SellingUnit } from '../../../../common/rules/sellingUnits.ts'
import { showPrice } from '../../../../common/rules/showPrice.ts'
import { modalHelper } from '../../../core/modals.ts'
import { notyHelper } from '../../../core/notices.ts'
import { entityResource } from '../../../core/resource.ts'
import { Screen } from '../../../core/screen.ts'
import { t } from '../../../core/translations.ts'
import { showPicture } from '../../../device/showPicture.ts'
import { salesOrderServices as cart } from '../salesOrderServices.ts'
import type { Offer } from './ProductEntry.ts'
import type ProductListCtrl from './ProductListCtrl.ts'

/** One product of the catalogue with all that is known of it. The unit chosen here shows on its tile too. */
export default class ProductDetailModalCtrl extends Screen {
  static refs = ['offers']
  /**
   * Must stay the first of these fields: the initializers below run in order and read it. The list
   * needs `opened` set beforehand, or reading the entry's offer throws.
   */
  readonly #list = this.context.opener as ProductListCtrl
  readonly entry = this.#list.opened!
  readonly hasRepacking = this.#list.hasRepacking
  /**
   * Holds the current offer until the units arrive, and keeps it if their request fails.
   */
  offers: readonly Offer[] = [this.entry.offer]
  fields = { unit: this.entry.offer.unit }

  override async open(): Promise<void> {
    if (!this.hasRepacking) return
    const { product, baseOffer } = this.entry
    const wanted = { repk_product_no: product.prdt_no, repk_flag: 1, orderColumn: 'repk_sorting' }
    const { rows } = (await entityResource<SellingUnit>('Repack', []).search(wanted)).data
    const offers = rows.map((row) => ({
      unit: row.repk_unit,
      price: showPrice(row.repk_price),
      repkQty: row.repk_qty,
    }))
    // There must be a way back to single pieces.
    this.offers = offers.some(({ unit }) => unit === baseOffer.unit) ? offers : [baseOffer, ...offers]
  }

  chooseUnit(): void {
    // With offers PCS of 1 and CTN of 12, choosing CTN makes entry.qty count cartons in the cart;
    // an unmatched unit leaves the earlier choice.
    this.entry.chosen = this.offers.find(({ unit }) => unit === this.fields.unit) ?? this.entry.chosen
  }

  /** Takes the product out of the cart, in all its units. */
  remove(): void {
    cart.deleteSingleProduct(this.entry.product.prdt_no)
  }

  async openPicture(): Promise<void> {
    const { picture, name1 } = this.entry
    if (!picture) return notyHelper.notify(t('image not available!'))
    await showPicture(picture, name1).catch((failure) => notyHelper.displayError(failure, t))
  }

  closeModal(): void {
    modalHelper.close(this.context.modalName)
  }
}
