import { expect, test, vi } from 'vitest'
import { events } from '../../core/events.ts'
import { root } from '../../core/root.ts'
import { fakeBrowser } from '../../testing/fakeBrowser.ts'
import { kept } from '../../testing/memoryKeyval.ts'
import { refreshFromLocal, topMenu } from './topMenu.ts'
import { topMenuServices } from './topMenuServices.ts'

vi.mock('idb-keyval', () => import('../../testing/memoryKeyval.ts'))

const add = (Title: string, NotificationCount: number) =>
  events.emit('kvTopMenu.NotificationNumberAdd', { Title, NotificationCount })

test('a user whose store can not be read stays signed in', async () => {
  const asked = fakeBrowser(() => ({}))
  root.requireUI = true
  vi.spyOn(kept, 'get').mockImplementation(() => {
    throw new Error('lost')
  })
  await refreshFromLocal()
  vi.restoreAllMocks()
  expect([location.hash, asked]).toEqual(['', []])
  await refreshFromLocal()
  expect(location.hash).toBe('/Login')
  vi.unstubAllGlobals()
})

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
