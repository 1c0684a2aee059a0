/*
 * Runs order and invoice saves against a test service and checks which order an invoice takes its
 * goods from, what a save asks first, and what it tells afterwards. The helpers order, invoice,
 * changeOrder and changeInvoice share one save path that sends no answers, so the service stores
 * without asking. Tests about questions send their own request with an answers text, where even an
 * empty one invites a 409 with the question. Steps within a test build on each other, because each
 * stored document changes what the next one finds open. Debtor, tea and rice are fresh for each
 * test, while service, settings and callers are shared. Two tests call the matching code directly.
 */
import { afterAll, beforeAll, beforeEach, expect, test } from 'vitest'
import { addDays } from '../../../../common/rules/businessDays.ts'
import type { Row } from '../../../core/call.ts'
import { sql } from '../../../database/sql.ts'
import { stored, today } from '../../../testing/bookkeeping.ts'
import { expectBooksInOrder } from '../../../testing/expectBooksInOrder.ts'
import { lineOf, openShop, type Shop } from '../../../testing/openShop.ts'
import { type Caller, openTestService, type TestService } from '../../../testing/openTestService.ts'
import { mendOlderSales } from '../mendOlderSales.ts'
import { OpenOrders } from './OpenOrders.ts'
import { recountUndelivered } from './recountUndelivered.ts'
import { isNamed } from './signs.ts'

/**
 * These are filled by the hooks below and read by the helpers at the moment of the call. A test
 * may therefore assign another debtor halfway, as the one about flats does in its loop, and order
 * and invoice follow it without further arguments.
 */
let service: TestService
let shop: Shop
let sales: Caller
let accounts: Caller
let debtor: number
let tea: number
let rice: number
/**
 * High enough that what the tests sell normally stays within it. figures() works out the remaining
 * credit from this constant and not from the database, so a test that has called setLimit with
 * another amount must set this one again before it calls figures().
 */
const limit = 100_000

// The order counts here: shop and callers need the open service, and the form type PHONE must
// exist before a test stores an order with that hd_type2. All of it is stored once and holds for
// every test of the file.
beforeAll(async () => {
  service = await openTestService()
  shop = openShop(service)
  ;[sales, accounts] = await Promise.all([service.signIn('sales'), service.signIn('accounts')])
  await shop.set({ allow_connect_kv_api: 1, repacking: 1, INV_CUS_BIL_ORD_BILL_TAX: 0, product_minimum_price: 0 })
  const type = {
    bilctrl_doc: 'AR-ORD',
    bilctrl_type: 'S',
    bilctrl_name: 'PHONE',
    bilctrl_desc: 'By phone',
    bilctrl_prefix: 'T26',
    bilctrl_cur_no: 0,
  }
  // Stored by an admin, unlike the documents of the tests, which the sales caller writes and the
  // accounts caller decides on.
  await stored((await service.signIn('admin')).put('/api/BillControl/', type))
})
afterAll(() => service.close())
// A new debtor has no orders, invoices or prices paid, so nothing that an earlier test left open
// can be delivered or can answer a price question here. The stocks are the base of later figures:
// 100 of tea with 41 on order give the 59 available that are expected further down.
beforeEach(async () => {
  debtor = await shop.addDebtor({ dbtr_limit: limit })
  tea = await shop.addProduct({ stock: 100, carton: 100 })
  // No name is given, and the default one is the same as that of tea. Where a question or notice
  // is about rice, the expected text therefore reads "Tea" as well.
  rice = await shop.addProduct({ stock: 50 })
})

/**
 * Puts a document with its lines and returns the first entry of the answer, which is the stored
 * header. The debtor stands before the spread, so a header with its own hd_customer wins. A
 * refused save rejects, as the test that lowers an order below what has left relies on.
 */
const save = async (path: string, key: string, header: Row, lines: Row[]): Promise<Row> =>
  (
    await stored(
      sales.put(`/api/${path}`, { [`${key}Header`]: { hd_customer: debtor, ...header }, [`${key}Detail`]: lines }),
    )
  )[0]
/**
 * The day and type stand before the spread of the header too, so a test can store another type,
 * such as PHONE or VO, by passing hd_type2. The returned header carries the keys and hd_match_id
 * that changeOrder needs.
 */
const order = (hd_trandate: string, lines: Row[], header: Row = {}) =>
  save('OrderHeader/SalesOrder/Create', 'ord', { hd_type2: 'SO', hd_trandate, ...header }, lines)
/**
 * Takes the whole stored header, not only the changed fields. A header that was already used for
 * an update is out of date and leads to a 409, so tests either pass on the header of the last save
 * or blank its hd_match_id.
 */
const changeOrder = (header: Row, lines: Row[]) => save('OrderHeader/SalesOrder/Update', 'ord', header, lines)
const invoice = (hd_trandate: string, lines: Row[], header: Row = {}) =>
  save('BillHeader/TaxInvoice/Create', 'bill', { hd_type2: 'INV', hd_trandate, ...header }, lines)
const changeInvoice = (header: Row, lines: Row[]) => save('BillHeader/TaxInvoice/Update', 'bill', header, lines)
/**
 * Approves or denies what waits for a decision, as the accounts caller. The request is found by
 * the document's number at the start of its description, and the blank after it keeps a number
 * from matching a longer one that begins with the same figures.
 */
async function decide(verdict: 'Approve' | 'Deny', { hd_refno }: Row) {
  const { data } = await stored(accounts.get('/api/BillRequestApproval/GetListing'))
  const request = data.find(({ req_desc }: Row) => String(req_desc).startsWith(`${hd_refno as string} `))
  await stored(accounts.put(`/api/BillRequestApproval/update${verdict}Status`, request))
}
/**
 * Writes the limit straight into the table, so it holds from the next save on. Documents that
 * already wait stay waiting when it is raised again. Tests use this to make one document wait, by
 * a limit of 1, and let the following ones through.
 */
const setLimit = (amount: number) =>
  shop.rows(sql`update debtormst set dbtr_limit = ${amount} where dbtr_no = ${debtor}`)

/** What the screen asks before it saves an invoice of these lines. */
async function needsDecision(day: string, lines: readonly Row[], tellsPrices = true): Promise<number> {
  // Builds a map from product to the field's value, as JSON for the address. Two lines of the same
  // product would share a key and the later one would replace the former, so the lines passed in
  // must each have a product of their own.
  const of = (field: string) =>
    encodeURIComponent(JSON.stringify(Object.fromEntries(lines.map((line) => [line.dt_prdcode, line[field]]))))
  // promotion_price is the amount of the whole line, not of a piece, so the plain sum is what the
  // invoice comes to before the service applies anything else.
  const amount = lines.reduce((sum, { promotion_price }) => sum + Number(promotion_price), 0)
  const address = `/api/checkCreditLimit/1/${debtor}/${day}/${amount}/AR-BIL/INV/0`
  // Other programs do not send prices. Without them the service cannot tell which order the goods
  // would be taken from by price, and may answer differently: the test with jobs at several prices
  // gets 0 with them and 1 without.
  const prices = tellsPrices ? `&prices=${of('dt_price')}` : ''
  return (await stored(sales.get(`${address}?sold=${of('dt_qty')}${prices}`))).body.status
}

/** A carton of tea: twelve pieces. */
const carton = (price = 100) =>
  lineOf(tea, 12, price / 12, { dt_repk_text: `|${tea}|CTN|12.000|1.000|${price}|${price}|~` })

/** What the debtor's orders have left, oldest first. */
async function backorders(): Promise<number[]> {
  // Checks the books each time, so a test that merely asks what is left also proves that the
  // stored figures agree at that step. This is why some helpers call backorders() and ignore its
  // result.
  await expectBooksInOrder(service)
  const { data } = await stored(sales.post('/api/SO/Backorder/List', { hd_customer: debtor }))
  // The list comes newest first and is turned round. Each number adds up all goods of one order,
  // whatever they are: 40 of tea and 7 rolls read 47. An order with nothing left is not in the
  // list, so the positions move up once one is complete.
  return data.map(({ dt_backorder }: Row) => dt_backorder).toReversed()
}

/** The same; the tea's stock, orders and availability; what he owes in all. */
async function figures() {
  // Stock and availability are read from two places, and the check further down demands that both
  // give the same. A change that updates one of them alone fails here, whatever the test itself is
  // about.
  const { data: stock } = await stored(sales.get(`/api/StockBalanceDetail/${tea}`))
  const { data: listed } = await stored(sales.post('/api/Product/StockBalance', { prdt_no: tea }))
  // Asks whether an order of this amount would go over the limit; 1 means that it would. The day
  // is fixed, as an order of any amount adds in full to what is owed.
  const isOver = async (amount: number) =>
    (await stored(sales.get(`/api/checkCreditLimit/1/${debtor}/2026-03-09/${amount}/AR-ORD/SO/0`))).body.status
  // What he owes is the balance of his invoices plus the value of what is still to be delivered.
  // Both may be missing for a debtor without documents, and a null in either would make the sum
  // null, hence the coalesce around each.
  const [owing] = await shop.rows<{ owed: number }>(sql`
    select coalesce(dbtr_balance, 0) + coalesce((select hd_undelivered from ordering_parties
      where hd_customer = dbtr_no and hd_type1 = 'AR' and hd_active = 1), 0) as owed
    from debtormst where dbtr_no = ${debtor}`)
  // Counted in whole cents, so that one cent more can be added without an error of binary
  // fractions. With 364.95 owed the room is 9,963,505 cents: an order of 99,635.05 must pass and
  // one of 99,635.06 must not. This proves that the service's own sum matches the one above to the
  // cent.
  const room = Math.round((limit - owing!.owed) * 100)
  expect([await isOver(room / 100), await isOver((room + 1) / 100)]).toEqual([0, 1])
  expect(stock.rows[0].availability).toBe(listed.rows[0].availability)
  return [
    await backorders(),
    [listed.rows[0].prdt_bal, listed.rows[0].so_qty, listed.rows[0].availability],
    owing!.owed,
  ]
}

// Goes through the price question case by case with one debtor. What each accepted invoice takes
// is gone for the next case, so the cases cannot be reordered without new numbers.
test('asks before an invoice charges other prices than its orders, as it would for the month before', async () => {
  const roll = await shop.addProduct({ prdt_name1: 'Roll', prdt_price: 0.85 })
  // Seven rolls at 0.85 are 5.95, less 0.59 are 5.36. The promised price of one is thus 5.36 / 7 =
  // 0.7657, which is what the question has to show in place of the list price.
  const discount = { promotion_price: 5.36, dt_price_net: -0.59, dt_percent: 10 }
  await order('2026-12-07', [lineOf(tea, 40, 9.5), lineOf(roll, 7, 0.85, discount)])
  await order('2026-12-28', [lineOf(tea, 20, 9.9)])
  // Leaves answers undefined unless the test gives it. Undefined stands for a program, which is
  // not asked; an empty text stands for a screen that has not yet answered anything.
  const send = (billDetail: Row[], answers?: string) => {
    const billHeader = { hd_type2: 'INV', hd_customer: debtor, hd_trandate: '2027-01-02' }
    return sales.put('/api/BillHeader/TaxInvoice/Create', { billHeader, billDetail, answers })
  }
  // Sixty pieces of tea are the 40 at 9.50 and the 20 at 9.90 of both orders. Only the first part
  // differs from the 9.90 that is charged, so the question names 9.50 and says nothing of the
  // second order.
  const refused = await send([lineOf(tea, 60, 9.9), lineOf(roll, 3, 0.85)], '')
  expect(refused).toMatchObject({ status: 409, body: { question: 'isPriceMeant', needsYes: true } })
  expect(refused.body.values).toEqual({ prices: 'Roll 0.7657, Tea 9.50' })
  // A refused save must leave nothing behind: 40 and 7 of the first order and 20 of the second are
  // all still open.
  expect(await backorders()).toEqual([47, 20])
  // As ordered, each at its price and with its discount, or not ordered at all: there is nothing to ask.
  const ofThree = { promotion_price: 2.3, dt_price_net: -0.25, dt_percent: 10 }
  await stored(send([lineOf(tea, 20, 9.9), lineOf(tea, 10, 9.5), lineOf(roll, 3, 0.85, ofThree)], ''))
  await stored(send([lineOf(rice, 1, 3)], ''))
  // The 20 at 9.90 closed the second order. Of the first, 10 of tea and 3 rolls are gone, which
  // leaves 30 and 4. The rice was in no order and moved nothing.
  expect(await backorders()).toEqual([34])
  // A program means what it sends.
  await stored(send([lineOf(tea, 10, 9.9)], 'isPriceMeant=yes'))
  await stored(send([lineOf(tea, 20, 9.9)]))
  // Ten and twenty pieces at 9.90 went through, once by a yes and once without any answers, and
  // took the 30 that had been promised at 9.50. The four rolls remain.
  expect(await backorders()).toEqual([4])
  // Of two beds the second was promised at half the price, by a discount or typed: that holds for one of them.
  const bed = await shop.addProduct({ prdt_name1: 'Bed', prdt_price: 900 })
  const half = lineOf(bed, 1, 900, { promotion_price: 450, dt_price_net: -450 })
  // Runs the same case for both ways to halve a price: 900 with 450 taken off, and 450 typed. Both
  // must be read as a promise of 450 a bed, so that the question and the accepted invoice are
  // alike.
  for (const second of [half, lineOf(bed, 1, 450)]) {
    await order('2026-12-28', [lineOf(bed, 1, 900), second])
    expect((await send([lineOf(bed, 2, 900)], '')).body.values).toEqual({ prices: 'Bed 450.00–900.00' })
    await stored(send([lineOf(bed, 1, 900), second], ''))
  }
  // So does what is charged for one: it is no answer to two orders.
  for (const day of ['2026-12-28', '2026-12-29']) await order(day, [half])
  // Two orders each promised one bed at 450. An invoice with one at 450 and one at 900 honours a
  // single promise, so the other one is still asked about.
  expect((await send([half, lineOf(bed, 1, 900)], '')).body.values).toEqual({ prices: 'Bed 450.00' })
  await stored(send([half, half], ''))
  // What is typed for a carton is the price of a carton.
  await order('2026-12-29', [carton(100), lineOf(tea, 2, 10)])
  // The order has 12 pieces for 100 and 2 at 10 each. Since the invoice sells a carton, the
  // promised prices are told per carton: 100.00 for the first, and 12 × 10 = 120.00 for the
  // second. Sold by the piece, the next line expects 8.3333 and 10.00.
  expect((await send([carton(132)], '')).body.values).toEqual({ prices: 'Tea (CTN) 100.00–120.00' })
  expect((await send([lineOf(tea, 6, 11)], '')).body.values).toEqual({ prices: 'Tea 8.3333–10.00' })
  // Whoever types what he was told has typed it, also where a thousand of it come to some cents more.
  const brick = await shop.addProduct({ stock: 9000, prdt_name1: 'Brick', prdt_price: 0.9125 })
  // 4000 × 0.9125 are 3650, less 5% are 3467.50, so one costs 0.866875 and is shown as 0.8669. At
  // the shown price 972 pieces come to 842.61 and at the exact one to 842.60. The rounded price
  // has to be accepted, or nobody could type what the question says.
  const less = { promotion_price: 3467.5, dt_price_net: -182.5, dt_percent: 5 }
  await order('2026-12-29', [lineOf(brick, 4000, 0.9125, less)])
  expect((await send([lineOf(brick, 972, 0.9125)], '')).body.values).toEqual({ prices: 'Brick 0.8669' })
  await stored(send([lineOf(brick, 972, 0.8669)], ''))
  // Whoever types what he is told for a gram charges what was ordered.
  const beef = await shop.addProduct({ prdt_name1: 'Beef', prdt_unit: 'KG', prdt_price: 42.35 })
  // Nine thousand six hundred grams at 0.04235 are 406.56. The line itself holds kilograms, 9.6 at
  // 42.35, and the repacking text holds grams, so the price told has to be converted back and
  // needs five decimals to give the same amount.
  const grams = (price: number) => {
    const amount = (9600 * price).toFixed(4)
    return lineOf(beef, 9.6, price * 1000, { dt_repk_text: `|${beef}|G|0.001|9600.000|${amount}|${amount}|~` })
  }
  await order('2026-12-29', [grams(0.04235)])
  const { prices } = (await send([grams(0.045)], '')).body.values
  expect(prices).toBe('Beef (G) 0.04235')
  // Feeds the price from the question's own text back into an invoice. This shows that what is
  // displayed has enough figures to be typed and accepted.
  await stored(send([grams(Number(prices.split(' ').at(-1)))], ''))
  // From some quantity on a plan costs less: the month that reaches it is asked, whatever the ones before had.
  const plan = await shop.addProduct({ prdt_name1: 'Plan', prdt_price: 4.25 })
  await order('2026-12-28', [lineOf(plan, 20, 4.25), lineOf(plan, 20, 3.9)])
  // Twelve of the 20 at 4.25 go first, so only 8 at that price are left. The next 13 reach 5 of
  // those promised at 3.90, and the question comes then, though the 12 before were fine. Eight at
  // 4.25 and five at 3.90 raise none.
  await stored(send([lineOf(plan, 12, 4.25)], ''))
  expect((await send([lineOf(plan, 13, 4.25)], '')).body.values).toEqual({ prices: 'Plan 3.90–4.25' })
  await stored(send([lineOf(plan, 8, 4.25), lineOf(plan, 5, 3.9)], ''))
  // Ordered by the yard at 62.00, silk is cut by the centimetre.
  const silk = await shop.addProduct({ prdt_name1: 'Silk', prdt_unit: 'M', prdt_price: 68 })
  // Makes a line in any unit: quantity and price are given in that unit, and the line holds them
  // in metres. Ten yards are 9.144 m, and 62 a yard is about 67.804 a metre.
  const cut = (unit: string, size: number, quantity: number, price: number) => {
    const amount = quantity * price
    const dt_repk_text = `|${silk}|${unit}|${size}|${quantity}|${amount}|${amount}|~`
    return lineOf(silk, quantity * size, price / size, { dt_repk_text })
  }
  await order('2026-12-29', [cut('YD', 0.9144, 10, 62)])
  // 62 / 91.44 is 0.67804 a centimetre, told as 0.678. For 900 cm the rounding makes 610.20 of
  // 610.24, and the next line must pass all the same.
  expect((await send([cut('CM', 0.01, 900, 0.68)], '')).body.values).toEqual({ prices: 'Silk (CM) 0.678' })
  await stored(send([cut('CM', 0.01, 900, 0.678)], ''))
})

// The tax group is switched between prices without and with tax after the orders were stored. What
// counts is the amount the customer was promised to pay, so the promised price has to be converted
// to the way in which prices are held when the invoice is written.
test('an order promises what its customer pays, whether or not prices hold their tax by now', async () => {
  const tax = await shop.addTax('Exclude', 10)
  const roll = await shop.addProduct({ stock: 500, prdt_name1: 'Roll', prdt_vat_group: tax })
  const cake = await shop.addProduct({ prdt_name1: 'Cake', prdt_vat_group: tax })
  // Returns the prices that are asked about, or the amount of the invoice if it was stored. Each
  // accepted call thus uses up 30 rolls and a cake, and the first order of 60 and 2 is enough for
  // exactly two of them.
  const asked = async (prices: [roll: number, cake: number]) => {
    const billHeader = { hd_type2: 'INV', hd_customer: debtor, hd_trandate: '2027-01-02' }
    const billDetail = [lineOf(roll, 30, prices[0]), lineOf(cake, 1, prices[1])]
    const sent = { billHeader, billDetail, answers: '' }
    const { status, body } = await sales.put('/api/BillHeader/TaxInvoice/Create', sent)
    return status === 409 ? body.values.prices : body[0].hd_amount
  }
  const setTax = (type: string) => shop.rows(sql`update vatmst set vat_type = ${type} where vat_no = ${tax}`)

  // 2.35 and 10% are 2.585, which the office has written as 2.59.
  await order('2026-12-07', [lineOf(roll, 60, 2.35), lineOf(cake, 2, 48)])
  await setTax('Include')
  // With prices that now hold their tax, 2.35 would mean less than was promised. The question
  // names the promise with tax: 2.59 and 48 × 1.1 = 52.80.
  expect(await asked([2.35, 48])).toBe('Roll 2.59, Cake 52.80')
  // 30 × 2.59 + 52.80 = 130.50. Two lines below, without tax in the prices, 30 × 2.35 + 48 =
  // 118.50 and 10% make 130.35. Both are accepted as the same promise, though they differ by the
  // rounding of 2.585.
  expect(await asked([2.59, 52.8])).toBe(130.5)
  await setTax('Exclude')
  expect(await asked([2.35, 48])).toBe(130.35)

  await setTax('Include')
  await order('2026-12-08', [lineOf(roll, 30, 2.59), lineOf(cake, 1, 52.8)])
  await setTax('Exclude')
  // The other way round: 2.59 with tax is 2.3545 without and is told as 2.35, and 52.80 gives
  // 48.00 exactly.
  expect(await asked([2.59, 52.8])).toBe('Roll 2.35, Cake 48.00')
  expect(await asked([2.35, 48])).toBe(130.35)
  expect(await backorders()).toEqual([])
})

// An invoice first takes what is ordered up to its own day. Where it sells more than that and a
// later order has the goods, the save asks, and the answer decides whether the later order is
// reduced.
test('asks whether an invoice brings what was ordered for a later day, where it sells more than its day has', async () => {
  const send = (billDetail: Row[], answers?: string) => {
    const billHeader = { hd_type2: 'INV', hd_customer: debtor, hd_trandate: '2026-03-06' }
    return sales.put('/api/BillHeader/TaxInvoice/Create', { billHeader, billDetail, answers })
  }
  // Three orders around the invoice's day, 6 March: one due, one two days later with two kinds of
  // goods, and one a week after that. The last must stay at 6 throughout, because the nearer one
  // has enough.
  await order('2026-03-06', [lineOf(tea, 4, 10)])
  await order('2026-03-08', [lineOf(tea, 6, 10), lineOf(rice, 3, 10)])
  await order('2026-03-15', [lineOf(tea, 6, 10)])
  // What was ordered for its own day, or never: there is nothing to ask.
  await stored(send([lineOf(tea, 1, 10), lineOf(await shop.addProduct(), 5, 10)], ''))
  const refused = await send([lineOf(tea, 9, 10)], '')
  expect(refused).toMatchObject({ status: 409, body: { question: 'isEarly' } })
  // Of nine pieces three are still due on the day itself, after the one that was just sold. The
  // other six are all that the order of the 8th wants of tea.
  expect(refused.body.values).toEqual({ goods: '6 × Tea (08/03/2026)' })
  expect(await backorders()).toEqual([3, 9, 6])
  // He takes some more today, and gets on Sunday what he has ordered.
  await stored(send([lineOf(tea, 5, 10)], 'isEarly=no'))
  // Five were sold and three were due, so that order is complete. The two more are sold besides
  // the orders, because the answer was no.
  expect(await backorders()).toEqual([9, 6])
  const early = (await stored(send([lineOf(tea, 6, 10)], 'isEarly=yes')))[0]
  expect(await backorders()).toEqual([3, 6])
  await changeInvoice(early, [lineOf(tea, 4, 10)])
  // Two pieces fewer go back to the order that the invoice had taken them from, 3 + 2 = 5. The
  // correction sends no answers, and still keeps the other four with the later order, as that was
  // settled at the first save.
  expect(await backorders()).toEqual([5, 6])
  // Programs are asked nothing.
  await stored(send([lineOf(rice, 3, 10)]))
  // Without answers the rice is not taken from the later order, which keeps its three bags: a
  // program that has not said so does not bring goods early.
  expect(await backorders()).toEqual([5, 6])
  // One that needs a decision brings it once it has that, also when it was changed meanwhile.
  const available = async () => (await stored(sales.get(`/api/StockBalanceDetail/${rice}`))).data.rows[0].availability
  await setLimit(1)
  const waiting = (await stored(send([lineOf(rice, 3, 10)], 'isEarly=yes')))[0]
  // 47 bags are in stock after the last sale and 3 are ordered. The waiting invoice will bring
  // just those three, so they are held once and 44 remain. Counting both order and invoice would
  // give 41.
  expect(await available()).toBe(44)
  const changed = await changeInvoice(waiting, [lineOf(rice, 2, 10)])
  expect([await backorders(), await available()]).toEqual([[5, 6], 44])
  await decide('Approve', changed)
  // Approval takes two bags from the order and from the stock: 45 in stock less 1 still ordered is
  // 44 again. The yes was given before the change and before the decision, and must survive both.
  expect([await backorders(), await available()]).toEqual([[3, 6], 44])

  // What one that still waits will bring is no longer there for the next.
  await setLimit(limit)
  await order('2026-03-06', [lineOf(rice, 7, 10)])
  await setLimit(1)
  const first = await stored(send([lineOf(rice, 7, 10)], ''))
  // The waiting invoice has claimed all seven bags that are due. A further bag can only come from
  // the order of the 8th, so the question is asked although the order of the 6th still looks open
  // in the list.
  const next = await send([lineOf(rice, 1, 10)], '')
  expect(next.body.values).toEqual({ goods: '1 × Tea (08/03/2026)' })
  const second = await stored(send([lineOf(rice, 1, 10)], 'isEarly=yes'))
  for (const [document] of [first, second]) await decide('Approve', document)
  // Both approved, the order of the 6th is gone and that of the 8th has lost its last bag of rice,
  // leaving two of tea.
  expect(await backorders()).toEqual([2, 6])
})

// Both orders are dated after the invoice, so a change of it must ask before it takes anything
// from them. Rice was on the invoice already and tea is new, and the two are treated differently.
test('asks whether an invoice to which something is added brings what was ordered since', async () => {
  const monthly = await invoice('2026-03-02', [lineOf(rice, 6, 10)])
  await order('2026-03-05', [lineOf(tea, 3, 10)])
  await order('2026-03-12', [lineOf(tea, 4, 10), lineOf(rice, 20, 10)])
  const change = (billDetail: Row[], answer = '') => {
    // Blanking hd_match_id lets the first header be sent over and over, though each save makes it
    // out of date. The isCorrection answer is given from the start so that the other question is
    // the one that shows.
    const billHeader = { ...monthly, hd_match_id: null }
    return sales.put('/api/BillHeader/TaxInvoice/Update', {
      billHeader,
      billDetail,
      answers: `isCorrection=yes${answer}`,
    })
  }
  // One bag more than was noted is no part of the next twenty.
  await stored(change([lineOf(rice, 7, 10)]))
  const asked = await change([lineOf(rice, 7, 10), lineOf(tea, 7, 10)])
  // Seven pieces are three of the nearer order and four of the next. The question lists each with
  // its own day, nearest first.
  expect(asked.body).toMatchObject({
    question: 'isEarly',
    values: { goods: '3 × Tea (05/03/2026), 4 × Tea (12/03/2026)' },
  })
  await stored(change([lineOf(rice, 7, 10), lineOf(tea, 7, 10)], ',isEarly=no'))
  expect(await backorders()).toEqual([3, 24])
  await stored(change([lineOf(rice, 7, 10)]))
  // One that needs a decision by then brings it once it has that, and asks about nothing twice.
  await setLimit(1)
  await stored(change([lineOf(rice, 7, 10), lineOf(tea, 3, 10)], ',isEarly=yes'))
  // The same lines are sent again without isEarly while the first form waits. It must not be asked
  // a second time, and the yes given before must still hold when the decision comes.
  const waiting = await stored(change([lineOf(rice, 7, 10), lineOf(tea, 3, 10)]))
  expect(await backorders()).toEqual([3, 24])
  await decide('Approve', waiting[0])
  expect(await backorders()).toEqual([24])
  await setLimit(limit)
  await stored(change([lineOf(rice, 7, 10), lineOf(tea, 7, 10)], ',isEarly=yes'))
  // After approval three pieces had closed the nearer order. Now seven are sold, so four more come
  // from the later one, which leaves its 20 bags of rice. The seventh bag on the invoice has taken
  // none of them.
  expect(await backorders()).toEqual([20])
})

// Runs once with the later order under the invoice's own reference and once with no reference. In
// both cases the order of 2B has as many pieces but belongs to somebody else, and must stay at
// five.
test.each(['2A', null])('asks whether a part of what was ordered since as %s is added to an invoice', async (since) => {
  await order('2026-03-01', [lineOf(tea, 30, 10)], { hd_yourno: '2A' })
  const first = await invoice('2026-03-01', [lineOf(tea, 30, 10)], { hd_yourno: '2A' })
  for (const hd_yourno of ['2B', since]) await order('2026-03-03', [lineOf(tea, 5, 10)], { hd_yourno })
  const change = (quantity: number, answers: string) =>
    sales.put('/api/BillHeader/TaxInvoice/Update', {
      billHeader: { ...first, hd_match_id: null },
      billDetail: [lineOf(tea, quantity, 10)],
      answers: `isCorrection=yes${answers}`,
    })
  // Thirty pieces are settled with the first order. The three added are less than the five
  // ordered, and are asked about as a part of them. After the yes 5 − 3 = 2 are left.
  expect((await change(33, '')).body).toMatchObject({ question: 'isEarly', values: { goods: '3 × Tea (03/03/2026)' } })
  await stored(change(33, ',isEarly=yes'))
  expect(await backorders()).toEqual([5, 2])
})

// Goods sold by weight seldom match their order to the gram. The 34 grams over the 5 kg must
// neither raise a question about the next day's fish nor take any of it.
test('what is packed a little over belongs to no other order, whether that is still to come or entered late', async () => {
  const cod = await shop.addProduct({ prdt_name1: 'Cod', prdt_unit: 'KG' })
  await order('2026-03-06', [lineOf(cod, 5, 10)])
  await order('2026-03-07', [lineOf(cod, 5, 10), lineOf(tea, 3, 10)])
  const send = (billDetail: Row[], answers: string) => {
    const billHeader = { hd_type2: 'INV', hd_customer: debtor, hd_trandate: '2026-03-06' }
    return sales.put('/api/BillHeader/TaxInvoice/Create', { billHeader, billDetail, answers })
  }
  // Only the tea is asked about, so a yes brings no fish of tomorrow's.
  const packed = [lineOf(cod, 5.034, 10), lineOf(tea, 2, 10)]
  expect((await send(packed, '')).body.values).toEqual({ goods: '2 × Tea (07/03/2026)' })
  await stored(send(packed, 'isEarly=yes'))
  // The yes covers the two pieces of tea that were asked about. Of the order of the 7th the full 5
  // kg and one piece of tea remain, together 6.
  expect(await backorders()).toEqual([6])
  // An order for the day of the invoice, entered after it. The 34 grams that were packed over are
  // not offered as goods that this order might have brought, so it is stored with empty answers
  // and no question.
  const late = { ordHeader: { hd_type2: 'SO', hd_customer: debtor, hd_trandate: '2026-03-06' } }
  await stored(
    sales.put('/api/OrderHeader/SalesOrder/Create', { ...late, ordDetail: [lineOf(cod, 2, 10)], answers: '' }),
  )
  // Beside what is due he gets tomorrow's, but for a few grams, or a part that is no little over.
  expect((await send([lineOf(cod, 4.5, 10)], '')).body.values).toEqual({ goods: '2.5 × Cod (07/03/2026)' })
  expect((await send([lineOf(cod, 6.98, 10)], '')).body.values).toEqual({ goods: '4.98 × Cod (07/03/2026)' })
})

// This debtor's category reads its price from prdt_price_A, while prdt_price stays at 10. An order
// counts as one at the day's price if it agrees with his own column, so the test changes that
// column alone.
test("whoever pays his category's prices of the day is asked about them once, too", async () => {
  await shop.rows(sql`update debtormst set dbtr_price_category = 2 where dbtr_no = ${debtor}`)
  const cod = await shop.addProduct({ prdt_name1: 'Cod', prdt_price: 10, prdt_price_A: 9.05 })
  const asked: Row[] = []
  // Each pair is the price ordered at and the price on the day of the invoice. The first rise,
  // 9.05 to 9.50, is asked about and then stored without answers, which counts as accepted. The
  // next order is at 9.50, the day's price, and its change to 8.85 raises no question.
  for (const [ordered, price] of [
    [9.05, 9.5],
    [9.5, 8.85],
  ] as const) {
    await order('2026-03-02', [lineOf(cod, 1, ordered)])
    await shop.rows(sql`update productmst set "prdt_price_A" = ${price} where prdt_no = ${cod}`)
    const billHeader = { hd_type2: 'INV', hd_customer: debtor, hd_trandate: '2026-03-02' }
    const sent = { billHeader, billDetail: [lineOf(cod, 1, price)] }
    const { status, body } = await sales.put('/api/BillHeader/TaxInvoice/Create', { ...sent, answers: '' })
    asked.push(status === 409 ? body.values : {})
    if (status === 409) await stored(sales.put('/api/BillHeader/TaxInvoice/Create', sent))
  }
  expect(asked).toEqual([{ prices: 'Cod 9.05' }, {}])
})

// Once a customer has paid the day's price in place of the one ordered at, the next order at the
// list price is not asked about. The steps depend on each other: each one sets the list price that
// the next order is compared with.
test('whoever pays the prices of the day is asked about them once, and again when he has paid as ordered', async () => {
  const cod = await shop.addProduct({ prdt_name1: 'Cod', prdt_price: 10 })
  const setPrice = (price: number) => shop.rows(sql`update productmst set prdt_price = ${price} where prdt_no = ${cod}`)
  /** Orders at one price, and invoices when the list has another: what is asked, or nothing. */
  const sell = async (day: string, ordered: number[], listed: number, charged = listed, answers = '') => {
    for (const price of ordered) await order(day, [lineOf(cod, 1, price)])
    await setPrice(listed)
    const billHeader = { hd_type2: 'INV', hd_customer: debtor, hd_trandate: day }
    const billDetail = [lineOf(cod, Math.max(ordered.length, 1), charged)]
    const { status, body } = await sales.put('/api/BillHeader/TaxInvoice/Create', { billHeader, billDetail, answers })
    return status === 409 ? body.values.prices : undefined
  }
  expect(await sell('2026-03-02', [10], 11)).toBe('Cod 10.00')
  // The yes closes the order at 11, and with that he has accepted the day's price. The next order,
  // at the list price of 11, may therefore be charged 12 without a question.
  expect(await sell('2026-03-02', [], 11, 11, 'isPriceMeant=yes')).toBeUndefined()
  expect(await sell('2026-03-03', [11], 12)).toBeUndefined()
  // A price that was agreed on is no day's.
  expect(await sell('2026-03-04', [9], 12)).toBe('Cod 9.00')
  expect(await sell('2026-03-04', [], 12, 9)).toBeUndefined()
  expect(await sell('2026-03-05', [12], 13)).toBeUndefined()
  // This time he paid what the list had said when he ordered.
  expect(await sell('2026-03-06', [13], 14, 13)).toBeUndefined()
  // The step before was charged at 13 as ordered although the list had 14. That ends the
  // acceptance, and the next order is asked about again. Of three prices the lowest and highest
  // are told.
  expect(await sell('2026-03-07', [14, 14.5, 14.2], 15)).toBe('Cod 14.00–14.50')
  await invoice('2026-03-07', [lineOf(cod, 3, 15)])
  expect(await sell('2026-03-08', [15], 16)).toBeUndefined()
  // He had last paid the day's price in March. By June that no longer answers for him, and the
  // same kind of order is asked about again.
  expect(await sell('2026-06-01', [16], 17)).toBe('Cod 16.00')
})

// Each week has ten pieces at one price and ten at another. An invoice of 20 at the later price
// forgets the earlier one, and that must be asked in every week, even after a week that was
// charged wrongly at first and then corrected.
test('a week at two prices is asked about where it charges one of them for all, each time', async () => {
  const cod = await shop.addProduct({ prdt_name1: 'Cod', stock: 100 })
  const weeks = [
    { day: '2026-03-06', former: 38, latter: 44 },
    // Charged at one price all the same, and corrected.
    { day: '2026-03-13', former: 36, latter: 43.5, isCorrected: true },
    { day: '2026-03-20', former: 37, latter: 45 },
  ]
  for (const { day, former, latter, isCorrected } of weeks) {
    for (const price of [former, latter]) {
      await shop.rows(sql`update productmst set prdt_price = ${price} where prdt_no = ${cod}`)
      await order(day, [lineOf(cod, 10, price)])
    }
    const billHeader = { hd_type2: 'INV', hd_customer: debtor, hd_trandate: day }
    const send = (billDetail: Row[]) =>
      sales.put('/api/BillHeader/TaxInvoice/Create', { billHeader, billDetail, answers: '' })
    // Only the former price is named, as the other ten are charged as ordered. The text is built
    // with ".00", so former has to be a whole number in the table above.
    expect((await send([lineOf(cod, 20, latter)])).body.values).toEqual({ prices: `Cod ${former}.00` })
    const atBoth = [lineOf(cod, 10, latter), lineOf(cod, 10, former)]
    // For the second week the invoice is stored at one price without being asked and then
    // corrected to both. The correction must undo the impression that he pays the day's price, or
    // the third week would pass unasked.
    if (isCorrected) await changeInvoice(await invoice(day, [lineOf(cod, 20, latter)]), atBoth)
    else await stored(send(atBoth))
  }
})

// Both goods start alike: 20 ordered at 10 and 17 sold leave 3 at the old price. The next invoice
// then tells whether it means those three or is merely a little heavier than its own order.
test('what is weighed a little over its order is asked about no older price, and settles no promise of the next week', async () => {
  const stock = 200
  const [cod, eel] = await Promise.all(['Cod', 'Eel'].map((prdt_name1) => shop.addProduct({ prdt_name1, stock })))
  const sell = async (product: number, ordered: number, promised: number, sold: number, listed = promised) => {
    await order('2026-03-02', [lineOf(product, ordered, promised)])
    await shop.rows(sql`update productmst set prdt_price = ${listed} where prdt_no = ${product}`)
    const billHeader = { hd_type2: 'INV', hd_customer: debtor, hd_trandate: '2026-03-02' }
    const sent = { billHeader, billDetail: [lineOf(product, sold, listed)], answers: '' }
    const { status, body } = await sales.put('/api/BillHeader/TaxInvoice/Create', sent)
    // A question is answered with yes at once, so that every call ends with a stored invoice. The
    // answer counts for the following calls with the same product.
    if (status === 409) await stored(sales.put('/api/BillHeader/TaxInvoice/Create', { ...sent, answers: yes }))
    return status === 409 ? body.values.prices : undefined
  }
  const yes = 'isPriceMeant=yes'
  for (const product of [cod!, eel!]) expect(await sell(product, 20, 10, 17)).toBeUndefined()
  // Twenty-one against a new order of 20 is a little over, so the three old ones at 10 are not
  // brought up. For eel, 23 is exactly 3 + 20, which does mean the old ones, and their 10.00 is
  // asked about.
  expect(await sell(cod!, 20, 11, 21)).toBeUndefined()
  // Who brings just what was missing means it, but doesn't say that its customer pays whatever the day costs.
  expect(await sell(eel!, 20, 11, 23)).toBe('Eel 10.00')
  // The unasked invoice above is no sign that the customer accepts the day's price for cod, so 11
  // against 12 is asked about. For eel the answer was yes, and the same rise in the next line
  // passes.
  expect(await sell(cod!, 20, 11, 21, 12)).toBe('Cod 11.00')
  expect(await sell(eel!, 20, 11, 20, 12)).toBeUndefined()
})

// Acceptance of a new price is looked at per product and per time of order. Oven and seal share
// one order and one price, so that a difference in the outcome can come only from what was
// invoiced of each.
test('whoever has paid a new price is asked again about what he had ordered before, not about what he orders then', async () => {
  const [oven, seal] = [await shop.addProduct({ prdt_name1: 'Oven' }), await shop.addProduct({ prdt_name1: 'Seal' })]
  const setPrice = (price: number) =>
    shop.rows(sql`update productmst set prdt_price = ${price} where prdt_no in (${oven}, ${seal})`)
  const sell = async (day: string, product: number, price: number, answers = '') => {
    const billHeader = { hd_type2: 'INV', hd_customer: debtor, hd_trandate: day }
    const sent = { billHeader, billDetail: [lineOf(product, 1, price)], answers }
    const { status, body } = await sales.put('/api/BillHeader/TaxInvoice/Create', sent)
    return status === 409 ? body.values.prices : undefined
  }
  await order('2026-10-05', [lineOf(oven, 3, 10), lineOf(seal, 4, 10)])
  await setPrice(10.5)
  // The first seal is asked about and the second call answers yes. A week later another seal of
  // the same order passes, while the oven, for which nobody has answered, is still asked about.
  expect(await sell('2027-01-04', seal, 10.5)).toBe('Seal 10.00')
  await sell('2027-01-04', seal, 10.5, 'isPriceMeant=yes')
  expect(await sell('2027-01-11', seal, 10.5)).toBeUndefined()
  expect(await sell('2027-01-18', oven, 10.5)).toBe('Oven 10.00')
  // Closes both: three ovens, and the two seals left of four. The order after it is made at 10.50,
  // the price just paid, so when the list goes to 11 that new order is not asked about.
  await invoice('2027-01-18', [lineOf(oven, 3, 10.5), lineOf(seal, 2, 10.5)])
  await order('2027-01-19', [lineOf(oven, 1, 10.5)])
  await setPrice(11)
  expect(await sell('2027-01-20', oven, 11)).toBeUndefined()
})

// Two rules side by side: paying less than was ordered says nothing about paying more, and a price
// agreed with the customer outweighs the list for as long as the agreement runs.
test("whoever was glad of a lower price, or pays the day's, keeps what was agreed with him until something else is", async () => {
  const admin = await service.signIn('admin')
  const [cod, bass] = [await shop.addProduct({ prdt_name1: 'Cod' }), await shop.addProduct({ prdt_name1: 'Bass' })]
  // The parameter end runs after the order and before the price changes and the invoice is sent.
  // It lets a case remove an agreement between the two.
  const sell = async (product: number, ordered: number, charged: number, end = async () => {}) => {
    await order('2026-03-02', [lineOf(product, 1, ordered)])
    await end()
    await shop.rows(sql`update productmst set prdt_price = ${charged} where prdt_no = ${product}`)
    const billHeader = { hd_type2: 'INV', hd_customer: debtor, hd_trandate: '2026-03-05' }
    const sent = { billHeader, billDetail: [lineOf(product, 1, charged)] }
    const { status, body } = await sales.put('/api/BillHeader/TaxInvoice/Create', { ...sent, answers: '' })
    if (status === 409) await stored(sales.put('/api/BillHeader/TaxInvoice/Create', sent))
    return status === 409 ? body.values.prices : undefined
  }
  expect([await sell(cod, 10, 9), await sell(cod, 9, 8)]).toEqual(['Cod 10.00', undefined])
  // Before this he was charged 9 for 10 and 8 for 9. That he took the lower price is no consent to
  // a rise, so 8 against 9 is asked about. Once that is stored, 9 against 10 is not.
  expect([await sell(cod, 8, 9), await sell(cod, 9, 10)]).toEqual(['Cod 8.00', undefined])

  const agree = (pre_price: number, days: Row) =>
    stored(admin.put('/api/CustPreplanmst/', { pre_debtor_no: debtor, pre_product_no: bass, pre_price, ...days }))
  const { pre_no } = await agree(10, {})
  // The order was made at the agreed 10 while the agreement held, and it is deleted before the
  // invoice. What was promised stays promised, so 12 is asked about. An order at 12 after that
  // follows the day.
  expect(await sell(bass, 10, 12, () => stored(admin.delete(`/api/CustPreplanmst/${pre_no}`)))).toBe('Bass 10.00')
  // What he orders once it has ended costs what the day does.
  expect(await sell(bass, 12, 13)).toBeUndefined()
  await agree(10, { pre_end_date: '2026-03-04' })
  expect(await sell(bass, 10, 12)).toBe('Bass 10.00')
  // The new agreement starts on the invoice's own day, 5 March, and sets 12. Being charged what is
  // agreed by then raises no question, although the order of the 2nd was at 10.
  await agree(12, { pre_start_date: '2026-03-05' })
  expect(await sell(bass, 10, 12)).toBeUndefined()
})

// How long ago an order was stored decides here, not just its date. One made two weeks ahead is a
// promise, one made shortly before is at the day's price like his others.
test("what was ordered weeks ahead keeps its price, though its customer pays the day's for what he orders each day", async () => {
  const stock = 200
  const [tulip, rose] = await Promise.all(['Tulip', 'Rose'].map((prdt_name1) => shop.addProduct({ prdt_name1, stock })))
  const setPrice = (price: number) =>
    shop.rows(sql`update productmst set prdt_price = ${price} where prdt_no in (${tulip}, ${rose})`)
  // Moves the time of saving of all his orders and invoices back by some days, as the service
  // itself stamps the present time. Both tables change in one statement, so that their order among
  // each other stays as it was.
  const age = (days: number) =>
    shop.rows(sql`with aged as (update ord_header set hd_sys_add_date = hd_sys_add_date - ${days} * interval '1 day'
        where hd_customer = ${debtor})
      update bill_header set hd_sys_add_date = hd_sys_add_date - ${days} * interval '1 day' where hd_customer = ${debtor}`)
  const sell = async (billDetail: Row[]) => {
    const billHeader = { hd_type2: 'INV', hd_customer: debtor, hd_trandate: '2027-02-12' }
    const { status, body } = await sales.put('/api/BillHeader/TaxInvoice/Create', {
      billHeader,
      billDetail,
      answers: '',
    })
    return status === 409 ? body.values.prices : undefined
  }
  await order('2027-01-26', [lineOf(tulip!, 5, 10), lineOf(rose!, 5, 10)])
  await setPrice(10.5)
  await invoice('2027-01-26', [lineOf(tulip!, 5, 10.5), lineOf(rose!, 5, 10.5)])
  await order('2027-02-12', [lineOf(rose!, 40, 10.5)])
  // At this point the 40 roses exist and are moved back by 15 days; the tulips are ordered after
  // it and stay recent. Both are for the same day and at the same price, so only the age differs
  // when the question names roses alone.
  await age(15)
  await order('2027-02-12', [lineOf(tulip!, 5, 10.5)])
  await setPrice(16)
  const valentine = [lineOf(tulip!, 5, 16), lineOf(rose!, 40, 16)]
  expect(await sell(valentine)).toBe('Rose 10.50')
  // Who pays the day's price of such an order, too, isn't asked at each.
  await invoice('2027-02-12', valentine)
  await order('2027-02-12', [lineOf(rose!, 40, 16), lineOf(tulip!, 9, 16)])
  await age(15)
  await setPrice(17)
  // The invoice before charged the day's price for roses that had been ordered long ahead as well.
  // Having paid that once, he is not asked about the next such order, though it too is 15 days
  // old.
  expect(await sell([lineOf(rose!, 40, 17), lineOf(tulip!, 9, 17)])).toBeUndefined()
})

// A stored invoice is asked about prices when a correction moves it to an order with another
// price. Corrections that leave it with the same order pass, whatever else changes in them.
test('a stored invoice that becomes that of another order is asked about its prices, and for no other correction', async () => {
  const chair = await shop.addProduct({ prdt_name1: 'Chair', prdt_price: 46, stock: 200 })
  const december = await order('2026-12-28', [lineOf(chair, 80, 46)], { hd_remark: 'Week 4' })
  await shop.rows(sql`update productmst set prdt_price = 48 where prdt_no = ${chair}`)
  const january = await order('2027-01-04', [lineOf(chair, 50, 48)], { hd_remark: 'Week 5' })
  const sold = [lineOf(chair, 40, 48)]
  const half = await invoice('2027-01-25', sold)
  // Forty at 48 match the January order by price, so that one falls to 10 and December keeps its
  // 80.
  expect([half.delivered, await backorders()]).toEqual([[january.hd_refno], [80, 10]])
  const { hd_transno, hd_type1, hd_type2, hd_trandate } = half
  const write = async (hd_yourno: unknown, billDetail = sold, hd_customer = debtor) => {
    const billHeader = { hd_transno, hd_type1, hd_type2, hd_customer, hd_trandate, hd_yourno }
    const sent = { billHeader, billDetail, answers: 'isCorrection=yes' }
    const { status, body } = await sales.put('/api/BillHeader/TaxInvoice/Update', sent)
    return status === 409 ? body.values.prices : status
  }
  // An unknown reference and the number of the order it already delivers change nothing about
  // where the goods come from, so both are stored. The December number would move it to a promise
  // of 46, which is asked about.
  expect(await write('PO 7')).toBe(200)
  expect(await write(january.hd_refno)).toBe(200)
  expect(await write(december.hd_refno)).toBe('Chair 46.00')
  const neighbour = await shop.addDebtor()
  await order('2026-12-28', [lineOf(chair, 40, 45)], { hd_customer: neighbour })
  expect(await write('', sold, neighbour)).toBe('Chair 45.00')
  // The refused moves, to December and to the neighbour, have left the invoice with the January
  // order.
  expect(await backorders()).toEqual([80, 10])
  expect(await write(december.hd_refno, [lineOf(chair, 40, 46)])).toBe(200)
  // At 46 the invoice moved to the December order without a question. Charging 45 afterwards is
  // not asked about, as the number is the same and merely has something added. So December has 80
  // − 40 and January its full 50 again.
  expect(await write(`${december.hd_refno as string}, PO 7`, [lineOf(chair, 40, 45)])).toBe(200)
  expect(await backorders()).toEqual([40, 50])
})

// An order entered after the goods were invoiced might bring them a second time. The save names
// what was sold without an order by then, with the number of that invoice.
test('asks before an order of a past day is stored whose goods were invoiced since without one', async () => {
  await order('2026-03-01', [lineOf(rice, 5, 10)])
  const sold = await invoice('2026-03-09', [lineOf(tea, 8, 10), lineOf(rice, 5, 10)])
  const send = (hd_trandate: string, ordDetail: Row[], answers?: string) =>
    sales.put('/api/OrderHeader/SalesOrder/Create', {
      ordHeader: { hd_type2: 'SO', hd_customer: debtor, hd_trandate },
      ordDetail,
      answers,
    })
  const late = [lineOf(tea, 10, 9.5), lineOf(rice, 3, 10)]
  const refused = await send('2026-03-09', late, '')
  expect(refused).toMatchObject({ status: 409, body: { question: 'isToDeliver', needsYes: true } })
  // Eight of tea were sold without an order. The five bags of rice were an earlier order's, so
  // they are not offered, although the new order has rice too.
  expect(refused.body.values).toEqual({ goods: `8 × Tea (${sold.hd_refno as string})` })
  expect(await backorders()).toEqual([])
  // What an order has brought, what was ordered after it, and what nobody wants any more: there is nothing to ask.
  await stored(send('2026-03-05', [lineOf(rice, 1, 10), lineOf(tea, 0, 10)], ''))
  await stored(send('2026-03-10', [lineOf(tea, 2, 10)], ''))
  await stored(send(today(), [lineOf(tea, 3, 10)], ''))
  await stored(send('2026-03-09', late, 'isToDeliver=yes'))
  expect(await backorders()).toEqual([1, 13, 2, 3])

  // An invoice that waits for a decision brings its goods no less: ten of them are ordered by its day.
  await setLimit(1)
  // Seventeen pieces wait. By that day the order confirmed above wants ten, so seven of them have
  // no order, just like the eight sold before.
  const waiting = await invoice('2026-03-09', [lineOf(tea, 17, 10), lineOf(rice, 1, 10)])
  await setLimit(limit)
  const again = await send('2026-03-08', [lineOf(tea, 7, 10), lineOf(rice, 1, 10)], '')
  const named = (other: Row) => ({
    goods: `8 × Tea (${sold.hd_refno as string}), 7 × Tea (${other.hd_refno as string})`,
  })
  expect(again.body.values).toEqual(named(waiting))
  // One that is being changed has brought what it had sold.
  await decide('Approve', waiting)
  await setLimit(1)
  // Found by its amount: 17 × 10 and 1 × 10 are 180, which no other invoice of this debtor has.
  // The header is read anew because the approval has changed it since it was stored.
  const [approved] = await shop.rows(sql`select * from bill_header where hd_customer = ${debtor} and hd_amount = 180`)
  await changeInvoice(approved!, [lineOf(tea, 18, 10), lineOf(rice, 1, 10)])
  await setLimit(limit)
  const changed = await send('2026-03-08', [lineOf(tea, 7, 10)], '')
  // The invoice waits again, now with 18. The expected text still says seven, because what counts
  // is the form that was approved and not the one that waits.
  expect(changed.body.values).toEqual(named(approved!))
})

// Moving an order whose day has passed to a later one would part it from the invoices of its day.
// Only that direction is asked about; the cases after it show the harmless changes one by one.
test('asks before an order whose day has come becomes that of a later day: what it has brought would never be invoiced', async () => {
  const sunday = await order('2026-03-08', [lineOf(tea, 10, 9.5)])
  // The first parameter is a stored header and hides the helper of the same name inside this
  // function. Callers still wrap the result in the helper, outside of it.
  const send = (stored: Row, hd_trandate: string, quantity: number, answers?: string) =>
    sales.put('/api/OrderHeader/SalesOrder/Update', {
      ordHeader: { ...stored, hd_trandate },
      ordDetail: [lineOf(tea, quantity, 9.5)],
      answers,
    })
  const refused = await send(sunday, '2026-03-09', 12, '')
  expect(refused).toMatchObject({ status: 409, body: { question: 'isPutOff', needsYes: true } })
  expect(refused.body.values).toEqual({ reference: sunday.hd_refno, date: '08/03/2026', later: '09/03/2026' })
  expect(await backorders()).toEqual([10])
  // Other quantities of the same day, an earlier one, and what lies ahead: there is nothing to ask.
  const [corrected] = await stored(send(sunday, '2026-03-08', 11, ''))
  const [earlier] = await stored(send(corrected, '2026-03-07', 11, ''))
  // This order lies in the future, so putting it off by a day is an ordinary change. The dates are
  // counted from today, to stay ahead whenever the test runs.
  const ahead = await order(addDays(today(), 1), [lineOf(tea, 3, 9.5)])
  await stored(send(ahead, addDays(today(), 2), 3, ''))
  // A program means what it sends.
  const [putOff] = await stored(send(earlier, '2026-03-09', 11, 'isPutOff=yes'))
  // No answers at all: the order goes from 9 March to today without a question. It now wants 12,
  // beside the three of the order ahead.
  await stored(send(putOff, today(), 12))
  expect(await backorders()).toEqual([12, 3])
})

test('asks where an invoice forgets what its orders have promised: a discount on the whole, a typed price, or gifts', async () => {
  const panel = await shop.addProduct({ prdt_name1: 'Panel', prdt_price: 0 })
  const deposit = await shop.addProduct({ prdt_name1: 'Deposit', prdt_discountable: 0 })
  const free = { foc: 1 }
  // One order with each kind of promise: charged tea, free tea, panels at a typed price while the
  // list has none, and a deposit to which the discount on the whole does not apply.
  const ordered = [lineOf(tea, 10, 10), lineOf(tea, 2, 10, free), lineOf(panel, 4, 1200.45), lineOf(deposit, 3, 10)]
  await order('2026-12-07', ordered, { bill_discount_by_percent: 7.5 })
  const asked = async (billDetail: Row[], bill_discount_by_percent = 7.5) => {
    const billHeader = { hd_type2: 'INV', hd_customer: debtor, hd_trandate: '2027-01-02', bill_discount_by_percent }
    const { status, body } = await sales.put('/api/BillHeader/TaxInvoice/Create', {
      billHeader,
      billDetail,
      answers: '',
    })
    return status === 409 ? body.values.prices : status
  }
  // The cases run in turn against that one order. Those that expect 200 are stored and use up
  // goods: one piece of tea three times and then seven are the ten, with the two gifts and four
  // panels in between. One deposit is sold, which leaves the 2 expected after the loop.
  const cases: [why: string, sold: Row[], discount: number, answer: unknown][] = [
    ['no discount', [lineOf(tea, 3, 10), lineOf(deposit, 1, 10)], 0, 'Tea 10.00 - 7.5%'],
    ['another price beside a discount', [lineOf(tea, 3, 9)], 10, 'Tea 10.00'],
    ['a discount of its own', [lineOf(tea, 1, 10)], 10, 200],
    ['no price', [lineOf(tea, 3, 10), lineOf(panel, 2, 0)], 7.5, 'Panel 1200.45'],
    ['gifts among what is charged', [lineOf(tea, 12, 10)], 0, 'Tea 10.00 - 7.5%, Tea 0.00'],
    ['the discount in each line', [lineOf(tea, 1, 9.25), lineOf(deposit, 1, 10)], 0, 200],
    ['a gift that nobody had ordered', [lineOf(tea, 1, 10), lineOf(panel, 1, 0, free)], 7.5, 200],
    ['all as ordered', [lineOf(tea, 7, 10), lineOf(tea, 2, 0), lineOf(panel, 4, 1200.45)], 7.5, 200],
    ['more than was ordered', [lineOf(tea, 5, 10), lineOf(panel, 1, 0)], 7.5, 200],
  ]
  for (const [why, sold, discount, answer] of cases) expect(await asked(sold, discount), why).toBe(answer)
  expect(await backorders()).toEqual([2])

  // What was taken off an order's line comes off the whole invoice.
  const less = { promotion_price: 12.4, dt_price_net: -0.65, dt_percent: 5 }
  await order('2026-12-07', [lineOf(rice, 3, 4.35, less)])
  expect(await asked([lineOf(rice, 3, 4.35)], 4)).toBe('Tea 4.1333')
  expect(await asked([lineOf(rice, 3, 4.35)], 5)).toBe(200)

  // A wedding is paid before its day, with the album that was promised as a gift.
  const album = await shop.addProduct({ prdt_name1: 'Album' })
  await order('2027-01-16', [lineOf(rice, 1, 3), lineOf(album, 1, 78, free)])
  const early = { hd_type2: 'INV', hd_customer: debtor, hd_trandate: '2027-01-02' }
  const pay = (...billDetail: Row[]) =>
    sales.put('/api/BillHeader/TaxInvoice/Create', { billHeader: early, billDetail, answers: 'isEarly=yes' })
  // Early delivery is already answered, so the question that remains is the price. The album was
  // promised free, and charging 78 for it has to name 0.00 as its price.
  expect((await pay(lineOf(rice, 1, 3), lineOf(album, 1, 78))).body.values).toEqual({ prices: 'Album 0.00' })
  await stored(pay(lineOf(rice, 1, 3), lineOf(album, 1, 78, free)))
  expect(await backorders()).toEqual([2])

  // A line that was forgotten comes an hour later; what is there already is only corrected.
  await order('2026-12-08', [lineOf(panel, 2, 800)])
  const billHeader = { ...(await invoice('2027-01-02', [lineOf(rice, 1, 3)])), hd_match_id: null }
  const correct = async (...billDetail: Row[]) =>
    (await sales.put('/api/BillHeader/TaxInvoice/Update', { billHeader, billDetail, answers: '' })).body
  // The rice line was there before and counts as corrected, so its price is not questioned. The
  // panel is new on the invoice, and its missing price is compared with the 800 of the order.
  const later = await correct(lineOf(rice, 1, 3), lineOf(panel, 1, 0))
  expect(later.values).toEqual({ prices: 'Panel 800.00' })
  // The third panel had no price when it was ordered, which makes it no gift.
  await order('2026-12-08', [lineOf(rice, 5, 4), lineOf(panel, 1, 0)])
  // Two panels were promised at 800 and a third was ordered with no price yet. Charging 800 for
  // all three breaks no promise, so the save goes through: 2 × 3 + 3 × 800 = 2406.
  expect((await correct(lineOf(rice, 2, 3), lineOf(panel, 3, 800)))[0].hd_amount).toBe(2406)
  // So does what comes late, in a line of its own at the price of its day.
  const late = await correct(lineOf(rice, 2, 3), lineOf(panel, 3, 800), lineOf(rice, 1, 5))
  // The bag at 5 stands in a line that the stored invoice did not have. It is treated as newly
  // sold, and the 4.00 of the order that it comes from is asked about.
  expect(late.values).toEqual({ prices: 'Tea 4.00' })
})

// A line ordered at 0 without being marked free has no price yet. Both charged and free pieces may
// be taken from it, but pieces that were ordered at a price go first.
test('what was ordered before it had a price is delivered free or charged, after what was ordered at one', async () => {
  const book = await shop.addProduct({ prdt_price: 0 })
  const early = await order('2026-03-01', [lineOf(book, 10, 0), lineOf(rice, 1, 3)])
  await shop.rows(sql`update productmst set prdt_price = 32.5 where prdt_no = ${book}`)
  const gift = lineOf(book, 1, 32.5, { foc: 1 })
  const first = await invoice('2026-03-02', [lineOf(book, 4, 32.5), gift])
  // Four charged and one free make five of the ten books. The bag of rice is still open as well,
  // hence 5 + 1 = 6. The correction to two and one gives two back.
  expect(await backorders()).toEqual([6])
  await changeInvoice(first, [lineOf(book, 2, 30), gift])
  expect(await backorders()).toEqual([8])
  const fewer = (quantity: number) => changeOrder(early, [lineOf(book, quantity, 0), lineOf(rice, 1, 3)])
  // An order cannot be lowered below what its invoices have taken. Three books are out, so two are
  // refused and eight are accepted, of which five remain beside the rice.
  await expect(fewer(2), 'three have left').rejects.toThrow()
  await fewer(8)
  expect(await backorders()).toEqual([6])

  await order('2026-03-03', [lineOf(book, 3, 32.5)])
  await invoice('2026-03-04', [lineOf(book, 4, 35)])
  // Three of the four come from the new order at 32.50, although 35 is charged and the older one
  // has books left. The fourth is of those without a price, which leaves 4 and the rice.
  expect(await backorders()).toEqual([5])
  await invoice('2026-03-05', [lineOf(book, 4, 32.5), lineOf(rice, 1, 3)])
  expect(await backorders()).toEqual([])

  // Whoever pays a book's first price has accepted no rise of others.
  await order('2026-03-06', [lineOf(tea, 1, 10)])
  await shop.rows(sql`update productmst set prdt_price = 11 where prdt_no = ${tea}`)
  const billHeader = { hd_type2: 'INV', hd_customer: debtor, hd_trandate: '2026-03-06' }
  const dearer = { billHeader, billDetail: [lineOf(tea, 1, 11)], answers: '' }
  // The book went from no price to one, and he paid that. It is no rise that he has accepted, so
  // the tea ordered at 10 is still asked about when it costs 11.
  expect((await sales.put('/api/BillHeader/TaxInvoice/Create', dearer)).body.question).toBe('isPriceMeant')
})

// Follows one debtor through delivery, correction, waiting, denial and approval, and compares
// list, stock and credit after the steps. The third figure is written as a sum of invoices first
// and open orders after, so each term can be checked by hand.
test('orders end with their invoices: backorders, stock, availability and credit agree after every step', async () => {
  const free = { foc: 1 }
  // 100.00 and 14.97, rounded to 114.95.
  const oldest = await order('2026-03-01', [lineOf(tea, 10, 10), lineOf(tea, 2, 10, free), lineOf(rice, 3, 4.99)])
  await order('2026-03-02', [carton(), carton()], { hd_type2: 'PHONE' })
  await order('2026-03-05', [lineOf(tea, 5, 10)])
  // 10 + 2 + 3, 24 and 5 are on order. Rice is not in the tea's figures, so those count 12 + 24 +
  // 5 = 41 and leave 59 of 100. Owed are 114.95, 200.00 and 50.00.
  expect(await figures()).toEqual([[15, 24, 5], [100, 41, 59], 364.95])

  // Of 100.00 there are 60.00 left, so 74.97 / 114.97 of 114.95.
  const first = await invoice('2026-03-01', [lineOf(tea, 4, 10)])
  // What is open of an order is worth its share of the rounded total: 114.95 × 74.97 / 114.97 =
  // 74.96. Stock and orders each fall by four, so the availability of 59 does not move.
  expect(await figures()).toEqual([[11, 24, 5], [96, 37, 59], 40 + 74.96 + 250])

  // Twelve for the oldest order and the next, each at another price, and its two free pieces. The last is of a later day.
  const second = await invoice('2026-03-04', [carton(99), lineOf(tea, 2, 10, free), lineOf(rice, 5, 5)])
  // Twelve pieces are the six left of the oldest order and six of the 24, which keeps 18, worth
  // 150. The invoice is 99 + 25 = 124, and two of its five bags were never ordered. The order of
  // the 5th is out of its reach.
  expect(await figures()).toEqual([[18, 5], [82, 23, 59], 40 + 124 + 150 + 50])
  expect(await shop.rows(sql`select hd_order_done from ord_header where hd_refno = ${oldest.hd_refno}`)).toEqual([
    { hd_order_done: 1 },
  ])

  // A smaller invoice opens its order again.
  await changeInvoice(first, [lineOf(tea, 2, 10)])
  // Two pieces go back to the oldest order, which opens again with 20.00. The second invoice is
  // not recounted: its six pieces stay taken from the cartons.
  expect(await figures()).toEqual([[2, 18, 5], [84, 25, 59], 20 + 124 + 20 + 200])

  // Over the limit it waits, and until it is decided on keeps what it took; denied, it is what it was.
  await setLimit(200)
  // The change to 20 pieces goes over the limit of 200 and waits. The limit is raised again before
  // the decisions, because neither the denial nor the figures are meant to depend on it.
  const waiting = await changeInvoice(second, [lineOf(tea, 20, 10)])
  expect(waiting.hd_idocstat_code).toBe('New')
  const anew = await invoice('2026-03-06', [lineOf(tea, 50, 10)])
  await setLimit(limit)
  await decide('Deny', waiting)
  // The denial restores nothing visibly, since the waiting change had taken nothing yet and the
  // old form kept its share. The new invoice of 50 waits too and has not moved the orders either.
  expect(await backorders()).toEqual([2, 18, 5])
  // A new one takes once it is approved.
  await decide('Approve', anew)
  // Fifty pieces close all three orders, 2 + 18 + 5, and the other 25 are sold besides. 84 − 50 =
  // 34 are in stock, with nothing left to reserve.
  expect(await figures()).toEqual([[], [34, 0, 34], 20 + 124 + 500])
})

test('what an invoice holds while it waits is held once, and its approval leaves as much for others', async () => {
  // Reads the balance and then the availability from two different calls. Both have to agree at
  // every step, though the second one is asked for an order and the first for a product.
  const left = async () => {
    const { data } = await stored(sales.get(`/api/StockBalanceDetail/${tea}`))
    const free = await stored(
      sales.post('/api/KestrovaAPIChecking/getStockBalance', { product_no: tea, hd_type2: 'SO' }),
    )
    return [data.rows[0].balance, data.rows[0].availability, free.body.stock_balance[tea]]
  }
  await order('2026-03-01', [lineOf(tea, 40, 10), lineOf(tea, 3, 10, { foc: 1 })])
  await order('2026-03-09', [lineOf(tea, 5.5, 10)])
  await setLimit(1)
  const waiting = await invoice('2026-03-04', [lineOf(tea, 30, 10)])
  // 43 and 5.5 pieces are ordered, which leaves 51.5. The waiting 30 are part of the 40 charged
  // ones, so they are held already and take nothing away.
  expect([waiting.hd_active, await left()]).toEqual([0, [100, 51.5, 51.5]])
  // Ten more than are ordered by that day. What comes for the later order leaves them as they are.
  const more = await invoice('2026-03-04', [lineOf(tea, 20, 10)])
  // Together 50 wait by 4 March against 40 that were ordered to be paid for. Ten are beyond, hence
  // 41.5. The three free pieces do not cover any of them.
  expect(await left()).toEqual([100, 41.5, 41.5])
  const last = await invoice('2026-03-09', [lineOf(tea, 2, 10)])
  expect(await left()).toEqual([100, 41.5, 41.5])
  await decide('Deny', last)
  await decide('Approve', waiting)
  expect(await left()).toEqual([70, 41.5, 41.5])
  await decide('Approve', more)
  // Both are out now: 100 − 30 − 20 = 50. Three gifts and 5.5 of the later order are still
  // promised, and 50 − 8.5 = 41.5 shows that approval has changed nothing for others.
  expect(await left()).toEqual([50, 41.5, 41.5])

  // A correction that waits gives back what left the house long ago: nobody can sell it again.
  const [sold] = await shop.rows(sql`select * from bill_header where hd_customer = ${debtor} and hd_amount = 300`)
  const corrected = await changeInvoice(sold!, [lineOf(tea, 32, 10)])
  // While the correction waits the balance counts the 30 pieces as back, 80. They are not for
  // sale: 32 are held for the new form and 8.5 for orders, which leaves 39.5.
  expect([corrected.hd_active, await left()]).toEqual([0, [80, 39.5, 39.5]])
  await decide('Approve', corrected)
  expect(await left()).toEqual([48, 39.5, 39.5])

  // What comes back with it, such as empties, is not held.
  const exchange = await invoice('2026-03-04', [lineOf(tea, 5, 10), lineOf(tea, 4, -5)])
  // Five go out and four come back, so the waiting invoice lowers the availability by one. Once
  // approved the balance itself falls by one, to 47.
  expect([exchange.hd_active, await left()]).toEqual([0, [48, 38.5, 38.5]])
  await decide('Approve', exchange)
  expect(await left()).toEqual([47, 38.5, 38.5])
})

// While a change of an order waits, the form confirmed before is what counts as promised. A new
// order that waits has no such form and promises nothing.
test('what was promised stays promised while a change of its order waits, and only that', async () => {
  const figuresOf = async () => {
    const { data } = await stored(sales.post('/api/Product/StockBalance', { prdt_no: tea }))
    const { data: page } = await stored(sales.get(`/api/Product/ProductGroupList/null/null/${brand}/null/null`))
    const [{ store_balance, so_qty, waiting_qty }] = page
    const [{ availability }] = data.rows
    // The product list gives its figures apart and the stock list gives the result. Balance less
    // orders less what waits has to equal the availability, and both have to name the same
    // quantity on order.
    expect([store_balance - so_qty - waiting_qty, data.rows[0].so_qty]).toEqual([availability, so_qty])
    return [so_qty, availability]
  }
  // A brand of its own makes the product list return just this tea, so the first row can be taken
  // without searching.
  const brand = await shop.insert('brandmst', 'brnd_no', { brnd_code: tea, brnd_name1: 'Own' })
  await shop.rows(sql`update productmst set prdt_brand = ${brand} where prdt_no = ${tea}`)
  const confirmed = await order('2026-03-01', [lineOf(tea, 40, 10)])
  await setLimit(1)
  const raised = await changeOrder(confirmed, [lineOf(tea, 40, 10), lineOf(rice, 1, 10)])
  expect([raised.hd_active, await figuresOf()]).toEqual([0, [40, 60]])
  // Nobody has promised anything of a new one.
  expect((await order('2026-03-02', [lineOf(tea, 5, 10)])).hd_active).toBe(0)
  expect(await figuresOf()).toEqual([40, 60])
  await setLimit(limit)
  await invoice('2026-03-01', [lineOf(tea, 7.5, 10)])
  // 7.5 pieces are delivered although the order has a change waiting. Its confirmed form falls to
  // 32.5 and the stock to 92.5, so 60 stay available, and the denial must not bring the 40 back.
  expect(await figuresOf()).toEqual([32.5, 60])
  await decide('Deny', raised)
  expect(await figuresOf()).toEqual([32.5, 60])
})

test('a denied change of an order brings back its lines as far as they are delivered', async () => {
  await order('2026-03-01', [lineOf(tea, 10, 10)])
  // Every form of this type needs a decision.
  await decide('Approve', await order('2026-03-02', [lineOf(tea, 6, 10), lineOf(rice, 4, 10)], { hd_type2: 'VO' }))
  await invoice('2026-03-03', [lineOf(rice, 1, 10)])
  // Read again from the table, because the approval has changed the header that order() returned.
  const [own] = await shop.rows(sql`select * from ord_header where hd_customer = ${debtor} and hd_type2 = 'VO'`)
  const changed = await changeOrder(own!, [lineOf(tea, 2, 10), lineOf(rice, 1, 10)])
  // What waits is delivered by nobody. Decided on, it gets the two pieces that this one has sold besides.
  await invoice('2026-03-03', [lineOf(tea, 12, 10)])
  // The order that waits is not listed, and the other one lost its ten pieces to the invoice. That
  // invoice had twelve, so two were sold besides.
  expect(await backorders()).toEqual([])
  await decide('Deny', changed)
  // Restored, the order has its 6 pieces and 4 bags. One bag was delivered before, and the two
  // pieces sold besides count for it now: 4 + 3 = 7.
  expect(await backorders()).toEqual([7])
})

// Saving an invoice again must not match it afresh against orders that came later. Here everything
// but the difference stays where it was, and the steps go up and down to show that both directions
// agree.
test('an invoice saved again leaves alone what was ordered since; sold more or less, it moves only the difference', async () => {
  await order('2026-03-01', [lineOf(tea, 5, 10)])
  await order('2026-03-02', [lineOf(tea, 5, 10)])
  const first = await invoice('2026-03-04', [lineOf(tea, 9, 10), lineOf(rice, 2, 10)])
  await order('2026-03-04', [lineOf(tea, 20, 10), lineOf(rice, 20, 10)])
  await order('2026-03-05', [lineOf(tea, 7, 10)])
  expect(await backorders()).toEqual([1, 40, 7])
  const change = (header: Row, lines: Row[]) => changeInvoice({ ...header, hd_match_id: null }, lines)
  // Uses the first header each time with its hd_match_id blanked, so the calls can follow in any
  // number. The bags stay at two unless given, so that a step normally moves tea alone.
  const sell = async (pieces: number, bags = 2) => {
    await change(first, [lineOf(tea, pieces, 10), lineOf(rice, bags, 10)])
    return backorders()
  }
  const corrected = await change({ ...first, hd_yourno: 'PO 7' }, [lineOf(tea, 9, 10), lineOf(rice, 2, 10)])
  expect([corrected.hd_yourno, await backorders()]).toEqual(['PO 7', [1, 40, 7]])
  // Its date keeps it from the last order, however much it sells.
  expect(await sell(13)).toEqual([37, 7])
  expect(await sell(12)).toEqual([38, 7])
  expect(await sell(9)).toEqual([1, 40, 7])
  // Of nine pieces five go back, and those last taken return first: the order of the 2nd has its
  // five again and that of the 1st one. One bag more is taken, so 40 becomes 39.
  expect(await sell(4, 3)).toEqual([1, 5, 39, 7])
  // The orders up to the 4th want 30 pieces, so 20 are beyond them. Lowering the sale to 30
  // afterwards removes those 20 and leaves the orders untouched.
  expect(await sell(50, 3)).toEqual([19, 7])
  // What it sold besides its orders is what it gives up first.
  expect(await sell(30, 3)).toEqual([19, 7])
  // Another debtor has ordered nothing, and this one's orders are open again.
  const other = await shop.addDebtor()
  await change({ ...first, hd_customer: other }, [lineOf(tea, 30, 10), lineOf(rice, 3, 10)])
  expect(await backorders()).toEqual([5, 5, 40, 7])
})

// What matters is when a document was first saved, not when it was decided on. The steps save and
// decide in different orders and expect the outcome that an immediate confirmation would have had.
test('what waits for a decision delivers, or is delivered, as if nobody had had to wait', async () => {
  const old = await invoice('2026-03-09', [lineOf(tea, 8, 10)])
  await order('2026-03-01', [lineOf(tea, 6, 10)])
  await setLimit(1)
  const late = await invoice('2026-03-09', [lineOf(tea, 4, 10)])
  await setLimit(limit)
  const ordered = await order('2026-03-01', [lineOf(tea, 30, 10)])
  // It was saved before the second order, whose time is still to come.
  await decide('Approve', late)
  // The late invoice takes four of the six that were ordered before it was saved. The first
  // invoice of eight was there before any order and takes nothing.
  expect(await backorders()).toEqual([2, 30])

  await setLimit(1)
  const raised = await changeOrder(ordered, [lineOf(tea, 30, 10), lineOf(rice, 9, 10)])
  const waiting = await invoice('2026-03-09', [lineOf(rice, 1, 10)])
  await setLimit(limit)
  await changeInvoice(old, [lineOf(tea, 8, 10)])
  await invoice('2026-03-09', [lineOf(rice, 5, 10)])
  await invoice('2026-02-28', [lineOf(rice, 1, 10)])
  await decide('Approve', waiting)
  // The order raised by nine bags still waits, so it is not in the list and the bags sold
  // meanwhile have found no order. Changing the old invoice without new quantities has taken
  // nothing either.
  expect(await backorders()).toEqual([2])
  await decide('Approve', raised)
  // 30 pieces and 9 bags are wanted. The bags sold on the 9th, five and one, count for them, and
  // the one of 28 February does not because the order is of a later day: 39 − 6 = 33.
  expect(await backorders()).toEqual([2, 33])

  // An invoice that bears its reference is for it, not for those without one.
  const hd_yourno = 'PO 88-301'
  await setLimit(1)
  const referring = await order('2026-03-02', [lineOf(tea, 7, 10)], { hd_yourno })
  await setLimit(limit)
  await invoice('2026-03-09', [lineOf(tea, 4, 10)], { hd_yourno })
  await decide('Approve', referring)
  // The invoice was written while its order waited, and took nothing from the others, which stay
  // at 2 and 33. With the approval its four pieces find the order with the same reference, 7 − 4 =
  // 3.
  expect(await backorders()).toEqual([2, 33, 3])
})

// Twenty saves run at once and compete for the same lines. If two of them read the same remainder,
// pieces would be delivered twice and the sums below would not hold.
test('twenty invoices at one moment deliver the last pieces of an order once', async () => {
  await order('2026-03-01', [lineOf(tea, 13, 10), lineOf(rice, 1, 10)])
  await order('2026-03-01', [lineOf(tea, 4, 10)])
  await Promise.all(Array.from({ length: 20 }, () => invoice('2026-03-01', [lineOf(tea, 0.8, 10)])))
  // 20 × 0.8 = 16 pieces: 13 of the first order and 3 of the second. One piece and the one bag
  // remain, the stock is 84, and 160 is invoiced beside 10 and 10 still open.
  expect(await figures()).toEqual([[1, 1], [84, 1, 83], 160 + 10 + 10])
})

// Goods for one address go first to orders for that address, and an invoice without one prefers
// the order without one. Only what is left over goes to the others, oldest first.
test('an invoice delivers what was ordered for its own address, and follows when that is corrected', async () => {
  const [east, west] = await Promise.all(
    ['East', 'West'].map((dlto_name1) =>
      shop.insert('deltoadressmst', 'dlto_no', { dlto_code: dlto_name1, dlto_name1, dlto_debtor_no: debtor }),
    ),
  )
  await order('2026-03-01', [lineOf(tea, 10, 10)], { hd_delto: east })
  await order('2026-03-02', [lineOf(tea, 20, 10)], { hd_delto: west })
  await order('2026-03-03', [lineOf(tea, 30, 10)])
  const first = await invoice('2026-03-04', [lineOf(tea, 8, 10)], { hd_delto: west })
  expect(await backorders()).toEqual([10, 12, 30])
  // What its address has not ordered is the oldest of the others'.
  await invoice('2026-03-04', [lineOf(tea, 35, 10)])
  // Of 35 the 30 without an address go first. The other five come from the oldest, that of the
  // east, and not from the west.
  expect(await backorders()).toEqual([5, 12])
  const corrected = await changeInvoice({ ...first, hd_delto: east }, [lineOf(tea, 8, 10)])
  // Moved to the east, the invoice gives its eight back to the west, which has 20 again. The east
  // wants only five, so three still come from the west: 20 − 3 = 17.
  expect(await backorders()).toEqual([17])
  await changeInvoice({ ...corrected, hd_remark: 'Back door' }, [lineOf(tea, 8, 10)])
  expect(await backorders()).toEqual([17])
})

// Price is a sign of the order, down to the single line: an order may hold the same product at
// several prices. A correction of the price moves the invoice to the line that has the new one.
test('an invoice delivers what was ordered at its own price, and follows when that is corrected', async () => {
  const job = await shop.addProduct({ stock: 1000 })
  await order('2026-03-01', [lineOf(job, 1, 12_000), lineOf(job, 1, 800.45)])
  await order('2026-03-02', [lineOf(job, 1, 5000)])
  await order('2026-03-03', [lineOf(job, 100, 99.5)])
  // Lists what is open as "quantity at price", dearest first. The sum per order that backorders()
  // gives would not show which of two lines was taken.
  const open = async () => {
    await expectBooksInOrder(service)
    const rows = await shop.rows<{ left: string }>(sql`
      select concat(dt_backorder::float, ' at ', dt_price::float) as left from ord_header
      join ord_detail on (dt_transno, dt_type1, dt_type2) = (hd_transno, hd_type1, hd_type2)
      where hd_customer = ${debtor} and dt_backorder <> 0 order by dt_price desc`)
    return rows.map(({ left }) => left)
  }
  const second = await invoice('2026-03-04', [lineOf(job, 1, 5000)])
  expect(await open()).toEqual(['1 at 12000', '1 at 800.45', '100 at 99.5'])
  // Of an order that has it at several prices the right line, and a job that is billed in parts.
  const mixed = await invoice('2026-03-04', [lineOf(job, 1, 800.45), lineOf(job, 30, 99.5)])
  expect(await open()).toEqual(['1 at 12000', '70 at 99.5'])
  const corrected = await changeInvoice(second, [lineOf(job, 1, 12_000)])
  expect(await open()).toEqual(['1 at 5000', '70 at 99.5'])
  await changeInvoice({ ...corrected, hd_remark: 'Back door' }, [lineOf(job, 1, 12_000)])
  await changeInvoice(mixed, [lineOf(job, 30, 99.5)])
  // The first correction dropped the line at 800.45, which is open again, and kept the 30 at
  // 99.50. Saving the other one with a remark did not disturb the job at 12,000.
  expect(await open()).toEqual(['1 at 5000', '1 at 800.45', '70 at 99.5'])
  // What is asked beforehand knows the prices too, but for other programs.
  await setLimit(12_000 + 99.5 * 100 + 800.45 + 5000)
  const asked = [lineOf(job, 1, 5000)]
  expect([await needsDecision('2026-03-04', asked), await needsDecision('2026-03-04', asked, false)]).toEqual([0, 1])
  await setLimit(limit)
  // At another price it is the oldest.
  await invoice('2026-03-04', [lineOf(job, 1, 4900)])
  expect(await open()).toEqual(['1 at 5000', '70 at 99.5'])
})

// Where nothing else tells, an order whose goods are the same as the invoice's goes before an
// older and larger one. The rent is a long order that would otherwise swallow each small sale of
// tea.
test('an invoice delivers the order that it was written for, though an older one has months to go', async () => {
  const rent = await shop.addProduct()
  const branch = { dlto_code: 'EAST', dlto_name1: 'East', dlto_debtor_no: debtor }
  const hd_delto = await shop.insert('deltoadressmst', 'dlto_no', branch)
  await order('2026-03-01', [lineOf(rent, 6, 89.9), lineOf(tea, 30, 10)])
  const telephone = [lineOf(tea, 3, 10), lineOf(rice, 1, 5)]
  await order('2026-03-08', [lineOf(tea, 3, 10)], { hd_delto })
  await order('2026-03-09', telephone)
  await order('2026-03-10', [lineOf(tea, 3, 10)])
  await order('2026-03-12', [lineOf(tea, 5, 10)])
  // Neither a later one that has as much nor a part of the others.
  await invoice('2026-03-11', [lineOf(rent, 1, 89.9), lineOf(tea, 5, 10)])
  // Six months and 30 pieces less one and five are 30. The order of the 12th has exactly five
  // pieces, but is later than the invoice and has no rent.
  expect(await backorders()).toEqual([30, 3, 4, 3, 5])
  // Not that of the branch, nor that which has something else left.
  const brought = await invoice('2026-03-11', [lineOf(tea, 3, 10)])
  // Three orders have three pieces of tea. One is for the branch and one has a bag of rice
  // besides, so the order of the 10th is the one meant, and the long one is not touched.
  expect(await backorders()).toEqual([30, 3, 4, 5])
  await invoice('2026-03-12', [lineOf(rent, 1, 89.9), ...telephone])
  // Now the rent and the telephone order come together on one invoice. Each line goes to the order
  // that fits it: one month off the first, and the other closed as a whole.
  expect(await backorders()).toEqual([29, 3, 5])
  await changeInvoice({ ...brought, hd_remark: 'Back door' }, [lineOf(tea, 3, 10)])
  expect(await backorders()).toEqual([29, 3, 5])
})

// The reference decides between jobs even when it is typed in another way, and quantities beyond
// the job do not spill over into the other one.
test('of a customer with two jobs at once an invoice delivers the one whose reference it bears', async () => {
  const hour = await shop.addProduct({ prdt_name1: 'Hour', prdt_price: 80.5 })
  const hours = (quantity: number) => lineOf(hour, quantity, 80.5)
  const first = await order('2026-03-01', [hours(2)], { hd_yourno: 'WXY 1' })
  await order('2026-03-02', [hours(2), lineOf(tea, 1, 10)], { hd_yourno: 'WXY 2' })
  await order('2026-03-02', [lineOf(rice, 3, 10)])
  const send = (hd_yourno: string, billDetail: Row[], answers?: string) => {
    const billHeader = { hd_type2: 'INV', hd_customer: debtor, hd_trandate: '2026-03-04', hd_yourno }
    return sales.put('/api/BillHeader/TaxInvoice/Create', { billHeader, billDetail, answers })
  }
  // It took an hour more, which is none of the other car's; that goes on growing.
  const [second] = await stored(send('wxy2', [hours(3), lineOf(tea, 1, 10)], ''))
  // Three hours were invoiced for a job of two. The third is not taken from the other job, though
  // that has hours open, so it still has its two.
  expect(await backorders()).toEqual([2, 3])
  await changeOrder(first, [hours(3), lineOf(tea, 2, 10)])
  expect(await backorders()).toEqual([5, 3])

  // Corrected later, it leaves the other job alone; with another reference it is that one's.
  const corrected = await changeInvoice(second, [hours(4), lineOf(tea, 1, 10)])
  expect(await backorders()).toEqual([5, 3])
  const renamed = await changeInvoice({ ...corrected, hd_yourno: 'WXY 1' }, [hours(4), lineOf(tea, 1, 10)])
  // With the other reference the goods move across: the order for WXY 2 wants its three again. Set
  // back to WXY 2, the next step shows the same figures as before the renaming.
  expect(await backorders()).toEqual([2, 3, 3])
  await changeInvoice({ ...renamed, hd_yourno: 'WXY 2' }, [hours(4), lineOf(tea, 1, 10)])
  expect(await backorders()).toEqual([5, 3])

  // One for several orders delivers them all, and a reference that none of them bears tells nothing.
  await stored(send('WXY 1', [hours(3), lineOf(tea, 2, 10), lineOf(rice, 2, 10)], ''))
  // Under WXY 1 come its three hours and two pieces of tea and two of the bags that were ordered
  // without a reference. One bag is left, and the next invoice takes it although no order bears
  // its reference.
  expect(await backorders()).toEqual([1])
  await stored(send('DO 4711', [lineOf(rice, 1, 10)], ''))
  expect(await backorders()).toEqual([])
})

test('what a lorry takes without an order, or in place of another make, is no part of what another lorry has ordered', async () => {
  const wxy = (number: number) => ({ hd_yourno: `WXY ${number}` })
  const served = await order('2026-03-01', [lineOf(tea, 2, 10)], wxy(1))
  await invoice('2026-03-02', [lineOf(tea, 2, 10)], wxy(1))
  // Takes the first of the two, the order of rice under WXY 3. The second, four pieces of tea for
  // WXY 2, needs no name: it is the one that must still be open at the end.
  const [other] = [
    await order('2026-03-02', [lineOf(rice, 4, 10)], wxy(3)),
    await order('2026-03-02', [lineOf(tea, 4, 10)], wxy(2)),
  ]
  // Four signs that point to another order each: a reference and a number of one that is complete,
  // and the same two of one that has other goods. None of them may lead to the tea of WXY 2.
  for (const hd_yourno of ['wxy1', served.hd_refno, 'WXY3', other.hd_refno])
    await invoice('2026-03-04', [lineOf(tea, 4, 10)], { hd_yourno })
  expect(await backorders()).toEqual([4, 4])
})

// The reference names the order of tea, and rice was ordered without one. The tea goes to its
// order, and the rice is not held back because of it: 10 falls by 4, 3 and 3 until only the tea's
// 9 are left.
test('what was ordered without a reference comes in parts also on invoices that bear that of another order', async () => {
  await order('2026-03-01', [lineOf(tea, 12, 10)], { hd_yourno: 'PO 77' })
  await order('2026-03-03', [lineOf(rice, 10, 10)])
  const left: number[][] = []
  for (const bags of [4, 3, 3]) {
    await invoice('2026-03-04', [lineOf(tea, 1, 10), lineOf(rice, bags, 10)], { hd_yourno: 'PO 77' })
    left.push(await backorders())
  }
  expect(left).toEqual([[11, 6], [10, 3], [9]])
})

test('an invoice delivers the order whose reference it bears, however many have the same goods', async () => {
  // Phones end what is dictated with a full stop.
  const names = ['Class 1.4', ...Array.from({ length: 23 }, (_, at) => `Class ${at + 1}${at % 2 ? '.' : ''}`)]
  for (const hd_yourno of names) await order('2026-03-02', [lineOf(tea, 2, 10), lineOf(rice, 1, 10)], { hd_yourno })
  // Lower case, a Thai figure for 4, a full stop with a blank, and a number that shares its first
  // figure with others. Each takes two pieces of its own class, so 2, 4, 7 and 14 have just their
  // bag of rice left.
  for (const hd_yourno of ['class 2', 'Class ๔', 'Class 7. ', 'class 14'])
    await invoice('2026-03-04', [lineOf(tea, 2, 10)], { hd_yourno })
  expect(await backorders()).toEqual(names.map((_, at) => ([2, 4, 7, 14].includes(at) ? 1 : 3)))
})

test('an invoice delivers the jobs whose numbers it bears, whatever else stands beside them', async () => {
  // Returns the references of the open orders, in the order in which they were stored. The call of
  // backorders() is there for its check of the books alone.
  const open = async () => {
    await backorders()
    const rows = await shop.rows<{ job: string }>(sql`select hd_yourno as job from ord_header
      where hd_customer = ${debtor} and hd_order_done = 0 order by hd_transno`)
    return rows.map(({ job }) => job)
  }
  const jobs = [
    'AF-27',
    'AF-28',
    'AF-28 B',
    'J1/27',
    'J2/27',
    '4711',
    '4712',
    '4713',
    'PO 4714',
    'PJ-27-2',
    'Tan',
    'AF-29',
    '4715',
    '4716',
    '4717',
    'PO No. 4718',
    '4719',
    '4720',
    'W/O 4721',
    '4722',
    'Job 4723',
    '4724',
    '4725',
    'File 4726',
    '4727',
    '4728',
    'VBA 31',
    '4729',
    '4730',
    '4731',
    '4732',
    'AF-31',
    'W1',
    'W2',
    'W3',
    '2701-0005',
    '2701-0006',
    '2701-0007',
    '4733',
    '4734',
    '4735',
    '4736-4739',
    '4736',
    'by phone',
    '4740',
    'Mrs Noi',
    'Preecha B.',
    'Min Thu',
    'Aung Ko',
    'Block 7',
    'Lot 12 Block 7',
  ]
  for (const hd_yourno of jobs) await order('2026-03-02', [lineOf(tea, 1, 10)], { hd_yourno })
  const bill = async (hd_yourno: string, quantity = 1) => {
    const { notice } = await invoice('2026-03-04', [lineOf(tea, quantity, 10)], { hd_yourno })
    // Takes what stands in brackets behind the order's number in the notice. Undefined means that
    // the save told nothing, which is what a reference that was understood has to lead to.
    return (notice as { values: Row }[] | undefined)?.map(({ values }) => /\((.*)\)/.exec(String(values.orders))![1])
  }
  // A set keeps the order in which its entries were added, so after removals it can be compared
  // directly with the open orders.
  const left = new Set(jobs)
  // Each row is the text on the invoice and then the jobs it means. The rows share one set of
  // orders, so a job is closed once and the later rows run against fewer. This makes some of them
  // easier to match, and a new row belongs where its jobs are still open.
  for (const [text, ...billed] of [
    // Beside a job's number stands that of its customs declaration.
    ['AF-28 B / A012-6701', 'AF-28 B'],
    ['af28 A012-6702 (2)', 'AF-28'],
    ['J2/27 A012-6703', 'J2/27'],
    ['4712, J1/27', '4712', 'J1/27'],
    // The customer's paper says "PO No." before its number, and whoever types that may leave it out.
    ['A012-6705 / PO No. 4713 week 1', '4713'],
    ['PO: PJ-27-2', 'PJ-27-2'],
    ['4714 week 2', 'PO 4714'],
    // A pasted column has only blanks between its numbers.
    ['4715 4716 and PO 4717', '4715', '4716', '4717'],
    ['Lot 12 Block 7', 'Lot 12 Block 7'],
    ['P/O 4718、订单号：4719', 'PO No. 4718', '4719'],
    // A property manager's job, or work order.
    ['Job No. 4722, Block C', '4722'],
    ['Work order 4721 / #4720', 'W/O 4721', '4720'],
    ['งานเลขที่ 4724, 工单号：4723', '4724', 'Job 4723'],
    // A lawyer or surveyor has files.
    ['File No. 4727 / No. 4726', '4727', 'File 4726'],
    ['แฟ้ม 4728, Ref.: 4725', '4728', '4725'],
    // Whatever word stands before it.
    ['Crane VBA 31', 'VBA 31'],
    ['Ticket 4729 at Block C', '4729'],
    // Of a range all are meant.
    ['Jobs 4730 to 4732, AF-31', '4730', '4731', '4732', 'AF-31'],
    ['Electricity W1 - 3', 'W1', 'W2', 'W3'],
    ['2701-0005 - 2701-0007 (3 sites)', '2701-0005', '2701-0006', '2701-0007'],
    ['Slips 4733-4735, week 1', '4733', '4734', '4735'],
    ['Lot 4736-4739', '4736-4739'],
    ['4736', '4736'],
    // A laboratory checks a company's employees.
    ['Preecha B., Mrs Noi, Ann', 'Mrs Noi', 'Preecha B.'],
    ['Aung Ko, Min Thu, week 1', 'Min Thu', 'Aung Ko'],
    ['4740, by phone', '4740'],
  ] as const) {
    // Sells exactly one piece for each job that is meant. If one were missed, its piece would go
    // to another job or to none, and either shows in the list below.
    expect(await bill(text, billed.length), text).toBeUndefined()
    for (const job of billed) left.delete(job)
    expect(await open(), text).toEqual([...left])
  }
  // What was never ordered may be meant for none of them, as the number of a delivery; a name goes on where a number ends.
  expect(await bill('AF-99 / DO 4791')).toEqual(['AF-27'])
  expect(await bill('Tan Mei')).toEqual(['Tan'])
  expect(await open()).toEqual(['4711', 'AF-29', 'by phone', 'Block 7'])
})

// All share a "PO No.", which therefore tells nothing on its own. The job number beside it has to
// decide, and the quantities on the lines go to the jobs in the sequence in which these are
// written.
test('of several jobs under one "PO No." an invoice delivers those whose own numbers it bears', async () => {
  const ordered = (hd_yourno: string) => order('2026-03-02', [lineOf(tea, 10, 10)], { hd_yourno })
  for (const job of ['27-160', '27-161', '27-162', '27-163']) await ordered(`PO 45007, ${job}`)
  await ordered('PO 45008, 27-164')
  // Keys that are whole numbers are listed in ascending order by JavaScript, whatever order they
  // were set in. Here this is also the order of saving, so the values can be compared with
  // backorders().
  const left = { '160': 10, '161': 10, '162': 10, '163': 10, '164': 10 }
  for (const [text, quantities, billed] of [
    ['27-161', [10], { '161': 0 }],
    ['27-164, stage 1', [3], { '164': 7 }],
    ['27-162 / PO No. 45007', [3], { '162': 7 }],
    // Their lines stand in the sequence of their numbers.
    ['PO 45007, 27-163, 27-160', [4, 2], { '163': 6, '160': 8 }],
    ['27-162 and 27-160, PO 45007', [7, 8], { '162': 0, '160': 0 }],
    ['PO 45007, 27-163', [6], { '163': 0 }],
  ] as const) {
    // "27-163, 27-160" with 4 and 2 takes 4 of the former and 2 of the latter. The sum alone would
    // be the same the other way round, so the two remainders are what proves it.
    const lines = quantities.map((quantity) => lineOf(tea, quantity, 10))
    await invoice('2026-03-04', lines, { hd_yourno: text })
    Object.assign(left, billed)
    expect(await backorders(), text).toEqual(Object.values(left).filter(Boolean))
  }
  // One that is exactly an order's tells no other whose numbers are in it.
  for (const lots of ['', ', Lot 2']) await ordered(`PO 45009, 27-165${lots}`)
  // The text equals the second order's and also contains all of the first one's. The exact match
  // wins with both lines, 10 − 4 − 3 = 3, and the first keeps its ten.
  await invoice('2026-03-04', [lineOf(tea, 4, 10), lineOf(tea, 3, 10)], { hd_yourno: 'PO 45009, 27-165, Lot 2' })
  expect(await backorders()).toEqual([7, 10, 3])
  // The lines of a range stand in its sequence, too.
  for (const slip of ['5101', '5102', '5103']) await ordered(slip)
  const loads = [6, 7, 8].map((quantity) => lineOf(tea, quantity, 10))
  await invoice('2026-03-04', loads, { hd_yourno: '5101 to 5103' })
  // 5101 to 5103 stand for three slips, and 6, 7 and 8 are taken from them in that sequence, which
  // leaves 4, 3 and 2.
  expect(await backorders()).toEqual([7, 10, 3, 4, 3, 2])
})

// Fifty orders of the same day, goods and quantity, so nothing but the number can tell them apart.
// The ones named are neither among the oldest nor among the newest.
test('of fifty jobs under one "PO No." an invoice delivers those that it names, however old they are', async () => {
  for (let job = 10; job < 60; job++)
    await order('2026-03-02', [lineOf(tea, 1, 10)], { hd_yourno: `PO 45010, 27-2${job}` })
  for (const [hd_yourno, ...jobs] of [
    ['27-221', '27-221'],
    ['PO 45010, 27-224, 27-223', '27-223', '27-224'],
    ['PO 45010, 27-236 to 27-238', '27-236', '27-237', '27-238'],
  ] as const) {
    const { delivered } = await invoice('2026-03-04', [lineOf(tea, jobs.length, 10)], { hd_yourno })
    // The numbers come back in the order of the orders and not in that of the text: 27-224 is
    // written before 27-223 on the invoice and told after it.
    expect(delivered, hd_yourno).toEqual(jobs.map((job) => expect.stringContaining(job)))
  }
})

test('an invoice delivers the order that bears its number, whichever word stands before that in either', async () => {
  // The first order has no reference and is the oldest. What names none of the others falls to it,
  // so the case with a mere date can be recognised by a delivered order without brackets. "Party
  // 12/2026" is there to tempt that date.
  const jobs = ['', 'Room 12 tap', 'Room 14 tap', 'Knife 0417', 'Party 12/2026', 'Knife 0418', 'Knife 0421']
  jobs.push(
    'Bike No. A-17 (blue)',
    'Damask 8/24',
    'PO 4711 27-0143',
    'PO 4711 27-0144',
    'Hilux กข 4521',
    'Vios กค 4521',
  )
  jobs.push('Pool Jan 2026', 'Villa 7 garden', 'Shops 21, 22')
  jobs.push('Room 15 fan', 'LO 12/2026 jerseys', 'LO 13/2026 jerseys', 'Table no. 3')
  jobs.push('DEX9911 tyre', 'DEX9912 tyre', 'PMKUG0512N0112345', 'PMKUG0512N0112346', '5587', '5588')
  // These share their first groups of figures and differ in the last, once written together and
  // once apart. A comparison by the beginning or by single groups would find several of them.
  const approvals = ['4711 0901 07', '4711 0901 08', '4711090109', '0815/441', '0815/442']
  for (const hd_yourno of [...jobs, ...approvals.map((number) => `Approval ${number}`)])
    await order('2026-03-02', [lineOf(tea, 1, 10)], { hd_yourno })
  // Each pair is the text on the invoice and the order it must find. The words before the number
  // differ or are missing on one side, and the rest of the text is there to distract. As each
  // order is closed once, no two rows can use the same one.
  for (const [hd_yourno, job] of [
    ['0421', 'Knife 0421'],
    ['Santoku No. 0418', 'Knife 0418'],
    ['A17', 'Bike No. A-17 (blue)'],
    ['27-0144 / PO 4711', 'PO 4711 27-0144'],
    // Health insurers' approvals share their first groups.
    ['4711 0901 08', 'Approval 4711 0901 08'],
    ['Mrs Lim 4711-0901-09', 'Approval 4711090109'],
    ['No. 0815/442', 'Approval 0815/442'],
    // Short numbers count with their words, and plates with the same figures differ in their letters.
    ['Room 14', 'Room 14 tap'],
    ['ทะเบียน กค 4521', 'Vios กค 4521'],
    ['Room 12 / 0417', 'Knife 0417'],
    ['Villa 7, Jan 2026', 'Villa 7 garden'],
    ['Shop 22', 'Shops 21, 22'],
    ['Room No. 15', 'Room 15 fan'],
    ['LO No: 13/2026', 'LO 13/2026 jerseys'],
    ['Table #3', 'Table no. 3'],
    // Of a plate without a blank, or a frame number, many write the last figures alone.
    ['9912', 'DEX9912 tyre'],
    ['12346', 'PMKUG0512N0112346'],
    ['DEX5588', '5588'],
    // A month tells nothing.
    ['Sent 31/12/2026', ''],
  ] as const) {
    const { delivered } = await invoice('2026-03-04', [lineOf(tea, 1, 10)], { hd_yourno })
    // The brackets around the job make the comparison exact, as one reference may be contained in
    // another. With an empty job the order told must have no bracket at all.
    expect(delivered, hd_yourno).toEqual([job ? expect.stringContaining(`(${job})`) : expect.not.stringContaining('(')])
  }
})

test('of walk-in customers who share a record an invoice delivers the order of whom it names, whatever was noted', async () => {
  // One piece each on one day, so only the note can decide. The first is the oldest and is what an
  // invoice gets whose name nobody has.
  const noted = [
    'Aisha red',
    'Tan, deposit 500',
    'Mrs Lim blue',
    'Raj red, Saturday',
    'Mrs Lee blue',
    'Hull 0442 Tan',
    '陈先生 红色',
    'Müller white',
    'Aina 12 Mar 2030',
    'Siti 13 Apr 2030',
  ]
  // There are more of them than an invoice reads of the newest.
  noted.push(...Array.from({ length: 21 }, (_, at) => `Guest ${at + 1} green`))
  for (const hd_yourno of noted) await order('2026-03-02', [lineOf(tea, 1, 10)], { hd_yourno })
  // The number 0442 wins over the name Aisha although her order is older. A date is weaker than a
  // name, so "Siti 9 Mar 2030" goes to Siti and not to Aina, whose order is in March. Alone, "12
  // Mar" does find Aina.
  for (const [hd_yourno, meant] of [
    ['raj', 'Raj red, Saturday'],
    ['Mrs Lee, paid', 'Mrs Lee blue'],
    ['陈先生', '陈先生 红色'],
    ['MULLER', 'Müller white'],
    // A number says more than a name.
    ['Aisha for 0442', 'Hull 0442 Tan'],
    ['Less deposit 500: Tan', 'Tan, deposit 500'],
    // She has put it off to a month, or a day, of somebody else's.
    ['Siti 9 Mar 2030', 'Siti 13 Apr 2030'],
    ['12 Mar', 'Aina 12 Mar 2030'],
    // Nobody of that name has ordered.
    ['Ong', 'Aisha red'],
  ] as const) {
    const { delivered } = await invoice('2026-03-04', [lineOf(tea, 1, 10)], { hd_yourno })
    expect(delivered, hd_yourno).toEqual([expect.stringContaining(`(${meant})`)])
  }
})

// Names are found by a part of them, across the name and the reference field, and in scripts that
// set no blanks between words. Titles are shared by many and must not count as the name.
test('half a name finds whose order it is, in whichever box it was written', async () => {
  // The order of Roslan is stored first and is the oldest. He gets the invoice that names nobody,
  // and his name is the start of Roslina's, which must not be mistaken for it.
  const [roslan, lau, raj, lane, roslina] = [
    { hd_name1: 'Encik Roslan' },
    { hd_name1: 'Mrs Lau' },
    { hd_yourno: 'Raj red' },
    // The customer's own name tells nothing.
    { hd_yourno: 'Gaharu' },
    { hd_name1: 'Puan Roslina' },
  ]
  const [aminah, kavitha, siti, somchai, noi] = [
    { hd_yourno: 'Aminah' },
    { hd_yourno: 'Kavitha a/p Raman' },
    { hd_name1: 'Puan Siti binti Ahmad' },
    { hd_name1: 'คุณสมชาย' },
    { hd_name1: 'ป้าน้อย' },
  ]
  const [li, huang, staff, sellers, fourth] = [
    { hd_name1: '李国强先生' },
    { hd_name1: '黄美玲' },
    { hd_yourno: '人事部礼盒' },
    { hd_yourno: '业务部礼盒' },
    { hd_yourno: '订单4712号' },
  ]
  const others = Array.from({ length: 21 }, (_, at) => ({ hd_name1: `Guest ${at + 1}` }))
  const asked = [lau, raj, lane, roslina, siti, aminah, kavitha, somchai, noi, li, huang, staff, sellers, fourth]
  // Twenty-one guests stand before the orders asked for and the same again after them. The orders
  // meant are thus neither the oldest nor the newest, and have to be looked for by name.
  for (const fields of [roslan, ...others, ...asked, ...others]) await order('2026-03-02', [lineOf(tea, 1, 10)], fields)
  // The third row has no name at all and gets the oldest order. In the fourth, the first word is
  // the customer's own name, which another order bears as a reference, so the name in brackets
  // must decide.
  for (const [fields, meant] of [
    [{ hd_name1: 'Lau' }, lau.hd_name1],
    [{ hd_name1: 'Mr Raj' }, raj.hd_yourno],
    [{}, roslan.hd_name1],
    [{ hd_name1: 'Gaharu Dental (Kavitha)' }, kavitha.hd_yourno],
    [{ hd_yourno: 'Roslina, paid' }, roslina.hd_name1],
    [{ hd_name1: 'Puan Aminah binti Yusof' }, aminah.hd_yourno],
    [{ hd_name1: 'สมชาย ใจดี' }, somchai.hd_name1],
    [{ hd_yourno: 'ร้านป้าน้อย' }, noi.hd_name1],
    [{ hd_name1: '黄女士' }, huang.hd_name1],
    [{ hd_yourno: '国强，已付' }, li.hd_name1],
    [{ hd_yourno: '业务部' }, sellers.hd_yourno],
    [{ hd_yourno: '4712' }, fourth.hd_yourno],
  ] as const) {
    const { delivered } = await invoice('2026-03-04', [lineOf(tea, 1, 10)], fields)
    expect(delivered, JSON.stringify(fields)).toEqual([expect.stringContaining(`(${meant})`)])
  }
  // Whose order is for a later day may come early, while others' are due; Mr Ong has none.
  await order('2026-03-09', [lineOf(tea, 1, 10)], { hd_name1: 'Mr Das' })
  const ask = (hd_name1: string) => {
    const billHeader = { hd_type2: 'INV', hd_customer: debtor, hd_trandate: '2026-03-04', hd_name1 }
    return sales.put('/api/BillHeader/TaxInvoice/Create', { billHeader, billDetail: [lineOf(tea, 1, 10)], answers: '' })
  }
  // Older orders of others are due and would have the piece. Because the name is that of an order
  // for the 9th, the early delivery is asked about. Mr Ong has no order, so the due ones serve him
  // and nothing is asked.
  expect((await ask('Das')).body).toMatchObject({ question: 'isEarly' })
  expect((await ask('Mr Ong')).body).not.toHaveProperty('question')
})

// A word that stands once before several numbers holds for all of them. The list mixes flats with
// boxes, jobs and numbers with a slash, so that each row has near misses to avoid.
test('an invoice for "Flats 5 and 9" delivers the orders "Flat 5" and "Flat 9"', async () => {
  const flats = ['Flat 2', 'Flat 3', 'Flat 5', 'Flat 9', 'Flat 2B', 'Flat 102', 'Flat 103', 'AF-27', 'AF-28']
  flats.push('27-0161', '27-0162', 'Box 7', 'Box 8', 'ห้อง 12', 'ห้อง 14', 'LS 3/27', 'LS 4/27', 'LS 5/27')
  for (const [text, ...billed] of [
    ['Flat 5 and 9', 'Flat 5', 'Flat 9'],
    ['Flats 3, 5 + 9, Jan', 'Flat 3', 'Flat 5', 'Flat 9'],
    ['Maple Court flats 102 & 103 (2 coats)', 'Flat 102', 'Flat 103'],
    ['Flats 2 to 3', 'Flat 2', 'Flat 3'],
    ['Flat 102/103', 'Flat 102', 'Flat 103'],
    ['Flat 102 and 103 painted', 'Flat 102', 'Flat 103'],
    ['flat 103 / 2b', 'Flat 103', 'Flat 2B'],
    ['AF-27, 28', 'AF-27', 'AF-28'],
    ['27-0161, 0162', '27-0161', '27-0162'],
    ['Boxes 8 and 7', 'Box 7', 'Box 8'],
    ['ห้อง12และ14', 'ห้อง 12', 'ห้อง 14'],
    ['LS 4/27, 5/27', 'LS 4/27', 'LS 5/27'],
    ['June: LS 3/27 and 5/27, paid', 'LS 3/27', 'LS 5/27'],
    // What else is counted, and days, are no flats.
    ['Flat 5, 2 ceilings', 'Flat 5'],
    ['Flat 5 and 9 doors', 'Flat 5'],
    ['Flat 5, 3/2', 'Flat 5'],
    ['Flat 9, 2', 'Flat 9'],
  ] as const) {
    // A new debtor for each row, so that every text runs against the full set of orders. It is put
    // into the shared variable because order() and invoice() read the debtor there.
    debtor = await shop.addDebtor()
    const paint = await shop.addProduct({ stock: 20 })
    for (const hd_yourno of flats) await order('2026-03-02', [lineOf(paint, 1, 10)], { hd_yourno })
    // Sells one piece more than there are flats named. It must not be taken from another order, so
    // the exact list below also shows that nothing was delivered beyond the names.
    const { delivered } = await invoice('2026-03-04', [lineOf(paint, billed.length + 1, 10)], { hd_yourno: text })
    expect(delivered, text).toEqual(billed.map((flat) => expect.stringContaining(`(${flat})`)))
  }
})

// The taxis bear 1, 2, 03 and 04, figures that also occur in dates, weeks and counts. In all rows
// but the last these are not taken as names of taxis, and four pieces close all four orders. The
// last one names two taxis and leaves the other two open.
test.each([
  ['1/2026', 0],
  ['1 - 31/3/2026', 0],
  ['March, 04/03/2026', 0],
  ['Ward B, 2 patients', 0],
  ['PO 4512/2', 0],
  ['Rides 1 to 4', 0],
  ['Rides Jan - Mar 2026', 0],
  ['Week 2', 0],
  ['2, 04 (March)', 2],
])('an invoice for "%s" leaves %s rides of other taxis open', async (hd_yourno, left) => {
  for (const taxi of ['1', '2', '03', '04']) await order('2026-03-02', [lineOf(tea, 1, 10)], { hd_yourno: taxi })
  expect(await invoice('2026-03-04', [lineOf(tea, 4, 10)], { hd_yourno })).not.toHaveProperty('notice')
  expect(await backorders()).toHaveLength(left)
})

test('of people who share one record an invoice delivers the order of whom its paper names', async () => {
  // More people than there are places in a short list, all with the same goods and day. The names
  // differ in their last figure alone, so "Mrs Tan 2" must be kept apart from 20, 21, 22 and 23.
  const names = Array.from({ length: 23 }, (_, at) => `Mrs Tan ${at + 1}`)
  for (const hd_name1 of names) await order('2026-03-02', [lineOf(tea, 2, 10)], { hd_name1 })
  const open = async () => {
    await backorders()
    const rows = await shop.rows<{ name: string }>(sql`select hd_name1 as name from ord_header
      where hd_customer = ${debtor} and hd_order_done = 0 order by hd_transno`)
    return rows.map(({ name }) => name)
  }
  const without = (...gone: string[]) => names.filter((name) => !gone.includes(name))
  const second = await invoice('2026-03-04', [lineOf(tea, 2, 10)], { hd_name1: 'mrs tan  2' })
  expect(await open()).toEqual(without('Mrs Tan 2'))
  // Whose name was forgotten gets his own order back once it is added.
  const unnamed = await invoice('2026-03-04', [lineOf(tea, 2, 10)])
  // Without a name the oldest order is taken, that of Mrs Tan 1. Adding "Mrs. Tan 22" moves the
  // invoice there and opens the first one again.
  expect(await open()).toEqual(without('Mrs Tan 1', 'Mrs Tan 2'))
  await changeInvoice({ ...unnamed, hd_name1: 'Mrs. Tan 22' }, [lineOf(tea, 2, 10)])
  expect(await open()).toEqual(without('Mrs Tan 2', 'Mrs Tan 22'))
  // Where only the paper needs another name, it stays with its order, also at a price that another one has.
  await order('2026-03-03', [lineOf(tea, 2, 9)], { hd_name1: 'Mr Lim' })
  const cheaper = await changeInvoice(second, [lineOf(tea, 2, 9.5)])
  await order('2026-03-03', [lineOf(tea, 2, 9.5)], { hd_name1: 'Mr Raj' })
  // The price now equals that of Mr Raj's order and the name is no longer Mrs Tan's. Neither moves
  // the invoice, as no order bears the new name. A change of the paper alone must not take goods
  // from Mr Raj.
  await changeInvoice({ ...cheaper, hd_name1: 'Tan Trading' }, [lineOf(tea, 2, 9.5)])
  expect(await open()).toEqual([...without('Mrs Tan 2', 'Mrs Tan 22'), 'Mr Lim', 'Mr Raj'])
  // A reference says more than a name.
  await order('2026-03-03', [lineOf(tea, 2, 10)], { hd_name1: 'Ann', hd_yourno: 'WEB 7' })
  await invoice('2026-03-04', [lineOf(tea, 2, 10)], { hd_name1: 'Mr Lim', hd_yourno: 'web7' })
  // The invoice bore Mr Lim's name and Ann's reference. Hers is closed, and his is still in the
  // list.
  expect(await open()).toEqual([...without('Mrs Tan 2', 'Mrs Tan 22'), 'Mr Lim', 'Mr Raj'])
  // One that names nobody else may be for any of them: that with much the same goods.
  await order('2026-03-02', [lineOf(rice, 9, 10)])
  await order('2026-03-03', [lineOf(rice, 2, 10)], { hd_name1: 'Purchasing' })
  await invoice('2026-03-04', [lineOf(rice, 2, 10)])
  // The rice of nine was ordered without a name and is listed under the customer's own. The
  // invoice has two bags and no name, so the order with exactly two is taken, although it belongs
  // to somebody named.
  expect((await open()).slice(-2)).toEqual(['Mr Raj', 'Gaharu Lane'])
})

test('what one of those who share a record takes beyond his order is no part of what another has ordered', async () => {
  await order('2026-03-02', [lineOf(tea, 5, 10)], { hd_name1: 'Kevin' })
  await order('2026-03-02', [lineOf(tea, 20, 10)], { hd_name1: 'Leon' })
  await order('2026-03-02', [lineOf(rice, 20, 10)])
  const last = await invoice('2026-03-04', [lineOf(tea, 7, 10)], { hd_name1: 'Kevin' })
  // Kevin had ordered five and takes seven. The other two are sold besides the orders: Leon keeps
  // his 20, and so does the order without a name.
  expect(await backorders()).toEqual([20, 20])
  // Nor is what he takes once all of his has come, also where it is corrected.
  const further = await invoice('2026-03-05', [lineOf(tea, 2, 10)], { hd_name1: 'Kevin' })
  await changeInvoice(further, [lineOf(tea, 3, 11)])
  await changeInvoice(last, [lineOf(tea, 6, 10)])
  // Kevin's order is complete, and he takes three more, then corrects both invoices. Nothing of
  // this may reach Leon, whether by a new price, a larger or a smaller quantity.
  expect(await backorders()).toEqual([20, 20])
  // What names the customer himself may be for any of them, and so may what he has ordered.
  await invoice('2026-03-05', [lineOf(tea, 3, 10)])
  await invoice('2026-03-05', [lineOf(rice, 4, 10)], { hd_name1: 'Kevin' })
  // An invoice without a name may be for Leon, 20 − 3 = 17, and Kevin may have what was ordered
  // without one, 20 − 4 = 16. What is barred is taking by name from somebody else's name.
  expect(await backorders()).toEqual([17, 16])
  // Whoever has ordered nothing in the name on his paper gets what was ordered for him all the same.
  await invoice('2026-03-06', [lineOf(tea, 4, 10)], { hd_name1: 'Yap Holdings' })
  // Nobody has ordered as Yap Holdings, so the name tells nothing about whose order it is, and the
  // oldest open one gives four pieces.
  expect(await backorders()).toEqual([13, 16])
  // A reference says more than a name.
  await order('2026-03-06', [lineOf(tea, 9, 10)], { hd_name1: 'Leon', hd_yourno: 'WEB 8' })
  await invoice('2026-03-06', [lineOf(tea, 2, 10)], { hd_name1: 'Kevin', hd_yourno: 'WEB 8' })
  // The reference WEB 8 leads to Leon's second order, 9 − 2 = 7, although the paper names Kevin.
  expect(await backorders()).toEqual([13, 16, 7])
  // The last pieces of an order belong to whoever ordered them, too.
  await invoice('2026-03-07', [lineOf(tea, 12, 10)], { hd_name1: 'Leon' })
  await invoice('2026-03-07', [lineOf(tea, 1, 10)], { hd_name1: 'Kevin' })
  // Leon takes twelve of his thirteen. Kevin's single piece would complete that order exactly, and
  // it stays open all the same.
  expect(await backorders()).toEqual([1, 16, 7])
  // More guests came to one wedding, as many as another one expects.
  const chair = await shop.addProduct({ stock: 50 })
  await order('2026-03-08', [lineOf(chair, 3, 10)], { hd_name1: 'Mak Teh' })
  await order('2026-03-08', [lineOf(chair, 5, 10)], { hd_name1: 'Salleh' })
  await invoice('2026-03-09', [lineOf(chair, 8, 10)], { hd_name1: 'Salleh' })
  // Eight chairs are Salleh's five and three more. Mak Teh expects just three on the same day, and
  // must keep them.
  expect(await backorders()).toEqual([1, 16, 7, 3])
})

// The phone number stands for the person. It decides whose order is delivered, whose price is
// asked about and whose early delivery is meant, though all of them share one debtor.
test('of those who share a record each has what he ordered, at his own price, under his phone number', async () => {
  const screen = await shop.addProduct({ prdt_name1: 'Screen', prdt_price: 280 })
  const setPrice = (price: number) =>
    shop.rows(sql`update productmst set prdt_price = ${price} where prdt_no = ${screen}`)
  const phoned = (hd_yourno: string, price: number, day = '2026-03-02') =>
    order(day, [lineOf(screen, 1, price)], { hd_yourno })
  const send = (hd_yourno: string, price: number, answers = '', header: Row = {}) => {
    const billHeader = { hd_type2: 'INV', hd_customer: debtor, hd_trandate: '2026-03-04', hd_yourno, ...header }
    return sales.put('/api/BillHeader/TaxInvoice/Create', {
      billHeader,
      billDetail: [lineOf(screen, 1, price)],
      answers,
    })
  }
  const left = async () => {
    const rows = await shop.rows<{ phone: string }>(sql`select hd_yourno as phone from ord_header
      where hd_customer = ${debtor} and hd_order_done = 0 order by hd_transno`)
    return rows.map(({ phone }) => phone)
  }
  // However it is typed, and though another one was promised the price that this one has come to.
  for (const [phone, price] of [
    ['012-345 6781', 280],
    ['012-345 6782', 280],
    ['012-345 6783', 310],
  ] as const)
    await phoned(phone, price)
  // Typed without blanks and dashes, and at 310, which is the price of the next person's order.
  // The number wins over the price, so the order for 6782 is closed and that for 6783 remains.
  await stored(send('0123456782', 310, 'isPriceMeant=yes'))
  expect(await left()).toEqual(['012-345 6781', '012-345 6783'])

  // Who waits for his own has ordered nothing: the save tells whose order it took.
  await stored(send('012-345 6783', 310))
  const [{ notice }] = await stored(send('019-111 2222', 280))
  // No order has this number, and the piece goes to the only one left. The notice names that
  // order, so the writer can see that it was taken from another person.
  expect(notice).toMatchObject([{ values: { orders: expect.stringContaining('(012-345 6781)') } }])

  // One has paid the new price; another one was promised his.
  await phoned('012-345 6784', 280)
  await phoned('012-345 6785', 280)
  await setPrice(300)
  // This person has accepted the new price. The loop below shows that it answers neither for the
  // next one, who was promised 280, nor for the one after, promised 300.
  await stored(send('012-345 6784', 300, 'isPriceMeant=yes'))
  await phoned('012-345 6786', 300)
  await setPrice(320)
  for (const [phone, prices] of [
    ['012-345 6785', 'Screen 280.00'],
    ['0123456786', 'Screen 300.00'],
  ] as const) {
    expect((await send(phone, 320)).body).toMatchObject({ question: 'isPriceMeant', values: { prices } })
    await stored(send(phone, 320, 'isPriceMeant=yes'))
  }

  // Others buy without ordering; this one has, and comes a day early.
  await stored(send('019-111 3333', 320))
  await phoned('012-345 6787', 320, '2026-03-05')
  // An unknown number bought at the same price just before without any order. It must not make
  // this one pass too: the order with this number is for the 5th, and the invoice of the 4th is
  // asked about it.
  expect((await send('012-3456787', 320)).body.question).toBe('isEarly')
})

test('whoever shares a record is asked about his own order for tomorrow, though another one waits for as much', async () => {
  const send = (hd_name1: string, answers = '') => {
    const billHeader = { hd_type2: 'INV', hd_customer: debtor, hd_trandate: '2026-03-06', hd_name1 }
    return sales.put('/api/BillHeader/TaxInvoice/Create', { billHeader, billDetail: [lineOf(tea, 1, 10)], answers })
  }
  await order('2026-02-28', [lineOf(tea, 1, 10)], { hd_name1: 'Mrs Tan' })
  const { hd_refno } = await order('2026-03-07', [lineOf(tea, 1, 9)], { hd_name1: 'Mr Lim' })
  // Mrs Tan's piece is due and would satisfy the quantity. The name leads to Mr Lim's order for
  // the next day instead, so that is what is asked about.
  expect((await send('Mr Lim')).body.question).toBe('isEarly')
  // The questions come one at a time. With the early delivery answered, the price follows, as the
  // order to be delivered is at 9 and the invoice at 10. Both answers together store it.
  expect((await send('Mr Lim', 'isEarly=yes')).body).toMatchObject({ values: { prices: 'Tea 9.00' } })
  const [{ delivered }] = await stored(send('Mr Lim', 'isEarly=yes,isPriceMeant=yes'))
  expect([delivered, await backorders()]).toEqual([[`${hd_refno as string} (Mr Lim)`], [1]])
  await stored(send('Mrs Tan'))
  expect(await backorders()).toEqual([])
})

test('an invoice delivers the order whose reference it bears before one of just its goods, or at its price', async () => {
  const send = (hd_yourno: string, billDetail: Row[], answers?: string) => {
    const billHeader = { hd_type2: 'INV', hd_customer: debtor, hd_trandate: '2026-03-04', hd_yourno }
    return sales.put('/api/BillHeader/TaxInvoice/Create', { billHeader, billDetail, answers })
  }
  await order('2026-03-01', [lineOf(tea, 2, 10)], { hd_yourno: 'Class 2' })
  await order('2026-03-02', [lineOf(tea, 2, 9.5), lineOf(rice, 3, 10)], { hd_yourno: 'Class 4' })
  await order('2026-03-03', [lineOf(rice, 5, 10)])
  // What had been promised at another price is asked about, as it would be without the first order.
  const asked = await send('Class 4', [lineOf(tea, 2, 10)], '')
  // The first order has exactly these goods at exactly this price, but the reference is that of
  // the second. Its promise of 9.50 is what the question has to name.
  expect(asked.body).toMatchObject({ question: 'isPriceMeant', values: { prices: 'Tea 9.50' } })
  const [late] = await stored(send('Class 4', [lineOf(tea, 2, 10)], 'isPriceMeant=yes'))
  expect(await backorders()).toEqual([2, 3, 5])
  await changeInvoice(late, [lineOf(tea, 2, 9.9)])
  // Two bags and pieces stay with their orders when only the price changes to 9.90, since the
  // reference still says Class 4.
  expect(await backorders()).toEqual([2, 3, 5])
  await changeInvoice({ ...late, hd_yourno: 'Class 2', hd_match_id: undefined }, [lineOf(tea, 2, 9.9)])
  // With Class 2 on it the invoice closes that order, and Class 4 has its two pieces and three
  // bags again, so both open orders show five.
  expect(await backorders()).toEqual([5, 5])

  // Of those for a later day, too, when one is fetched early.
  const bean = await shop.addProduct()
  for (const name of ['Class 5', 'Class 6']) await order('2026-03-09', [lineOf(bean, 3, 10)], { hd_yourno: name })
  await stored(send('Class 6', [lineOf(bean, 2, 10)], 'isEarly=yes'))
  // Both orders are for the 9th and alike. The yes to the early delivery takes two from Class 6,
  // which keeps one, and not from the older Class 5.
  expect(await backorders()).toEqual([5, 5, 3, 1])
})

// The first order has the invoice's address, reference and price in its favour. The number of
// another order outweighs all of them together.
test('an invoice delivers the orders that it names by their numbers, whatever else speaks for others', async () => {
  const branch = { dlto_code: 'WEST', dlto_name1: 'West', dlto_debtor_no: debtor }
  const hd_delto = await shop.insert('deltoadressmst', 'dlto_no', branch)
  const first = await order('2026-03-01', [lineOf(tea, 10, 10)], { hd_delto, hd_yourno: 'WXY 1' })
  const second = await order('2026-03-02', [lineOf(tea, 10, 12), lineOf(rice, 1, 5)])
  const later = await order('2026-03-09', [lineOf(tea, 10, 12)])
  const send = (hd_yourno: string, billDetail: Row[]) => {
    const billHeader = { hd_type2: 'INV', hd_customer: debtor, hd_trandate: '2026-03-04', hd_delto, hd_yourno }
    return stored(
      sales.put('/api/BillHeader/TaxInvoice/Create', { billHeader, billDetail, answers: 'isPriceMeant=yes' }),
    )
  }
  await send(`WXY 1 / ${second.hd_refno as string}`, [lineOf(tea, 3, 10)])
  // Three pieces leave the second order, 11 − 3 = 8, while the first one stays at ten.
  expect(await backorders()).toEqual([10, 8, 10])
  // Its day is still to come, which nobody needs to be asked about; a little more is no part of the others.
  const [early] = await send(String(later.hd_refno).toLowerCase(), [lineOf(tea, 12, 10)])
  // Twelve pieces for an order of ten: it is closed, and the other two are taken from nobody. No
  // question about its later day comes, since whoever writes its number means it.
  expect(await backorders()).toEqual([10, 8])
  // Several are named, and it has more than they want: the rest is no part of another one, though it is most of that.
  await changeInvoice({ ...early, hd_yourno: `${second.hd_refno as string}, ${later.hd_refno as string}` }, [
    lineOf(tea, 25, 10),
  ])
  // Seven pieces close the tea of the second order and ten that of the later one. Eight of the 25
  // are left and could be most of the first order, but that is not named and keeps its ten.
  expect(await backorders()).toEqual([10, 1])
  await changeInvoice({ ...early, hd_yourno: first.hd_refno, hd_match_id: null }, [lineOf(tea, 9, 10)])
  expect(await backorders()).toEqual([1, 8, 10])
})

// An order's number leads to it across customers. The goods come off the order of the one who
// ordered them and the invoice is charged to the one who pays.
test('whoever pays for what another customer has ordered is charged for that order, and his own stays as it is', async () => {
  const school = debtor
  await order('2026-03-01', [lineOf(tea, 90, 10)])
  const mother = await shop.addDebtor({ dbtr_name1: 'Mrs Lim' })
  const phoned = { hd_type2: 'PHONE', hd_customer: mother }
  const ordered = await order('2026-03-02', [lineOf(tea, 4, 10), lineOf(rice, 1, 10)], phoned)
  // Gives one sum per customer, the school's first because it was added first. A customer with
  // nothing left still has a row here, as the lines of complete orders remain in the table.
  const open = async () => {
    await expectBooksInOrder(service)
    const rows = await shop.rows<{ left: number }>(sql`select sum(dt_backorder) as left from ord_detail
      where dt_type1 = 'AR' and dt_customer in (${school}, ${mother}) group by dt_customer order by dt_customer`)
    return rows.map(({ left }) => Number(left))
  }
  const named = { hd_yourno: ordered.hd_refno }
  const first = await invoice('2026-03-04', [lineOf(tea, 1, 10)], named)
  expect(await open()).toEqual([90, 4])
  // Whoever mistypes a number reads whose order it is.
  const told = { invoice: first.hd_refno, orders: `${ordered.hd_refno as string} (Mrs Lim)` }
  expect(first.notice).toMatchObject([{ values: told }])
  // It was hers, until the school said that it pays.
  const second = await invoice('2026-03-04', [lineOf(tea, 3, 10)], { ...named, hd_customer: mother })
  await changeInvoice({ ...second, hd_customer: school }, [lineOf(tea, 3, 10)])
  expect(await open()).toEqual([90, 1])
  // A number that says nothing of these goods is one of the school's own.
  await invoice('2026-03-04', [lineOf(tea, 5, 10)], named)
  // All that is left of her order is the rice. The number then says nothing about tea, and the
  // five pieces come from what the school itself has ordered, 90 − 5 = 85.
  expect(await open()).toEqual([85, 1])
  // Two who pay for the same at one moment deliver it once.
  const uncle = await shop.addDebtor()
  const shared = { hd_yourno: (await order('2026-03-03', [lineOf(tea, 4, 10)], phoned)).hd_refno }
  const payers = [school, uncle, school, uncle]
  // Four invoices of three pieces at once, from two payers, for an order of four. The two debtors
  // must wait for each other as well. Her sum of 1 is the rice, so the four were delivered, and
  // not more than once.
  await Promise.all(
    payers.map((hd_customer) => invoice('2026-03-04', [lineOf(tea, 3, 10)], { ...shared, hd_customer })),
  )
  expect((await open())[1]).toBe(1)
})

// Both orders were entered after the invoice, which therefore had delivered neither. Naming one in
// a correction makes up for that, whether it is stored at once or waits for approval.
test('an order that was entered after its invoice, or beside one that waits, is delivered once that names it', async () => {
  const sold = await invoice('2026-03-04', [lineOf(tea, 5, 10)])
  const late = await order('2026-03-04', [lineOf(tea, 5, 10)])
  const other = await order('2026-03-04', [lineOf(tea, 5, 10)])
  const renamed = await changeInvoice({ ...sold, hd_yourno: other.hd_refno }, [lineOf(tea, 5, 10)])
  expect(await backorders()).toEqual([5])
  // What sells something else, too, waits for a decision and follows with that.
  await setLimit(1)
  const waiting = await changeInvoice({ ...renamed, hd_yourno: late.hd_refno }, [
    lineOf(tea, 5, 10),
    lineOf(rice, 1, 10),
  ])
  await decide('Approve', waiting)
  const open = await shop.rows(sql`select hd_refno from ord_header where hd_customer = ${debtor} and hd_order_done = 0`)
  // After the approval the invoice has moved from the second order to the first. The bag of rice
  // was there to bring it over the limit and belongs to no order.
  expect([await backorders(), open]).toEqual([[5], [{ hd_refno: other.hd_refno }]])
})

// The notice "Open again" is for goods that came back and that no other document has brought.
// Moving a parcel from one order to another does not count as such.
test('whoever takes a refused parcel off its invoice reads that its order wants the goods again', async () => {
  const [first, second] = [await order('2026-03-01', [carton()]), await order('2026-03-02', [carton()])]
  let parcel = await invoice('2026-03-04', [carton()], { hd_yourno: first.hd_refno })
  // Splits off the notice and keeps the rest as the current parcel. Each following change then
  // starts from the newest header and lines up with what is stored.
  const change = async (header: Row, lines: Row[]) => {
    const { notice, ...changed } = await changeInvoice({ ...parcel, ...header }, lines)
    parcel = changed
    return notice
  }
  // It was for the other order: nothing came back.
  expect(await change({ hd_yourno: second.hd_refno }, [carton()])).toBeUndefined()
  const told = {
    text: expect.stringMatching(/^Open again/),
    values: { orders: expect.stringContaining(second.hd_refno as string) },
  }
  // The line remains with a quantity of zero, as a way to empty an invoice without removing it.
  // The order it had delivered wants its carton again and is told.
  expect(await change({}, [lineOf(tea, 0, 10)])).toEqual([told])
  expect(await change({}, [carton()])).toBeUndefined()
  // Whoever gets the parcel in place of him may have ordered the same.
  const other = await shop.addDebtor()
  await order('2026-03-02', [carton()], { hd_customer: other })
  // The parcel now closes an order of the other customer. The first one's order is open again all
  // the same and has to be told, although the invoice still delivers something.
  expect(await change({ hd_customer: other, hd_yourno: '' }, [carton()])).toEqual([told])
  // An order that had more to come anyway is named only where something of it came back.
  const { hd_refno: large } = await order('2026-03-02', [lineOf(rice, 30, 5)])
  const { hd_refno: orders } = await order('2026-03-03', [lineOf(rice, 5, 5)])
  const hd_yourno = [large, orders].join(', ')
  parcel = await invoice('2026-03-04', [lineOf(rice, 10, 5), lineOf(rice, 5, 5)], { hd_yourno })
  // One bag fewer comes off the second line, which belongs to the small order. The large one had
  // 20 more to come before and after, so it is not named.
  expect(await change({}, [lineOf(rice, 10, 5), lineOf(rice, 4, 5)])).toMatchObject([{ values: { orders } }])
})

test('of an invoice that was written twice either may be taken back: the other one has brought what was ordered', async () => {
  const day = '2026-03-04'
  // With no pieces the bag is zero as well, so that sell(0) empties the invoice as a whole.
  const sell = (pieces: number) => [lineOf(tea, pieces, 10), lineOf(rice, pieces && 1, 5)]
  const ordered = await order(day, sell(10))
  const first = await invoice(day, sell(10))
  // One piece was struck out on the slip, and only the second invoice knows that.
  const second = await invoice(day, sell(9))
  const { notice, ...emptied } = await changeInvoice(first, sell(0))
  // The first invoice is emptied, and the second, which had found nothing left to deliver, steps
  // in for it. It has nine of the ten pieces and the bag, so one piece is still open.
  expect(notice).toMatchObject([{ values: { invoice: second.hd_refno, orders: ordered.hd_refno } }])
  expect(await backorders()).toEqual([1])
  await changeInvoice(emptied, [lineOf(tea, 1, 10)])
  expect(await backorders()).toEqual([])
  // It was another customer's, and the right one names its order.
  const third = await invoice(day, sell(9), { hd_yourno: ordered.hd_refno })
  await changeInvoice({ ...second, hd_customer: await shop.addDebtor() }, sell(9))
  // The second invoice leaves for another debtor with its goods. The third had named the order
  // while there was nothing left to take, and now brings them in its place.
  expect(await backorders()).toEqual([])
  // It becomes one for other goods, and waits for a decision.
  const fourth = await invoice(day, sell(9))
  await setLimit(1)
  const waiting = await changeInvoice(third, [lineOf(await shop.addProduct({ stock: 1 }), 1, 500)])
  await decide('Approve', waiting)
  // The third invoice turns into one for other goods and waits first. After the approval the
  // fourth has taken over, so the order is complete once more.
  expect(await backorders()).toEqual([])
  // What is only sold less of is still to come.
  await setLimit(limit)
  await changeInvoice(fourth, sell(7))
  // No other invoice is left to step in. Two pieces fewer are simply two that are still to come.
  expect(await backorders()).toEqual([2])
})

// Three sales of the same quantity, of which one belongs to the order. When that one is emptied,
// neither the sale before the order nor the one in another person's name may take its place.
test('what somebody else has bought since, or bought before, is no part of what an invoice that is taken back had brought', async () => {
  const day = '2026-03-04'
  await invoice(day, [lineOf(tea, 5, 10)])
  await order(day, [lineOf(tea, 5, 10)], { hd_name1: 'Mrs Lim' })
  const sold = await invoice(day, [lineOf(tea, 5, 10)], { hd_name1: 'Mrs Lim' })
  await invoice(day, [lineOf(tea, 5, 10)], { hd_name1: 'Mr Tan' })
  await changeInvoice(sold, [lineOf(tea, 0, 10)])
  expect(await backorders()).toEqual([5])
})

// Calls the comparison directly, as it needs no stored documents. The texts that must match show
// how far spelling may differ, and those that must not show numbers that contain or resemble the
// right one.
test('a "Your Ref." names an order by its number however that is typed, and by nothing that only looks like it', () => {
  const named = (hd_refno: string, hd_yourno: string) => {
    const key = { hd_transno: 1, hd_type1: 'AR', hd_type2: 'SO', hd_customer: 1, hd_trandate: '2026-03-01' }
    const header = { ...key, hd_refno, hd_amount: 1, hd_active: 1, hd_sys_add_date: '' }
    return isNamed({ header }, { ...key, hd_yourno })
  }
  for (const text of ['SO000012', 'so 12', 'SO-000012', 'PO 7/SO12', 'SO000011 SO000012', 'ตามSO12', 'SO 12 (2)'])
    expect(named('SO000012', text), text).toBe(true)
  for (const text of ['', '12', 'SO000120', 'SO000112', 'ISO 12', 'PO000012'])
    expect(named('SO000012', text), text).toBe(false)
  // A number without letters in front is found with or without its leading zeros. It must stand
  // alone: in "WXY 7" it belongs to something else, and 17 is another number.
  expect(['7', '6, 007', 'WXY 7', '17'].map((text) => named('0007', text))).toEqual([true, true, false, false])
})

// A notice is useful only where the writer may have meant another order. The test goes through the
// signs that leave doubt and those that leave none, each with goods of its own.
test('a save tells which order an invoice delivers where another one may be meant, and only there', async () => {
  const told = async (product: number, header: Row = {}, quantity = 2, price = 10) => {
    const { notice, hd_refno } = await invoice('2026-03-04', [lineOf(product, quantity, price)], header)
    // Turns the notice into pairs: whether it names this very invoice, and the orders it tells.
    // Undefined is the result where the save tells nothing.
    return (notice as { values: Row }[] | undefined)?.map(({ values }) => [values.invoice === hd_refno, values.orders])
  }
  const sell = async (...orders: [header: Row, price?: number][]) => {
    const product = await shop.addProduct({ stock: 500 })
    const stored: Row[] = []
    for (const [header, price = 10] of orders)
      stored.push(await order('2026-03-02', [lineOf(product, 6, price), lineOf(rice, stored.length + 1, 5)], header))
    return { product, numbers: stored.map(({ hd_refno }) => hd_refno as string) }
  }
  // References tell nothing while no invoice bears that of an order: many write the number of the delivery there.
  const firm = await sell([{ hd_yourno: 'PO 1' }], [{ hd_yourno: 'PO 2' }], [{ hd_yourno: 'PO 3' }])
  // Two texts that are no order's and then one that is. Since no invoice had borne the reference
  // of an order before, none of the three is told. From the third on, references count for this
  // debtor.
  for (const hd_yourno of ['DO 81', 'DO 8', 'po3']) expect(await told(firm.product, { hd_yourno }, 6)).toBeUndefined()

  // A supplier may have the same number; what he brings each day says nothing of this customer.
  await shop.insert('creditormst', 'crdt_no', { crdt_no: debtor, crdt_code: 'SAME', crdt_name1: 'Hill Farm' })
  const [store] = await shop.rows(sql`select min(st_no) as hd_store from storemst`)
  // The supplier gets the same number as the debtor, and twenty bills with references. If the
  // search for earlier invoices forgot to look at hd_type1, these would push the customer's own
  // ones out of view.
  const key = { hd_doc: 'AP-BIL', hd_type1: 'AP', hd_type2: 'PINV', hd_customer: debtor, hd_trandate: '2026-03-05' }
  const details = [{ dt_prdcode: rice, dt_qty: 1, dt_price: 1 }]
  const bills = Array.from({ length: 20 }, (_, no) => ({ ...key, ...store, hd_yourno: `L-${no}`, details }))
  await stored((await service.signIn('admin')).put('/api/BulkCreate/BillHeader', bills))

  const cars = await sell([{ hd_yourno: 'WXY 1' }], [{ hd_yourno: 'WXY 2' }])
  // Now that references count, an invoice without one, or with one that no order has, may be meant
  // for either car. It is told that the older order was taken. One that bears the right reference
  // or number is not.
  expect(await told(cars.product)).toEqual([[true, `${cars.numbers[0]} (WXY 1)`]])
  expect(await told(cars.product, { hd_yourno: 'DO 9' })).toEqual([[true, `${cars.numbers[0]} (WXY 1)`]])
  for (const hd_yourno of ['wxy2', cars.numbers[1]]) expect(await told(cars.product, { hd_yourno })).toBeUndefined()
  // Of each there are two left: three are for both.
  expect(await told(cars.product, {}, 3)).toEqual([[true, `${cars.numbers[0]} (WXY 1), ${cars.numbers[1]} (WXY 2)`]])

  // References still tell something after many invoices for what nobody had ordered.
  const unordered = await shop.addProduct({ stock: 500 })
  const fetched = Array.from({ length: 20 }, (_, no) => `Mint ${no}`)
  // Twenty later invoices whose goods were in no order. They say nothing about whether references
  // are used properly, and must not weaken what was learned from the earlier ones.
  await Promise.all(fetched.map((hd_yourno) => invoice('2026-03-05', [lineOf(unordered, 1, 10)], { hd_yourno })))

  // The only one there may not be meant either: a lorry has a puncture, or somebody buys without having ordered.
  for (const [ordered, sold] of [
    [{ hd_yourno: 'WXY 3' }, { hd_yourno: 'WXY 4' }],
    [{ hd_name1: 'Eve' }, { hd_name1: 'Raj' }],
    [{ hd_name1: 'Eve' }, {}],
  ]) {
    const { product, numbers } = await sell([ordered!])
    expect(await told(product, sold)).toEqual([[true, `${numbers[0]} (${Object.values(ordered!)[0]})`]])
  }
  const unmarked = await sell([{}])
  // The single order here bears no sign at all, so there is nothing for an unknown reference to
  // contradict, and no notice is given.
  expect(await told(unmarked.product, { hd_yourno: 'DO 9' })).toBeUndefined()

  const people = await sell([{ hd_name1: 'Ann' }], [{ hd_name1: 'Bob' }])
  expect(await told(people.product)).toEqual([[true, `${people.numbers[0]} (Ann)`]])
  expect(await told(people.product, { hd_name1: 'Bob' })).toBeUndefined()

  const jobs = await sell([{}, 5000], [{}, 7000])
  // The price of 6000 fits neither job, so the older one is taken and told. Six at 7000 fit the
  // second one exactly and need no notice.
  expect(await told(jobs.product, {}, 1, 6000)).toEqual([[true, jobs.numbers[0]]])
  expect(await told(jobs.product, {}, 6, 7000)).toBeUndefined()

  // Beside a year's boxes he needs some more tomorrow: who packs from the open orders would bring those again, or never.
  const boxes = await shop.addProduct({ stock: 50_000 })
  const year = await order('2026-01-05', [lineOf(boxes, 10_000, 0.1)])
  const more = await order('2026-03-03', [lineOf(boxes, 300, 0.1)])
  // A hundred and 1300 do not match the small order of 300, so both go to the year's and are told,
  // since the other stays open. With 450 the small one is closed and 150 come from the year's, and
  // both are named.
  expect(await told(boxes, {}, 100, 0.1)).toEqual([[true, year.hd_refno]])
  expect(await told(boxes, {}, 1300, 0.1)).toEqual([[true, year.hd_refno]])
  expect(await told(boxes, {}, 450, 0.1)).toEqual([[true, `${more.hd_refno as string}, ${year.hd_refno as string}`]])
  // The small order is complete by now. With just the year's order open there is no doubt left.
  expect(await told(boxes, {}, 1000, 0.1)).toBeUndefined()
  // Packed a little short or over, it still is for the one that it nearly completes.
  for (const quantity of [190, 205]) {
    await order('2026-03-04', [lineOf(boxes, 200, 0.1)])
    // 190 and 205 are close enough to 200 to be meant for that order, so no notice comes, although
    // the year's order would have room for either.
    expect(await told(boxes, {}, quantity, 0.1)).toBeUndefined()
  }
})

// Colours stand on the lines of the orders and not on those of the invoice, so an invoice cannot
// say which one it brings. The notice then has to add the colour to the number.
test('a save tells which colour an invoice counts for, as that stands on orders only', async () => {
  const mix = (day: string, colour: string, quantity = 4) =>
    order(day, [lineOf(tea, quantity, 10, { dt_userdefine1: colour })])
  const sell = (quantity: number, ...others: Row[]) => invoice('2026-03-08', [lineOf(tea, quantity, 10), ...others])
  const [grey, white] = [await mix('2026-03-02', 'Grey'), await mix('2026-03-03', 'White')]
  const { notice, ...fetched } = await sell(4)
  expect(notice).toMatchObject([{ values: { orders: `${grey.hd_refno as string} (Grey)` } }])
  await changeInvoice({ ...fetched, hd_yourno: white.hd_refno }, [lineOf(tea, 4, 10)])
  // Whoever has ordered one colour only gets it in parts, and "Urgent" is said of many orders.
  expect(await sell(2)).not.toHaveProperty('notice')

  // Whoever fetches all that is ordered, or one of two that are alike, has what he wants.
  await mix('2026-03-03', 'White')
  // Two of grey and four of white are all there is, so six can mean nothing else. The two orders
  // that follow are of the same colour and quantity, and it makes no difference which of them is
  // taken.
  expect(await sell(6)).not.toHaveProperty('notice')
  for (const day of ['2026-03-06', '2026-03-07']) await mix(day, 'White')
  expect(await sell(4)).not.toHaveProperty('notice')
  expect(await sell(4, lineOf(rice, 1, 5))).not.toHaveProperty('notice')

  // Half of the red ones is nearly as much as an older order wants: it is no 8 blue ones with 2 packed over.
  const chair = await shop.addProduct()
  await order('2026-03-02', [lineOf(chair, 8, 10, { dt_userdefine1: 'Blue' })])
  await order('2026-03-03', [lineOf(chair, 20, 10, { dt_userdefine1: 'Red' })])
  const half = await invoice('2026-03-08', [lineOf(chair, 10, 10)])
  // Ten chairs could be the eight blue ones and two over, or half of the red ones. The service
  // takes them from both and tells both, as ten against eight is too much to pass for a little
  // packed over.
  expect(half.notice).toMatchObject([{ values: { orders: expect.stringMatching(/\(Blue\), .*\(Red\)/) } }])
})

// The three pairs differ in the same way, by one figure, yet a notice is expected for the first
// alone. The invoice delivers the order in each case, since it is the only one there.
test.each([
  ['MV-0098812/26', 'MV-0098813/26', true],
  ['PO-4711', 'DO-4712', false],
  ['4711', '4712', false],
])('of an order "%s" an invoice for "%s" tells that it may be another: %s', async (ordered, hd_yourno, isTold) => {
  const { hd_refno } = await order('2026-03-02', [lineOf(tea, 1, 10)], { hd_yourno: ordered })
  const { notice } = await invoice('2026-03-04', [lineOf(tea, 1, 10)], { hd_yourno })
  const orders = `${hd_refno as string} (${ordered})`
  expect(notice).toEqual(
    isTold ? [expect.objectContaining({ values: expect.objectContaining({ orders }) })] : undefined,
  )
})

test('a save tells for which house an invoice counts, where only the remarks or addresses of the orders name it', async () => {
  const panels = await shop.addProduct({ stock: 50 })
  const fit = (hd_remark: string) => order('2026-03-02', [lineOf(panels, 8, 690)], { hd_remark })
  const sell = (quantity: number) => invoice('2026-03-08', [lineOf(panels, quantity, 690)])
  const [first, second] = [await fit('House 12'), await fit('House 14')]
  // Both houses want eight panels at the same price, and the older order is taken. The remark
  // appears in the notice, while the list of delivered orders gives the bare number.
  const { notice, ...fitted } = await sell(8)
  expect(notice).toMatchObject([{ values: { orders: `${first.hd_refno as string} (House 12)` } }])
  // What is read in passing has no room for remarks.
  expect(fitted.delivered).toEqual([first.hd_refno])
  await changeInvoice({ ...fitted, hd_yourno: second.hd_refno }, [lineOf(panels, 8, 690)])
  // Many remarks only say when to come: where nothing else is open, they leave no doubt.
  expect(await sell(5)).not.toHaveProperty('notice')

  // A landlord's houses all bear his name. Whoever is called to one of them again reads which other one would be left out.
  const quays = await Promise.all(
    ['Quay 2', 'Quay 4'].map((dlto_del1) =>
      shop.insert('deltoadressmst', 'dlto_no', {
        dlto_code: dlto_del1,
        dlto_name1: 'Ng',
        dlto_del1,
        dlto_debtor_no: debtor,
      }),
    ),
  )
  const next = await order('2026-03-02', [lineOf(panels, 1, 690)], { hd_delto: quays[1] })
  // The invoice is for the first quay, and the order stored last is for the second. Both addresses
  // have the same name, so the notice has to use the street to tell them apart.
  const extra = await invoice('2026-03-08', [lineOf(panels, 1, 690)], { hd_delto: quays[0] })
  expect(extra.notice).toMatchObject([{ values: { orders: `${next.hd_refno as string} (Quay 4)` } }])

  // One "PO No." for all of them tells none.
  const hd_yourno = 'PO 4711'
  const [other] = [
    await order('2026-03-02', [lineOf(panels, 3, 690)], { hd_delto: quays[1], hd_yourno }),
    await order('2026-03-02', [lineOf(panels, 3, 690)], { hd_delto: quays[0], hd_yourno }),
  ]
  const bring = (quantity: number) =>
    invoice('2026-03-08', [lineOf(panels, quantity, 690)], { hd_delto: quays[0], hd_yourno })
  // Two of three panels come from the order for its own address, which leaves no doubt. The next
  // two find one there and need another from the other quay, and the notice names the order of
  // that quay alone.
  expect(await bring(2)).not.toHaveProperty('notice')
  expect((await bring(2)).notice).toMatchObject([
    { values: { orders: `${other!.hd_refno as string} (PO 4711, Quay 4)` } },
  ])
})

// Lines with a negative price are goods that come back. They are no part of what an order wants
// and must not disturb the comparison: without them, ten and ten match the first order exactly.
test('empties that come back with an order leave no doubt which one it is', async () => {
  const crates = (quantity: number, back = 0) => [
    lineOf(rice, quantity, 10),
    lineOf(tea, quantity, 3),
    ...(back ? [lineOf(tea, back, -3)] : []),
  ]
  for (const quantity of [10, 6]) await order('2026-03-02', crates(quantity))
  expect(await invoice('2026-03-04', crates(10, 8))).not.toHaveProperty('notice')
  expect(await backorders()).toEqual([12])
  // Nor is it told that those which are brought alone deliver none.
  expect(await invoice('2026-03-05', [lineOf(tea, 2, -3)])).not.toHaveProperty('delivered')
})

// "beyond" lists what an invoice sells over an order that it completes. Three cases show nothing
// of it: a part of an order, one bag over ten, and goods that nobody has ordered.
test('a save tells what it sells beyond its orders, but for a little that is packed over', async () => {
  const chair = await shop.addProduct({ prdt_name1: 'Chair', stock: 90 })
  await order('2026-03-02', [lineOf(chair, 16, 165), lineOf(rice, 10, 4)])
  const load = lineOf(chair, 6, 165)
  for (const lines of [[load], [load, lineOf(rice, 11, 4)], [lineOf(tea, 3, 10)]]) {
    expect(await invoice('2026-03-04', lines)).not.toHaveProperty('beyond')
  }
  // Four are left for the last load, and an old one comes back with it.
  const last = await invoice('2026-03-05', [load, lineOf(chair, 1, -20)])
  // Two loads of six have gone, so four of 16 are left and the last load has two too many. The old
  // chair that comes back is not set off against them, or the text would say one.
  expect(last).toMatchObject({ delivered: [expect.any(String)], beyond: ['2 × Chair'] })
  expect(await changeInvoice(last, [lineOf(chair, 4, 165)])).not.toHaveProperty('beyond')
})

// Glass and work appear in both orders, wood only in the large one. Who sells frames may close the
// small order with glass that was meant for the large one, and the save names both so that this is
// noticed.
test('a save tells which order it completes with goods that may be a part of another, of which it brings more', async () => {
  const [wood, glass, work] = [await shop.addProduct({ stock: 5000 }), await shop.addProduct(), await shop.addProduct()]
  const newGlass = [lineOf(glass, 1, 189), lineOf(work, 1, 45)]
  const frames = (...lengths: number[]) => lengths.flatMap((length) => [lineOf(wood, length, 0.85), ...newGlass])
  for (const [sold, isTold, ...references] of [
    [frames(200), true],
    [[...newGlass, ...frames(200, 230)], false],
    [frames(200), true, 'Hall', 'Study'],
  ] as const) {
    const hd_customer = await shop.addDebtor()
    const sell = (lines: Row[], hd_yourno?: string) => invoice('2026-03-04', lines, { hd_customer, hd_yourno })
    // Its references count once an invoice has borne one.
    if (references[0]) {
      // References are taken seriously only once an invoice has borne one of an order. This pair
      // is stored first to bring that about for the new debtor.
      await order('2026-03-01', newGlass, { hd_customer, hd_yourno: 'Stairs' })
      await sell(newGlass, 'Stairs')
    }
    const small = await order('2026-03-02', newGlass, { hd_customer, hd_yourno: references[0] })
    const large = await order('2026-03-03', frames(200, 230), { hd_customer, hd_yourno: references[1] })
    const { notice } = await sell([...sold])
    // Reads the order numbers out of the notice by their pattern, as the text around them holds
    // references in one row and none in the others.
    const told = (notice as { values: Row }[] | undefined)?.flatMap(({ values }) =>
      String(values.orders).match(/SO\d+/g),
    )
    expect(told).toEqual(isTold ? [small.hd_refno, large.hd_refno] : undefined)
  }
})

// Runs once with the order's own number and once with its reference, and expects the same. Both
// are a clear sign, so extra days on the invoice are extra days and not somebody else's order.
test.each(['number', 'reference'])(
  'an invoice that tells its order by its %s closes no other one by what it has beyond that',
  async (sign) => {
    const hire = (hd_yourno: string) => order('2026-03-02', [lineOf(tea, 1, 60)], { hd_yourno })
    const [north, south] = [await hire('North Road'), await hire('South Road')]
    const charge = (days: number, { hd_refno, hd_yourno }: Row) =>
      invoice('2026-03-05', [lineOf(tea, days, 60)], { hd_yourno: sign === 'number' ? hd_refno : hd_yourno })
    // Four days for an order of one. The other three would have closed North Road, which is open
    // still. North Road is then charged two days and closed in turn.
    await charge(4, south)
    expect(await backorders()).toEqual([1])
    await charge(2, north)
    expect(await backorders()).toEqual([])

    // Whoever writes only one of two on an invoice for both brings the other's goods all the same.
    const west = await hire('West Road')
    await order('2026-03-02', [lineOf(rice, 3, 10)], { hd_yourno: 'East Road' })
    const hd_yourno = sign === 'number' ? west.hd_refno : west.hd_yourno
    // The tea belongs to the named order, which has no rice. Three bags are exactly what East Road
    // wants, so they are taken from there although it is not named.
    await invoice('2026-03-05', [lineOf(tea, 1, 60), lineOf(rice, 3, 10)], { hd_yourno })
    expect(await backorders()).toEqual([])
  },
)

// The sign leads to an order that is complete, while a new one for the same goods is open at
// another price. The invoice then takes nothing from it, and the notice points to the order that
// may have been meant.
test.each(['number', 'reference'])(
  "an invoice that still bears the %s of last year's order tells which one is open at another price",
  async (sign) => {
    const rent = (months: number, price: number, hd_yourno: string) =>
      order('2026-03-02', [lineOf(tea, months, price)], { hd_yourno })
    const old = await rent(1, 60, 'Rent 2025')
    const hd_yourno = sign === 'number' ? old.hd_refno : old.hd_yourno
    const bill = (price: number) => invoice('2026-03-05', [lineOf(tea, 1, price)], { hd_yourno })
    await bill(60)
    const renewed = await rent(12, 65, 'Rent 2026')
    const { notice, ...late } = await bill(60)
    expect(notice).toMatchObject([{ values: { orders: `${renewed.hd_refno as string} (Rent 2026)` } }])
    // At that price it may be for something that was only kept for longer.
    expect(await bill(65)).not.toHaveProperty('notice')
    // Two more invoices were stored under the old sign, one of them even at the new price. All
    // twelve months of the renewed order are still open, and just the corrected invoice takes one.
    expect(await backorders()).toEqual([12])
    const corrected = await changeInvoice({ ...late, hd_yourno: renewed.hd_refno }, [lineOf(tea, 1, 65)])
    expect(corrected).not.toHaveProperty('notice')
    expect(await backorders()).toEqual([11])
  },
)

test('whoever charges for more days than were agreed reads that this closes the order of a machine that is still out', async () => {
  const hire = (price: number) => order('2026-03-02', [lineOf(price === 60 ? tea : rice, 1, price)])
  const [first, second] = [await hire(60), await hire(60)]
  await hire(45)
  const days = [lineOf(tea, 4, 60)]
  // One day each was ordered for two machines, and four are charged without naming either. Both
  // orders are closed by that, and the notice lists them so that the one still out is noticed.
  const { notice, ...kept } = await invoice('2026-03-05', days)
  expect(notice).toMatchObject([{ values: { orders: [first, second].map(({ hd_refno }) => hd_refno).join(', ') } }])
  // With the number of its own it gives the other one back.
  await changeInvoice({ ...kept, hd_yourno: second.hd_refno }, days)
  // Named by its number, the second order keeps the invoice and the first is open again beside the
  // rice. The surplus days then belong to nobody.
  expect(await backorders()).toEqual([1, 1])
  expect(await invoice('2026-03-06', days, { hd_yourno: first.hd_refno })).not.toHaveProperty('notice')
  expect(await backorders()).toEqual([1])
  // The only one there is meant, however long it took.
  expect((await invoice('2026-03-09', [lineOf(rice, 9, 45)])).notice).toBeUndefined()
})

// Short forms such as "SO000001, 2, 3" or "SO000001-4" are not resolved in full. The save takes
// the orders whose whole numbers are in the text and says which, so that the writer can complete
// it.
test('whoever names several orders in short reads which of them the invoice took', async () => {
  const people = ['Aida', 'Ben', 'Chong', 'Devi']
  const course = (quantity: number) => [lineOf(tea, quantity, 960)]
  const enrol = async () => {
    const orders: Row[] = []
    for (const hd_yourno of people) orders.push(await order('2026-03-02', course(1), { hd_yourno }))
    return orders.map(({ hd_refno }) => hd_refno as string) as [string, string, string, string]
  }
  // Drops the two letters and the leading zeros, as somebody would who writes the number from
  // memory.
  const short = (number: string) => Number(number.slice(2))
  for (const write of [
    (first: string, ...others: string[]) => [first, ...others.map(short)].join(', '),
    (first: string, _: string, __: string, last: string) => `${first}-${short(last)}`,
    (first: string, _: string, __: string, last: string) => `${first} - ${last}`,
  ]) {
    const numbers = await enrol()
    const { notice, ...kept } = await invoice('2026-03-04', course(4), { hd_yourno: write(...numbers) })
    // Works out the expected orders from the text itself: those whose full number it contains.
    // That is the first one in the two short forms and the first and last in the third, so three
    // and two orders stay open.
    const taken = numbers.filter((number) => String(kept.hd_yourno).includes(number))
    const orders = taken.map((number) => `${number} (${people[numbers.indexOf(number)]!})`).join(', ')
    expect(notice).toMatchObject([{ values: { orders } }])
    expect(await backorders()).toHaveLength(4 - taken.length)
    expect(await changeInvoice({ ...kept, hd_yourno: numbers.join(', ') }, course(4))).not.toHaveProperty('notice')
    expect(await backorders()).toEqual([])
  }
  // A phone number has several figures too, and names one order.
  await enrol()
  const caller = { hd_yourno: '012-345 6789' }
  await order('2026-03-02', course(1), caller)
  // A phone number has groups of figures like a list of numbers in short. It is the reference of
  // one order, and the second piece sold with it must not be told as an order left out.
  expect(await invoice('2026-03-04', course(2), caller)).not.toHaveProperty('notice')
})

test("an invoice that names a year's order and a small one has something for both, also if it names them later", async () => {
  const boxes = await shop.addProduct({ stock: 50_000 })
  const line = (quantity: number, price = 0.1) => [lineOf(boxes, quantity, price)]
  const year = await order('2026-01-05', line(10_000))
  const small = await order('2026-03-02', line(300))
  const both = `${year.hd_refno as string}, ${small.hd_refno as string}`
  const named = await invoice('2026-03-04', line(800), { hd_yourno: both })
  // The small order is closed with its 300 and the other 500 come from the year's. Emptying the
  // invoice gives both back in full.
  expect(await backorders()).toEqual([9500])
  await changeInvoice(named, line(0))
  expect(await backorders()).toEqual([10_000, 300])

  const sold = await invoice('2026-03-05', line(1300))
  expect(await backorders()).toEqual([8700, 300])
  const renamed = await changeInvoice({ ...sold, hd_yourno: both }, line(1300))
  // Without numbers all 1300 went to the year's order. Once both are named 300 of them move to the
  // small one, and the year's has 10,000 − 1000. At 1200 and another price the small one keeps its
  // share, and 900 remain from the year's.
  expect(await backorders()).toEqual([9000])
  await changeInvoice(renamed, line(1200, 0.2))
  expect(await backorders()).toEqual([9100])
})

// Eight pieces against six and ten. If both series are named, the first is ended and two are taken
// from the next. With one reference for both, the order of ten is nearer to eight, so it is taken
// and the first stays at six.
test.each([
  ['RX 2433', 'RX 2434', 'RX 2433, RX 2434', [8]],
  ['Dr Lim', 'Dr Wong', 'Dr Lim, Dr Wong', [8]],
  // One reference tells nothing of two orders that bear it: that with much the same goods.
  ['RX 2433', 'RX 2433', 'RX 2433', [6, 2]],
])('of series for "%s" and "%s" an invoice for "%s" ends the first before it begins the next', async (...given) => {
  const [first, next, hd_yourno, left] = given
  await order('2026-03-02', [lineOf(tea, 6, 53.88)], { hd_yourno: first })
  await order('2026-03-16', [lineOf(tea, 10, 53.88)], { hd_yourno: next })
  await invoice('2026-03-31', [lineOf(tea, 8, 53.88)], { hd_yourno })
  expect(await backorders()).toEqual(left)
})

// When an invoice names several orders and has a line for each, the first line belongs to the
// first name and so on. The goods and the price are the same throughout, so the sequence is the
// only sign.
test('an invoice that names several orders, and has their lines, delivers these in that order', async () => {
  const spots = await shop.addProduct({ stock: 5000 })
  const lines = (...counts: number[]) => counts.map((count) => lineOf(spots, count, 0.35))
  const campaign = async (count: number, hd_yourno: string) =>
    (await order('2026-03-02', lines(count), { hd_yourno })).hd_refno as string
  const [honda, makro, lotus] = [await campaign(40, 'J-1'), await campaign(40, 'J-2'), await campaign(120, 'J-3')]
  const bill = (hd_yourno: string, ...counts: number[]) => invoice('2026-03-04', lines(...counts), { hd_yourno })

  const first = await bill(`${honda}, ${makro}`, 12, 8)
  // Twelve of the first and eight of the second: 40 − 12 = 28 and 40 − 8 = 32. The third, not
  // named, is untouched.
  expect(await backorders()).toEqual([28, 32, 120])
  // The customer's own numbers do, too, whichever comes first.
  await bill('J-3 / J-1', 30, 11)
  // Here J-3 is written before J-1 although its order is newer. 30 come off the former and 11 off
  // the latter, in the sequence of the text.
  expect(await backorders()).toEqual([17, 32, 90])
  // A correction stays within its campaign, and so does one that only now names them.
  const corrected = await changeInvoice(first, lines(10, 9))
  expect(await backorders()).toEqual([19, 31, 90])
  const refused = await changeInvoice(corrected, lines(0, 9))
  // A line of zero keeps its place, so the nine of the second line still belong to the second
  // order. Were empty lines dropped before the matching, they would move to the first.
  expect(await backorders()).toEqual([29, 31, 90])
  await changeInvoice(refused, lines(0, 0))
  const unnamed = await invoice('2026-03-05', lines(7, 5))
  await changeInvoice({ ...unnamed, hd_yourno: `${makro}, ${lotus}` }, lines(7, 5))
  // The second order had all 40 back after the invoice was emptied. The seven and five, stored
  // without names at first, move to the two orders named later: 40 − 7 = 33 and 90 − 5 = 85.
  expect(await backorders()).toEqual([29, 33, 85])
  // What is too much for one is for the other.
  await bill(`${honda}, ${lotus}`, 40, 3)
  // The first order has 29 left of the 40 on its line. The eleven over it and the three of the
  // next line come from the other order, 85 − 14 = 71.
  expect(await backorders()).toEqual([33, 71])
  // The reference beside a number may be that of more orders.
  await campaign(50, 'J-2')
  await bill(`${makro} (J-2), ${lotus} (J-3)`, 5, 4)
  // Another order bears J-2 as well, but the number beside it says which one is meant. The 50 stay
  // whole.
  expect(await backorders()).toEqual([28, 67, 50])
  // One that has two lines gets two, such as rails of different lengths.
  const rails = () => order('2026-03-02', [lineOf(tea, 10, 5), lineOf(tea, 6, 5)])
  const [whole, more] = [await rails(), await order('2026-03-02', [lineOf(tea, 20, 5), lineOf(rice, 3, 7)])]
  const sell = ({ hd_refno }: Row, some: Row[]) =>
    invoice('2026-03-04', some, { hd_yourno: [hd_refno, more.hd_refno].join(', ') })
  await sell(whole, [lineOf(tea, 10, 5), lineOf(tea, 6, 5), lineOf(rice, 3, 7)])
  // The first order has two lines and gets the first two of the invoice. The rice goes to the one
  // that has some, which keeps its 20 pieces: they are not touched by the sixteen that came
  // before.
  expect(await backorders()).toEqual([28, 67, 50, 20])
  await sell(await rails(), [lineOf(tea, 5, 5), lineOf(tea, 6, 5), lineOf(tea, 4, 5)])
  expect(await backorders()).toEqual([28, 67, 50, 16, 5])
})

// A long list of references has to be matched in full, not just its first few. The 32 numbers are
// taken from the middle of 65, so orders on both sides show whether others were touched.
test("an invoice that lists a month's orders by their customer's own numbers delivers each of them, and no other", async () => {
  const numbers = Array.from({ length: 65 }, (_, at) => `B-${at + 100}`)
  const listed = numbers.slice(10, 42)
  const [newest, ...others] = listed
  // The first number listed gets the latest day, which separates the newest order from the last
  // one saved. It is expected at the end of the list although it stands first in the text.
  const dayOf = (number: string) => (number === newest ? '2026-03-31' : '2026-03-02')
  for (const hd_yourno of numbers) await order(dayOf(hd_yourno), [lineOf(tea, 1, 10)], { hd_yourno })
  const sold = [lineOf(tea, listed.length, 10)]
  const { delivered } = await invoice('2026-03-31', sold, { hd_yourno: listed.join(', ') })
  // The newest tells how far it has reached.
  const told = [...others.slice(0, 4), '…', newest!]
  expect(delivered).toEqual(told.map((number) => expect.stringContaining(number)))
  const open = await shop.rows<Row>(sql`select hd_yourno from ord_header
    where hd_customer = ${debtor} and hd_order_done = 0 order by hd_yourno`)
  expect(open.map(({ hd_yourno }) => hd_yourno)).toEqual(numbers.filter((one) => !listed.includes(one)))
})

// Similar goods are enough without a reference: 2.5 hours, one piece and two bags are nearest to
// the second job, of which half an hour is left. A single hour fits all three as a part, so the
// oldest one gives it.
test('an invoice without a reference delivers the order that has much the same goods, else the oldest', async () => {
  const hour = await shop.addProduct()
  const job = (hours: number, more: Row[], hd_yourno: string) =>
    order('2026-03-03', [lineOf(hour, hours, 80.5), ...more], { hd_yourno })
  await job(5, [], 'WXY 1')
  await job(3, [lineOf(tea, 1, 10), lineOf(rice, 2, 10)], 'WXY 2')
  await job(4, [lineOf(tea, 1, 10)], 'WXY 3')
  // It took half an hour less.
  await invoice('2026-03-04', [lineOf(hour, 2.5, 80.5), lineOf(tea, 1, 10), lineOf(rice, 2, 10)])
  expect(await backorders()).toEqual([5, 0.5, 5])
  // A part of any of them.
  await invoice('2026-03-04', [lineOf(hour, 1, 80.5)])
  expect(await backorders()).toEqual([4, 0.5, 5])
})

test('an invoice that puts several jobs together delivers these, or tells which it took', async () => {
  const words = await shop.addProduct({ stock: 50_000 })
  const jobs = (...counts: number[]) => counts.map((count) => lineOf(words, count, 0.18))
  const bill = async (...counts: number[]) => {
    const { notice } = await invoice('2026-03-04', jobs(...counts))
    return Boolean(notice)
  }
  for (const count of [1200, 880, 1500, 320, 700]) await order('2026-03-02', jobs(count))
  await order('2026-03-03', jobs(400, 250))
  // The first one has as many words as the two that are done.
  expect(await bill(320, 880)).toBe(false)
  expect(await backorders()).toEqual([1200, 1500, 700, 650])
  // One line is an order of its own and the other two are the order with two lines, written in
  // another sequence. All three are recognised without a notice.
  expect(await bill(250, 700, 400)).toBe(false)
  expect(await backorders()).toEqual([1200, 1500])

  // What was counted anew is nobody's to the word, and may come to nearly as much as another one.
  for (const count of [900, 310]) await order('2026-03-03', jobs(count))
  // 870 and 305 are near to 900 and 310 but equal to neither, and 1200 and 1500 are open as well.
  // The service cannot be sure and tells what it took. A single 900 or 1480 that follows raises no
  // doubt.
  expect(await bill(870, 305)).toBe(true)
  expect(await bill(900)).toBe(false)
  expect(await bill(1480)).toBe(false)
})

// An equal price is a sign of an order only where it was typed for that order. When the list has
// changed, an invoice at the new list price says nothing about which month it is for.
test("one invoice for a month at the day's prices leaves the next month's first order open, though that has its prices", async () => {
  const syrup = await shop.addProduct({ stock: 500, prdt_price: 9.8 })
  const raise = (price: number) => shop.rows(sql`update productmst set prdt_price = ${price} where prdt_no = ${syrup}`)
  await order('2026-11-03', [lineOf(syrup, 4, 9.8)])
  await order('2026-11-13', [lineOf(syrup, 3, 9.8)])
  await raise(10.4)
  await order('2026-11-24', [lineOf(syrup, 5, 10.4)])
  await order('2026-12-01', [lineOf(syrup, 7, 10.4)])
  await invoice('2026-12-01', [lineOf(syrup, 12, 10.4)])
  // Twelve are 4 + 3 + 5, the orders of November. Two of these were at 9.80, and the December
  // order has the charged 10.40, but it keeps its seven.
  expect(await backorders()).toEqual([7])
  // A price that somebody typed tells which order is meant.
  await order('2026-12-04', [lineOf(syrup, 2, 9.95)])
  await raise(10.9)
  await invoice('2026-12-05', [lineOf(syrup, 2, 9.95)])
  // 9.95 was in no list, so the invoice at that price belongs to the order that has it, although
  // the older one is still open.
  expect(await backorders()).toEqual([7])
  await order('2026-12-08', [lineOf(syrup, 6, 10.9)])
  await invoice('2026-12-09', [lineOf(syrup, 6, 10.4)])
  // 10.40 is a former list price, that of the older order, and the newer one has 10.90. Six of the
  // seven are taken from the older one.
  expect(await backorders()).toEqual([1, 6])
})

// A correction of the price alone is not matched anew. The invoice keeps the order that it was
// stored for, even after that order was moved to a later day than the invoice.
test('an invoice stays with its order when its price is lowered afterwards', async () => {
  const chair = await shop.addProduct({ stock: 1000 })
  await order('2026-03-01', [lineOf(chair, 3, 100), lineOf(chair, 5, 90)])
  const second = await order('2026-03-02', [lineOf(chair, 4, 120.5)])
  const sold = await invoice('2026-03-04', [lineOf(chair, 4, 120.5)])
  expect(await backorders()).toEqual([8])
  // The order has been put off since.
  await shop.rows(sql`update ord_header set hd_trandate = '2026-03-09' where hd_refno = ${second.hd_refno}`)
  await changeInvoice(sold, [lineOf(chair, 4, 110)])
  expect(await backorders()).toEqual([8])

  // Of two prices the one that it sells less at is open again.
  const both = await invoice('2026-03-04', [lineOf(chair, 3, 100), lineOf(chair, 5, 90)])
  await changeInvoice(both, [lineOf(chair, 1, 100), lineOf(chair, 5, 90)])
  const open = sql`select dt_backorder::float as left, dt_price::float as price from ord_header
    join ord_detail on (dt_transno, dt_type1, dt_type2) = (hd_transno, hd_type1, hd_type2)
    where hd_customer = ${debtor} and dt_backorder <> 0`
  // Only the line at 100 sells less than before, and two pieces are open at that price. The five
  // at 90 stay delivered. The query reads the lines one by one because the sum would be 2 either
  // way.
  expect(await shop.rows(open)).toEqual([{ left: 2, price: 100 }])

  // What nobody had ordered delivers nothing that was ordered later on its day.
  const walkIn = await invoice('2026-03-04', [lineOf(tea, 2, 10)])
  await order('2026-03-04', [lineOf(tea, 2, 10)])
  await changeInvoice(walkIn, [lineOf(tea, 2, 9)])
  // The sale was there before the order of the same day and had no order then. A new price is no
  // reason to connect the two, so the order keeps both pieces, beside the two chairs.
  expect(await backorders()).toEqual([2, 2])
})

// Both updates start from the same header. The one that comes second finds it out of date and is
// refused with 409, in whichever order they arrive, which is why the statuses are sorted before
// they are compared.
test('of two who sell more with one invoice at one moment the later must open it again', async () => {
  const first = await invoice('2026-03-01', [lineOf(tea, 2, 10)])
  await order('2026-03-01', [lineOf(tea, 9, 10)])
  const answers = await Promise.all(
    [5, 5].map((pieces) =>
      sales.put('/api/BillHeader/TaxInvoice/Update', { billHeader: first, billDetail: [lineOf(tea, pieces, 10)] }),
    ),
  )
  expect(answers.map(({ status }) => String(status)).toSorted()).toEqual(['200', '409'])
  // Five are sold, of which two were sold before the order existed. Only the three added are taken
  // from it, 9 − 3 = 6. Had both updates been stored, more would be gone.
  expect(await figures()).toEqual([[6], [95, 6, 89], 50 + 60])
})

// An open order counts towards the limit, and delivering it replaces one debt by the other. Giving
// up its rest frees that part again.
test('whoever owes nothing can order again within his limit, and gives up the rest of an order', async () => {
  await setLimit(100)
  const first = await order('2026-03-01', [lineOf(tea, 10, 10)])
  expect((await order('2026-03-01', [lineOf(tea, 1, 10)])).hd_idocstat_code).toBe('New')
  // The limit of 100 is used up by the order, yet an invoice for the same ten pieces adds nothing,
  // so no decision is needed. A further order of one piece did need one.
  expect(await needsDecision('2026-03-01', [lineOf(tea, 10, 10)])).toBe(0)
  expect((await invoice('2026-03-01', [lineOf(tea, 4, 10)])).hd_idocstat_code).toBe('Confirmed')
  const done = await changeOrder(first, [lineOf(tea, 4, 10)])
  expect(done).toMatchObject({ hd_order_done: 1, hd_idocstat_code: 'Confirmed' })
  // Forty are invoiced and the order was cut to what it had delivered, so it is done. Sixty more
  // come to exactly 100, which is still within the limit.
  expect((await order('2026-03-02', [lineOf(tea, 6, 10)])).hd_idocstat_code).toBe('Confirmed')
})

// The answer given before the save and the outcome of the save must agree in each case. The limit
// is 150 and 100 is on order, so 60 more for goods that no due order explains would make 160.
test('whoever writes an invoice is told beforehand whether it needs a decision', async () => {
  await setLimit(150)
  await order('2026-03-02', [lineOf(tea, 10, 10)])
  const cases: [why: string, day: string, sold: Row[], status: number][] = [
    ['dated before the order', '2026-03-01', [lineOf(tea, 6, 10)], 1],
    ['of other goods', '2026-03-02', [lineOf(rice, 6, 10)], 1],
    ['of more than is on order', '2026-03-02', [lineOf(tea, 16, 10)], 1],
    ['of what is on order, cheaper', '2026-03-02', [lineOf(tea, 9, 5), lineOf(rice, 9, 10)], 0],
  ]
  for (const [why, day, lines, status] of cases) {
    expect(await needsDecision(day, lines), why).toBe(status)
    expect((await invoice(day, lines)).hd_idocstat_code, why).toBe(status ? 'New' : 'Confirmed')
  }
})

// Puts the tables into the state an older version left, runs the upgrade and expects the figures
// from before. Running it again must change nothing, as an upgrade may be started more than once.
test('stored invoices deliver the orders of an older version by the same rule, once', async () => {
  await order('2026-03-01', [lineOf(tea, 10, 10), lineOf(rice, 3, 4.99)])
  await invoice('2026-03-02', [lineOf(tea, 4, 10)])
  await order('2026-03-02', [lineOf(tea, 6, 10)])
  await invoice('2026-03-03', [lineOf(tea, 8, 10), lineOf(rice, 9, 5)])
  // Changed and waiting, its last form still counts.
  const last = await invoice('2026-03-04', [lineOf(tea, 1, 10)])
  await setLimit(10)
  // The invoice was stored with one piece, and the two later forms wait. While they do, the one
  // piece stays delivered: 13 and 6 less 4, less 8 and 3, less 1 are 3.
  const waiting = await changeInvoice(await changeInvoice(last, [lineOf(tea, 2, 10)]), [lineOf(tea, 3, 10)])
  await setLimit(limit)
  const before = await backorders()
  expect(before).toEqual([3])
  const upgrade = () =>
    service.service.database.transaction(service.service.companies.list('DEMO')[0]!.schema, mendOlderSales)
  // Forgets all deliveries and opens every order in full. The statements have no condition, so
  // they touch the orders of the other tests of this file as well, and the upgrade works through
  // them too.
  await shop.rows(sql`delete from order_deliveries`)
  await shop.rows(sql`update ord_detail set dt_backorder = dt_qty, dt_store = null, dt_sys_add_date = null`)
  await shop.rows(sql`update ord_header set hd_order_done = 0, hd_undelivered = null`)
  await upgrade()
  expect(await backorders()).toEqual(before)
  await upgrade()
  await decide('Deny', waiting)
  // The denial comes after the upgrade and has to find what the approved form had taken. If the
  // upgrade had counted the waiting form instead, the remainder would differ now.
  expect(await backorders()).toEqual(before)
})

// The empties come back at a negative price, which makes the value of what is left harder to
// count. The test spoils that figure on purpose and expects the recount to restore it exactly.
test('an update counts anew what is left of orders with empties that come back', async () => {
  const deposit = await shop.addProduct({ stock: 10 })
  const kegs = (full: number, empty: number) => [
    lineOf(tea, full, 42),
    lineOf(deposit, full, 15),
    lineOf(deposit, empty, -15),
  ]
  await order('2026-03-02', kegs(2, 7))
  await order('2026-03-02', [lineOf(rice, 3, 10)])
  await invoice('2026-03-03', kegs(1, 7))
  // Reads the figure of every order in the table and not just of this debtor. The comparison below
  // therefore also shows that the recount leaves right figures as they are.
  const counts = () => shop.rows(sql`select hd_transno, hd_type2, hd_undelivered from ord_header order by 1, 2`)
  const before = await counts()
  await shop.rows(sql`update ord_header set hd_undelivered = 1 from ord_detail
    where hd_customer = ${debtor} and dt_prdcode = ${tea} and (dt_transno, dt_type1, dt_type2) = (hd_transno, hd_type1, hd_type2)`)
  await service.service.database.transaction(service.service.companies.list('DEMO')[0]!.schema, recountUndelivered)
  expect(await counts()).toEqual(before)
})

test('an update notes what each invoice has taken, and leaves the orders as they are', async () => {
  const free = { foc: 1 }
  await order('2026-03-01', [lineOf(tea, 10, 10), lineOf(tea, 2, 10, free), lineOf(rice, 3, 4.99)])
  await order('2026-03-02', [lineOf(tea, 6, 10)])
  await invoice('2026-03-02', [lineOf(tea, 11, 10), lineOf(tea, 1, 10, free)])
  const branch = { dlto_code: 'North', dlto_name1: 'North' }
  const hd_delto = await shop.insert('deltoadressmst', 'dlto_no', branch)
  const last = await invoice('2026-03-04', [lineOf(tea, 2, 10), lineOf(rice, 9, 5)], { hd_delto })
  await setLimit(10)
  const raised = await changeInvoice(last, [lineOf(tea, 7, 10), lineOf(rice, 9, 5)])
  const waiting = await changeInvoice(raised, [lineOf(tea, 8, 10)])
  await setLimit(limit)
  // Sums what each invoice took of each order and product, with gifts apart. Several rows for the
  // same combination are put together, so that the way in which the rows are divided does not
  // matter.
  const takings = () =>
    shop.rows(sql`select dlv_bill_no, dlv_order_no, dlv_product_no, dlv_free, sum(dlv_qty) as sold from order_deliveries
      where dlv_customer = ${debtor} group by 1, 2, 3, 4 order by 1, 2, 3, 4`)
  const before = [await backorders(), await takings()]
  expect(before[0]).toEqual([1, 3])
  // The former version kept what an invoice had taken of an order in one row, and nothing else.
  await shop.rows(sql`update bill_header set hd_counted_id = null`)
  // One statement deletes the detailed rows and writes them back in the former shape: a single sum
  // per invoice, order and product. The difference between free and charged is lost by this, and
  // so are the rows without an order. The upgrade has to work both out again.
  await shop.rows(sql`with kept as (delete from order_deliveries returning *)
    insert into order_deliveries (dlv_bill_no, dlv_bill_type, dlv_order_no, dlv_order_type, dlv_product_no, dlv_qty)
    select dlv_bill_no, dlv_bill_type, dlv_order_no, dlv_order_type, dlv_product_no, sum(dlv_qty) from kept
    where dlv_order_no > 0 group by 1, 2, 3, 4, 5`)
  // The second round starts from the result of the first. Equal figures after both show that the
  // upgrade recognises what it has noted already.
  for (const _ of ['once', 'twice']) {
    await service.service.database.transaction(service.service.companies.list('DEMO')[0]!.schema, mendOlderSales)
    expect([await backorders(), await takings()]).toEqual(before)
  }
  await decide('Deny', waiting)
  expect([await backorders(), await takings()]).toEqual(before)
})

// The lines of one order share product and price and differ in quantity alone. Each invoice line
// should close the order line of the same length, so the remainders are read line by line.
test('of lines that differ in length alone an invoice delivers those that it has, whatever is changed afterwards', async () => {
  const rails = (...lengths: number[]) => lengths.map((length) => lineOf(tea, length, 1.2))
  const header = await order('2026-03-01', rails(23, 41, 9, 15, 9))
  const open = async () => {
    await expectBooksInOrder(service)
    const lines = await shop.rows<{ dt_backorder: number }>(sql`select dt_backorder from ord_detail
      where dt_transno = ${header.hd_transno} and dt_type2 = 'SO' order by dt_transeqno`)
    return lines.map(({ dt_backorder }) => dt_backorder)
  }
  const first = await invoice('2026-03-02', [...rails(41, 9), lineOf(rice, 1, 5)])
  // 41 and 9 close the second line and the first of the two nines. Exchanging 9 for 15 in the next
  // step opens that nine again and closes the fourth line.
  expect(await open()).toEqual([23, 0, 0, 15, 9])
  // Another one was fitted than the invoice said.
  const corrected = await changeInvoice(first, [...rails(41, 15), lineOf(rice, 1, 5)])
  expect(await open()).toEqual([23, 0, 9, 0, 9])
  await changeInvoice(corrected, [...rails(41, 15), lineOf(rice, 2, 5)])
  const [stair, ...others] = rails(23, 41, 9, 15, 9)
  await changeOrder(header, [{ ...stair, dt_userdefine1: 'Stairs' }, ...others])
  // The order was saved again with a remark on its first line, and an invoice with another
  // quantity of rice. Neither may deal the lengths out anew.
  expect(await open()).toEqual([23, 0, 9, 0, 9])
  // What was needed in the end is neither.
  const last = await invoice('2026-03-09', rails(23, 8))
  // 23 is closed exactly. Eight is no line's length, so it comes from the first nine, of which one
  // is left. Emptying that invoice gives both back.
  expect(await open()).toEqual([0, 0, 1, 0, 9])
  await changeInvoice(last, rails(0))
  expect(await open()).toEqual([23, 0, 9, 0, 9])
})

// Guards against a search that goes through all lines for each line. With 3000 on both sides that
// would be nine million steps or more, and the limit on the time would be exceeded.
test('An order of very many lines is delivered at once', () => {
  const key = { hd_type1: 'AR', hd_type2: 'SO', hd_customer: 1 }
  const header = { ...key, hd_trandate: '2026-03-01', hd_sys_add_date: '', hd_amount: 3000, hd_active: 1 }
  const line = { dt_prdcode: 1, dt_qty: 1, dt_amount: 1, dt_backorder: 1 }
  const lines = Array.from({ length: 3000 }, (_, dt_transeqno) => ({ ...line, dt_transeqno }))
  const before = process.cpuUsage()
  const orders = new OpenOrders()
  const ordered = { header: { ...header, hd_transno: 1, hd_undelivered: 3000 }, lines }
  // The order has to be added before the invoice is delivered, as deliver() matches against what
  // is known by then. The header object is changed in place, so the test can read the remainder
  // from its own variable.
  orders.add(ordered)
  // Leaves out the first line, so 2999 of 3000 are delivered and a value of exactly 1 remains. The
  // invoice needs a number of its own to be told from the order.
  orders.deliver({ header: { ...header, hd_transno: 2 }, lines: lines.slice(1) })
  expect(ordered.header.hd_undelivered).toBe(1)
  // The processor's own time: a busy machine takes much longer.
  expect(process.cpuUsage(before).user).toBeLessThan(3_000_000)
})

test('an old part that comes back in exchange leaves the new one ordered', async () => {
  // He gets 30.00 for an old one with the new one that he has ordered.
  await order('2026-12-01', [lineOf(tea, 2, 95), lineOf(tea, 1, -30)])
  const brake = await shop.addProduct()
  const exchange = await invoice('2026-12-01', [lineOf(brake, 1, 50), lineOf(tea, 1, -40)])
  // Two new parts are on order. The old one that comes back is not counted as something to
  // deliver, and the exchange, which takes back tea at another price, has neither reduced nor
  // raised the two.
  expect(await backorders()).toEqual([2])
  await changeInvoice(exchange, [lineOf(brake, 1, 50), lineOf(tea, 3, -40)])
  expect(await backorders()).toEqual([2])
  await invoice('2026-12-02', [lineOf(tea, 2, 99)])
  // The two that are really sold close the order, although 99 is charged in place of 95. The line
  // with the old part does not keep it open.
  expect(await backorders()).toEqual([])
})
