import type { EmployeeAttendance } from '../../../common/actions/hranalytics/reportRows.ts'
import { type ActualPeriod, measurePeriods, type PlannedPeriod, planPeriods, regularPeriod } from './measurePeriods.ts'
import { titleOf } from './names.ts'
import { nameOfLeave } from './punctualityListing.ts'
import { groupRows } from './reportTable.ts'

export type PunctualFilter = 'EarlyOut' | 'LateIn' | 'ZeroLateness'

/** One employee's plan day in its six periods. */
export interface PunctualityRow {
  wsDate: string
  empTitle: string
  wsDayType1: number
  wsDayType2: number
  wsLeave: string | undefined
  planned: PlannedPeriod[]
  /** Nothing when no sheet matches the day. */
  actual: ActualPeriod[] | undefined
}

export type PunctualGroup = [title: string, rows: PunctualityRow[]]

const tests: Record<PunctualFilter, (regular?: ActualPeriod) => boolean> = {
  EarlyOut: (regular) => Boolean(regular?.isShort),
  LateIn: (regular) => Boolean(regular?.isLate),
  ZeroLateness: (regular) => !regular?.isLate,
}

/** The rows that pass a filter, by employee and by date; the dates come in the order of their first rows. */
export function buildPunctualRows(
  attendances: readonly EmployeeAttendance[],
  filterBy?: PunctualFilter | null,
): { groupByEmp: PunctualGroup[]; groupByDate: PunctualGroup[] } {
  const groupByEmp = attendances.map(
    (employee): PunctualGroup => [
      titleOf(employee),
      rowsOf(employee).filter(({ actual }) => !filterBy || tests[filterBy](actual?.[regularPeriod])),
    ],
  )
  // Among the day's punctual people the absent ones have no place.
  const dated = groupByEmp.flatMap(([, rows]) => rows).filter(({ actual }) => actual || !filterBy)
  return { groupByEmp, groupByDate: groupRows(dated, (row) => row.wsDate) }
}

const rowsOf = (employee: EmployeeAttendance): PunctualityRow[] =>
  (employee.WorkSchedules ?? [])
    .filter(({ ws_employee }) => ws_employee === employee.emp_id)
    .map((plan) => {
      const leave = employee.leaves?.find(({ ws_date }) => ws_date === plan.ws_date)
      return {
        wsDate: plan.ws_date.slice(0, 10),
        empTitle: titleOf(employee),
        wsDayType1: plan.ws_day_type1,
        wsDayType2: plan.ws_day_type2,
        wsLeave: leave?.['ApprovalRequestHeader.ApprovalRequestDetails.aprdt_aprq_no'] ? nameOfLeave(leave) : undefined,
        planned: planPeriods(plan),
        actual: measurePeriods(plan, employee.TimeSheets, employee.time_zone),
      }
    })
