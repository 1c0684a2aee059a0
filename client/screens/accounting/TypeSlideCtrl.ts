import { ownerOfEntries } from '../../core/http.ts'
import { modalHelper } from '../../core/modals.ts'
import { redirect } from '../../core/router.ts'
import { Screen } from '../../core/screen.ts'
import type KeyingCtrl from './KeyingCtrl.ts'
import { type TypeChoice, type TypeSlideName, typeSlides } from './typeSlides.ts'

/** Names of the types chosen last, by user and kind of entry: documents are mostly keyed in a row of one type. */
const chosenLast = new Map<string, string>()

/** Asks the type of a new document, and hands it to the entry beneath. */
export default class TypeSlideCtrl extends Screen {
  static refs = ['slide', 'choices']
  readonly slide = typeSlides[this.context.member as TypeSlideName]
  choices: TypeChoice[] | undefined = undefined
  readonly #entry = this.context.opener as KeyingCtrl
  readonly #place = `${ownerOfEntries()} ${this.context.member}`

  /** The type that the cursor begins at. */
  get likeliest(): TypeChoice | undefined {
    return this.choices?.find(({ name }) => name === chosenLast.get(this.#place)) ?? this.choices?.[0]
  }

  override async open(): Promise<void> {
    this.choices = await this.#entry.types
  }

  selectedType(choice: TypeChoice): void {
    chosenLast.set(this.#place, choice.name)
    this.#entry.selectType(choice)
    modalHelper.close(this.context.modalName)
  }

  /** Only the cash book's slide has a way out. */
  closeCashBookEntry(): void {
    redirect(this.slide.exit!)
  }
}
