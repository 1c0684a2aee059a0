/*
 * Builds one flat record for each plan day and gathers the records by employee and by date, with
 * sums for each group and for all. `rowsOf` puts planned and measured figures of the six periods
 * into named fields, the filter picks rows, and `sumsOf` reads the minutes back through
 * `figureOf`. The date groups and the grand total are made from the rows left after the filter, so
 * totals cover only what passed.
 */
import type { EmployeeAttendance } from '../../../common/actions/hranalytics/reportRows.ts'
import { groupRows } from '../../forms/groupRows.ts'
import { measurePeriods, planPeriods } from './measurePeriods.ts'
import { titlesOf } from '../../forms/employeeTitles.ts'
import type { ActualFigures, FieldsOf, GroupFigures, PlannedFigures, TableFigures } from './periodFigures.ts'
import { figureOf, toFields } from './periodFigures.ts'
import { nameOfLeave } from './punctualityListing.ts'
import { showLength, showTime } from './wallTimes.ts'

export type PunctualFilter = 'EarlyOut' | 'LateIn' | 'ZeroLateness'

/** One employee's plan day in its six periods; it has actual figures only when a sheet matches the day. */
export interface PunctualityRow extends FieldsOf<PlannedFigures>, Partial<FieldsOf<ActualFigures>> {
  wsDate: string
  empTitle: string
  wsDayType1: number
  wsDayType2: number
  wsLeave: string | undefined
}

type Group = { timesheets: PunctualityRow[] } & FieldsOf<GroupFigures>

export interface PunctualGroups {
  groupByEmp: (Group & { empId: number; title: string })[]
  /** In the order of their first rows. */
  groupByDate: (Group & { date: string })[]
  summaryAll: FieldsOf<TableFigures>
}

/**
 * The tests look at the first shift alone, not at overtime or the second shift.
 */
const tests: Record<PunctualFilter, (row: PunctualityRow) => boolean | undefined> = {
  // Without a sheet the flag is undefined, so the row is dropped here and by `LateIn`.
  EarlyOut: (row) => row.regHrsFlag,
  LateIn: (row) => row.regLateFlag,
  // An undefined flag passes too, so days without a sheet stay in the employee's group.
  ZeroLateness: (row) => !row.regLateFlag,
}

/** The rows that pass a filter, by employee and by date, with their totals. */
export function buildPunctualRows(
  attendances: readonly EmployeeAttendance[],
  filterBy?: PunctualFilter | null,
): PunctualGroups {
  const titleOf = titlesOf(attendances)
  // An employee whose rows are all filtered out keeps a group with no rows and empty sums.
  const groupByEmp = attendances.map((employee) => ({
    empId: employee.emp_id,
    title: titleOf(employee),
    ...groupOf(rowsOf(employee, titleOf(employee)).filter((row) => !filterBy || tests[filterBy](row))),
  }))
  const rows = groupByEmp.flatMap(({ timesheets }) => timesheets)
  // Among the day's punctual people the absent ones have no place.
  const dated = rows.filter(({ regLateFlag }) => !filterBy || regLateFlag !== undefined)
  // The total counts `rows` and not `dated`. The rows left out by date have no minutes, so it fits
  // both groupings.
  return {
    groupByEmp,
    groupByDate: groupRows(dated, (row) => row.wsDate).map(([date, own]) => ({ date, ...groupOf(own) })),
    summaryAll: toFields(sumsOf(rows).map(([allLate, allWorked, allLeft]) => ({ allLate, allWorked, allLeft }))),
  }
}

const groupOf = (timesheets: PunctualityRow[]): Group => ({
  timesheets,
  ...toFields(sumsOf(timesheets).map(([groupLate, groupWorked, groupLeft]) => ({ groupLate, groupWorked, groupLeft }))),
})

const sumsOf = (rows: readonly PunctualityRow[]) =>
  Array.from({ length: 6 }, (_, period) => {
    // Adds up minutes and puts only the result into words, as the lengths in the rows are already
    // text. A figure that is missing counts 0.
    const sum = (figure: `${'late' | 'worked' | 'left'}Minutes`) =>
      showLength(rows.reduce((minutes, row) => minutes + (figureOf(row, period, figure) ?? 0), 0))
    return [sum('lateMinutes'), sum('workedMinutes'), sum('leftMinutes')] as const
  })

/**
 * Plan days that carry another employee's number are skipped, and an employee without plans gives
 * no rows.
 */
const rowsOf = (employee: EmployeeAttendance, empTitle: string): PunctualityRow[] =>
  (employee.WorkSchedules ?? [])
    .filter(({ ws_employee }) => ws_employee === employee.emp_id)
    .map((plan) => {
      // The dates are compared as whole strings, so both have to be written in the same form.
      const leave = employee.leaves?.find(({ ws_date }) => ws_date === plan.ws_date)
      const planned = planPeriods(plan).map(({ start, end, minutes }) => ({
        start: showTime(start),
        end: showTime(end),
        length: showLength(minutes),
      }))
      // When nothing was measured, the empty list adds no fields at all. The actual figures are
      // then undefined rather than empty, and the filter by date and the table's cells tell an
      // absent day by that.
      return {
        wsDate: plan.ws_date.slice(0, 10),
        empTitle,
        wsDayType1: plan.ws_day_type1,
        wsDayType2: plan.ws_day_type2,
        wsLeave: leave?.['ApprovalRequestHeader.ApprovalRequestDetails.aprdt_aprq_no'] ? nameOfLeave(leave) : undefined,
        ...toFields(planned),
        ...toFields(measurePeriods(plan, employee.TimeSheets, employee.time_zone) ?? []),
      }
    })
