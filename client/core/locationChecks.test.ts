/*
 * Runs the location checks on a faked device shell: `haveDevice` sets the consent it reports and
 * how a reading ends, and `opened` collects the settings pages asked for. Questions pass through
 * the notices, so a case that meets one must press its button before the check can finish.
 */
import { beforeEach, expect, it, vi } from 'vitest'
import { deviceShell } from '../device/deviceShell.ts'
import type { LocationAccess } from '../device/DeviceShellService.ts'
import { locationChecks } from './locationChecks.ts'
import { notices, notyHelper } from './notices.ts'
import { root } from './root.ts'

vi.mock('idb-keyval', () => import('../testing/memoryKeyval.ts'))

let opened: string[]
beforeEach(() => {
  opened = []
  // It must return a promise, since the checks attach a `catch` to the call.
  vi.spyOn(deviceShell, 'openLocationSettings').mockImplementation(async (page) => void opened.push(page))
})

/** A device whose position can be read, or fails with a code. */
function haveDevice(access: LocationAccess, code: number) {
  vi.spyOn(deviceShell, 'getLocationAccess').mockResolvedValue(access)
  vi.spyOn(deviceShell, 'readPosition').mockImplementation(async () => {
    if (code) throw { code }
    return { latitude: 3, longitude: 101, accuracy: 9, time: 0 }
  })
}

// Code 0 means that the reading works. Where the user wasn't asked yet, only code 1 is a refusal:
// code 3 still counts as consent.
it.each([
  ['in use', 0, { success: true, status: 'granted (in use)' }, []],
  ['not asked', 3, { success: true, status: 'authorized' }, []],
  ['not asked', 1, { success: false, status: 'denied' }, []],
  ['denied', 0, { success: false, status: 'setting' }, ['application']],
  ['unknown', 0, { success: false, status: 'unknown' }, []],
] as const)('judges the consent "%s" when reading fails with %i', async (access, code, answer, settings) => {
  haveDevice(access, code)
  expect([await locationChecks.checkPermission(), await locationChecks.checkAuthorization()]).toEqual([answer, answer])
  // Both checks lead a refused user to the settings, so the page is opened twice and counted once.
  expect([...new Set(opened)]).toEqual(settings)
})

it.each([
  ['an iPhone', false, 0, ['OK'], { failed: { success: false, status: 'denied' } }, []],
  ['a user who agrees', true, 0, ['OK'], { success: true, status: 'requested' }, []],
  ['a user who refuses', true, 1, ['OK'], { failed: { code: 1 } }, []],
  ['a device that fails', true, 2, ['OK', 'Yes'], { failed: { code: 2 } }, ['device']],
])('has location services switched on: %s', async (_case, isAndroid, code, presses, answer, settings) => {
  haveDevice('off', code)
  root.Android = isAndroid
  // Caught at once, as the check may reject while buttons are still being pressed. The wrapper
  // tells a thrown result from an answered one.
  const checking = locationChecks.checkPermission().catch((failed: unknown) => ({ failed }))
  for (const press of presses)
    notyHelper.answer(await vi.waitUntil(() => notices.current?.buttons?.find(({ text }) => text === press), 20_000))
  expect([await checking, opened, notices.current]).toEqual([answer, settings, undefined])
})

it('ends a watch with its first reading', async () => {
  const clearWatch = vi.fn()
  // The report has to come after the return: `watchLocation` uses the watch's number in its
  // callback, and that constant isn't set until this call has answered 7.
  const watchPosition = (report: (position: string) => void) => (setTimeout(report, 0, 'here'), 7)
  vi.stubGlobal('navigator', { geolocation: { watchPosition, clearWatch } })
  expect(await locationChecks.watchLocation(5000)).toBe('here')
  expect(clearWatch).toHaveBeenCalledWith(7)
})
