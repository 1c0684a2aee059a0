import { checkFields, pairs } from '../../../../common/rules/sheetPairs.ts'
import { startOfMinute } from '../../../../common/rules/wallClock.ts'
import type { Call } from '../../../core/call.ts'
import { join, listSlot, fixed, name, sql } from '../../../database/sql.ts'
import { widestCorrection } from './setSheetTimes.ts'
import { filledFields } from './setTimes.ts'
import { columnsOf, type Sheet } from './sheetRecords.ts'

interface FormerSheet extends Sheet {
  time_id: number
  clocks: { clock_no: number; at: number }[]
}

/**
 * Older versions didn't keep which clocks a time set by hand had replaced. Of those that show nowhere in its sheet it
 * is the one nearby, and for an emptied time the outermost; clocks that came after that one fill the emptied time.
 */
export async function mendSetTimes({ db }: Call): Promise<void> {
  const isSet = join(
    checkFields.map((field) => sql`${name(columnsOf[field].setBy)} is not null`),
    ' or ',
  )
  const sheets = await db.rows<FormerSheet>(sql`
    select *, array(select json_build_object('clock_no', clock_no,
        'at', extract(epoch from clock_date + clock_time) * 1000) from thp_rawtimesheet
      where clock_id = time_id and clock_is_moved = 0 order by clock_date, clock_time) as clocks
    from thp_timesheet where time_set_after is null and (${isSet})`)
  const replaced = sheets.map(findReplaced)
  await db.run(
    keep(
      sheets.map(({ time_id }) => time_id),
      replaced.map(({ emptied }) => Math.max(0, ...emptied)),
    ),
  )
  await db.run(sql`update thp_rawtimesheet set clock_is_moved = 1
    where clock_no = any(${replaced.flatMap(({ emptied, corrected }) => [...emptied, ...corrected])}::int[])`)
}

const keep = fixed(
  'keep what set times replaced',
  sql`update thp_timesheet set time_set_after = after
    from unnest(${listSlot(0, 'int')}, ${listSlot(1, 'int')}) as kept (sheet, after) where time_id = sheet`,
)

function findReplaced(sheet: FormerSheet) {
  const times = filledFields.map((field) => Date.parse((sheet[field] as string | null) ?? ''))
  const hidden = sheet.clocks.filter(({ at }) => !times.includes(at) && !times.includes(startOfMinute(at)))
  // The first that is hidden was an in, the last an out.
  const replaced = checkFields
    .filter((field) => sheet[columnsOf[field].setBy])
    .map((field) => ({ field, clock: hidden.at(pairs.some(({ start }) => start === field) ? 0 : -1) }))
  const isNear = (at: number, time: string) => Math.abs(at - Date.parse(time)) <= widestCorrection
  return {
    corrected: replaced.flatMap(({ field, clock }) =>
      clock && sheet[field] && isNear(clock.at, sheet[field]) ? clock.clock_no : [],
    ),
    emptied: replaced.flatMap(({ field, clock }) => (clock && !sheet[field] ? clock.clock_no : [])),
  }
}
