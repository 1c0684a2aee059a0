import { AccCashBook, type StoredReceipt } from '../../../common/actions/accounting/accCashBook.ts'
import {
  isCovered,
  isOffset,
  type KnockedOff,
  readReserve,
  sumKnockOff,
  writeReserve,
} from '../../../common/rules/knockOff.ts'
import { askOver } from '../../core/askBetween.ts'
import { modalHelper } from '../../core/modals.ts'
import { notyHelper } from '../../core/notices.ts'
import { askAlongside } from '../../core/openScreen.ts'
import { readPrinterSettings } from '../../core/readPrinterSettings.ts'
import { resource } from '../../core/resource.ts'
import { root } from '../../core/root.ts'
import { reload } from '../../core/router.ts'
import { t } from '../../core/translations.ts'
import { companyTime } from '../../device/companyTime.ts'
import { printToPDFService } from '../../device/pdf/printToPDFService.ts'
import { generateReceipt } from '../../device/printers/generateReceipt.ts'
import { today } from '../../forms/dates.ts'
import { requestedDay } from '../../forms/dateValue.ts'
import { acknowledgementOf } from './acknowledgementOf.ts'
import { amountTrouble } from './amountTrouble.ts'
import { amountField, dateField, field, lookUps, onceTyped, selectField, shownField, textField } from './fields.ts'
import KeyingCtrl, { type EntryButton, type Troubles } from './KeyingCtrl.ts'
import { readListItems, type TypeChoice } from './typeSlides.ts'

const books = resource(AccCashBook)

/** What follows a save. */
export type SaveOption = 'save' | 'print' | 'share'

/** The three ways to save a receipt, from the entry or from its knock-off slide. */
export const saveButtons = (save: (option: SaveOption) => unknown): EntryButton[] => [
  { title: 'SAVE', press: () => save('save'), isMain: true },
  { title: 'SAVE & PRINT', press: () => save('print') },
  { title: 'SAVE AS PDF', press: () => save('share') },
]

type Opened = readonly [StoredReceipt, TypeChoice[]]

/** Money received from a debtor. */
export default class ReceiptAcknowledgeCtrl extends KeyingCtrl<Opened> {
  static refs = ['stored', 'receiveTypes', 'knockOffs']
  readonly title = 'Receipt Acknowledge'
  row: Record<string, any> = { cheque_date: today(), amount_textbox: '' }
  stored: StoredReceipt | undefined = undefined
  /** What a stored receipt's type can be corrected to. */
  receiveTypes: TypeChoice[] = []
  /** What it settles of each debtor: one who is chosen by mistake changes nothing of the right one's. */
  knockOffs: Readonly<Record<number, readonly KnockedOff[]>> = {}
  protected readonly typeSlide = 'ReceiptAcknowledge'
  protected override readonly typeField = 'receive_type_name'
  protected override readonly dayField = 'cheque_date'
  readonly #pdfName = `${companyTime.show().format('YYMMDD_HH:mmA')}_ReceiptAcknowledgement`
  readonly #openedOn = today()
  /** Kinds of money for which the company has no account. */
  #unbookable: string[] = []

  get fields() {
    const way = t(Number(this.row.amount_textbox) < 0 ? 'paid back' : '(− paid back)')
    // The day of an older cheque may stay, though it can no longer be chosen.
    const setMinDate = this.row.cheque_date !== (this.stored?.ra_cheque_date?.slice(0, 10) ?? this.#openedOn)
    return [
      this.isEdit
        ? field('receive_type_no', 'Receive Type', 'select', {
            data: this.receiveTypes.map(({ no, name }) => ({ id: no!, text: name })),
            allowClear: false,
          })
        : shownField(this.typeField, 'Receive Type'),
      selectField('debtor_selectbox', 'Debtor', lookUps.anyDebtor, this.isEdit ? {} : onceTyped),
      amountField('amount_textbox', 'Amount', { beside: `${root.currency} ${way}` }),
      ...(this.knockOff.length ? [shownField('knockOffAmount', 'Total Inv. Amount', { align: 'right' })] : []),
      textField('refno2_textbox', 'Ref No. 2 / Cheque No.', 'Ref No.2'),
      dateField('cheque_date', 'Cheque Date', 'DD/MM/YYYY', { setMinDate, ...requestedDay }),
      field('desc_textarea', 'Description', 'textarea', { rows: 4, placeholder: t('Description'), maxLength: 1000 }),
      textField('reason_of_shortage_textbox', 'Reason of Shortage', 'Reason of Shortage', 1000),
    ]
  }

  get buttons() {
    return [{ title: 'Apply Invoice', press: () => this.ApplyInvoice() }, ...saveButtons((option) => this.save(option))]
  }

  override async open(): Promise<void> {
    const coming = askAlongside(() =>
      Promise.all([books.getBankAccCode({ limit: 1 }), books.getCashAccCode({ limit: 1 })]),
    )
    await super.open()
    if (this.isReadOnly || this.closed) return
    const [banks, tills] = await coming
    this.#unbookable = [...(banks.data.length ? [] : ['Cheque']), ...(tills.data.length ? [] : ['Cash'])]
  }

  protected async read(): Promise<Opened> {
    const [{ data }, types] = await Promise.all([
      books.getMiddleReceiptAck({ ra_no: Number(this.context.params.ra_no) }),
      readListItems('receive_type').catch(() => []),
    ])
    const [stored] = data.rows
    if (!stored) throw new Error('Data not found.')
    return [stored, types]
  }

  protected show([stored, types]: Opened) {
    const type = types.find(({ no }) => no === stored.ra_type) ?? { no: stored.ra_type, code: '', name: '-' }
    this.selectType(type)
    this.receiveTypes = types.includes(type) ? types : [type, ...types]
    this.stored = stored
    Object.assign(this.row, {
      receive_type_no: stored.ra_type,
      debtor_selectbox: stored.ra_dbcr_no,
      amount_textbox: stored.ra_receipt_amount.toFixed(2),
      refno2_textbox: stored.ra_cheque_refno2,
      cheque_date: stored.ra_cheque_date?.slice(0, 10),
      desc_textarea: stored.ra_description ?? '',
      reason_of_shortage_textbox: stored.ra_reason,
      pic_upload: stored.ra_picture,
    })
    this.setKnockOff(readReserve(stored.ra_reserve) ?? [])
    const closedAs = { 3: 'Posted', 9: 'Cancelled' }[stored.ra_status]
    this.standing = [stored.ra_post_ref, closedAs && t(closedAs)].filter(Boolean).join(' · ')
    return !closedAs
  }

  override changed(name: string): void {
    if (name === 'receive_type_no') this.type = this.receiveTypes.find(({ no }) => no === Number(this.row[name]))
    if (name === 'debtor_selectbox') this.setKnockOff(this.knockOff)
  }

  /** What the receipt settles, whether it is saved from here or from its slide. */
  get knockOff(): readonly KnockedOff[] {
    return this.knockOffs[this.row.debtor_selectbox] ?? []
  }

  setKnockOff(documents: readonly KnockedOff[]): void {
    this.knockOffs = { ...this.knockOffs, [this.row.debtor_selectbox]: documents }
    this.row.knockOffAmount = sumKnockOff(documents).toFixed(2)
  }

  /** Documents that cancel each other out need no money, and a 0 takes back a receipt that was keyed by mistake. */
  get mayBeZero(): boolean {
    return isOffset(this.knockOff) || Boolean(this.stored && this.row.amount_textbox)
  }

  /**
   * Why these documents need another amount. A credit that they don't use up, such as a term's fee paid in advance, is
   * still the debtor's: only who types it pays it back.
   */
  get leftover(): string | false {
    const isPaidBack = Number(this.row.amount_textbox) < 0
    return sumKnockOff(this.knockOff) < 0 && !isPaidBack && 'The credit is more than the invoices.'
  }

  /** The amount may stay empty: the slide then takes it from the documents. */
  ApplyInvoice(): void {
    // The slide covers them, and saves what they hold: a debtor's name that was typed and not found stands for nobody.
    const areCoveredSound = () =>
      ['debtor_selectbox', 'cheque_date'].every(
        (name) => this.find<{ validate(focus: boolean): boolean }>(name)?.validate(true) ?? true,
      )
    if (!this.isFreeOf(this.#troubles) || !areCoveredSound()) return
    modalHelper.showModal({
      id: 'KnockOffInvoiceModal',
      title: 'Apply Invoice',
      templateUrl: 'accounting/KnockOffInvoiceModal',
      opener: this,
    })
  }

  async save(option: SaveOption): Promise<void> {
    const { amount_textbox: amount, desc_textarea: description } = this.row
    const isSound = this.isFreeOf([
      ...this.#troubles,
      ['amount_textbox', Number(amount) === 0 && !this.mayBeZero && (this.leftover || 'Please key amount to proceed!')],
      ['desc_textarea', !description && 'You need to key in Description to proceed!'],
    ])
    if (isSound && this.areFieldsValid()) await this.store(option, amount)
  }

  /**
   * Saves, then prints or shares; `form` is printed whatever the printer. Where that fails too the next one begins, or
   * its money would be typed over this one's. The list of receipts prints it again.
   */
  async store(option: SaveOption, amount: string, form?: 'feed'): Promise<void> {
    const { row, stored } = this
    // One that is taken back lets go of what it has settled.
    const knockOff = Number(amount) || isOffset(this.knockOff) ? this.knockOff : []
    const isExceeded = !isCovered(sumKnockOff(knockOff), Number(amount))
    const excess = isExceeded && (this.leftover || 'Knock-off amount exceed keyed in amount!')
    if (!this.isFreeOf([['amount_textbox', excess]])) return
    const receipt = {
      ra_type: this.type?.no ?? 0,
      ra_cheque_refno2: row.refno2_textbox,
      // The form shows no date, and may have stood open since yesterday's last receipt.
      ra_receipt_date: stored?.ra_receipt_date.slice(0, 10) ?? today(),
      // One that was stored without a date of a cheque goes on without.
      ra_cheque_date: row.cheque_date || (stored?.ra_cheque_date === null ? undefined : today()),
      ra_dbcr_no: row.debtor_selectbox,
      ra_receipt_amount: amount,
      ra_description: row.desc_textarea,
      ra_reason: row.reason_of_shortage_textbox,
      ra_picture: row.pic_upload,
      ra_reserve: writeReserve(knockOff),
    }
    const [saved] =
      (await this.send((id) => {
        if (!stored) return askOver(receipt, (sent) => books.saveReceiptAcknowledge(sent, id))
        const changed = { ra_no: stored.ra_no, ra_sys_last_mod_date: stored.ra_sys_last_mod_date, ...receipt }
        return askOver(changed, (sent) => books.updateReceiptAcknowledge(sent, id))
      })) ?? []
    if (!saved) return
    void this.tellSaved()
    try {
      if (option === 'print') await this.print(saved, form)
      if (option === 'share') await this.printToPDF(saved)
    } catch (failure) {
      notyHelper.displayError(failure, t, { before: `${saved.ra_post_ref ?? saved.ra_no} ${t('Record saved.')}` })
    }
    if (!this.closed) reload()
  }

  print(receipt: StoredReceipt, form?: 'feed'): Promise<void> {
    return generateReceipt(readPrinterSettings, (usual) => acknowledgementOf(receipt)(form ?? usual))
  }

  printToPDF(receipt: StoredReceipt): Promise<void> {
    return printToPDFService.generatePDF(this.#pdfName, receipt.ra_post_ref ?? receipt.ra_no, () =>
      acknowledgementOf(receipt)('pdf'),
    )
  }

  get #troubles(): Troubles {
    const kind = this.type?.kind ?? ''
    const account = kind === 'Cash' ? 'Cash' : 'Bank'
    return [
      [this.typeField, this.#unbookable.includes(kind) && `You need to select ${account} Account to proceed!`],
      ['debtor_selectbox', !this.row.debtor_selectbox && 'You need to select Debtor to proceed!'],
      ['amount_textbox', amountTrouble(this.row.amount_textbox)],
    ]
  }
}
