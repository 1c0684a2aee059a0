/*
 * Tests the summary of the tour sales and the level beneath it through `withRealService`, and
 * reads from `real.asked` which paths were requested. `openSummary` signs in and gives the screen
 * a grid of its own before it is opened.
 */
import { expect, it, onTestFinished, vi } from 'vitest'
import { observeScreen } from '../../core/screen.ts'
import type { Row } from '../../forms/tableConfig.ts'
import { withRealService } from '../../testing/withRealService.ts'
import TourLevelCtrl from './TourLevelCtrl.ts'
import TourSummaryCtrl from './TourSummaryCtrl.ts'

// Vitest moves this call above the imports, so the screens already get the store in memory in
// place of IndexedDB.
vi.mock('idb-keyval', () => import('../../testing/memoryKeyval.ts'))
const real = withRealService()
const path = '/Reports/TourSalesReports/TourGuideSales'

async function openSummary(login: string) {
  await real.signIn(login, 'Kestrova Retail')
  const screen = observeScreen(new TourSummaryCtrl({ path, params: {}, keys: [], member: 'Guide' }))
  // `generateRecords` finds the grid by this name. Without it `open` would ask for no report at
  // all.
  screen.register(screen.tableConfig.tName, { search: (values: Row) => screen.search(values) })
  await screen.open()
  return screen
}

// The reader is offered a single outlet, which is chosen for him; for accounts none is chosen,
// which is sent as 0.
it.each([
  ['reader', 1],
  ['accounts', 0],
])("%s's first report is of the company's day and outlet %i, as is one with cleared dates", async (login, outlet) => {
  // On the device the new year has begun, at the company's place not yet.
  vi.setSystemTime('2027-01-01T00:30+08:00')
  onTestFinished(() => void vi.useRealTimers())
  // Half past midnight at +08:00 is still 23:30 of the day before in Bangkok, so the report has to
  // ask for the old year's last day.
  for (const company of real.test.service.companies.list('DEMO')) company.timeZone = 'Asia/Bangkok'
  const screen = await openSummary(login)
  Object.assign(screen.row, { date_from: '', date_to: null })
  await screen.generateRecords()
  // No such day exists, so this call asks for nothing. The two reports expected below come from
  // `open` and from the cleared dates.
  screen.row.date_to = '31/02/2'
  await screen.generateRecords()
  const report = `/api/BillHeader/TourGuideSales/2026-12-31/2026-12-31/${outlet}/0`
  expect(real.asked.map((asked) => asked.path).filter((asked) => asked.includes('BillHeader'))).toEqual([
    report,
    report,
  ])
})

it('leads from a bare level to its summary, and tells a failure apart from a day without tours', async () => {
  await real.signIn('accounts', 'Kestrova Retail')
  const openLevel = async (params: Record<string, string>) => {
    const screen = observeScreen(new TourLevelCtrl({ path: `${path}/Detail`, params, keys: [], member: 'Guide' }))
    await screen.open()
    return screen.blocks
  }
  expect(await openLevel({ date: '2001-01-01', outlet: '0', tourguide: '0' })).toEqual([])
  // There is no thirteenth month. The refusal has to come out of `open` and not end as an empty
  // day.
  await expect(openLevel({ date: '2001-13-01', outlet: '0', tourguide: '0' })).rejects.toMatchObject({ status: 400 })
  await openLevel({})
  expect(String(location.hash)).toContain(path)
})
