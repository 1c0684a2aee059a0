import { type CheckField, checkFields, pairs } from '../../../../common/rules/sheetPairs.ts'
import type { FiledDay, SetTime } from './fileClocks.ts'
import type { Clock, FilledField } from './fillShift.ts'
import { columnsOf, type Sheet, type StoredClock } from './sheetRecords.ts'

export const filledFields: readonly FilledField[] = [...checkFields, 'time_rest_checkin', 'time_rest_checkout']

type FiledTimes = Partial<Record<FilledField, string | null>>

const isByHand = (sheet: Sheet, field: FilledField) => Boolean(sheet[columnsOf[field as CheckField]?.setBy])

/** The times of a sheet that were set by hand, as they stand among its clocks. */
export const setTimesOf = (sheet: Sheet): SetTime[] =>
  checkFields.flatMap((field) =>
    sheet[field] && isByHand(sheet, field) ? { at: Date.parse(sheet[field]), setOn: sheet.time_checkdate, field } : [],
  )

/**
 * The times that a day's clocks fill in its sheet. Those that were set by hand are left out, but one that was emptied
 * is filled by a clock that has come since, and counts as clocked again.
 */
export function timesOf(sheet: Sheet, day?: FiledDay<StoredClock>): FiledTimes {
  const times: FiledTimes = {}
  const clockFor = (field: FilledField) => {
    const clock = day?.times[field]
    return clock && isMisplaced(clock, field, day, sheet.time_checkdate) ? undefined : clock
  }
  for (const field of filledFields) {
    const clock = clockFor(field)
    if (!isByHand(sheet, field)) times[field] = toText(clock)
    else if (!sheet[field] && isLater(clock, sheet))
      Object.assign(times, { [field]: toText(clock), [columnsOf[field as CheckField].setBy]: null })
  }
  // A clock that is left alone beside an emptied time stays the other end, unless it is set as another time.
  const isSet = (time: string | null) => checkFields.some((field) => isByHand(sheet, field) && sheet[field] === time)
  for (const { start, end } of pairs)
    for (const [emptied, other] of [
      [start, end],
      [end, start],
    ] as const) {
      const left = toText(clockFor(emptied))
      if (isByHand(sheet, emptied) && !sheet[emptied] && times[emptied] === undefined && times[other] === null)
        times[other] = isSet(left) ? null : left
    }
  return times
}

const toText = (clock?: Clock) => (clock ? new Date(clock.at).toISOString() : null)

/** A time set by hand may serve the next shift too, also that of the day after, but never stands for another time in its own place. */
const isMisplaced = (clock: Clock, field: FilledField, { times }: FiledDay<StoredClock>, date: string) =>
  clock.setOn === date && clock.field !== field && times[clock.field as CheckField] !== clock

/** Whether a clock has come since the sheet's times were last set by hand. */
function isLater(clock: Clock | undefined, { time_set_after }: Sheet) {
  if (!clock || !('clock_no' in clock)) return false
  const { clock_no, clock_id } = clock as StoredClock
  return clock_id === null || clock_no > (time_set_after ?? Infinity)
}

/**
 * The sheets without the time set by hand that an approved missed clock replaces: the one nearest to it, if the clock
 * fills it then. `file` sorts the clocks beside other times.
 */
export function releaseTime(
  sheets: readonly Sheet[],
  at: number,
  file: (sheets: readonly Sheet[]) => Map<string, FiledDay<StoredClock>>,
): readonly Sheet[] {
  const [date, day] = [...file(sheets)].find(([, { clocks }]) => clocks.some((clock) => clock.at === at)) ?? []
  const sheet = sheets.find(({ time_checkdate }) => time_checkdate === date)
  if (!sheet || !day || checkFields.some((field) => !isByHand(sheet, field) && day.times[field]?.at === at))
    return sheets
  const distance = (field: CheckField) => Math.abs(Date.parse(sheet[field]!) - at)
  const [nearest] = checkFields.filter((field) => sheet[field]).sort((one, other) => distance(one) - distance(other))
  if (!nearest || !isByHand(sheet, nearest)) return sheets
  const freed = { ...sheet, [nearest]: null, [columnsOf[nearest].setBy]: null }
  const changed = sheets.map((one) => (one === sheet ? freed : one))
  return file(changed).get(sheet.time_checkdate)?.times[nearest]?.at === at ? changed : sheets
}
