/*
 * Turns the planned rows into day records with their sums and groups the same records twice, by
 * date and by employee. Each row first becomes a `PlannedDay`; the groups, their titles and all
 * totals are then read from these, so both groupings and the grand total rest on the same
 * `num_working_hours`.
 */
import type { PlanningRow } from '../../../common/actions/hranalytics/reportRows.ts'
import { tellApart } from '../../../common/rules/employeeNames.ts'
import { dayTypes } from '../../../common/rules/plan.ts'
import { decodeHtmlEntity } from '../../forms/htmlEntities.ts'
import { groupRows } from '../../forms/groupRows.ts'
import { codedTitleOf } from './names.ts'
import { addHours } from '../../../common/rules/roundHours.ts'
import { byDay, showDay } from './reportTable.ts'

/** One employee's plan day with its sums; its date is "YYYY-MM-DD". */
export interface PlannedDay extends PlanningRow {
  /** "Mon". */
  day: string
  emp_title: string
  num_ot_hours: number
  num_day_rest_hours: number
  num_working_hours: number
}

/** Plan days by date, the earliest first, and by employee, with the working hours of each group and of all. */
export function planningGroups(rows: readonly PlanningRow[]) {
  // Putting a date into words is slow, and a month has few of them.
  const weekdays = new Map(groupRows(rows, (row) => row.ws_date).map(([date]) => [date, showDay(date, 'ddd')]))
  // The weekday is looked up by the row's untouched `ws_date`, the key of the map above;
  // `toPlannedDay` cuts the date to ten characters only afterwards.
  const days = rows.map((row) => toPlannedDay(row, weekdays.get(row.ws_date)!))
  const shortTitleOf = tellApart(days, ({ emp_nicname, emp_firstname, emp_code }) =>
    decodeHtmlEntity(emp_nicname || emp_firstname || emp_code),
  )
  return {
    groupByDate: groupRows(days, (row) => row.ws_date)
      .sort(byDay)
      .map(([date, workschedules]) => ({
        date,
        day: workschedules[0]!.day,
        workschedules,
        dayWorkingHours: workingHoursOf(workschedules),
      })),
    groupByEmp: groupRows(days, (row) => row.ws_employee).map(([wsEmployee, workschedules]) => {
      // A group exists only because some row fell into it, so a first day is there to take the
      // titles from.
      const [first] = workschedules as [PlannedDay]
      return {
        wsEmployee,
        title: first.emp_title,
        shortTitle: shortTitleOf(first),
        workschedules,
        empWorkingHours: workingHoursOf(workschedules),
      }
    }),
    totalWorkingHours: workingHoursOf(days),
  }
}

const workingHoursOf = (days: readonly PlannedDay[]) => addHours(days.map((row) => row.num_working_hours))

function toPlannedDay(row: PlanningRow, day: string): PlannedDay {
  const overtime = [
    row.num_shift1_eot_hours,
    row.num_shift1_ot_hours,
    row.num_shift2_eot_hours,
    row.num_shift2_ot_hours,
  ]
  const num_ot_hours = addHours(overtime)
  const num_day_rest_hours = addHours([row.num_rest_hours, row.num_ot_rest_hours])
  // Rest goes in with a minus sign, so one sum gives the net hours: shifts of 8 and 0, overtime of
  // 2 and rest of 1 make 9. A day off counts 0 below, whatever hours its row carries.
  const worked = [row.num_shift1_hours, row.num_shift2_hours, num_ot_hours, -num_day_rest_hours]
  return {
    ...row,
    ws_date: row.ws_date.slice(0, 10),
    day,
    emp_title: codedTitleOf(row),
    num_ot_hours,
    num_day_rest_hours,
    num_working_hours: row.ws_day_type1 === dayTypes.dayOff ? 0 : addHours(worked),
  }
}
