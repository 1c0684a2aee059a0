/*
 * Checks slowDown from outside under fake timers, so a try that has to wait stays pending until
 * the test moves the clock. Most tests start many failing tries at once, advance the time by a
 * known amount and compare how many attempts really ran. The failures are kept in module state
 * that outlives a test, so each test fails under names that no other test uses.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { notSignedIn } from '../../core/appError.ts'
import { slowDown } from './slowDown.ts'

beforeEach(() => void vi.useFakeTimers())
afterEach(() => void vi.useRealTimers())

/**
 * Awaiting this without moving the clock also proves that the try needed no timer: a delayed one
 * would hang here.
 */
const enter = (name: string, address: string) => slowDown(name, address, async () => 'in')

test('Many guesses at once get no further than one after the other; others are not held up', async () => {
  let guesses = 0
  const guess = () =>
    slowDown('admin', 'stranger', async () => {
      guesses++
      throw notSignedIn('wrong')
    }).catch((error: Error) => error.message)
  const answers = Array.from({ length: 100 }, guess)
  await vi.advanceTimersByTimeAsync(0)
  // Three run at once while none has failed. When the third fails, one more is admitted to its
  // delay, five stay queued and the other 91 are refused.
  expect(guesses).toBe(3)
  expect([await enter('admin', 'office'), await enter('other', 'stranger')]).toEqual(['in', 'in'])
  await vi.advanceTimersByTimeAsync(5000)
  // The fourth guess waits 3 - 3 + 1 = 1 second and the fifth 2 more, so they run at 1 and 3
  // seconds. The sixth would run at 6.
  expect(guesses).toBe(5)

  await vi.advanceTimersByTimeAsync(600_000)
  expect(new Set(await Promise.all(answers))).toEqual(new Set(['wrong', 'Too many tries. Please wait a few minutes.']))
  // The last queued guess fails about 21 seconds in. Only this second advance takes the clock past
  // the quarter of an hour after which failures are forgotten.
  await vi.advanceTimersByTimeAsync(600_000)
  expect(await enter('admin', 'stranger')).toBe('in')
})

test('Neither tries under way nor faults of the service count as failed', async () => {
  for (let count = 0; count < 5; count++)
    await slowDown('till', 'shop', () => Promise.reject(new Error('No database'))).catch(() => {})
  // Five plain errors would exceed the three free failures if they counted. With none counted, no
  // waiting try is refused, and all 42 pass three at a time.
  expect(await Promise.all(Array.from({ length: 42 }, () => enter('till', 'shop')))).toHaveLength(42)
})

test.each([
  ['One address with many names', (count: number) => [`name ${count}`, 'sprayer']],
  ['One name from many addresses', (count: number) => ['owner', `address ${count}`]],
])('%s takes turns, and who knows a password still gets in', async (_, pairOf) => {
  let guesses = 0
  const guess = (count: number) =>
    slowDown(...(pairOf(count) as [string, string]), async () => {
      guesses++
      // Attempts take a moment, so several are under way before the first failure is counted.
      await new Promise((resolve) => setTimeout(resolve, 10))
      throw notSignedIn('wrong')
    }).catch(() => {})
  for (let count = 0; count < 300; count++) void guess(count)
  await vi.advanceTimersByTimeAsync(2000)
  // Turns begin at 30 failing names or sites; the rest of the margin is for attempts already
  // running. The first turn comes only after 3 seconds.
  expect(guesses).toBeLessThan(40)
  expect(await enter('clerk', 'branch')).toBe('in')
  await vi.advanceTimersByTimeAsync(60_000)
  // A turn lasts 3 seconds and nobody waits more than 30, so at most ten guesses queue and the
  // others are refused.
  expect(guesses).toBeLessThan(50)

  // This pair has never failed, but its site or name is still crowded. The queued turns are over,
  // so it waits for just one.
  const entering = enter(...(pairOf(1000) as [string, string]))
  await vi.advanceTimersByTimeAsync(3000)
  expect(await entering).toBe('in')
})

test('A program that goes on trying one old password does not lock its user out', async () => {
  const guess = (password: string) =>
    slowDown('payroll', 'server', () => Promise.reject(notSignedIn('wrong')), { guess: password }).catch(() => {})
  // Only the first of these counts, as the print of the guess is then known. One failure causes no
  // delay, so the loop never needs the clock.
  for (let count = 0; count < 50; count++) await guess('last year')
  expect(await enter('payroll', 'server')).toBe('in')
  // New ones are guesses as ever.
  for (const password of ['a', 'b', 'c']) await guess(password)
  // The success above cleared the count, so three new guesses bring it to 3, and the next try
  // waits 1 second whatever its password.
  let isIn = false
  void enter('payroll', 'server').then(() => (isIn = true))
  await vi.advanceTimersByTimeAsync(0)
  expect(isIn).toBe(false)
  await vi.advanceTimersByTimeAsync(2000)
  expect(isIn).toBe(true)
})

test('The slips of an office are forgiven as its people sign in', async () => {
  for (let count = 0; count < 100; count++) {
    await slowDown(`worker ${count}`, 'factory', () => Promise.reject(notSignedIn('wrong'))).catch(() => {})
    // The success sets the worker's failures back to 0. Otherwise the site would reach 30 failing
    // names and this call would wait for a turn.
    expect(await enter(`worker ${count}`, 'factory')).toBe('in')
  }
})

test("One home's many addresses count as one, and hold nobody else up", async () => {
  let guesses = 0
  const guess = (address: string) =>
    slowDown('guarded', address, async () => {
      guesses++
      throw notSignedIn('wrong')
    }).catch(() => {})
  for (let count = 0; count < 200; count++) void guess(`2001:db8:1:1::${count.toString(16)}`)
  await vi.advanceTimersByTimeAsync(0)
  expect(guesses).toBe(3)
  // These lie in different networks but share their first 48 bits, so they are one failing site,
  // far from the 30 that would make the name take turns.
  for (let count = 0; count < 200; count++) void guess(`2001:db8:1:${count.toString(16)}::1`)
  await vi.advanceTimersByTimeAsync(0)
  expect(await enter('guarded', '2001:db8:2::1')).toBe('in')
})

test('Where a name has succeeded before it waits for no strangers elsewhere, and no stranger there guesses for ever', async () => {
  let guesses = 0
  const guess = (address: string, isKnown = false) =>
    slowDown('boss', address, () => Promise.reject(notSignedIn(String(guesses++))), {
      isAtHome: async () => isKnown,
      onGuessing: (failures) => reported.push(failures),
    }).catch((error: Error) => error.message)
  const reported: number[] = []
  for (let count = 0; count < 300; count++) void guess(`address ${count}`)
  await vi.advanceTimersByTimeAsync(10)
  // The strangers have filled all ten turns, so an eleventh would come after more than 30 seconds
  // and is refused at once.
  expect(await guess('hotel')).toContain('Too many tries')
  expect(await slowDown('boss', 'office', async () => 'in', { isAtHome: async () => true })).toBe('in')
  // The next report would come at the 100th failure, which the turns keep out of reach.
  expect(reported).toEqual([10])

  const before = guesses
  // The longest delay here is 9 - 3 + 1 = 7 seconds, so each guess ends within its 10. Turns still
  // queued by strangers raise the counter too, hence "at least".
  for (let count = 0; count < 10; count++) {
    void guess('office', true)
    await vi.advanceTimersByTimeAsync(10_000)
  }
  expect(guesses - before).toBeGreaterThanOrEqual(10)
  // After ten failures the office no longer counts as home. This guess first waits 8 seconds; the
  // strangers who come at 7 take all the turns before it.
  const late = guess('office', true)
  await vi.advanceTimersByTimeAsync(7000)
  for (let count = 0; count < 100; count++) void guess(`other ${count}`)
  await vi.advanceTimersByTimeAsync(3000)
  expect(await late).toContain('Too many tries')
})
