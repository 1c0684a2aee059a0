import { reaction } from 'mobx'
import {
  type DocumentDebtor,
  type DocumentHeader,
  type DocumentType,
  InventSalesOrder,
} from '../../../common/actions/sales/inventSalesOrder.ts'
import type { Delivering } from '../../../common/actions/sales/inventTaxInvoice.ts'
import { ReportSalesMan } from '../../../common/actions/sales/reportSalesMan.ts'
import { daysBetween, showDay } from '../../../common/rules/businessDays.ts'
import { computeTotals, type DocumentTotals } from '../../../common/rules/computeTotals.ts'
import type { SalesDocumentLine } from '../../../common/rules/documentLine.ts'
import { type DocumentSettings, readDocumentSettings } from '../../../common/rules/documentSettings.ts'
import { areSoldAlike, readTotals, withStoredBillTax } from '../../../common/rules/keepStored.ts'
import { readLines, type StoredLine, writeLines } from '../../../common/rules/storedLines.ts'
import { sumQuantities } from '../../../common/rules/sumQuantities.ts'
import { ask, askYesOrNo } from '../../core/ask.ts'
import { HttpFailure, isUnreachable } from '../../core/http.ts'
import { guardLeaving } from '../../core/leaving.ts'
import { modalHelper, modals } from '../../core/modals.ts'
import { notices, notyHelper } from '../../core/notices.ts'
import { askAlongside, openScreen } from '../../core/openScreen.ts'
import { EntryId } from '../../core/RequestId.ts'
import { resource } from '../../core/resource.ts'
import { root } from '../../core/root.ts'
import { replace, visit } from '../../core/router.ts'
import { Screen, type ScreenContext } from '../../core/screen.ts'
import { readNotice } from '../../core/tellNotice.ts'
import { tellUnknown } from '../../core/tellUnknown.ts'
import { t } from '../../core/translations.ts'
import { tryCall } from '../../core/tryCall.ts'
import { whileLoading } from '../../core/whileLoading.ts'
import { whileSaving } from '../../core/whileSaving.ts'
import { companyTime } from '../../device/companyTime.ts'
import { deviceShell } from '../../device/deviceShell.ts'
import { isDate, today } from '../../forms/dates.ts'
import { isEdited } from '../../forms/edits.ts'
import { followToday } from '../../forms/followToday.ts'
import { toRequest } from '../../forms/toRequest.ts'
import { findFailure, mark, markRefused, noRules, refuse } from '../../forms/validation.ts'
import { deliveryAddresses, readDelivery, toAddress } from './deliveryAddresses.ts'
import {
  type DocumentField,
  type DocumentKey,
  type EntryKind,
  entryKinds,
  type Saved,
  type SentHeader,
} from './entryKinds.ts'
import {
  copyDebtor,
  type DebtorTexts,
  type EntryHeader,
  forgetDebtor,
  joinAddress,
  newHeader,
  readHeader,
} from './entryHeader.ts'
import { readTroubles } from './findTroubles.ts'
import type { LineBasis } from './LineBasis.ts'
import { LineList } from './LineList.ts'
import { type EntrySettings, readEntrySettings } from './readEntrySettings.ts'
import { type Opening, readDocument, readOpening, type StoredDocument } from './readOpening.ts'
import { printReceipt, printToPDF } from './receipts/printReceipt.ts'
import { salesOrderServices } from './salesOrderServices.ts'

/** What follows a save before the next document begins: nothing, its receipt, or the receipt as a PDF. */
export type AfterSave = 'begin' | 'print' | 'share'

const orders = resource(InventSalesOrder)
/** What the last save has told, until the next document stands open. */
let toldBefore: readonly string[] = []
/** Days by which an order may be entered late, or ahead, as it was meant. */
const [latestEntry, furthestAhead] = [60, 3 * 365]
const knockedOff =
  'Receipt {{fields}} has knocked this document off. Only "Address" and "Your Ref." can be changed until it is released there.'
const otherOnPaper = 'The paper bears "{{text}}", which is not in the record of the debtor.'
const tooMuch = 'Exceed limit for discount.Bill discount cannot more than discountable amount'

/** Enters a sales document, or changes a stored one. */
export default class DocumentEntryCtrl extends Screen implements LineBasis {
  static refs = ['kind', 'settings', 'lineFields', 'debtor', 'stored', 'storedLines', 'edited', 'types']
  readonly kind: EntryKind
  settings: DocumentSettings = readDocumentSettings([])
  lineFields: EntrySettings['lineFields'] = { isFree: false, percent: false, amount: false }
  header: EntryHeader = newHeader(today())
  texts: DebtorTexts = { address: null, email: null, phone: null, delivery: null, place: null, term: null }
  debtor: DocumentDebtor | undefined = undefined
  /** The document as it was stored last; nothing for a new one. */
  stored: DocumentHeader | undefined = undefined
  storedLines: readonly StoredLine[] = []
  readonly lines = new LineList(this)
  /** The box that takes one product after the other. */
  readonly picked: Record<string, unknown> = { product: null }
  /** The line that stands open in its modal page. */
  edited: SalesDocumentLine | undefined = undefined
  /** The types that a document of this kind may have. */
  types: readonly DocumentType[] = []
  /** Invoices have delivered a part; the quantities can only be lowered, to give up the rest. */
  isTakenOver = false
  /** The user may only read documents. */
  isReader = false
  /** The one salesman for whom the user sells. */
  ownSalesman: number | null = null
  /** There are salesmen for whom he may sell. */
  hasSalesmen = false
  /** What the save before has told. It stands below the document, where it covers nothing and holds nobody up. */
  readonly toldBefore = toldBefore
  /** Begins the name of its PDF file. */
  readonly openedAt = companyTime.show().format('YYMMDD_HH:mmA')
  /** The lines that are stored, or lie in the cart. */
  #openedLines: readonly SalesDocumentLine[] = []
  readonly #requestId: EntryId
  /** Stays on once the document is stored: the next one has a screen of its own. */
  #isSaving = false
  /** Its user has read that somebody else has changed the document. */
  #isOutdated = false
  /** Stored lines stand by their sort key, not as they were entered. */
  #isSortedByKey = false
  /** What has been asked for and is still to come; saving waits for it. */
  #running: Promise<unknown> = Promise.resolve()

  constructor(context: ScreenContext) {
    super(context)
    this.kind = entryKinds[context.member!]!
    this.#requestId = new EntryId(this.kind.path)
    toldBefore = []
  }

  get totals(): DocumentTotals {
    const { stored, storedLines, lines, settings, header } = this
    const isSame = stored && Number(header.bill_discount_by_percent) === stored.hd_percent && this.#sellsAsStored
    return isSame
      ? readTotals(stored, storedLines)
      : computeTotals(lines.rows, settings, header.bill_discount_by_percent)
  }

  /** What the header must fulfil. A discount below 0 counts as none. */
  get #rules() {
    const discount = { name: 'bill_discount_by_percent', type: 'decimal', options: { signed: true } }
    return { ...noRules(), format: this.settings.hasBillDiscount ? [discount] : [] }
  }

  /** The lines as they are sent. */
  get #sent() {
    return writeLines(this.lines.rows, this.settings)
  }

  /** The same goods to the same debtor: whatever rates hold today, their amounts stay. */
  get #sellsAsStored(): boolean {
    const lines = this.#sent.map((line) => ({ ...line, dt_amount: line.promotion_price }))
    return this.header.hd_customer === this.stored?.hd_customer && areSoldAlike(lines, this.storedLines)
  }

  get type(): DocumentType | undefined {
    return this.types.find(({ bilctrl_name }) => bilctrl_name === this.header.hd_type2)
  }

  /** Its date; today while the field is empty or holds none, or there is no field. */
  get day(): string {
    const { stored, kind, header } = this
    if (!stored && !kind.debtorFields.includes('hd_trandate')) return today()
    return isDate(header.hd_trandate) ? header.hd_trandate : today()
  }

  get hasSecondNames(): boolean {
    return this.settings.hasServerChecks && this.type?.bilctrl_inv_ignorename2 === 0
  }

  /** The type of document keeps the prices from being changed. */
  get isPriceLocked(): boolean {
    const name = this.kind.priceType ?? this.header.hd_type2
    return this.types.some((type) => type.bilctrl_name === name && type.bilctrl_price_change)
  }

  get isReadOnly(): boolean {
    return this.isReader || Boolean(this.#closure)
  }

  /** Why nothing of the stored document but its reference and whom its paper names can be changed. */
  get settlement(): string | undefined {
    const receipt = this.stored?.knockedOffBy
    return receipt && !this.isReadOnly ? t(knockedOff, { fields: receipt }) : undefined
  }

  /** Name and address on a stored document's paper where the debtor's record has others: he may have moved since. */
  get otherOnPaper(): string | undefined {
    const { stored, debtor, header, texts: shown } = this
    if (!stored || !debtor) return undefined
    const own = copyDebtor(debtor)
    const address = joinAddress(header)
    const texts = [
      ![own.hd_name1, shown.place].includes(header.hd_name1) && header.hd_name1,
      !header.hd_delto && address !== joinAddress(own) && address,
    ].filter(Boolean)
    return texts.length ? t(otherOnPaper, { text: texts.join(', ') }) : undefined
  }

  /** For whom it counts. Without a salesman it stands in nobody's figures, which is seen before it is saved. */
  get salesmanName(): string {
    const { hd_salesman, _display_hd_salesman } = this.header
    return this.hasSalesmen && this.debtor && !hd_salesman ? t('No salesman') : _display_hd_salesman
  }

  /** Its parties, goods and amounts stay as they are. */
  get isFixed(): boolean {
    return this.isReadOnly || Boolean(this.settlement)
  }

  /** Customers who want their paper once more may be called otherwise by now, and have long paid for it. */
  isFieldFixed(field: DocumentField): boolean {
    return field === 'address' || field === 'hd_yourno' ? this.isReadOnly : this.isFixed
  }

  /** Why the document can't be saved as it stands. The buttons are hidden meanwhile. */
  get obstacles(): string[] {
    return [...(this.#closure ? [this.#closure] : []), ...readTroubles(this.lines.troubles)]
  }

  /** Why nobody can change the stored document at all. */
  get #closure(): string | undefined {
    const { hd_active, hd_order_done } = this.stored ?? {}
    if (hd_active === 9) return t('This document is cancelled and can no longer be changed.')
    return hd_order_done ? t('This order is completed and can no longer be changed.') : undefined
  }

  /** Prices are those of one debtor, so he stays as long as there are lines. */
  get isDebtorLocked(): boolean {
    return Boolean(this.debtor && this.lines.rows.length)
  }

  override get hasChanges(): boolean {
    return !this.isReadOnly && (isEdited(this) || !areSame(this.lines.rows, this.#openedLines))
  }

  override open(): Promise<void> {
    const opening = this.#open()
    this.#running = opening.catch(() => undefined)
    return opening
  }

  async #open() {
    root.pageBack = {}
    const key = keyIn(this.context)
    const coming = askAlongside(() => readOpening(this.kind, key))
    const opened = await openScreen(this, { part: 'SalesDocument', blocks: true, denied: 'access', deniedTo: '/' })
    if (!opened) return
    this.isReader = opened.permission === '1'
    // Any discount passes while nothing can take it; the first line that can may show it to be too much.
    reaction(
      () => this.lines.rows,
      () => this._calBillAmount(`${tooMuch}.`),
    )
    guardLeaving(this, {
      holds: ({ screen }) => !this.isReadOnly && screen !== `${this.kind.name}Ctrl`,
      question: 'Are you want to cancel?',
      exit: '/Inventory/Transaction',
    })
    await this.#run(() => {
      const shown = coming.then((opening) => this.#show(opening))
      return key ? shown.catch((failure) => this.#beginAnew(failure)) : shown
    })
  }

  /**
   * An impatient finger presses on when the next document has begun. Told to choose a debtor in place of reading that the
   * last one is saved, its user would enter that once more.
   */
  get #isPressedOn(): boolean {
    return notices.current?.type === 'success' && !this.stored && !this.header.hd_customer && !this.hasChanges
  }

  async submitForm(after: AfterSave): Promise<void> {
    if (this.#isSaving || this.#isPressedOn) return
    this.#isSaving = true
    await this.#running
    // A stored document whose lines never came has been left meanwhile.
    const saved = this.closed ? undefined : await whileSaving(() => this.#save())
    if (saved) await this.#goOn(saved, after)
    else this.#isSaving = false
  }

  /**
   * Opens a stored document anew once somebody else has changed it, and says so: a workshop works for days by what stands
   * on its tablet.
   */
  async followStored(): Promise<void> {
    const { stored } = this
    const isBusy = () =>
      this.closed || this.#isOutdated || this.#isSaving || this.hasChanges || notices.current?.buttons
    if (!stored || isBusy()) return
    const now = await this.kind.readHeader(stored).catch(() => undefined)
    if (!now || isBusy()) return
    if (now.hd_match_id === stored.hd_match_id) return this.#followDeliveries(now, isBusy)
    this.#isOutdated = true
    notyHelper.notify(t('Somebody else has changed this document meanwhile. Please open it again.'), 'warning', {
      timeout: false,
      done: () => this.closed || visit(this.#pathOf(now), () => undefined),
    })
  }

  /**
   * Shows in place what invoices have delivered meanwhile: whoever loads a lorry by a phone on which the order has stood
   * open would load it once more.
   */
  async #followDeliveries(now: DocumentHeader, isBusy: () => unknown) {
    const { stored } = this
    if (now.hd_undelivered === stored?.hd_undelivered && now.hd_order_done === stored?.hd_order_done) return
    const document = await readDocument(this.kind, now).catch(() => undefined)
    const isSame = document?.stored.hd_match_id === now.hd_match_id
    // A line that stands open in its modal page keeps its place in the order.
    if (isSame && !isBusy() && !modals.open.length) this.#showLines(document)
  }

  /** Makes the paper of a stored document that nobody can change here, and leaves it as it is. */
  async share(): Promise<void> {
    await tryCall(() => this.#shareSaved([this.stored!, this.storedLines]))
  }

  /** Takes over the addresses, terms and prices of the chosen debtor. */
  async onDebtorSelected(): Promise<void> {
    const { hd_customer: chosen, hd_salesman: salesman } = this.header
    this.debtor = undefined
    // His term stays in sight until there is another one.
    Object.assign(this.texts, { address: null, email: null, phone: null, delivery: null, place: null })
    if (chosen) await this.#run(() => this.#takeDebtor(chosen, salesman))
    else Object.assign(this.header, forgetDebtor())
  }

  /** Without a choice of his own the user sells for the debtor's salesman. */
  async chooseSalesman(): Promise<void> {
    if (!this.header.hd_salesman) await this.#run(() => this.#setSalesman(this.debtor?.dbtr_salesman_no))
  }

  /** Adds a product by its number, or by a scanned text. False when it couldn't be had. */
  async addProductLine(product: number | string): Promise<boolean> {
    // Some are faster than the answer about their debtor.
    if (!this.debtor) await this.#running
    const fail = (failure: unknown) => {
      const isUnknown = typeof product === 'string' && failure instanceof HttpFailure && failure.status === 404
      if (isUnknown) tellUnknown(product, (codes) => `${codes}: ${t('Data not found')}`)
      else notyHelper.displayError(failure, t)
    }
    return this.hasDebtor() && this.#run(() => this.lines.add(product), fail)
  }

  async scanQR(): Promise<void> {
    try {
      const text = await deviceShell.scanCode()
      if (text) await this.addProductLine(text)
      else notyHelper.notify(t('Scanning cancelled'), 'warning')
    } catch (failure) {
      notyHelper.notify(`${t('Scanning failed: ')}${t((failure as Error).message)}`, 'error')
    }
  }

  /** Settles the discount that was typed for the whole bill. */
  _calBillAmount(warning = tooMuch): void {
    // What is no figure stays as it was typed, and stops the save.
    if (findFailure(this.header, this.#rules)) return
    const { bill_discount_by_percent, isDiscountRefused } = this.totals
    this.header.bill_discount_by_percent = bill_discount_by_percent
    if (isDiscountRefused) notyHelper.notify(t(warning), 'warning')
  }

  editItem(line: SalesDocumentLine): void {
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
    if (!this.debtor) refuse(this.header, 'hd_customer', t('You need to have debtor selected to proceed!'))
    return Boolean(this.debtor)
  }

  /** Shows the stored document, or begins one of the first type, for the user's own salesman, with what the cart holds. */
  async #show({ settings, lineFields, isSortedByKey, types, ownSalesman, hasSalesmen, document }: Opening) {
    const { kind, header } = this
    Object.assign(this, { settings, lineFields, types, hasSalesmen })
    header.hd_type2 = document?.stored.hd_type2 ?? types[0]?.bilctrl_name ?? ''
    header._display_hd_type2 = this.type?.bilctrl_desc ?? ''
    this.#isSortedByKey = isSortedByKey
    if (document) return this.#showStored(document)
    followToday(this, header, 'hd_trandate')
    if (ownSalesman) {
      header.hd_salesman = this.ownSalesman = ownSalesman.slmn_no
      header._display_hd_salesman = `${ownSalesman.slmn_code} : ${ownSalesman.slmn_name1}`
    }
    const picked = kind.hasCart ? salesOrderServices.getProducts().filter(({ qty }) => qty) : []
    await this.lines.loadCartIntoOrder(picked)
    this.#openedLines = this.lines.rows
  }

  /** Header and lines come on screen together, so that the one is never saved without the others. */
  async #showStored(document: StoredDocument) {
    const { stored, lines, debtor } = document
    this.settings = withStoredBillTax(this.settings, stored, lines)
    Object.assign(this.header, readHeader(stored))
    this.#showDebtor(debtor)
    Object.assign(this.texts, { address: joinAddress(stored), phone: stored.hd_o_tel, term: nameTerm(stored.Term) })
    this.#showLines(document)
    await Promise.all([this.#setSalesman(stored.hd_salesman), this.#showDelivery(stored.hd_delto)])
  }

  #showLines({ stored, lines, products, debtor, isTakenOver }: StoredDocument) {
    Object.assign(this, { stored, storedLines: lines, isTakenOver })
    const { settings } = this
    const rows = readLines(lines, products, { settings, dbtr_price_category: debtor.dbtr_price_category })
    if (this.#isSortedByKey) rows.sort((one, other) => (one.dt_sorting ?? '').localeCompare(other.dt_sorting ?? ''))
    this.lines.open(rows)
    this.#openedLines = rows
  }

  async #takeDebtor(chosen: number, salesman: number | null | undefined) {
    const { header } = this
    // A cart that is still on its way needs his prices too, and so does what was added for the debtor before him.
    const [debtor] = await Promise.all([orders.getDebtor({ dbtr_no: chosen }), this.#running])
    // Somebody else has been chosen meanwhile.
    const isCorrected = () => header.hd_customer !== chosen
    if (isCorrected()) return
    Object.assign(header, copyDebtor(debtor))
    this.#showDebtor(debtor)
    const [delivery] = await Promise.all([
      this.#showDelivery(debtor.dbtr_to_address),
      this.#setSalesman(this.ownSalesman ?? debtor.dbtr_salesman_no, salesman),
    ])
    if (isCorrected()) return
    if (delivery?.dlto_del1) Object.assign(header, toAddress(delivery))
    try {
      // Lines from the cart have had no debtor's prices yet.
      await this.lines.renew()
    } catch (failure) {
      header.hd_customer = null
      await this.onDebtorSelected()
      throw failure
    }
  }

  #showDebtor(debtor: DocumentDebtor) {
    const { dbtr_code, dbtr_name1, dbtr_email, dbtr_off_tel, Term } = debtor
    const address = joinAddress(copyDebtor(debtor))
    this.debtor = debtor
    this.header._display_hd_customer = `${dbtr_code} : ${dbtr_name1}`
    Object.assign(this.texts, {
      address,
      email: dbtr_email,
      phone: dbtr_off_tel,
      term: nameTerm(Term),
    })
  }

  /** Shows where the goods go; nothing for an address that has been deleted since. */
  async #showDelivery(number: number | null) {
    const address = number ? (await deliveryAddresses.search({ dlto_no: number })).data.rows[0] : undefined
    if (this.header.hd_delto !== number) return undefined
    Object.assign(this.texts, readDelivery(address))
    return address
  }

  /** Puts a salesman in place of `before`; one that the user has chosen meanwhile stays. */
  async #setSalesman(number: number | null = null, before = this.header.hd_salesman) {
    const { header } = this
    if (header.hd_salesman && header.hd_salesman !== before) return
    Object.assign(header, { hd_salesman: number, _display_hd_salesman: '' })
    const found = number ? await resource(ReportSalesMan).getSalesman({ slmn_no: number }) : undefined
    if (header.hd_salesman === number) header._display_hd_salesman = found?.data.rows[0]?.display_name ?? ''
  }

  /** Answers what was stored; nothing when the user has been told why not. */
  async #save(): Promise<Saved | undefined> {
    if (!this.#isComplete()) return undefined
    this.header.hd_trandate = this.day
    try {
      if ((await this.#costsOtherwise()) || !(await this.#isDayMeant())) return undefined
      // Without a connection this already fails, and the device must keep what was typed.
      if (this.settings.hasCreditLimit) this.#requestId.before = () => this.#agreeToLimit()
      return await whileLoading(() => this.#store())
    } catch (failure) {
      const refusal = (failure instanceof HttpFailure && failure.data) || {}
      const { error, saved } = refusal
      if (error === 'total_differs') await tryCall(() => this.#takeTaxes())
      if (error === 'saved_before' && saved) this.#showSaved(saved as Saved)
      else {
        notyHelper.displayError(failure, t)
        markRefused(this.header, refusal)
      }
      return undefined
    }
  }

  /**
   * Gives a new document the prices of its day, which may have been typed last. True when that changes what its user has
   * seen.
   */
  async #costsOtherwise(): Promise<boolean> {
    const { stored, lines, day, totals } = this
    if (stored || lines.rows.every(({ pricedFor = day }) => pricedFor === day)) return false
    await whileLoading(() => lines.renew())
    const isChanged = this.totals.netTotal !== totals.netTotal
    if (isChanged) notyHelper.notify(t('This day has other prices. Please check the new total.'), 'warning')
    return isChanged
  }

  /**
   * In January many still write the old year, and "20-22/2/27" in the one box is a day of 2022: what is ordered for next
   * month would stand where nobody looks for it.
   */
  async #isDayMeant(): Promise<boolean> {
    const { day, stored } = this
    const ahead = daysBetween(today(), day)
    if (day === stored?.hd_trandate || (ahead > -latestEntry && ahead < furthestAhead)) return true
    return askYesOrNo('The date is {{day}}. Is the year right?', 'alert', { day: showDay(day) })
  }

  /** Takes the taxes that hold by now: the form may have stood open since before they changed. */
  async #takeTaxes() {
    const { stored, storedLines, kind } = this
    const [{ settings }] = await Promise.all([readEntrySettings(kind.sortSetting), this.lines.takeTaxes()])
    const { billTax, isTaxableOnly } = stored ? withStoredBillTax(settings, stored, storedLines) : settings
    this.settings = { ...this.settings, billTax, isTaxableOnly }
  }

  /** An earlier save, whose answer was lost, has stored the document as it was then. */
  #showSaved([header]: Saved) {
    if (!this.closed) replace(this.#pathOf(header))
    notyHelper.notify(t('This was saved already, without your last changes. Here is what was saved.'), 'warning', {
      timeout: false,
      buttons: [{ text: t('Ok'), press: () => undefined }],
    })
  }

  #pathOf({ hd_transno, hd_type1, hd_type2, hd_customer }: DocumentHeader) {
    return [this.kind.path, ...[hd_transno, hd_type1, hd_type2, hd_customer].map(encodeURIComponent)].join('/')
  }

  /** Begins the next document, whatever becomes of this one's receipt. */
  async #goOn([header, lines]: Saved, after: AfterSave) {
    const saved = `${header.hd_refno}${t(' Record saved.')}${this.#tellDay(header)}${tellDelivered(header)}`
    notyHelper.notify(saved, 'success', { layout: 'topCenter', modal: false })
    const { kind } = this
    const isShownAgain = this.stored && after === 'share' && kind.staysAfterPdf
    if (!this.closed) {
      toldBefore = readNotice(header)
      replace(isShownAgain ? this.#pathOf(header) : kind.path)
    }
    try {
      if (after === 'print') await printReceipt(this.#paperOf([header, lines]))
      if (after === 'share') await this.#shareSaved([header, lines])
    } catch (failure) {
      notyHelper.displayError(failure, t, { before: saved })
    }
  }

  /**
   * Whoever makes the next document of a stored one reads that it is none: its former day has no order any more, or, where
   * only its quantities were changed, today has none. And a wedding booked a year ahead as "20/3" may have got the March
   * that has just passed.
   */
  #tellDay({ hd_trandate: day }: DocumentHeader): string {
    const former = this.stored?.hd_trandate
    if (!former) return day < today() ? ` ${t('Its date has passed: {{day}}.', { day: showDay(day) })}` : ''
    if (former === day && day === today()) return ''
    const text = former === day ? 'Its date stays {{day}}.' : 'Moved from {{former}} to {{day}}.'
    return ` ${t(text, { former: showDay(former), day: showDay(day) })}`
  }

  #paperOf([header, lines]: Saved) {
    return { style: this.kind.receipt, header, lines, width: 30 }
  }

  #shareSaved(saved: Saved) {
    return printToPDF(`${this.openedAt}_${this.kind.name}`, this.#paperOf(saved))
  }

  #isComplete() {
    const { hd_type2, hd_trandate } = this.header
    if (!this.hasDebtor()) return false
    if (!hd_type2) refuse(this.header, 'hd_type2', t('You need to have document type selected to proceed!'))
    else if (hd_trandate && !isDate(hd_trandate)) refuse(this.header, 'hd_trandate', t('Invalid date'))
    else if (!this.lines.rows.length)
      refuse(this.picked, 'product', t(this.stored && this.kind.hasDeliveries ? toCancel : noRows))
    // Also a text whose group is closed may name nobody.
    else return !mark(this.header, this.#rules) && !mark(this.picked, noRules()) && this.areFieldsValid()
    return false
  }

  /** A document over the debtor's limit waits for an approval; the user reads so before it is stored. */
  async #agreeToLimit() {
    // An invoice needs no further credit for what it delivers of an order; free pieces deliver none that is paid for.
    // An address has no room for more products: without them the warning may only come too soon.
    const charged = this.kind.hasDeliveries ? [] : this.#sent.filter((line) => line.promotion_price)
    const sold = [...sumQuantities(charged)].slice(0, 200)
    const { body } = await whileLoading(() =>
      orders.checkCreditLimit({
        rate: 1,
        debtor_no: this.debtor!.dbtr_no,
        bil_date: this.day,
        bill_amt: this.totals.netTotal,
        bil_type: this.kind.doc,
        doc_type: this.header.hd_type2,
        transno: this.stored?.hd_transno ?? 0,
        sold: Object.fromEntries(sold),
        prices: Object.fromEntries(
          sold.map(([product]) => [product, charged.find((line) => line.dt_prdcode === product)!.dt_price]),
        ),
        hd_delto: this.header.hd_delto,
        hd_yourno: this.header.hd_yourno,
      }),
    )
    if (body.status !== 1) return
    await ask(body.Error ?? '', 'warning', [{ text: 'Ok', answer: true }], undefined, {})
  }

  async #store() {
    const { kind, stored } = this
    const header = { ...toRequest(this.header), bill_amt: this.totals.netTotal } as SentHeader
    const lines = this.#sent
    const putBack = salesOrderServices.takeOrdered(this.lines.rows)
    try {
      return await (stored
        ? kind.update({ ...header, ...keyOf(stored) }, lines, this.#requestId)
        : kind.create(header, lines, this.#requestId))
    } catch (failure) {
      if (!isUnreachable(failure)) putBack()
      throw failure
    }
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

  /** Works behind the overlay and tells what fails; answers whether nothing did. */
  #run(
    work: () => Promise<unknown>,
    fail = (failure: unknown) => notyHelper.displayError(failure, t),
  ): Promise<boolean> {
    const done = whileLoading(work).then(
      () => true,
      (failure: unknown) => {
        if (!this.closed) fail(failure)
        return false
      },
    )
    this.#running = Promise.all([this.#running, done])
    return done
  }
}

/** The key of the stored document that an address names. */
function keyIn({ keys, params }: ScreenContext): DocumentKey | undefined {
  const { hd_transno, hd_type1 = '', hd_type2 = '', hd_customer } = params
  return keys.length
    ? { hd_transno: Number(hd_transno), hd_type1, hd_type2, hd_customer: Number(hd_customer) }
    : undefined
}

const noRows = 'You need to have at least 1 rows to proceed!'
const toCancel = 'To cancel this order, set its quantities to 0 instead of removing its lines.'

const keyOf = ({ hd_transno, hd_type1, hd_match_id }: DocumentHeader) => ({ hd_transno, hd_type1, hd_match_id })

/** Which orders an invoice delivers, and what it sells beyond them, so that its user sees when something else was meant. */
function tellDelivered({ delivered, beyond }: Delivering): string {
  if (!delivered) return ''
  const told = delivered.length ? t('Delivers {{orders}}.', { orders: delivered.join(', ') }) : t('Delivers no order.')
  return ` ${told}${beyond ? ` ${t('More than ordered: {{goods}}.', { goods: beyond.join(', ') })}` : ''}`
}

const nameTerm = (term: DocumentDebtor['Term'] = null) => term && `${term.term_code} : ${term.term_name1}`

const areSame = (one: readonly unknown[], other: readonly unknown[]) =>
  one.length === other.length && one.every((line, at) => line === other[at])
