import { toPlaces, zero } from '../../../../common/rules/decimal.ts'
import { numberMonth } from '../../../../common/rules/numberMonth.ts'
import type { Db } from '../../../database/database.ts'
import type { Sql } from '../../../database/sql.ts'
import {
  type Bill,
  lastDayOf,
  nameOf,
  numbersOf,
  type OpenOrder,
  partsOf,
  placeOf,
  referenceOf,
  referencesIn,
  type Taking,
  textsOf,
  wordsIn,
  wordsOf,
} from './delivery.ts'
import { followDeliveries } from './followDeliveries.ts'
import {
  addTo,
  findListed,
  type Goods,
  goodsOf,
  isBack,
  joinUnpriced,
  type Line,
  type Price,
  type PricedQuantities,
  priceGoods,
  subtract,
  sumOf,
  sumPriced,
} from './goods.ts'
import { readOpenOrders, readTakings } from './readOpenOrders.ts'
import { type Share, shareLines } from './shareLines.ts'
import { findNumber, hasName, hasReference, isDue, isForOther, isNamed } from './signs.ts'
import { dropTakings, writeOrderStates, writeTakings } from './writeDeliveries.ts'

interface Known {
  /** Base units that its lines ask for, and those that bills have taken. */
  ordered: PricedQuantities
  delivered: Map<Goods, Map<Price, number>>
  /** What it has at list prices. */
  listed: ReadonlySet<string>
  /** Those that its reference lists, if several. */
  numbers: readonly string[]
  /** What a bill may bear of its reference, once one has asked: there are hundreds of orders, and each of its lines asks. */
  parts?: ReadonlySet<string>
  /** The lines of the bills that have taken some of it, and those that may be changed yet. */
  sold: readonly Line[]
  bills: Set<Bill>
  /** As stored: what it counts for against the debtor's limit, and its backorders; undefined when they must be stored. */
  counted: number
  backorders?: string
}

/** An order's turn to be delivered by a bill, with what it has at prices that fit. */
interface Turn {
  order: OpenOrder
  isFitting: (goods: Goods, ordered: Price, price: Price) => boolean
}

/**
 * Some parties' orders while bills deliver them, one after the other, each those that it was likeliest written for
 * (`#rank`). A changed one takes only what it sells more than before, and puts back what it took last where it sells
 * less. What it sells at another price, or sends elsewhere, stays with its order unless another one fits better.
 */
export class OpenOrders {
  readonly #all = new Map<OpenOrder, Known>()
  /** By party and goods, in the order in which they are delivered; an order leaves when it has nothing left of them. */
  readonly #queues = new Map<string, OpenOrder[]>()
  /** What bills have taken, each in its order. */
  readonly #taken = new Map<Bill, readonly Taking[]>()
  /** Parties with the names, beside their own, in which somebody orders there. */
  readonly #buyers = new Set<string>()
  /** By party, what it has ordered under of all that its bills bear; none where these have references of their own. */
  readonly #references = new Map<number, ReadonlySet<string>>()
  /** What a party itself is called: a sale bears that where nobody has typed another name. */
  readonly #names = new Map<number, string | null>()
  /** By party and "Your Ref.", what `#borneBy` has found: each order asks, and a month's invoice takes hundreds. */
  readonly #borne = new Map<string, readonly string[]>()
  /** The stored takings that no longer hold. */
  readonly #dropped: { bill: Bill; no: number }[] = []
  readonly #moved = new Set<OpenOrder>()

  /** Reads, under the books' lock, what these bills may deliver, and what changed ones have taken so far. */
  static async of(db: Db, bills: readonly Bill[]): Promise<OpenOrders> {
    const orders = new OpenOrders()
    const changed = bills.filter(({ header }) => header.hd_transno)
    const [open, takings] = await Promise.all([
      readOpenOrders(db, bills),
      Promise.all(changed.map(({ header }) => readTakings(db, header))),
    ])
    const known = new Map<string, OpenOrder>()
    for (const { lines, delivered, sold, key, own, buyers, references, ...header } of open) {
      orders.#names.set(header.hd_customer, own)
      for (const name of buyers) orders.#buyers.add(`${header.hd_customer} ${name}`)
      if (references.length) orders.#references.set(header.hd_customer, new Set(references))
      const order = { header, lines }
      known.set(key, order)
      orders.add(order, sumPriced(delivered), sold, writeBackorders(lines))
    }
    for (const [place, bill] of changed.entries()) {
      const taken = takings[place]!.map(({ orderKey, ...taking }) => ({ ...taking, order: known.get(orderKey) }))
      orders.#taken.set(bill, taken)
      for (const { order } of taken) if (order) orders.#note(order, bill)
    }
    orders.#follow()
    return orders
  }

  /** Adds an order of which so much is `delivered`, and the `backorders` as which it is stored. */
  add(
    order: OpenOrder,
    delivered: Known['delivered'] = new Map(),
    sold: Known['sold'] = [],
    backorders?: string,
  ): void {
    const { hd_type1, hd_undelivered: counted = 0 } = order.header
    const ordered = joinUnpriced(order.lines, priceGoods(hd_type1, order.lines))
    const listed = findListed(hd_type1, order.lines)
    const known = { ordered, delivered: joinUnpriced(order.lines, delivered), listed, sold, counted, backorders }
    this.#all.set(order, { ...known, numbers: numbersOf(order.header), bills: new Set() })
    this.#borne.clear()
    followDeliveries(order, delivered, sold)
    for (const goods of ordered.keys()) this.#enqueue(order, goods)
  }

  /**
   * `isRenamed`: its reference or name has changed, and may be that of another order. `successors`: bills that may have
   * taken its place.
   */
  deliver(bill: Bill, isRenamed = false, successors: readonly Bill[] = []): void {
    // Where only the paper needed another name, no order bears it.
    const isOfOther =
      isRenamed && (this.#isReferring(bill) || [...this.#all.keys()].some((order) => hasName(order, bill.header)))
    const [place, sold] = [placeOf(bill.header), priceGoods(bill.header.hd_type1, bill.lines)]
    const former = this.#taken.get(bill) ?? []
    // What an order that it names still wants stays in no other; whoever names several later shares it out anew.
    const named = this.namedBy(bill)
    const isForNamed = ({ order, goods }: Taking) =>
      (isRenamed || !(order && named.includes(order))) &&
      named.some((other) => other !== order && this.leftOf(other, goods))
    const isBeyondNamed = ({ order, goods }: Taking) =>
      isRenamed && order && !named.includes(order) && this.#isIn(named, goods)
    const isKept = (taking: Taking) =>
      (taking.address || 0) === place && !isOfOther && !isForNamed(taking) && !isBeyondNamed(taking)
    // Another party has got nothing of what the former one had.
    const own = former.filter(({ customer }) => customer === bill.header.hd_customer)
    const shares = this.#share(bill)
    const keep = (taking: Taking) => {
      const isOf = ({ order, goods, price }: Share) =>
        order === taking.order && goods === taking.goods && price === taking.price
      const share = shares.find(isOf)
      const kept = fit(sold, share ? { ...taking, quantity: Math.min(taking.quantity, share.quantity) } : taking)
      if (share) share.quantity = subtract(share.quantity, kept)
      return kept
    }
    const fitting = new Map(own.map((taking) => [taking, isKept(taking) ? keep(taking) : 0]))
    const loose = own.flatMap((taking) => {
      const quantity = subtract(taking.quantity, fitting.get(taking))
      return quantity ? { ...taking, quantity } : []
    })
    this.#putBack(bill, (taking) => subtract(taking.quantity, fitting.get(taking)))
    const added = new Map<Goods, Map<Price, number>>()
    const moved = [...sold].flatMap(([goods, prices]) => {
      const before = loose.filter((taking) => taking.goods === goods)
      let missing = sumOf(prices)
      return [...prices].flatMap(([price, quantity]) => {
        let wanted = Math.max(Math.min(quantity, missing), 0)
        missing = subtract(missing, wanted)
        const taken = before.flatMap((taking) => {
          const part = Math.min(wanted, taking.quantity)
          taking.quantity = subtract(taking.quantity, part)
          wanted = subtract(wanted, part)
          return part ? this.#take(bill, sumPriced([{ goods, price, quantity: part }]), shares, taking) : []
        })
        if (wanted) addTo(added, goods, price, wanted)
        return taken
      })
    })
    this.#taken.set(bill, [...this.#taken.get(bill)!, ...moved, ...this.#take(bill, added, shares)])
    for (const successor of successors) this.#succeed(successor, former)
    this.#follow()
  }

  /** Puts back what a bill has taken. */
  putBack(bill: Bill): void {
    this.#putBack(bill, ({ quantity }) => quantity)
    this.#follow()
  }

  /** What a bill has taken, each in its order. */
  takingsOf = (bill: Bill): readonly Taking[] => this.#taken.get(bill) ?? []

  /** Whether an order has some goods at a price. */
  isOrderedAt = (order: OpenOrder, goods: Goods, price: Price): boolean =>
    this.#all.get(order)!.ordered.get(goods)?.has(price) ?? false

  /** Whether bills have taken more of some goods at a price than an order has at it: the rest was ordered at another one. */
  isTakenBeyond(order: OpenOrder, goods: Goods, price: Price): boolean {
    const { ordered, delivered } = this.#all.get(order)!
    const wanted = ordered.get(goods)?.get(price)
    return wanted !== undefined && (delivered.get(goods)?.get(price) ?? 0) > wanted
  }

  /** Where no bill bears an order's reference, they bear others, such as the numbers of their own deliveries. */
  signsOf = ({ header }: Pick<Bill, 'header'>): Bill['header'] =>
    this.#references.has(header.hd_customer) ? header : { ...header, hd_yourno: null }

  #isIn = (orders: readonly OpenOrder[], goods: Goods) =>
    orders.some((order) => this.#all.get(order)!.ordered.has(goods))

  /** The orders that a bill names by their numbers. */
  namedBy = ({ header }: Bill) => [...this.#all.keys()].filter((order) => isNamed(order, header))

  /** By how much less a debtor's orders count against his limit than they do as stored. */
  reliefOf(debtor: number): number {
    const own = [...this.#all].filter(
      ([{ header }]) => header.hd_customer === debtor && (header.hd_active === 1 || header.hd_counted_id),
    )
    const relief = own.reduce(
      (sum, [order, { counted }]) => sum.plus(counted).minus(order.header.hd_undelivered!),
      zero,
    )
    return toPlaces(relief, 2)
  }

  /**
   * The statements that store what the bills, numbered by now, have taken, and how the orders stand. Each holds some
   * hundreds, and is made when its turn comes.
   */
  *write(): Generator<Sql> {
    if (this.#dropped.length) yield dropTakings(this.#dropped)
    const taken = [...this.#taken].flatMap(([bill, takings]) => takings.map((taking) => ({ bill, ...taking })))
    for (const some of inParts(taken.filter(({ no }) => !no))) yield writeTakings(some)
    const changed = [...this.#all].filter(([order, { backorders }]) => writeBackorders(order.lines) !== backorders)
    for (const some of inParts(changed)) yield writeOrderStates(some.map(([order]) => order))
  }

  /** What a bill has for each of several orders, where it has their lines in the sequence in which it names them. */
  #share(bill: Bill): Share[] {
    const [named, references] = [this.namedBy(bill), this.referencesOf(bill)]
    const places = new Map(
      named.length
        ? named.map((order) => [order, findNumber(order, bill.header)])
        : this.ownOf(bill).map((order) => [order, references.indexOf(referenceOf(order.header))]),
    )
    // Those of one reference are told as one.
    if (new Set(places.values()).size < places.size) return []
    const told = [...places].sort(([, one], [, other]) => one - other).map(([order]) => order)
    return shareLines(bill, told)
  }

  /**
   * Takes goods for a bill out of the orders, first its `shares`, and the rest without one. Those that it had taken
   * `before`, for another address, price or reference, only leave their order for one that fits better.
   */
  #take(bill: Bill, wanted: Map<Goods, Map<Price, number>>, shares: readonly Share[], before?: Taking): Taking[] {
    const { header } = bill
    const taken: Taking[] = []
    const note = (goods: Goods, price: Price, quantity: number, order?: OpenOrder) => {
      taken.push({ order, customer: header.hd_customer, address: header.hd_delto ?? null, goods, price, quantity })
      addTo(wanted, goods, price, -quantity)
    }
    // What nobody had ordered when it was sold delivers nothing that was ordered since, unless the bill names that.
    const isOpenTo = ({ order }: Pick<Turn, 'order'>) => !before || before.order || isNamed(order, header)
    for (const share of shares.filter(isOpenTo)) {
      const { order, goods, price, quantity } = share
      const part = Math.min(quantity, wanted.get(goods)?.get(price) ?? 0, this.leftOf(order, goods))
      if (!(part > 0 && isDue(order, bill, goods))) continue
      this.#move(bill, order, goods, price, part)
      note(goods, price, part, order)
      share.quantity = subtract(quantity, part)
    }
    const turns = this.#rank(bill, wanted, before?.order).filter(isOpenTo)
    const isNaming = this.namedBy(bill).length > 0
    const [told, ofBuyer] = [this.ownOf(bill), turns.flatMap(({ order }) => (hasName(order, header) ? order : []))]
    for (const { order, isFitting } of turns) {
      if (this.#isOtherJob(order, bill, isNaming, taken, wanted)) continue
      // Beyond its own order it has nothing of these for another: a machine was kept for longer than agreed, or more
      // guests came to one of the weddings that share a record.
      const isTold = this.#isTold(order, bill, isNaming)
      const own = isTold ? told : ofBuyer
      const isOther = !own.includes(order) && (isTold || this.#isOfOther(order, bill))
      for (const goods of this.#all.get(order)!.ordered.keys())
        if (!(isOther && this.#isIn(own, goods)) && (order === before?.order || isDue(order, bill, goods)))
          for (const [price, quantity] of wanted.get(goods) ?? []) {
            const left = this.leftOf(order, goods, (own) => isFitting(goods, own, price))
            const part = Math.min(quantity, left)
            if (!part) continue
            this.#move(bill, order, goods, price, part)
            note(goods, price, part, order)
          }
    }
    // A supplier's bill is never changed, so nobody asks what it brought besides.
    if (header.hd_type1 === 'AR')
      for (const [goods, prices] of wanted) for (const [price, rest] of prices) if (rest) note(goods, price, rest)
    return taken
  }

  /**
   * The orders that a bill may deliver, the likeliest first: those that it names by their numbers, whatever their day,
   * then those for its delivery address, or a supplier's for its store, then those that bear its reference, its name,
   * its price, or most of the numbers and then words that stand in its reference or name, and last its days, then that
   * with much the same goods, or else the oldest. The bill's `former` one goes before those alike.
   */
  #rank(bill: Bill, sold: PricedQuantities, former?: OpenOrder): Turn[] {
    const { header } = bill
    const orders = new Map<OpenOrder, number>()
    const references = this.referencesOf(bill)
    // "Dr Tan - Kavitha" is for that dentist's patient Kavitha, not for Tan Mei Ling.
    const own = wordsIn(this.#names.get(header.hd_customer))
    const names = wordsOf({ ...header, hd_yourno: null }).filter((word) => !own.includes(word))
    const textsWith = (hd_yourno?: string | null) =>
      new Set([...textsOf({ ...header, hd_yourno, hd_name1: null }), ...names])
    const texts = textsWith(header.hd_yourno)
    // "Siti 15 Mar" is Siti's, whoever else has ordered for March: she may have put her wedding off.
    const undated = textsWith(header.hd_yourno && numberMonth(header.hd_yourno))
    if (former) orders.set(former, this.#liken(former, bill, sold) + Number(!isNamed(former, header)))
    for (const order of this.namedBy(bill)) if (!orders.has(order)) orders.set(order, this.#liken(order, bill, sold))
    for (const goods of sold.keys())
      for (const order of this.queueOf(header, goods))
        if (!orders.has(order) && isDue(order, bill, goods)) orders.set(order, this.#liken(order, bill, sold))
    const byAge = [...orders].sort(([one], [other]) => compareAges(one, other))
    const isNew = !former && !this.takingsOf(bill).length
    const ready = byAge.flatMap(([order]) => (isNew && isReady(order, header) ? order : []))
    const itemized = findItemized(bill, ready)
    const listed = findListed(header.hd_type1, bill.lines)
    // Where a bill has some pieces at an order's price, as that of a week in which the list has moved, it keeps both apart.
    const prices = priceGoods(header.hd_type1, bill.lines)
    const isMoved = (goods: Goods, ordered: Price, price: Price) =>
      listed.has(`${goods} ${price}`) && !prices.get(goods)?.get(ordered)
    const turns = byAge.flatMap(([order, likeness]) => {
      const known = this.#all.get(order)!
      const { listed: ofOrder, numbers } = known
      // Of several jobs under one "PO No." it may name just the job.
      const shared = numbers.filter((number) => texts.has(number)).length
      if (texts.size) known.parts ??= partsOf(order.header)
      const parts = [...(known.parts ?? [])].filter((part) => texts.has(part))
      const telling = parts.filter((part) => undated.has(part))
      // The longer the numbers that both bear, the less are they alike by chance; but many jobs bear "Jan 2027".
      const alike = telling.join(' ').replace(/\D|(?<!\d)(19|20|25)\d\d(?!\d)/g, '').length
      const isToPlace = placeOf(order.header) === placeOf(header)
      const [isOfReference, isOfName] = [hasReference(order, references), hasName(order, header)]
      const isMeant = isNamed(order, header)
      return fits.map((isFitting, at) => ({
        order,
        isFitting: (goods: Goods, ordered: Price, price: Price) =>
          isFitting(ordered, price, ofOrder.has(`${goods} ${ordered}`) && isMoved(goods, ordered, price)),
        // Each decides between those that all before it leave alike.
        signs: [
          isMeant,
          isToPlace,
          isOfReference,
          shared,
          isOfName,
          -at,
          alike,
          telling.length,
          parts.length,
          itemized.has(order),
          likeness,
        ].map(Number),
      }))
    })
    return turns.sort((one, other) => compareSigns(one.signs, other.signs))
  }

  /**
   * How likely a bill was written for an order: up to 1 where each has most of the other's goods. One that waits for a
   * decision, or is for a later day, has its turn after the others. A bill that names several has something for each,
   * so the one of which it brings most comes first: a year's order would take all.
   */
  #liken(order: OpenOrder, bill: Bill, sold: PricedQuantities): number {
    if (!isReady(order, bill.header)) return 0
    const references = this.referencesOf(bill)
    const isMeant = isNamed(order, bill.header) || (references.length > 1 && hasReference(order, references))
    const { ofBill, ofRest } = this.#compare(order, sold)
    if (isMeant) return ofRest
    return ofBill * ofRest > 0.6 ? ofBill * ofRest : 0
  }

  /** Which part of what a bill sells an order has, and which part of its goods, or of what is left of them, the bill brings. */
  #compare(order: OpenOrder, sold: PricedQuantities) {
    const { ordered: all } = this.#all.get(order)!
    const parts = [...all].flatMap(([goods, ordered]) => {
      // What had no price counts once, as the bill sells it.
      if (ordered === all.get(-goods) && goods > 0 !== sold.has(Math.abs(goods))) return []
      const [left, wanted] = [this.leftOf(order, goods), sumOf(sold.get(goods))]
      const part = Math.min(left, wanted)
      return left ? { ofBill: part && part / wanted, ofOrder: part / sumOf(ordered), ofRest: part / left } : []
    })
    const sum = (side: 'ofBill' | 'ofOrder' | 'ofRest') => parts.reduce((all, part) => all + part[side], 0)
    return {
      ofBill: sum('ofBill') / sold.size,
      ofOrder: sum('ofOrder') / parts.length,
      ofRest: sum('ofRest') / parts.length,
    }
  }

  /**
   * A bill that tells its order, by that one's number or reference, brings no part of another: the lorry whose plate it
   * bears had a puncture, or takes another make. Beside its own order it may bring all of one for other goods. An order
   * without a reference may be for any bill that bears one: a firm wants its number on all that it is charged. What
   * somebody buys who orders in his own name is no part of what another of those who share his record has ordered,
   * unless it brings most of that.
   */
  #isOtherJob(
    order: OpenOrder,
    bill: Bill,
    isNaming: boolean,
    taken: readonly Taking[],
    rest: PricedQuantities,
  ): boolean {
    const isOwn = this.toldBy(bill)
    if (isOwn(order)) return false
    const isTold = this.#isTold(order, bill, isNaming)
    if (!isTold && !this.#isOfOther(order, bill)) return false
    const isAlone = isTold && ![...this.takingsOf(bill), ...taken].some((taking) => taking.order && isOwn(taking.order))
    return isAlone || this.#compare(order, rest).ofOrder <= 0.5
  }

  /** Whether a bill tells which orders it is for, if not for this one. */
  #isTold = (order: OpenOrder, bill: Bill, isNaming: boolean) =>
    isNaming || (referenceOf(order.header) !== '' && this.#isReferring(bill))

  #isReferring = (bill: Bill) => this.#borneBy(bill).length > 0

  /** The references of orders that a bill bears, beside whatever else stands there; its own one where that is none. */
  referencesOf(bill: Bill): readonly string[] {
    const borne = this.#borneBy(bill)
    return borne.length ? borne : [referenceOf(bill.header)].filter(Boolean)
  }

  /** These references, in the sequence in which they stand there. */
  #borneBy({ header }: Bill): readonly string[] {
    const key = `${header.hd_type1} ${header.hd_customer} ${header.hd_yourno}`
    const borne = this.#borne.get(key) ?? this.#findBorne(header)
    this.#borne.set(key, borne)
    return borne
  }

  #findBorne(header: Bill['header']): readonly string[] {
    const known = this.#references.get(header.hd_customer)
    const found = referencesIn(header)
    const read: { text: string; begin: number; end: number }[] = []
    for (const candidates of found) {
      // The end of one is no other: "Block 7" in "Lot 12 Block 7".
      const from = read.at(-1)?.end ?? 0
      read.push(...candidates.filter(({ text, begin }) => begin >= from && known?.has(text)).slice(0, 1))
    }
    // "Mrs Noi, Preecha, week 2" are two orders; beside the number of one "by phone" is none.
    const numbered = read.filter(({ text }) => /\d/.test(text))
    const borne = numbered.length ? numbered : read
    const isListing = ([order, { numbers }]: [OpenOrder, Known]) =>
      numbers.length > 0 && order.header.hd_customer === header.hd_customer
    const listing = [...this.#all].filter(isListing)
    if (!listing.length) return borne.map(({ text }) => text)

    // Behind "PO 4711, 27-0143" a "27-0144" alone stands for another job under that "PO No.".
    const all = found.flat()
    const texts = new Set(all.map(({ text }) => text))
    const rest = all.filter(({ begin, end }) => borne.every((one) => end <= one.begin || begin >= one.end))
    const places = new Map(rest.map(({ text, begin }) => [text, begin]))
    const listed = listing.flatMap(([order, { numbers }]) => {
      const own = numbers.flatMap((number) => places.get(number) ?? [])
      // A "PO No." that several share adds as much to the place of each.
      const begin = own.reduce((sum, place) => sum + place, 0)
      return own.length && numbers.every((number) => texts.has(number))
        ? { text: referenceOf(order.header), begin }
        : []
    })
    const told = [...borne, ...listed].sort((one, other) => one.begin - other.begin)
    return [...new Set(told.map(({ text }) => text))]
  }

  /** Whether a bill tells that it is for an order, by that one's number or reference. */
  toldBy(bill: Bill): (order: OpenOrder) => boolean {
    const references = this.referencesOf(bill)
    return (order) => isNamed(order, bill.header) || hasReference(order, references)
  }

  /** The orders that a bill tells that it is for. */
  ownOf = (bill: Bill): readonly OpenOrder[] => [...this.#all.keys()].filter(this.toldBy(bill))

  #isOfOther({ header }: OpenOrder, bill: Bill): boolean {
    const [ordering, buying] = [nameOf(header), nameOf(bill.header)]
    return ordering !== '' && ordering !== buying && this.#buyers.has(`${header.hd_customer} ${buying}`)
  }

  /** Puts back so much of each thing that a bill has taken, the last taken first. */
  #putBack(bill: Bill, backOf: (taking: Taking) => number) {
    const kept = (this.#taken.get(bill) ?? []).toReversed().flatMap((taking) => {
      const { order, goods, price, quantity } = taking
      const back = backOf(taking)
      if (!back) return taking
      if (taking.no) this.#dropped.push({ bill, no: taking.no })
      if (order) {
        this.#move(bill, order, goods, price, -back)
        this.#enqueue(order, goods)
      }
      return back < quantity ? { ...taking, no: undefined, quantity: subtract(quantity, back) } : []
    })
    this.#taken.set(bill, kept.reverse())
  }

  /**
   * Lets a bill take the place of one that had brought what was ordered, and no longer does: of these goods it delivers
   * what it has sold without an order, unless it speaks for another job.
   */
  #succeed(bill: Bill, former: readonly Taking[]): void {
    const signs = this.signsOf(bill)
    const isTold = this.toldBy(bill)
    const isMeant = ({ order }: Taking) => order && (isTold(order) || !isForOther(order, signs))
    const goods = new Set(former.filter(isMeant).map((taking) => taking.goods))
    const rest = this.takingsOf(bill).filter((taking) => !taking.order && goods.has(taking.goods))
    this.#putBack(bill, (taking) => (rest.includes(taking) ? taking.quantity : 0))
    this.#taken.set(bill, [...this.takingsOf(bill), ...this.#take(bill, sumPriced(rest), [])])
  }

  queueOf({ hd_type1, hd_customer }: Bill['header'], goods: Goods): OpenOrder[] {
    const key = `${hd_type1} ${hd_customer} ${goods}`
    const queue = this.#queues.get(key) ?? []
    this.#queues.set(key, queue)
    return queue
  }

  #enqueue(order: OpenOrder, goods: Goods) {
    if (order.header.hd_active === 9 || !this.leftOf(order, goods)) return
    const queue = this.queueOf(order.header, goods)
    if (queue.includes(order)) return
    const place = queue.findLastIndex((other) => compareAges(other, order) <= 0)
    queue.splice(place + 1, 0, order)
  }

  #move(bill: Bill, order: OpenOrder, goods: Goods, price: Price, quantity: number) {
    addTo(this.#all.get(order)!.delivered, goods, price, quantity)
    const queue = this.queueOf(order.header, goods)
    if (!this.leftOf(order, goods) && queue.includes(order)) queue.splice(queue.indexOf(order), 1)
    this.#note(order, bill)
  }

  #note(order: OpenOrder, bill: Bill) {
    this.#all.get(order)!.bills.add(bill)
    this.#moved.add(order)
  }

  /** What an order has still to deliver of some goods, or of those that it has at the prices that are meant. */
  leftOf(order: OpenOrder, goods: Goods, isMeant?: (price: Price) => boolean): number {
    const [ordered, delivered] = [this.#all.get(order)!.ordered.get(goods), this.#all.get(order)!.delivered.get(goods)]
    const left = Math.max(subtract(sumOf(ordered), sumOf(delivered)), 0)
    if (!isMeant || !left) return left
    const [own, gone] = [ordered, delivered].map((all = new Map()) =>
      sumOf(new Map([...all].filter(([at]) => isMeant(at)))),
    )
    return Math.min(left, Math.max(subtract(own, gone), 0))
  }

  /** Notes in the orders what was taken or put back, in each once: both may have thousands of lines. */
  #follow() {
    for (const order of this.#moved) {
      const { delivered, sold, bills } = this.#all.get(order)!
      const isTaking = (bill: Bill) => this.takingsOf(bill).some((taking) => taking.order === order)
      followDeliveries(order, delivered, [...sold, ...[...bills].filter(isTaking).flatMap(({ lines }) => lines)])
    }
    this.#moved.clear()
  }
}

/** Whether an order is confirmed, and its day has come or the bill names it. */
const isReady = (order: OpenOrder, header: Bill['header']) =>
  order.header.hd_active === 1 && (isNamed(order, header) || order.header.hd_trandate <= lastDayOf(header))

/**
 * The orders of which a bill is made up line by line, the oldest of those alike: whoever puts several jobs together
 * charges just these, and no other one that wants as much in all.
 */
function findItemized({ header, lines }: Bill, orders: readonly OpenOrder[]): ReadonlySet<OpenOrder> {
  const count = (some: readonly Line[]) => {
    const counts = new Map<string, number>()
    for (const line of some) {
      const key = `${goodsOf(header.hd_type1, line)} ${line.dt_qty}`
      counts.set(key, (counts.get(key) ?? 0) + 1)
    }
    return counts
  }
  const rest = count(lines)
  const itemized = orders.filter((order) => {
    const open = count(order.lines.flatMap((line) => (line.dt_backorder ? { ...line, dt_qty: line.dt_backorder } : [])))
    const isIn = open.size > 0 && [...open].every(([line, times]) => times <= (rest.get(line) ?? 0))
    if (isIn) for (const [line, times] of open) rest.set(line, rest.get(line)! - times)
    return isIn
  })
  return new Set([...rest.values()].some(Boolean) ? [] : itemized)
}

function compareSigns(one: readonly number[], other: readonly number[]): number {
  const first = one.findIndex((sign, at) => sign !== other[at])
  return first < 0 ? 0 : other[first]! - one[first]!
}

/**
 * Which prices of an order a bill's price delivers: its own, then any, last what had none yet. Where both are of the
 * list, it has moved since, which tells nothing: a month's invoice closed the next month's first order.
 */
const fits: readonly ((ordered: Price, price: Price, areListed: boolean) => boolean)[] = [
  (ordered, price, areListed) => ordered === price || areListed,
  (ordered, price) => ordered !== 0 && isBack(ordered) === isBack(price),
  (ordered, price) => isBack(ordered) === isBack(price),
]

/** Takes off what is sold so much as a taking has of it at its price, or at any where that isn't known; answers that. */
function fit(sold: ReturnType<typeof priceGoods>, { goods, price, quantity }: Taking): number {
  let left = quantity
  for (const [at, pieces] of sold.get(goods) ?? []) {
    const part = price === null || price === at ? Math.min(left, pieces) : 0
    if (part) addTo(sold, goods, at, -part)
    left = subtract(left, part)
  }
  return subtract(quantity, left)
}

function* inParts<Item>(list: readonly Item[], length = 500): Generator<readonly Item[]> {
  for (let first = 0; first < list.length; first += length) yield list.slice(first, first + length)
}

const writeBackorders = (lines: OpenOrder['lines']) => lines.map(({ dt_backorder }) => dt_backorder).join(' ')

/** Confirmed orders are delivered first; of one day's the one that was saved first. */
function compareAges({ header: one }: OpenOrder, { header: other }: OpenOrder): number {
  const ageOf = ({ hd_active, hd_trandate, hd_sys_add_date }: OpenOrder['header']) =>
    `${1 - hd_active} ${hd_trandate} ${hd_sys_add_date}`
  return ageOf(one) < ageOf(other) ? -1 : Number(ageOf(one) > ageOf(other))
}
