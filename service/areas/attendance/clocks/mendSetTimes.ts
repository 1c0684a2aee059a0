/*
 * Finds, for times set by hand whose replaced clock isn't recorded, which stored clock that was,
 * and writes it down. One query loads the sheets concerned with their clocks, each sheet is
 * matched in memory, and the matches then drive three updates: the clock column of each field, the
 * sheet's `time_set_after`, and the clock's moved flag. All matching is done before the first
 * update, so it sees the marks as they stood.
 */
import { type CheckField, checkFields, pairs } from '../../../../common/rules/sheetPairs.ts'
import { startOfMinute } from '../../../../common/rules/wallClock.ts'
import type { Call } from '../../../core/call.ts'
import { fixed, join, listSlot, name, sql } from '../../../database/sql.ts'
import { filledFields, widestCorrection } from './setTimes.ts'
import { columnsOf, type Sheet } from './sheetRecords.ts'

interface FormerSheet extends Sheet {
  time_id: number
  clocks: { clock_no: number; at: number; is_moved: number }[]
}

/**
 * Older versions didn't keep which clock a time set by hand had replaced. Of those that show nowhere in its sheet it is
 * the one nearby, and for an emptied time the outermost; clocks that came after that one fill the emptied time.
 */
export async function mendSetTimes({ db }: Call): Promise<void> {
  const isOpen = join(
    checkFields.map((field) => {
      const { setBy, clock } = columnsOf[field]
      return sql`${name(setBy)} is not null and ${name(clock)} is null`
    }),
    ' or ',
  )
  // The order by time matters: the matching takes the first or last clock left. `at` is in
  // milliseconds, to compare with `Date.parse`.
  const sheets = await db.rows<FormerSheet>(sql`
    select *, array(select json_build_object('clock_no', clock_no, 'is_moved', clock_is_moved,
        'at', extract(epoch from clock_date + clock_time) * 1000) from thp_rawtimesheet
      where clock_id = time_id order by clock_date, clock_time) as clocks
    from thp_timesheet where ${isOpen}`)
  const replaced = sheets.flatMap((sheet) => findReplaced(sheet).map((one) => ({ ...one, sheet })))
  for (const field of checkFields) {
    const own = replaced.filter((one) => one.field === field)
    const column = name(columnsOf[field].clock)
    if (own.length)
      await db.run(sql`update thp_timesheet set ${column} = clock
        from unnest(${own.map(({ sheet }) => sheet.time_id)}::int[], ${own.map(({ clock }) => clock)}::int[])
          as kept (sheet, clock) where time_id = sheet`)
  }
  const unseen = sheets.filter(({ time_set_after }) => time_set_after === null)
  const emptied = replaced.filter(({ sheet, field }) => !sheet[field])
  // The highest clock number among the emptied times counts: 41 and 57 give 57. Without any it is
  // 0, not null, so that a later run considers only moved clocks of this sheet.
  await db.run(
    keep(
      unseen.map(({ time_id }) => time_id),
      unseen.map((sheet) => Math.max(0, ...emptied.flatMap((one) => (one.sheet === sheet ? one.clock : [])))),
    ),
  )
  await db.run(sql`update thp_rawtimesheet set clock_is_moved = 1
    where clock_no = any(${replaced.map(({ clock }) => clock)}::int[])`)
}

const keep = fixed(
  'keep what set times replaced',
  sql`update thp_timesheet set time_set_after = after
    from unnest(${listSlot(0, 'int')}, ${listSlot(1, 'int')}) as kept (sheet, after) where time_id = sheet`,
)

function findReplaced(sheet: FormerSheet): { field: CheckField; clock: number }[] {
  const times = filledFields.map((field) => Date.parse((sheet[field] as string | null) ?? ''))
  const named = checkFields.map((field) => sheet[columnsOf[field].clock])
  // A clock shows if a filled time equals it to the second or its minute: 08:00:25 shows as
  // 08:00:00.
  const hidden = sheet.clocks.filter(
    ({ at, clock_no, is_moved }) =>
      !named.includes(clock_no) &&
      !times.includes(at) &&
      !times.includes(startOfMinute(at)) &&
      (is_moved || sheet.time_set_after === null),
  )
  return checkFields.flatMap((field) => {
    const { setBy, clock } = columnsOf[field]
    if (!sheet[setBy] || sheet[clock] !== null) return []
    // The first that is hidden was an in, the last an out.
    const own = hidden.at(pairs.some(({ start }) => start === field) ? 0 : -1)
    // An emptied time parses to NaN, and no comparison with NaN is true, so the negated `>`
    // accepts a clock at any distance; `<=` would refuse it.
    const isNear = own && !(Math.abs(own.at - Date.parse(sheet[field] ?? '')) > widestCorrection)
    if (!isNear) return []
    // Taken out so that no other field of the sheet gets the same clock.
    hidden.splice(hidden.indexOf(own), 1)
    return { field, clock: own.clock_no }
  })
}
