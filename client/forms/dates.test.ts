/*
 * Checks that today, shown times and sheet values follow the company's zone and the learned time
 * instead of the device's own. Each test changes shared state, namely the zone, the clock or what
 * rightTime has learned.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { today } from './dates.ts'
import { wallNow } from './dateValue.ts'
import { fakeBrowser } from '../testing/fakeBrowser.ts'
import { addDays } from '../../common/rules/businessDays.ts'
import { companyTime } from '../device/companyTime.ts'
import { rightTime } from '../device/rightTime.ts'
import { toSheetValue } from '../device/workbook/sheetValue.ts'

beforeEach(() => void fakeBrowser(() => ({})))
afterEach(() => {
  vi.useRealTimers()
  vi.unstubAllEnvs()
  vi.unstubAllGlobals()
})

// An unknown company zone falls back to the device's: 17:30 UTC is 00:30 in Bangkok. With neither
// known, UTC is shown.
test.each([
  ['America/Vancouver', 'Asia/Kuala_Lumpur', '2027-01-01T04:00:30Z', '2027-01-01 12:00:30'],
  // This hour is missing in London, where the clocks change.
  ['Europe/London', 'Asia/Kuala_Lumpur', '2027-03-27T17:30:00Z', '2027-03-28 01:30:00'],
  ['Asia/Kuala_Lumpur', 'Europe/London', '2027-03-28T01:30:00Z', '2027-03-28 02:30:00'],
  ['Pacific/Kiritimati', 'America/Vancouver', '2026-12-31T12:00:00Z', '2026-12-31 04:00:00'],
  ['Asia/Bangkok', 'Mars/Phobos', '2026-12-31T17:30:00Z', '2027-01-01 00:30:00'],
  // Such a device names its zone "Etc/Unknown".
  ['', 'Mars/Phobos', '2026-12-31T17:30:00Z', '2026-12-31 17:30:00'],
])('a device in %s shows the time of a company in %s', (device, company, moment, shown) => {
  vi.stubEnv('TZ', device)
  vi.useFakeTimers({ toFake: ['Date'], now: new Date(moment) })
  // Somebody of another company was signed in before.
  companyTime.learn('Pacific/Honolulu')
  companyTime.learn(company)
  expect(companyTime.show(moment).format('YYYY-MM-DD HH:mm:ss')).toBe(shown)
  expect(today()).toBe(shown.slice(0, 10))
  // The sheet value carries the company's wall time in its UTC fields, hence the Z behind the
  // shown text.
  expect(toSheetValue(moment, 'datetime')).toEqual(new Date(`${shown.replace(' ', 'T')}Z`))
})

test('where the clock of a device is wrong, forms propose, take and print the same day', () => {
  const shown = today()
  rightTime.learn(new Date(Date.now() - 2 * 86_400_000).toUTCString())
  const days = [today(), wallNow('date'), wallNow('time'), companyTime.show().format('YYYY-MM-DD')]
  // Put back before the assertion, so that a failure leaves no shifted time behind.
  rightTime.learn(new Date().toUTCString())
  // wallNow('time') begins with the date as well, so ten characters compare all four.
  expect(days.map((day) => day.slice(0, 10))).toEqual(days.map(() => addDays(shown, -2)))
})
