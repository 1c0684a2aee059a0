import { afterEach, expect, it, vi } from 'vitest'
import { notices } from './notices.ts'
import { onConnectivityChange } from './onConnectivityChange.ts'

vi.mock('idb-keyval', () => import('../testing/memoryKeyval.ts'))
afterEach(() => vi.unstubAllGlobals())

it('says that the connection is lost until it is really back', () => {
  const hear = (type: string, onLine: boolean) => {
    vi.stubGlobal('navigator', { onLine })
    onConnectivityChange(new Event(type))
    return notices.current && [notices.current.type, notices.current.timeout]
  }
  expect([hear('offline', true), hear('offline', false), hear('online', false), hear('online', true)]).toEqual([
    undefined,
    ['error', false],
    ['error', false],
    ['success', 3000],
  ])
})
