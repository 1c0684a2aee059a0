/*
 * Puts a question between the form and its save when a product's unit changes. The unit is
 * remembered on opening, the service is asked how much stock the new unit would count, and the
 * inherited update runs only if there is none or the user agrees.
 */
import { ExtendedProduct } from '../../../common/actions/sales/product.ts'
import { askYesOrNo } from '../../core/ask.ts'
import { notyHelper } from '../../core/notices.ts'
import { resource, type Row } from '../../core/resource.ts'
import type { ScreenContext } from '../../core/screen.ts'
import { t } from '../../core/translations.ts'
import { whileLoading } from '../../core/whileLoading.ts'
import MasterEntryCtrl from './MasterEntryCtrl.ts'

/** The stock counts a product's own unit, so whoever changes that is first told what it will say. */
export default class ProductEntryCtrl extends MasterEntryCtrl {
  #unit: unknown

  constructor(context: ScreenContext) {
    super(context, 'Product')
  }

  override async open(): Promise<void> {
    await super.open()
    // Read after the inherited open, which fills the record. The form edits that same record, so
    // at saving time it holds the new unit and the question needs this copy for the old one.
    this.#unit = this.record.prdt_unit
  }

  override async update(record: Row): Promise<void> {
    const prdt_unit = this.changesOf(record).prdt_unit as string | undefined
    try {
      if (prdt_unit && !(await this.#isSure(prdt_unit))) return
    } catch (failure) {
      // Covers the recount and the question only. The inherited update stands outside the try, so
      // its failures don't pass through here.
      return notyHelper.displayError(failure, t)
    }
    await super.update(record)
  }

  async #isSure(other: string): Promise<boolean> {
    const { stock } = await whileLoading(() =>
      resource(ExtendedProduct).getRecounted({ prdt_no: Number(this.record.prdt_no), prdt_unit: other }),
    )
    // With no stock there is no number whose meaning could change, so the save goes on unasked.
    if (!stock) return true
    const question = '{{stock}} {{unit}} will count as {{stock}} {{other}}'
    return askYesOrNo(question, 'warning', { stock, unit: this.#unit, other })
  }
}
