import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { slowDown } from './slowDown.ts'

beforeEach(() => void vi.useFakeTimers())
afterEach(() => void vi.useRealTimers())

test('Many guesses at once get no further than one after the other; others are not held up', async () => {
  let guesses = 0
  const guess = (name: string) =>
    slowDown({ [name]: 3, address: 1000 }, async () => {
      guesses++
      throw new Error('wrong')
    }).catch((error: Error) => error.message)
  const answers = Array.from({ length: 100 }, () => guess('admin'))
  await vi.advanceTimersByTimeAsync(0)
  expect(guesses).toBe(3)
  await vi.advanceTimersByTimeAsync(60_000)
  expect(guesses).toBeGreaterThan(5)
  expect(guesses).toBeLessThan(15)
  expect(await slowDown({ other: 3, address: 1000 }, async () => 'in')).toBe('in')

  await vi.advanceTimersByTimeAsync(600_000)
  expect(new Set(await Promise.all(answers))).toEqual(new Set(['wrong', 'Too many tries. Please wait a few minutes.']))
  await vi.advanceTimersByTimeAsync(600_000)
  expect(await slowDown({ admin: 3, address: 1000 }, async () => 'in')).toBe('in')
})
