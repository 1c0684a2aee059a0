import { expect, test } from 'vitest'
import { trailOf } from './trailOf.ts'

const main = { title: 'Main', locationPath: '/' }

test.each([
  ['/', []],
  [
    '/Accounting/Master',
    [
      ['Accounting', '/Accounting'],
      ['Master', '/Accounting/Master'],
    ],
  ],
  // A record's number isn't shown, but what follows it has it in its path.
  [
    '/Reports/BroadCastMsg/12',
    [
      ['Reports', '/Reports'],
      ['BroadCastMsg', '/Reports/BroadCastMsg'],
    ],
  ],
  [
    '/Inventory/Transaction/SalesOrder/5793/AR/SO/10',
    [
      ['Inventory', '/Inventory'],
      ['Transaction', '/Inventory/Transaction'],
      ['SalesOrder', '/Inventory/Transaction/SalesOrder'],
    ],
  ],
  // No page answers the second step alone: it is no link.
  [
    '/Reports/Nowhere/true/Sales%20Order',
    [
      ['Reports', '/Reports'],
      ['Nowhere', ''],
      ['Sales Order', ''],
    ],
  ],
])('the way to %s', (path, steps) => {
  expect(trailOf(path)).toEqual([main, ...steps.map(([title, locationPath]) => ({ title, locationPath }))])
})
