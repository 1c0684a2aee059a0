import { modalHelper } from '../../core/modals.ts'
import { Screen } from '../../core/screen.ts'
import type KeyingCtrl from './KeyingCtrl.ts'
import { type TypeChoice, type TypeSlideName, typeSlides } from './typeSlides.ts'

/** Asks the type of a new document, and hands it to the entry beneath. */
export default class TypeSlideCtrl extends Screen {
  static refs = ['slide', 'choices']
  readonly slide = typeSlides[this.context.member as TypeSlideName]
  choices: TypeChoice[] | undefined = undefined

  override async open(): Promise<void> {
    this.choices = await this.slide.read(this.context.path)
  }

  selectedType(choice: TypeChoice): void {
    const entry = this.context.opener as KeyingCtrl
    entry.selectType(choice)
    modalHelper.close(this.context.modalName)
  }
}
