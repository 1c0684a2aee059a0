import dayjs from 'dayjs'
import type { DocumentDebtor, DocumentHeader } from '../../../common/actions/inventSalesOrder.ts'
import { computeTotals, type DocumentTotals } from '../../../common/rules/computeTotals.ts'
import type { DocumentLine } from '../../../common/rules/documentLine.ts'
import { type DocumentSettings, readDocumentSettings } from '../../../common/rules/documentSettings.ts'
import { isPublicPage } from '../../core/guard.ts'
import { modalHelper } from '../../core/modals.ts'
import { notyHelper } from '../../core/notices.ts'
import { openScreen } from '../../core/openScreen.ts'
import { root } from '../../core/root.ts'
import { guardLeaving, type LeaveGuard, redirect, replace } from '../../core/router.ts'
import { Screen, type ScreenContext } from '../../core/screen.ts'
import { t } from '../../core/translations.ts'
import { whileLoading } from '../../core/whileLoading.ts'
import { deviceShell } from '../../device/deviceShell.ts'
import { type DocumentKind, documentKinds } from './documentKinds.ts'
import { type DebtorTexts, type EntryHeader, forgetDebtor, newHeader } from './entryHeader.ts'
import { type LineBasis, LineList } from './LineList.ts'
import { beginDocument, openDocument, readType } from './openDocument.ts'
import type { EntrySettings } from './readEntrySettings.ts'
import { type AfterSave, saveDocument } from './saveDocument.ts'
import { setSalesman, takeDebtor } from './takeDebtor.ts'

/** Enters a sales document, or changes a stored one. */
export default class DocumentEntryCtrl extends Screen implements LineBasis {
  static refs = ['kind', 'settings', 'lineFields', 'debtor', 'stored', 'edited']
  readonly kind: DocumentKind
  settings: DocumentSettings = readDocumentSettings([])
  lineFields: EntrySettings['lineFields'] = { isFree: false, percent: false, amount: false }
  header: EntryHeader = newHeader(dayjs().format('YYYY-MM-DD'))
  texts: DebtorTexts = { address: null, email: null, phone: null, delivery: null, term: null }
  debtor: DocumentDebtor | undefined = undefined
  /** The document as it was stored last; nothing for a new one. */
  stored: DocumentHeader | undefined = undefined
  readonly lines = new LineList(this)
  /** The line that stands open in its modal page. */
  edited: DocumentLine | undefined = undefined
  hasSecondNames = false
  /** The type of document keeps the prices from being changed. */
  isPriceLocked = false
  /** Later documents have taken over a part. */
  isTakenOver = false
  /** The user may only read it. */
  isReadOnly = false
  /** The one salesman for whom the user sells. */
  ownSalesman: number | null = null
  /** Begins the name of its PDF file. */
  readonly openedAt = dayjs().format('YYMMDD_HH:mmA')
  #release = () => {}
  #isSaving = false
  /** What has been asked for and is still to come; saving waits for it. */
  #running: Promise<unknown> = Promise.resolve()

  constructor(context: ScreenContext) {
    super(context)
    this.kind = documentKinds[context.member!]!
  }

  get totals(): DocumentTotals {
    return computeTotals(this.lines.rows, this.settings, this.header.bill_discount_by_percent)
  }

  /** Why the document can't be saved as it stands. The buttons are hidden meanwhile. */
  get obstacles(): string[] {
    return [
      ...(this.stored?.hd_order_done ? [t('This order is completed and can no longer be changed.')] : []),
      ...(this.isTakenOver ? [t('Part of this order is already delivered, so it can no longer be changed.')] : []),
      ...this.lines.troubles.map(({ text }) => text),
    ]
  }

  /** Prices are those of one debtor, so he stays as long as there are lines. */
  get isDebtorLocked(): boolean {
    return Boolean(this.debtor && this.lines.rows.length)
  }

  override async open(): Promise<void> {
    root.pageBack = {}
    const opened = await openScreen(this, { part: 'SalesDocument', blocks: true, denied: 'access', deniedTo: '/' })
    if (!opened) return
    this.isReadOnly = opened.permission === '1'
    const isFree: LeaveGuard = ({ screen, page }) => this.isReadOnly || screen === `${this.kind.name}Ctrl` || isPublicPage(page)
    this.#release = guardLeaving((next) => isFree(next) || this.#askToLeave())
    await this.#run(() => (this.context.keys.length ? openDocument(this).catch((failure) => this.#beginAnew(failure)) : beginDocument(this)))
  }

  override close(): void {
    super.close()
    this.#release()
  }

  async submitForm(after: AfterSave): Promise<void> {
    if (this.#isSaving) return
    this.#isSaving = true
    try {
      await this.#running
      await saveDocument(this, after)
    } finally {
      this.#isSaving = false
    }
  }

  /** The type decides whether products get their second names, and whether prices can be changed. */
  async chooseType(): Promise<void> {
    await this.#run(() => readType(this))
  }

  /** Takes over the addresses, terms and prices of the chosen debtor. */
  async chooseDebtor(): Promise<void> {
    const chosen = this.header.hd_customer
    this.debtor = undefined
    // His term stays in sight until there is another one.
    Object.assign(this.texts, { address: null, email: null, phone: null, delivery: null })
    if (chosen) await this.#run(() => takeDebtor(this, chosen))
    else Object.assign(this.header, forgetDebtor())
  }

  /** Without a choice of his own the user sells for the debtor's salesman. */
  async chooseSalesman(): Promise<void> {
    if (!this.header.hd_salesman) await this.#run(() => setSalesman(this, this.debtor?.dbtr_salesman_no))
  }

  /** Adds a product by its number, or by a scanned text. */
  async addProduct(product: number | string): Promise<void> {
    if (this.hasDebtor()) await this.#run(() => this.lines.add(product))
  }

  async scanQR(): Promise<void> {
    try {
      const text = await deviceShell.scanCode()
      if (text) await this.addProduct(text)
      else notyHelper.notify(t('Scanning cancelled'), 'warning')
    } catch (failure) {
      notyHelper.notify(`${t('Scanning failed: ')}${t((failure as Error).message)}`, 'error')
    }
  }

  /** Settles the discount that was typed for the whole bill. */
  settleDiscount(): void {
    const { bill_discount_by_percent, isDiscountRefused } = this.totals
    this.header.bill_discount_by_percent = bill_discount_by_percent
    if (isDiscountRefused) notyHelper.notify(t('Exceed limit for discount.Bill discount cannot more than discountable amount'), 'warning')
  }

  editLine(line: DocumentLine): void {
    this.edited = line
    this.#openPage(`${this.kind.name}ListModal`, line.prdt_code, `${this.kind.name}ModalCtrl`)
  }

  changeDebtorAddress(): void {
    if (this.hasDebtor()) this.#openPage('DebtorAddressModal', 'Debtor Address')
  }

  changeDelAddress(): void {
    if (this.hasDebtor()) this.#openPage('DeliveryToAddressModal', 'Delivery Address')
  }

  /** Without a debtor the user is told to choose one. */
  hasDebtor(): boolean {
    if (!this.debtor) notyHelper.notify(t('You need to have debtor selected to proceed!'), 'warning')
    return Boolean(this.debtor)
  }

  /** A document that can't be had leads to a new one. */
  #beginAnew(failure: unknown) {
    if (this.closed) return
    notyHelper.displayError(failure, t)
    replace(this.kind.path)
  }

  #openPage(id: string, title: string, controller?: string) {
    modalHelper.showModal({ id, title, templateUrl: `inventory/${id}`, controller, opener: this })
  }

  /** Whatever route was asked for, leaving ends in the menu of transactions. */
  #askToLeave(): false {
    const leave = () => {
      this.#release()
      redirect('/Inventory/Transaction')
    }
    const buttons = [
      { text: t('Yes'), press: leave },
      { text: t('No'), press: () => undefined },
    ]
    notyHelper.notify(t('Are you want to cancel?'), 'alert', { timeout: false, buttons })
    return false
  }

  /** Works behind the overlay and tells what fails. */
  async #run(work: () => Promise<unknown>) {
    const done = whileLoading(work).catch((failure: unknown) => this.closed || notyHelper.displayError(failure, t))
    this.#running = Promise.all([this.#running, done])
    await done
  }
}
