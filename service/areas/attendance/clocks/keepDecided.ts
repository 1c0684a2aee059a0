import { isUncounted } from '../../../../common/rules/isUncounted.ts'
import { checkFields } from '../../../../common/rules/sheetPairs.ts'
import { type Days, filledFields, type Known, timesOf } from './setTimes.ts'
import type { Sheet, StoredClock } from './sheetRecords.ts'

/**
 * Files clocks so that decided sheets keep their times and their clocks, and answers the days with those that stay. A
 * clock that is not yet filed opens a decided sheet again if it changes that, or if the sheet doesn't count it: a station
 * may have kept it until somebody had typed and approved the times that were missing.
 */
export function keepDecided(known: Known, file: (known: Known) => Days): { days: Days; closed: ReadonlySet<string> } {
  const { clocks, shifts, sheets } = known
  let days = file(known)
  const decided = sheets.filter((sheet) => sheet.time_approval_status)
  if (!decided.length) return { days, closed: new Set() }

  const before = file({ ...known, clocks: clocks.filter(({ clock_id }) => clock_id !== null) })
  const closed = decided.filter((sheet) => {
    const [was, is] = [before, days].map((filed) => timesOf(sheet, filed.get(sheet.time_checkdate)))
    const added = days.get(sheet.time_checkdate)?.clocks.filter(({ clock_id }) => clock_id === null) ?? []
    return filledFields.every((field) => was![field] === is![field]) && !leavesOut(sheet, added)
  })
  const dayOf = new Map(sheets.map((sheet) => [sheet.time_id, sheet.time_checkdate]))
  const filedOn = new Map(
    [...days].flatMap(([date, day]) => day.clocks.map(({ clock_no }) => [clock_no, date] as const)),
  )
  const homeOf = (clock: StoredClock) =>
    clock.clock_id === null ? filedOn.get(clock.clock_no) : dayOf.get(clock.clock_id)

  // What today's plans would make of a decided sheet neither takes clocks from the days beside it nor gives them any.
  const fixed = new Set<string>()
  const isOpen = (date: string) => !fixed.has(date)
  const isKept = (sheet: Sheet) => {
    const day = days.get(sheet.time_checkdate)
    const times = timesOf(sheet, day)
    const own = clocks.filter((clock) => homeOf(clock) === sheet.time_checkdate)
    return (
      own.length === (day?.clocks.length ?? 0) &&
      own.every(({ clock_no }) => day?.clocks.some((clock) => clock.clock_no === clock_no)) &&
      filledFields.every((field) => times[field] === undefined || times[field] === (sheet[field] ?? null))
    )
  }
  const held = new Map<number, string>()
  for (;;) {
    const differing = closed.filter((sheet) => isOpen(sheet.time_checkdate) && !isKept(sheet))
    // What falls on such a day now, since no shift of it takes clocks, stays there from then on.
    const fallen = [...fixed].flatMap((date) =>
      (days.get(date)?.clocks ?? []).flatMap(({ clock_no }) => (held.has(clock_no) ? [] : [[clock_no, date] as const])),
    )
    if (!differing.length && !fallen.length) break
    for (const [clock, date] of fallen) held.set(clock, date)
    for (const { time_checkdate } of differing) {
      fixed.add(time_checkdate)
      for (const clock of clocks) if (homeOf(clock) === time_checkdate) held.set(clock.clock_no, time_checkdate)
    }
    days = file({
      clocks: clocks.map((clock) => {
        const heldOn = held.get(clock.clock_no)
        return heldOn ? { ...clock, heldOn } : clock
      }),
      shifts: shifts.filter(({ date }) => isOpen(date)),
      sheets: sheets.filter((sheet) => isOpen(sheet.time_checkdate)),
    })
  }
  for (const { time_checkdate } of closed)
    if (!days.has(time_checkdate)) days.set(time_checkdate, { clocks: [], times: {} })
  return { days, closed: new Set(closed.map((sheet) => sheet.time_checkdate)) }
}

/** Whether a sheet doesn't count one of its clocks, and no time set by hand stands for that. */
export function leavesOut(sheet: Sheet, clocks: readonly StoredClock[]): boolean {
  const clocked = checkFields.filter((field) => sheet[field])
  const times = Object.fromEntries(clocked.map((field) => [field, Date.parse(sheet[field]!)]))
  return clocks.some(({ setOn, at }) => !setOn && isUncounted(at, times))
}
