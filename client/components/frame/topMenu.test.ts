import { expect, test } from 'vitest'
import { events } from '../../core/events.ts'
import { topMenu } from './topMenu.ts'
import { topMenuServices } from './topMenuServices.ts'

const add = (Title: string, NotificationCount: number) =>
  events.emit('kvTopMenu.NotificationNumberAdd', { Title, NotificationCount })

test('the burger counts what waits on the tiles that the user may open', () => {
  topMenu.granted = ['/Inventory/Transaction/SalesOrder']
  add('Sales Order', 3)
  events.emit('kvTopMenu.NotificationNumberDeduct', { Title: 'Sales Order', NotificationCount: 1 })
  add('Billing', 5)
  expect([topMenu.notifyCount, topMenu.counts['Sales Order']]).toEqual([2, 2])

  events.emit('kvTopMenu.NotificationNumberClear')
  expect(topMenu.notifyCount).toBe(0)
  add('Sales Order', 4)
  expect(topMenu.notifyCount).toBe(4)
  topMenuServices.captureNoty(9)
  expect(topMenu.notifyCount).toBe(9)
})
