import { modalHelper } from '../../core/modals.ts'
import { redirect } from '../../core/router.ts'
import { Screen } from '../../core/screen.ts'
import type KeyingCtrl from './KeyingCtrl.ts'
import { type TypeChoice, type TypeSlideName, typeSlides } from './typeSlides.ts'

/** Asks the type of a new document, and hands it to the entry beneath. */
export default class TypeSlideCtrl extends Screen {
  static refs = ['slide', 'choices']
  readonly slide = typeSlides[this.context.member as TypeSlideName]
  choices: TypeChoice[] | undefined = undefined
  readonly #entry = this.context.opener as KeyingCtrl

  override async open(): Promise<void> {
    this.choices = await this.#entry.types
  }

  selectedType(choice: TypeChoice): void {
    this.#entry.selectType(choice)
    modalHelper.close(this.context.modalName)
  }

  /** Only the cash book's slide has a way out. */
  closeCashBookEntry(): void {
    redirect(this.slide.exit!)
  }
}
