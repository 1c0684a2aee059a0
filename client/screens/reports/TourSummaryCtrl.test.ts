import { expect, it, vi } from 'vitest'
import { notices } from '../../core/notices.ts'
import { observeScreen } from '../../core/screen.ts'
import { today } from '../../forms/dates.ts'
import type { Row } from '../../forms/tableConfig.ts'
import { withRealService } from '../../testing/withRealService.ts'
import TourLevelCtrl from './TourLevelCtrl.ts'
import TourSummaryCtrl from './TourSummaryCtrl.ts'

vi.mock('idb-keyval', () => import('../../testing/memoryKeyval.ts'))
const real = withRealService()
const path = '/Reports/TourSalesReports/TourGuideSales'

async function openSummary(login: string) {
  await real.signIn(login, 'Kestrova Retail')
  const screen = observeScreen(new TourSummaryCtrl({ path, params: {}, keys: [], member: 'Guide' }))
  screen.register(screen.tableConfig.tName, { search: (values: Row) => screen.search(values) })
  await screen.open()
  return screen
}

it.each([
  ['reader', 1],
  ['accounts', 0],
])("%s's first report is of today and outlet %i, and so is one with cleared dates", async (login, outlet) => {
  const screen = await openSummary(login)
  Object.assign(screen.row, { date_from: '', date_to: null })
  await screen.generateRecords()
  screen.row.date_to = '31/02/2'
  await screen.generateRecords()
  const report = `/api/BillHeader/TourGuideSales/${today()}/${today()}/${outlet}/0`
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
  expect(await openLevel({ date: '2001-13-01', outlet: '0', tourguide: '0' })).toBeUndefined()
  expect(JSON.stringify(notices)).toContain('datefrom')
  await openLevel({})
  expect(String(location.hash)).toContain(path)
})
