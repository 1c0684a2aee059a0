import { KestrovaAPIChecking } from '../../../common/actions/sales/kestrovaAPIChecking.ts'
import type { Fault } from '../../../common/rules/checkFigure.ts'
import { exact } from '../../../common/rules/decimal.ts'
import {
  changeLine,
  chooseUnit,
  discountLine,
  piecesOf,
  type SalesDocumentLine,
  refuseDiscount,
  takePromotion,
  tellDelivered,
} from '../../../common/rules/documentLine.ts'
import { closeModalPage } from '../../core/leaving.ts'
import { modalHelper } from '../../core/modals.ts'
import { notyHelper } from '../../core/notices.ts'
import { plainFigure } from '../../core/numbers.ts'
import { root } from '../../core/root.ts'
import { Screen, type ScreenContext } from '../../core/screen.ts'
import { t } from '../../core/translations.ts'
import { resource } from '../../core/resource.ts'
import { whileLoading } from '../../core/whileLoading.ts'
import { isEdited } from '../../forms/edits.ts'
import { checkTyped, findUnclear } from '../../forms/readFigure.ts'
import { describeFault, refuse } from '../../forms/validation.ts'
import type DocumentEntryCtrl from './DocumentEntryCtrl.ts'

/** Figures of a line that the user types. */
const typedFields = ['qty', 'unit_price', 'dt_percent', 'discount'] as const

/** Figures of a line that the user may change. */
export type LineField = (typeof typedFields)[number] | 'unit' | 'foc'

/** Changes one line of a document, which takes it over with "Save" only. */
export default class DocumentLineCtrl extends Screen {
  static refs = ['opened', 'line', 'endedDiscount', 'endedPrice']
  readonly document: DocumentEntryCtrl
  /** The line as it came. */
  readonly opened: SalesDocumentLine
  /** The line as it would be taken over now. */
  line: SalesDocumentLine
  /** What the fields hold: texts while they are typed, else the line's figures. */
  fields: Record<string, unknown>
  /** The percentage that another quantity, unit or price has ended, until a discount is typed. */
  endedDiscount = 0
  /**
   * The price, other than its unit's own, that another unit has ended, or that of a promotion for which too few are left,
   * until one is typed.
   */
  endedPrice: { unit: string; price: number } | undefined
  /** The question for a promotion that is still to be answered. */
  #promotion: Promise<void> | undefined
  /** The box with which the line's discount was given. */
  #discounted: 'dt_percent' | 'discount' | undefined

  constructor(context: ScreenContext) {
    super(context)
    this.document = context.opener as DocumentEntryCtrl
    this.opened = this.document.edited!
    this.line = this.opened
    this.fields = { ...figuresOf(this.line), dt_userdefine1: this.line.dt_userdefine1 }
  }

  override get hasChanges(): boolean {
    return isEdited(this)
  }

  /** The line's own figures. A locked box shows them, whatever was typed there before. */
  get figures(): Record<string, unknown> {
    return figuresOf(this.line)
  }

  /** A free line has neither price nor discount. */
  isLocked(field: LineField): boolean {
    if (field === 'unit_price') return this.document.isPriceLocked || this.#isGift
    return this.line.foc && (field === 'dt_percent' || field === 'discount')
  }

  /** Where nothing is given away, a stored line that costs nothing only lacks its price. */
  get #isGift(): boolean {
    return this.line.foc && this.document.lineFields.isFree
  }

  /** What is wrong with a field. */
  findProblem(field: LineField): Fault | undefined {
    return this.isLocked(field) ? undefined : this.#findFault(field)
  }

  #findFault(field: LineField): Fault | undefined {
    const { line, opened } = this
    const typed = this.#read(field)
    const unclear = typeof typed === 'string' && findUnclear(typed)
    if (unclear) return unclear
    // Stored quantities may have decimals; typed ones have none, but to give up the rest of what a scale has weighed.
    if (field === 'qty') {
      const isDelivered = isNumber(typed) && piecesOf({ ...line, qty: Number(typed) }) === line.delivered_qty
      const isSound = typed === opened.qty || isDelivered || /^\d+$/.test(String(typed))
      if (isSound) return undefined
      // At the till the same goods come back by a quantity below 0.
      return Number(typed) < 0
        ? 'Goods that come back have a minus before their price.'
        : 'Quantity is not in correct format'
    }
    if (field === 'unit_price') return isNumber(typed) ? undefined : 'Unit Price is not in correct format'
    if (typed && !isNumber(typed)) return 'Please input data only number.'
    if (!Number(typed)) return undefined
    if (field === 'dt_percent') return refuseDiscount(line, { percent: Number(typed) })
    return field === 'discount' ? refuseDiscount(line, { amount: Number(typed) }) : undefined
  }

  /**
   * Works the line out anew after the user has changed a field. What can't be right leaves the line as it was, and stays
   * in its box until it is corrected, whatever else changes.
   */
  change(field: LineField): void {
    if (this.findProblem(field)) return
    const refused = this.#refused
    if (field === 'unit') this.endedPrice ??= agreedPriceOf(this.line)
    if (field === 'unit_price') this.endedPrice = undefined
    this.#discounted = field === 'dt_percent' || field === 'discount' ? field : undefined
    this.endedDiscount = this.#discounted || field === 'foc' ? 0 : this.line.dt_percent || this.endedDiscount
    this.#show(this.#applied(field), refused, field)
    if (field === 'qty' || field === 'unit') this.#promotion = this.#findPromotion()
  }

  /** Answers whether the document has taken the line over. */
  async editItem(): Promise<boolean> {
    // Whoever sees nothing happen closes the slide and changes the line anew, which this save would undo.
    await whileLoading(async () => this.#promotion)
    if (this.closed) return false
    const wrong = typedFields.find((field) => this.findProblem(field))
    if (wrong) {
      refuse(this.fields, wrong, describeFault(this.findProblem(wrong)!))
      return false
    }
    this.document.lines.replace(this.opened, {
      ...this.line,
      dt_userdefine1: this.fields.dt_userdefine1 as string | null,
    })
    modalHelper.close(this.context.modalName)
    return true
  }

  /** Fingers slip: on a phone the user is asked first. */
  deleteItem(): void {
    if (!root.isDeviceShell) return this.#remove()
    const buttons = [
      { text: t('Yes'), danger: true, press: () => this.#remove() },
      { text: t('Close'), press: () => undefined },
    ]
    notyHelper.notify(t('Are you sure you want to delete?'), 'alert', { layout: 'center', timeout: false, buttons })
  }

  closeModal(): void {
    closeModalPage(this.context.modalName!)
  }

  /** The boxes whose text can't be taken. */
  get #refused(): LineField[] {
    return typedFields.filter((field) => this.#findFault(field))
  }

  /** Shows a line that was worked out anew. The boxes named `typed` keep their texts, and count where these now fit. */
  #show(line: SalesDocumentLine, typed: readonly LineField[], changed?: LineField) {
    this.line = line
    // A discount that was more than the price may fit the new one.
    for (const field of typed) if (!this.#findFault(field)) this.line = this.#applied(field)
    const kept: readonly (string | undefined)[] = [...typed, changed]
    for (const [field, figure] of Object.entries(this.figures)) if (!kept.includes(field)) this.fields[field] = figure
  }

  #read(field: LineField): unknown {
    const typed = this.fields[field]
    return typeof typed === 'string' ? plainFigure(typed) : typed
  }

  #applied(field: LineField): SalesDocumentLine {
    const { line } = this
    const value = Number(this.#read(field))
    if (field === 'unit') return chooseUnit(line, line.units[value]!)
    if (field === 'foc') return changeLine(line, { foc: value === 1 })
    if (field === 'dt_percent') return discountLine(line, { percent: value })
    if (field === 'discount') return discountLine(line, { amount: value })
    if (field === 'unit_price') {
      const isPriceTyped = line.isPriceTyped || value !== line.unit_price
      return { ...changeLine(line, { unit_price: value, foc: this.#isGift }), isPriceTyped }
    }
    return changeLine(line, { qty: value })
  }

  #remove() {
    const { document, opened } = this
    document.lines.remove(opened)
    modalHelper.close(this.context.modalName)
  }

  /** Another quantity may belong to a promotion. An answer to an older one is dropped, and a typed price stays. */
  async #findPromotion() {
    const { line, document } = this
    if (!document.settings.hasServerChecks || !document.debtor || !line.prdt_no || line.foc || line.qty < 1) return
    const pieces = piecesOf(line)
    const terms = { prdt_no: line.prdt_no, dbtr_no: document.debtor.dbtr_no, bill_date: document.day }
    const ask = async (qty: number) =>
      (await resource(KestrovaAPIChecking).getPromotionPrice({ ...terms, qty })).body.final_price
    const promised = document.storedLines.find((row) => row.dt_promotion && row.dt_transeqno === line.transeqno)
    try {
      const [offered, still] = await Promise.all([ask(pieces), promised && ask(promised.dt_qty)])
      if (piecesOf(this.line) !== pieces || this.line.isPriceTyped || this.line.foc) return
      // Whoever has ordered in a promotion keeps its price when that is over, or the order is put off until then.
      const price = promised?.dt_price ?? Infinity
      const isOver = promised && (still ?? Infinity) > price
      const priced = takePromotion(this.line, isOver ? Math.min(price, offered ?? price) : offered)
      const { promotion, prdt_unit: unit, unit_price } = this.opened
      if (promotion) this.endedPrice = isDearer(priced, this.opened) ? { unit, price: unit_price } : undefined
      // A discount may have been typed meanwhile.
      if (priced.unit_price === this.line.unit_price) this.line = priced
      else this.#show(priced, [...this.#refused, ...(this.#discounted ? [this.#discounted] : [])])
    } catch (failure) {
      notyHelper.displayError(failure, t)
    }
  }
}

const figuresOf = (line: SalesDocumentLine): Record<LineField | 'price' | 'delivered', unknown> => ({
  qty: line.qty,
  unit: String(line.units.findIndex(({ repk_unit }) => repk_unit === line.prdt_unit)),
  unit_price: line.foc ? 0 : line.unit_price,
  dt_percent: line.dt_percent || '',
  discount: -line.dt_price_net || '',
  foc: line.foc ? '1' : '0',
  price: line.price,
  delivered: tellDelivered(line),
})

/** What somebody has agreed for a unit in place of its own price, at which its empties may come back, too. */
function agreedPriceOf({ units, prdt_unit: unit, own_price: price, foc }: SalesDocumentLine) {
  const own = units.find(({ repk_unit }) => repk_unit === unit)
  return own && own.repk_price !== Math.abs(price) && !foc ? { unit, price } : undefined
}

/** Whether a piece costs more than it did. */
const isDearer = (line: SalesDocumentLine, before: SalesDocumentLine) =>
  exact(line.unit_price).times(before.unit_size).gt(exact(before.unit_price).times(line.unit_size))

const isNumber = (typed: unknown) => typeof typed === 'number' || !checkTyped(typed, { signed: true, places: 20 })
