/*
 * Checks the period reports over the service's own HTTP calls, against orders whose sums can be
 * worked out by hand. The setup saves seven orders under a faked clock and leaves that clock at
 * the last of them, which is what the reports then take for now. Database, clock and product
 * numbers are shared, and orders added by a test stay for those after it. The tests therefore
 * depend on their order: the table of expected figures comes first, and additions fall into
 * periods that later tests don't count on.
 */
import { afterAll, beforeAll, expect, test, vi } from 'vitest'
import {
  orderCalls,
  type PeriodRow,
  type ReportedDocument,
} from '../../../common/actions/periodreports/periodReports.ts'
import type { Row } from '../../core/call.ts'
import { type Sql, sql } from '../../database/sql.ts'
import { type Caller, openTestService, type TestService } from '../../testing/openTestService.ts'

let service: TestService
let admin: Caller
/**
 * Numbers of the three products, known only once the setup has inserted them.
 */
let taxed: number
let plain: number
let inclusive: number

/**
 * Reads or changes the demo company's tables directly, past the service's calls, each time in a
 * transaction of its own.
 */
const rows = <T = Row>(query: Sql) =>
  service.service.database.transaction(service.service.companies.list('DEMO')[0]!.schema, (db) => db.rows<T>(query))

/**
 * Saves an order at a moment of Kuala Lumpur, eight hours ahead of UTC: what costs 10 and 100 with 6 percent of tax on
 * top, and 9.99 with 6 percent in it.
 */
async function order(
  moment: string,
  [store, source, salesman, customer]: readonly number[],
  cheap: number,
  dear: number,
  odd = 0,
  bill_discount_by_percent = 0,
): Promise<Row> {
  // The clock decides the hour under which the order is reported, and it stays there afterwards. A
  // test that saves an order and then asks for reports of another time has to set it again.
  vi.setSystemTime(new Date(`${moment}:00+08:00`))
  // Store and source aren't part of the header sent below. The order takes them from the settings
  // of its type, so these are changed before each order.
  await rows(
    sql`update bill_control set bilctrl_store = ${store}, bilctrl_source = ${source} where bilctrl_name = 'SO'`,
  )
  // A product with quantity 0 gets no line. The promotion price is that of the whole line: 3
  // pieces at 10 make 30.
  const ordDetail = [
    { dt_prdcode: plain, dt_qty: cheap, dt_price: 10, promotion_price: 10 * cheap },
    { dt_prdcode: taxed, dt_qty: dear, dt_price: 100, promotion_price: 100 * dear },
    { dt_prdcode: inclusive, dt_qty: odd, dt_price: 9.99, promotion_price: 9.99 * odd },
  ].filter(({ dt_qty }) => dt_qty)
  const ordHeader = {
    hd_type2: 'SO',
    hd_customer: customer,
    hd_salesman: salesman,
    hd_trandate: moment.slice(0, 10),
    bill_discount_by_percent,
  }
  const { status, body } = await admin.put('/api/OrderHeader/SalesOrder/Create', { ordHeader, ordDetail })
  expect(status, JSON.stringify(body)).toBe(200)
  return body[0]
}

/**
 * The order of 29 December 2025, kept with its key for the test that changes and deletes it.
 */
let first: Row

// It is Friday, 1 January 2027, in the last week of 2026.
beforeAll(async () => {
  service = await openTestService()
  // Only `Date` is faked. Timers stay real, so that whatever waits on them in the service goes on.
  vi.useFakeTimers({ toFake: ['Date'] })
  admin = await service.signIn('admin')
  // Orders that the demo data brings along would be counted in the sums, so lines and headers are
  // emptied first.
  await rows(sql`delete from ord_detail`)
  await rows(sql`delete from ord_header`)
  await rows(
    sql`update global_setting set glob_var_value = '0'
      where glob_name in ('allow_connect_kv_api', 'INV_CUS_BIL_ORD_BILL_TAX')`,
  )
  await rows(sql`update global_setting set glob_var_value = 'None' where glob_name = 'source_default_from'`)
  // Inserts a tax and a product that uses it in one statement, where the product's row takes its
  // tax number from the first insert. The code serves as the name too, which is why a line later
  // reads 'PLAIN'.
  const product = async (code: string, rate: number, type = 'Exclude') =>
    (
      await rows<{
        prdt_no: number
      }>(sql`with tax as (insert into vatmst (vat_code, vat_name1, vat_module, vat_type, vat_rate)
        values (${code}, 'Test', 'OUTPUT', ${type}, ${rate}) returning vat_no)
        insert into productmst (prdt_code, prdt_name1, prdt_unit, prdt_price, prdt_vat_group)
          select ${code}, ${code}, 'PCS', 1, vat_no from tax returning prdt_no`)
    )[0]!.prdt_no
  ;[plain, taxed] = [await product('PLAIN', 0), await product('TAXED', 6)]
  inclusive = await product('INCLUSIVE', 6, 'Include')
  // The dates lie at the edges of periods. 29 December 2025 counts for the year 2025 but for week
  // 1 of 2026, and 1 January 2027 still falls into week 53 of 2026. With tax, the seven orders
  // come to 10 + 212 + 30 + 20 + 106 + 50 + 116 = 544.
  first = await order('2025-12-29T09:15', [1, 1, 1, 1], 1, 0)
  await order('2026-03-02T10:00', [1, 2, 2, 1], 0, 2)
  await order('2026-12-28T10:30', [2, 1, 1, 2], 3, 0)
  await order('2026-12-31T23:30', [1, 1, 1, 1], 2, 0)
  await order('2027-01-01T00:30', [1, 1, 1, 2], 0, 1)
  await order('2027-01-01T08:05', [2, 1, 1, 1], 5, 0)
  await order('2027-01-01T08:55', [1, 2, 1, 1], 1, 1)
})
afterAll(async () => {
  vi.useRealTimers()
  await service.close()
})

/**
 * Asks for a report of orders and returns its rows, the count of all rows and their sums. A failed
 * request shows the body of the reply in the test's message.
 */
const figures = async (path: string) => {
  const { status, body } = await admin.get(`/api/OrderHeader/Order/${path}`)
  expect(status, JSON.stringify(body)).toBe(200)
  return body.data as { rows: PeriodRow[]; count: number; aggr: Record<string, number> }
}

// Week 53 of store 1, for example, holds the orders of 31 December and two of 1 January: 20 + 100
// + 110 = 230, and 20 + 106 + 116 = 242 with tax. The `add_hour` is the hour in UTC: 00:30 in
// Kuala Lumpur is 16:30 of the day before, so '16' stands ahead of '00', in the order of local
// time. Weeks and years come newest first, hours, days and months oldest first.
test.each([
  // Each row: what names its time, the amount before tax, with tax, and the quantity of a product.
  [
    'Today/ByStore/1/AR/AR-ORD',
    'hour',
    [
      ['00', 100, 106],
      ['08', 110, 116],
    ],
  ],
  ['Today/ByStore/2/AR/AR-ORD', 'hour', [['08', 50, 50]]],
  ['Today/BySource/2/AR/AR-ORD', 'hour', [['08', 110, 116]]],
  [
    'Today/Salesman/BySalesMan/1',
    'add_hour',
    [
      ['16', 100, 106],
      ['00', 160, 166],
    ],
  ],
  ['Today/BySalesMan/ByProduct/1/:plain', 'hour', [['08', 60, 60, 6]]],
  [
    'Weekly/ByStore/1/AR/AR-ORD',
    'week_number',
    [
      [53, 230, 242],
      [10, 200, 212],
      [1, 10, 10],
    ],
  ],
  [
    'Weekly/ByCompany/AR/AR-ORD',
    'week_number',
    [
      [53, 310, 322],
      [10, 200, 212],
      [1, 10, 10],
    ],
  ],
  [
    'Weekly/BySalesMan/ByDebtor/1/1',
    'week_number',
    [
      [53, 180, 186],
      [1, 10, 10],
    ],
  ],
  [
    'Weekly/ByStore/Detail/1/53/2026/AR/AR-ORD',
    'hd_trandate',
    [
      ['2026-12-31', 20, 20],
      ['2027-01-01', 210, 222],
    ],
  ],
  [
    'Weekly/BySalesMan/Detail/1/53/2026',
    'hd_trandate',
    [
      ['2026-12-28', 30, 30],
      ['2026-12-31', 20, 20],
      ['2027-01-01', 260, 272],
    ],
  ],
  [
    'Monthly/BySource/1/AR/AR-ORD',
    'month_name',
    [
      ['December 2026', 50, 50],
      ['January 2027', 150, 156],
    ],
  ],
  ['Monthly/BySalesMan/ByDebtor/ByProduct/1/2/:taxed', 'month_number', [[1, 100, 106, 1]]],
  [
    'Yearly/ByStore/1/AR/AR-ORD',
    'year_number',
    [
      [2027, 210, 222],
      [2026, 220, 232],
      [2025, 10, 10],
    ],
  ],
  [
    'Yearly/BySource/2/AR/AR-ORD',
    'year_number',
    [
      [2027, 110, 116],
      [2026, 200, 212],
    ],
  ],
  [
    'Yearly/BySalesMan/ByProduct/1/:plain',
    'year_number',
    [
      [2027, 60, 60, 6],
      [2026, 50, 50, 5],
      [2025, 10, 10, 1],
    ],
  ],
  ['Yearly/BySalesMan/ByDebtor/ByProduct/2/1/:taxed', 'year_number', [[2026, 200, 212, 2]]],
] as const)('%s', async (path, time, expected) => {
  // The table above is built before the setup runs, when the products have no numbers yet. Its
  // paths carry placeholders that are filled in here.
  const {
    rows: found,
    count,
    aggr,
  } = await figures(path.replace(':plain', String(plain)).replace(':taxed', String(taxed)))
  // A quantity is compared only where the row has one, which is in reports on a single product.
  expect(
    found.map((row) => [row[time], row.nett_sales, row.gross_sales, ...(row.qty === undefined ? [] : [row.qty])]),
  ).toEqual(expected)
  const sum = (place: number) => expected.reduce((total, row) => total + Number(row[place]), 0)
  // No limit is asked for, so count and sums must match the rows listed.
  expect([count, aggr.nett_sales, aggr.gross_sales]).toEqual([expected.length, sum(1), sum(2)])
})

test('every drill adds up to the row that it came from, and the documents to the drill', async () => {
  // Values for the parameters of the topmost paths. Further down, the rows themselves have to
  // supply them.
  const fields: Row = {
    hd_type1: 'AR',
    bilctrl_doc: 'AR-ORD',
    st_no: 1,
    srce_no: 1,
    slmn_no: 1,
    dbtr_no: 1,
    prdt_no: plain,
  }
  // Fills each `:field` of a call's path from the given row. A field that the row lacks becomes
  // the text 'undefined' in the path, so a row that tells the next level too little makes the test
  // fail.
  const ask = async (subject: (typeof orderCalls)[number], row: Row) => {
    const { status, body } = await admin.get(
      subject.action.path.replace(/:(\w+)/g, (_, field: string) => String(row[field])),
    )
    expect(status, `${subject.name} ${JSON.stringify(body)}`).toBe(200)
    return body
  }
  // Finds the call of another level in the same report, or undefined where the report has no such
  // level.
  const below = ({ group, period, cut }: (typeof orderCalls)[number], level: string) =>
    orderCalls.find(
      (other) => other.group === group && other.period === period && other.cut === cut && other.level === level,
    )
  const total = (documents: ReportedDocument[]) =>
    documents.reduce(([nett, gross], one) => [nett! + one.nett_sales, gross! + one.hd_amount], [0, 0])
  // Counts the comparisons with documents. Without it the test would also pass if the loops found
  // no rows or no calls to follow.
  let compared = 0
  for (const drill of orderCalls.filter(({ level }) => level === 'figures')) {
    for (const row of (await ask(drill, fields)).data.rows as PeriodRow[]) {
      const documents = below(drill, 'documents')
      const weekdays = below(drill, 'weekdays')
      // A week is first split into its days; other rows lead straight to their documents. The path
      // of the days asks for `week` and `year`, while the row calls them `week_number` and
      // `year_number`.
      const days: PeriodRow[] = weekdays
        ? (await ask(weekdays, { ...fields, ...row, week: row.week_number, year: row.year_number })).data.rows
        : [row]
      expect([
        days.reduce((sum, day) => sum + day.nett_sales, 0),
        days.reduce((sum, day) => sum + day.gross_sales, 0),
      ]).toEqual([row.nett_sales, row.gross_sales])
      for (const day of documents ? days : []) {
        // The general fields are left out on purpose of the check: the row must name its store,
        // customer or product by itself. Its own `hour` is local, but documents are asked for by
        // the hour in UTC, so '08' has to become '00'.
        const { data, count } = await ask(documents!, { ...day, hour: day.add_hour })
        expect(total(data), documents!.name).toEqual([day.nett_sales, day.gross_sales])
        expect(count).toBe(data.length)
        compared++
      }
    }
  }
  expect(compared).toBeGreaterThan(40)
})

test('rows are sorted by time or amount and come in pages, their sums are those of all', async () => {
  const years = async (query: string) => {
    const { rows: found, count, aggr } = await figures(`Yearly/ByCompany/AR/AR-ORD?${query}`)
    return [found.map(({ year_number }) => year_number), count, aggr.gross_sales]
  }
  expect(await years('orderColumn=year_number&orderDirection=DESC&limit=2&offset=0')).toEqual([[2027, 2026], 3, 544])
  // With tax the years come to 10, 262 and 272. Sorted upwards and with the first skipped, 2026
  // and 2027 remain, while count and sum still cover all three.
  expect(await years('orderColumn=gross_sales&orderDirection=ASC&limit=2&offset=1')).toEqual([[2026, 2027], 3, 544])
  expect(
    (await figures('Today/ByStore/1/AR/AR-ORD?orderColumn=hour&orderDirection=DESC')).rows.map(({ hour }) => hour),
  ).toEqual(['08', '00'])
  // Without any documents the sums are 0, not null.
  expect(await figures('Monthly/ByStore/3/AR/AR-ORD')).toEqual({
    rows: [],
    count: 0,
    aggr: { nett_sales: 0, gross_sales: 0 },
  })

  // Its figures were read before midnight.
  const lateHour = '/api/OrderHeader/Order/Today/Store/Detail/1/15'
  // The order of 23:30 in Kuala Lumpur was saved at 15:30 UTC. With the day named it is found; the
  // same hour without a day means today, 1 January, which has nothing there.
  expect((await admin.get(`${lateHour}?hd_trandate=2026-12-31`)).body).toMatchObject({
    count: 1,
    data: [{ hd_amount: 20 }],
  })
  expect((await admin.get(lateHour)).body.count).toBe(0)

  const day = '/api/OrderHeader/Order/Weekly/ByCompanyDetail/Drill/2027-01-01'
  const all = (await admin.get(day)).body
  expect(all).toMatchObject({
    count: 3,
    today: '2027-01-01',
    data: [{ slmn_name1: expect.any(String), st_name1: expect.any(String) }, {}, {}],
  })
  // Three orders were saved that day. This page doesn't start at the first row, so its count can't
  // be told from its length and is queried.
  expect((await admin.get(`${day}?limit=2&offset=1`)).body).toMatchObject({ count: 3, data: all.data.slice(1) })
})

test('a changed, a cancelled and a deleted order leave no trace in the sums', async () => {
  const year = async () =>
    (await figures('Yearly/ByStore/1/AR/AR-ORD?orderDirection=ASC')).rows.map((row) => [
      row.year_number,
      row.gross_sales,
    ])
  // Sorted upwards, the first entry is 2025 with 10, which consists of the order to be changed and
  // nothing else. `before.slice(1)` is thus what remains when that order is gone.
  const before = await year()
  const { hd_transno, hd_type1, hd_type2, hd_match_id } = first
  const ordHeader = {
    hd_transno,
    hd_type1,
    hd_type2,
    hd_match_id,
    hd_customer: 1,
    hd_salesman: 1,
    hd_trandate: '2024-02-29',
  }
  const { body } = await admin.put('/api/OrderHeader/SalesOrder/Update', {
    ordHeader,
    ordDetail: [{ dt_prdcode: plain, dt_qty: 4, dt_price: 10, promotion_price: 40 }],
  })
  // The type's store has changed meanwhile, and the order follows it.
  expect(body[0].hd_store).toBe(1)
  // The order moved to 2024 with 4 pieces at 10. The row of 2025 has to vanish, not stay with a
  // sum of 0.
  expect(await year()).toEqual([[2024, 40], ...before.slice(1)])
  // Cancelling, restoring and deleting go straight to the table, and the sums must follow without
  // a call to the service.
  await rows(sql`update ord_header set hd_active = 9 where hd_transno = ${hd_transno}`)
  expect(await year()).toEqual(before.slice(1))
  await rows(sql`update ord_header set hd_active = 1 where hd_transno = ${hd_transno}`)
  expect(await year()).toEqual([[2024, 40], ...before.slice(1)])
  await rows(sql`delete from ord_header where hd_transno = ${hd_transno}`)
  expect(await year()).toEqual(before.slice(1))
})

test('a document shows its lines with its amounts', async () => {
  // Hour 00 in UTC is 08 in Kuala Lumpur. Of the two orders saved in that hour, only the one of
  // 08:55 belongs to store 1: 10 + 100, and 6 of tax.
  const { data } = (await admin.get('/api/OrderHeader/Order/Today/Store/Detail/1/00')).body
  const [{ inv_link_transno, inv_link_type1, inv_link_type2 }] = data
  const path = `/api/OrderHeader/${inv_link_transno}/${inv_link_type1}/${inv_link_type2}`
  expect((await admin.get(path)).body).toEqual({
    data: {
      rows: [
        { dt_desc: 'PLAIN', dt_qty: 1, dt_price: 10 },
        { dt_desc: 'TAXED', dt_qty: 1, dt_price: 100 },
      ],
      count: 2,
      aggr: { total_qty: 2, nett_sales: 110 },
    },
    hd_vat_amt: 6,
    hd_xtax: 0,
    hd_round: 0,
    hd_amount: 116,
  })
  expect((await admin.get(`${path}?limit=1&offset=1`)).body.data).toMatchObject({
    rows: [{ dt_desc: 'TAXED' }],
    count: 2,
  })
  expect((await admin.get('/api/OrderHeader/999999/AR/SO')).status).toBe(404)
})

test('sales and purchases are summed from bills, the till alone where that is asked for', async () => {
  await rows(sql`delete from bill_header`)
  // Copies the two orders of store 2, worth 30 and 50, as bills of a given class, side and type.
  // The type before the reference number keeps the copies apart.
  const copy = (doc: string, side: string, type: string) =>
    rows(sql`insert into bill_header (hd_doc, hd_type1, hd_type2, hd_transno, hd_refno, hd_trandate, hd_store,
      hd_active, hd_amount, hd_sys_add_date)
      select ${doc}, ${side}, ${type}, hd_transno, ${type} || hd_refno, hd_trandate, hd_store, 1, hd_amount,
        hd_sys_add_date from ord_header where hd_store = 2`)
  await copy('AR-BIL', 'AR', 'INV')
  await copy('AR-BIL', 'AR', 'POS')
  await copy('AP-BIL', 'AP', 'PINV')
  const months = async (end: string) =>
    (await admin.get(`/api/BillHeader/Sales/Monthly/ByStore/2/${end}`)).body.data.aggr.gross_sales
  // Sales hold each order twice, as INV and as POS, so 160 in all and 80 for the till alone. The
  // purchases are a copy of their own and must not be mixed in.
  expect([await months('AR/AR-BIL/0'), await months('AR/AR-BIL/1'), await months('AP/AP-BIL/')]).toEqual([160, 80, 80])
})

test('nobody whom the reports sum by can be deleted while documents name him', async () => {
  const members = ['Store', 'Source', 'SalesMan']
  // Number 1 of each is named by orders saved above, and deleting it is answered with a conflict.
  expect(await Promise.all(members.map(async (entity) => (await admin.delete(`/api/${entity}/1`)).status))).toEqual([
    409, 409, 409,
  ])
})

test('each report needs the right to its own list', async () => {
  const reader = await service.signIn('staff')
  // Gives the role of this user two reports and nothing else: monthly orders by store and yearly
  // sales by store.
  await rows(sql`insert into roleroutemap (role_no, route_no, role_permission) select role_no, route_no, '1'
    from roleusermap join usermst using (user_no), routemst
    where user_login = 'staff' and route_path in ('/Reports/Order/Store/Monthly', '/Reports/Sales/Store/Yearly')`)
  // The second path is a drill below the first and is covered by the same right. The last three
  // differ from what was granted in one respect each: the period, what is summed by, and purchases
  // instead of sales.
  const asked = [
    'OrderHeader/Order/Monthly/ByStore/1/AR/AR-ORD',
    'OrderHeader/Order/Monthly/ByStoreDetail/Drill/2027/1/1',
    'BillHeader/Sales/Yearly/ByStore/1/AR/AR-BIL/0',
    'OrderHeader/Order/Yearly/ByStore/1/AR/AR-ORD',
    'OrderHeader/Order/Monthly/BySource/1/AR/AR-ORD',
    'BillHeader/Sales/Yearly/ByStore/1/AP/AP-BIL',
  ]
  expect(await Promise.all(asked.map(async (path) => (await reader.get(`/api/${path}`)).status))).toEqual([
    200, 200, 200, 403, 403, 403,
  ])
})

test('what is no number, week or kind of document is refused', async () => {
  // The year 2026 has 53 weeks, so week 54 is refused, as is month 13. The last path names a class
  // of bills where orders are reported.
  const asked = [
    'Monthly/ByStore/AR/AR-ORD',
    'Weekly/ByStore/Detail/1/54/2026/AR/AR-ORD',
    'Monthly/ByStoreDetail/Drill/2027/13/1',
    'Today/ByStore/1/AR/AR-BIL',
  ]
  expect(
    await Promise.all(asked.map(async (path) => (await admin.get(`/api/OrderHeader/Order/${path}`)).status)),
  ).toEqual([400, 400, 400, 400])
  expect((await admin.get('/api/OrderHeader/Weekly/Get/Date/Period/53/2026/')).body.data).toEqual([
    { fromdate: '28 Dec 2026', todate: '3 Jan 2027' },
  ])
  // No week is named here, so the current one is told. On 1 January 2027 that is week 53 of 2026
  // again.
  expect((await admin.get('/api/BillHeader/Weekly/Get/Date/Period')).body.data).toEqual([
    { fromdate: '28 Dec 2026', todate: '3 Jan 2027' },
  ])
})

test('a week ends with its Sunday, and nett sales are without tax and rounding', async () => {
  // 8 March 2026 is a Sunday, and the next order is saved an hour later, on Monday. It belongs to
  // week 11 and must not show up among the days of week 10.
  const { hd_transno } = await order('2026-03-08T23:30', [1, 2, 2, 1], 0, 1)
  await order('2026-03-09T00:30', [1, 2, 2, 1], 1, 0)
  // The amount of 106 is rounded down by 0.02. Taking tax and rounding off again gives 105.98 - 6
  // + 0.02 = 100.
  await rows(sql`update ord_header set hd_round = -0.02, hd_amount = 105.98 where hd_transno = ${hd_transno}`)
  // Saving the orders has moved the clock to March, so it is set back to the day that the reports
  // are read on.
  vi.setSystemTime(new Date('2027-01-01T09:00:00+08:00'))
  const days = (await figures('Weekly/ByStore/Detail/1/10/2026/AR/AR-ORD')).rows
  expect(days.map((day) => [day.hd_trandate, day.nett_sales, day.gross_sales])).toEqual([
    ['2026-03-02', 200, 212],
    ['2026-03-08', 100, 105.98],
  ])
  const { data } = (await admin.get('/api/OrderHeader/Order/Weekly/ByCompanyDetail/Drill/2026-03-08')).body
  expect(data).toMatchObject([{ nett_sales: 100, hd_amount: 105.98 }])
  // Word joiners hold the dates on one line but can't be seen, so they are removed before the text
  // is compared.
  const weekIn = async (language: string) => {
    const { body } = await admin.get('/api/OrderHeader/Order/Weekly/ByStore/1/AR/AR-ORD', {
      'accept-language': language,
    })
    return (body.data.rows as PeriodRow[]).find((row) => row.week_number === 10)?.week_display?.replaceAll('\u2060', '')
  }
  expect(await weekIn('zh')).toBe('2026年第10周 3月2日–8日')
  expect(await weekIn('th')).toMatch(/^สัปดาห์ 10\/2026,/)
})

test('a tax that lies in the price is once in the gross sales of its product, and not in the nett ones', async () => {
  await order('2026-04-05T23:30', [1, 1, 1, 1], 0, 0, 3)
  const { aggr } = await figures(`Yearly/BySalesMan/ByProduct/1/${inclusive}`)
  // Three pieces at 9.99 cost 29.97. The tax in that is 29.97 * 6 / 106, rounded to 1.70, which
  // leaves 28.27.
  expect(aggr).toEqual({ nett_sales: 28.27, gross_sales: 29.97, qty: 3 })
})

test('a discount on the whole bill lowers the sales of each of its products, so that they add up to its own', async () => {
  const { hd_transno } = await order('2026-05-05T10:00', [1, 1, 1, 1], 3, 1, 1, 7)
  // Picks May out of the months, since products and salesman have sales in others too. Without a
  // row for May the result is an empty list and the comparison fails.
  const may = async (path: string) => {
    const { rows: months } = await figures(`Monthly/${path}`)
    return months.flatMap((row) => (row.month_number === 5 ? [row.nett_sales, row.gross_sales] : []))
  }
  const products = [plain, taxed, inclusive].map((product) => may(`BySalesMan/ByProduct/1/${product}`))
  // Seven percent off 30, 100 and 9.99 leaves 27.90, 93 and 9.29. The second gets 5.58 of tax on
  // top, the third has 0.53 in it. The nett amounts add up to 129.66, while the gross ones make
  // 135.77, which is 0.02 more than the bill.
  expect(await Promise.all([...products, may('Saleman/BySalesMan/1')])).toEqual([
    [27.9, 27.9],
    [93, 98.58],
    [8.76, 9.29],
    // Its rounding is no product's.
    [129.66, 135.75],
  ])
  const { body } = await admin.get(`/api/OrderHeader/Order/Monthly/Salesman/ByProduct/Detail/2026/5/1/${plain}`)
  // Below a product's figure, a document shows that product's share, 27.90, and not its whole
  // amount of 135.75.
  expect(body.data).toMatchObject([{ inv_link_transno: hd_transno, nett_sales: 27.9, hd_amount: 27.9 }])
})

test('what is ordered for the next year stands in the reports before that has begun', async () => {
  await order('2027-01-05T10:00', [1, 1, 2, 1], 4, 0)
  // Goes back to a Sunday before the new year begins, when the order for 5 January is already
  // saved.
  vi.setSystemTime(new Date('2026-12-27T21:00:00+08:00'))
  const [week] = (await figures('Weekly/ByStore/1/AR/AR-ORD')).rows
  expect(week).toMatchObject({ week_number: 1, year_number: 2027, nett_sales: 40 })
  // Months run from old to new, so the last row is the latest. January holds 100 + 110 from the
  // setup and the 40 ordered here.
  const month = (await figures('Monthly/ByStore/1/AR/AR-ORD')).rows.at(-1)
  expect(month).toMatchObject({ month_name: 'January 2027', nett_sales: 250 })
})
