/*
 * Follows a date through its field: from the stored text to the shown one, through the mask while
 * it is typed, to the completed text and back to storage. maskDate must leave unclear texts alone,
 * completeTyped adds a missing year or minutes, and readTyped refuses what is still no date. A
 * missing year depends on today, so the tables for completeTyped set the clock before each call.
 */
import { rightTime } from '../device/rightTime.ts'
import { afterAll, describe, expect, test, vi } from 'vitest'
import {
  completeTyped,
  kindOfFormat,
  maskDate,
  nearerDay,
  readStored,
  readTyped,
  requestedDay,
  showWallTime,
  toStored,
} from './dateValue.ts'

/** The right time follows no clock that is set back, unless a reply says so. */
function setDate(date: string) {
  vi.setSystemTime(date)
  // Must come second: the text it learns from is read off the mocked clock.
  rightTime.learn(new Date().toUTCString())
}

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
    // The way back works because the stored seconds are zero wherever the format hides them;
    // readWall fills a missing part with 00.
    expect(toStored(readTyped(shown)!, kind)).toBe(stored)
  })
})

// 20:00 UTC is 04:00 of 2 May in Kuala Lumpur, and 02:00 UTC is still 22:00 of 30 April in New
// York.
test('a point in time in a date field is the day on the local calendar', () => {
  process.env.TZ = 'Asia/Kuala_Lumpur'
  expect(toStored(readStored('2020-05-01T20:00:00Z', 'date')!, 'date')).toBe('2020-05-02')
  process.env.TZ = 'America/New_York'
  expect(toStored(readStored('2020-05-01T02:00:00Z', 'date')!, 'date')).toBe('2020-04-30')
})

test('a business date from a list is the same day west of UTC', () => {
  process.env.TZ = 'America/New_York'
  // The date is cut from the text, not converted; as a point in time it would be 30 April here.
  expect(toStored(readStored('2020-05-01T00:00:00.000Z', 'date')!, 'date')).toBe('2020-05-01')
})

// '31/02/2026' and '24:00' fit a shape, but the Date made from them is invalid or prints another
// day, so readWall drops them. '1/2/26' and '01/05/2026 08' fit no shape.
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

// A separator ends a group: the blank in '5/3/26 8:30' makes the year 2026, while '4.3.25' keeps
// 25 because more digits may follow. '2010/1/5' stays year first, as its day may still become 15;
// a time behind it settles that.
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
  ['YYYY-MM-DD', '5-Mar-08', '05/03/08'],
  ['YYYY-MM-DD', ' 20/2/2027', '20/02/2027'],
  ['YYYY-MM-DD', 'Sat 20/2/27', '20/02/27'],
  ['YYYY-MM-DD', 'fri', 'fri'],
  ['DD/MM/YYYY', '13 เม.ย. 2570', '13/04/2570'],
  ['DD/MM/YYYY', 'Tuesday, 15 December 2026', '15/12/2026'],
  ['DD/MM/YYYY', '05/December ', '05/12'],
  ['DD/MM/YYYY', 'ลา 5–8 ธ.ค. 2570', 'ลา 5–8/12/2570'],
  ['DD/MM/YYYY', '5 - 8 Dec', '5 - 8/12/'],
  ['DD/MM/YYYY', 'ลา 5-8/12', 'ลา 5-8/12'],
  ['DD/MM/YYYY', '5 ถึง 8 ธ.ค.', '5 ถึง 8/12/'],
  ['DD/MM/YYYY', '5, 8.12.2027', '5, 8.12.2027'],
  ['YYYY-MM-DD', 'Fri 20/2 - Sun 22/2', 'Fri 20/2 - Sun 22/2'],
  ['DD/MM/YYYY', '05/12/2027 - 08/12/2027', '05/12/2027'],
  ['DD/MM/YYYY HH:mm', '05-Sept 2026 5:30 pm', '05/09/2026 17:30'],
  ['DD/MM/YYYY', '2026-05-01', '01/05/2026'],
  ['DD/MM/YYYY HH:mm', ' 2026-05-01 08:30', '01/05/2026 08:30'],
  ['DD/MM/YYYY', '2010/11/25', '25/11/2010'],
  ['DD/MM/YYYY', '2010.11.25', '25/11/2010'],
  ['DD/MM/YYYY', '2010年11月25日', '25/11/2010'],
  ['DD/MM/YYYY', '2010/1/5', '2010-1-5'],
  ['DD/MM/YYYY', '2553/11/25', '25/11/2553'],
  ['DD/MM/YYYY HH:mm', '2010/1/5 8:30', '05/01/2010 08:30'],
  ['YYYY-MM-DD', '2010年1月5日', '2010-01-05'],
  ['DD/MM/YYYY', '５月１日', '01/05'],
  ['YYYY-MM-DD', '5月1号', '01/05'],
  ['DD/MM/YYYY', '26年5月12日', '26年5月12日'],
  ['DD/MM/YYYY', '๑／๕/２０２６', '01/05/2026'],
  ['DD/MM/YYYY HH:mm', '5/3/26 8:30', '05/03/2026 08:30'],
  ['HH:mm', '8:5', '08:5'],
  ['HH:mm', '5p', '17:00'],
  ['HH:mm', '17:00m', '17:00'],
  ['HH:mm', '53:0p', '17:30'],
  ['HH:mm', '12:30 a.m.', '00:30'],
  ['HH:mm', '12 PM', '12:00'],
  ['HH:mm', '3.05pm', '15:05'],
  ['HH:mm', '5:30 PM ', '17:30'],
  ['DD/MM/YYYY HH:mm', '05/03/2026 8a', '05/03/2026 08:00'],
])('in %s, typed %j reads %j', (format, typed, masked) => {
  // '53:0p' is 5:30 after the mask has moved the colon: its digits 530 split into 5 and 30, and p
  // adds 12 hours. '17:00m' is a '5p' already turned, followed by its m.
  expect(maskDate(typed, format)).toBe(masked)
})

// On 26 December, 5 March lies 296 days back and stays in 2026; 5 January lies 355 back, beyond
// the usual 300, and moves to 2027. Year 46 is just within 20 years, 05 is not and stays. In
// '83:0' no hour is 83, so it reads 08:30.
test.each([
  ['date', '05/03', '05/03/2026'],
  ['date', '05/1', '05/01/2027'],
  ['date', '05/01/27', '05/01/2027'],
  ['date', '05/01/46', '05/01/2046'],
  ['date', '05/01/47', '05/01/2004'],
  ['date', '28/12/69', '28/12/2026'],
  ['date', '05/01/05', '05/01/05'],
  ['date', '2010年1月5日', '2010-01-05'],
  ['date', '1月5', '05/01/2027'],
  ['date', '2026-05-1', '2026-05-01'],
  ['date', '05', '05'],
  ['dateTime', '05/01/27 8', '05/01/2027 08:00'],
  ['time', '8', '08:00'],
  ['time', '08:3', '08:03'],
  ['time', '83:0', '08:30'],
  ['date', '2026-3-5', '2026-03-05'],
] as const)('a %s left as %j is taken as %j', (kind, text, meant) => {
  setDate('2026-12-26')
  expect(completeTyped(text, kind)).toBe(meant)
  vi.useRealTimers()
})

// On 27 December 2026, 10 February lies 320 days back: beyond 300 it moves to 2027, but isPast
// allows 366 and keeps 2026. With a start, days are counted from there: 6 February is 268 days
// before 1 November, so only the 183 of requestedDay moves it on.
test.each([
  ['2026-12-27', '10/02', {}, '10/02/2027'],
  ['2026-12-27', '10/02', { isPast: true }, '10/02/2026'],
  ['2026-12-27', '31/12', { isPast: true }, '31/12/2026'],
  ['2026-12-27', '15/03', { daysBack: 65 }, '15/03/2027'],
  ['2026-12-27', '05/11', { daysBack: 65 }, '05/11/2026'],
  ['2026-12-27', '15/03', nearerDay, '15/03/2027'],
  ['2026-12-27', '15/07', nearerDay, '15/07/2026'],
  ['2027-01-20', '15/03', nearerDay, '15/03/2027'],
  ['2027-01-20', '15/11', nearerDay, '15/11/2026'],
  ['2026-12-27', '10/02', { needsYear: true }, '10/02'],
  ['2026-12-27', '10/02/25', { needsYear: true }, '10/02/2025'],
  ['2026-12-27', '05/03/30', { shortYears: 'thai' }, '05/03/30'],
  ['2026-12-27', '05/03/69', { shortYears: 'thai' }, '05/03/2026'],
  ['2026-12-27', '05/03/30', { shortYears: 'none' }, '05/03/30'],
  ['2026-12-27', '05/03/69', { shortYears: 'none' }, '05/03/69'],
  ['2026-12-27', '11/02', { start: '2026-02-10' }, '11/02/2026'],
  ['2026-12-27', '09/02', { start: '2026-02-10' }, '09/02/2026'],
  ['2026-12-27', '03/01', { start: '2026-12-28' }, '03/01/2027'],
  ['2026-10-18', '06/02', { start: '2026-11-01', ...requestedDay }, '06/02/2027'],
  ['2027-01-02', '28/12', {}, '28/12/2026'],
  ['2027-01-02', '10/02', {}, '10/02/2027'],
  ['2027-01-02', '10/02', { isPast: true }, '10/02/2026'],
  ['2027-01-02', '28/12', { isPast: true }, '28/12/2026'],
  ['2027-01-02', '05/01', { start: '2026-12-28T00:00:00.000Z' }, '05/01/2027'],
  ['2028-02-29', '29/02', { isPast: true }, '29/02/2028'],
  ['2028-02-29', '01/05', { isPast: true }, '01/05/2027'],
  ['2028-02-29', '28/02', { start: '2028-02-29' }, '28/02/2028'],
] as const)('on %s "%s" with %o is %s', (now, text, hints, meant) => {
  setDate(now)
  expect(completeTyped(text, 'date', hints)).toBe(meant)
  vi.useRealTimers()
})

test.each([
  ['DD/MM/YYYY', '2026-03-05', '05/03/2026'],
  ['DD/MM/YYYY', '2007/1/15', '2007-1-15'],
  ['DD/MM/YYYY', '2569-03-05', '05/03/2569'],
  ['DD/MM/YYYY', '5/3/2026', '05/03/2026'],
  ['DD/MM/YYYY HH:mm', '2012-11-10 8:30', '10/11/2012 08:30'],
  ['YYYY-MM-DD', '2026-03-05', '2026-03-05'],
  ['DD/MM/YYYY', '12月3日', '03/12'],
  ['YYYY-MM-DD', '1月12日', '12/01'],
  ['DD/MM/YYYY', '2026年1月5日', '2026-1-5'],
  ['DD/MM/YYYY', '2026年11月25日', '25/11/2026'],
  ['YYYY-MM-DD', '2026年1月5日', '2026-01-05'],
  ['HH:mm', '9点30分', '09:30'],
  ['HH:mm', '9点半', '09半'],
  ['HH:mm', '下午3点', '下午3点'],
])('in %s, "%s" keyed figure by figure becomes "%s"', (format, typed, masked) => {
  // Each result is masked again with the next key, as in a field. '2026-03-05' passes for
  // '20/26/03' until its second hyphen makes it '2026-03-', and turns day first once the day has
  // two digits.
  expect(typed.split('').reduce((text, key) => maskDate(text + key, format), '')).toBe(masked)
})

test('a range that is typed by hand is no day of another century', () => {
  for (const range of ['12-14/2/27', '28/2-2/3', '12/2-14/2']) {
    // The first hyphen is taken for a slash: '12-14/2/' stands as '12/14/2' and then becomes
    // '1214-2-'.
    const keyed = range.split('').reduce((text, key) => maskDate(text + key, 'YYYY-MM-DD'), '')
    expect(readTyped(completeTyped(keyed, 'date')), range).toBeUndefined()
  }
  // What ends never.
  for (const year of ['2999', '9999']) expect(readStored(`${year}-12-31`, 'date')).toBe(`${year}-12-31 00:00:00`)
})

test('a year of the Thai calendar is typed as well', () => {
  // 2567 - 543 is 2024, a leap year, so the day exists. Stored years are not converted.
  expect(readTyped('29/02/2567')).toBe('2024-02-29 00:00:00')
  expect(readStored('2567-02-28', 'date')).toBe('2567-02-28 00:00:00')
})
