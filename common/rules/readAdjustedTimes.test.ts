/*
 * Checks on which day a typed time lands when the typist's zone and the company's differ, for day
 * and night shifts.
 */
import { expect, it } from 'vitest'
import { type Adjustment, readAdjustedTimes } from './readAdjustedTimes.ts'

/**
 * No overtime or rest is planned, so only the regular in and out are at stake.
 */
const day = { ws_normal_start1: '09:00', ws_normal_end1: '18:00' }
const night = { ws_normal_start1: '22:00', ws_normal_end1: '06:00' }

/** A sheet of 3 March in Kuala Lumpur, 13 hours ahead of the New York in which its times are typed. */
it.each<[string, typeof day, Adjustment, string, string]>([
  ['a day shift', day, { time_checkin: '20:05:00', time_checkout: '05:10:00' }, '03T09:05', '03T18:10'],
  ['a night shift', night, { time_checkin: '09:05:00', time_checkout: '17:10:00' }, '03T22:05', '04T06:10'],
  ['an arrival after midnight', night, { time_checkin: '11:20:00', time_checkout: '17:00:00' }, '04T00:20', '04T06:00'],
  ['a night shift without its in', night, { time_checkout: '17:10:00' }, '', '04T06:10'],
  [
    'a time with its date',
    day,
    { time_checkin: '20:05:00', date_clockin: '2025-03-01', time_checkout: null },
    '02T09:05',
    '',
  ],
])('puts the times of %s typed in New York on the day of the company', (_name, plan, sent, into, out) => {
  // The sheet holds no times itself, so one left out comes back as null, just like one cleared
  // with null.
  const times = readAdjustedTimes(sent, { time_checkdate: '2025-03-03' }, plan, '-05:00', 'Asia/Kuala_Lumpur')
  // Expected times are written as the company's clock shows them, at +08:00.
  const [start, end] = [into, out].map((at) => (at ? new Date(`2025-03-${at}+08:00`).toISOString() : null))
  expect(times).toMatchObject({ time_checkin: start, time_checkout: end })
})
