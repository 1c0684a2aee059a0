import dayjs from 'dayjs'
import { type DocumentDebtor, type DocumentHeader, InventSalesOrder } from '../../../common/actions/inventSalesOrder.ts'
import { KestrovaAPIChecking } from '../../../common/actions/kestrovaAPIChecking.ts'
import { ReportSalesMan } from '../../../common/actions/reportSalesMan.ts'
import { computeTotals, type DocumentTotals } from '../../../common/rules/computeTotals.ts'
import type { DocumentLine } from '../../../common/rules/documentLine.ts'
import { type DocumentSettings, readDocumentSettings } from '../../../common/rules/documentSettings.ts'
import { readLines } from '../../../common/rules/storedLines.ts'
import { isPublicPage } from '../../core/guard.ts'
import { modalHelper } from '../../core/modals.ts'
import { notyHelper } from '../../core/notices.ts'
import { openScreen } from '../../core/openScreen.ts'
import { root } from '../../core/root.ts'
import { guardLeaving, redirect } from '../../core/router.ts'
import { Screen, type ScreenContext } from '../../core/screen.ts'
import { t } from '../../core/translations.ts'
import { whileLoading } from '../../core/whileLoading.ts'
import { deviceShell } from '../../device/deviceShell.ts'
import { entityResource, resource } from '../../resources/resource.ts'
import { deliveryAddresses, toAddress } from './deliveryAddresses.ts'
import { type DocumentKey, type DocumentKind, documentKinds } from './documentKinds.ts'
import { copyDebtor, type DebtorTexts, type EntryHeader, forgetDebtor, joinAddress, newHeader, readHeader } from './entryHeader.ts'
import { type LineBasis, LineList } from './LineList.ts'
import { type EntrySettings, readEntrySettings } from './readEntrySettings.ts'
import { type AfterSave, saveDocument } from './saveDocument.ts'
import { salesOrderServices } from './salesOrderServices.ts'

const orders = resource(InventSalesOrder)
const salesmen = resource(ReportSalesMan)
const types = entityResource<{ bilctrl_desc: string; bilctrl_price_change: number }>('BillControl', [])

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
  /** Right on the route; "1" means read only. */
  permission = ''
  /** Begins the name of its PDF file. */
  readonly openedAt = dayjs().format('YYMMDD_HH:mmA')
  /** The one salesman for whom the user sells. */
  #ownSalesman: number | null = null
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
    this.permission = opened.permission
    this.#release = guardLeaving(({ screen, page }) => screen === `${this.kind.name}Ctrl` || isPublicPage(page) || this.#askToLeave())
    await this.#run(() => (this.context.keys.length ? this.#openStored() : this.#startNew()))
  }

  override close(): void {
    super.close()
    this.#release()
  }

  async submitForm(after: AfterSave): Promise<void> {
    if (this.#isSaving) return
    this.#isSaving = true
    await this.#running
    await saveDocument(this, after)
    this.#isSaving = false
  }

  /** The type decides whether products get their second names, and whether prices can be changed. */
  async chooseType(): Promise<void> {
    await this.#run(() => this.#readType())
  }

  /** Takes over the addresses, terms and prices of the chosen debtor. */
  async chooseDebtor(): Promise<void> {
    const chosen = this.header.hd_customer
    this.debtor = undefined
    // His term stays in sight until there is another one.
    Object.assign(this.texts, { address: null, email: null, phone: null, delivery: null })
    if (!chosen) return void Object.assign(this.header, forgetDebtor())
    await this.#run(async () => {
      const debtor = await orders.getDebtor({ dbtr_no: chosen })
      Object.assign(this.header, copyDebtor(debtor))
      this.#showDebtor(debtor)
      const delivery = this.#showDelivery(debtor.dbtr_to_address)
      await Promise.all([this.#setSalesman(this.#ownSalesman ?? debtor.dbtr_salesman_no), delivery])
      const address = await delivery
      if (address?.dlto_del1) Object.assign(this.header, toAddress(address))
      // Lines from the cart have had no debtor's prices yet.
      if (this.settings.hasServerChecks) await this.lines.renew()
    })
  }

  /** Without a choice of his own the user sells for the debtor's salesman. */
  async chooseSalesman(): Promise<void> {
    if (!this.header.hd_salesman) await this.#run(() => this.#setSalesman(this.debtor?.dbtr_salesman_no))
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

  async #startNew() {
    const { kind } = this
    const [{ isSortedByKey: _, ...settings }, { data: offered }, { data: sellers }] = await Promise.all([
      readEntrySettings(kind.sortSetting),
      orders.getBillCtrlDocList({ where: kind.types }),
      salesmen.getRow(),
    ])
    Object.assign(this, settings)
    this.header.hd_type2 = offered[0]?.bilctrl_name ?? ''
    if (sellers.length === 1) this.#ownSalesman = sellers[0]!.slmn_no
    await Promise.all([this.#readType(), this.#setSalesman(this.#ownSalesman)])
    if (kind.hasCart) await this.lines.import(salesOrderServices.getProducts().filter(({ qty }) => qty))
  }

  async #openStored() {
    const { kind } = this
    const { hd_transno, hd_type1 = '', hd_type2 = '', hd_customer } = this.context.params
    const key: DocumentKey = { hd_transno: Number(hd_transno), hd_type1, hd_type2, hd_customer: Number(hd_customer) }
    const [{ isSortedByKey, ...settings }, stored, { data, products }, debtor, isTakenOver] = await Promise.all([
      readEntrySettings(kind.sortSetting),
      kind.readHeader(key),
      kind.readLines(key),
      orders.getDebtor({ dbtr_no: key.hd_customer }),
      kind.isTakenOver(key),
    ])
    Object.assign(this, { ...settings, stored, isTakenOver })
    Object.assign(this.header, readHeader(stored), { hd_customer: debtor.dbtr_no })
    this.#showDebtor(debtor)
    Object.assign(this.texts, { address: joinAddress(stored), phone: stored.hd_o_tel })
    await Promise.all([this.#readType(), this.#setSalesman(stored.hd_salesman), this.#showDelivery(stored.hd_delto)])
    const lines = readLines(data, products, { settings: this.settings, dbtr_price_category: debtor.dbtr_price_category })
    this.lines.open(isSortedByKey ? lines.toSorted((one, other) => (one.dt_sorting ?? '').localeCompare(other.dt_sorting ?? '')) : lines)
  }

  async #readType() {
    const { kind, header, settings } = this
    const key = { bilctrl_doc: kind.doc, bilctrl_name: header.hd_type2 }
    const [{ data }, names] = await Promise.all([
      types.search(key),
      settings.hasServerChecks ? resource(KestrovaAPIChecking).checkPrdtName2Insert({ doctype: header.hd_type2, billtype: kind.doc }) : undefined,
    ])
    const [type] = data.rows
    header._display_hd_type2 = type?.bilctrl_desc ?? ''
    this.isPriceLocked = Boolean(type?.bilctrl_price_change)
    this.hasSecondNames = names?.data.auto_insert === '1'
  }

  #showDebtor(debtor: DocumentDebtor) {
    const { dbtr_code, dbtr_name1, Term } = debtor
    this.debtor = debtor
    this.header._display_hd_customer = `${dbtr_code} : ${dbtr_name1}`
    const address = joinAddress(copyDebtor(debtor))
    Object.assign(this.texts, { address, email: debtor.dbtr_email, phone: debtor.dbtr_off_tel, term: Term && `${Term.term_code} : ${Term.term_name1}` })
  }

  async #showDelivery(number: number | null) {
    const address = number ? await deliveryAddresses.getRow({ dlto_no: number }) : undefined
    this.texts.delivery = address ? joinAddress(toAddress(address)) : null
    return address
  }

  async #setSalesman(number: number | null = null) {
    const found = number ? await salesmen.getSalesman({ slmn_no: number }) : undefined
    Object.assign(this.header, { hd_salesman: number, _display_hd_salesman: found?.data[0]?.display_name ?? '' })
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
