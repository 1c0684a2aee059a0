import type { PlanningRow } from '../../../common/actions/hranalytics/reportRows.ts'
import { dayTypes } from '../../../common/rules/plan.ts'
import { t } from '../../core/translations.ts'
import { decodeHtmlEntity } from '../../forms/htmlEntities.ts'
import { codedTitleOf } from './names.ts'
import { addHours } from './overtimeFigures.ts'
import { byDay, type Cell, groupRows, type Heading, type Line, type ReportTable, showDay } from './reportTable.ts'

const overtimeOf = (row: PlanningRow) =>
  addHours([row.num_shift1_eot_hours, row.num_shift1_ot_hours, row.num_shift2_eot_hours, row.num_shift2_ot_hours])
const restOf = (row: PlanningRow) => addHours([row.num_rest_hours, row.num_ot_rest_hours])
const workOf = (row: PlanningRow) =>
  row.ws_day_type1 === dayTypes.dayOff
    ? 0
    : addHours([row.num_shift1_hours, row.num_shift2_hours, overtimeOf(row), -restOf(row)])

const figure = (text: number): Cell => ({ text, align: 'right' })
const dayOf = ({ ws_date }: PlanningRow) => showDay(ws_date, 'ddd, YYYY-MM-DD')
const shortTitleOf = (row: PlanningRow) => decodeHtmlEntity(row.emp_nicname || row.emp_firstname || row.emp_code)

/** Planned hours by date or by employee, with the sum of each group and of all. `isNarrow` shortens the names. */
export function planningTable(rows: readonly PlanningRow[], isByDate: boolean, isNarrow = false): ReportTable {
  const hours = (text: string): Heading => ({ text: t(text), width: 66, align: 'right' })
  const [date, employee] = [
    { text: t('Date'), width: 144, isPinned: !isByDate },
    { text: t('Employee'), width: isNarrow && !isByDate ? 90 : 200, isPinned: isByDate },
  ]
  const headings: Heading[] = [
    ...(isByDate ? [date, employee, { text: '#', width: 36, align: 'center' as const }] : [employee, date]),
    { text: t('RegularHrs'), below: ['Num1stShiftHours', 'Num2ndShiftHours', 'NumRestHours'].map(hours) },
    { text: t('OTHrs'), below: ['NumOTHours', 'NumOTRestHours'].map(hours) },
    { text: `${t('PlannedHrs')}\n${t('(1st + 2nd + OT - Rest)')}`, width: 156, align: 'right' },
  ]
  const sum = (text: string, summed: readonly PlanningRow[]): Cell[] => [
    { text: t(text), span: isByDate ? 8 : 7, align: 'right' },
    figure(addHours(summed.map(workOf))),
  ]
  const groups = isByDate
    ? groupRows(rows, (row) => row.ws_date).sort(byDay)
    : groupRows(rows, (row) => String(row.ws_employee))
  const groupTitle = isByDate ? dayOf : isNarrow ? shortTitleOf : codedTitleOf
  const lines = groups.flatMap(([, own]): Line[] => [
    ...own.map((row, place) => ({
      cells: () => [
        place ? { isCovered: true } : { text: groupTitle(row), rows: own.length },
        ...(isByDate
          ? [{ text: codedTitleOf(row), isPinned: true }, signOf(row)]
          : [{ text: dayOf(row), isPinned: true }]),
        ...hourCells(row, isByDate),
      ],
    })),
    { kind: 'sum', cells: () => sum(isByDate ? 'DayWorkingHours' : 'EmpWorkingHours', own) },
  ])
  return { headings, lines, foot: sum('TotalWorkingHours', rows) }
}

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
function hourCells(row: PlanningRow, isByDate: boolean): Cell[] {
  if (row.ws_day_type1 === dayTypes.work)
    return [
      row.num_shift1_hours,
      row.num_shift2_hours,
      restOf(row),
      overtimeOf(row),
      row.num_ot_rest_hours,
      workOf(row),
    ].map(figure)
  const dayOff = isByDate ? 'DayOff' : 'RestDay'
  const reason =
    row.ws_day_type1 === dayTypes.dayOff ? dayOff : (row.approval_name1 ?? freeDays[row.ws_day_type1] ?? '')
  const why: Cell = { text: t(decodeHtmlEntity(reason)), align: 'center', tone: 'muted' }
  return workOf(row) ? [figure(row.num_shift1_hours), { ...why, span: 4 }, figure(workOf(row))] : [{ ...why, span: 6 }]
}
