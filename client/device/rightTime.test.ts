import { afterEach, expect, it, vi } from 'vitest'
import { fakeBrowser } from '../testing/fakeBrowser.ts'

afterEach(() => vi.useRealTimers())

const [minute, hour] = [60_000, 3_600_000]
const friday = Date.parse('2027-03-05T09:00:00Z')

const start = async () => {
  vi.resetModules()
  return (await import('./rightTime.ts')).rightTime
}

it.each([
  // By how much the device's clock is wrong, and by how much somebody moves it while there is no connection.
  [0, 0],
  [0, -hour],
  [-hour, 0],
  [-hour, hour],
  [-hour, hour + minute],
  [hour, -hour],
  [-10 * minute, 10 * minute],
])('keeps the right time without a connection: a clock wrong by %i, then moved by %i', async (error, moved) => {
  fakeBrowser(() => ({}))
  vi.useFakeTimers({ toFake: ['Date', 'performance', 'setTimeout'], now: friday + error })
  const first = await start()
  first.learn(new Date(friday).toUTCString())
  vi.advanceTimersByTime(hour)
  // Its computer loses power and starts again; whatever it knows now it has kept.
  const rightTime = await start()
  vi.advanceTimersByTime(5 * hour)
  vi.setSystemTime(Date.now() + moved)
  vi.advanceTimersByTime(60 * hour)
  expect(rightTime.now() - friday).toBe(66 * hour)
  rightTime.learn(new Date(friday + 66 * hour).toUTCString())
  expect(Math.abs(rightTime.now() - friday - 66 * hour)).toBeLessThan(5000)
})
