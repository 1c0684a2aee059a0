import { type DayPlan, timedShifts } from '../../../../common/rules/timedShifts.ts'
import { completeSheet } from './completeSheet.ts'
import { keepDecided } from './keepDecided.ts'
import { fileBeside, type Known, releaseTimes, timesOf } from './setTimes.ts'
import type { Sheet, StoredClock } from './sheetRecords.ts'

/** What is stored of one employee around some days. */
export interface Stretch {
  employee: number
  clocks: StoredClock[]
  plans: DayPlan[]
  sheets: Sheet[]
}

export interface WorkedDay {
  sheet: Sheet
  /** The sheet so far. */
  stored?: Sheet
  /** False when the sheet is stored just so. */
  isChanged: boolean
  clocks: StoredClock[]
}

/**
 * The time sheets that follow from an employee's clocks and plans, and from what was set by hand or decided. `approved`
 * are the instants of missed clocks that were just approved: they replace a time set by hand. Days that aren't asked
 * for only take their clocks from the others.
 */
export function workOutSheets(
  stretch: Stretch,
  zone: string,
  approved: readonly number[] = [],
  isAsked: (date: string) => boolean = () => true,
): WorkedDay[] {
  const { employee, plans } = stretch
  const storedOn = new Map(stretch.sheets.map((sheet) => [sheet.time_checkdate, sheet]))
  const dayOf = new Map(stretch.sheets.map((sheet) => [sheet.time_id, sheet.time_checkdate]))
  const clocks = stretch.clocks.map((clock) =>
    clock.clock_is_moved ? { ...clock, heldOn: dayOf.get(clock.clock_id ?? undefined) } : clock,
  )
  const shifts = plans.flatMap((plan) => timedShifts(plan, zone))
  const file = (known: Known) => fileBeside(known, zone)
  const sheets = releaseTimes(stretch.sheets, approved, (some) => file({ clocks, shifts, sheets: some }))
  const { days, closed } = keepDecided({ clocks, shifts, sheets }, file)
  const asked = [...days].filter(([date]) => isAsked(date))
  return asked.map(([date, day]) => {
    const stored = storedOn.get(date)
    if (closed.has(date)) return { sheet: stored!, isChanged: false, clocks: day.clocks }
    const blank = sheets.find((sheet) => sheet.time_checkdate === date) ?? {
      time_empid: employee,
      time_checkdate: date,
    }
    const plan = plans.find(({ ws_date }) => ws_date === date)
    const times = { ...timesOf(blank, day), time_approval_status: null }
    const sheet = completeSheet({ ...blank, ...times }, stretch.clocks, plan, zone)
    const isChanged = !stored || Object.keys(sheet).some((field) => sheet[field] !== stored[field])
    return { sheet, stored, isChanged, clocks: day.clocks }
  })
}
