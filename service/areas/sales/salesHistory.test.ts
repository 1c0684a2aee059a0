/*
 * Plays random histories of orders and invoices against the service and, in parallel, against
 * `Paper`, a slow model that follows single pieces from order to invoice. After a step both sides
 * are written out as sorted lines of text and must be equal, so the model has to follow any change
 * to the delivery rules. A sale is known on both sides by its name, which is stored as
 * `hd_yourno`. Steps are numbered, and these numbers stand for the time of a save when the model
 * asks what was written first.
 */
import { afterAll, beforeAll, expect, test } from 'vitest'
import { name, sql } from '../../database/sql.ts'
import { Chance } from '../../demo/sales/chance.ts'
import { stored } from '../../testing/bookkeeping.ts'
import { expectBooksInOrder } from '../../testing/expectBooksInOrder.ts'
import { lineOf, openShop, type Shop } from '../../testing/openShop.ts'
import { type Caller, openTestService, type TestService } from '../../testing/openTestService.ts'

let service: TestService
let shop: Shop
let admin: Caller
let products: number[]
/** Where a debtor takes his goods; null is his own address. */
let addresses: (number | null)[]
beforeAll(async () => {
  service = await openTestService()
  shop = openShop(service)
  admin = await service.signIn('admin')
  await shop.set({ allow_connect_kv_api: 1, INV_CUS_BIL_ORD_BILL_TAX: 0, product_minimum_price: 0 })
  // A step asks for at most 9 pieces of each goods, so this stock cannot run out, and a refusal
  // has to come from the rules in `mayBecome`.
  products = [await shop.addProduct({ stock: 1e6 }), await shop.addProduct({ stock: 1e6 })]
  addresses = [null, await addBranch('EAST'), await addBranch('WEST')]
})
afterAll(() => service.close())

const addBranch = (dlto_code: string, dlto_debtor_no?: number) =>
  shop.insert('deltoadressmst', 'dlto_no', { dlto_code, dlto_name1: 'Branch', dlto_debtor_no })

/**
 * The first character is the index in `products` and the ending marks what is free; `send` and
 * `readStored` rely on this form.
 */
const allGoods = ['0', '1', '0 free', '1 free']

interface Form {
  debtor: number
  address: number | null
  /**
   * A day of the month with a single digit, because `send` puts a zero before it.
   */
  day: number
  /** Of all that isn't free. */
  price: number
  /** By product and whether they are free. */
  pieces: Record<string, number>
}

interface Sale {
  name: string
  kind: 'order' | 'invoice'
  state: 'waits' | 'counts' | 'ended'
  /** First and last save by its user, in steps. */
  first: number
  /**
   * 0 until the first save was taken.
   */
  last: number
  form: Form
  /** What it was when it last counted. */
  counted?: Form
  /** Each piece that an invoice has sold so far, with its price and the order that had asked for it. */
  taken: { goods: string; price: number; order?: Sale }[]
}

const priceOf = ({ price }: Form, goods: string): number => (goods.endsWith('free') ? 0 : price)

/** Orders and invoices as somebody would work them out on paper, one piece after the other. */
class Paper {
  /**
   * In the order in which they were first saved.
   */
  readonly sales: Sale[] = []

  takenOf(order: Sale, goods: string, price?: number): number {
    // Without a price, each piece is compared with its own price, so pieces at any price are
    // counted.
    return this.sales
      .flatMap(({ taken }) => taken)
      .filter((one) => one.order === order && one.goods === goods && (price ?? one.price) === one.price).length
  }

  leftOf(order: Sale, goods: string): number {
    // An order for 5 pieces of which 7 were taken has 0 left, not -2.
    return Math.max((order.form.pieces[goods] ?? 0) - this.takenOf(order, goods), 0)
  }

  /** What was delivered in part may only get smaller, and is closed once nothing is left. */
  mayBecome(sale: Sale, { debtor, pieces }: Form): boolean {
    if (sale.kind === 'invoice') return true
    // This comes before the check for untouched orders, so a closed order is refused even a change
    // that would keep all its pieces.
    if (sale.state === 'counts' && allGoods.every((goods) => !this.leftOf(sale, goods))) return false
    if (allGoods.every((goods) => !this.takenOf(sale, goods))) return true
    // Of 8 pieces with 3 delivered, the order may go down to anything from 3 to 8. Goods that it
    // didn't have count as 0 now, so adding them is refused.
    const isKept = allGoods.every((goods) => {
      const [now = 0, next = 0] = [sale.form.pieces[goods], pieces[goods]]
      return next <= now && next >= Math.min(this.takenOf(sale, goods), now)
    })
    return isKept && debtor === sale.form.debtor
  }

  /** The sale counts as its form says. */
  count(sale: Sale) {
    // `counted` is read here, before it is overwritten below, and so still holds the form that
    // counted last.
    const { form, taken, counted } = sale
    sale.state = 'counts'
    sale.counted = form
    if (sale.kind === 'order') return
    // Empties the list in place, so that the orders have these pieces left again while the invoice
    // looks for them anew.
    const all = taken.splice(0)
    // Under another debtor no piece keeps its order.
    const former = counted?.debtor === form.debtor ? all : []
    for (const goods of allGoods) {
      const price = priceOf(form, goods)
      // For an invoice that never counted, `counted?.address` is undefined, which equals neither
      // null nor a number, so `priceOf` isn't reached without a form.
      const isAlike = counted?.address === form.address && priceOf(counted, goods) === price
      const own = former.filter((one) => one.goods === goods)
      for (let piece = 0; piece < (form.pieces[goods] ?? 0); piece++) {
        // Pieces are matched by position: if 3 become 5, the first three have a predecessor and
        // the last two search freely; if 5 become 3, the last two are dropped.
        const before = own[piece]
        // What nobody had ordered stays so; all else may find an order that fits better.
        const isKept = before && (isAlike || !before.order)
        // Added one at a time, since the search for the next piece must see what this one took.
        taken.push({ goods, price, order: isKept ? before.order : this.#findOrder(sale, goods, before?.order) })
      }
    }
    const brought = all.filter(({ order }) => order)
    // Only the product counts here: an invoice that brought '0' and now has just '0 free' still
    // has something of it.
    const isOfSame = (goods: string) => former.length > 0 && Object.keys(form.pieces).some((own) => own[0] === goods[0])
    // After a change of debtor `former` is empty, so all that was brought is open to the later
    // invoices.
    if (counted && !brought.some(({ goods }) => isOfSame(goods))) this.#replace(sale, counted.debtor, brought)
  }

  /** An invoice has nothing left of what it had brought: those written since may have brought it in its place. */
  #replace({ first, form: { day } }: Sale, debtor: number, brought: Sale['taken']) {
    for (const later of this.sales) {
      const { kind, state, form } = later
      if (kind !== 'invoice' || state !== 'counts' || form.debtor !== debtor) continue
      // The invoice itself is passed over here too, as it isn't later than itself.
      if (later.first <= first || form.day < day) continue
      // Two addresses are at odds only if both are named; a null fits any branch.
      const isForOther = ({ form: { address } }: Sale) => address && form.address && address !== form.address
      const goods = brought.flatMap((one) => (isForOther(one.order!) ? [] : one.goods))
      // Pieces that have an order keep it. The others search as of the invoice's first save, so
      // that an order written between that and its last save isn't found.
      for (const one of later.taken)
        if (!one.order && goods.includes(one.goods))
          one.order = this.#findOrder({ ...later, last: later.first }, one.goods)
    }
  }

  deny(sale: Sale) {
    // `taken` needs no undoing, because it changes when a sale counts and not while it waits.
    sale.state = sale.counted ? 'counts' : 'ended'
    sale.form = sale.counted ?? sale.form
  }

  /** What is left of each order, and what each invoice has taken. */
  tell(): string[] {
    const texts = this.sales.flatMap((sale) => {
      if (sale.kind === 'order')
        return allGoods.flatMap((goods) => {
          // A waiting order is told with what it has left, like one that counts; an ended one has
          // nothing to deliver.
          const left = sale.state === 'ended' ? 0 : this.leftOf(sale, goods)
          return left ? `${sale.name} has left ${left} of ${goods}` : []
        })
      const counts = new Map<string, number>()
      for (const { goods, order } of sale.taken) {
        // Gives lines such as "H1-7 has 3 of 0 from H1-2"; without an order the line ends after
        // "from ", as `concat` writes it for a null in `readStored`.
        const of = `${goods} from ${order?.name ?? ''}`
        counts.set(of, (counts.get(of) ?? 0) + 1)
      }
      return [...counts].map(([of, count]) => `${sale.name} has ${count} of ${of}`)
    })
    return texts.toSorted()
  }

  #findOrder({ form, last }: Sale, goods: string, before?: Sale): Sale | undefined {
    const price = priceOf(form, goods)
    // Counts only what was taken at this very price: of 5 ordered at 10, with 2 taken at 12, all 5
    // still stand at 10.
    const hasAtPrice = (order: Sale) =>
      priceOf(order.form, goods) === price && (order.form.pieces[goods] ?? 0) > this.takenOf(order, goods, price)
    // The places are compared from left to right and the smaller wins, so the address outweighs
    // the price, and both outweigh staying with the former order.
    const placeOf = (order: Sale) => [
      order.form.address === form.address ? 0 : 1,
      hasAtPrice(order) ? 0 : 1,
      order === before ? 0 : 1,
      order.state === 'waits' ? 1 : 0,
      order.form.day,
      order.first,
    ]
    // An approval doesn't move `last`: an invoice saved in step 5 and approved in step 9 finds no
    // order from step 7.
    const isOpen = ({ kind, state, form: { debtor, day }, first }: Sale) =>
      kind === 'order' && state !== 'ended' && debtor === form.debtor && day <= form.day && first < last
    // The former order is admitted even if it is no longer open to others, but it too must have
    // something left.
    return this.sales
      .filter((order) => (order === before || isOpen(order)) && this.leftOf(order, goods))
      .sort((one, other) => compare(placeOf(one), placeOf(other)))[0]
  }
}

const compare = (one: number[], other: number[]): number => {
  // The first figure that differs decides: [0, 1, 0] comes after [0, 0, 1].
  const place = one.findIndex((figure, at) => figure !== other[at])
  return place < 0 ? 0 : one[place]! - other[place]!
}

const kinds = {
  order: { key: 'ord', path: 'OrderHeader/SalesOrder', type: 'SO' },
  invoice: { key: 'bill', path: 'BillHeader/TaxInvoice', type: 'INV' },
} as const

/** Sends a sale with this form, and answers whether it was taken and now waits. */
async function send({ name: hd_yourno, kind }: Sale, { debtor, address, day, price, pieces }: Form, isNew: boolean) {
  const { key, path, type } = kinds[kind]
  const header = { hd_type2: type, hd_customer: debtor, hd_delto: address, hd_trandate: `2026-03-0${day}`, hd_yourno }
  // An update needs the key under which the sale was stored; for a new sale there is no row, and
  // spreading undefined adds nothing.
  const [stored] = await shop.rows(
    sql`select hd_transno, hd_type1 from ${name(`${key}_header`)} where hd_yourno = ${hd_yourno}`,
  )
  const { status, body } = await admin.put(`/api/${path}/${isNew ? 'Create' : 'Update'}`, {
    [`${key}Header`]: { ...header, ...stored },
    [`${key}Detail`]: Object.entries(pieces).map(([goods, quantity]) =>
      lineOf(products[Number(goods[0])]!, quantity, price, { foc: Number(goods.endsWith('free')) }),
    ),
  })
  return { isTaken: status === 200, waits: body[0]?.hd_idocstat_code === 'New' }
}

async function decide({ name: hd_yourno, kind }: Sale, verdict: 'Approve' | 'Deny') {
  // Requests that were decided earlier stay in the table, so the status picks the one still open.
  const [request] = await shop.rows(sql`select req_no from bill_request_approval
    join ${name(`${kinds[kind].key}_header`)} on (hd_doc, hd_transno, hd_type2) = (req_doc, req_transno, req_type2)
    where req_status = 'REQ' and hd_yourno = ${hd_yourno}`)
  await stored(admin.put(`/api/BillRequestApproval/update${verdict}Status`, request))
}

/** What is left of each order, and what each invoice has taken, as the company has stored them. */
const readStored = async (prefix: string) => {
  // Turns a product number back into its index, as `array_position` counts from 1: the second
  // product, free, becomes '1 free'.
  const goods = sql`concat(array_position(${products}::integer[], product) - 1, case free when 1 then ' free' end)`
  // The cast to real writes a whole quantity without decimals, as the model does.
  const rows = await shop.rows<{ text: string }>(sql`
    select concat(hd_yourno, ' has left ', sum(quantity)::real, ' of ', ${goods}) as text
    from (select hd_yourno, dt_prdcode, (dt_amount = 0)::integer, dt_backorder from ord_header
      join ord_detail on (dt_transno, dt_type1, dt_type2) = (hd_transno, hd_type1, hd_type2)
      where hd_active <> 9) of_order (hd_yourno, product, free, quantity)
    where starts_with(hd_yourno, ${prefix}) group by hd_yourno, product, free having sum(quantity) <> 0
    union all
    select concat(bill.hd_yourno, ' has ', sum(dlv_qty)::real, ' of ', ${goods}, ' from ', ordered.hd_yourno)
    from (select *, dlv_product_no as product, dlv_free as free from order_deliveries) taken
    join bill_header bill on (bill.hd_transno, bill.hd_type1, bill.hd_type2) = (dlv_bill_no, dlv_type1, dlv_bill_type)
    left join ord_header ordered on (ordered.hd_transno, ordered.hd_type2) = (dlv_order_no, dlv_order_type)
    where starts_with(bill.hd_yourno, ${prefix}) group by bill.hd_yourno, product, free, ordered.hd_yourno`)
  return rows.map(({ text }) => text).toSorted()
}

test.each([1, 9, 12])('a random history of sales is delivered as on paper: %i', async (seed) => {
  const chance = new Chance(seed)
  const paper = new Paper()
  const debtors = [await shop.addDebtor(), await shop.addDebtor()]
  // Only who has branches is asked for his addresses.
  for (const debtor of debtors) await addBranch('HOME', debtor)
  const invent = (
    day = chance.between(1, 5),
    debtor = chance.pick(debtors, 0.3),
    address = chance.pick(addresses, 0.3),
    price = chance.pick([10, 12]),
  ): Form => {
    // If no goods are drawn, '0' is taken, so that a form is never empty.
    const chosen = allGoods.filter(() => chance.happens(0.4))
    const pieces = (chosen.length ? chosen : ['0']).map((goods) => [goods, chance.between(1, 9)])
    return { day, debtor, address, price, pieces: Object.fromEntries(pieces) }
  }
  const steps: string[] = []
  for (let step = 1; step <= 60; step++) {
    // Ended sales are left alone from here on, though their names stay on paper.
    const open = paper.sales.filter(({ state }) => state !== 'ended')
    const waiting = open.filter(({ state }) => state === 'waits')
    if (waiting.length && chance.happens(0.3)) {
      const sale = chance.pick(waiting)
      const verdict = chance.happens(0.5) ? 'Approve' : 'Deny'
      await decide(sale, verdict)
      if (verdict === 'Approve') paper.count(sale)
      else paper.deny(sale)
      steps.push(`${verdict} ${sale.name}`)
    } else {
      // With fewer than 3 open sales a new one is written, so there is something to pick from
      // otherwise.
      const isNew = open.length < 3 || chance.happens(0.4)
      const kind = chance.happens(0.5) ? 'order' : 'invoice'
      const sale: Sale = isNew
        ? { name: `H${seed}-${step}`, kind, state: 'waits', first: step, last: 0, form: invent(), taken: [] }
        : chance.pick(open)
      const { day, debtor, address, price } = sale.form
      const form = isNew
        ? sale.form
        : invent(
            day,
            chance.happens(0.9) ? debtor : undefined,
            chance.happens(0.7) ? address : undefined,
            chance.happens(0.7) ? price : undefined,
          )
      // What brings its debtor over his limit waits.
      const limit = chance.happens(0.5) ? 1 : 1e9
      await shop.rows(sql`update debtormst set dbtr_limit = ${limit} where dbtr_no = any(${debtors})`)
      // Asked before the sale changes on paper, as the rule compares the old form with the new
      // one.
      const mayBe = isNew || paper.mayBecome(sale, form)
      const { isTaken, waits } = await send(sale, form, isNew)
      steps.push(
        `${sale.kind} ${sale.name} ${JSON.stringify(form)} ${isTaken ? (waits ? 'waits' : 'counts') : 'refused'}`,
      )
      expect(isTaken, steps.join('\n')).toBe(mayBe)
      if (isNew) paper.sales.push(sale)
      // `last` has to be set before `count`, because orders are found by `first < last`, and with
      // 0 there would be none.
      if (isTaken) Object.assign(sale, { form, last: step, state: 'waits' })
      if (isTaken && !waits) paper.count(sale)
    }
    // This also runs after a refusal, which must have left everything stored as it was. The hyphen
    // keeps the sales of 'H12-' out of those of 'H1-'.
    expect(await readStored(`H${seed}-`), steps.join('\n')).toEqual(paper.tell())
  }
  await expectBooksInOrder(service)
})
