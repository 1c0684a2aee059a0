import { sheetHours } from '../../../../common/rules/sheetHours.ts'
import { type CheckField, checkFields } from '../../../../common/rules/sheetPairs.ts'
import type { DayPlan } from '../../../../common/rules/timedShifts.ts'
import { startOfMinute } from '../../../../common/rules/wallClock.ts'
import { columnsOf, type Sheet, type StoredClock } from './sheetRecords.ts'

/**
 * A sheet with all that follows from its times: the hours, and the picture and place of each one's clock. A corrected time
 * keeps those of the clock in whose place it stands: somebody was there.
 */
export function completeSheet(
  sheet: Sheet,
  clocks: readonly StoredClock[],
  plan: DayPlan | undefined,
  zone: string,
): Sheet {
  const whole: Sheet = { ...sheet, ...sheetHours(sheet, plan, zone) }
  const clockOf = (field: CheckField) =>
    clockAt(clocks, sheet[field]) ??
    (sheet[field] ? clocks.find(({ clock_no }) => clock_no === sheet[columnsOf[field].clock]) : undefined)
  for (const field of checkFields) {
    const clock = clockOf(field)
    whole[columnsOf[field].picture] = clock?.clock_pict ?? null
    whole[columnsOf[field].place] = clock?.clock_location ?? null
  }
  const arrival = clockOf('time_checkin')
  whole.time_checkin_location = arrival?.clock_location ?? null
  whole.time_checkin_lat = arrival?.clock_latitude ?? null
  whole.time_checkin_lon = arrival?.clock_longitude ?? null
  return whole
}

/** The clock at a time; one set by hand may name only its minute. */
export function clockAt(clocks: readonly StoredClock[], time: string | null | undefined): StoredClock | undefined {
  if (!time) return undefined
  const instant = Date.parse(time)
  return clocks.find(({ at }) => at === instant) ?? clocks.find(({ at }) => startOfMinute(at) === instant)
}
