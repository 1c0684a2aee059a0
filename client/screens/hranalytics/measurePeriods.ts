import type { ReportedPlan, TimeSheet } from '../../../common/actions/hranalytics/reportRows.ts'
import { pairPeriods } from '../../../common/rules/sheetHours.ts'
import { type CheckField, checkFields, type Pair, pairs } from '../../../common/rules/sheetPairs.ts'
import { type Period, timedShifts } from '../../../common/rules/timedShifts.ts'
import { startOfMinute, wallAt } from '../../../common/rules/wallClock.ts'
import type { ActualFigures } from './periodFigures.ts'
import { minute, minutesBetween, plannedSpan, showLength, type WallTime, wholeHours } from './wallTimes.ts'

export interface PlannedPeriod {
  /** An end before its start lies on the next day. */
  start: WallTime
  end: WallTime
  minutes: number | undefined
}

export const planPeriods = (plan: ReportedPlan): PlannedPeriod[] =>
  pairs.map(({ planned: [from, to] }) => {
    const [start, end] = plannedSpan(plan[from], plan[to])
    return { start, end, minutes: minutesBetween(start, end) }
  })

/**
 * The periods of a plan day as its sheet fills them, with the sheet's own hours; nothing without a sheet. Without
 * clocks of its own, planned overtime takes an early check-in or a late check-out, and the shift then shows its planned
 * time.
 */
export function measurePeriods(
  plan: ReportedPlan,
  sheets: readonly TimeSheet[],
  zone: string,
): ActualFigures[] | undefined {
  const sheet = sheets.find(({ time_checkdate }) => time_checkdate === plan.ws_date)
  if (!sheet) return undefined
  const shifts = timedShifts(plan, zone)
  const periods = pairPeriods(sheet, plan, zone)
  return pairs.map((pair, place) => {
    const { early, work, overtime } = shifts.find(({ ending }) => ending === pair.ending) ?? {}
    return measure(sheet, pair, periods[place]!, { early, regular: work, ot: overtime }[pair.kind], zone)
  })
}

function measure(sheet: TimeSheet, pair: Pair, { start, end }: Period, planned: Period | undefined, zone: string) {
  const arrival = showClock(sheet, pair.start, start, zone)
  const departure = showClock(sheet, pair.end, end, zone)
  const lateMinutes = planned ? minutesFrom(planned.start, start) : 0
  const leftMinutes = planned ? minutesFrom(end, planned.end) : 0
  const workedMinutes = Math.round((sheet[pair.rounded] ?? 0) * 60)
  // Overtime counts for who makes up for a late start.
  const hours = hoursBetween(startOfMinute(sheet[pair.start]) || start, startOfMinute(sheet[pair.end]) || end)
  return {
    in: arrival.time,
    out: departure.time,
    inLocation: arrival.location,
    outLocation: departure.location,
    popOver: [arrival.location, departure.location].filter(Boolean),
    isOutMissing: !departure.time && (Boolean(planned) || pair.kind === 'regular'),
    isInChanged: sheet[`${pair.start}_last_mod_by`] === 0,
    isOutChanged: sheet[`${pair.end}_last_mod_by`] === 0,
    lateMinutes,
    late: showLength(lateMinutes),
    isLate: lateMinutes > 0,
    workedMinutes,
    worked: showLength(workedMinutes),
    isShort: planned !== undefined && hours < hoursBetween(planned.start, planned.end),
    leftMinutes,
    left: showLength(leftMinutes),
  }
}

/** One end of a period as the report shows it. A planned time was clocked nowhere. */
function showClock(sheet: TimeSheet, own: CheckField, at: number, zone: string) {
  const time = Number.isNaN(at) ? '' : wallAt(zone, at).time.slice(0, 5)
  const clocked = [own, ...checkFields].find((field) => startOfMinute(sheet[field]) === at)
  const address = clocked && sheet[`${clocked}_loc_addr`]
  return { time, location: address ? `${time} - ${address}` : '' }
}

/** 0 when the second lies before the first, or one is missing. */
const minutesFrom = (start: number, end: number) => Math.max(0, (end - start) / minute || 0)

const hoursBetween = (start: number, end: number) => wholeHours((end - start) / minute)
