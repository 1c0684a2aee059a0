/*
 * Checks that values outlast a database that refuses to write or to read. The map `kept` stands in
 * for the database, and spies on its methods make it fail. What `device` answers is compared with
 * what the map holds, which shows when a value lies outside the database.
 */
import { afterEach, beforeEach, expect, it, vi } from 'vitest'
import { fakeBrowser } from '../testing/fakeBrowser.ts'
import { kept } from '../testing/memoryKeyval.ts'
import { keepValues } from './keepValues.ts'

// Vitest lifts this above the imports, so `keepValues` already gets the database in memory.
vi.mock('idb-keyval', () => import('../testing/memoryKeyval.ts'))

const device = keepValues('device', 'values')
const add = (clock: string) => device.change<string[]>('clocks', (clocks) => [...(clocks ?? []), clock])
const fail = () => {
  throw new DOMException('', 'QuotaExceededError')
}

beforeEach(() => {
  kept.clear()
  fakeBrowser(() => ({}))
})
afterEach(() => {
  vi.restoreAllMocks()
  vi.unstubAllGlobals()
})

it('keeps what a full phone refuses, and puts it back once there is room', async () => {
  await device.write('token', 'old')
  await add('8:00')
  // Reading still works, so `change` learns the stored list before its write fails.
  const full = [vi.spyOn(kept, 'set').mockImplementation(fail), vi.spyOn(kept, 'delete').mockImplementation(fail)]
  await device.write('token', 'new')
  // The changes overlap: the second must build on the list with 12:00, not on the stored one with
  // 8:00 alone.
  expect(await Promise.all([add('12:00'), add('13:00')])).toHaveLength(2)
  expect(await device.read('token')).toBe('new')
  expect(await device.read('clocks')).toEqual(['8:00', '12:00', '13:00'])
  // Whoever signs out is out, although his token can't be removed.
  await device.remove('token')
  expect([kept.get('token'), await device.read('token')]).toEqual(['old', null])

  for (const spy of full) spy.mockRestore()
  await device.write('token', 'third')
  await add('17:00')
  expect(Object.fromEntries(kept)).toEqual({ token: 'third', clocks: ['8:00', '12:00', '13:00', '17:00'] })
  expect([await device.read('token'), await device.read('clocks')]).toEqual(['third', kept.get('clocks')])
})

it('never takes a list that it could not read for an empty one', async () => {
  await add('8:00')
  // The change must reject here; keeping `['12:00']` would hide 8:00 from later reads.
  vi.spyOn(kept, 'get').mockImplementation(fail)
  await expect(add('12:00')).rejects.toThrow()
  vi.restoreAllMocks()
  expect(await device.read('clocks')).toEqual(['8:00'])
})
