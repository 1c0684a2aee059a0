/*
 * Checks the sales, tour, purchase, stock and catalogue reports against figures worked out by
 * hand. The setup fills one shop with a handful of bills, orders and tour groups at chosen
 * moments, and every test then asks the running service through its routes. The tests share that
 * shop and its clock, which stays at 9:00 on 1 January 2027 after the last invoice, so reports of
 * "today" mean that day. Whoever adds or changes a bill in the setup has to work out the sums,
 * stock and counts again in several tests.
 */
import { afterAll, beforeAll, expect, test, vi } from 'vitest'
import type { Row } from '../../core/call.ts'
import { sql } from '../../database/sql.ts'
import { letStaffHold } from '../../testing/letStaffHold.ts'
import { lineOf, openShop, type Shop } from '../../testing/openShop.ts'
import { type Caller, openTestService, type TestService } from '../../testing/openTestService.ts'

let service: TestService
let shop: Shop
let admin: Caller
let debtor: number
let brand: number
/** Tea has 6 percent of tax on top, rice none; there are 50 of each in the first store, KLG. */
let tea: number
let rice: number
let agency: number
let guide: number
/**
 * The saved headers by name, filled in the setup; the tour groups and the tests take their
 * transaction numbers, types and references from here.
 */
const bills: Record<string, Row> = {}

/**
 * Every step of the setup has to succeed, so a status other than 200 fails at once and shows the
 * answer's body. Some routes answer with a list, of which the first record is the saved one.
 */
async function save(path: string, record: unknown): Promise<Row> {
  const { status, body } = await admin.put(`/api/${path}`, record)
  expect(status, JSON.stringify(body)).toBe(200)
  return Array.isArray(body) ? body[0] : body
}

/** Saves an invoice at a moment of Kuala Lumpur. */
async function invoice(moment: string, store: number, billDetail: Row[], hd_customer = debtor) {
  // The clock is set along with the date of the bill, since reports by hour need the moment and
  // not just the day. The offset is written out, so the time zone of the machine does not matter.
  vi.setSystemTime(new Date(`${moment}:00+08:00`))
  // The invoice itself names no store: it gets the one its bill control holds, which therefore has
  // to be set before saving. Invoices must be saved one after the other for the same reason.
  await shop.rows(sql`update bill_control set bilctrl_store = ${store} where bilctrl_name = 'INV'`)
  const billHeader = { hd_type2: 'INV', hd_customer, hd_salesman: 1, hd_trandate: moment.slice(0, 10) }
  return save('BillHeader/TaxInvoice/Create', { billHeader, billDetail })
}

// It is Friday, 1 January 2027, in the last week of 2026.
beforeAll(async () => {
  service = await openTestService()
  shop = openShop(service)
  // Only Date is faked. Real timers keep running, so that whatever waits on them in the service or
  // the database driver does not hang.
  vi.useFakeTimers({ toFake: ['Date'] })
  admin = await service.signIn('admin')
  // The reports add up whatever bills there are, so any that the shop starts with would be added
  // to the expected figures.
  await shop.rows(sql`with lines as (delete from bill_detail), claims as (delete from middle_claim_memo)
    delete from bill_header`)
  await shop.set({ allow_connect_kv_api: 1, INV_CUS_BIL_ORD_BILL_TAX: 0 })
  debtor = await shop.addDebtor()
  brand = await shop.insert('brandmst', 'brnd_no', { brnd_code: 'OWN', brnd_name1: 'Own' })
  tea = await shop.addProduct({ prdt_code: 'T', prdt_brand: brand, prdt_vat_group: await shop.addTax('Exclude', 6) })
  rice = await shop.addProduct({ prdt_code: 'R', prdt_name1: 'Rice', prdt_brand: brand, prdt_category: 1 })

  // Sunday 23:30 and the next bill's Monday 0:10 are both still Sunday in UTC. A report that cut
  // its weeks by UTC would put them together, while here 10.60 belongs to week 52 and the other to
  // week 53.
  bills.sunday = await invoice('2026-12-27T23:30', 1, [lineOf(tea, 1, 10)])
  // Its 200.02 are rounded to 200.
  const monday = await invoice('2026-12-28T00:10', 1, [lineOf(rice, 9, 100)])
  // The change replaces nine bags at 100 by two at 100.01. Reports must count 200.02 nett and 200
  // gross, and stock must fall by 2, from 50 to 48, with nothing left of the nine.
  bills.changed = await save('BillHeader/TaxInvoice/Update', {
    billHeader: monday,
    billDetail: [lineOf(rice, 2, 100.01)],
  })
  // Five at 10 make 50 nett and, with 6 percent, 53 gross. The free one adds to the quantity but
  // not to the amount, so the reports show 6 sold for 50. Half past midnight is still 2026 in UTC,
  // yet the bill belongs to 2027.
  bills.early = await invoice('2027-01-01T00:30', 1, [lineOf(tea, 5, 10), lineOf(tea, 1, 10, { foc: 1 })])
  // 8:05 here is 0:05 in UTC, so the expected hour '08' shows that hours are local as well. The
  // 200 of this bill and the 100 taken back leave 100 for Penang.
  bills.penang = await invoice('2027-01-01T08:05', 2, [lineOf(rice, 2, 100)])
  // The till takes one bag of rice back.
  bills.returned = await invoice('2027-01-01T08:20', 2, [lineOf(rice, 1, 100)])
  // This has to come after Penang's invoice, whose reference it copies, and before the groups,
  // which map the bill by its new type.
  await turnIntoReturn(bills.returned)
  // The debtor's limit of 1 is far below this bill, so it is left waiting: no sales figure holds
  // it and the stock of store 3 stays at 0, but its 7 lower what is available there to -7.
  bills.waiting = await invoice('2027-01-01T09:00', 3, [lineOf(tea, 7, 10)], await shop.addDebtor({ dbtr_limit: 1 }))
  const ordHeader = { hd_type2: 'SO', hd_customer: debtor, hd_trandate: '2027-01-01' }
  await save('OrderHeader/SalesOrder/Create', { ordHeader, ordDetail: [lineOf(tea, 4, 10)] })
  // Of the 30 ordered 20 are still to come, and only those 20 may add to what is available.
  await shop.rows(sql`with head as (
      insert into ord_header (hd_doc, hd_transno, hd_type1, hd_type2, hd_trandate, hd_store, hd_active)
      values ('AP-ORD', 9001, 'AP', 'PO', '2027-01-01', 1, 1))
    insert into ord_detail (dt_transno, dt_transeqno, dt_type1, dt_type2, dt_prdcode, dt_store, dt_qty, dt_backorder)
    values (9001, 1, 'AP', 'PO', ${tea}, 1, 30, 20)`)
  // January comes to 90 + 20 = 110 and December to 70.01. P3, with hd_active 9, must not show in
  // either, so its 5 would give it away. P4 is dated after the clock's day and counts for its
  // month all the same.
  await shop.rows(sql`insert into bill_header (hd_doc, hd_transno, hd_type1, hd_type2, hd_refno, hd_trandate,
    hd_customer, hd_active, hd_amount)
    values ('AP-BIL', 1, 'AP', 'PINV', 'P1', '2026-12-31', 1, 1, 70.01),
      ('AP-BIL', 2, 'AP', 'PINV', 'P2', '2027-01-01', 2, 1, 90),
      ('AP-BIL', 3, 'AP', 'PINV', 'P3', '2027-01-01', 2, 9, 5),
      ('AP-BIL', 4, 'AP', 'PINV', 'P4', '2027-01-31', 1, 1, 20)`)
  // The name changes after the sales, so "Green Tea" in the expected rows shows that reports give
  // the name a product has now.
  await shop.rows(sql`update productmst set prdt_name1 = 'Green Tea' where prdt_no = ${tea}`)

  agency = (await save('Agentmst/', { agnt_code: 'A', agnt_name1: 'Selat' })).agnt_no as number
  guide = (await save('Tourguidemst/', { tg_code: 'G', tg_name1: 'Farid' })).tg_no as number
  // The slash in the sticker is on purpose: in a path it must be sent as %2F and still be read as
  // one part.
  await addGroup('S/1', [bills.early, bills.penang])
  await addGroup('S2', [bills.changed])
  // Wore the same sticker some days before.
  await addGroup('S/1', [bills.returned], { tour_date: '2026-12-18', tour_pax: 7 })
})
afterAll(async () => {
  vi.useRealTimers()
  await service.close()
})

/**
 * No screen writes a line that takes goods back, so a sale is turned round where it is stored. The till counts by
 * itself, and has come to the reference of Penang's invoice.
 */
async function turnIntoReturn(bill: Row) {
  const { hd_transno } = bill
  // Header, lines and stock movement turn in one statement, so they agree: the sale of one bag for
  // 100 becomes -100 and puts one back, which leaves Penang at -2 + 1 = -1.
  await shop.rows(sql`
    with head as (update bill_header set hd_type2 = 'POS', hd_amount = -hd_amount, hd_refno = ${bills.penang!.hd_refno}
      where hd_transno = ${hd_transno}),
    lines as (update bill_detail set dt_type2 = 'POS', dt_qty = -dt_qty, dt_amount = -dt_amount
      where dt_transno = ${hd_transno})
    update merc_movement set move_qty = -move_qty where move_transno = ${hd_transno} and move_product_no = ${rice}`)
  // The record in memory has to follow the stored one, since addGroup sends hd_type2 to find the
  // bill.
  bill.hd_type2 = 'POS'
}

/**
 * Values in more replace the usual ones, which is how two groups can share a sticker and differ in
 * date and number of people.
 */
async function addGroup(tour_sticker: string, own: readonly Row[], more: Row = {}) {
  const group = { tour_sticker, tour_date: '2026-12-20', tour_pax: 20, tour_agent_no: agency, tour_guide_no: guide }
  const { tour_id } = await save('TourRegistration/', { ...group, ...more })
  for (const { hd_transno, hd_type1, hd_type2 } of own)
    await save('TourSalesMapping/', { tour_id, hd_transno, hd_type1, hd_type2 })
}

/**
 * With fields the request is a POST, without them a GET.
 */
const send = (caller: Caller, path: string, fields?: Row) =>
  fields ? caller.post(`/api/${path}`, fields) : caller.get(`/api/${path}`)

async function ask(path: string, fields?: Row) {
  const { status, body } = await send(admin, path, fields)
  expect(status, JSON.stringify(body)).toBe(200)
  return body.data
}

/**
 * Takes a plain list or a page with rows, and keeps just the named fields as lists of values, so
 * that a comparison covers their order and ignores other columns.
 */
const pick = (data: Row[] | { rows: Row[] }, fields: string) =>
  ('rows' in data ? data.rows : data).map((row) => fields.split(' ').map((field) => row[field]))

test.each<[path: string, fields: string, rows: unknown[][]]>([
  [
    'Sales/Yearly/ByCompany/AR/AR-BIL',
    'year_number nett_sales gross_sales',
    [
      [2027, 150, 153],
      [2026, 210.02, 210.6],
    ],
  ],
  [
    'Sales/Weekly/ByCompany/AR/AR-BIL',
    'week_number gross_sales',
    [
      [53, 353],
      [52, 10.6],
    ],
  ],
  ['Sales/Today/ByStore/2/AR/AR-BIL/0', 'hour gross_sales', [['08', 100]]],
  ['Sales/Today/ByStore/2/AR/AR-BIL/1', 'hour gross_sales', [['08', -100]]],
  [
    'Sales/Monthly/ByCompany/DetailDrill/2027/1',
    'nett_sales hd_amount',
    [
      [-100, -100],
      [200, 200],
      [50, 53],
    ],
  ],
  ['Sales/Monthly/ByStoreDetail/Drill/2027/1/2/1', 'hd_amount', [[-100]]],
  [
    'Sales/Monthly/ByCompany/AP/AP-BIL',
    'month_number gross_sales',
    [
      [12, 70.01],
      [1, 110],
    ],
  ],
  // The bills have no source, and 0 is none to ask for.
  ['Sales/Yearly/BySource/0/AR/AR-BIL/0', 'gross_sales', []],
  ['Sales/Yearly/BySalesMan/ByProduct/1/0', 'gross_sales', []],
  ['Sales/Monthly/ByStoreDetail/Drill/2027/1/0/0', 'hd_amount', []],
  [
    'TopSelling/Today/ByStore/ViewBy/9999/0',
    'dt_desc qty_sales nett_sales',
    [
      ['Green Tea', 6, 50],
      ['Rice', 1, 100],
    ],
  ],
  [
    'TopSelling/Weekly/ByStore/ViewBy/9999/1',
    'dt_desc qty_sales nett_sales',
    [
      ['Rice', 3, 300.02],
      ['Green Tea', 6, 50],
    ],
  ],
  ['TopSelling/Weekly/ByStore/ViewBy/1/0?orderColumn=dt_desc&orderDirection=DESC', 'qty_sales', [[2], [6]]],
  ['TopSelling/Monthly/ByStore/ViewBy/2/0?orderColumn=secret', 'dt_desc qty_sales', [['Rice', 1]]],
  [
    'TopSelling/Yearly/ByStore/ViewBy/9999/1',
    'qty_sales nett_sales',
    [
      [1, 100],
      [6, 50],
    ],
  ],
  ['TopSelling/Yearly/ByStore/ViewBy/1/1', 'qty_sales nett_sales', [[6, 50]]],
  [
    'TourAgencySales/2026-12-28/2027-01-01/0/0',
    'transdate agency tourguide totalsales',
    [
      ['2026-12-28', 'Selat', 'Farid', 200],
      ['2027-01-01', 'Selat', 'Farid', 153],
    ],
  ],
  ['TourAgencySales/2026-12-28/2027-01-01/0/999', 'totalsales', []],
  [
    'TourGuideSales/2026-12-29/2027-01-01/0/0',
    'outlet totalsales',
    [
      ['Klang Warehouse', 53],
      ['Penang Depot', 100],
    ],
  ],
  [
    'TourAgencySales/Detail/DT/2027-01-01/0/0',
    'sticker store_no billnum pax sales',
    [
      ['S/1', 1, 1, 20, 53],
      ['S/1', 2, 1, 20, 200],
      ['S/1', 2, 1, 7, -100],
    ],
  ],
  [
    'TourAgencySales/Transaction/HD/2027-01-01/0/0/S%2F1',
    'store_no sales',
    [
      [1, 53],
      [2, 100],
    ],
  ],
  ['TourGuideSales/Transaction/DT/2027-01-01/2/S%2F1', 'sales', [[200], [-100]]],
])('%s is what was worked out by hand', async (path, fields, rows) => {
  expect(pick(await ask(`BillHeader/${path}`), fields)).toEqual(rows)
})

test('a tour without agency and guide is followed to its own bills, which are bills that count', async () => {
  const { tour_id } = await save('TourRegistration/', { tour_sticker: 'S3', tour_date: '2026-12-20' })
  const map = ({ hd_transno, hd_type1, hd_type2 }: Row) =>
    admin.put('/api/TourSalesMapping/', { tour_id, hd_transno, hd_type1, hd_type2 })
  // The same bill twice, one that still waits and one that does not exist: the first is taken, its
  // repetition is a conflict, and the last two are refused.
  const asked = [bills.sunday!, bills.sunday!, bills.waiting!, { ...bills.sunday, hd_transno: 999_999 }]
  const statuses: number[] = []
  // One at a time, as the second request is a conflict only once the first is stored.
  for (const bill of asked) statuses.push((await map(bill)).status)
  expect(statuses).toEqual([200, 409, 400, 400])
  const days = 'BillHeader/TourAgencySales/2026-12-27/2027-01-01'
  const [own, ...others] = await ask(`${days}/0/0`)
  expect([own, others.length]).toMatchObject([{ agency: null, tourguide: null, totalsales: 10.6 }, 2])
  // 0 in these places asks for every agency and guide, so the row must carry other values for
  // having none; put back into the path, they lead to this row alone.
  expect(await ask(`${days}/${own.agnt_no}/${own.tourguide_no}`)).toEqual([own])
})

test('the slide of a changed invoice shows what its figure counts', async () => {
  // The changed invoice is the only bill of that day. Its figure is the nett 200.02 of its lines,
  // not the rounded 200 of its header, and the detail opened from the row must add up to the same.
  const [found] = await ask('BillHeader/Sales/Weekly/ByCompany/DetailDrill/2026-12-28')
  expect(found).toMatchObject({ document: bills.changed!.hd_refno, dbtr_name1: 'Gaharu Lane', nett_sales: 200.02 })
  const { aggr } = await ask(
    `InventoryDetail/${found.inv_link_transno}/${found.inv_link_type1}/${found.inv_link_type2}`,
  )
  expect(aggr).toEqual({ total_qty: 2, nett_sales: 200.02 })
})

test('purchases are listed under their suppliers, never under the debtor of the same number', async () => {
  const [first, second] = (await shop.rows(sql`select crdt_name1 from creditormst order by crdt_no`)).map(
    (row) => row.crdt_name1,
  )
  const january = 'BillDetail/Purchase/Monthly/Transaction/AP/1/2027'
  expect(pick(await ask(january), 'hd_refno crdt_name1')).toEqual([
    ['P2', second],
    ['P4', first],
  ])
  // The limit cuts the rows but not the count. Without a direction the smaller amount comes first:
  // 20 before 90.
  expect(await ask(`${january}?orderColumn=hd_amount&limit=1`)).toMatchObject({ count: 2, rows: [{ hd_refno: 'P4' }] })
  expect(pick(await ask('BillDetail/Purchase/ByDate/Transaction/2026-12-31'), 'hd_amount')).toEqual([[70.01]])
  // P1 belongs to supplier 1. Asked for through the sales route, it must show no name at all
  // instead of that of debtor 1.
  const asSales = await ask('BillHeader/Sales/Weekly/ByCompany/DetailDrill/2026-12-31?bilctrl_doc=AP-BIL')
  expect(pick(asSales, 'dbtr_name1')).toEqual([[null]])
})

test('stock is what the documents have left, and available what the open ones will leave', async () => {
  const search = (fields: Row) => ask('Product/StockBalance', { prdt_brand: brand, ...fields })
  const all = await search({})
  // Tea in KLG: 50 - 1 - 6 = 43 on hand, and 43 - 4 ordered by the customer + 20 still to come =
  // 59 available.
  expect(pick(all, 'st_code prdt_code prdt_bal so_qty availability')).toEqual([
    ['JHR', 'T', 0, 0, -7],
    ['KLG', 'R', 48, 0, 48],
    ['KLG', 'T', 43, 4, 59],
    ['PNG', 'R', -1, 0, -1],
  ])
  expect(pick(all.charts, 'prdt_code prdt_bal')).toEqual([
    ['R', 47],
    ['T', 43],
  ])
  const page = await search({ limit: 1, offset: 1, orderColumn: 'availability', orderDirection: 'DESC' })
  // By availability the rows run 59, 48, -1, -7, so the second is the rice in KLG. Paging changes
  // only the rows: count, sums and charts still cover all four.
  expect(page).toEqual({ ...all, rows: [all.rows[1]], count: 4, aggr: { prdt_bal: 90, availability: 99, so_qty: 4 } })
  const store = await ask('Product/StockBalance', { st_no: 1 })
  expect(store.count).toBeGreaterThan(10)
  // Without a limit the balance gives every row, unlike the catalogue, which stops at ten.
  expect(store.rows).toHaveLength(store.count)
  expect(pick((await search({ st_no: 1, prdt_category: 1 })).charts, 'prdt_code prdt_bal')).toEqual([['R', 48]])
  expect(pick(await ask(`StockBalanceDetail/${tea}`), 'st_code balance availability')).toEqual([
    ['JHR', 0, -7],
    ['KLG', 43, 59],
  ])
  expect(await ask(`Product/ProductCatalog/${rice}`)).toMatchObject([{ prdt_bal: 47, brnd_name1: 'Own' }])
})

test('the catalogue goes on in the same order where the products take over', async () => {
  const first = await ask('ProductCatalog/getProduct', { prdt_group: 1 })
  const all = await ask('Product/', { prdt_group: 1 })
  // The catalogue's first page must match the start of the full product list, in order as well as
  // in count, so that going on from one to the other neither repeats nor skips a product.
  expect([first.count, pick(first, 'prdt_code')]).toEqual([all.count, pick(all, 'prdt_code').slice(0, 10)])
  expect(pick(await ask('ProductCatalog/getProduct', { prdt_brand: brand, prdt_category: 1 }), 'prdt_code')).toEqual([
    ['R'],
  ])
})

// Week 53 is refused for 2025, which has 52 weeks, though 2026 has a week 53. Other refusals are
// for days that do not exist, ranges that run backwards, negative limits and searches without a
// choice. The 403 rows show that sales may see stock but not purchases, and that staff without a
// report's route see none of its data.
test.each<[status: number, login: string, path: string, fields?: Row]>([
  [400, 'admin', 'BillHeader/Sales/Weekly/ByCompany/Detail/53/2025/AR/AR-BIL'],
  [400, 'admin', 'BillHeader/Sales/Weekly/ByCompany/Detail/0/2026/AR/AR-BIL'],
  [400, 'admin', 'BillHeader/Sales/Monthly/ByCompany/DetailDrill/2026/0'],
  [400, 'admin', 'BillHeader/Sales/Yearly/ByCompany/AR/AR-BIL?limit=-1'],
  [400, 'admin', 'SalesManReport/Search/Code/?limit=-1'],
  [400, 'admin', 'BillDetail/Purchase/ByDate/Transaction/2026-02-30'],
  [400, 'admin', 'BillDetail/Purchase/ByDate/Transaction/9999-12-31'],
  [400, 'admin', 'BillDetail/Purchase/Monthly/Transaction/AP/13/2026'],
  [400, 'admin', 'BillHeader/TopSelling/Today/ByStore/ViewBy/9999/2'],
  [400, 'admin', 'BillHeader/TourGuideSales/2027-01-02/2027-01-01/0/0'],
  [400, 'admin', 'StockBalanceDetail/tea'],
  [400, 'admin', 'Product/StockBalance', { limit: 10 }],
  [400, 'admin', 'Product/StockBalance', { st_no: 1, offset: -1 }],
  [400, 'admin', 'ProductCatalog/getProduct', { prdt_brand: '' }],
  [200, 'sales', 'Product/StockBalance', { st_no: 1 }],
  [403, 'sales', 'BillDetail/Purchase/ByDate/Transaction/2026-12-31'],
  [403, 'sales', 'BillHeader/Sales/Yearly/ByCompany/AP/AP-BIL'],
  [403, 'sales', 'InventoryDetail/1/AP/PINV'],
  [403, 'sales', 'BillHeader/TourGuideSales/2027-01-01/2027-01-01/0/0'],
  [403, 'staff', 'BillHeader/TopSelling/Today/ByStore/ViewBy/9999/0'],
  [403, 'staff', 'ProductCatalog/getProduct', { prdt_group: 1 }],
  [403, 'staff', 'StockBalanceDetail/1'],
])('%i to %s for %s', async (status, login, path, fields) => {
  expect((await send(await service.signIn(login), path, fields)).status).toBe(status)
})

test.each([
  ['Debtor/Search/Code/', 'dbtr_no'],
  ['MappingValue/Store', 'st_no'],
])('%s offers the chosen one though its list is longer than what is shown', async (path, key) => {
  const last = (await ask(path)).at(-1)
  // Makes sure that the last entry is really cut off by the limit; otherwise finding it with pk
  // would prove nothing.
  expect(await ask(`${path}?limit=1`)).not.toEqual([last])
  expect(await ask(`${path}?limit=1&pk=${last[key]}`)).toContainEqual(last)
})

test('one route is enough for all that its report asks, and opens no other report', async () => {
  const tours = 'Transaction/HD/2027-01-01'
  // Own paths may open with this one report only; shared ones may open with others too, and are
  // therefore tried just under the report that lists them. A path may be own to one report only,
  // or it would be asked and counted twice.
  const reports: Record<string, [own: string[], shared: string[]]> = {
    'Product/Catalog': [
      ['Product/ProductCatalog/1'],
      ['Product/1', 'SelectOptions/InventoryGroup', 'Model/Search/Code/'],
    ],
    'Product/StockBalance': [
      ['StockBalanceDetail/1'],
      // The record itself would tell prices.
      ['SelectOptions/InventoryGroup', 'Product/Search/Code/'],
    ],
    'Product/TopSelling/Weekly': [
      ['BillHeader/TopSelling/Weekly/ByStore/ViewBy/1/0'],
      ['BillHeader/Weekly/Get/Date/Period'],
    ],
    'Product/TopSelling/Yearly': [['BillHeader/TopSelling/Yearly/ByStore/ViewBy/1/0'], ['Store/Search/Code/']],
    'Purchase/Source/Yearly': [
      ['BillHeader/Sales/Yearly/BySource/1/AP/AP-BIL', 'BillDetail/Purchase/ByDate/Transaction/2027-01-01'],
      ['Source/1', 'SelectOptions/Source'],
    ],
    'Sales/Source/Yearly': [['BillHeader/Sales/Yearly/BySource/1/AR/AR-BIL/1'], []],
    'Sales/Salesman/Today': [
      ['BillHeader/Sales/Today/Salesman/ByProduct/Detail/1/1/01', 'Debtor/Search/Code/'],
      ['SalesMan/1', 'Product/Search/Code/'],
    ],
    'TourSalesReports/TourAgencySales': [
      [`BillHeader/TourAgencySales/${tours}/0/0/S2`, 'Agentmst/TourAgentList'],
      ['Tourguidemst/TourGuideList'],
    ],
    'TourSalesReports/TourGuideSales': [
      [`BillHeader/TourGuideSales/${tours}/0/S2`, 'MappingValue/Store'],
      ['Tourguidemst/TourGuideList'],
    ],
  }
  const guarded = Object.values(reports).flatMap(([own]) => own)
  // Staff signs in once, so each change of routes below has to reach a session that is already
  // open.
  const staff = await service.signIn('staff')
  for (const [route, [own, shared]] of Object.entries(reports)) {
    // Takes away the report routes of the round before, so that exactly one is held; routes
    // outside /Reports/ stay as they are.
    await shop.rows(sql`delete from roleroutemap using rolemst, routemst where role_name1 = 'Staff'
      and roleroutemap.role_no = rolemst.role_no and roleroutemap.route_no = routemst.route_no
      and route_path like '/Reports/%'`)
    await letStaffHold(service, `/Reports/${route}`)
    const answered = []
    for (const path of [...guarded, ...shared]) if ((await send(staff, path)).status === 200) answered.push(path)
    // Equality checks both sides: a missing path means the report lacks something it needs, an
    // extra one that the route opens another report. Requests go out in the listed order, so the
    // lists compare directly.
    expect(answered, route).toEqual([...own, ...shared])
  }
})
