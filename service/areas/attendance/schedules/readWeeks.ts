import { isOverlapping, placeShifts, type Span } from '../../../../common/rules/placeShifts.ts'
import { dayTypes, type Plan, shiftFields, shiftFromPattern } from '../../../../common/rules/plan.ts'
import type { Row } from '../../../core/call.ts'
import type { Db } from '../../../database/database.ts'
import { sql } from '../../../database/sql.ts'

export const weekdays = ['sunday', 'monday', 'tuesday', 'wednesday', 'thursday', 'friday', 'saturday']

/** The week patterns by their number, each with the time patterns of its days from Sunday on. */
export type Weeks = ReadonlyMap<number | null, readonly (Row | undefined)[]>

/** The weeks that somebody works by, and where. */
export interface OwnWeeks {
  emp_branchid: number | null
  emp_workpattern_day: number | null
  emp_workpattern_day2: number | null
}

export async function readWeeks(db: Db): Promise<Weeks> {
  const [weeks, patterns] = await Promise.all([
    db.rows(sql`select * from thp_workpattern_day where wpd_sys_delete_flag = 0`),
    db.rows(sql`select * from thp_workpattern_time where wpt_sys_delete_flag = 0`),
  ])
  const patternsOf = (week: Row) => weekdays.map((day) => patterns.find(({ wpt_id }) => wpt_id === week[`wpd_${day}`]))
  return new Map(weeks.map((week) => [week.wpd_id as number, patternsOf(week)]))
}

/**
 * Somebody's plan of a weekday, without the overtime that would run into the other shift. Where only the second week has
 * a shift, that is the day's regular one.
 */
export function planWeekday(weeks: Weeks, worker: OwnWeeks, weekday: number): Partial<Plan> {
  const [first, second] = [worker.emp_workpattern_day, worker.emp_workpattern_day2].map(
    (week) => weeks.get(week)?.[weekday],
  )
  const regular = first ?? second
  if (!regular) return { ws_day_type1: dayTypes.dayOff }
  const day: Partial<Plan> = { ws_day_type1: dayTypes.work, ...shiftFromPattern(shiftFields[0], regular) }
  if (!first) return { ...day, ws_schedule: worker.emp_workpattern_day2 }
  if (!second) return day
  Object.assign(day, shiftFromPattern(shiftFields[1], second), {
    ws_schedule2: worker.emp_workpattern_day2,
    ws_location2: worker.emp_branchid,
  })
  const placed = placeShifts(day)
  const taken: Span[] = placed.map((shift) => shift!.regular)
  shiftFields.forEach(({ ranges }, place) => {
    for (const range of ['early', 'ot'] as const) {
      const span = placed[place]![range]
      if (!span) continue
      if (!taken.some((other) => other !== placed[place]!.regular && isOverlapping(span, other))) taken.push(span)
      else for (const field of ranges[range]) day[field] = null
    }
  })
  return day
}
