import { expect, it, vi } from 'vitest'
import { events } from '../../core/events.ts'
import { type Loading, watchLoading } from './KvProgressBar.tsx'

vi.mock('idb-keyval', () => import('../../testing/memoryKeyval.ts'))

it('shows progress only while something loads, and ends two loads with the first end', () => {
  const shown: Loading[] = []
  watchLoading((loading) => shown.push(loading))
  events.emit('beginLoading', true)
  events.emit('setLoadingProgress', 40)
  events.emit('beginLoading')
  events.emit('endLoading')
  events.emit('setLoadingProgress', 80)
  expect(shown).toEqual([
    { requireModal: true, loadedPercentage: 100 },
    { requireModal: true, loadedPercentage: 40 },
    { loadedPercentage: 100 },
    undefined,
    undefined,
  ])
})
