import type { ActionInput, ActionReply } from '../../../common/actions/action.ts'
import type { PosSession } from '../../../common/actions/pos/posCashReg.ts'
import { posRoutes } from '../../../common/actions/pos/posRoutes.ts'
import { PosSaveBill, type TillLine } from '../../../common/actions/pos/posSaveBill.ts'
import { type PaymentType, PosTypeOfPayment, tillProducts } from '../../../common/actions/pos/tillLookUps.ts'
import type { ErrorReply } from '../../../common/actions/replies.ts'
import { InventSalesOrder } from '../../../common/actions/sales/inventSalesOrder.ts'
import { asOnEnglishKeyboard } from '../../../common/rules/asOnEnglishKeyboard.ts'
import { exact, toPlaces } from '../../../common/rules/decimal.ts'
import type { LineTax, PricedProduct } from '../../../common/rules/makeLine.ts'
import { natures, priceTillLine, tillTaxOf, type TillTotals, totalTillBill } from '../../../common/rules/tillBill.ts'
import { HttpFailure } from '../../core/http.ts'
import { guardLeaving } from '../../core/leaving.ts'
import { modalHelper, modals } from '../../core/modals.ts'
import { notices, notyHelper } from '../../core/notices.ts'
import { askAlongside, openScreen } from '../../core/openScreen.ts'
import { RequestId } from '../../core/RequestId.ts'
import { resource } from '../../core/resource.ts'
import { root } from '../../core/root.ts'
import { moveTo, replace } from '../../core/router.ts'
import { Screen } from '../../core/screen.ts'
import { say } from '../../core/spoken.ts'
import { tellUnknown } from '../../core/tellUnknown.ts'
import { t } from '../../core/translations.ts'
import { whileLoading } from '../../core/whileLoading.ts'
import { whileSaving } from '../../core/whileSaving.ts'
import { deviceShell } from '../../device/deviceShell.ts'
import { today } from '../../forms/dates.ts'
import { decodeName } from '../../forms/decodeName.ts'
import { deviceIdentity, findSession, unlessMissing } from './findSession.ts'
import { lostBill, savedBill, tellPayment } from './lostBill.ts'
import { noteMissed } from './missedScans.ts'
import { ProductTiles } from './ProductTiles.ts'
import { ask, askForReturn, warn } from './tillNotices.ts'

export interface PosBillLine {
  /** Tells lines of the same product apart. */
  id: number
  product: PricedProduct
  qty: number
  unit_price: number
  /** Percent. */
  item_discount: number
  amt: number
}

/** Milliseconds in which nobody has read yet what he has to give back. */
const readingTime = 1000

type Missed = () => Promise<boolean | number>

type Payment = Omit<ActionInput<typeof PosSaveBill.create>['pymtDetail'], 'pymt_cashreg_id' | 'pymt_type'>

/** The selling screen of an open counter: one bill after the other. */
export default class MobilePosEntryCtrl extends Screen {
  static refs = ['lines', 'session', 'debtor', 'paymentTypes', 'tiles', 'offered', 'edited', 'paymentType']
  lines: readonly PosBillLine[] = []
  session: PosSession | undefined = undefined
  /** Whom the store's bills are written to; nobody while it has no mapping. */
  debtor: { dbtr_no: number; TaxGroup: LineTax | null } | undefined = undefined
  paymentTypes: readonly PaymentType[] = []
  readonly tiles = new ProductTiles(() => this.debtor?.dbtr_no)
  /** Names that were entered and may mean several products, each with what tells them, until one of them is added. */
  readonly offered = new Map<string, (product: PricedProduct) => boolean>()
  /** What the open slide is about. */
  edited: PosBillLine | undefined = undefined
  paymentType: PaymentType | undefined = undefined
  isSaving = false
  readonly #requestId = new RequestId()
  /** The day of saves that got no answer, and the lines of each: one of them may be stored. */
  #unanswered: { day: string; sent: readonly (readonly PosBillLine[])[] } | undefined
  #lastId = 0
  /** How many bills were cancelled: what was scanned for one of them is on no later one. */
  #cancelled = 0
  /** Whatever changes the bill takes its turn here, so that lines keep the order in which they were scanned. */
  #turn: Promise<unknown> = Promise.resolve()
  #hasWarnedOfTax = false
  /** When the last bill was saved. */
  #savedAt = 0
  /** The product that is being added last; answers whether it is on the bill. */
  #adding: Promise<boolean | undefined> | undefined

  override get hasChanges(): boolean {
    return this.lines.length > 0
  }

  override async open(): Promise<void> {
    const handed = root.viewParams.tillSession as PosSession | undefined
    root.viewParams = {}
    const coming = askAlongside(() =>
      Promise.all([
        handed ? { counter: true, session: handed } : findSession(),
        readDebtor(),
        resource(PosTypeOfPayment).getTypeofPayment(),
        this.tiles.loadCategories(),
      ]),
    )
    if (!(await openScreen(this, { part: 'Till', denied: 'page' }))) return
    const [{ counter, session }, debtor, { data: paymentTypes }] = await whileLoading(() => coming)
    if (this.closed) return
    if (!session) return replace(counter ? posRoutes.opening : posRoutes.start)
    Object.assign(this, { session, debtor, paymentTypes })
    guardLeaving(this, {
      holds: ({ path }) => path !== posRoutes.entry,
      question: 'Are you want to cancel?',
      exit: '/MobilePOS',
    })
    await this.#askAfterLost(session.tcr_no)
  }

  /** Goes to the till's menu without a question. */
  leave(): void {
    moveTo('/MobilePOS')
  }

  /** The totals of the bill with a discount on the whole of it. */
  totalWith(discount = 0): TillTotals {
    const tax = this.debtor?.TaxGroup ?? null
    const lines = this.lines.map(({ amt, product }) => ({ amount: amt, ...tillTaxOf(product, tax) }))
    return totalTillBill(lines, discount).totals
  }

  /**
   * Adds a product by its number, or by a barcode or code given as a text. `missed` may deal with one that doesn't
   * exist, or answer the number of the product that is meant; otherwise the cashier is warned. `scanned` is what of the
   * text a scanner seems to have typed, perhaps behind an older one: it is looked for when there is no such product, at
   * last as an English keyboard would have written it.
   */
  async selectProduct(wanted: number | string, missed?: Missed, scanned?: string): Promise<void> {
    if (!this.debtor) return warn('Please check debtor mapping!')
    const code = scanned && (asOnEnglishKeyboard(scanned) ?? scanned)
    const coming = this.#findFirst(new Set([wanted, scanned, code]))
    coming.catch(() => undefined)
    const cancelled = this.#cancelled
    const adding = this.#inTurn(async () => {
      const found = await coming
      const meant = found ? undefined : await missed?.()
      const product = typeof meant === 'number' ? await this.#findProduct(meant) : found
      if (cancelled !== this.#cancelled) return false
      for (const [text, isMeant] of this.offered) if (product && isMeant(product)) this.offered.delete(text)
      const isBack = product?.prdt_active === 0
      if (isBack && !(await askForReturn(decodeName(product.prdt_name1)))) return false
      if (product) {
        const line = {
          id: ++this.#lastId,
          product,
          qty: isBack ? -1 : 1,
          unit_price: product.prdt_price,
          item_discount: 0,
        }
        this.lines = [...this.lines, withAmount(line)]
        void this.tiles.follow(product)
        say(t('{{name}} added', { name: product.prdt_name1 }))
        this.#warnOfLostTax(product)
      } else if (!meant) {
        const refusal = (unknown: number | string) => t('No product has the code {{code}}.', { code: unknown })
        if (code) tellUnknown(code, refusal)
        else warn(refusal(wanted))
      }
      return Boolean(product)
    })
    this.#adding = adding
    // The reason why it couldn't be looked up names no goods.
    if ((await adding) === undefined && typeof wanted === 'string') noteMissed(code ?? wanted)
    if (this.#adding === adding) this.#adding = undefined
  }

  async scanQR(): Promise<void> {
    if (!root.isDeviceShell) return warn('Device not supported')
    try {
      const text = await deviceShell.scanCode()
      if (text) await this.selectProduct(text)
      else warn('Scanning cancelled')
    } catch (failure) {
      notyHelper.notify(t('Scanning failed: ') + t((failure as Error).message), 'error')
    }
  }

  /** Opens the slide of a line; without one, of the last. While that is still looked up it may turn out not to exist. */
  editItem(line?: PosBillLine): Promise<unknown> {
    const adding = line ? undefined : this.#adding
    return this.#inTurn(async () => {
      if (adding && !(await adding)) return
      this.edited = line ? this.lines.find(({ id }) => id === line.id) : this.lines.at(-1)
      if (this.edited) this.#slide('mobilePosChangeModalCtrl', 'mobilePOSChangeModal')
    })
  }

  onLineEdited(change: Pick<PosBillLine, 'qty' | 'unit_price' | 'item_discount'>): void {
    this.lines = this.lines.map((line) => (line.id === this.edited?.id ? withAmount({ ...line, ...change }) : line))
  }

  deleteItem(): void {
    this.lines = this.lines.filter(({ id }) => id !== this.edited?.id)
    if (!this.lines.length) this.#giveUpBill()
  }

  cancelBill(): void {
    if (!this.lines.length) return warn('Cannot cancel bill with zero items.')
    ask('Cancel Current Bill?', () => {
      this.#cancelled++
      this.#giveUpBill()
    })
  }

  /** Opens the payment slide once everything that was scanned is on the bill. */
  payment(type: PaymentType): Promise<unknown> {
    return this.#inTurn(() => {
      if (!this.lines.length) return warn('You need to have at least 1 row to proceed!')
      if (type.tpop_nature !== natures.cash && type.tpop_nature !== natures.card)
        return warn('The till takes cash and cards only.')
      this.paymentType = type
      const page = type.tpop_nature === natures.card ? 'mobilePOSCreditCardModal' : 'mobilePOSPaymentModal'
      this.#slide('MobilePosPaymentModalCtrl', page)
    })
  }

  /**
   * Stores the bill and begins the next. Answers nothing when it failed; the cashier then knows why. `refused` marks the
   * fields that the service has refused.
   */
  async saveBill(hd_discount: number, payment: Payment, refused: (refusal: Partial<ErrorReply>) => void) {
    if (this.isSaving) return undefined
    this.isSaving = true
    const send = () =>
      whileSaving(() => this.#send(hd_discount, payment)).catch((failure: unknown) => {
        if (failure instanceof HttpFailure) refused(failure.data ?? {})
        throw failure
      })
    const saved = await this.#inTurn(send)
    this.isSaving = false
    return saved
  }

  counterClose(): void {
    const close = () =>
      this.#slide('MobilePosCashRegCloseModalCtrl', 'MobilePosCashRegCloseModal', 'MobilePosCashRegCloseModal')
    if (this.lines.length) ask('This bill is not paid yet. Close the counter all the same?', close)
    else close()
  }

  async #send(hd_discount: number, payment: Payment): Promise<ActionReply<typeof PosSaveBill.create> | undefined> {
    const { lines } = this
    const { tcr_no, timeZone } = this.session!
    // Sent again after midnight it is still the same bill.
    const day = this.#unanswered?.day ?? today(timeZone)
    const bill = {
      billHeader: { hd_trandate: day, hd_discount },
      billDetail: lines.map((line) => ({
        dt_prdcode: line.product.prdt_no,
        dt_qty: line.qty,
        dt_price: line.unit_price,
        dt_percent: line.item_discount,
      })),
      pymtDetail: { ...payment, pymt_type: this.paymentType!.tpop_no, pymt_cashreg_id: tcr_no },
      device_id: await deviceIdentity(),
    }
    if (!(await lostBill.note(this.#requestId, bill))) return undefined
    try {
      const saved = await resource(PosSaveBill).create(bill, this.#requestId)
      void lostBill.forget()
      this.#beginBill()
      this.#savedAt = Date.now()
      return saved
    } catch (failure) {
      const status = failure instanceof HttpFailure ? failure.status : -1
      const stored = failure instanceof HttpFailure && savedBill(failure)
      if (stored) return this.#dropStored(stored, failure)
      if (status < 400 || status >= 500) this.#unanswered = { day, sent: [...(this.#unanswered?.sent ?? []), lines] }
      if (!this.#unanswered) await lostBill.forget()
      if (status === 409) await this.#catchUp()
      // The counter was closed and opened again elsewhere: the bill belongs to its new session.
      if (this.session!.tcr_no !== tcr_no) return this.#send(hd_discount, payment)
      throw failure
    }
  }

  #beginBill(lines: readonly PosBillLine[] = []) {
    this.lines = lines
    this.#unanswered = undefined
    this.#requestId.renew()
  }

  #giveUpBill() {
    this.#beginBill()
    void this.#askAfterLost()
  }

  #askAfterLost(openSession?: number) {
    return this.#inTurn(() => lostBill.settle(this.#requestId, openSession))
  }

  /** An earlier save was stored after all. Its lines must not be sold again; what was added since is still to be paid. */
  async #dropStored([header, paid]: ActionReply<typeof PosSaveBill.create>, failure: unknown): Promise<undefined> {
    const sent = this.#unanswered?.sent ?? []
    const stored = sent.find((lines) => isBillOf(lines, paid)) ?? sent.at(-1) ?? this.lines
    await lostBill.forget()
    this.#beginBill(this.lines.flatMap((line) => restOf(line, stored)))
    modalHelper.close()
    const large = tellPayment(header.hd_amount, header.tpop_nature)
    notyHelper.displayError(failure, t, { timeout: false, layout: 'center', large })
  }

  /** The screen stands open all day: meanwhile a tax may have changed, or the counter have been opened anew. */
  async #catchUp() {
    const { session = this.session } = await findSession()
    // Another counter may be another store's, and nobody has read its name yet.
    if (session?.tcr_id !== this.session!.tcr_id) return
    const [debtor, lines] = await Promise.all([
      readDebtor(),
      Promise.all(
        this.lines.map(async (line) => ({
          ...line,
          product: (await this.#findProduct(line.product.prdt_no)) ?? line.product,
        })),
      ),
    ])
    Object.assign(this, { session, debtor, lines })
  }

  /** The debtor's tax type says how products are taxed. Once a day is enough for those who want it so. */
  #warnOfLostTax(product: PricedProduct) {
    const { vat_type, vat_rate } = tillTaxOf(product, null)
    if (this.#hasWarnedOfTax || this.debtor?.TaxGroup || !vat_rate || vat_type) return
    this.#hasWarnedOfTax = true
    warn('This product bears tax, but none is charged: the debtor of this store has no tax group.', 10_000)
  }

  async #findFirst(ways: ReadonlySet<number | string | undefined>) {
    for (const way of ways) {
      const found = way === undefined ? undefined : await this.#findProduct(way)
      if (found) return found
    }
    return undefined
  }

  #findProduct(wanted: number | string) {
    const asked = {
      prdt_no: String(wanted),
      dbtr_no: this.debtor!.dbtr_no,
      scanned: Number(typeof wanted === 'string'),
    }
    return unlessMissing(resource(InventSalesOrder).getPOSProduct(asked))
  }

  #inTurn<T>(work: () => T | Promise<T>): Promise<T | undefined> {
    const done = this.#turn.then(work).catch((failure: unknown) => {
      notyHelper.displayError(failure, t)
      return undefined
    })
    this.#turn = done
    return done
  }

  #slide(controller: string, page: string, id = controller) {
    if (this.closed || modals.open.length) return
    // The last customer's change must not stand over this one's bill. What was typed ahead hides it from nobody.
    if (notices.current?.type === 'success' && Date.now() - this.#savedAt > readingTime) notyHelper.close()
    modalHelper.showModal({ id, controller, templateUrl: `mobilePOS/${page}`, opener: this })
  }
}

const withAmount = (line: Omit<PosBillLine, 'amt'>): PosBillLine => ({
  ...line,
  amt: priceTillLine(line.qty, line.unit_price, line.item_discount).amount,
})

const isBillOf = (lines: readonly PosBillLine[], paid: readonly TillLine[]) =>
  lines.length === paid.length &&
  lines.every(
    ({ product, qty, amt }, at) =>
      product.prdt_code === paid[at]!.dt_sorting && qty === paid[at]!.dt_qty && amt === paid[at]!.dt_amount,
  )

/** What a line has more than it had when it was paid. */
function restOf(line: PosBillLine, paid: readonly PosBillLine[]): PosBillLine[] {
  const before = paid.find(({ id }) => id === line.id)
  if (!before) return [line]
  const qty = toPlaces(exact(line.qty).minus(before.qty), 3)
  return qty * line.qty > 0 ? [withAmount({ ...line, qty })] : []
}

async function readDebtor() {
  const [mapping] = (await resource(tillProducts).getMappingPOSDebtor({ uuid: await deviceIdentity() })).data
  return mapping && resource(InventSalesOrder).getDebtor({ dbtr_no: mapping.mv_target_key1 })
}
