/*
 * Sends purchase bills and orders of suppliers through the API of a test service, and checks what
 * stock, debts, reports and open orders make of them. All tests share one company, its store and
 * its two suppliers, and what one stores stays for the next. So the first test can expect whole
 * lists and the first numbers, while later ones compare counts before and after or make products
 * of their own. After each test the books of the whole company are checked as well.
 */
import { afterAll, afterEach, beforeAll, expect, it } from 'vitest'
import { addDays, mondayBefore } from '../../../../common/rules/businessDays.ts'
import type { Row } from '../../../core/call.ts'
import type { Db } from '../../../database/database.ts'
import { sql } from '../../../database/sql.ts'
import { numberOf, stored, today } from '../../../testing/bookkeeping.ts'
import { expectBooksInOrder } from '../../../testing/expectBooksInOrder.ts'
import { foundCompany } from '../../../testing/foundCompany.ts'
import { type Caller, openTestService, type TestService } from '../../../testing/openTestService.ts'
import { deliverOlderPurchases } from './deliverOlderPurchases.ts'

const company = 'Kayu Manis'
const sunday = addDays(mondayBefore(today()), -1)
let test: TestService
let admin: Caller
let store: number
let tea: number
let rice: number
let grower: number
let miller: number
/** 6 percent on top of the price, and 6 percent within it. */
let added: number
let included: number

beforeAll(async () => {
  test = await openTestService()
  admin = await foundCompany(test, company)
  store = await make('Store', 'st_no', { st_code: 'GDG', st_name1: 'Gudang' })
  tea = await make('Product', 'prdt_no', { prdt_code: 'T', prdt_name1: 'Tea', prdt_unit: 'KG', prdt_price: 9 })
  rice = await make('Product', 'prdt_no', { prdt_code: 'R', prdt_name1: 'Rice', prdt_unit: 'BAG', prdt_price: 12 })
  const crdt_source = await make('Source', 'srce_no', { srce_code: 'HILL', srce_name1: 'Highlands' })
  // Looked up and not made: the new company has this term already. The due date 30 days after the
  // bill, in the first test, comes from it.
  const crdt_term = await numberOf(admin, 'Term', 'term_no', { term_code: '30D' })
  // Only this supplier has a source, which lets the report by source differ from the one of the
  // whole company.
  grower = await make('Creditor', 'crdt_no', { crdt_code: 'G', crdt_name1: 'Ladang Teh', crdt_term, crdt_source })
  miller = await make('Creditor', 'crdt_no', { crdt_code: 'M', crdt_name1: 'Kilang Padi', crdt_term })
  const tax = { vat_code: 'TP6', vat_name1: 'Tax 6%', vat_module: 'INPUT', vat_type: 'Exclude', vat_rate: 6 }
  added = await make('TaxGroup', 'vat_no', tax)
  included = await numberOf(admin, 'TaxGroup', 'vat_no', { vat_code: 'TX' })
})
// Whatever a test stores or changes by hand has to leave the books in order, or it fails here
// though its own expectations held.
afterEach(() => expectBooksInOrder(test, company))
afterAll(() => test.close())

/**
 * Answers the number that the service gave the new record, which it finds under the name of its
 * key column.
 */
const make = async (entity: string, key: string, values: Row): Promise<number> =>
  (await stored(admin.put(`/api/${entity}/`, values)))[key]

const line = (dt_prdcode: number, dt_qty: number, dt_price: number, dt_vat_no?: number) => ({
  dt_prdcode,
  dt_qty,
  dt_price,
  dt_vat_no,
})

/**
 * A bill of the grower by default. What is in `more` comes last and so replaces any field, which
 * also turns the bill into an order, or into one of another supplier, store or day.
 */
const billOf = (hd_yourno: string, details: Row[], more: Row = {}): Row => ({
  hd_doc: 'AP-BIL',
  hd_type1: 'AP',
  hd_type2: 'PINV',
  hd_customer: grower,
  hd_store: store,
  hd_trandate: sunday,
  hd_yourno,
  details,
  ...more,
})

/**
 * All bills go in one call, which is stored or refused as a whole.
 */
const send = (...bills: Row[]) => admin.put('/api/BulkCreate/BillHeader', bills)
const ask = async (path: string, fields?: Row) =>
  (await stored(fields ? admin.post(`/api/${path}`, fields) : admin.get(`/api/${path}`))).data
/**
 * Counts the bills of this one Sunday only, so a bill of another day doesn't change it.
 */
const countBills = async () => (await ask(`BillDetail/Purchase/ByDate/Transaction/${sunday}`)).count

// The goods given back are a bill with a quantity below 0, and the free tea is a line at price 0
// that still adds to stock.
it('takes goods in and gives some back, in every figure of stock, debts and purchases', async () => {
  const headers = await stored(
    send(
      // 99.96 and 21.15 with 5.9976 on top and 1.1972 within.
      billOf(' L-1 ', [line(tea, 24, 4.165, added), line(rice, 3, 7.05, included), line(tea, 2, 0)]),
      billOf('L-2', [line(tea, -4, 4.165, added)]),
      billOf('L-1', [line(rice, 10, 6.01)], { hd_customer: miller }),
    ),
  )
  const figures = ({ hd_refno, hd_yourno, hd_gross, hd_vat_amt, hd_round, hd_amount }: Row) => [
    hd_refno,
    hd_yourno,
    hd_gross,
    hd_vat_amt,
    hd_round,
    hd_amount,
  ]
  // The amount is 99.96 + 5.9976 + 21.15 = 127.1076, so 127.11, and the tax 7.1948, so 7.19. The
  // gross is what lies between them, 119.92, though 119.9128 would round to 119.91 by itself: the
  // three figures have to add up.
  expect(headers.map(figures)).toEqual([
    ['PI000001', 'L-1', 119.92, 7.19, 0, 127.11],
    ['PI000002', 'L-2', -16.66, -1, 0, -17.66],
    ['PI000003', 'L-1', 60.1, 0, 0, 60.1],
  ])

  const stock = await ask('Product/StockBalance', { st_no: store })
  // Rice is 3 + 10 from two suppliers, tea 24 + 2 free − 4 given back.
  expect(stock.rows.map((row: Row) => [row.prdt_code, row.prdt_bal, row.availability])).toEqual([
    ['R', 13, 13],
    ['T', 22, 22],
  ])
  const { rows: open } = await ask(
    `LedgerDetail/Get/RefnoByMonthCreditor/${grower}${'/undefined'.repeat(5)}/true/undefined`,
  )
  // What was given back is set off against the first bill, 127.11 − 17.66 = 109.45, and leaves no
  // row of its own: the list has to match in length too.
  expect(open).toMatchObject([{ lg_refno1: 'L-1', total: 109.45, duedate: addDays(sunday, 30) }])

  const year = Number(sunday.slice(0, 4))
  const source = await numberOf(admin, 'Source', 'srce_no', { srce_code: 'HILL' })
  // Net sums are 119.92 − 16.66 + 60.10 = 163.36, and with tax 127.11 − 17.66 + 60.10 = 169.55. By
  // source the 60.10 of the miller are missing, as he has none.
  const sums: [string, number, number][] = [
    ['ByCompany', 163.36, 169.55],
    [`ByStore/${store}`, 163.36, 169.55],
    [`BySource/${source}`, 103.26, 109.45],
  ]
  for (const [grouping, nett_sales, gross_sales] of sums)
    expect((await ask(`BillHeader/Sales/Yearly/${grouping}/AP/AP-BIL`)).rows, grouping).toMatchObject([
      { year_number: year, nett_sales, gross_sales },
    ])
  const { rows: listed } = await ask(`BillDetail/Purchase/ByDate/Transaction/${sunday}`)
  // In this report `hd_refno` holds the number the supplier gave the bill, not the PI number that
  // the same field had when it was stored.
  expect(listed.map((row: Row) => [row.hd_refno, row.crdt_name1, row.hd_amount])).toEqual([
    ['L-1', 'Ladang Teh', 127.11],
    ['L-2', 'Ladang Teh', -17.66],
    ['L-1', 'Kilang Padi', 60.1],
  ])
})

it('refuses a whole call for one bad bill, and says where it is', async () => {
  const before = await countBills()
  const good = billOf('', [line(tea, 1, 1)])
  // Each bill has one fault, and is named by the field that the answer must point to.
  const bad: [field: string, bill: Row][] = [
    ['hd_doc', { ...good, hd_doc: 'AR-BIL' }],
    ['hd_type1', { ...good, hd_type1: 'AR' }],
    ['hd_type2', { ...good, hd_type2: 'INV' }],
    ['hd_customer', { ...good, hd_customer: 999 }],
    ['hd_store', { ...good, hd_store: 999 }],
    ['hd_trandate', { ...good, hd_trandate: '2026-02-30' }],
    ['details', { ...good, details: [] }],
    ['details.1.dt_prdcode', billOf('', [line(tea, 1, 1), line(999, 1, 1)])],
    [
      'details.0.dt_vat_no',
      billOf('', [line(tea, 1, 1, await numberOf(admin, 'TaxGroup', 'vat_no', { vat_code: 'SV6' }))]),
    ],
    ['details.0.dt_price', billOf('', [line(tea, 1, -1)])],
    ['details.0.dt_qty', billOf('', [line(tea, 0.00001, 1)])],
  ]
  // The good bill goes first, so the answer must name the second by its index, `bills.1`, and the
  // count at the end shows that the good one wasn't stored either.
  for (const [field, bill] of bad)
    expect(await send(good, bill), field).toMatchObject({ status: 400, body: { fields: [`bills.1.${field}`] } })

  const accounts = await test.signIn('accounts')
  // The bill is a good one, so the refusal can only come from who sends it.
  expect((await accounts.put('/api/BulkCreate/BillHeader', [good])).status).toBe(403)
  expect(await countBills()).toBe(before)
})

it('takes each number of a supplier once, and a repeated request once', async () => {
  const bill = (reference: string) => billOf(reference, [line(tea, 1, 1.01)])
  const before = await countBills()
  // The blank before the last B doesn't make it another number. As the whole call is refused, A
  // and B are still free afterwards.
  expect(await send(bill('A'), bill('B'), bill(' B'))).toMatchObject({
    status: 409,
    body: { fields: ['bills.2.hd_yourno'] },
  })
  // Sent at once, the two calls with A compete for the number: just one may win, so a check that
  // only looks before it stores would not do.
  const answers = await Promise.all([send(bill('A')), send(bill('A')), send(bill('')), send(bill(''))])
  expect(answers.filter(({ status }) => status === 409)).toHaveLength(1)
  expect((await send(bill('A'))).status).toBe(409)
  // Many suppliers begin with number one each January.
  const lastYear = { hd_trandate: `${Number(sunday.slice(0, 4)) - 1}-01-04` }
  // The same number is taken once more in another year, but only once there too.
  const old = billOf('A', [line(tea, 1, 1.01)], lastYear)
  await stored(send(old))
  expect((await send(old)).status).toBe(409)

  // Without the key the second call would be refused, as C is taken by then. With it both get the
  // same answer and one bill is stored.
  const again = () => admin.put('/api/BulkCreate/BillHeader', [bill('C')], { 'idempotency-key': 'one purchase' })
  expect(await stored(again())).toEqual(await stored(again()))
  // One A, the two bills sent beside it, and one C. The bill of last year has another day and
  // isn't counted.
  expect(await countBills()).toBe(before + 4)
})

it('counts as on order what suppliers have still to bring, until their bills bring it', async () => {
  // A product of its own, so that the figures start at 0 whatever the tests before have stored.
  const coffee = await make('Product', 'prdt_no', { prdt_code: 'C', prdt_name1: 'Coffee', prdt_unit: 'KG' })
  const order = (dt_qty: number, more: Row = {}) =>
    stored(
      admin.put('/api/BulkCreate/OrderHeader', [
        billOf('Q-7', [line(coffee, dt_qty, 0)], { hd_doc: 'AP-ORD', hd_type2: 'PO', ...more }),
      ]),
    )
  const bring = (dt_qty: number, more: Row = {}) => stored(send(billOf('', [line(coffee, dt_qty, 5.05)], more)))
  // Answers what is in stock, what is still to come, and both together.
  const figures = async () => {
    const [stock] = (await ask('Product/StockBalance', { prdt_no: coffee })).rows
    const listed = (await ask('Product/ProductGroupList/null/null/null/null/null')).find(
      ({ prdt_no }: Row) => prdt_no === coffee,
    )
    return [listed.store_balance, listed.po_qty, stock.availability]
  }
  const [first] = await order(100)
  // The first number of its kind, so no earlier test may store an order. It is ordered at price 0
  // and later billed at 5.05: the bill brings it all the same.
  expect(first).toMatchObject({ hd_refno: 'PO000001', hd_amount: 0 })
  await order(30, { hd_trandate: addDays(sunday, 1) })
  await order(8, { hd_customer: miller })
  expect(await figures()).toEqual([0, 138, 138])
  await bring(60.5)
  expect(await figures()).toEqual([60.5, 77.5, 138])
  // What never comes is taken back from the oldest order.
  await order(-9.5)
  // The first order keeps 100 − 60.5 − 9.5 = 30, and with 30 and 8 of the others 68 are to come.
  expect(await figures()).toEqual([60.5, 68, 128.5])
  // What was ordered by phone is written down a day after the date of its bill, and brought all the same.
  await bring(45)
  // The bill of 45 takes the 30 left of the first order and 15 of the second, though that one is
  // dated a day later than the bill. There 15 stay open, and the miller's 8.
  expect(await figures()).toEqual([105.5, 23, 128.5])
  await order(-50)
  // Only the 15 that the grower still owes can be taken back. The rest of the 50 has no effect,
  // and the 8 ordered from the miller stay.
  expect(await figures()).toEqual([105.5, 8, 113.5])
  const wrong = billOf('', [line(coffee, 1, 1)])
  expect(await admin.put('/api/BulkCreate/OrderHeader', [wrong])).toMatchObject({
    status: 400,
    body: { fields: ['orders.0.hd_doc'] },
  })
})

it('brings first what was ordered for its own store, though another store’s order is older or more like it', async () => {
  const [mixer, oven] = await Promise.all(
    ['M', 'O'].map((code) => make('Product', 'prdt_no', { prdt_code: code, prdt_name1: code, prdt_unit: 'PCS' })),
  )
  const branch = await make('Store', 'st_no', { st_code: 'PEN', st_name1: 'Penang' })
  const order = (hd_store: number, ...quantities: [mixers: number, ovens: number]) =>
    stored(
      admin.put('/api/BulkCreate/OrderHeader', [
        billOf('', linesOf(quantities), { hd_doc: 'AP-ORD', hd_type2: 'PO', hd_store }),
      ]),
    )
  const linesOf = ([mixers, ovens]: [number, number]) => [line(mixer!, mixers, 5), line(oven!, ovens, 5)]
  // Availability counts stock and what is on order, so the difference is what each store still
  // waits for.
  const coming = async (product: number) =>
    (await ask('Product/StockBalance', { prdt_no: product })).rows.map(
      ({ st_code, availability, prdt_bal }: Row) => `${st_code as string} ${Number(availability) - Number(prdt_bal)}`,
    )
  await order(store, 8, 6)
  await order(branch, 4, 6)
  // Four mixers are just what the branch ordered, but the bill is for the main store, whose order
  // goes from 8 to 4 and from 6 ovens to 5.
  await stored(send(billOf('', linesOf([4, 1]))))
  await stored(send(billOf('', linesOf([0, 3]), { hd_store: branch })))
  expect([await coming(mixer!), await coming(oven!)]).toEqual([
    ['GDG 4', 'PEN 4'],
    ['GDG 5', 'PEN 3'],
  ])
  // What one store gets too much was the other's.
  await stored(send(billOf('', linesOf([6, 0]))))
  // Four of the six fill the main store's own order, and the two beyond it come off the branch's
  // 4.
  expect(await coming(mixer!)).toEqual(['GDG 0', 'PEN 2'])
})

it('delivers anew what an older version left open', async () => {
  const cocoa = await make('Product', 'prdt_no', { prdt_code: 'K', prdt_name1: 'Cocoa', prdt_unit: 'KG' })
  const order = (dt_qty: number, hd_trandate = sunday) =>
    stored(
      admin.put('/api/BulkCreate/OrderHeader', [
        billOf('', [line(cocoa, dt_qty, 4.05)], { hd_doc: 'AP-ORD', hd_type2: 'PO', hd_trandate }),
      ]),
    )
  const inCompany = <T>(work: (db: Db) => Promise<T>) =>
    test.service.database.transaction(test.service.companies.list(company)[0]!.schema, work)
  // In the order in which the orders were stored, which the expected list relies on.
  const backorders = () =>
    inCompany((db) => db.rows(sql`select dt_backorder from ord_detail where dt_prdcode = ${cocoa} order by dt_transno`))
  await order(20.5, addDays(sunday, 1))
  await stored(send(billOf('', [line(cocoa, 20.5, 4.05)])))
  await order(30)
  await order(-4)
  await stored(send(billOf('', [line(cocoa, 11, 4.05)], { hd_trandate: addDays(sunday, 2) })))
  // The first order is brought in full, the second has 30 − 4 − 11 = 15 left, and the third only
  // takes back, so nothing of it is ever open.
  const left = [0, 15, 0].map((dt_backorder) => ({ dt_backorder }))
  expect(await backorders()).toEqual(left)
  // Its bill bears an earlier day than the first order, which was never delivered.
  await inCompany(async (db) => {
    // No other order or bill of this product has 20.5, so the quantity picks out this one pair.
    // Its delivery is forgotten, and its order opened again in line and header.
    await db.run(sql`delete from order_deliveries where dlv_product_no = ${cocoa} and dlv_qty = 20.5`)
    await db.run(sql`update ord_detail set dt_backorder = dt_qty where dt_prdcode = ${cocoa} and dt_qty = 20.5`)
    await db.run(sql`update ord_header set hd_order_done = 0, hd_undelivered = hd_amount
      where hd_transno = (select dt_transno from ord_detail where dt_prdcode = ${cocoa} and dt_qty = 20.5)
        and hd_doc = 'AP-ORD'`)
  })
  // The second run finds everything delivered and must not deliver it again.
  for (const _ of ['once', 'twice']) {
    await inCompany(deliverOlderPurchases)
    expect(await backorders()).toEqual(left)
  }
})

it('lets a tour group have bought what the shop has sold it', async () => {
  const tour_agent_no = await make('Agentmst', 'agnt_no', { agnt_code: 'A', agnt_name1: 'Selat Holidays' })
  const tour_guide_no = await make('Tourguidemst', 'tg_no', { tg_code: 'G', tg_name1: 'Grace' })
  const group = { tour_sticker: 'S1', tour_date: sunday, tour_pax: 12, tour_agent_no, tour_guide_no }
  const tour_id = await make('TourRegistration', 'tour_id', group)
  const dbtr_term = await numberOf(admin, 'Term', 'term_no', { term_code: 'COD' })
  const hd_customer = await make('Debtor', 'dbtr_no', { dbtr_code: 'D', dbtr_name1: 'Walk-in', dbtr_term })
  const billHeader = { hd_type2: 'INV', hd_customer, hd_trandate: sunday }
  const billDetail = [{ ...line(tea, 3, 9.05), promotion_price: 27.15 }]
  // The price of the promotion is that of the whole line, 3 × 9.05 = 27.15, and the sums of both
  // reports below.
  const [bill] = await stored(admin.put('/api/BillHeader/TaxInvoice/Create', { billHeader, billDetail }))
  const { hd_transno, hd_type1, hd_type2 } = bill
  // Only this record ties the sale to the group. Its keys are taken from the stored bill, as the
  // request didn't give them all.
  await make('TourSalesMapping', 'tour_mp_id', { tour_id, hd_transno, hd_type1, hd_type2 })
  expect(await ask(`BillHeader/TourAgencySales/${sunday}/${sunday}/${tour_agent_no}/0`)).toMatchObject([
    { agency: 'Selat Holidays', tourguide: 'Grace', totalsales: 27.15 },
  ])
  expect(await ask(`BillHeader/TourGuideSales/Detail/DT/${sunday}/0/${tour_guide_no}`)).toMatchObject([
    { sticker: 'S1', billnum: 1, pax: 12, sales: 27.15 },
  ])
})
