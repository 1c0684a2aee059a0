/*
 * Turns sheets and leaves into the headings and lines of one table, grouped by day. A sheet may
 * hold several pairs of clocks but gets a single line, so its earliest check-in and latest
 * check-out stand for the whole day, each with the address recorded for that same clock. Leaves
 * are matched to the days by their start date and become lines of their own ahead of the sheets.
 */
import type { ActualLeave, ActualSheet } from '../../../common/actions/hranalytics/reportRows.ts'
import { tellApart } from '../../../common/rules/employeeNames.ts'
import { pairs } from '../../../common/rules/sheetPairs.ts'
import { t } from '../../core/translations.ts'
import { decodeHtmlEntity } from '../../forms/htmlEntities.ts'
import { groupRows } from '../../forms/groupRows.ts'
import { displayUncoded } from './names.ts'
import { paidHours } from './paidHours.ts'
import { band, byDay, type Cell, type Column, type Line, lineUnder, type ReportTable, showDay } from './reportTable.ts'
import { clockedAt, showTime } from './wallTimes.ts'

export interface ActualReport {
  data: readonly ActualSheet[]
  leaves: readonly ActualLeave[]
  /** The company's zone, in which the times are shown. */
  time_zone?: string
}

const departmentOf = (row: ActualSheet | ActualLeave) => ({ text: decodeHtmlEntity(row.dept_deptname) })

/** The field with a day's first check-in, or its last check-out. */
function outermost(row: ActualSheet, side: 'start' | 'end') {
  // Empty fields are dropped before sorting. A day clocked 06:00 to 10:00 and 14:20 to 17:30 thus
  // yields the fields with 06:00 and 17:30. With no clock on that side the caller falls back on a
  // field that is itself empty.
  const clocked = pairs.map((pair) => pair[side]).filter((field) => row[field])
  clocked.sort((one, other) => (row[one]! < row[other]! ? -1 : 1))
  return side === 'start' ? (clocked[0] ?? 'time_checkin') : (clocked.at(-1) ?? 'time_checkout')
}

/** Each day that has sheets: the leave that starts on it, then the sheets with their hours. */
export function actualListing({ data, leaves, time_zone }: ActualReport): ReportTable {
  // Sheets and leaves are named together, so a person reads the same in both kinds of line.
  const titleOf = tellApart([...data, ...leaves], displayUncoded)
  const nameOf = (row: ActualSheet | ActualLeave) => ({ text: titleOf(row) })
  const time = (text: string, side: 'start' | 'end'): Column<ActualSheet> => ({
    text: t(text),
    align: 'center',
    cell: (row) => ({ text: showTime(clockedAt(row[outermost(row, side)], row.time_checkdate, time_zone)) }),
  })
  const place = (text: string, side: 'start' | 'end'): Column<ActualSheet> => ({
    text: t(text),
    width: 160,
    // The address field is derived from the chosen clock field, which keeps the place and the time
    // from different clocks apart.
    cell: (row) => ({ text: row[`${outermost(row, side)}_loc_addr`] }),
  })
  const columns: Column<ActualSheet>[] = [
    { text: t('No.'), width: 48, narrow: 0, align: 'right', cell: (_row, place) => ({ text: place + 1 }) },
    { text: t('Employee'), width: 200, isPinned: true, cell: nameOf },
    { text: t('Department'), width: 150, narrow: 0, cell: departmentOf },
    time('In', 'start'),
    time('Out', 'end'),
    {
      text: t('Working'),
      width: 76,
      align: 'center',
      cell: (row) => ({ text: paidHours(row, pairs), kind: 'length' }),
    },
    place('Location In', 'start'),
    place('Location Out', 'end'),
  ]
  // Days come from the sheets alone: a leave that starts on a day without sheets gets no line, and
  // a leave of several days shows on its first day only.
  const starting = new Map(groupRows(leaves, (leave) => leave.aprdt_start_date))
  const lines = groupRows(data, (sheet) => sheet.time_checkdate)
    .sort(byDay)
    .flatMap(([date, sheets]) => [
      band(showDay(date, 'DD/MM/YYYY'), columns.length),
      ...(starting.get(date) ?? []).map((leave) => leaveLine(leave, nameOf(leave))),
      ...sheets.map(lineUnder(columns)),
    ])
  return { headings: columns, lines }
}

const leaveLine = (leave: ActualLeave, name: Cell): Line => ({
  kind: 'leave',
  // Three cells and one that spans five fill the eight columns; a new column has to be matched
  // here.
  cells: () => [
    { text: 'x', align: 'right', isSpared: true },
    { ...name, isPinned: true },
    { ...departmentOf(leave), isSpared: true },
    { text: t(decodeHtmlEntity(leave.approval_name1)), span: 5 },
  ],
})
