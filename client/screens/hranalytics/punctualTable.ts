import { dayTypes } from '../../../common/rules/plan.ts'
import { t } from '../../core/translations.ts'
import { timeStampFormat } from '../../forms/timeStampFormat.ts'
import type { buildPunctualRows, PunctualityRow } from './punctualRows.ts'
import { band, type Cell, type Heading, type Line, leavesOf, type ReportTable } from './reportTable.ts'
import { showTime } from './wallTimes.ts'

/** The six periods: the name in their flags, their entry in the chooser, and their heading. */
export const periodGroups = [
  { flag: 'Early1', entry: 'Regular Early', title: 'EarlyOT' },
  { flag: 'Regular', entry: 'Regular Shift', title: 'Regular Shift' },
  { flag: 'OT1', entry: 'Regular OT', title: 'OT' },
  { flag: 'Early2', entry: 'Double Early', title: 'EarlyOT' },
  { flag: 'DoubleShift', entry: 'Double Shift', title: 'Double Shift' },
  { flag: 'OT2', entry: 'Double OT', title: 'OT' },
] as const

export type Grouping = 'Date' | 'Employee'

/** Which periods each grouping shows, e.g. `showOT1ByDate`; one that isn't named is shown. */
export type TableFilter = Partial<Record<`show${(typeof periodGroups)[number]['flag']}By${Grouping}`, boolean>>

const duration = (minutes: number | undefined) => timeStampFormat.convertTo(minutes) ?? ''
const centred = (text: string, more?: Cell): Cell => ({ text, align: 'center', ...more })

/** The punctuality table. On paper the places stand in columns of their own, on screen behind a button. */
export function punctualTable(
  { groupByDate, groupByEmp }: ReturnType<typeof buildPunctualRows>,
  groupBy: Grouping,
  tableFilter: TableFilter,
  isPaper = false,
): ReportTable {
  const shown = periodGroups.flatMap(({ flag }, period) =>
    tableFilter[`show${flag}By${groupBy}`] === false ? [] : period,
  )
  const isByDate = groupBy === 'Date'
  const headings: Heading[] = [
    { text: '#', width: 44, align: 'right' },
    { text: t(isByDate ? 'Employee' : 'Date'), width: isByDate ? 190 : 100, isPinned: true },
    ...shown.flatMap((period) => headingsOf(period, isPaper)),
  ]
  const totals = (rows: readonly PunctualityRow[]): Cell[] => [
    { span: 2 },
    ...shown.flatMap((period) => [
      { span: isPaper ? 7 : 6 },
      ...(['late', 'worked', 'leftEarly'] as const).map((figure) =>
        centred(duration(rows.reduce((sum, { actual }) => sum + (actual?.[period]![figure] ?? 0), 0))),
      ),
    ]),
  ]
  const lines = (isByDate ? groupByDate : groupByEmp).flatMap(([title, rows]): Line[] => [
    band(title, leavesOf(headings).length),
    ...rows.map((row, place) => ({
      cells: (): Cell[] => [
        { text: `${place + 1}.`, align: 'right' },
        { text: isByDate ? row.empTitle : row.wsDate, isPinned: true },
        ...shown.flatMap((period) => cellsOf(row, period, isPaper)),
      ],
    })),
    { kind: 'sum', cells: () => totals(rows) },
  ])
  return { headings, lines, foot: totals(groupByEmp.flatMap(([, rows]) => rows)) }
}

function headingsOf(period: number, isPaper: boolean): Heading[] {
  const column = (text: string, width = 56): Heading => ({ text: t(text), width, align: 'center' })
  const clocks: Heading[] = isPaper
    ? ['In', 'Location', 'Out', 'Location'].map((text) => column(text))
    : [column('In'), column('Out'), { sign: 'place', hint: t('Location'), width: 40, align: 'center' }]
  const ground = period < 3 ? 'first' : 'second'
  const below = [
    { text: t('Planned'), below: [column('Start'), column('End'), column('Hours', 68)] },
    { text: t('Actual'), below: [...clocks, column('Late', 68), column('Hours', 84)] },
  ]
  return [
    { text: t(periodGroups[period]!.title), ground, below },
    { sign: 'exit', hint: t('Leave before Planing'), ground, width: 68, align: 'center' },
  ]
}

function cellsOf(row: PunctualityRow, period: number, isPaper: boolean): Cell[] {
  if (period < 3) return [...plannedCells(row, period, row.wsDayType1), ...actualCells(row, period, isPaper)]
  const cells = row.wsDayType2
    ? [...plannedCells(row, period, row.wsDayType2), ...actualCells(row, period, isPaper)]
    : [{ span: isPaper ? 10 : 9 }]
  return cells.map((cell) => ({ ...cell, ground: cell.ground ?? 'second' }))
}

function plannedCells({ planned, wsLeave = '' }: PunctualityRow, period: number, dayType: number): Cell[] {
  const { start, end, minutes } = planned[period]!
  const free: Record<number, string> = {
    [dayTypes.holiday]: 'Holiday',
    [dayTypes.dayOff]: 'Day Off',
    [dayTypes.leave]: wsLeave,
  }
  return dayType in free
    ? [{ text: t(free[dayType]!), sign: 'freeDay', tone: 'muted', span: 3 }]
    : [showTime(start), showTime(end), duration(minutes)].map((text) => centred(text))
}

function actualCells({ actual }: PunctualityRow, period: number, isPaper: boolean): Cell[] {
  const own = actual?.[period]
  if (!own) return Array.from({ length: isPaper ? 7 : 6 }, () => ({}))
  const into = centred(own.in, { ground: own.isInChanged ? 'shaded' : undefined })
  const out = centred(own.out, { ground: own.isOutMissing || own.isOutChanged ? 'shaded' : undefined })
  const places = [own.inLocation, own.outLocation].filter(Boolean)
  return [
    ...(isPaper
      ? [into, { text: own.inLocation }, out, { text: own.outLocation }]
      : [into, out, centred('', { sign: 'place', hint: t('Location'), popOver: places })]),
    centred(own.isLate ? duration(own.late) : '', { tone: 'warning' }),
    centred(own.hasWorked ? duration(own.worked) : '', { tone: own.isShort ? 'error' : undefined }),
    centred(duration(own.leftEarly), { tone: 'error' }),
  ]
}
