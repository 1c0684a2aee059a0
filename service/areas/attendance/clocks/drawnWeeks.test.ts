import { expect, it } from 'vitest'
import { addDays } from '../../../../common/rules/businessDays.ts'
import { sheetHours } from '../../../../common/rules/sheetHours.ts'
import { pairs } from '../../../../common/rules/sheetPairs.ts'
import { type DayPlan, type TimedShift, timedShifts } from '../../../../common/rules/timedShifts.ts'
import { dayAt, instantAt, wallAt } from '../../../../common/rules/wallClock.ts'
import { fileClocks } from './fileClocks.ts'

const zone = 'Asia/Kuala_Lumpur'
const [minute, hour] = [60_000, 3_600_000]

const shift = (start: string, end: string, more: Partial<DayPlan> = {}) => ({
  ws_normal_start1: start,
  ws_normal_end1: end,
  ...more,
})
const twice = (start: string, end: string, start2: string, end2: string) =>
  shift(start, end, { ws_normal_start2: start2, ws_normal_end2: end2 })
const office = shift('09:00', '18:00', { ws_rest_start: '13:00', ws_rest_end: '14:00' })
const overtime = { ...office, ws_ot_start1: '18:30', ws_ot_end1: '21:30' }
const [morning, noon] = [shift('06:00', '14:00'), shift('14:00', '22:00')]
const night = shift('22:00', '06:00', { ws_rest_start: '02:00', ws_rest_end: '02:30' })
const [short, split] = [twice('08:00', '12:00', '14:00', '18:00'), twice('08:00', '12:00', '17:00', '21:00')]
const [longDay, longNight] = [shift('07:00', '19:00'), shift('19:00', '07:00')]
const [straight, double] = [twice('06:00', '14:00', '14:00', '22:00'), twice('08:00', '16:00', '16:30', '22:00')]

/** What people work from Monday on; missing days are free. */
const rosters: Record<string, readonly (Partial<DayPlan> | undefined)[]> = {
  'office hours': [office, office, office, office, office],
  'planned overtime': [overtime, overtime, overtime, overtime, overtime, overtime],
  nights: [night, night, night, night, night],
  'changing shifts': [noon, noon, morning, undefined, night, night],
  'long days and nights': [longDay, longDay, longDay, undefined, longNight, longNight],
  'two shifts with a short break': [short, short, short, short, short],
  'two shifts with a long break': [split, split, split, split, split, split],
  'two shifts that meet': [straight, morning, straight, noon, double, undefined, double],
}

/**
 * A week of plans, the clocks that somebody made in it, and the hours that they were meant to tell of each day. `forgotten`
 * is the share of times at which he came or left without a clock.
 */
function drawWeek(draw: () => number, roster: readonly (Partial<DayPlan> | undefined)[], forgotten: number) {
  const happens = (chance: number) => draw() < chance
  /** So many minutes after an instant, between two bounds. */
  const after = (at: number, from: number, to: number) => at + Math.floor(from + draw() * (to - from + 1)) * minute
  const plans = roster.flatMap((times, day) => (times ? [{ ...times, ws_date: addDays('2026-03-02', day) }] : []))
  const shifts = plans.flatMap((plan) => timedShifts(plan, zone))
  const isPlanned = (date: string) => plans.some(({ ws_date }) => ws_date === date)
  const clocks: number[] = []
  const told: Record<string, number> = {}
  const work = (date: string, from: number, to: number) => {
    for (const at of [from, to])
      if (!forgotten || !happens(forgotten)) clocks.push(at, ...(happens(0.12) ? [after(at, 1, 9)] : []))
    told[date] = (told[date] ?? 0) + (to - from) / hour
  }
  const meets = (one?: TimedShift, next?: TimedShift) =>
    one !== undefined && next !== undefined && next.work.start - one.work.end <= hour

  let left = 0
  for (const [place, { date, work: planned, overtime, rest }] of shifts.entries()) {
    const [before, next] = [shifts[place - 1], shifts[place + 1]]
    const isSplit = before?.date === date || next?.date === date
    if (happens(0.07)) continue
    let from = after(planned.start, happens(0.1) ? -110 : -25, happens(0.05) ? 120 : 9)
    let to = after(planned.end, happens(0.05) ? -100 : -5, happens(0.12) ? 180 : 25)
    if (meets(before, shifts[place])) from = Math.max(after(planned.start, -15, 15), left + minute)
    if (meets(shifts[place], next)) to = after(planned.end, -20, 20)
    // Between two shifts of a day people leave and come back at any time of the break.
    else if (next?.date === date && happens(0.3))
      to = after(planned.end, 0, (next.work.start - planned.end) / minute - 40)
    else if (next) to = Math.min(to, after(next.work.start, -60, -30))
    if (!meets(before, shifts[place])) from = Math.max(from, after(left, 16, 45))
    // Who has been called in since the morning comes at most an hour early.
    if (before?.date !== date && left > instantAt(zone, date, 255)) from = Math.max(from, planned.start - hour)
    if (to - from < hour) continue

    work(date, from, to)
    if (rest && happens(0.35)) clocks.push(after(rest.start, -10, 10), after(rest.end, -5, 15))
    else if (!isSplit && happens(0.06)) clocks.push(after(from, 150, 200))
    else if (happens(0.06) && to - from > 6 * hour) clocks.push(after(from, 60, 80), after(from, 100, 160))
    left = Math.max(...clocks)

    const room = (Math.min(next?.work.start ?? Infinity, to + 17 * hour) - to) / minute
    // Whoever left at another time than planned has gone home once he is away for long.
    const away = Math.abs(to - planned.end) > 20 * minute ? 270 : 60
    if (next?.date === date || room < away + 360 || !happens(0.07)) continue
    // Whoever leaves early for his children works on once they sleep.
    const isEarly = to < planned.end - 20 * minute
    const back = isEarly ? after((overtime ?? planned).end, 35, 180) : after(to, away, room - 330)
    // On a free day, whoever comes from a quarter past four on has come for that day.
    const isFree = !isPlanned(dayAt(zone, back))
    if (back - left < 20 * minute || (isFree && wallAt(zone, back).time > '04:15')) continue
    // So has who had his night's rest before it, and who comes to a planned day but was away at that time.
    const morning = instantAt(zone, dayAt(zone, back), 255)
    const isNewDay = isFree ? back - left >= 11 * hour : left < morning && back >= morning
    work(isNewDay ? dayAt(zone, back) : date, back, after(back, 40, 180))
    left = Math.max(...clocks)
  }
  for (const date of Array.from({ length: 7 }, (_, day) => addDays('2026-03-02', day))) {
    // Where nobody planned a day, some come by night: on a holiday, or in a colleague's place.
    const [start, end] = happens(0.3) ? [1230, 1680] : [480, 780]
    const [from, to] = [instantAt(zone, date, start + draw() * 180), instantAt(zone, date, end + draw() * 240)]
    const isNear = shifts.some(({ work: { start, end } }) => from < end + 7 * hour && to > start - 5 * hour)
    if (!isPlanned(date) && !isNear && happens(0.25)) work(date, from, to)
  }
  return { plans, shifts, clocks, told }
}

/** Draws weeks, and tells the days whose sheets have other hours, without a time that is open, and of how many. */
function findWrong(roster: readonly (Partial<DayPlan> | undefined)[], forgotten = 0) {
  let seed = 7
  const draw = () => (seed = (seed * 48_271) % 2_147_483_647) / 2_147_483_647
  const wrong: string[] = []
  let days = 0
  for (let week = 0; week < 400; week++) {
    const { plans, shifts, clocks, told } = drawWeek(draw, roster, forgotten)
    const filed = fileClocks(
      clocks.map((at) => ({ at })),
      shifts,
      zone,
    )
    for (const date of new Set([...filed.keys(), ...Object.keys(told)])) {
      const times = Object.fromEntries(
        Object.entries(filed.get(date)?.times ?? {}).map(([field, { at }]) => [field, at]),
      )
      const plan = plans.find(({ ws_date }) => ws_date === date)
      const hours = Object.entries(sheetHours(times, plan, zone))
      const paid = hours.reduce((sum, [field, value]) => sum + (field.includes('raw') ? value : 0), 0)
      days++
      if (Math.abs(paid - (told[date] ?? 0)) <= 1.5) continue
      if (forgotten && pairs.some(({ start, end }) => start in times !== end in times)) continue
      const shown = clocks
        .toSorted((one, other) => one - other)
        .map((at) => `${wallAt(zone, at).date.slice(8)}/${wallAt(zone, at).time.slice(0, 5)}`)
      wrong.push(`${date}: ${paid.toFixed(1)} hours for ${(told[date] ?? 0).toFixed(1)}: ${shown.join(' ')}`)
    }
  }
  return { wrong, days }
}

it.each(Object.entries(rosters))('tells the hours that were worked, whatever happens in a week of %s', (_, roster) => {
  const { wrong, days } = findWrong(roster)
  expect(wrong.length, wrong.slice(0, 5).join('\n')).toBeLessThan(days / 1000)
})

it.each(['office hours', 'nights', 'two shifts with a short break'])(
  'leaves a time open where somebody forgot to clock in a week of %s',
  (name) => {
    const { wrong, days } = findWrong(rosters[name]!, 0.02)
    expect(wrong.length, wrong.slice(0, 5).join('\n')).toBeLessThan(days / 50)
  },
)
