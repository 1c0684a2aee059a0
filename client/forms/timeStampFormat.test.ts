import { expect, test } from 'vitest'
import { momentFormat } from './momentFormat.ts'
import { timeStampFormat } from './timeStampFormat.ts'

test.each([
  [90, '1h 30m', '01:30'],
  [60, '1h', '01:00'],
  [30, '30m', '00:30'],
  [59.9, '59m', '00:59'],
  [1500, '25h', '25:00'],
  [-90, '-2h -30m', undefined],
  ['6000', '100h', '100:00'],
  [0, '', null],
  [null, '', null],
])('%s minutes are written %j or %j', (minutes, short, clock) => {
  expect(timeStampFormat.convertTo(minutes)).toBe(short)
  if (clock !== undefined) expect(timeStampFormat.convertTo(minutes, 'time')).toBe(clock)
})

test.each([
  ['08:00:00', '09:05:59', '01:05'],
  ['08:00:00', '08:01:00', '00:01'],
  ['08:00:00', '08:00:59', null],
  ['09:00:00', '08:00:00', null],
])('from %s to %s is %s', (start, end, span) => {
  expect(timeStampFormat.momentTimeDiff(`2020-05-04 ${start}`, `2020-05-04 ${end}`)).toBe(span)
})

test('a span needs both ends', () => {
  expect(timeStampFormat.momentTimeDiff('2020-05-04T08:00:00Z', '2020-05-05T09:05:00Z')).toBe('25:05')
  expect(timeStampFormat.momentTimeDiff(null, '2020-05-04 08:00')).toBeNull()
  expect(timeStampFormat.momentTimeDiff('2020-05-04 08:00', 'soon')).toBeNull()
})

test.each([
  // in, out, shift, overtime, worked, overtime worked
  ['07:55', '20:10', '08:00-17:00', '18:00-20:00', '09:00', '01:05'],
  ['08:00', '18:30', '08:00-17:00', '18:00-20:00', '10:30', undefined],
  ['08:00', '20:00', '08:00-16:30', '17:30-20:00', '08:00', '01:30'],
  ['08:00', '20:00', '08:00-17:00', '17:00-20:00', '12:00', undefined],
  ['22:00', '06:10', '', '', '08:10', undefined],
  ['22:00', '', '22:00-06:00', '', null, undefined],
])(
  'in %s, out %s, shift %s, overtime %s: worked %s, overtime %s',
  (checkIn, checkOut, shift, overtime, worked, extra) => {
    const at = (time?: string) => (time ? `2020-05-04 ${time}` : undefined)
    const [shiftStart, shiftEnd] = shift.split('-')
    const [overtimeStart, overtimeEnd] = overtime.split('-')
    const day = [at(checkIn), at(checkOut), at(shiftStart), at(shiftEnd), at(overtimeStart), at(overtimeEnd)] as const
    expect(timeStampFormat.workedTimeDiff(...day)).toBe(worked)
    expect(timeStampFormat.workedTimeDiff(...day, { mode: true })).toBe(extra)
  },
)

test('times in tables are the device’s own when told to be local', () => {
  const ownZone = process.env.TZ
  try {
    process.env.TZ = 'Asia/Bangkok'
    expect(momentFormat('2020-05-01 08:00:00', 'DD/MM/YYYY HH:mm', 'local')).toBe('01/05/2020 15:00')
    expect(momentFormat('2020-05-01 08:00:00', 'HH:mm')).toBe('08:00')
    process.env.TZ = 'America/New_York'
    expect(momentFormat('2020-05-01T08:00:00Z', 'HH:mm', 'local')).toBe('04:00')
    expect(momentFormat('2020-05-01', 'DD/MM/YYYY')).toBe('01/05/2020')
    expect(momentFormat('0000-00-00 00:00:00', 'HH:mm')).toBe('')
    expect(momentFormat('unknown', 'HH:mm')).toBe('')
  } finally {
    process.env.TZ = ownZone
  }
})
