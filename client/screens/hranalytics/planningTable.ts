/*
 * Lays out the planned hours as a table whose first column is either the date or the employee.
 * `planningGroups` supplies the groups and sums, and each group becomes its day lines followed by
 * a sum line. By date there are nine columns, by employee eight, as only the former has the sign
 * column; the spans in the sum and day lines must add up to these numbers.
 */
import type { PlanningRow } from '../../../common/actions/hranalytics/reportRows.ts'
import { dayTypes } from '../../../common/rules/plan.ts'
import { t } from '../../core/translations.ts'
import { decodeHtmlEntity } from '../../forms/htmlEntities.ts'
import { type PlannedDay, planningGroups } from './planningGroups.ts'
import type { Cell, Heading, Line, ReportTable } from './reportTable.ts'

const figure = (text: number): Cell => ({ text, align: 'right' })

/** Planned hours by date or by employee, with the sum of each group and of all. */
export function planningTable(rows: readonly PlanningRow[], isByDate: boolean): ReportTable {
  const hours = (text: string): Heading => ({ text: t(text), width: 66, align: 'right' })
  const [date, employee] = [
    { text: t('Date'), width: 144, isPinned: !isByDate },
    { text: t('Employee'), width: 200, narrow: isByDate ? 132 : 90, isPinned: isByDate },
  ]
  // The six columns of hours come in the order in which `hourCells` returns them, so a change here
  // needs the same change there.
  const headings: Heading[] = [
    ...(isByDate ? [date, employee, { text: '#', width: 36, align: 'center' as const }] : [employee, date]),
    { text: t('RegularHrs'), below: ['Num1stShiftHours', 'Num2ndShiftHours', 'NumRestHours'].map(hours) },
    { text: t('OTHrs'), below: ['NumOTHours', 'NumOTRestHours'].map(hours) },
    { text: `${t('PlannedHrs')}\n${t('(1st + 2nd + OT - Rest)')}`, width: 156, align: 'right' },
  ]
  // The label covers all columns but the last: 8 + 1 by date, 7 + 1 by employee.
  const sum = (text: string, total: number): Cell[] => [
    { text: t(text), span: isByDate ? 8 : 7, align: 'right' },
    figure(total),
  ]
  const linesOf = (title: Cell, days: readonly PlannedDay[], foot: Cell[]): Line[] => [
    ...days.map((row, place) => ({
      // The group's title stands only in its first line and reaches down over `days.length` rows.
      // The later lines hold a covered cell in its place, which keeps their other cells in the
      // right columns.
      cells: () => [
        place ? { isCovered: true } : { ...title, rows: days.length },
        ...(isByDate
          ? [{ text: row.emp_title, isPinned: true }, signOf(row)]
          : [{ text: `${row.day}, ${row.ws_date}`, isPinned: true }]),
        ...hourCells(row, isByDate),
      ],
    })),
    { kind: 'sum', cells: () => foot },
  ]
  const { groupByDate, groupByEmp, totalWorkingHours } = planningGroups(rows)
  const lines = isByDate
    ? groupByDate.flatMap((group) =>
        linesOf(
          { text: `${group.day}, ${group.date}` },
          group.workschedules,
          sum('DayWorkingHours', group.dayWorkingHours),
        ),
      )
    : groupByEmp.flatMap(({ title, shortTitle, workschedules, empWorkingHours }) =>
        linesOf({ text: title, brief: shortTitle }, workschedules, sum('EmpWorkingHours', empWorkingHours)),
      )
  return { headings, lines, foot: sum('TotalWorkingHours', totalWorkingHours) }
}

/**
 * Types other than work and leave fall through to the free-day sign, a holiday among them.
 */
function signOf({ ws_day_type1: type }: PlanningRow): Cell {
  if (type === dayTypes.work) return { sign: 'workDay', hint: t('WorkDay'), tone: 'success', align: 'center' }
  if (type === dayTypes.leave) return { sign: 'workDay', hint: t('Leave'), tone: 'warning', align: 'center' }
  return { sign: 'freeDay', hint: t('DayOff'), tone: 'info', align: 'center' }
}

const freeDays: Record<number, string> = {
  94: 'AnnualLeave',
  95: 'EmergencyLeave',
  96: 'MedicalLeave',
  [dayTypes.holiday]: 'Holiday',
}

/** The six columns of hours; a day without any tells why. */
function hourCells(row: PlannedDay, isByDate: boolean): Cell[] {
  // A work day shows its six figures one by one, zeros included.
  if (row.ws_day_type1 === dayTypes.work)
    return [
      row.num_shift1_hours,
      row.num_shift2_hours,
      row.num_day_rest_hours,
      row.num_ot_hours,
      row.num_ot_rest_hours,
      row.num_working_hours,
    ].map(figure)
  const dayOff = isByDate ? 'DayOff' : 'RestDay'
  // A day off is named by the grouping alone. Other days take the approval's name first, then the
  // name of their type, and stay empty when neither is there.
  const reason =
    row.ws_day_type1 === dayTypes.dayOff ? dayOff : (row.approval_name1 ?? freeDays[row.ws_day_type1] ?? '')
  const why: Cell = { text: t(decodeHtmlEntity(reason)), align: 'center', tone: 'muted' }
  // Both forms fill six columns. A free day that still has working hours shows the first shift and
  // the total around the reason, 1 + 4 + 1; without hours the reason takes all 6. A day off is of
  // the second kind, since its working hours were set to 0.
  return row.num_working_hours
    ? [figure(row.num_shift1_hours), { ...why, span: 4 }, figure(row.num_working_hours)]
    : [{ ...why, span: 6 }]
}
