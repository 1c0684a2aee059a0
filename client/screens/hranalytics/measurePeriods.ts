import type { ReportedPlan, TimeSheet } from '../../../common/actions/hranalytics/reportRows.ts'
import { shiftFields } from '../../../common/rules/plan.ts'
import type { CheckField } from '../../../common/rules/sheetHours.ts'
import type { ActualFigures } from './periodFigures.ts'
import {
  clockedAt,
  day,
  hour,
  minutesBetween,
  plannedAt,
  plannedSpan,
  showLength,
  showTime,
  type WallTime,
  wholeHours,
} from './wallTimes.ts'

/** The six periods of a day: early overtime, shift and overtime of the first shift, then of the second. */
const periods = (['', '2'] as const).flatMap((ending, shift) => {
  const { early, regular, ot } = shiftFields[shift]!.ranges
  const clocks = (kind: '' | 'ot_' | 'ot_early_') =>
    [`time_${kind}checkin${ending}`, `time_${kind}checkout${ending}`] as [CheckField, CheckField]
  return [
    { planned: early, clocks: clocks('ot_early_') },
    { planned: regular, clocks: clocks('') },
    { planned: ot, clocks: clocks('ot_') },
  ]
})

/** Place of the first shift's regular period among them. */
const regularPeriod = 1

export interface PlannedPeriod {
  /** An end before its start lies on the next day. */
  start: WallTime
  end: WallTime
  minutes: number | undefined
}

interface Punch {
  at: WallTime
  address?: string | null
}

type Punches = [into: Punch, out: Punch]

export const planPeriods = (plan: ReportedPlan): PlannedPeriod[] =>
  periods.map(({ planned: [from, to] }) => {
    const [start, end] = plannedSpan(plan[from], plan[to])
    return { start, end, minutes: minutesBetween(start, end) }
  })

/** The periods of a plan day as the last sheet that matches it fills them; nothing when none does. */
export function measurePeriods(
  plan: ReportedPlan,
  sheets: readonly TimeSheet[],
  zone: string,
): ActualFigures[] | undefined {
  const planned = planPeriods(plan)
  const [early, regular] = planned as [PlannedPeriod, PlannedPeriod]
  // No sheet begins a day before its own, and most lie later than this plan.
  const latest = Date.parse(plan.ws_date) + day
  for (const sheet of sheets.toReversed()) {
    if (Date.parse(sheet.time_checkdate) > latest) continue
    const arrival = clockedAt(sheet.time_checkin, plan.ws_date, zone)
    const assumed = arrival === undefined ? regular.end : arrival + wholeHours(regular.minutes) * hour
    const departure = clockedAt(sheet.time_checkout, plan.ws_date, zone) ?? assumed
    const punches = assignPunchesToPeriods(plan, sheet, zone)
    if (!isMatch(early, regular, punches, arrival, departure)) continue
    return planned.map((period, place) => {
      const [isInChanged, isOutChanged] = periods[place]!.clocks.map((clock) => sheet[`${clock}_last_mod_by`] === 0)
      const own = place === regularPeriod ? ([arrival, departure] as const) : undefined
      return { ...measure(period, punches[place]!, own), isInChanged: isInChanged!, isOutChanged: isOutChanged! }
    })
  }
  return undefined
}

/**
 * Each period's clocks. Without clocks of its own, planned overtime takes an early check-in or a late check-out, and
 * the shift then shows its planned time.
 */
function assignPunchesToPeriods(plan: ReportedPlan, sheet: TimeSheet, zone: string): Punches[] {
  const read = (field: CheckField) => clockedAt(sheet[field], plan.ws_date, zone)
  const isOfDay =
    sheet.time_checkdate === plan.ws_date ||
    [read('time_ot_early_checkin'), read('time_checkin')].some((at) => at !== undefined && at > 0 && at < day - 1000)
  const punches = periods.map(
    ({ clocks }) =>
      clocks.map((field) =>
        isOfDay ? { at: read(field), address: sheet[`${field}_loc_addr`] } : { at: undefined },
      ) as Punches,
  )
  for (const first of [0, 3]) {
    const [early, shift, overtime] = punches.slice(first) as [Punches, Punches, Punches]
    const [earlyStart, earlyEnd] = periods[first]!.planned.map((field) => plannedAt(plan[field]))
    const [start, end] = plannedSpan(...(periods[first + 1]!.planned.map((field) => plan[field]) as [string, string]))
    const [otStart, otEnd] = periods[first + 2]!.planned.map((field) => plannedAt(plan[field]))
    const [{ at: arrival }, { at: departure }] = shift
    if (early[0].at === undefined && arrival !== undefined && earlyStart !== undefined && earlyEnd !== undefined) {
      if (arrival <= earlyEnd || arrival < (start ?? Infinity)) {
        early.splice(0, 2, shift[0], early[1].at === undefined ? { at: earlyEnd } : early[1])
        shift[0] = { at: start }
      }
    }
    if (overtime[1].at === undefined && departure !== undefined && otStart !== undefined && otEnd !== undefined) {
      const from = otStart < (start ?? 0) ? otStart + day : otStart
      if (departure > (end ?? Infinity) && departure >= from) {
        overtime.splice(0, 2, { ...overtime[0], at: from }, shift[1])
        shift[1] = { at: end }
      }
    }
  }
  return punches
}

function isMatch(early: PlannedPeriod, regular: PlannedPeriod, punches: Punches[], into: WallTime, out: WallTime) {
  const { start = -Infinity, end = -Infinity } = regular
  if (into !== undefined && out !== undefined) {
    const hasPunches = punches.flat().some(({ at }) => at !== undefined)
    const covers = (time: number) => into <= time && time <= out
    if ((hasPunches && covers(start)) || covers(end) || (start <= into && (out <= end || into < day - 1000)))
      return true
  }
  const earlyIn = punches[0]![0].at
  if (earlyIn === undefined || early.minutes === undefined || regular.minutes === undefined) return false
  return earlyIn >= early.start! ? earlyIn < end : earlyIn > 0
}

/** The first shift is measured by the sheet's `own` check-in and check-out, whatever overtime took of them. */
function measure(planned: PlannedPeriod, [into, out]: Punches, own?: readonly [WallTime, WallTime]) {
  const [from, to] = own ?? [into.at, out.at]
  // Overtime after a night shift lies a day later than its times say.
  const later = !own && planned.start !== undefined && (from ?? to ?? 0) - planned.start > day * 0.75 ? day : 0
  const isPlanned = planned.minutes !== undefined
  const [start, end] = isPlanned ? [planned.start! + later, planned.end! + later] : []
  const [inText, outText] = [into, out].map(({ at }) => (own || isPlanned ? showTime(at) : '')) as [string, string]
  const lateMinutes = Math.max(0, minutesBetween(start, from) ?? 0)
  const workedMinutes = isPlanned ? Math.max(0, minutesBetween(from, to) ?? 0) : 0
  const leftMinutes = outText ? Math.max(0, minutesBetween(to, end) ?? 0) : 0
  const late = inText && showLength(lateMinutes)
  const locate = (text: string, { at, address }: Punch) => (at !== undefined && address ? `${text} - ${address}` : '')
  const [inLocation, outLocation] = [locate(inText, into), locate(outText, out)]
  return {
    in: inText,
    out: outText,
    inLocation,
    outLocation,
    popOver: [inLocation, outLocation].filter(Boolean),
    isOutMissing: !outText && (isPlanned || Boolean(own)),
    lateMinutes,
    late,
    isLate: Boolean(late),
    workedMinutes,
    worked: outText && showLength(workedMinutes),
    isShort: isPlanned && (own ? from : to) !== undefined && wholeHours(workedMinutes) < wholeHours(planned.minutes),
    leftMinutes,
    left: showLength(leftMinutes),
  }
}
