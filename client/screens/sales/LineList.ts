import { makeObservable, observableRef } from 'mobx'
import { InventSalesOrder } from '../../../common/actions/sales/inventSalesOrder.ts'
import { KestrovaAPIChecking } from '../../../common/actions/sales/kestrovaAPIChecking.ts'
import {
  changeLine,
  discountLine,
  piecesOf,
  type SalesDocumentLine,
  takeLastPrices,
  takePromotion,
} from '../../../common/rules/documentLine.ts'
import { makeLine, makeSecondNameLine, type PricedProduct, taxOf } from '../../../common/rules/makeLine.ts'
import { withItsTexts, withStoredTax } from '../../../common/rules/storedLines.ts'
import type { CartItem } from '../../core/cart.ts'
import { notyHelper } from '../../core/notices.ts'
import { say } from '../../core/spoken.ts'
import { t } from '../../core/translations.ts'
import { resource } from '../../core/resource.ts'
import { findTroubles, tellTroubles, type Trouble } from './findTroubles.ts'
import type { LineBasis } from './LineBasis.ts'
import { salesOrderServices } from './salesOrderServices.ts'

const orders = resource(InventSalesOrder)
const checks = resource(KestrovaAPIChecking)

/** The lines of a document on screen. A line never changes: another one takes its place. */
export class LineList {
  /** The newest on top. */
  rows: readonly SalesDocumentLine[] = []
  /** What keeps the document from being saved as it stands; it goes with the line that it is about. */
  troubles: readonly Trouble[] = []
  readonly #basis: LineBasis
  /** Lines whose checks have no answer yet. */
  readonly #checking = new Set<SalesDocumentLine>()
  /** How many products have been entered. */
  #entered = 0

  constructor(basis: LineBasis) {
    this.#basis = basis
    makeObservable(this, { rows: observableRef, troubles: observableRef })
  }

  /** Puts the lines of a stored document in place. */
  open(rows: readonly SalesDocumentLine[]): void {
    this.#show(rows)
  }

  /** Adds a product at the debtor's price, found by its number, its barcode or its code. */
  async add(product: number | string): Promise<void> {
    const entered = ++this.#entered
    const made = (await this.#make(product, 1)).map((line) => ({ ...line, entered }))
    this.#put(made)
    say(t('{{name}} added', { name: made.at(-1)!.prdt_code }))
  }

  /**
   * Adds products as they lie in the cart, the last one on top. Fails after the others are added when one can't be had.
   */
  async loadCartIntoOrder(items: readonly CartItem[]): Promise<void> {
    const asked = await Promise.allSettled(
      items.map(({ id }) => orders.getProductWithoutDebtor({ prdt_no: String(id) })),
    )
    const added = asked.flatMap((answer, at) =>
      answer.status === 'fulfilled' ? [this.#take(items[at]!, answer.value)] : [],
    )
    this.#put(added.toReversed().flat())
    const failed = asked.find(({ status }) => status === 'rejected') as PromiseRejectedResult | undefined
    if (failed) throw failed.reason
  }

  /**
   * Makes every line anew, at the prices of the debtor and the day that have been chosen since. What somebody has typed
   * stays.
   */
  async renew(): Promise<void> {
    const before = this.rows
    const products = before.filter(({ prdt_no }) => prdt_no)
    const renewed = await Promise.all(
      products.map(async (old) => {
        const made = await this.#make(old.prdt_no, old.qty, old)
        return made.map((line) => ({ ...(line.prdt_no ? keepTyped(line, old) : line), entered: old.entered }))
      }),
    )
    // Some are faster with the next product than the new prices.
    const added = this.rows.filter((row) => !before.includes(row))
    this.#show([...added, ...renewed.flat()])
    void this.#check(renewed.flat())
  }

  /** Gives every line the tax that its product bears by now. */
  async takeTaxes(): Promise<void> {
    const lines = this.rows.filter(({ prdt_no }) => prdt_no)
    const products = await Promise.all(lines.map(({ prdt_no }) => this.#read(prdt_no)))
    lines.forEach((line, at) => {
      const { prdt_discountable, prdt_taxable } = products[at]!
      this.replace(line, { ...line, ...taxOf(products[at]!), prdt_discountable, prdt_taxable })
    })
  }

  replace(old: SalesDocumentLine, line: SalesDocumentLine): void {
    if (old.cart) salesOrderServices.follow(old, line)
    const isSoldAlike = (['qty', 'prdt_unit', 'unit_price', 'foc'] as const).every(
      (field) => old[field] === line[field],
    )
    if (isSoldAlike)
      this.troubles = this.troubles.map((trouble) => (trouble.line === old ? { ...trouble, line } : trouble))
    this.#show(this.rows.map((row) => (row === old ? line : row)))
    // An answer about a line that is gone by then concerns nobody.
    if (!isSoldAlike || this.#checking.has(old)) this.#checkWithOthers(line.prdt_no, [line])
  }

  remove(line: SalesDocumentLine): void {
    const gone = withItsTexts(line, this.rows)
    // The next order would begin with it again. What was added beside the cart, such as a free piece, leaves that alone.
    if (line.cart) salesOrderServices.follow(line, { ...line, qty: 0 })
    this.#show(this.rows.filter((row) => !gone.includes(row)))
    this.#checkWithOthers(line.prdt_no)
  }

  /** Another document type may sell from another store, or at any price. */
  checkAgain(): void {
    this.troubles = []
    void this.#check(this.rows)
  }

  /** Answers overtake each other; on paper the lines stand as they were entered. */
  #put(added: readonly SalesDocumentLine[]) {
    const { entered = 0 } = added[0] ?? {}
    const place = this.rows.findLastIndex((row) => (row.entered ?? 0) > entered) + 1
    this.#show([...this.rows.slice(0, place), ...added, ...this.rows.slice(place)])
    void this.#check(added)
  }

  #show(rows: readonly SalesDocumentLine[]) {
    this.rows = rows
    this.troubles = this.troubles.filter(({ line }) => rows.includes(line))
  }

  /** The line of a product in the unit in which it was picked. No debtor's prices hold yet. */
  #take({ qty, unit, price, repkQty }: CartItem, product: PricedProduct): SalesDocumentLine[] {
    const picked = { prdt_unit: unit, unit_size: repkQty, unit_price: Number(price) }
    const line = keepUnit(makeLine(product, qty, this.#basis, unit), picked)
    return this.#named({ ...line, cart: salesOrderServices.getOrder() }, product)
  }

  /**
   * The line of a product with the debtor's best price, and the one that says its second name above it. What is made
   * anew stays in its unit.
   */
  async #make(wanted: number | string, quantity: number, old?: SalesDocumentLine): Promise<SalesDocumentLine[]> {
    const { debtor, settings, day: pricedFor } = this.#basis
    const terms = { dbtr_price_category: debtor!.dbtr_price_category, settings }
    const asked = this.#read(wanted)
    // The number of a chosen product is known, and mostly its unit too, so its prices needn't wait for it.
    const number = typeof wanted === 'number' ? wanted : asked.then(({ prdt_no }) => prdt_no)
    const size =
      old || !settings.hasRepacking ? (old?.unit_size ?? 1) : asked.then(({ Repack }) => Repack?.repk_qty ?? 1)
    // The size is awaited here, too: of a code that no product has, nothing else asks for it.
    const [product, { last, promotion }] = await Promise.all([asked, this.#findPrices(number, quantity, size), size])
    let line = makeLine(product, quantity, terms, old?.prdt_unit)
    // What has been agreed with the debtor stands above what he paid last.
    if (last && product.isCustomerPreplanPrice !== 1) line = takeLastPrices(line, last)
    const priced = takePromotion(old ? keepUnit(line, old) : line, promotion)
    return this.#named({ ...priced, pricedFor }, product)
  }

  /** A product with the debtor's prices, and the tax with which the document has stored it. */
  async #read(product: number | string): Promise<PricedProduct> {
    const { debtor, storedLines, day } = this.#basis
    const found = await orders.getProduct({
      prdt_no: String(product),
      dbtr_no: debtor!.dbtr_no,
      bill_date: day,
      scanned: Number(typeof product === 'string'),
    })
    return withStoredTax(found, storedLines)
  }

  async #findPrices(number: number | Promise<number>, qty: number, size: number | Promise<number>) {
    const { kind, settings, day, debtor } = this.#basis
    const prdt_no = await number
    if (!settings.hasServerChecks) return {}
    const terms = { prdt_no, dbtr_no: debtor!.dbtr_no, bill_date: day }
    const [last, promotion] = await Promise.all([
      kind.hasLastPrices ? checks.lastSalesPrice(terms) : undefined,
      Promise.resolve(size).then((unit_size) =>
        checks.getPromotionPrice({ ...terms, qty: piecesOf({ qty, unit_size }) }),
      ),
    ])
    return { last: last?.body.last_prices, promotion: promotion.body.final_price }
  }

  #named(line: SalesDocumentLine, product: PricedProduct): SalesDocumentLine[] {
    const name = this.#basis.hasSecondNames && product.prdt_name2
    return name ? [makeSecondNameLine(line, product, name), line] : [line]
  }

  /** Lines of one product share its stock: what one gives up may be enough for another. */
  #checkWithOthers(product: number, lines: readonly SalesDocumentLine[] = []) {
    const isOther = ({ line }: Trouble) => line.prdt_no === product
    const others = this.troubles.filter(isOther).map(({ line }) => line)
    this.troubles = this.troubles.filter((trouble) => !isOther(trouble))
    void this.#check([...new Set([...lines, ...others])])
  }

  /** Lines that are gone when the answer comes concern nobody. */
  async #check(lines: readonly SalesDocumentLine[]): Promise<void> {
    if (!this.#basis.settings.hasServerChecks) return
    for (const line of lines) this.#checking.add(line)
    const { hd_type2 } = this.#basis.header
    try {
      const found = (await Promise.all(lines.map((line) => findTroubles(this.#basis, line, this.rows)))).flat()
      if (this.#basis.closed || this.#basis.header.hd_type2 !== hd_type2) return
      const troubles = found.filter(({ line }) => this.rows.includes(line))
      this.troubles = [...this.troubles, ...troubles]
      tellTroubles(troubles)
    } catch (failure) {
      if (!this.#basis.closed) notyHelper.displayError(failure, t)
    } finally {
      for (const line of lines) this.#checking.delete(line)
    }
  }
}

/** The line at its new price, but for what has been typed into the old one. */
function keepTyped(made: SalesDocumentLine, old: SalesDocumentLine): SalesDocumentLine {
  const { isPriceTyped, foc, dt_price_net, dt_percent, dt_userdefine1, cart } = old
  const free = foc ? changeLine(made, { foc }) : made
  const line = isPriceTyped ? { ...changeLine(free, { unit_price: old.unit_price }), isPriceTyped } : free
  const isAsMuch = line.unit_price === old.unit_price
  const discount = isAsMuch ? { amount: -dt_price_net } : { percent: dt_percent }
  return { ...(dt_price_net ? discountLine(line, discount) : line), dt_userdefine1, cart }
}

type Picked = Pick<SalesDocumentLine, 'prdt_unit' | 'unit_size' | 'unit_price'>

/** Where a product is no longer sold in the unit in which it was picked, its line keeps that, and the price. */
const keepUnit = (line: SalesDocumentLine, { prdt_unit, unit_size, unit_price }: Picked) =>
  line.prdt_unit === prdt_unit ? line : changeLine({ ...line, prdt_unit, unit_size, repk_no: 0 }, { unit_price })
