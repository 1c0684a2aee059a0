import type { EmployeeAttendance, TimeSheet } from '../../../common/actions/hranalytics/reportRows.ts'
import { addHours } from '../../../common/rules/roundHours.ts'
import { someOf } from '../../../common/rules/someOf.ts'
import { formatNumber } from '../../core/numbers.ts'
import { t } from '../../core/translations.ts'
import { codedTitleOf } from './names.ts'
import { type Cell, type Heading, type Line, type ReportTable, showDay } from './reportTable.ts'

/** "All" is approved or pending, 1 approved, 2 denied. */
export type ApprovalStatus = 'All' | 'Pending' | 1 | 2

type RoundedTimes = Record<`${'rounded' | 'otEarlyRounded' | 'otRounded'}Time${'' | '2'}`, number>

/** One employee's rounded hours, and the days that they come from. */
export interface OvertimeEntry {
  empId: number
  title: string
  totalRoundedRegularHrs: number
  totalRoundedOTHrs: number
  /** Whoever has neither hours nor forgotten to clock has no line, but keeps his place in the chart. */
  show: boolean
  /** Whether only approved days count and some of his still wait. */
  waits: boolean
  /** `sign` tells what is to be checked before the day is paid; one that `goesOn` still gets hours. */
  timesheets: (RoundedTimes & { date: string; sign?: string; goesOn: boolean })[]
}

const statusesOf = { All: [1, null], Pending: [null], 1: [1], 2: [2] } as Record<ApprovalStatus, (number | null)[]>

const detailOf = (sheet: TimeSheet) => ({
  date: sheet.time_checkdate.slice(0, 10),
  sign: sheet.lacks_time ? 'Time missing' : sheet.is_doubtful ? 'Please check' : undefined,
  goesOn: sheet.lacks_time === false,
  roundedTime: sheet.time_roundedtime ?? 0,
  roundedTime2: sheet.time_roundedtime2 ?? 0,
  otEarlyRoundedTime: sheet.time_ot_early_roundedtime ?? 0,
  otEarlyRoundedTime2: sheet.time_ot_early_roundedtime2 ?? 0,
  otRoundedTime: sheet.time_ot_roundedtime ?? 0,
  otRoundedTime2: sheet.time_ot_roundedtime2 ?? 0,
})

const regularOf = (day: RoundedTimes) => addHours([day.roundedTime, day.roundedTime2])
const overtimeOf = (day: RoundedTimes) =>
  addHours([day.otEarlyRoundedTime, day.otEarlyRoundedTime2, day.otRoundedTime, day.otRoundedTime2])

/** Every sheet counts once, also one of a day on which no shift was planned. */
export const overtimeEntries = (rows: readonly EmployeeAttendance[], status: ApprovalStatus): OvertimeEntry[] =>
  rows.map((row) => {
    const timesheets = row.TimeSheets.filter(({ time_approval_status }) =>
      statusesOf[status].includes(time_approval_status ?? null),
    ).map(detailOf)
    const totalRoundedRegularHrs = addHours(timesheets.map(regularOf))
    const totalRoundedOTHrs = addHours(timesheets.map(overtimeOf))
    const show = totalRoundedRegularHrs + totalRoundedOTHrs !== 0 || timesheets.some(({ sign }) => sign)
    const waits = status === 1 && row.TimeSheets.some(({ time_approval_status }) => !time_approval_status)
    const sums = { totalRoundedRegularHrs, totalRoundedOTHrs }
    return { empId: row.emp_id, title: codedTitleOf(row), ...sums, show, waits, timesheets }
  })

/**
 * From the first to the last day that counts, and who lacks hours: on a month's last evening somebody may be at work, or
 * have forgotten to clock out, and its last night can't be approved before it is over. They would be paid without them.
 */
function strReportDate(entries: readonly OvertimeEntry[]): string {
  const dates = [...new Set(entries.flatMap(({ timesheets }) => timesheets.map(({ date }) => date)))].sort()
  const ends = dates.filter((_date, place) => place === 0 || place === dates.length - 1)
  const nameThose = (text: string, lacksHours: (entry: OvertimeEntry) => boolean) => {
    const employees = someOf(entries.filter(lacksHours).map(({ title }) => title)).join(', ')
    return employees && t(text, { employees })
  }
  return [
    ends.map((date) => showDay(date, 'ddd, D MMM YYYY')).join(' - '),
    nameThose('Last day not counted in full yet: {{employees}}', ({ timesheets }) =>
      timesheets.some(({ goesOn }) => goesOn),
    ),
    nameThose('Days not counted, as they wait for approval: {{employees}}', ({ waits }) => waits),
  ]
    .filter(Boolean)
    .join('\n')
}

function nameDay({ date, sign }: OvertimeEntry['timesheets'][number]): Cell {
  if (!sign) return { text: date }
  return { text: `${date} ${t(sign)}`, brief: `${date.slice(5)} ${t(sign)}`, tone: 'warning' }
}

const figures = (regular: number, overtime: number): Cell[] =>
  [regular, overtime, addHours([regular, overtime])].map((hours) => ({ text: formatNumber(hours), align: 'right' }))

/**
 * Those who have hours; beneath the `opened` ones stand their days. A day on which somebody forgot to clock always does,
 * or whose hours are doubtful: whoever pays by the sums would not miss it.
 */
export function overtimeTable(
  entries: readonly OvertimeEntry[],
  opened: readonly number[],
  toggle: (empId: number) => void,
): ReportTable {
  const below: Heading[] = [
    { text: t('Employee'), width: 150 },
    { text: t('RegularHrs'), width: 64, align: 'right' },
    { text: t('OTHrs'), width: 56, align: 'right' },
    { text: `${t('TotalHrs')}\n(${t('Normal Hrs + OT Hrs')})`, width: 84, align: 'right' },
  ]
  const lines = entries
    .filter(({ show }) => show)
    .flatMap((entry): Line[] => {
      const isOpen = opened.includes(entry.empId)
      const days = entry.timesheets.filter(({ sign }) => isOpen || sign)
      const name = { text: entry.title, isOpen, press: () => toggle(entry.empId) }
      return [
        { cells: () => [name, ...figures(entry.totalRoundedRegularHrs, entry.totalRoundedOTHrs)] },
        ...days.map(
          (one): Line => ({
            kind: 'detail',
            cells: () => [nameDay(one), ...figures(regularOf(one), overtimeOf(one))],
          }),
        ),
      ]
    })
  const text = strReportDate(entries)
  return { headings: text ? [{ text, below }] : below, lines }
}
