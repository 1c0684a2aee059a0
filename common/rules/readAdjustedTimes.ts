import { addDays } from './businessDays.ts'
import { minutesOf } from './placeShifts.ts'
import { shiftEndings } from './sheetHours.ts'
import { instantAt } from './wallClock.ts'

type Ending = (typeof shiftEndings)[number]
export type AdjustedTime = `time_check${'in' | 'out'}${Ending}`
export type AdjustedDate = `date_clock${'in' | 'out'}${Ending}`

/** Times of day "HH:mm:ss" and their dates, as a wall clock shows them. */
export type Adjustment = Partial<Record<AdjustedTime | AdjustedDate, string | null>>

type Instants = Partial<Record<AdjustedTime, string | null>>

/**
 * The instants that an adjustment names, as ISO texts; a time that it leaves out stays the sheet's. One without a date
 * lies on the sheet's day, or on the next if it is an out before its in.
 */
export function readAdjustedTimes(sent: Adjustment, sheet: Instants & { time_checkdate: string }, zone: string) {
  const times: Instants = {}
  for (const ending of shiftEndings) {
    const read = (side: 'in' | 'out', day: string) => {
      const time = sent[`time_check${side}${ending}`]
      if (!time) return time === null ? null : (sheet[`time_check${side}${ending}`] ?? null)
      const minute = instantAt(zone, sent[`date_clock${side}${ending}`] ?? day, minutesOf(time))
      return new Date(minute + Number(time.slice(6, 8)) * 1000).toISOString()
    }
    const [start, end] = [read('in', sheet.time_checkdate), read('out', sheet.time_checkdate)]
    times[`time_checkin${ending}`] = start
    times[`time_checkout${ending}`] = start && end && end < start ? read('out', addDays(sheet.time_checkdate, 1)) : end
  }
  return times
}
