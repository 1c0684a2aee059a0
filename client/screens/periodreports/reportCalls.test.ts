import { expect, it } from 'vitest'
import { findLevel, type PeriodReport, reportOf } from '../../../common/routes/periodReports.ts'
import { addressOf, askReport } from './reportCalls.ts'

const week = { hd_salesman: 7, hd_customer: 42, dbtr_no: 42, week_number: 53, year_number: 2026 }

it.each<[screen: string, to: PeriodReport['level'], row: Record<string, unknown>, address: string]>([
  ['TodayOrderByStoreReportCtrl', 'figures', { st_no: 3, st_code: 'KLG' }, 'Store/Today/ByStore/3'],
  [
    'TodayOrderByStoreDrillReportCtrl',
    'documents',
    { hd_store: 3, hour: '10', add_hour: '02', hd_trandate: '2027-01-01' },
    'Store/Today/ByStoreDetail?hd_store=3&hd_trandate=2027-01-01&hour=02',
  ],
  ['TodayOrderByCompanyDrillReportCtrl', 'documents', { hour: '08', add_hour: '00' }, 'Company/Today/Detail/00'],
  [
    'WeeklyOrderBySourceDrillReportCtrl',
    'weekdays',
    { hd_source: 2, week_number: 5, year_number: 2024 },
    'Source/Weekly/BySource/Detail/2/5/2024',
  ],
  [
    'WeeklyOrderByCompanyDetailReportCtrl',
    'documents',
    { hd_trandate: '2027-01-01' },
    'Company/Weekly/DetailDrill?hd_trandate=2027-01-01',
  ],
  [
    'TodayOrderBySalesManByDebtorCtrl',
    'figures',
    { slmn_no: 7, dbtr_no: 42 },
    'Salesman/Today/BySalesman/ByDebtor/7/42',
  ],
  [
    'WeeklyOrderBySalesManByDebtorCtrl',
    'documents',
    week,
    'Salesman/Weekly/BySalesmanByDebtorDetail?hd_customer=42&hd_salesman=7&week_number=53&year_number=2026',
  ],
])('from %s to its %s', (screen, to, row, address) => {
  expect(addressOf(findLevel(reportOf(screen)!, to)!, row)).toBe(`/Reports/Order/${address}`)
})

it('finds nothing at an address that lacks what it is about', async () => {
  const months = reportOf('MonthlyOrderByCompanyDetailDrillReportCtrl')!
  await expect(askReport(months, {}, { limit: 500 })).rejects.toThrow('Data not found.')
})
