/*
 * Tests the rules of a time card without a screen or a service. cardOf turns a line of times into
 * a sheet and lets buildCards make the card. The tests then read its hours and pairs, ask
 * checkClocks which clocks are uncounted or doubtful, and let exchangeTimes swap two slots. The
 * tables come in opposites, cases that must raise a question and cases that must not, so a changed
 * limit has to satisfy both.
 */
import { describe, expect, it, vi } from 'vitest'
import { unclocked, type WaitingEmployee } from '../../../common/actions/approval/timeAttendanceBoard.ts'
import { type CheckField, checkFields } from '../../../common/rules/sheetPairs.ts'
import { exchangeTimes } from './exchangeTimes.ts'
import { buildCards, checkClocks, shownPairs } from './timeCard.ts'

// Keeps the zone of the machine out of the results; buildCards is given the zone of the sheets
// itself.
vi.stubEnv('TZ', 'UTC')

const slots = { in: 'time_checkin', out: 'time_checkout', otIn: 'time_ot_checkin', otOut: 'time_ot_checkout' } as const
/**
 * The order matters: the first time in a line goes into the regular in, then come the out and the
 * two of overtime.
 */
const fields: CheckField[] = Object.values(slots)

/** `times` are those of the four slots, "-" where nothing was clocked; `clocks` all that the day has. */
function cardOf(times: string, plan: object | null = null, figures = {}, clocks = '') {
  // The 40 seconds must not show up on the card, whose times end in minutes.
  const clocked = times.split(' ').map((time, at) => [fields[at], time === '-' ? unclocked : `2024-03-05T${time}:40Z`])
  // Later parts win: all slots start as unclocked, the given times replace some, and `figures` can
  // set hours, rests or anything else.
  const sheet = { ...Object.fromEntries([...checkFields.map((field) => [field, unclocked]), ...clocked]), ...figures }
  const RawTimeSheets = clocks.split(' ').map((time) => ({ dateTime: `2024-03-05 ${time}` }))
  const employee = { TimeSheets: [{ ...sheet, RawTimeSheets, time_checkdate: '2024-03-05' }], WorkSchedules: [plan] }
  return buildCards([employee as WaitingEmployee], 'UTC')[0]!
}

// Without stored hours, 9 h 7 min become 9.00 and 8 h 50 min become 8.75. Zeros count as not
// stored, while a stored 8.83 is shown as it is. A missing out gives 0.00.
it.each([
  ['08:02 17:09', {}, ['9.00', '9.00']],
  ['08:00 16:50', { time_rawtime: 0, time_roundedtime: 0 }, ['8.75', '8.75']],
  ['08:00 16:50', { time_rawtime: 8.83, time_roundedtime: 6.6 }, ['8.83', '6.60']],
  ['08:00 -', {}, ['0.00', '0.00']],
])('shows the hours of %s with %o as they are stored, else on quarters', (times, figures, expected) => {
  const { hours } = cardOf(times, null, figures)
  expect([hours.time_rawtime, hours.time_roundedtime]).toEqual(expected)
})

it('shows the pairs that are planned or clocked', () => {
  const shown = (...given: Parameters<typeof cardOf>) =>
    shownPairs(cardOf(...given)).map(({ kind, shift }) => kind + shift)
  // The first regular pair shows even if nothing was planned or clocked.
  expect(shown('- -')).toEqual(['regular1'])
  expect(shown('- - 19:00')).toEqual(['regular1', 'ot1'])
  // Only the start of the second overtime is planned, and the first stays hidden: pairs are judged
  // one by one.
  expect(shown('- -', { ws_date: '2024-03-05', ws_ot_start2: '22:00' })).toEqual(['regular1', 'ot2'])
})

// A row holds the times in the slots, all clocks of the day and the one that no pair accounts for.
// In the last row 06:24 and 14:34 follow a counted time by 14 minutes, and 10:00 and 10:30 lie
// within the shift, so none is named.
it.each([
  ['a nurse who stayed for the next shift', '06:10 14:20', '06:10 14:20 22:10', '22:10'],
  ['a guard whose night ended in the morning of his next one', '18:58 23:02', '07:04 18:58 23:02', '07:04'],
  [
    'a lone clock between a shift and its overtime',
    '06:00 14:00 18:00 21:00',
    '06:00 14:00 16:00 18:00 21:00',
    '16:00',
  ],
  ['a forgotten out', '06:10 -', '06:10 14:40', '14:40'],
  ['touches too many and a break', '06:10 14:20', '06:10 06:24 10:00 10:30 14:20 14:34', ''],
])('names what was clocked and not counted of %s, until it is', (_, times, clocks, uncounted) => {
  const card = cardOf(times, null, {}, clocks)
  expect(checkClocks(card).uncounted.map((time) => time.slice(11))).toEqual(uncounted ? [uncounted] : [])
  // Entering the clock in any slot settles it, here in that of a second shift.
  if (uncounted) card.times.time_checkin2 = `2024-03-05 ${uncounted}`
  expect(checkClocks(card).uncounted).toEqual([])
})

it('tells all clocks once some lie between the times that its pairs show', () => {
  const clockedOf = (clocks: string) => checkClocks(cardOf('08:00 17:00', null, {}, clocks)).clocked
  expect(clockedOf('08:00 12:01 12:58 17:00')).toHaveLength(4)
  // With no clock beyond the two that the pair shows there is nothing more to tell.
  expect(clockedOf('08:00 17:00')).toEqual([])
})

const office = { ws_normal_start1: '09:00', ws_normal_end1: '18:00', ws_rest_start: '13:00', ws_rest_end: '14:00' }
const late = { ws_normal_start1: '15:00', ws_normal_end1: '23:00' }
const evening = { ...office, ws_ot_start1: '18:30', ws_ot_end1: '21:30' }
const show = { ws_normal_start1: '10:00', ws_normal_end1: '14:00', ws_ot_start1: '18:00', ws_ot_end1: '22:30' }
/**
 * Has its ws_date already, because one test hands it to cardOf directly; the tables add the date
 * themselves.
 */
const ferry = {
  ws_date: '2024-03-05',
  ws_normal_start1: '05:30',
  ws_normal_end1: '19:30',
  ws_rest_start: '10:00',
  ws_rest_end: '15:00',
}

// In the first row the gap from 10:41 to 13:52 lasts over three hours, while the plan allows one
// for rest. Other rows have a clock without a partner, or times that don't fit the plan.
it.each([
  ['who was at home in between', office, '09:03 18:34', '09:03 10:41 13:52 18:34'],
  ['who went home from a shower, and clocked no lunch', office, '09:03 18:34', '09:03 10:11 12:05 18:34'],
  ['who touched twice as he left for that', office, '09:03 18:34', '09:03 10:41 10:43 14:52 18:34'],
  ['who may have stayed from his shift until the evening', show, '10:00 22:40', '10:00 22:40'],
  [
    'a trainer who forgot to clock one end of his class at noon',
    { ws_normal_start1: '07:00', ws_normal_end1: '08:00' },
    '06:47 11:53',
    '06:47 08:05 11:53',
  ],
  ['who forgot to leave one of two places, without a plan', null, '05:52 19:58', '05:52 16:58 19:58'],
  ['a technician who forgot to leave his evening customer', office, '08:55 19:10', '08:55 18:04 19:10'],
  [
    'who left as his shift ended, and clocked long after its planned overtime',
    evening,
    '08:55 23:10',
    '08:55 18:04 23:10',
  ],
  ['who clocked at the yard and at a house, and forgot it there later', office, '08:50 09:35', '08:50 09:35'],
  ['who may have changed his late shifts with nights', late, '07:03 22:54', '07:03 22:54'],
  ['four calls on a Sunday', null, '09:10 21:27', '09:10 09:32 13:40 14:02 17:30 17:48 21:05 21:27'],
  ['two calls after a day', office, '09:00 18:00 19:30 23:40', '09:00 12:58 14:01 18:00 19:30 19:50 23:20 23:40'],
])('asks to check the hours of %s', (_, plan, times, clocks) => {
  const card = cardOf(times, plan && { ws_date: '2024-03-05', ...plan }, {}, clocks)
  // A doubt lists all clocks of the day, since the approver needs the whole row to judge it.
  expect(checkClocks(card).doubtful).toEqual(card.clocks)
})

// The planned rest lasts five hours, 10:00 to 15:00, and no clock confirms it. That is only odd
// for somebody who otherwise clocks his rests.
it('asks about a long rest that somebody may have worked through, unless he never clocks his rests', () => {
  const cards = [true, false].map((clocks_rests) => cardOf('05:21 19:33', ferry, { clocks_rests }, '05:21 19:33'))
  expect(cards.map((card) => checkClocks(card).doubtful.length)).toEqual([2, 0])
})

it('asks no more once the approver has entered the hours that the clocks tell', () => {
  // The clocks tell of 09:00 to 10:00 and 15:00 to 18:00, so 1 + 3 = 4 hours. Entering just that
  // figure ends the doubt.
  const card = cardOf('09:00 18:00', { ws_date: '2024-03-05', ...office }, {}, '09:00 10:00 15:00 18:00')
  expect(checkClocks(card).doubtful).toHaveLength(4)
  card.hours.time_roundedtime = '4.00'
  expect(checkClocks(card).doubtful).toEqual([])
})

// From 13:56 to the planned end at 18:00 are 4 hours, and the 4.5 after it were counted as
// overtime, though together they look like one late shift. From 11:40 it is 6 h 20 min less an
// hour of lunch, 5.25 on quarters: he came late, and nothing is asked.
it('asks about the overtime of who was moved to the late shift before his plan was, not of who came late', () => {
  const cards = [
    ['13:56 22:33', 4],
    ['11:40 22:33', 5.25],
  ].map(([times, time_roundedtime]) => {
    const figures = { time_roundedtime, time_ot_roundedtime: 4.5 }
    return cardOf(String(times), { ws_date: '2024-03-05', ...evening }, figures, String(times))
  })
  expect(cards.map((card) => checkClocks(card).doubtful.length)).toEqual([2, 0])
  // Booked as 8 regular hours without overtime, the late shift raises no question.
  Object.assign(cards[0]!.hours, { time_roundedtime: '8.00', time_ot_roundedtime: '0.00' })
  expect(checkClocks(cards[0]!).doubtful).toEqual([])
})

// The counterpart of the table above: days with unusual clocks that still have a plain
// explanation, such as a lunch of 65 minutes taken two hours late.
it.each([
  ['a late lunch', office, '09:00 18:00', '09:00 15:10 16:15 18:00'],
  [
    'lunch that is paid',
    { ws_normal_start1: '09:00', ws_normal_end1: '18:00' },
    '09:00 18:00',
    '09:00 12:50 14:05 18:00',
  ],
  ['one end of it', office, '09:00 18:00', '09:00 13:04 18:00'],
  ['a cigarette, which is no second touch', office, '09:00 18:00', '09:00 10:30 10:36 13:00 13:50 18:00'],
  ['the yard and a house, as somebody comes and as he leaves', office, '08:50 18:35', '08:50 09:35 18:02 18:35'],
  ['each customer', office, '08:00 18:00', '08:00 09:10 10:40 12:20 13:50 15:00 16:30 18:00'],
  ['what somebody has typed since', null, '06:00 20:00', '06:00 09:00 17:00'],
  ['one end of lunch before overtime', office, '08:50 18:05 18:30 21:00', '08:50 13:04 18:05 18:30 21:00'],
  ['a single clock before planned overtime', evening, '08:55 21:35', '08:55 18:04 21:35'],
  ['an evening by itself', show, '10:00 14:00 18:00 22:30', '10:00 14:00 18:00 22:30'],
  ['the hours between two sailings', ferry, '05:21 19:33', '05:21 10:24 14:55 19:33'],
])('asks nothing about %s', (_, plan, times, clocks) => {
  // Set for each row, so that no case passes merely because its employee never clocks rests.
  const card = cardOf(times, plan && { ws_date: '2024-03-05', ...plan }, { clocks_rests: true }, clocks)
  expect(checkClocks(card).doubtful).toEqual([])
})

describe('dropping a time', () => {
  // An exchange is judged by the times as they would stand afterwards. With 21:00 17:00 08:00
  // 20:00, the in dropped onto the overtime in would give 08:00 17:00 21:00 20:00: overtime would
  // start after its end, so it is refused. If the target slot was empty, the move is allowed
  // without regard to order.
  it.each([
    ['17:05 07:55 - -', 'out', 'in', '07:55 17:05 - -'],
    ['07:55 17:05 - -', 'out', 'in', false],
    ['07:55 17:05 - -', 'in', 'out', false],
    ['07:55 17:05 - -', 'in', 'otOut', '- 17:05 - 07:55'],
    ['08:00 20:00 18:00 17:00', 'otOut', 'out', '08:00 17:00 18:00 20:00'],
    ['- 20:00 18:00 17:00', 'otOut', 'out', false],
    ['18:00 17:00 08:00 20:00', 'in', 'otIn', '08:00 17:00 18:00 20:00'],
    ['08:00 17:00 18:00 20:00', 'in', 'otIn', false],
    ['21:00 17:00 08:00 20:00', 'in', 'otIn', false],
    ['08:00 18:00 17:00 -', 'out', 'otIn', '08:00 17:00 18:00 -'],
  ] as const)('of %s from %s onto %s leaves %s', (times, source, target, expected) => {
    const card = cardOf(times)
    expect(exchangeTimes(card, slots[source], slots[target])).toBe(Boolean(expected))
    // A refused exchange must leave the card exactly as it was, hence the comparison with `times`.
    expect(fields.map((field) => card.times[field].slice(11) || '-').join(' ')).toBe(expected || times)
  })

  // Both cases have a lunch from 13:00 to 14:00, once from the plan and once from clocks whose odd
  // seconds must not matter. From 09:00 to 18:00 are 9.00 raw hours, and 8.00 remain without it.
  it.each([
    [
      'planned',
      { ws_normal_start1: '09:00', ws_normal_end1: '18:00', ws_rest_start: '13:00', ws_rest_end: '14:00' },
      {},
    ],
    [
      'clocked on a free day',
      null,
      { time_rest_checkin: '2024-03-05T13:00:05Z', time_rest_checkout: '2024-03-05T14:00:50Z' },
    ],
  ])('onto an empty slot works the hours out anew, without the lunch break that was %s', (_, plan, figures) => {
    const card = cardOf('09:00 - 18:00', plan && { ws_date: '2024-03-05', ...plan }, figures)
    exchangeTimes(card, slots.otIn, slots.out)
    expect(card.hours).toMatchObject({ time_rawtime: '9.00', time_roundedtime: '8.00' })
  })
})

it('pays the second of two hours to whoever left in it, also once another time of his card was moved', () => {
  // Lisbon sets its clocks back that night, so 01:30 occurs twice on the 25th. He came at 17:00
  // local time and left at the second 01:30, which makes 9.5 hours; the local times alone would
  // give 8.5.
  const [came, left] = ['2026-10-24T16:00:00Z', '2026-10-25T01:30:00Z']
  const times = { ...Object.fromEntries(checkFields.map((field) => [field, unclocked])), time_ot_checkin: came }
  const sheet = { ...times, time_checkout: left, time_checkdate: '2026-10-24', RawTimeSheets: [] }
  const [card] = buildCards([{ TimeSheets: [sheet], WorkSchedules: [null] } as never], 'Europe/Lisbon')
  expect(card!.times.time_checkout).toBe('2026-10-25 01:30')
  // Moves only the time he came. The text of the time he left is ambiguous, yet working the hours
  // out anew must still take it for the second 01:30.
  exchangeTimes(card!, slots.otIn, slots.in)
  expect(card!.hours.time_roundedtime).toBe('9.50')
})
