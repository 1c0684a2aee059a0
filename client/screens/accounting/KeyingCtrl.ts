import { daysBetween, showDay } from '../../../common/rules/businessDays.ts'
import { askYesOrNo } from '../../core/ask.ts'
import { HttpFailure } from '../../core/http.ts'
import { modalHelper, modals } from '../../core/modals.ts'
import { notyHelper } from '../../core/notices.ts'
import { askAlongside, openScreen } from '../../core/openScreen.ts'
import { EntryId } from '../../core/RequestId.ts'
import { redirect } from '../../core/router.ts'
import { Screen } from '../../core/screen.ts'
import { t } from '../../core/translations.ts'
import { whileLoading } from '../../core/whileLoading.ts'
import { whileSaving } from '../../core/whileSaving.ts'
import { isDate, today } from '../../forms/dates.ts'
import type { ColumnDefinition } from '../../forms/definitions.ts'
import { forgetEdits, isEdited } from '../../forms/edits.ts'
import { basePathOf } from '../../forms/entryPaths.ts'
import { followToday } from '../../forms/followToday.ts'
import { markRefused } from '../../forms/validation.ts'
import { type TypeChoice, type TypeSlideName, typeSlides } from './typeSlides.ts'

/** Checks, each with its field and the warning when it failed. */
export type Troubles = readonly (readonly [field: string, trouble: string | false | undefined])[]

/** A button under an entry. */
export interface EntryButton {
  title: string
  press: () => unknown
  isMain?: boolean
}

/** Days from today beyond which only a slip in the year explains most dates. */
const unusual = 300

/** Years that turned out to be meant: whoever enters a box of old papers is asked once. */
const meantYears = new Set<string>()

/** What the entries of accounting share: a new document is asked its type, a stored one is read, and both are saved. */
export default abstract class KeyingCtrl<Stored = unknown> extends Screen {
  abstract readonly title: string
  /** What is typed, by field. */
  abstract row: Record<string, any>
  /** The field of the picture. */
  readonly pictureField: string | undefined = 'pic_upload'
  readonly isEdit = this.context.keys.length > 0
  type: TypeChoice | undefined = undefined
  /** What the slide of a new document offers. */
  types: Promise<TypeChoice[]> | undefined = undefined
  /** Until the right is known and a stored document has arrived, too. */
  isReadOnly = true
  isSaving = false
  /** What is to be said of a stored document beside the title: its number, or why it can't be changed. */
  standing = ''
  protected abstract readonly typeSlide: TypeSlideName
  /** The field that shows the type's name. */
  protected readonly typeField: string = 'documentName'
  /** The field that begins with the day. */
  protected readonly dayField: string | undefined = undefined
  /** The day of a stored document, as it was opened. */
  #storedDay = ''
  readonly #requestId = new EntryId(basePathOf(this.context))

  /** What the form calls the fields that the service may refuse. */
  protected get ownNames(): Readonly<Record<string, string>> {
    return usualNames
  }

  abstract get fields(): ColumnDefinition[]
  abstract get buttons(): EntryButton[]

  /** Reads the stored document; the screen's texts may not be there yet. */
  protected abstract read(): Promise<Stored>

  /** Fills the form with it; answers whether it may still be changed. */
  protected abstract show(stored: Stored): boolean

  override get hasChanges(): boolean {
    return isEdited(this)
  }

  override async open(): Promise<void> {
    const name = this.typeSlide
    const coming = this.isEdit && askAlongside(() => this.read())
    if (!coming) this.types = askAlongside(async () => typeSlides[name].read(this.context.path))
    const opened = await openScreen(this, { part: 'Accounting', denied: 'page' })
    if (!opened) return
    // Keys typed ahead choose from the slide as soon as it stands.
    await this.types?.catch(() => undefined)
    try {
      const isChangeable = !coming || this.show(await whileLoading(() => coming))
      this.#storedDay = this.#day
      this.isReadOnly = opened.permission === '1' || !isChangeable
    } catch (failure) {
      return this.#leaveUnknown(failure)
    }
    if (this.isEdit || this.isReadOnly || this.closed) return
    if (this.dayField) followToday(this, this.row, this.dayField)
    modalHelper.showModal({
      id: `${name}Modal`,
      title: typeSlides[name].title,
      templateUrl: `accounting/${name}Modal`,
      insists: true,
      opener: this,
    })
  }

  /** Where a document leads that can't be had. */
  protected get listing(): string {
    const { path, keys } = this.context
    return `${path.split('/').slice(0, -keys.length).join('/')}Listing`
  }

  selectType(type: TypeChoice): void {
    this.type = type
    this.row[this.typeField] = type.name
  }

  /** Opens the part of the form that holds a refused field. */
  showField(_field: string): void {}

  /** Runs after the user has changed a field. */
  changed(_field: string): void {}

  /** Shows the last of the troubles, the cursor in its field if no slide covers it; answers whether there was none. */
  isFreeOf(troubles: Troubles): boolean {
    const [field = '', trouble] = troubles.findLast(([, found]) => found) ?? []
    if (!trouble) return true
    notyHelper.notify(t(trouble), 'warning')
    if (!modals.open.length) this.find<{ element: HTMLElement | null }>(field)?.element?.focus()
    return false
  }

  /** Sends a save; after a stored one this screen sends no other. A refusal is shown, and what was typed stays. */
  protected async send<Reply>(save: (id: EntryId) => Promise<Reply>): Promise<Reply | undefined> {
    if (this.isSaving || this.isReadOnly) return undefined
    this.isSaving = true
    try {
      const isMeant = await this.#isDayMeant()
      const reply = isMeant ? await whileSaving(() => whileLoading(() => save(this.#requestId))) : undefined
      if (isMeant) forgetEdits(this)
      else this.isSaving = false
      return reply
    } catch (failure) {
      this.isSaving = false
      const refusal = (failure instanceof HttpFailure && failure.data) || {}
      refusal.labels = { ...refusal.labels, ...this.#titlesOf(refusal.fields) }
      notyHelper.displayError(failure, t)
      markRefused(this.row, refusal, this.ownNames)
      return undefined
    }
  }

  get #day(): string {
    return String(this.row[this.dayField ?? ''] ?? '').slice(0, 10)
  }

  /**
   * In January many still write the old year, and "1/1" in December is taken for this year's: a month that is closed would
   * get what the next one lacks.
   */
  async #isDayMeant(): Promise<boolean> {
    const day = this.#day
    if (!isDate(day) || day === this.#storedDay || Math.abs(daysBetween(today(), day)) < unusual) return true
    const year = day.slice(0, 4)
    if (meantYears.has(year)) return true
    const isMeant = await askYesOrNo('The date is {{day}}. Is the year right?', 'alert', { day: showDay(day) })
    if (isMeant) meantYears.add(year)
    else {
      // A slide covers it, and it exists only while its part of the form is open.
      modalHelper.close()
      this.showField(this.dayField!)
      await Promise.resolve()
      this.find<{ element: HTMLElement | null }>(this.dayField!)?.element?.focus()
    }
    return isMeant
  }

  /** The entries share their columns, but not what they call them. */
  #titlesOf(columns: readonly string[] = []): Record<string, string> {
    const titles = columns.flatMap((column) => {
      const field = this.fields.find(({ id }) => id === (this.ownNames[column] ?? column))
      return field ? [[column, t(field.title)]] : []
    })
    return Object.fromEntries(titles) as Record<string, string>
  }

  /** An empty form would pass for the document. */
  #leaveUnknown(failure: unknown) {
    if (this.closed) return
    redirect(this.listing)
    notyHelper.displayError(failure, t)
  }

  /** Tells of a stored save without keeping anybody from the next; ends once that has been read. */
  protected tellSaved(text = t('Record saved.'), timeout = 3000): Promise<void> {
    return new Promise((done) =>
      notyHelper.notify(text, 'success', { layout: 'topCenter', modal: false, timeout, done }),
    )
  }
}

const usualNames = {
  cm_amount: 'amount_textbox',
  cm_debtor: 'debtor_selectbox',
  cm_product_no: 'product_selectbox',
  cm_qty: 'quantity_textbox',
  cm_reason: 'reason_selectbox',
  cm_remark: 'remark_textbox',
  hd_amount: 'amount_textbox',
  hd_desc1: 'desc_textarea',
  hd_expenses_acc: 'expenses_acc_selectbox',
  hd_refno1: 'refno_textbox',
  hd_refno2: 'refno_textbox2',
  hd_tax_group: 'taxcode_selectbox',
  hd_transdate: 'trans_date',
  hd_vat_dbcr: 'creditor_selectbox',
  ra_cheque_date: 'cheque_date',
  ra_cheque_refno2: 'refno2_textbox',
  ra_dbcr_no: 'debtor_selectbox',
  ra_description: 'desc_textarea',
  ra_reason: 'reason_of_shortage_textbox',
  ra_receipt_amount: 'amount_textbox',
  ra_type: 'receive_type_no',
}
