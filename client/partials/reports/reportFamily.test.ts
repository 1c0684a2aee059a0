/*
 * Checks the names that the report family accepts against the route list, and a few single names
 * by hand.
 */
import { expect, test } from 'vitest'
import { periodReports } from '../../../common/routes/periodReports.ts'
import { reportFamily } from './reportFamily.ts'

test('every report by period has its page and screen, and no other name is taken', () => {
  const levels = periodReports.filter(([path]) => !path.includes('Transaction'))
  // Comparing the leftovers with an empty list makes a failure print the routes concerned.
  expect(levels.filter(([, page, screen]) => !reportFamily(page) || !reportFamily(screen))).toEqual([])
  // Keeps the check above from passing merely because the list came out empty.
  expect(levels.length).toBeGreaterThan(150)
  expect(
    ['reports/OrderDetailModal', 'OrderDetailModalCtrl', 'reports/BroadCastMsg', 'SalesOrderCtrl'].map(
      (name) => reportFamily(name)?.member,
    ),
  ).toEqual(['Order', 'Order', undefined, undefined])
})
