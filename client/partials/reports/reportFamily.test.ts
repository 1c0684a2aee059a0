import { expect, test } from 'vitest'
import { periodReports } from '../../../common/routes/periodReports.ts'
import { reportFamily } from './reportFamily.ts'

test('every order report has its page and screen, and no other name is taken', () => {
  const orders = periodReports.filter(([path]) => path.startsWith('/Reports/Order/'))
  expect(orders.filter(([, page, screen]) => !reportFamily(page) || !reportFamily(screen))).toEqual([])
  expect(orders.length).toBeGreaterThan(60)
  expect(
    [
      'reports/OrderDetailModal',
      'OrderDetailModalCtrl',
      'reports/BroadCastMsg',
      'SalesOrderCtrl',
      'reports/sales/TodaySalesDetailReport',
    ].map((name) => reportFamily(name)?.member),
  ).toEqual(['Order', 'Order', undefined, undefined, undefined])
})
