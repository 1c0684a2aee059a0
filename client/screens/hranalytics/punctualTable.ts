/*
 * Turns the grouped rows into headings, lines and a foot for the periods that are switched on. A
 * period is known by its index from 0 to 5, which picks its title here and its fields through
 * `figureOf`. Each takes nine columns on screen and ten on paper, after two for the number and the
 * name, and headings, rows and sums are built separately, so a column added to one must be added
 * to the others.
 */
import { dayTypes } from '../../../common/rules/plan.ts'
import { t } from '../../core/translations.ts'
import { type ActualFigures, figureOf } from './periodFigures.ts'
import type { PunctualGroups, PunctualityRow } from './punctualRows.ts'
import { band, type Cell, type Heading, type Line, leavesOf, type ReportTable } from './reportTable.ts'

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

/** At first every period is shown. */
export const defaultFilter: TableFilter = Object.fromEntries(
  periodGroups.flatMap(({ flag }) => ['Date', 'Employee'].map((by) => [`show${flag}By${by}`, true])),
)

/**
 * `more` is spread last, so it can override the alignment as well.
 */
const centred = (text: string | undefined, more?: Cell): Cell => ({ text, align: 'center', ...more })

/** The punctuality table. On paper the places stand in columns of their own, on screen behind a button. */
export function punctualTable(
  { groupByDate, groupByEmp, summaryAll }: PunctualGroups,
  groupBy: Grouping,
  tableFilter: TableFilter,
  isPaper = false,
): ReportTable {
  // Keeps the indexes of the periods and not their entries: with only 'Regular' switched on the
  // result is [1]. Only an explicit false hides a period.
  const shown = periodGroups.flatMap(({ flag }, period) =>
    tableFilter[`show${flag}By${groupBy}`] === false ? [] : period,
  )
  const isByDate = groupBy === 'Date'
  const headings: Heading[] = [
    { text: '#', width: 44, align: 'right' },
    { text: t(isByDate ? 'Employee' : 'Date'), width: isByDate ? 190 : 100, isPinned: true },
    ...shown.flatMap((period) => headingsOf(period, isPaper)),
  ]
  // For each period a blank cell covers the three planned columns and the clocks with their
  // places, 3 + 3 on screen or 3 + 4 on paper, and the three sums follow. `of` and the figure
  // together make the field's key, such as 'groupLate' or 'allLeft'.
  const totals = (sums: object, of: 'group' | 'all'): Cell[] => [
    { span: 2 },
    ...shown.flatMap((period) => [
      { span: isPaper ? 7 : 6 },
      ...(['Late', 'Worked', 'Left'] as const).map((figure) => centred(figureOf(sums, period, `${of}${figure}`))),
    ]),
  ]
  // Each group opens with a line across all columns. Only the date groups have a `date`, which is
  // how the title is chosen.
  const lines = (isByDate ? groupByDate : groupByEmp).flatMap((group): Line[] => [
    band('date' in group ? group.date : group.title, leavesOf(headings).length),
    ...group.timesheets.map((row, place) => ({
      // The number starts again at 1 in each group. The second column names what the group
      // doesn't: the employee under a date, the date under an employee.
      cells: (): Cell[] => [
        { text: `${place + 1}.`, align: 'right' },
        { text: isByDate ? row.empTitle : row.wsDate, isPinned: true },
        ...shown.flatMap((period) => cellsOf(row, period, isPaper)),
      ],
    })),
    { kind: 'sum', cells: () => totals(group, 'group') },
  ])
  return { headings, lines, foot: totals(summaryAll, 'all') }
}

function headingsOf(period: number, isPaper: boolean): Heading[] {
  const column = (text: string, width = 56): Heading => ({ text: t(text), width, align: 'center' })
  // On paper the two places need columns of their own, which makes four instead of three.
  const clocks: Heading[] = isPaper
    ? ['In', 'Location', 'Out', 'Location'].map((text) => column(text))
    : [column('In'), column('Out'), { sign: 'place', hint: t('Location'), width: 40, align: 'center' }]
  const ground = period < 3 ? 'first' : 'second'
  const below = [
    { text: t('Planned'), below: [column('Start'), column('End'), column('Hours', 68)] },
    { text: t('Actual'), below: [...clocks, column('Late', 68), column('Hours', 84)] },
  ]
  // Two headings come back for a period: the titled one over planned and actual, and a single
  // column for leaving early. That makes 3 + 5 + 1 columns on screen and 3 + 6 + 1 on paper.
  return [
    { text: t(periodGroups[period]!.title), ground, below },
    { sign: 'exit', hint: t('Leave before Planing'), ground, width: 68, align: 'center' },
  ]
}

function cellsOf(row: PunctualityRow, period: number, isPaper: boolean): Cell[] {
  // The first three periods go by the first day type, the other three by the second.
  if (period < 3) return [...plannedCells(row, period, row.wsDayType1), ...actualCells(row, period, isPaper)]
  // A second day type of 0 leaves one blank cell as wide as the whole period.
  const cells = row.wsDayType2
    ? [...plannedCells(row, period, row.wsDayType2), ...actualCells(row, period, isPaper)]
    : [{ span: isPaper ? 10 : 9 }]
  // The second shift's background goes only to cells without one, so clocks that are already
  // shaded stay so.
  return cells.map((cell) => ({ ...cell, ground: cell.ground ?? 'second' }))
}

/**
 * On a free day one cell with the reason spans the three planned columns. A leave without a name
 * still takes this form, with empty text.
 */
function plannedCells(row: PunctualityRow, period: number, dayType: number): Cell[] {
  const free: Record<number, string> = {
    [dayTypes.holiday]: 'Holiday',
    [dayTypes.dayOff]: 'Day Off',
    [dayTypes.leave]: row.wsLeave ?? '',
  }
  return dayType in free
    ? [{ text: t(free[dayType]!), sign: 'freeDay', tone: 'muted', span: 3 }]
    : (['start', 'end', 'length'] as const).map((figure) => centred(figureOf(row, period, figure)))
}

function actualCells(row: PunctualityRow, period: number, isPaper: boolean): Cell[] {
  const own = <Figure extends keyof ActualFigures>(figure: Figure) => figureOf(row, period, figure)
  // Undefined means that the day has no measured figures. An empty string is something else: there
  // was a sheet, but no check-in in this period, and the cells below are still built. The blank
  // cells are as many as the columns they stand for.
  if (own('in') === undefined) return Array.from({ length: isPaper ? 7 : 6 }, () => ({}))
  const into = centred(own('in'), { ground: own('isInChanged') ? 'shaded' : undefined })
  // One shade serves two reasons, a check-out that is missing and one that was changed; the
  // check-in is shaded only when changed.
  const out = centred(own('out'), { ground: own('isOutMissing') || own('isOutChanged') ? 'shaded' : undefined })
  // The order has to follow the headings: clocks and places, then lateness, worked hours and the
  // time left early. On screen both places share one button, whose list holds those that exist.
  return [
    ...(isPaper
      ? [into, { text: own('inLocation') }, out, { text: own('outLocation') }]
      : [into, out, centred('', { sign: 'place', hint: t('Location'), popOver: own('popOver') })]),
    centred(own('late'), { tone: own('isLate') ? 'warning' : undefined }),
    centred(own('worked'), { tone: own('isShort') ? 'error' : undefined }),
    centred(own('left'), { tone: 'error' }),
  ]
}
