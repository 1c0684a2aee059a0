import { afterAll, describe, expect, test, vi } from 'vitest'
import { completeTyped, kindOfFormat, maskDate, readStored, readTyped, showWallTime, toStored } from './dateValue.ts'

const ownZone = process.env.TZ
afterAll(() => {
  process.env.TZ = ownZone
})

describe.each(['Asia/Kuala_Lumpur', 'America/New_York', 'Pacific/Kiritimati', 'UTC'])('in %s', (zone) => {
  test.each([
    ['DD/MM/YYYY', '2020-05-01', '01/05/2020'],
    ['YYYY-MM-DD', '2020-12-31', '2020-12-31'],
    ['DD/MM/YYYY HH:mm', '2020-05-01T01:00:00Z', '01/05/2020 01:00'],
    ['DD/MM/YYYY HH:mm:ss', '2020-12-31T23:59:59Z', '31/12/2020 23:59:59'],
    ['HH:mm', '08:30:00', '08:30'],
  ])('%s shows %s as %s, and typing that text stores the same again', (format, stored, shown) => {
    process.env.TZ = zone
    const kind = kindOfFormat(format)
    expect(showWallTime(readStored(stored, kind)!, format)).toBe(shown)
    expect(toStored(readTyped(shown)!, kind)).toBe(stored)
  })
})

test('a point in time in a date field is the day on the local calendar', () => {
  process.env.TZ = 'Asia/Kuala_Lumpur'
  expect(toStored(readStored('2020-05-01T20:00:00Z', 'date')!, 'date')).toBe('2020-05-02')
  process.env.TZ = 'America/New_York'
  expect(toStored(readStored('2020-05-01T02:00:00Z', 'date')!, 'date')).toBe('2020-04-30')
})

test('a business date from a list is the same day west of UTC', () => {
  process.env.TZ = 'America/New_York'
  expect(toStored(readStored('2020-05-01T00:00:00.000Z', 'date')!, 'date')).toBe('2020-05-01')
})

test.each([
  '31/02/2026',
  '29/02/2025',
  '00/01/2026',
  '12/13/2026',
  '05/03/0026',
  '1/2/26',
  '24:00',
  '01/05/2026 08',
  'tomorrow',
  '',
])('%j is no date', (text) => {
  expect(readTyped(text)).toBeUndefined()
})

test.each([
  ['DD/MM/YYYY', '0105', '01/05'],
  ['DD/MM/YYYY', '01/0', '01/0'],
  ['DD/MM/YYYY', '1/', '01'],
  ['DD/MM/YYYY', '1/5/2026', '01/05/2026'],
  ['DD/MM/YYYY', '01052026999', '01/05/2026'],
  ['DD/MM/YYYY HH:mm', '010520260800', '01/05/2026 08:00'],
  ['YYYY-MM-DD', '2026/5/1', '2026-05-1'],
  ['YYYY-MM-DD', '4/', '04/'],
  ['YYYY-MM-DD', '4/3/2025', '04/03/2025'],
  ['YYYY-MM-DD', '4.3.25', '04/03/25'],
  ['YYYY-MM-DD', '25 12 2026', '25/12/2026'],
  ['DD/MM/YYYY', '2026-05-01', '01/05/2026'],
  ['DD/MM/YYYY HH:mm', ' 2026-05-01 08:30', '01/05/2026 08:30'],
  ['DD/MM/YYYY', '๑/๕/２０２６', '01/05/2026'],
  ['DD/MM/YYYY HH:mm', '5/3/26 8:30', '05/03/2026 08:30'],
  ['HH:mm', '8:5', '08:5'],
  ['HH:mm', '5p', '17:00'],
  ['HH:mm', '17:00m', '17:00'],
  ['HH:mm', '53:0p', '17:30'],
  ['HH:mm', '12:30 a.m.', '00:30'],
  ['HH:mm', '12 PM', '12:00'],
  ['DD/MM/YYYY HH:mm', '05/03/2026 8a', '05/03/2026 08:00'],
])('in %s, typed %j reads %j', (format, typed, masked) => {
  expect(maskDate(typed, format)).toBe(masked)
})

test.each([
  ['date', '05/03', '05/03/2026'],
  ['date', '05/1', '05/01/2027'],
  ['date', '05/01/27', '05/01/2027'],
  ['date', '05/01/85', '05/01/85'],
  ['date', '2026-05-1', '2026-05-01'],
  ['date', '05', '05'],
  ['dateTime', '05/01/27 8', '05/01/2027 08:00'],
  ['time', '8', '08:00'],
  ['time', '08:3', '08:03'],
  ['time', '83:0', '08:30'],
] as const)('a %s left as %j is taken as %j', (kind, text, meant) => {
  vi.setSystemTime('2026-12-26')
  expect(completeTyped(text, kind)).toBe(meant)
  expect(completeTyped('01/01', 'date', true)).toBe('01/01/2026')
  vi.setSystemTime('2026-01-05')
  expect(completeTyped('28/12', 'date')).toBe('28/12/2025')
  vi.useRealTimers()
})

test('a year of the Thai calendar is typed as well', () => {
  expect(readTyped('29/02/2567')).toBe('2024-02-29 00:00:00')
  expect(readStored('2567-02-28', 'date')).toBe('2567-02-28 00:00:00')
})
