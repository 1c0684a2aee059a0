import { expect, it } from 'vitest'
import { pairPeriods, sheetHours } from './sheetHours.ts'
import { checkFields, pairs } from './sheetPairs.ts'
import type { DayPlan } from './timedShifts.ts'

const at = (time: string) => Date.parse(`2026-03-02T${time}:40Z`)
const office: DayPlan = {
  ws_date: '2026-03-02',
  ws_normal_start1: '09:00',
  ws_normal_end1: '18:00',
  ws_rest_start: '13:00',
  ws_rest_end: '14:00',
  ws_ot_start1: '18:30',
  ws_ot_end1: '21:30',
}
const shop = {
  ...office,
  ws_rest_start: null,
  ws_rest_end: null,
  ws_ot_start1: null,
  ws_ot_end1: null,
  ws_normal_start2: '19:00',
  ws_normal_end2: '22:00',
}
const early = { ...office, ws_ot_early_start: '06:00', ws_ot_early_end: '08:30' }
const kiln = {
  ...shop,
  ws_normal_start1: '06:00',
  ws_normal_end1: '14:00',
  ws_ot_start1: '14:00',
  ws_ot_end1: '18:00',
  ws_normal_start2: null,
  ws_normal_end2: null,
}
const [regular, ot, regular2, before] = ['time_', 'time_ot_', 'time_2', 'time_ot_early_'] as const

/** Pairs as "time_ 09:00-18:02"; hours as those that are paid. */
const paidFor = (plan: DayPlan, ...clocked: string[]) => {
  const times = clocked.flatMap((text) => {
    const [, name, second, from, to] = /^(time_(?:ot_)?(?:early_)?)(2?) (.*)-(.*)$/.exec(text)!
    return [
      [`${name}checkin${second}`, at(from!)],
      [`${name}checkout${second}`, at(to!)],
    ]
  })
  const hours = sheetHours(Object.fromEntries(times), plan, 'UTC')
  return Object.fromEntries(
    pairs.flatMap(({ rounded }) => (hours[rounded] ? [[rounded.replace('roundedtime', ''), hours[rounded]]] : [])),
  )
}

it('shows that the in of overtime is missing, whoever stayed for its first minutes', () => {
  const sheet = { time_checkin: at('09:00'), time_checkout: at('18:50'), time_ot_checkout: at('21:03') }
  expect(pairPeriods(sheet, office, 'UTC')[2]).toEqual({ start: Number.NaN, end: Date.parse('2026-03-02T21:03Z') })
})

it.each<[name: string, plan: DayPlan, clocked: string[], paid: Record<string, number>]>([
  ['overtime apart', office, ['time_ 09:00-18:02', 'time_ot_ 18:28-21:00'], { [regular]: 8, [ot]: 2.5 }],
  [
    'the last clock chosen as the out of the shift too',
    office,
    ['time_ 09:00-21:00', 'time_ot_ 18:28-21:00'],
    { [regular]: 8.5, [ot]: 2.5 },
  ],
  [
    'overtime whose forgotten out was typed as that of the shift',
    office,
    ['time_ 09:00-21:35', 'time_ot_ 18:45-'],
    { [regular]: 8, [ot]: 2.75 },
  ],
  ['overtime that still lacks its out', office, ['time_ 09:00-18:05', 'time_ot_ 18:28-'], { [regular]: 8 }],
  [
    'early overtime whose forgotten in was typed as that of the shift',
    early,
    ['time_ 06:00-18:00', 'time_ot_early_ -08:15'],
    { [regular]: 8, [before]: 2.25 },
  ],
  [
    'called back after overtime that was not clocked apart from the shift',
    office,
    ['time_ 09:00-21:30', 'time_ot_ 22:30-23:30'],
    { [regular]: 8, [ot]: 4 },
  ],
  ['overtime within the shift', office, ['time_ 09:00-18:00', 'time_ot_ 15:00-16:00'], { [regular]: 7, [ot]: 1 }],
  [
    'a colleague’s late shift in place of an early one with planned overtime',
    kiln,
    ['time_ 13:53-22:11'],
    { [regular]: 8.25 },
  ],
  ['only the overtime after a missed shift', kiln, ['time_ 13:53-18:04'], { [ot]: 4 }],
  [
    'rests that overlap',
    { ...office, ws_restafterlunch_start: '13:30', ws_restafterlunch_end: '14:30' },
    ['time_ 09:00-18:00'],
    { [regular]: 7.5 },
  ],
  [
    'two shifts that share an hour',
    shop,
    ['time_ 09:00-20:00', 'time_2 19:00-22:00'],
    { [regular]: 11, [regular2]: 2 },
  ],
  [
    'a stored plan whose overtime begins within its shift',
    { ...office, ws_ot_start1: '17:00' },
    ['time_ 09:00-21:00'],
    { [regular]: 8, [ot]: 3 },
  ],
  [
    'the same plan, left before the shift was over',
    { ...office, ws_ot_start1: '17:00' },
    ['time_ 09:00-17:30'],
    { [regular]: 7.5 },
  ],
])('counts each minute once: %s', (_name, plan, clocked, paid) => {
  expect(paidFor(plan, ...clocked)).toEqual(paid)
})

it('never holds more hours than lie between the first time and the last, whatever stands in the sheet', () => {
  let seed = 7
  const draw = (below: number) => (seed = (seed * 48_271) % 2_147_483_647) % below
  for (let round = 0; round < 2000; round++) {
    const times = Object.fromEntries(
      checkFields.flatMap((field) => (draw(3) ? [[field, at('00:00') + draw(1440) * 60_000]] : [])),
    )
    const hours = sheetHours(times, [office, shop, null][draw(3)], 'UTC')
    const sum = pairs.reduce((total, { raw }) => total + hours[raw], 0)
    const span = Math.max(...Object.values(times)) - Math.min(...Object.values(times))
    expect(sum, JSON.stringify(times)).toBeLessThanOrEqual(span / 3_600_000 + 0.03)
  }
})

const rest = (from: string, to: string) => ({ ws_rest_start: from, ws_rest_end: to })
const porter = (ws_date: string, from: string, to: string): DayPlan => ({
  ws_date,
  ws_normal_start1: '22:00',
  ws_normal_end1: '06:00',
  ...rest(from, to),
})
const waiter = (ws_date: string, until: string, overtime: string): DayPlan => ({
  ws_date,
  ws_normal_start1: '17:00',
  ws_normal_end1: until,
  ws_ot_start1: until,
  ws_ot_end1: overtime,
})
const [lisbon, newYork] = ['Europe/Lisbon', 'America/New_York']

// Clocks are put back at two in the nights of 24 October in Lisbon and 31 October in New York, and forward in spring.
it.each<[zone: string, plan: DayPlan, into: string, out: string, hours: number, overtime: number]>([
  [lisbon, porter('2026-10-24', '00:30', '01:30'), '24T22:00+01', '25T06:00+00', 8, 0],
  [lisbon, porter('2026-10-24', '01:00', '02:00'), '24T22:00+01', '25T06:00+00', 8, 0],
  [newYork, porter('2026-10-31', '01:00', '02:00'), '31T22:00-04', '32T06:00-05', 8, 0],
  [newYork, porter('2026-10-31', '01:30', '02:00'), '31T22:00-04', '32T06:00-05', 8.5, 0],
  [lisbon, porter('2026-03-28', '01:00', '02:00'), '28T22:00+00', '29T06:00+01', 6, 0],
  [newYork, porter('2026-03-07', '01:00', '02:00'), '07T22:00-05', '08T06:00-04', 6, 0],
  [newYork, porter('2026-03-07', '02:00', '03:00'), '07T22:00-05', '08T06:00-04', 6, 0],
  [lisbon, waiter('2026-10-24', '01:00', '03:00'), '24T17:00+01', '25T03:00+00', 8, 3],
  [newYork, waiter('2026-03-07', '02:00', '04:00'), '07T17:00-05', '08T04:00-04', 9, 1],
])('pays in %s, on the plan of %o, what passed between %s and %s without a rest as long as planned', (...given) => {
  const [zone, plan, into, out, hours, overtime] = given
  const month = plan.ws_date.slice(0, 8)
  const [time_checkin, time_checkout] = [into, out].map((time) =>
    Date.parse(`${month}${time}:00`.replace('2026-10-32', '2026-11-01')),
  )
  const paid = sheetHours({ time_checkin, time_checkout }, plan, zone)
  expect([paid.time_roundedtime, paid.time_ot_roundedtime]).toEqual([hours, overtime])
})
