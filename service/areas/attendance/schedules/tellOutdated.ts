import type { Told } from '../../../../common/actions/replies.ts'
import { showDay, todayIn } from '../../../../common/rules/businessDays.ts'
import { dayTypes, patternFields, type Plan, shiftFields } from '../../../../common/rules/plan.ts'
import type { Call, Row } from '../../../core/call.ts'
import { names, raw, type Sql, sql } from '../../../database/sql.ts'
import type { SavingRule } from '../../../entities/rules.ts'
import { hasChanged } from './demandOrder.ts'
import { activeHolidays } from './holidays.ts'
import { type OwnWeeks, planWeekday, readWeeks, weekdays } from './readWeeks.ts'
import { origins } from './settlePlans.ts'
import { tellFreedInWeek } from './tellFreed.ts'

/** What a day takes from its time patterns. */
export const planned = shiftFields.flatMap(({ pattern, ranges }) => [
  pattern,
  ...patternFields.flatMap(([range]) => ranges[range]),
])

/** Days ahead that were planned alike for people who work by the same weeks. */
interface Alike extends OwnWeeks, Plan {
  weekday: number
  employees: number[]
  until: string
  is_holiday: boolean
}

const groupedBy = names([
  'emp_workpattern_day',
  'emp_workpattern_day2',
  'ws_day_type1',
  'weekday',
  'is_holiday',
  ...planned,
])

/** A holiday may end in the year 9999 by a slip of the finger. */
const lastPlanned = raw('(select max(ws_date) from thp_workschedule)')

/** Whose plans are looked at, by a condition on them or on their employees. */
interface Meant {
  isPlanned?: Sql
  isEmployee?: Sql
}

/**
 * Tells how many of some employees are planned for the days ahead as a generation wouldn't plan them any more, and until
 * which day: another week, or other hours of one, changes no plan by itself.
 */
async function tellOutdated(call: Call, who: Meant): Promise<readonly Told[]> {
  const { db, session } = call
  const today = todayIn(session.company.timeZone)
  // Everybody's weekdays first: of those there are far fewer than days. `offset 0` keeps the planner from reading the
  // plans of one after the other by their dates.
  const alike = await db.rows<Alike>(sql`
    with free as materialized (
      select distinct scheme, day::date from ${activeHolidays} holidays,
        generate_series(greatest(first, ${today}::date), least(last, ${lastPlanned}), interval '1 day') as day
    ), weekdays as materialized (
      select ws_employee, ${groupedBy}, max(ws_date) as until
      from (
        select *, extract(dow from ws_date)::integer as weekday from thp_workschedule
        where ws_date > ${today} and ws_pattern = ${origins.generated} and ws_schedule is not null
          and ws_sys_delete_flag = 0 and ${who.isPlanned ?? raw('true')} offset 0
      ) ahead join thp_employee on emp_id = ws_employee
        left join free on scheme = emp_holiday_scheme and day = ws_date,
        lateral (select day is not null as is_holiday) holiday
      where ${who.isEmployee ?? raw('true')}
      group by ws_employee, ${groupedBy}
    )
    select ${groupedBy}, array_agg(distinct ws_employee) as employees, max(until) as until
    from weekdays group by ${groupedBy}`)
  const weeks = await readWeeks(db)
  const outdated = alike.filter((day) => {
    if (!weeks.has(day.emp_workpattern_day)) return false
    if (day.is_holiday || day.ws_day_type1 === dayTypes.holiday)
      return day.is_holiday !== (day.ws_day_type1 === dayTypes.holiday)
    return hasChanged(planned, planWeekday(weeks, day, day.weekday), day)
  })
  if (!outdated.length) return []
  const count = new Set(outdated.flatMap(({ employees }) => employees)).size
  const until = outdated
    .map((day) => day.until)
    .sort()
    .at(-1)!
  return [{ text: areOutdated, values: { count, until: showDay(until) } }]
}

const areOutdated =
  'Employees who are still planned as before: {{count}}, until {{until}}. Generating their work schedules anew changes that from tomorrow on, and today where its plan is deleted first.'

type Follow = NonNullable<SavingRule['follow']>

/** Tells of them once one of some fields has changed. */
export const tellAfter =
  (fields: readonly string[], whose: (record: Row) => Meant): Follow =>
  async (call, after, before) => {
    if (after && before && hasChanged(fields, after, before)) return tellOutdated(call, whose(after))
  }

const worksBy = (weeks: Sql): Meant => ({
  isEmployee: sql`(emp_workpattern_day in ${weeks} or emp_workpattern_day2 in ${weeks})`,
})
const days = weekdays.map((day) => `wpd_${day}`)
const hours = patternFields.flatMap(([, field]) => [`${field}_start`, `${field}_end`])

const tellPlannedByWeek = tellAfter(days, ({ wpd_id }) => worksBy(sql`(${wpd_id}::integer)`))
export const tellOfWeek: Follow = async (call, after, before) => [
  ...((await tellPlannedByWeek(call, after, before)) ?? []),
  ...(after && before ? await tellFreedInWeek(call, after, before) : []),
]
export const tellOfHours = tellAfter(hours, ({ wpt_id }) =>
  worksBy(sql`(select wpd_id from thp_workpattern_day where ${wpt_id} in (${names(days)}))`),
)
