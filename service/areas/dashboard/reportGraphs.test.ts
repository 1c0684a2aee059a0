/*
 * Checks the graphs that the service draws itself: who is offered them, whether the bars follow
 * the reports, what a new company sees and what an upgraded one keeps. All tests share one
 * service, so a right removed or a bill added by one is still so for the next. Pictures are
 * fetched by their address alone, without signing in.
 */
import { afterAll, beforeAll, expect, test } from 'vitest'
import type { ReportGraph } from '../../../common/actions/dashboard/dashboard.ts'
import { todayIn } from '../../../common/rules/businessDays.ts'
import { sql } from '../../database/sql.ts'
import { foundCompany } from '../../testing/foundCompany.ts'
import { openOldCompany } from '../../testing/openOldCompany.ts'
import { lineOf, openShop } from '../../testing/openShop.ts'
import { type Caller, openTestService, type TestService } from '../../testing/openTestService.ts'

let service: TestService
beforeAll(async () => {
  service = await openTestService()
})
afterAll(() => service.close())

const graphsOf = async (who: Caller): Promise<ReportGraph[]> => (await who.get('/api/GraphPreference')).body.data
const numbersOf = async (who: Caller) => (await graphsOf(who)).map(({ graph_no }) => graph_no)
const draw = async ({ picture }: ReportGraph) => {
  const { status, body } = await service.anyone.get(`/${picture}`)
  expect(status).toBe(200)
  return String(body)
}
/** Heights of the drawn bars, from left to right. */
const barsOf = (picture: string) =>
  [...picture.matchAll(/<rect x="[^"]+" y="[^"]+" width="[^"]+" height="([^"]+)" fill="#(?:005d6e|7dc4d5)"/g)].map(
    ([, height]) => Number(height),
  )

test('Without a report server the service draws a graph for each report that the user may read', async () => {
  const logins = ['admin', 'reader', 'sales', 'accounts', 'cashier', 'hr', 'staff']
  const offered = await Promise.all(logins.map(async (login) => numbersOf(await service.signIn(login))))
  expect(offered).toEqual([[1, 2, 3], [1, 2, 3], [1, 2, 3], [1, 2, 3], [], [], []])

  // What was chosen before a right was taken away is no longer shown, nor an address that was handed out.
  const sales = await service.signIn('sales')
  // The choice names 3 before 2, and the selection has to keep that order: stores first, then
  // orders.
  await sales.put('/api/UpdateDashboardSelection', { uwm_widget_no: 4, uwm_config: '3,2' })
  const selection = async (): Promise<ReportGraph[]> =>
    (await sales.post('/api/getUserDashboardSelection', { uwm_widget_no: 4 })).body.data.graphs
  const [stores, orders] = await selection()
  expect([await draw(stores!), await draw(orders!)]).toEqual([
    expect.stringContaining('Sales by store this year'),
    expect.stringContaining('Orders of 12 months'),
  ])
  // This takes the report from every role. The address in stores was made before, so it shows that
  // the right is looked up again when the picture is fetched.
  await openShop(service).rows(sql`delete from roleroutemap using routemst
    where routemst.route_no = roleroutemap.route_no and route_path = '/Reports/Sales/Store/Yearly'`)
  expect((await service.anyone.get(`/${stores!.picture}`)).status).toBe(404)
  expect(await numbersOf(await service.signIn('sales'))).toEqual([1, 2])
})

test('The graphs show what the reports count', async () => {
  const shop = openShop(service)
  const sales = await service.signIn('sales')
  const [graph] = await graphsOf(sales)
  const monthly = async () =>
    (await sales.get('/api/BillHeader/Sales/Monthly/ByCompany/AR/AR-BIL')).body.data.aggr.gross_sales
  // The month may already have sales, so only the difference is compared: 40 times 100,000.05 is
  // 4,000,002.
  const before = await monthly()
  const billHeader = {
    hd_type2: 'INV',
    hd_customer: await shop.addDebtor(),
    hd_salesman: 1,
    hd_trandate: todayIn('Asia/Kuala_Lumpur'),
  }
  const billDetail = [lineOf(await shop.addProduct(), 40, 100_000.05)]
  expect((await sales.put('/api/BillHeader/TaxInvoice/Create', { billHeader, billDetail })).status).toBe(200)
  expect((await monthly()) - before).toBeCloseTo(4_000_002)
  // The first graph is the one of monthly sales, whose last bar is the current month. Months
  // without sales have a bar of height 0, so there are 12 in any case.
  const heights = barsOf(await draw(graph!))
  expect(heights).toHaveLength(12)
  // Beside this sale all earlier months are small.
  expect(Math.max(...heights.slice(0, -1))).toBeLessThan(heights.at(-1)! / 2)
})

test('A new company sees empty graphs, in its own language', async () => {
  const admin = await foundCompany(service, 'Belukar Supplies')
  const graphs = await graphsOf(admin)
  expect(graphs.map(({ graph_no }) => graph_no)).toEqual([1, 2, 3])
  for (const graph of graphs) {
    const picture = await draw(graph)
    expect(picture).toContain('>No data<')
    // All values are 0 here. The scale of drawBars reaches at least 5, which keeps it from
    // dividing by zero.
    expect(picture).not.toMatch(/NaN|Infinity/)
    // The leading 0 stands in for a graph without bars, as the maximum of nothing would be
    // -Infinity.
    expect(Math.max(0, ...barsOf(picture))).toBe(0)
    // The language can be changed in an address that was already handed out, and the picture is
    // still given.
    expect(await draw({ ...graph, picture: graph.picture.replace('lang=en', 'lang=th') })).toContain('>ไม่มีข้อมูล<')
  }
})

test('Whoever has graphs of a report server keeps them after the upgrade', async () => {
  // Sets the company up as one with a report server, where only bala has graphs on his main page.
  const old = await openOldCompany(
    service,
    sql`with server as (
      update qel_setting set qelt_action_value = 'reports.example' where qelt_name = 'kv_api_host')
      insert into userwidgetmap (uwm_user_no, uwm_widget_no, uwm_config)
      select user_no, 4, '1,3' from usermst where user_login = 'bala'`,
  )
  // Any choice that isn't empty keeps all three graphs, so bala has 2 as well although he had
  // chosen only 1 and 3. With a report server the admin's rights to the reports offer him nothing.
  expect(await numbersOf(await old.signIn('bala'))).toEqual([1, 2, 3])
  expect(await numbersOf(await old.signIn('admin'))).toEqual([])
})
