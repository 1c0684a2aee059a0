import { checkFields } from '../../../../common/rules/sheetPairs.ts'
import { type DayPlan, timedShifts } from '../../../../common/rules/timedShifts.ts'
import { completeSheet } from './completeSheet.ts'
import { type FiledDay, type FilledField, fileClocks } from './fileClocks.ts'
import { columnsOf, type Sheet, type StoredClock } from './sheetRecords.ts'

/** What is stored of one employee around some days. */
export interface Stretch {
  employee: number
  clocks: StoredClock[]
  plans: DayPlan[]
  sheets: Sheet[]
}

export interface WorkedDay {
  sheet: Sheet
  /** False when the sheet is stored just so. */
  isChanged: boolean
  clocks: StoredClock[]
}

const filledFields: readonly FilledField[] = [...checkFields, 'time_rest_checkin', 'time_rest_checkout']

/**
 * The time sheets that follow from an employee's clocks and plans. One with a time set by hand stays when its clocks go
 * to another day. A decided sheet keeps its times and its clocks, unless a clock that is not yet filed changes it.
 */
export function workOutSheets({ employee, clocks, plans, sheets }: Stretch, zone: string): WorkedDay[] {
  const sheetOn = new Map(sheets.map((sheet) => [sheet.time_checkdate, sheet]))
  const dayOf = new Map(sheets.map((sheet) => [sheet.time_id, sheet.time_checkdate]))
  const storedDay = ({ clock_id }: StoredClock) => dayOf.get(clock_id ?? undefined)
  const shifts = plans.flatMap((plan) => timedShifts(plan, zone))
  const all = clocks.map((clock) => (clock.clock_is_moved ? { ...clock, heldOn: storedDay(clock) } : clock))

  let days = fileClocks(all, shifts, zone)
  const closed = new Set<string | undefined>()
  const decided = sheets.filter((sheet) => sheet.time_approval_status)
  if (decided.length) {
    const filedBefore = all.filter(({ clock_id }) => clock_id !== null)
    const before = fileClocks(filedBefore, shifts, zone)
    for (const sheet of decided) {
      const [was, is] = [before, days].map((filed) => timesOf(sheet, filed.get(sheet.time_checkdate)))
      if (filledFields.every((field) => was![field] === is![field])) closed.add(sheet.time_checkdate)
    }
    const filedOn = new Map([...days].flatMap(([date, day]) => day.clocks.map((clock) => [clock, date] as const)))
    const held = all.map((clock) => {
      const date = clock.clock_id === null ? filedOn.get(clock) : storedDay(clock)
      return closed.has(date) ? { ...clock, heldOn: date } : clock
    })
    const open = shifts.filter(({ date }) => !closed.has(date))
    days = fileClocks(held, open, zone)
  }

  for (const sheet of sheets)
    if (!days.has(sheet.time_checkdate) && hasTimeSetByHand(sheet))
      days.set(sheet.time_checkdate, { clocks: [], times: {} })

  return [...days].map(([date, day]) => {
    const stored = sheetOn.get(date)
    if (closed.has(date)) return { sheet: stored!, isChanged: false, clocks: day.clocks }
    const blank = stored ?? { time_empid: employee, time_checkdate: date }
    const plan = plans.find(({ ws_date }) => ws_date === date)
    const sheet = completeSheet({ ...blank, ...timesOf(blank, day), time_approval_status: null }, clocks, plan, zone)
    const isChanged = !stored || Object.keys(sheet).some((field) => sheet[field] !== stored[field])
    return { sheet, isChanged, clocks: day.clocks }
  })
}

const hasTimeSetByHand = (sheet: Sheet) => checkFields.some((field) => sheet[field] && sheet[columnsOf[field].setBy])

/** The times that the clocks fill, but for those that were set by hand. */
function timesOf(sheet: Sheet, day?: FiledDay<StoredClock>) {
  const byHand = new Set<string>(checkFields.filter((field) => sheet[columnsOf[field].setBy]))
  const times: Partial<Record<FilledField, string | null>> = {}
  for (const field of filledFields) {
    const clock = day?.times[field]
    if (!byHand.has(field)) times[field] = clock ? new Date(clock.at).toISOString() : null
  }
  return times
}
