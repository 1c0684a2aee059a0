import { type CheckField, checkFields, pairs, restFields } from '../../../../common/rules/sheetPairs.ts'
import type { TimedShift } from '../../../../common/rules/timedShifts.ts'
import { startOfMinute } from '../../../../common/rules/wallClock.ts'
import { type FiledDay, fileClocks, type SetTime } from './fileClocks.ts'
import { type Clock, type FilledField, halfHour, type Times } from './fillShift.ts'
import { columnsOf, type Sheet, type StoredClock } from './sheetRecords.ts'

/** What sheets follow from. */
export interface Known {
  clocks: readonly StoredClock[]
  shifts: readonly TimedShift[]
  sheets: readonly Sheet[]
}

export type Days = Map<string, FiledDay<StoredClock>>

export const filledFields: readonly FilledField[] = [...checkFields, ...restFields]

const isByHand = (sheet: Sheet, field: FilledField) => Boolean(sheet[columnsOf[field as CheckField]?.setBy])

/** A time that lies further from its clock doesn't correct it: the clock then stands for another time of the sheet. */
export const widestCorrection = 2 * 3_600_000

/** A field of a sheet with the number of the clock that it stands for, if any. */
interface Place {
  sheet: Sheet
  field: CheckField
  clock: number | null
}

/**
 * Files clocks beside the times that somebody has set by hand. One that corrects a clock, or takes it away, leaves that
 * clock at its place among the others, so that nothing else moves; any other stands among them itself.
 */
export function fileBeside({ clocks, shifts, sheets }: Known, zone: string): Days {
  const fields = sheets.flatMap((sheet) =>
    checkFields.map(
      (field): Place => ({ sheet, field, clock: (sheet[columnsOf[field].clock] ?? null) as number | null }),
    ),
  )
  const set = fields.filter(({ sheet, field }) => sheet[field] && isByHand(sheet, field))
  const named = new Set(fields.map(({ clock }) => clock))
  const places = new Map<number, Partial<Clock>>()
  const settle = ({ sheet, field }: Place, clock: number | null, isMeant = false) => {
    if (clock && !places.has(clock)) places.set(clock, { setOn: sheet.time_checkdate, field, isMeant })
  }
  const file = (typed?: readonly SetTime[]) => {
    const placed = clocks.map((clock) => ({
      ...clock,
      ...(named.has(clock.clock_no) && { heldOn: undefined }),
      ...places.get(clock.clock_no),
    }))
    return fileClocks(placed, shifts, zone, typed)
  }
  for (const one of fields) if (!set.includes(one)) settle(one, one.clock)
  const free = file()
  if (!set.length) return free

  const typed: SetTime[] = []
  for (const one of set) {
    const { sheet, field } = one
    const [at, setOn] = [Date.parse(sheet[field]!), sheet.time_checkdate]
    const there = clocks
      .filter((clock) => startOfMinute(clock.at) === startOfMinute(at))
      .map(({ clock_no }) => clock_no)
    const clock = there.length ? one.clock : findCorrected(one, at, free.get(setOn)?.times)
    if (clock === null) typed.push({ at, setOn, field, isTyped: true, isMeant: true })
    else settle(one, clock, there.includes(clock))
  }
  return file(typed)
}

/**
 * The clock that a time corrects. By what the clocks fill without any time set by hand, those that came since may show
 * that he missed this one when he typed it, or that the one which stood there belongs to another time.
 */
function findCorrected({ sheet, field, clock }: Place, at: number, times: Times = {}): number | null {
  const filled = times as Partial<Record<FilledField, StoredClock>>
  const own = filled[field]
  if (own?.clock_no && !own.setOn && (own.clock_no === clock || Math.abs(own.at - at) <= halfHour)) return own.clock_no
  const isOpen = (other: FilledField) => !isByHand(sheet, other) && !sheet[columnsOf[other as CheckField]?.clock]
  return filledFields.some((other) => filled[other]?.clock_no === clock && isOpen(other)) ? null : clock
}

/** The times that a day's clocks fill in its sheet, without those that were set by hand. */
export function timesOf(sheet: Sheet, day?: FiledDay<StoredClock>): Partial<Record<FilledField, string | null>> {
  const free = filledFields.filter((field) => !isByHand(sheet, field))
  const times = Object.fromEntries(free.map((field) => [field, toText(sheet, field, day)]))
  // Whoever has entered when somebody left has told that he was there until then: no call-back begins before that.
  for (const { start, end } of pairs)
    if (times[start] && times[end] === null && standsElsewhere(sheet, end, day)) times[start] = null
  return times
}

/**
 * A time set by hand may serve the next shift too, but never stands for another time in its own place. A time that was
 * decided keeps its clock where today's plan has no place for it.
 */
function toText(sheet: Sheet, field: FilledField, day?: FiledDay<StoredClock>): string | null {
  const filled = day?.times[field]
  const number = sheet[columnsOf[field as CheckField]?.clock]
  const clock =
    filled && !standsElsewhere(sheet, field, day) ? filled : day?.clocks.find(({ clock_no }) => clock_no === number)
  return clock ? new Date(clock.at).toISOString() : null
}

/** Whether what fills a field was set by hand for another one of its sheet. */
function standsElsewhere({ time_checkdate }: Sheet, field: FilledField, day?: FiledDay<StoredClock>): boolean {
  const filled = day?.times[field]
  return filled?.setOn === time_checkdate && filled.field !== field && day?.times[filled.field!] !== filled
}

/**
 * The sheets without the times set by hand that a clock replaces: an emptied one by a clock that has come since, and the
 * one nearest to a missed clock that was just approved, each if that clock fills it then.
 */
export function releaseTimes(
  sheets: readonly Sheet[],
  approved: readonly number[],
  file: (sheets: readonly Sheet[]) => Days,
): readonly Sheet[] {
  const release = (known: readonly Sheet[], sheet: Sheet, fields: readonly CheckField[], isFilled: IsFilled) => {
    const without = (some: readonly CheckField[]) => {
      const freed = { ...sheet }
      for (const field of some)
        Object.assign(freed, { [field]: null, [columnsOf[field].setBy]: null, [columnsOf[field].clock]: null })
      return known.map((one) => (one === sheet ? freed : one))
    }
    const { times = {} } = (fields.length && file(without(fields)).get(sheet.time_checkdate)) || {}
    const filled = fields.filter((field) => times[field] && isFilled(times[field] as StoredClock))
    return filled.length ? without(filled) : known
  }
  let known = sheets
  for (const sheet of sheets) {
    const emptied = checkFields.filter((field) => isByHand(sheet, field) && !sheet[field])
    known = release(known, sheet, emptied, ({ clock_no, clock_id }) =>
      Boolean(clock_no && (clock_id === null || clock_no > (sheet.time_set_after ?? Infinity))),
    )
  }
  for (const at of approved) {
    const [date, day] = [...file(known)].find(([, { clocks }]) => clocks.some((clock) => clock.at === at)) ?? []
    const sheet = known.find(({ time_checkdate }) => time_checkdate === date)
    if (!sheet || checkFields.some((field) => !isByHand(sheet, field) && day?.times[field]?.at === at)) continue
    const distance = (field: CheckField) => Math.abs(Date.parse(sheet[field]!) - at)
    const [nearest] = checkFields.filter((field) => sheet[field]).sort((one, other) => distance(one) - distance(other))
    if (nearest && isByHand(sheet, nearest)) known = release(known, sheet, [nearest], (clock) => clock.at === at)
  }
  return known
}

type IsFilled = (clock: StoredClock) => boolean
