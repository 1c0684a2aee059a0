import type { LeaveDayRow, PunctualityListingRow } from '../../../common/actions/hranalytics/reportRows.ts'
import { dayTypes, type RangeFields, shiftFields } from '../../../common/rules/plan.ts'
import { tellApart } from '../../../common/rules/employeeNames.ts'
import { pairs } from '../../../common/rules/sheetPairs.ts'
import { t } from '../../core/translations.ts'
import { decodeHtmlEntity } from '../../forms/htmlEntities.ts'
import { timeStampFormat } from '../../forms/timeStampFormat.ts'
import { groupRows } from '../../forms/groupRows.ts'
import { displayEmployee, displayUncoded } from './names.ts'
import { paidHours } from './paidHours.ts'
import type { Cell, Column, ReportTable, Sign } from './reportTable.ts'
import { band, byDay, leavesOf, lineUnder, showDay } from './reportTable.ts'
import { asLocal, clockedAt, day, plannedAt, plannedSpan, showTime, type WallTime } from './wallTimes.ts'

type Row = PunctualityListingRow

/** Which groups of columns are shown. */
export type DisplayColumns = Record<keyof typeof columnChoices, boolean>

/** The entries of the chooser, with the translation keys of their texts. */
export const columnChoices = {
  showRegEarly: 'Regular Early',
  showRegular: 'Regular Shift',
  showRegRest: 'Regular Rest',
  showRegOT: 'Regular OT',
  showDouEarly: 'Double Early',
  showDouble: 'Double Shift',
  showDouOT: 'Double OT',
} as const

export interface PunctualityListing {
  timesheets: readonly Row[]
  leaves: readonly LeaveDayRow[]
  /** By date unless it is "employee". */
  groupBy: string | null | undefined
  displayColumns: DisplayColumns
}

const dayFormat = 'ddd DD/MM/YYYY'

/** One line for each employee and plan day, with what he was late and left early, and his sheet's hours. */
export function punctualityListing({ timesheets, leaves, groupBy, displayColumns }: PunctualityListing): ReportTable {
  const leaveNames = new Map(leaves.map((leave) => [leave.ws_employee + leave.ws_date, nameOfLeave(leave)]))
  const briefOf = tellApart(timesheets, displayUncoded)
  const who: Column<Row>[] = [
    {
      text: t('Employee'),
      width: 200,
      narrow: 110,
      isPinned: true,
      cell: (row) => ({ text: displayEmployee(row), brief: briefOf(row) }),
    },
    { text: t('Department'), width: 130, narrow: 0, cell: (row) => ({ text: decodeHtmlEntity(row.dept_deptname) }) },
  ]
  const when: Column<Row> = {
    text: t('Date'),
    width: 140,
    narrow: 92,
    isPinned: true,
    cell: (row) => ({ text: showDay(row.ws_date, dayFormat), brief: showDay(row.ws_date, 'ddd DD/MM') }),
  }
  const columns: Column<Row>[] = [
    { text: t('No.'), width: 48, narrow: 0, align: 'right', cell: (_row, place) => ({ text: `${place + 1}.` }) },
    ...(groupBy === 'employee' ? [when] : who),
    {
      text: t('Status'),
      width: 116,
      narrow: 84,
      cell: (row) => displayScheduleType(row, leaveNames.get(row.emp_id + row.ws_date)),
    },
    ...shiftColumns(displayColumns),
    { text: t('Station ID In'), width: 72, cell: (row) => ({ text: row.station_id_in }) },
    { text: t('Station ID Out'), width: 72, cell: (row) => ({ text: row.station_id_out }) },
  ]
  const [lineOf, width] = [lineUnder(columns), leavesOf(columns).length]
  const lines = groupsOf(timesheets, groupBy).flatMap(([title, rows]) => [band(title, width), ...rows.map(lineOf)])
  return { headings: columns, lines }
}

export const nameOfLeave = (leave: LeaveDayRow): string =>
  decodeHtmlEntity(leave['ApprovalRequestHeader.ApprovalRequestDetails.Approval.approval_name1'])

function groupsOf(rows: readonly Row[], groupBy: PunctualityListing['groupBy']): [string, Row[]][] {
  if (groupBy === 'employee') return groupRows(rows, (row) => decodeHtmlEntity(row.emp_title))
  const days = groupRows(rows, (row) => row.ws_date).sort(byDay)
  return days.map(([date, own]) => [showDay(date, dayFormat), own])
}

function displayScheduleType(row: Row, leaveName = 'Leave'): Cell {
  const { ws_day_type1, is_clocked, is_ahead } = row
  const statuses: Record<number, [string, Cell['tone']]> = {
    [dayTypes.work]: is_clocked ? ['Working', 'success'] : ['Absence', 'error'],
    [dayTypes.holiday]: ['Holiday', 'accent'],
    [dayTypes.dayOff]: ['Day off', 'muted'],
    [dayTypes.leave]: [leaveName, 'info'],
  }
  const isAwaited = is_ahead && ws_day_type1 === dayTypes.work && !is_clocked
  const [text, tone] = ws_day_type1 === null ? ['Unplanned', 'warning' as const] : (statuses[ws_day_type1] ?? [])
  return text && !isAwaited ? { text: t(text), tone, ground: 'label' } : {}
}

const roads: Record<number, [Sign, string]> = {
  2: ['phone', 'Mobile'],
  3: ['phoneCode', 'Scan QR through Mobile'],
  4: ['keyPad', 'Key-in Employee Code at Station'],
  5: ['stationCode', 'Scan QR through Station Machine'],
}

function roadOf(action: number | null): Cell {
  const [sign, hint] = roads[action ?? 0] ?? []
  return { sign, hint: hint && t(hint) }
}

const pair = (text: string, start: (row: Row) => Cell, end: (row: Row) => Cell): Column<Row> => ({
  text: t(text),
  below: [
    { text: t('In'), width: 54, narrow: 46, align: 'center', cell: start },
    { text: t('Out'), width: 54, narrow: 46, align: 'center', cell: end },
  ],
})

const plannedPair = (text: string, [start, end]: RangeFields) =>
  pair(
    text,
    (row) => ({ text: row[start]?.slice(0, 5) }),
    (row) => ({ text: row[end]?.slice(0, 5) }),
  )

/** A rest that begins after its planned start, or ends before its planned end, stands out. */
function restCell(row: Row, clock: string | null, planned: string | null | undefined, side: 1 | -1): Cell {
  const [at, due] = [clockedAt(clock, row.ws_date), plannedAt(planned)]
  const isOff = at !== undefined && due !== undefined && side * ((at % day) - due) > 0
  return { text: showTime(at), tone: isOff ? 'error' : undefined }
}

const restPair = () =>
  pair(
    'Rest',
    (row) => restCell(row, row.time_rest_checkin, row.ws_rest_start, 1),
    (row) => restCell(row, row.time_rest_checkout, row.ws_rest_end, -1),
  )

const shownIf = <T>(isShown: boolean, ...columns: T[]) => (isShown ? columns : [])

function shiftColumns(shown: DisplayColumns): Column<Row>[] {
  const [{ ranges: first }, { ranges: second }] = shiftFields
  const regular = [
    ...shownIf(shown.showRegEarly, plannedPair('Early', first.early)),
    plannedPair('Normal', first.regular),
    ...shownIf(shown.showRegRest, plannedPair('Rest', first.rest)),
    ...shownIf(shown.showRegOT, plannedPair('OT', first.ot)),
  ]
  const double = [
    ...shownIf(shown.showDouEarly, plannedPair('Early', second.early)),
    ...shownIf(shown.showDouble, plannedPair('Normal', second.regular)),
    ...shownIf(shown.showDouOT, plannedPair('OT', second.ot)),
  ]
  const side = (planned: Column<Row>[], ending: '' | '2', ...more: Column<Row>[]): Column<Row>[] => [
    { text: t('Planned'), below: planned },
    ...shownIf<Column<Row>>(
      !ending || shown.showDouble,
      { text: t('Actual'), below: [...actualColumns(ending), ...more] },
      { text: t('Location In'), width: 150, cell: (row) => ({ text: row[`time_checkin${ending}_loc_addr`] }) },
      { text: t('Location Out'), width: 150, cell: (row) => ({ text: row[`time_checkout${ending}_loc_addr`] }) },
    ),
  ]
  return [
    { text: t('Regular'), ground: 'first', below: side(regular, '', ...shownIf(shown.showRegRest, restPair())) },
    ...shownIf<Column<Row>>(double.length > 0, { text: t('Double'), ground: 'second', below: side(double, '2') }),
  ]
}

function actualColumns(ending: '' | '2'): Column<Row>[] {
  const { ranges } = shiftFields[ending ? 1 : 0]
  const arrival = (row: Row) => clockedAt(row[`time_checkin${ending}`], row.ws_date)
  const departure = (row: Row) => clockedAt(row[`time_checkout${ending}`], row.ws_date)
  const spanOf = (row: Row, [start, end]: RangeFields) => plannedSpan(row[start], row[end])
  const hoursOf = (row: Row, isOvertime: boolean) => {
    const own = pairs.filter((pair) => pair.ending === ending && (pair.kind !== 'regular') === isOvertime)
    return paidHours(row, own)
  }
  const between = (from: WallTime, to: WallTime) => timeStampFormat.momentTimeDiff(asLocal(from), asLocal(to))
  // Whoever touches once between two shifts stays at work.
  const staysOn = (row: Row) => Boolean(row.time_checkout) && row.time_checkout === row.time_checkin2
  const lateBy = (row: Row) => (ending && staysOn(row) ? '' : between(spanOf(row, ranges.regular)[0], arrival(row)))
  const leftBy = (row: Row) => (!ending && staysOn(row) ? '' : between(departure(row), spanOf(row, ranges.regular)[1]))
  const length = (text: string, measure: (row: Row) => Cell['text'], tone?: Cell['tone']): Column<Row> => ({
    text: t(text),
    below: [
      { text: t('hh:mm'), width: 66, align: 'center', cell: (row) => ({ text: measure(row), tone, kind: 'length' }) },
    ],
  })
  const clock = (
    text: string,
    at: (row: Row) => WallTime,
    action: 'clockin_action' | 'clockout_action',
  ): Column<Row> => ({
    text: t(text),
    width: 74,
    narrow: 66,
    cell: (row) => ({ text: showTime(at(row)), ...(!ending && roadOf(row[action])) }),
  })
  return [
    clock('In', arrival, 'clockin_action'),
    clock('Out', departure, 'clockout_action'),
    length('Late', lateBy, 'warning'),
    length('Early Out', leftBy, 'error'),
    length('Worked', (row) => hoursOf(row, false)),
    length('OTHrm', (row) => hoursOf(row, true)),
  ]
}
