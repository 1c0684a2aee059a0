/*
 * Builds report screens by their member names and checks them against the service or, where
 * nothing need be asked, by their columns and facts alone. The route table decides which class a
 * name gets and under which path. Most tests call search directly instead of opening the screen;
 * where opening matters, a small grid object is registered that leads back to the screen's search.
 * Outcomes are read from the address, the notices, the page to go back to and the requests made.
 */
import { expect, it, vi } from 'vitest'
import { reportOf } from '../../../common/routes/periodReports.ts'
import { addDays, weekOf } from '../../../common/rules/businessDays.ts'
import { notices, notyHelper } from '../../core/notices.ts'
import { root } from '../../core/root.ts'
import { observeScreen, type ScreenContext } from '../../core/screen.ts'
import { today } from '../../forms/dates.ts'
import type { FoundRows, Row } from '../../forms/tableConfig.ts'
import { withRealService } from '../../testing/withRealService.ts'
import ReportDocumentsCtrl from './ReportDocumentsCtrl.ts'
import ReportFiguresCtrl from './ReportFiguresCtrl.ts'
import ReportListCtrl from './ReportListCtrl.ts'

vi.mock('idb-keyval', () => import('../../testing/memoryKeyval.ts'))
const real = withRealService()

/**
 * Keyed by the level of a report. Figures and weekdays share one class.
 */
const templates = {
  list: ReportListCtrl,
  figures: ReportFiguresCtrl,
  weekdays: ReportFiguresCtrl,
  documents: ReportDocumentsCtrl,
}

function build(member: string, params: ScreenContext['params'] = {}) {
  // The member must be known to the route table, or taking the level apart from undefined throws.
  const { level, path } = reportOf(member)!
  return observeScreen(new templates[level]({ path, params, keys: [], member }))
}
/**
 * Needs no sign-in, since the columns are there as soon as the screen is built.
 */
const headsOf = (member: string) => build(member).tableConfig.tCols.map(({ colHead }) => colHead)

it.each(['Sales', 'Order'])('the overall reports named for %s read the sales of a store', async (word) => {
  await real.signIn('admin')
  // Ten days back lies in an earlier week than today's, so the weekly reports are asked about a
  // week that is over.
  const { week, year } = weekOf(addDays(today(), -10))
  const params = { st_no: '1', week: String(week), year: String(year) }
  const rowsOf = async (member: string) => ((await build(member, params).search({})) as FoundRows).rows
  for (const period of ['Today', 'Weekly', 'Monthly', 'Yearly']) {
    const list = build(`${period}${word}ReportCtrl`)
    expect([list.tableConfig.tCols.length, list.tableConfig.tSearches.length]).toEqual([1, 1])
    // The row of store 1 is taken from the list itself, so the click uses a row as the service
    // sends it.
    list.clickRow!((await rowsOf(`${period}${word}ReportCtrl`)).find(({ st_no }) => st_no === 1)!, 0)
    expect(location.hash).toBe(`/Reports/Sales/${period}/ByStore/1`)
    const drill = `${period}${word}DrillReportCtrl`
    // The report named for the word must give the same rows as the one by store, whichever word it
    // is.
    expect(await rowsOf(drill)).toEqual(await rowsOf(`${period}SalesByStoreDrillReportCtrl`))
    // The last request belongs to the report by store, which was asked second; the one before it
    // is that of the overall report.
    expect(real.asked.at(-2)!.path).toBe(`/api/BillHeader/Sales/${period}/ByStore/1/`)
    // Only the weekly level leads on to another one, so the other periods have nothing to click.
    expect(Boolean(build(drill).clickRow)).toBe(period === 'Weekly')
    expect(build(drill).facts.filter(({ label }) => label.startsWith('Total'))).toEqual([])
  }
  expect(await rowsOf(`Weekly${word}DetailReportCtrl`)).toEqual(await rowsOf('WeeklySalesByStoreDetailReportCtrl'))
})

it("lists today's documents at an address that names no day", async () => {
  await real.signIn('admin')
  // Built without parameters, so the address gives no day and today has to be filled in.
  await build('WeeklySalesByCompanyDetailDrillReportCtrl').search({})
  expect(real.asked.at(-1)!.path).toContain(`/Weekly/ByCompany/DetailDrill/${today()}`)
})

it('warns of a search without a salesman, but lists and pages them all at the start', async () => {
  await real.signIn('admin')
  // One screen serves the whole test, because what a search does here depends on those that went
  // before it.
  const list = build('TodaySalesBySalesManReportCtrl')
  const isWarned = () => JSON.stringify(notices).includes('Salesman is not selected')
  // The first new search is the one the list opens with, so it is let through without a salesman.
  expect(await list.search({ limit: 1 }, true)).toMatchObject({ rows: [{}] })
  // Turning the page isn't a new search and must not warn either.
  expect(await list.search({ limit: 1, offset: 1 })).toMatchObject({ rows: [{}] })
  expect(isWarned()).toBe(false)
  // The same call as the first one is now the user's own search: it gives no rows and warns.
  expect([await list.search({ limit: 1 }, true), isWarned()]).toEqual([[], true])
  const chosen = { slmn_no: 1, dbtr_no: 2 }
  expect(await list.search({ ...chosen, limit: 1 }, true)).toMatchObject({ rows: [chosen], count: 1 })
})

it.each<[member: string, row: Row, address: string]>([
  ['MonthlySalesByStoreReportCtrl', { st_no: 3 }, 'Store/Monthly/ByStore/3?pos_sales_only=1'],
  ['MonthlySalesBySalesManReportCtrl', { slmn_no: 3, dbtr_no: 4 }, 'Salesman/Monthly/BySalesman/ByDebtor/3/4'],
])('%s hands the switch on where the next level knows it, and remembers it', (member, row, address) => {
  const list = build(member)
  // The switch is read from the search fields of the registered grid, so no form has to be drawn.
  list.register(list.tableConfig.tName, { searchFields: { pos_sales_only: true } })
  list.clickRow!(row, 0)
  expect(location.hash).toBe(`/Reports/Sales/${address}`)
  // The way back remembers the switch as 1, although the field held true, and does so for both
  // lists, even where the next address leaves it out.
  expect(root.pageBack).toEqual({ path: list.context.path, pos_sales_only: 1 })
})

it.each<[member: string, params: Record<string, string>, text: string]>([
  ['MonthlySalesByStoreDrillReportCtrl', { st_no: '404' }, 'Data not found.'],
  ['WeeklySalesByCompanyDetailReportCtrl', { week: '53', year: '2025' }, 'Data not found.'],
  ['TodayOrderByCompanyDrillDetailReportCtrl', {}, 'Data not found.'],
])('%s warns of %o, which names nothing', async (member, params, text) => {
  await real.signIn('admin')
  const screen = build(member, params)
  // Opening the screen makes the grid search, and this one hands that on to the screen, so the
  // service is really asked.
  screen.register(screen.tableConfig.tName, {
    search: () => screen.search({}),
    awaitPermission() {},
    setPermission() {},
  })
  // A failure that opening passes on is turned into a notice here, so that the check below finds
  // it in the same place as one the screen shows itself.
  await screen.open().catch((failure: unknown) => notyHelper.displayError(failure))
  expect(notices.current).toMatchObject({ text, type: 'warning' })
})

it('keeps apart what the kinds show differently', () => {
  // One set of parameters for all kinds; reports by company have no use for the salesman.
  const week = { slmn_no: '1', week: '2', year: '2026' }
  const labelsOf = (member: string) => build(member, week).facts.map(({ label }) => label)
  expect(labelsOf('WeeklySalesBySalesManDetailReportCtrl')).toContain('Date Period: ')
  expect(labelsOf('WeeklyOrderBySalesManDetailReportCtrl')).not.toContain('Date Period: ')
  expect(
    ['Sales', 'Order', 'Purchase'].map((kind) =>
      build(`Weekly${kind}ByCompanyDrillReportCtrl`)
        .facts.slice(2)
        .map(({ label, value }) => label || value),
    ),
  ).toEqual([['Total Sales Amount: ', 'Before credit notes'], ['Total Order Amount: '], ['Total Purchase Amount: ']])
  // The same level has one column less for orders by salesman than for sales by salesman and
  // debtor.
  expect(headsOf('WeeklyOrderBySalesManDrillDetailReportCtrl')).toHaveLength(4)
  expect(headsOf('WeeklySalesBySalesManByDebtorDrillDetailReportCtrl')).toHaveLength(5)
  expect(headsOf('TodayPurchaseBySourceReportCtrl')).toEqual(['Source Code', 'Source Name'])
})
