/*
 * Checks which steps of a recorded tour a screen shows and where its ways lead. The tour lies in
 * the in-memory store, which is emptied before each test; the tests set the route, load the tour
 * and then press its ways by calling the callbacks handed to the mocked showTour.
 */
import { afterEach, beforeEach, expect, it, vi } from 'vitest'
import { fakeBrowser } from '../../testing/fakeBrowser.ts'
import { kept } from '../../testing/memoryKeyval.ts'
import { route } from '../router.ts'
import { showTour } from './showTour.ts'
import { userTutorial } from './userTutorial.ts'

vi.mock('idb-keyval', () => import('../../testing/memoryKeyval.ts'))
// The overlay needs a browser; journeys walk it.
vi.mock('./showTour.ts', () => ({ showTour: vi.fn() }))

beforeEach(() => {
  kept.clear()
  fakeBrowser(() => ({}))
})
afterEach(() => vi.unstubAllGlobals())

/**
 * Each intro is the step's place counted from 1. The Thai name needs its encoding before btoa,
 * which throws on such letters.
 */
const record = (paths: string[]) =>
  userTutorial.setNextTutorial(
    'ทัวร์',
    paths.map((locationPath, place) => ({ locationPath, element: 'a', intro: `${place + 1}` })),
  )

/** The steps that a screen shows, and its ways out. */
async function arrive(path: string) {
  // Without this, a screen that shows nothing would report the tour of the screen before.
  vi.mocked(showTour).mockClear()
  route.path = path
  await userTutorial.loadNextTutorial()
  const [steps, ways] = vi.mocked(showTour).mock.lastCall ?? []
  return { shown: steps?.map(({ intro }) => intro), ...ways }
}

it('shows each screen its own steps, and leads on only to later ones', async () => {
  await record(['/Accounting', '/Inventory', '/Accounting'])
  expect((await arrive('/Reports')).shown).toBeUndefined()
  const middle = await arrive('/Inventory')
  middle.next?.()
  expect([middle.shown, location.hash]).toEqual([['2'], '/Accounting'])
  // Steps 1 and 3 show together here; nothing lies before the first or after the last, so both
  // ways are absent.
  const last = await arrive('/Accounting')
  expect([last.shown, last.back, last.next]).toEqual([['1', '3'], undefined, undefined])
  last.done?.()
  expect((await arrive('/Accounting')).shown).toBeUndefined()
})

it('spares the user a tour that he does not want again, until he does', async () => {
  await record(['/'])
  const { again } = await arrive('/')
  again?.(false)
  // Declining sets only a flag and keeps the record, so the tour can return below.
  expect([(await arrive('/')).shown, kept.has('NT')]).toEqual([undefined, true])
  expect(await userTutorial.shouldShow(['ทัวร์', 'Sales', 'Till'])).toBe('Sales')
  expect(await userTutorial.shouldShow(['ทัวร์'])).toBeUndefined()
  again?.(true)
  expect((await arrive('/')).shown).toEqual(['1'])
})
