/*
 * Writes, changes, approves and denies invoices and orders over the service's HTTP interface, and
 * checks what that does to stock, balance, sales report, numbers, taxes and credit limit. The
 * helpers read `debtor` and `tea` at the moment they are called, so a test may put another debtor
 * there halfway and go on with the same helpers. All tests share one service and its settings,
 * which is why those that change a setting others depend on put it back at their end. After each
 * test the books as a whole must still agree.
 */
import { afterAll, afterEach, beforeAll, beforeEach, expect, test } from 'vitest'
import { addDays, showDay, todayIn } from '../../../common/rules/businessDays.ts'
import type { Row } from '../../core/call.ts'
import { sql } from '../../database/sql.ts'
import { expectBooksInOrder } from '../../testing/expectBooksInOrder.ts'
import { lineOf, openShop, type Shop } from '../../testing/openShop.ts'
import { type Answer, type Caller, openTestService, type TestService } from '../../testing/openTestService.ts'

let service: TestService
let shop: Shop
let sales: Caller
let accounts: Caller
/** Each test has a debtor with a limit of 1,000 and a product of its own, with 50 in stock. */
let debtor: number
let tea: number

// Signing in is done once. `sales` writes the documents and `accounts` decides on those that wait,
// since the service refuses a decision by the former.
beforeAll(async () => {
  service = await openTestService()
  shop = openShop(service)
  ;[sales, accounts] = await Promise.all([service.signIn('sales'), service.signIn('accounts')])
})
afterAll(() => service.close())
// Unique references are switched off again here, because some tests switch them on and leave them
// so. The lowest price of 5 is what refuses a line at 4.99 further down.
beforeEach(async () => {
  debtor = await shop.addDebtor({ dbtr_limit: 1000 })
  tea = await shop.addProduct({ prdt_min_price: 5 })
  await shop.rows(sql`update bill_control set bilctrl_unique_your_refno = 0`)
})
afterEach(() => expectBooksInOrder(service))

/**
 * Last year, so that the report's row for it can be picked by its number.
 */
const year = new Date().getFullYear() - 1
/** Written as handsets do. */
const day = `${year}-6-7`
/**
 * What is given in `more` wins over the defaults, also the customer, which is otherwise the debtor
 * of the moment.
 */
const headerOf = (more: Row) => ({ hd_type2: 'INV', hd_customer: debtor, hd_salesman: 1, hd_trandate: day, ...more })
const create = (billDetail: Row[], header: Row = {}, who = sales) =>
  who.put('/api/BillHeader/TaxInvoice/Create', { billHeader: headerOf(header), billDetail })
/**
 * The header must be the one last answered or listed. An earlier form of the same invoice is
 * refused as changed.
 */
const update = (stored: Row, billDetail: Row[], header: Row = {}) =>
  sales.put('/api/BillHeader/TaxInvoice/Update', { billHeader: { ...stored, ...header }, billDetail })
const order = (ordDetail: Row[], hd_type2 = 'SO') =>
  sales.put('/api/OrderHeader/SalesOrder/Create', { ordHeader: headerOf({ hd_type2 }), ordDetail })
const changeOrder = (ordHeader: Row, ordDetail: Row[]) =>
  sales.put('/api/OrderHeader/SalesOrder/Update', { ordHeader, ordDetail })
/**
 * Fails with the body as its message, so that a refusal shows its reason. The reply is a list with
 * the header first and the lines second; only the header is answered.
 */
async function saved(answer: Promise<Answer>): Promise<Row> {
  const { status, body } = await answer
  expect(status, JSON.stringify(body)).toBe(200)
  return body[0]
}

/**
 * The requests have no field here that names the document, so it is found by its reference at the
 * start of the description. The blank after it keeps one reference from matching a longer one that
 * begins alike.
 */
const requestsOf = async ({ hd_refno }: Row): Promise<Row[]> =>
  (await accounts.get('/api/BillRequestApproval/GetListing')).body.data.filter(({ req_desc }: Row) =>
    String(req_desc).startsWith(`${hd_refno as string} `),
  )
const send = (verdict: 'Approve' | 'Deny', request: Row, who = accounts) =>
  who.put(`/api/BillRequestApproval/update${verdict}Status`, request)
/**
 * Insists on exactly one request, so a change that left the request for the former version
 * standing would fail here.
 */
async function decide(verdict: 'Approve' | 'Deny', document: Row) {
  const requests = await requestsOf(document)
  expect(requests).toHaveLength(1)
  expect((await send(verdict, requests[0]!)).status).toBe(200)
}
/**
 * Sorted by number, which the tests rely on when they pick documents by their place in the list.
 */
const listed = async (entity = 'BillHeader'): Promise<Row[]> =>
  (await sales.post(`/api/${entity}/`, { hd_customer: debtor, orderColumn: 'hd_transno' })).body.data.rows

/** Whether a sale of an amount, or the invoice of this number with it, would need a decision. */
const isOver = async (amount: number, transno: unknown = 0, type = 'AR-BIL/INV'): Promise<number> =>
  (await sales.get(`/api/checkCreditLimit/1/${debtor}/${day}/${amount}/${type}/${transno as number}`)).body.body.status

/** The product's stock, the debtor's balance, and what the sales report says of him. */
async function figures(): Promise<number[]> {
  const { body } = await sales.get(`/api/Product/WithTaxGroup/${tea}`)
  const [owing] = await shop.rows(
    sql`select coalesce(dbtr_balance, 0) as owed from debtormst where dbtr_no = ${debtor}`,
  )
  // The report has one row for a year. Without one for last year `sold` is undefined, which
  // differs from a row that says 0.
  const report = await sales.get(`/api/BillHeader/Sales/Yearly/BySalesMan/ByDebtor/1/${debtor}`)
  const sold = report.body.data.rows.find(({ year_number }: Row) => year_number === year)?.gross_sales
  return [body.SummaryPrdtMovementByStore.summst_prdt_stock, owing!.owed, sold]
}

// Follows three invoices of one debtor, with his limit of 1,000.00 and 50 pieces in stock. What
// waits books nothing, and what is approved books in full.
test('invoices that are written, changed, approved and denied agree in stock, balance and report', async () => {
  const taxed = await shop.addProduct({ prdt_vat_group: await shop.addTax('Exclude', 6) })
  // Two cartons of twelve, which makes the 24 pieces of the line that carries it.
  const carton = { dt_repk_text: `|${tea}|CTN|12.000|2.000|0|0|~` }

  // 240.00 + 7.77 + 0.47 tax + 0.01 rounding; three more leave for free.
  const first = await saved(
    create([lineOf(tea, 24, 10, carton), lineOf(tea, 3, 10, { foc: 1 }), lineOf(taxed, 1, 7.77)]),
  )
  expect(first).toMatchObject({
    hd_refno: expect.stringMatching(/^IV/),
    hd_trandate: `${year}-06-07`,
    hd_amount: 248.25,
  })
  // 50 - 24 - 3 = 23: what is given away leaves the stock too, but adds nothing to the balance.
  expect(await figures()).toEqual([23, 248.25, 248.25])

  // More than there is: the stock falls below zero.
  const changed = await saved(update(first, [lineOf(tea, 60, 10.01)]))
  expect(changed).toMatchObject({ hd_refno: first.hd_refno, hd_store: first.hd_store })
  expect(await figures()).toEqual([-10, 600.6, 600.6])

  // Beside the 600.60 that are owed, 400.00 come to 1,000.60 and 500.00 to 1,100.60. Both pass the
  // limit, so both wait under a temporary number.
  const [approved, denied] = [await saved(create([lineOf(tea, 40, 10)])), await saved(create([lineOf(tea, 50, 10)]))]
  expect(approved).toMatchObject({ hd_idocstat_code: 'New', hd_refno: expect.stringMatching(/^TMP/) })
  // Within the limit again, it still waits, and says so.
  expect(await saved(update(approved, [lineOf(tea, 5, 10)]))).toMatchObject({
    hd_idocstat_code: 'New',
    notice: [{ values: { reference: approved.hd_refno } }],
  })
  expect(await figures()).toEqual([-10, 600.6, 600.6])

  // The denied one leaves no trace in the figures. The approved one counts as it was last changed,
  // five pieces at 10: stock -10 - 5 = -15, balance 600.60 + 50.00 = 650.60.
  await decide('Deny', denied)
  await decide('Approve', approved)
  expect(await figures()).toEqual([-15, 650.6, 650.6])
  // The two temporary numbers took nothing from the invoices' own counter, so the approved one
  // gets the number right after the first.
  const next = Number(first.hd_transno) + 1
  expect(await listed()).toMatchObject([
    { hd_transno: first.hd_transno },
    { hd_transno: next, hd_refno: `IV${String(next).padStart(6, '0')}`, hd_idocstat_code: 'Confirmed', hd_active: 1 },
    { hd_refno: denied.hd_refno, hd_active: 9 },
  ])
  expect((await update(denied, [lineOf(tea, 1, 10)], { hd_match_id: null })).body.error).toBe('cancelled')

  // What it was before doesn't count against the limit; beyond that it waits under its own number.
  const atLimit = await saved(update(changed, [lineOf(tea, 95, 10)]))
  expect(await figures()).toEqual([-50, 1000, 1000])
  // One piece more makes 1,010.00. While it waits, its former amount and goods are out of the
  // figures as well, so only the five pieces at 50.00 are left.
  const over = await saved(update(atLimit, [lineOf(tea, 96, 10)]))
  expect([over.hd_refno, over.hd_idocstat_code, await figures()]).toEqual([first.hd_refno, 'New', [45, 50, 50]])
  // The approval is sent without `answers`, so the recalled product raises no question. The test
  // of recalled goods further down sends them and is asked.
  await shop.rows(sql`update productmst set prdt_active = 0 where prdt_no = ${tea}`)
  await decide('Approve', over)
  expect([(await listed())[0]!.hd_refno, await figures()]).toEqual([first.hd_refno, [-51, 1010, 1010]])
})

// Both kinds are sent the same later date. An invoice keeps the day it was written, while an order
// takes the new one, hence the fourth value of each row.
test.each([
  ['an invoice', create, update, day.replace('-6-7', '-06-07')],
  [
    'an order',
    (lines: Row[]) => order(lines),
    (stored: Row, lines: Row[], more: Row = {}) => changeOrder({ ...stored, ...more }, lines),
    `${year + 1}-01-05`,
  ],
])('a change keeps the taxes of %s, and all amounts while it sells the same', async (_, write, change, date) => {
  const usual = { allow_connect_kv_api: 0, INV_CUS_BIL_ORD_BILL_TAX: 0, INV_AR_BILL_TAX_DEFAULT: 6, bill_discount: 1 }
  await shop.set(usual)
  const prdt_vat_group = await shop.addTax('Exclude', 6)
  const taxed = await shop.addProduct({ prdt_vat_group })
  // The second value is the tax reckoned by the goods, the third the tax on the document as a
  // whole. A document here bears one or the other.
  const amounts = ({ hd_trandate, hd_vat_amt, hd_tax, hd_amount }: Row) => [hd_trandate, hd_vat_amt, hd_tax, hd_amount]
  const later = { hd_trandate: `${year + 1}-01-05`, hd_yourno: 'PO 9' }
  const first = await saved(write([lineOf(taxed, 10, 10)]))
  const plain = await shop.addProduct()
  const untaxed = await saved(write([lineOf(plain, 1, 10)]))
  // From here on a new document is taxed as a whole, so this one has its 6.00 in `hd_tax` and none
  // by its goods.
  await shop.set({ INV_CUS_BIL_ORD_BILL_TAX: 1 })
  const taxedWhole = await saved(write([lineOf(taxed, 10, 10)]))

  // The rates rise, the goods come off the list of what is taxed, and the company taxes otherwise.
  await shop.set({ INV_AR_BILL_TAX_DEFAULT: 8 })
  await shop.rows(sql`update vatmst set vat_rate = 8 where vat_no = ${prdt_vat_group}`)
  await shop.rows(sql`update productmst set prdt_discountable = 0 where prdt_no = ${taxed}`)
  // Only the reference and the date differ, so the 6.00 stay although the rate is 8 by now and the
  // product is no longer discountable.
  const noted = await saved(change(first, [lineOf(taxed, 10, 10)], later))
  expect([noted.hd_yourno, ...amounts(noted)]).toEqual(['PO 9', date, 6, 0, 106])
  // Twice as many of the same goods still bear the old 6 percent of the whole: 12.00 on 200.00.
  expect(amounts(await saved(change(taxedWhole, [lineOf(taxed, 20, 10)], later)))).toEqual([date, 0, 12, 212])

  // What is new bears the document's rate of the same tax, or else today's.
  const other = await shop.addProduct({ prdt_vat_group })
  // The second product is new to the document but has the same tax, so it takes the 6 percent
  // found there: 310.00 × 0.06 = 18.60.
  const more = await saved(change(noted, [lineOf(taxed, 20, 10), lineOf(other, 10, 10), lineOf(taxed, 1, 10)], later))
  expect(amounts(more)).toEqual([date, 18.6, 0, 328.6])
  // This one bore no tax so far, so there is no rate to keep and the new goods take today's: 8.00
  // on 100.00, while the 10.00 beside them stay untaxed.
  const taxedNow = await saved(change(untaxed, [lineOf(plain, 1, 10), lineOf(other, 10, 10)], later))
  expect(amounts(taxedNow)).toEqual([date, 8, 0, 118])
  await shop.set({ ...usual, allow_connect_kv_api: 1 })
})

// `answers` tells who is asking to save. An empty text stands for a person who has answered
// nothing yet and may be asked; without the field the change is saved without a question.
test('asks before the number of an older invoice serves for a new sale', async () => {
  const other = await shop.addDebtor()
  const today = todayIn('Asia/Kuala_Lumpur')
  const write = (days: number, hd_yourno = '') =>
    saved(create([lineOf(tea, 3, 10)], { hd_trandate: addDays(today, -days), hd_yourno }))
  const change = (stored: Row, quantity: number, more: Row = {}, answers?: string) =>
    sales.put('/api/BillHeader/TaxInvoice/Update', {
      billHeader: { ...stored, ...more },
      billDetail: [lineOf(tea, quantity, 10)],
      answers,
    })
  // A question comes as a refusal with status 409 and saves nothing, so the same stored header can
  // be sent again afterwards.
  const expectQuestion = async (stored: Row, quantity: number, more?: Row) => {
    const date = showDay(stored.hd_trandate as string)
    const question = { question: 'isCorrection', needsYes: true, values: { reference: stored.hd_refno, date } }
    expect(await change(stored, quantity, more, '')).toMatchObject({ status: 409, body: question })
  }

  // Whoever corrects yesterday's, or takes it back, isn't asked: only who sells it to somebody else, or anew.
  const tried = await write(1, 'May')
  await expectQuestion(tried, 3, { hd_customer: other })
  const corrected = await saved(change(tried, 4, { hd_yourno: 'June' }, ''))
  // Quantity 0 takes the invoice back, which passes even with another customer. Selling five on it
  // afterwards is a new sale and is asked about.
  const taken = await saved(change(corrected, 0, { hd_customer: other }, ''))
  await expectQuestion(taken, 5)
  expect((await saved(change(taken, 5, {}, 'isCorrection=yes'))).hd_trandate).toBe(tried.hd_trandate)

  // Last week's or last month's may become the next one, by any quantity or by its reference alone, unless there is one.
  const followed = await write(7, 'May')
  // This later invoice is the next one already, so changing the one before it can only be a
  // correction.
  await write(6)
  await saved(change(followed, 2, { hd_yourno: 'June' }, ''))
  // Next year's is made of last year's, whatever was sold since.
  await expectQuestion(await write(340, 'MV-4711/26'), 2, { hd_yourno: 'MV-4711/27' })
  debtor = await shop.addDebtor()
  // The new debtor has no later invoice, so another quantity is enough to be asked, and so is
  // another reference with the same quantity.
  const former = await write(7, 'May')
  await expectQuestion(former, 2)
  await expectQuestion(former, 3, { hd_yourno: 'June' })
  // A monthly fee is still to come, though hours were invoiced since.
  const hours = await shop.addProduct()
  await saved(create([lineOf(hours, 2, 10)], { hd_trandate: addDays(today, -2) }))
  await expectQuestion(former, 3, { hd_yourno: 'June' })
  // A second name is no sign of a new sale, and neither is taking the goods back.
  await saved(change(await saved(change(former, 3, { hd_name2: 'Ms Lim' }, '')), 0, {}, ''))
  debtor = await shop.addDebtor()
  // The invoice had no reference before. Filling in the first one isn't taken for the next month's
  // sale, though it is 31 days old.
  await saved(change(await write(31), 3, { hd_yourno: 'PO 7' }, ''))

  // One of today can still be anybody's, and a program means what it sends.
  const present = await write(0)
  await saved(change(await saved(change(present, 0, { hd_customer: other }, '')), 4, {}, ''))
  // Old, with another customer and another quantity, and still not asked about, because no
  // `answers` are sent.
  await saved(change(await write(31), 1, { hd_customer: other }))
})

test('an approved invoice gets the next number also where numbers begin with the year', async () => {
  // Sets the counter and answers what it was before: the joined second copy of the row still shows
  // the value from before the update. The test needs that value to put the counter back.
  const setLast = (last: unknown) =>
    shop.rows(sql`update bill_control new set bilctrl_cur_no = ${last}::integer from bill_control former
      where new.bilctrl_name = 'INV' and former.bilctrl_name = 'INV' returning former.bilctrl_cur_no as last`)
  const [{ last }] = (await setLast(2_026_120_045)) as [Row]
  // 20 × 50.05 = 1,001.00, just above the limit, so the invoice waits and is numbered only when it
  // is approved.
  await decide('Approve', await saved(create([lineOf(tea, 20, 50.05)])))
  const [approved] = await listed()
  expect(approved).toMatchObject({ hd_refno: 'IV2026120046', hd_active: 1 })
  // Changed and approved once more it keeps that.
  await decide('Approve', await saved(update(approved!, [lineOf(tea, 21, 50.05)])))
  expect(await listed()).toMatchObject([{ hd_refno: 'IV2026120046', hd_active: 1, hd_amount: 1051.05 }])
  await setLast(last)
})

// Six documents of 400.00 are saved at the same time. Two of them fit into 1,000.00, and a third
// would make 1,200.00, so four must wait whichever come first. If each checked the limit before
// the others were stored, more would pass.
test('orders and invoices of one moment do not pass the limit together', async () => {
  const plenty = await shop.addProduct({ stock: 200 })
  const small = await saved(order([lineOf(plenty, 1, 10)]))
  const lines = [lineOf(plenty, 40, 10)]
  // Nothing that is on order, which would come off the limit.
  const others = [lineOf(await shop.addProduct(), 40, 10)]
  const all = await Promise.all(
    [changeOrder(small, lines), order(lines), create(others), order(lines), create(others), create(others)].map(saved),
  )
  const waiting = all.filter(({ hd_idocstat_code }) => hd_idocstat_code === 'New')
  expect(waiting).toHaveLength(4)
  for (const document of waiting) expect(await requestsOf(document)).toMatchObject([{ req_remark: 'Credit Limit' }])
  // With 800.00 taken, another 200.00 is still within the limit and a cent more is not.
  expect([await isOver(200, 0, 'AR-ORD/SO'), await isOver(200.01, 0, 'AR-ORD/SO')]).toEqual([0, 1])
})

test('an order whose type begins as new waits for one decision, of the office, on its last form', async () => {
  const waiting = await saved(order([lineOf(tea, 1, 10)], 'VO'))
  const [stale] = await requestsOf(waiting)
  await saved(changeOrder(waiting, [lineOf(tea, 2, 10)]))
  const [request] = await requestsOf(waiting)
  // The change replaced the request, so the first one can't be approved any more. The new one can,
  // but not by `sales`.
  expect([(await send('Approve', stale!)).status, (await send('Approve', request!, sales)).status]).toEqual([409, 403])
  // Two approvals at once must not both count. Which one wins is open, so the answers are sorted
  // before they are compared.
  const answers = await Promise.all([send('Approve', request!), send('Approve', request!)])
  expect(answers.map(({ status }) => status).toSorted((one, other) => one - other)).toEqual([200, 409])
  const [approved] = await listed('OrderHeader')
  expect(approved).toMatchObject({ hd_refno: 'VO000001', hd_amount: 20 })
  // What the office hasn't seen waits again, and once denied leaves the order as it was approved.
  const remark = { dt_userdefine1: 'Ring twice' }
  // Cheaper than the approved form, 10.00 instead of 20.00, and it waits all the same: with this
  // type any change needs the office, not just more credit.
  const changed = await saved(changeOrder({ ...approved, hd_userdefine3: 'Urgent' }, [lineOf(tea, 1, 10, remark)]))
  expect(changed).toMatchObject({ hd_refno: 'VO000001', hd_idocstat_code: 'New' })
  // While the change waits, 10.00 count against the limit, so 990.00 more fit and 990.01 don't.
  expect([await isOver(990), await isOver(990.01)]).toEqual([0, 1])
  await decide('Approve', changed)
  const [urgent] = await listed('OrderHeader')
  await decide('Deny', await saved(changeOrder(urgent!, [lineOf(tea, 9, 10)])))
  expect(await listed('OrderHeader')).toMatchObject([{ hd_amount: 10, hd_active: 1, hd_userdefine3: 'Urgent' }])
  // The denial brought back the lines too, with their remark and with the one piece still to be
  // delivered.
  const { body } = await sales.get('/api/OrderDetailInfo/1/AR/VO')
  expect(body.data).toMatchObject([{ dt_qty: 1, dt_backorder: 1, dt_active: 1, ...remark }])

  const denied = await saved(order([lineOf(tea, 1, 10)], 'VO'))
  await decide('Deny', denied)
  expect((await changeOrder({ ...denied, hd_match_id: null }, [lineOf(tea, 1, 10)])).body.error).toBe('cancelled')
})

test('whoever forgets the amount of what is always charged for, and has no price, is asked whether it is free', async () => {
  // Neither has a price of its own, so what was charged before is all there is to go by.
  const [fuel, loan] = await Promise.all([shop.addProduct({ prdt_price: 0 }), shop.addProduct({ prdt_price: 0 })])
  const ask = async (line: Row) => {
    const sent = { billHeader: headerOf({}), billDetail: [line], answers: '' }
    return (await sales.put('/api/BillHeader/TaxInvoice/Create', sent)).body.question
  }
  // It was never sold, so nothing says that it is usually charged for.
  expect(await ask(lineOf(loan, 1, 0))).toBeUndefined()
  // One that was forgotten before the others doesn't make it free.
  await saved(create([0, 82.05, 60, 71.3, 55].map((amount) => lineOf(fuel, 1, amount)).concat(lineOf(tea, 1, 10))))
  expect(await ask(lineOf(fuel, 1, 0))).toBe('isGivenAway')
  // Marked as free of charge, the line says itself what the question would ask.
  expect(await ask(lineOf(fuel, 1, 0, { foc: 1 }))).toBeUndefined()
  expect(await ask(lineOf(tea, 1, 0))).toBeUndefined()
  expect(await ask(lineOf(loan, 1, 0))).toBeUndefined()
})

test('whoever forgets the minus of what customers give back, such as old batteries, is asked whether it is sold', async () => {
  const [old, crate] = await Promise.all([shop.addProduct(), shop.addProduct()])
  // Hides the `send` for decisions above. With the empty default for `answers` the service may
  // ask.
  const send = (kind: 'Create' | 'Update', header: Row, lines: Row[], answers = '') =>
    sales.put(`/api/BillHeader/TaxInvoice/${kind}`, { billHeader: headerOf(header), billDetail: lines, answers })
  // The old ones only ever came back with a minus. The crates came back three times but were also
  // sold once at 5, so a plus is nothing new for them.
  const visits = [-17, -15.5, -17].map((price) => lineOf(old, 2, price))
  await saved(create([lineOf(tea, 9, 10), ...visits, ...[5, -5, -5, -5].map((price) => lineOf(crate, 1, price))]))
  const sold = [lineOf(tea, 1, 10), lineOf(old, 4, 17), lineOf(crate, 1, 5)]
  expect((await send('Create', {}, sold)).body).toMatchObject({ question: 'isSold', values: { goods: 'Tea' } })

  const header = await saved(send('Create', {}, sold.slice(0, 1)))
  // Answering one question doesn't answer the next: the change is confirmed as a correction and
  // still asked about for its goods.
  expect((await send('Update', header, sold, 'isCorrection=yes')).body.question).toBe('isSold')
  // The dealer who buys them is charged, and not asked about again.
  const dealer = await saved(send('Update', header, sold, 'isCorrection=yes,isSold=yes'))
  await saved(send('Update', dealer, [...sold, lineOf(tea, 2, 10)], 'isCorrection=yes'))
  // A new invoice for the same debtor. It is equal to an earlier one, which is answered here, but
  // the sale itself raises no question, since he has been charged for these goods before.
  await saved(send('Create', {}, sold, 'isOtherInvoice=yes'))
})

// Each row gives the unit, its size in kilos, the count and the price of one such unit. The
// suspicious ones are 19,600 grams at 2.20 each, which is 2,200.00 a kilo, and 19,600 kilos where
// the number looks like grams.
test.each([
  ['each gram at the price of a kilo', ['G', 0.001, 19_600, 2.2], '19600 G × 2.20'],
  ['as many kilos as there are grams', ['KG', 1, 19_600, 2.4], '19600 KG × 2.40'],
  ['grams at a lower price', ['G', 0.001, 19_600, 0.0022], undefined],
  ['many kilos', ['KG', 1, 960, 2.4], undefined],
] as const)('a weighed line is asked about only where it means another unit: %s', async (_, sold, asked) => {
  const product = await shop.addProduct({ prdt_unit: 'KG', prdt_price: 2.4, prdt_name1: 'Cucumber' })
  const [unit, size, count, price] = sold
  const amount = (count * price).toFixed(4)
  // The line itself is kept in kilos: 19,600 G × 0.001 = 19.6, at 2.20 / 0.001 = 2,200.00. The
  // text beside it keeps the unit, count and amount as they were entered, and the question quotes
  // those.
  const line = lineOf(product, count * size, price / size, {
    dt_repk_format: `|${product}|KG|1.000000|2.4000|0.0000|~|${product}|G|0.001000|0.0024|0.0000|~`,
    dt_repk_text: `|${product}|${unit}|${size.toFixed(3)}|${count}.000|${amount}|${amount}|~`,
  })
  const sent = { billHeader: headerOf({}), billDetail: [line], answers: '' }
  const { status, body } = await sales.put('/api/BillHeader/TaxInvoice/Create', sent)
  // Status 200 also covers an invoice that must wait: 960 kilos at 2.40 are 2,304.00, above the
  // limit, but not a question of units.
  expect([status, body.question && body.values.goods]).toEqual(asked ? [409, `Cucumber: ${asked}`] : [200, undefined])
})

test('only more credit needs a decision, and a denied change leaves the invoice as it was', async () => {
  const first = await saved(create([lineOf(tea, 30, 10.02)], { hd_yourno: 'PO 5' }))
  // The limit drops below what is already owed. The invoice may still be saved up to its own
  // 300.60, and 300.65 would be new credit.
  await shop.rows(sql`update debtormst set dbtr_limit = 100 where dbtr_no = ${debtor}`)
  expect([await isOver(300.6, first.hd_transno), await isOver(300.65, first.hd_transno)]).toEqual([0, 1])
  const cheaper = await saved(update(first, [lineOf(tea, 30, 10)], { hd_add1: 'Back door', hd_yourno: 'PO 6' }))
  // Goods that cost nothing give no credit, so this passes although the debtor is far above his
  // limit.
  const free = await saved(create([lineOf(tea, 1, 10, { foc: 1 })]))
  expect([cheaper, free]).toMatchObject([{ hd_idocstat_code: 'Confirmed' }, { hd_idocstat_code: 'Confirmed' }])

  // Changed twice while it waits: what counted last comes back.
  const once = await saved(update(cheaper, [lineOf(tea, 31, 10)], { hd_yourno: 'PO 7' }))
  const twice = await saved(update(once, [lineOf(tea, 32, 10)]))
  // Only the free piece is left in the figures: 50 - 1 = 49, and nothing owed.
  expect([twice.hd_idocstat_code, await figures()]).toEqual(['New', [49, 0, 0]])
  // Its goods are with the debtor, so it still counts against his limit.
  expect(await saved(create([lineOf(tea, 1, 10)]))).toMatchObject({ hd_idocstat_code: 'New' })
  // So is its reference.
  await shop.rows(sql`update bill_control set bilctrl_unique_your_refno = 1 where bilctrl_name = 'INV'`)
  // The waiting form bears another reference, but a denial would bring this one back, so nobody
  // else may take it meanwhile.
  expect((await create([lineOf(tea, 1, 10)], { hd_yourno: 'PO 6' })).body.error).toBe('duplicate')
  await decide('Deny', twice)
  const [restored] = await listed()
  const state = { hd_active: 1, hd_idocstat_code: 'Confirmed', hd_idocstat_id: cheaper.hd_idocstat_id }
  expect(restored).toMatchObject({ ...state, hd_yourno: 'PO 6', hd_add1: 'Back door', hd_amount: 300 })
  // 49 less the 30 that came back with the invoice.
  expect(await figures()).toEqual([19, 300, 300])
  // The restored invoice says the same as this header, yet it is a later form, so the older copy
  // is refused.
  expect((await update(cheaper, [lineOf(tea, 1, 10)])).body.error).toBe('changed')
  expect((await saved(update(restored!, [lineOf(tea, 1, 10)]))).hd_amount).toBe(10)
})

test('what passes the limit only with others that waited beside it is approved by who has read so', async () => {
  // With 0 every invoice begins as new and waits, whatever its amount. The requests then ask for a
  // confirmation, not because of the limit. The last line of the test puts 2 back.
  const begin = (sort: number) =>
    shop.rows(
      sql`update invdoc_status set idocstat_sort = ${sort} where (idocstat_type2, idocstat_code) = ('INV', 'New')`,
    )
  const approve = async (document: Row, answers = '') => {
    const [request] = await requestsOf(document)
    expect(request).toMatchObject({ req_remark: 'Confirmation' })
    return send('Approve', { ...request, answers })
  }
  await begin(0)
  const ordered = await saved(order([lineOf(tea, 30, 20)], 'VO'))
  expect((await approve(ordered)).status).toBe(200)
  // What it delivers counts once.
  const delivery = await saved(create([lineOf(tea, 30, 20)]))
  // All are written before any is approved, so none sees the others in the balance: 600.00, 300.00
  // and 300.50.
  const [second, third] = [await saved(create([lineOf(tea, 30, 10)])), await saved(create([lineOf(tea, 30.05, 10)]))]
  for (const document of [delivery, second]) expect((await approve(document)).status).toBe(200)
  const values = { name: 'Gaharu Lane', total: '1,200.50', limit: '1,000.00' }
  // 900.00 are approved by now, and 300.50 more make 1,200.50. Nothing is booked until the answer
  // says yes, as the balance after it shows.
  expect(await approve(third)).toMatchObject({
    status: 409,
    body: { question: 'isCreditMeant', needsYes: true, values },
  })
  expect((await figures())[1]).toBe(900)
  expect((await approve(third, 'isCreditMeant=yes')).status).toBe(200)
  expect((await figures())[1]).toBe(1200.5)

  // A correction that makes it cheaper gives no credit.
  const [, , last] = await listed()
  // The total stays above the limit at 1,200.00, but this approval lowers it, so the empty answers
  // are enough.
  expect((await approve(await saved(update(last!, [lineOf(tea, 30, 10)])))).status).toBe(200)
  expect((await figures())[1]).toBe(1200)
  await begin(2)
})

test('what waited while its goods were recalled or its debtor was stopped is approved only by who has read so', async () => {
  // With a limit of 1.00 both documents have to wait.
  await shop.rows(sql`update debtormst set dbtr_limit = 1 where dbtr_no = ${debtor}`)
  const waiting = [await saved(create([lineOf(tea, 2, 10)])), await saved(order([lineOf(tea, 3, 10)]))]
  const before = await figures()
  await shop.rows(sql`update productmst set prdt_active = 0 where prdt_no = ${tea}`)
  await shop.rows(sql`update debtormst set dbtr_acc_active = 0 where dbtr_no = ${debtor}`)
  const [invoice, ordered] = (await Promise.all(waiting.map(requestsOf))).flat()
  const approve = (request: Row | undefined, answers: string) => send('Approve', { ...request, answers })
  const isCustomer = { question: 'isStillCustomer', needsYes: true, values: { name: 'Gaharu Lane' } }
  // The customer is asked about first, for the invoice and the order alike. The goods come after
  // that and only for the invoice: the order is approved below with the first answer alone.
  for (const request of [invoice, ordered]) expect((await approve(request, '')).body).toMatchObject(isCustomer)
  const isSold = { question: 'isStillSold', needsYes: true, values: { goods: 'Tea' } }
  expect((await approve(invoice, 'isStillCustomer=yes')).body).toMatchObject(isSold)
  // The refused approvals have left stock and balance alone.
  expect(await figures()).toEqual(before)
  expect((await approve(invoice, 'isStillCustomer=yes,isStillSold=yes')).status).toBe(200)
  expect((await approve(ordered, 'isStillCustomer=yes')).status).toBe(200)
  expect((await listed()).at(-1)).toMatchObject({ hd_amount: 20, hd_active: 1 })
})

test('an invoice moved to another debtor counts in full against his limit, and keeps the source of its type', async () => {
  // Changes both settings in one statement. The test puts them back with its last line.
  const setSource = (from: string, source: number) =>
    shop.rows(sql`with setting as (update global_setting set glob_var_value = ${from} where glob_name = 'source_default_from')
      update bill_control set bilctrl_source = ${source} where bilctrl_name = 'INV'`)
  await setSource('None', 2)
  const lines = [lineOf(tea, 110, 10)]
  const first = await saved(create(lines, { hd_customer: await shop.addDebtor() }))
  await setSource('None', 1)
  // 1,100.00 are nothing new for the invoice but all new for this debtor, whose limit is 1,000.00.
  // The source stays 2 although its type would give 1 to a new one.
  const moved = await saved(update(first, lines, { hd_customer: debtor }))
  expect([first, moved]).toMatchObject([
    { hd_idocstat_code: 'Confirmed', hd_source: 2 },
    { hd_idocstat_code: 'New', hd_source: 2 },
  ])
  // Whoever decides reads what it says now, though it comes to the same, and whose limit it is.
  const renamed = await saved(update(moved, lines, { hd_name1: 'Gaharu Heights' }))
  const described = expect.stringContaining(' : Gaharu Lane : Gaharu Heights : ')
  expect(await requestsOf(renamed)).toMatchObject([{ req_desc: described }])
  await setSource('DBCR', 1)
})

test('a line that is sold in another unit, or renamed, says so, and a line of nothing has no lowest price', async () => {
  // Twelve pieces at 10 either way, as one carton or as twelve pieces, so the amount can't tell
  // the two apart.
  const units = (unit: string, size: number, count: number) => ({
    dt_unit: unit,
    dt_repk_text: `|${tea}|${unit}|${size}.000|${count}.000|${10 * size}.0000|${10 * size}.0000|~`,
  })
  const [carton, pieces] = [units('CTN', 12, 1), units('PCS', 1, 12)]
  // The second line is below the lowest price of 5, but with quantity 0 it sells nothing and is
  // accepted.
  const first = await saved(
    create([lineOf(tea, 12, 10, pieces), lineOf(tea, 0, 4.99), lineOf(0, 0, 0, { dt_desc: 'Note' })]),
  )
  const sortBy = (field: string) =>
    shop.rows(sql`update bill_control set bilctrl_entry_sort_by_field = ${field} where bilctrl_name = 'INV'`)
  await sortBy('name')
  // Quantity and price stay the same, so only the unit and the name show whether the change was
  // taken over. With sorting by name, the new name must also become the sort value.
  const { body } = await update(first, [lineOf(tea, 12, 10, { ...carton, dt_desc: 'Black Tea' })])
  expect(body[1]).toMatchObject([{ ...carton, dt_amount: 120, dt_desc: 'Black Tea', dt_sorting: 'Black Tea' }])
  await sortBy('code')
})

test('who writes invoices leaves the limit to those who decide on what is above it', async () => {
  const waiting = await saved(create([lineOf(tea, 30, 40.05)]))
  expect(waiting.hd_idocstat_code).toBe('New')
  const save = (who: Caller, record: Row) => who.put(`/api/Debtor/${debtor}`, record)
  // No limit, an empty one and a cent more are refused alike.
  for (const dbtr_limit of [0, null, '', 1000.01]) expect((await save(sales, { dbtr_limit })).status).toBe(403)
  const dbtr_term = (await accounts.post('/api/Term/', { limit: 1 })).body.data.rows[0].term_no
  // The limit is written otherwise but is the same amount, so it doesn't count as a change, and
  // the new term is saved beside it.
  const same = await save(sales, { dbtr_limit: '1000.00', dbtr_term })
  expect(same).toMatchObject({ status: 200, body: { dbtr_limit: 1000, dbtr_term } })
  const made = { dbtr_code: 'NEW-LIMIT', dbtr_name1: 'New', dbtr_term, dbtr_limit: 9000 }
  // A new debtor isn't refused for the limit he comes with; he is stored with 0 instead.
  const [one] = (await sales.put('/api/BulkCreate/Debtor/', [made])).body
  expect(one.dbtr_limit).toBe(0)
  expect(await save(accounts, { dbtr_limit: 1500 })).toMatchObject({ status: 200, body: { dbtr_limit: 1500 } })

  const isReadOnly = async (who: Caller) => {
    const { data } = (await who.get('/api/Role/DataEntry/debtormst')).body
    return data.find(({ cp_fieldname }: Row) => cp_fieldname === 'dbtr_limit').Component.cp_readonly
  }
  expect([await isReadOnly(sales), await isReadOnly(accounts)]).toEqual([1, 0])
})

test('a refusal uses no number and books nothing', async () => {
  await shop.rows(sql`update bill_control set bilctrl_unique_your_refno = 1 where bilctrl_name = 'INV'`)
  const lines = [lineOf(tea, 1, 10)]
  // The update makes a second form, which leaves `stale` as an outdated copy for one of the cases
  // below.
  const stale = await saved(create(lines, { hd_yourno: 'PO 1' }))
  const stored = await saved(update(stale, lines))
  const [purchase] = await shop.rows(sql`select * from bill_header where hd_doc = 'AP-BIL' limit 1`)
  // These are all sent at once, when the list is made; the loop only collects the answers. The
  // reference with a blank at its end must count as the one already taken, and the price of 4.99
  // is a cent below the lowest.
  const cases: [number, Promise<Answer>][] = [
    [400, create([])],
    [400, create(lines, { hd_type2: 'POS' })],
    [400, create(lines, { hd_type2: 'SO' })],
    [400, create(lines, { hd_customer: 999_999 })],
    [400, update(stored, lines, { hd_type2: 'POS' })],
    [404, update(stored, lines, { hd_type1: 'AP', hd_transno: purchase!.hd_transno })],
    [409, create([lineOf(tea, 1, 4.99)])],
    [409, create(lines, { hd_yourno: 'PO 1 ' })],
    [409, update(stale, lines)],
    [403, create(lines, {}, await service.signIn('reader'))],
  ]
  for (const [status, answer] of cases) expect((await answer).status).toBe(status)
  expect(await figures()).toEqual([49, 10, 10])
  // A supplier's reference is no invoice's, and an empty one is never taken.
  const others = [await saved(create(lines, { hd_yourno: purchase!.hd_yourno })), await saved(create(lines))]
  await saved(create(lines))
  // The next two invoices follow directly on the last stored one, so none of the ten refusals took
  // a number.
  expect(others.map(({ hd_transno }) => Number(hd_transno) - Number(stored.hd_transno))).toEqual([1, 2])
})

test('an invoice that a receipt has knocked off stays as it is', async () => {
  // Finds an invoice whose ledger posting appears as paid in a settlement.
  const [paid] = await shop.rows(sql`select bill.* from bill_header bill
    join ledger_header posting on posting.inv_link_transno = bill.hd_transno and posting.inv_link_type2 = bill.hd_type2
    where bill.hd_type2 = 'INV' and exists (select from settlements where stl_paid = posting.hd_transno) limit 1`)
  expect(await update(paid!, [lineOf(tea, 1, 10)])).toMatchObject({ status: 409, body: { error: 'knocked_off' } })
})

test("the listing and the reads of invoices leave out the till's bills and purchases", async () => {
  const admin = await service.signIn('admin', 'Kestrova Retail')
  const { rows } = (await admin.post('/api/BillHeader/')).body.data
  expect(new Set(rows.map(({ hd_type2 }: Row) => hd_type2))).toEqual(new Set(['INV']))
  // The keys of the till and of purchases are answered with an empty list, not with an error, so
  // the length tells them apart.
  const linesOf = async (key: string) => (await admin.get(`/api/BillDetailInfo/${key}`)).body.data.length > 0
  expect([await linesOf('1/AR/INV'), await linesOf('1/AR/POS'), await linesOf('1/AP/PINV')]).toEqual([
    true,
    false,
    false,
  ])
})

test('the catalogue pages through the active products of a value, with what is in stock and on order', async () => {
  const prdt_brand = await shop.insert('brandmst', 'brnd_no', { brnd_code: 'ZZ', brnd_name1: 'aaa First' })
  await shop.insert('brandmst', 'brnd_no', { brnd_code: 'AA', brnd_name1: 'aa Retired', brnd_flag: 0 })
  expect((await sales.get('/api/InventoryBrand/GetInvBrand')).body.data[0]).toEqual({
    brnd_no: prdt_brand,
    brnd_name1: 'aaa First',
  })
  await shop.rows(sql`update productmst set prdt_brand = ${prdt_brand}, prdt_code = 'ZZ-2' where prdt_no = ${tea}`)
  await shop.addProduct({ prdt_brand, prdt_code: 'ZZ-3' })
  await shop.addProduct({ prdt_brand, prdt_code: 'ZZ-1', stock: 0 })
  await shop.addProduct({ prdt_brand, prdt_code: 'ZZ-0', prdt_active: 0 })
  // With this value a page below holds two products.
  await shop.rows(sql`update qel_setting set qelt_action_value = '2' where qelt_no = 25`)

  await saved(order([lineOf(tea, 6, 10)]))
  // 3,000.00 pass the limit, so the order waits, and its 30 pieces must not show up as ordered.
  await saved(order([lineOf(tea, 30, 100)]))
  await saved(create([lineOf(tea, 2, 10)]))
  // Four of them are ordered.
  await saved(create([lineOf(tea, 7, 1000)]))
  const bought = { hd_doc: 'AP-ORD', hd_type1: 'AP', hd_type2: 'PO', hd_customer: 1, hd_store: 1, hd_trandate: day }
  const details = [{ dt_prdcode: tea, dt_qty: 12, dt_price: 5 }]
  const admin = await service.signIn('admin')
  await saved(admin.put('/api/BulkCreate/OrderHeader', [{ ...bought, details }]))

  const page = async (number: number) =>
    (await sales.get(`/api/Product/ProductGroupList/null/0/${prdt_brand}/null/null?page=${number}`)).body.data
  // 50 - 2 = 48 in stock and 6 - 2 = 4 still on order, with 12 to come from the supplier. The
  // inactive product is left out, and a page past the end is empty.
  expect([await page(1), await page(2), await page(3)]).toMatchObject([
    [
      { prdt_code: 'ZZ-1', store_balance: 0, so_qty: 0, po_qty: 0, waiting_qty: 0, picture: null },
      { prdt_code: 'ZZ-2', store_balance: 48, so_qty: 4, po_qty: 12, waiting_qty: 3 },
    ],
    [{ prdt_code: 'ZZ-3' }],
    [],
  ])
  expect((await sales.get('/api/Product/DefaultProductList')).body).toEqual(
    (await sales.get('/api/Product/ProductGroupList?page=1')).body,
  )
  expect((await (await service.signIn('staff')).get('/api/Product/DefaultProductList')).status).toBe(403)
})

test('an invoice that is there already raises a question, unless its debtor often gets equal ones', async () => {
  const fees = [lineOf(tea, 1, 17.05), lineOf(tea, 1, 15.35)]
  const colleague = await service.signIn('admin')
  // Answers the new invoice's reference, or the question with the invoice it refers to, so that
  // one comparison covers both outcomes.
  const send = async (by: Caller, header: Row = {}, lines = fees) => {
    const billHeader = headerOf({ hd_trandate: `${year}-04-30`, ...header })
    const { status, body } = await by.put('/api/BillHeader/TaxInvoice/Create', {
      billHeader,
      billDetail: lines,
      answers: '',
    })
    return status === 200 ? body[0].hd_refno : `${body.question}: ${body.values?.invoice}`
  }
  const isNumber = expect.stringMatching(/^IV\d+$/)
  const first = await send(sales)
  // Same debtor, day and amounts, written by somebody else: the usual way to enter one invoice
  // twice.
  expect(await send(colleague)).toBe(`isOtherInvoice: ${first}`)
  // Who was interrupted may begin again with the last one.
  await shop.rows(sql`update bill_header set hd_sys_add_date = now() - interval '11 minutes' where hd_refno = ${first}`)
  expect(await send(sales)).toBe(`isOtherInvoice: ${first}`)
  const named = await send(sales, { hd_yourno: 'Hana' })
  // One reference is the beginning of the other, which is enough to take them for the same.
  expect(await send(colleague, { hd_yourno: 'Hana binti Ali' })).toBe(`isOtherInvoice: ${named} (Hana)`)
  const others: Parameters<typeof send>[] = [
    [colleague, {}, [lineOf(tea, 2, 17.05)]],
    [colleague, { hd_trandate: `${year}-05-01` }],
    // Whoever writes those of two children one after the other knows it.
    [sales, { hd_yourno: 'Hana' }],
    // Two on one day are usual for him by now, also next term.
    [sales, { hd_trandate: `${year}-05-01` }],
    [sales, { hd_trandate: `${year}-08-05` }],
    [colleague, { hd_trandate: `${year}-08-05` }],
  ]
  const numbers = []
  // One after the other, since what is saved first decides whether the next equal one is usual.
  for (const other of others) numbers.push(await send(...other))
  expect(numbers).toEqual(others.map(() => isNumber))

  // The second of two equal orders is delivered by an invoice of its own.
  debtor = await shop.addDebtor()
  for (const hd_trandate of [`${year}-04-29`, `${year}-04-30`])
    await saved(
      sales.put('/api/OrderHeader/SalesOrder/Create', {
        ordHeader: headerOf({ hd_type2: 'SO', hd_trandate }),
        ordDetail: [lineOf(tea, 1, 9.95)],
      }),
    )
  // Both invoices are equal, yet neither is asked about, because there is an order for each.
  for (const by of [sales, colleague]) expect(await send(by, {}, [lineOf(tea, 1, 9.95)])).toEqual(isNumber)

  // What a phone has kept since a day without a connection may have been written on another device meanwhile.
  debtor = await shop.addDebtor()
  const later = await send(sales, { hd_trandate: `${year}-05-09` })
  // The dates differ by five days, but the equal invoice is the later one, so this may be a late
  // copy of it. The next line is dated after it and passes.
  expect(await send(colleague, { hd_trandate: `${year}-05-04` })).toBe(`isOtherInvoice: ${later}`)
  expect(await send(colleague, { hd_trandate: `${year}-05-10` })).toEqual(isNumber)
})
