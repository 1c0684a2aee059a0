/*
 * Checks the path from plans and sheets to the punctuality rows, the table and the bars. Small
 * builders make one employee's data with a usual shift from 08:00 to 17:00, and each case
 * overrides only what it is about. The row cases look at single fields, the table cases at
 * filters, totals and column widths, and the last ones at the bars and their scale.
 */
import { describe, expect, it } from 'vitest'
import type { EmployeeAttendance, ReportedPlan, TimeSheet } from '../../../common/actions/hranalytics/reportRows.ts'
import { readLines } from '../../testing/reportFixtures.ts'
import { punctualBars } from './punctualBars.ts'
import { buildPunctualRows, type PunctualFilter, type PunctualityRow } from './punctualRows.ts'
import { periodGroups, punctualTable } from './punctualTable.ts'
import { headOf, leavesOf } from './reportTable.ts'

/**
 * Works for one-digit days only, as the zero before the day is fixed.
 */
const dayOf = (day: number) => `2024-03-0${day}T00:00:00.000Z`
/**
 * `ws_employee` has to equal the `emp_id` of `employee`, or the rows leave the plan out. The
 * second day type of 0 stands for no second shift, so the table leaves that half blank.
 */
const plan = (more: Partial<ReportedPlan> = {}, day = 5): ReportedPlan => ({
  ws_employee: 1,
  ws_date: dayOf(day),
  ws_day_type1: 93,
  ws_day_type2: 0,
  ws_normal_start1: '08:00:00',
  ws_normal_end1: '17:00:00',
  ...more,
})
/** `hours` are those of the shift, then of its early overtime and its overtime. */
const sheet = (into: string, out?: string, day = 5, ...[shift, early, overtime]: number[]): TimeSheet => ({
  time_roundedtime: shift,
  time_ot_early_roundedtime: early,
  time_ot_roundedtime: overtime,
  time_checkdate: dayOf(day),
  time_checkin: `2024-03-0${day}T${into}-05:00`,
  time_checkin_loc_addr: 'Gate',
  time_checkout: out && `2024-03-0${out < into ? day + 1 : day}T${out}-05:00`,
})
/**
 * The first name is an HTML entity, so the expected titles show "ก" only if it was decoded. The
 * time zone equals the offset written in the sheets' clocks, which lets the cases expect the clock
 * times just as they were given.
 */
const employee = (WorkSchedules: ReportedPlan[], TimeSheets: TimeSheet[] = []): EmployeeAttendance => ({
  emp_id: 1,
  emp_code: 'A',
  emp_firstname: '&#3585;',
  emp_lastname: null,
  emp_nicname: null,
  emp_workpattern_day: 1,
  time_zone: '-05:00',
  WorkSchedules,
  TimeSheets,
})
/**
 * Start and end are both null, so there is nothing to be late for or to leave early from.
 */
const noShift = { ws_day_type1: 254, ws_normal_start1: null, ws_normal_end1: null }
/**
 * Names every period in both groupings and gives false to those not asked for. Leaving them out
 * wouldn't hide them, as the table shows a period that has no entry.
 */
const only = (...shown: string[]) =>
  Object.fromEntries(
    periodGroups.flatMap(({ flag }) => ['Date', 'Employee'].map((by) => [`show${flag}By${by}`, shown.includes(flag)])),
  )

describe('the periods of a day', () => {
  // Each case gives a change to the plan, the sheets and the figures to look for. Worked minutes
  // follow the sheet's rounded hours and not the clocks: in the first case 07:40 to 08:00 is 20
  // minutes, but 0.25 hours make `earlyIoHrs` 15. Lateness is counted in full minutes, so 08:10:59
  // is 10 minutes late.
  it.each<[string, Partial<ReportedPlan>, TimeSheet[], Partial<PunctualityRow>]>([
    [
      'an early check-in goes to the early overtime',
      { ws_ot_early_start: '07:00:00', ws_ot_early_end: '08:00:00' },
      [sheet('07:40', '17:00', 5, 8, 0.25)],
      {
        otEarlyCheckIn: '07:40',
        otEarlyCheckOut: '08:00',
        earlyMins: 40,
        earlyIoHrs: 15,
        otEarlyCheckInLocation: '07:40 - Gate',
        checkIn: '08:00',
        regLateFlag: false,
        checkInLocation: '',
      },
    ],
    [
      'late',
      {},
      [sheet('08:10:59', '17:00')],
      { otEarlyCheckIn: '', regMins: 10, regLate: '10m', regLateFlag: true, regHrsFlag: true },
    ],
    [
      'a late check-out goes to the overtime',
      { ws_ot_start1: '17:30:00', ws_ot_end1: '20:00:00' },
      [sheet('08:00', '19:30', 5, 8, 0, 1.75)],
      { checkOut: '17:00', regIoHrd: 480, regLbp: 0, otCheckIn: '17:30', otCheckOut: '19:30', otIoHrs: 105, otLbp: 30 },
    ],
    ['left early', {}, [sheet('08:00', '16:45')], { regLbp: 15, regLbpFormat: '15m' }],
    ['no check-out', {}, [sheet('08:00')], { checkOut: '', checkOutFlag: true, regHours: '', regHrsFlag: false }],
    ['the sheet of its own day', {}, [sheet('08:30', '12:00', 4), sheet('08:05', '17:00')], { regMins: 5 }],
    [
      'a day off that was worked',
      noShift,
      [sheet('08:30', '17:00', 5, 8.5)],
      { checkIn: '08:30', checkOut: '17:00', regLateFlag: false, regHours: '8h 30m' },
    ],
    [
      'a night that ends before its planned overtime',
      { ws_normal_start1: '22:00:00', ws_normal_end1: '06:00:00', ws_ot_start1: '06:00:00', ws_ot_end1: '08:00:00' },
      [sheet('22:00', '05:30', 5, 7.5)],
      { wsNormalHours: '8h', checkOut: '05:30', regIoHrd: 450, regLbp: 30, otCheckIn: '', otCheckOut: '', otIoHrs: 0 },
    ],
    [
      'a night with overtime',
      { ws_normal_start1: '22:00:00', ws_normal_end1: '06:00:00', ws_ot_start1: '06:00:00', ws_ot_end1: '08:00:00' },
      [sheet('22:00', '07:30', 5, 8, 0, 1.5)],
      { checkOut: '06:00', regLbp: 0, otCheckIn: '06:00', otCheckOut: '07:30', otMins: 0, otIoHrs: 90, otLbp: 30 },
    ],
    ['a start without its end', { ws_normal_end1: null }, [sheet('08:30', '17:00')], { regMins: 0, regIoHrd: 0 }],
  ])('%s', (_name, planned, sheets, figures) => {
    // One employee with one plan day gives one group with one row.
    const [group] = buildPunctualRows([employee([plan(planned)], sheets)]).groupByEmp
    // Only the named fields are compared, but the array must have exactly one row.
    expect(group!.timesheets).toMatchObject([figures])
  })
})

describe('the table', () => {
  // Four planned days with three sheets: the 4th begins 10 minutes late, the 5th ends 45 minutes
  // early, the 6th has no sheet, and the 7th is on time.
  const week = [
    employee(
      [4, 5, 6, 7].map((day) => plan({}, day)),
      [sheet('08:10', '17:30', 4, 8.25), sheet('08:00', '16:15', 5, 7.25), sheet('08:00', '17:00', 7, 8)],
    ),
  ]

  // The 6th makes the difference in the last case: without a sheet it has no late flag, which
  // passes `ZeroLateness` by employee but is left out by date.
  it.each<[PunctualFilter | null, string, string]>([
    [null, '4567', '4567'],
    ['LateIn', '4', '4'],
    ['EarlyOut', '5', '5'],
    ['ZeroLateness', '57', '567'],
  ])('keeps under %s the days %s by date and %s by employee', (filter, byDate, byEmployee) => {
    const { groupByEmp, groupByDate } = buildPunctualRows(week, filter)
    // The last digit of each date is enough to tell the days apart, so a result reads like "567".
    const days = [groupByEmp, groupByDate].map((groups) =>
      groups.flatMap(({ timesheets }) => timesheets.map(({ wsDate }) => wsDate.at(-1))).join(''),
    )
    expect(days).toEqual([byEmployee, byDate])
  })

  it('totals each group and all, and has the places on paper only', () => {
    // Besides the week there is an employee without any plan and one with a single day of another
    // type and no sheet. Both must keep their title and an empty sum line and add nothing to the
    // totals.
    const rows = buildPunctualRows([...week, employee([]), employee([plan({ ws_day_type1: 258 })])])
    // The totals are sums of minutes: 8h 15m, 7h 15m and 8h make 23h 30m. The button for the
    // places is a cell without text, hence the empty field after the check-out.
    expect(readLines(punctualTable(rows, 'Employee', only('Regular')))).toEqual([
      'ก',
      '1.|2024-03-04|08:00|17:00|9h|08:10|17:30||10m|8h 15m|',
      '2.|2024-03-05|08:00|17:00|9h|08:00|16:15|||7h 15m|45m',
      '3.|2024-03-06|08:00|17:00|9h||||||',
      '4.|2024-03-07|08:00|17:00|9h|08:00|17:00|||8h|',
      '||10m|23h 30m|45m',
      'ก',
      '||||',
      'ก',
      '1.|2024-03-05|||||||',
      '||||',
      '||10m|23h 30m|45m',
    ])
    // Index 1 is the first row below the date's own line. On paper each clock is followed by its
    // place, and the check-out's is empty because the sheet has no address for it.
    expect(readLines(punctualTable(rows, 'Date', only('Regular'), true))[1]).toContain('|08:10|08:10 - Gate|17:30||10m')
    expect(punctualTable(rows, 'Date', only()).headings.map(({ text }) => text)).toEqual(['#', 'Employee'])
    // Without employees only the foot is left: five cells, all of them empty.
    expect(readLines(punctualTable(buildPunctualRows([]), 'Date', only('Regular')))).toEqual(['||||'])
  })

  // The widths are 2 + 6 × 9 = 56 on screen, 2 + 6 × 10 = 62 on paper, and 2 when every period is
  // hidden.
  it.each([
    [{}, false, 56],
    [{}, true, 62],
    [only(), false, 2],
  ])('covers all columns in every line (%#)', (filter, isPaper, width) => {
    const { headings, lines, foot } = punctualTable(buildPunctualRows(week), 'Date', filter, isPaper)
    const rows = [headOf(headings)[0]!, ...lines.map((line) => line.cells()), foot!]
    // A cell without a span counts as one column.
    const widths = rows.map((cells) => cells.reduce((sum, { span = 1 }) => sum + span, 0))
    // The set comes down to a single number only when the headings, every line and the foot are
    // equally wide.
    expect([...new Set([leavesOf(headings).length, ...widths])]).toEqual([width])
  })

  // The first employee brings the 2nd and the 3rd, the second one the 1st, so the dates come as 2,
  // 3, 1 and not sorted.
  it('orders dates by their first rows', () => {
    const { groupByDate } = buildPunctualRows([
      employee([plan({}, 2), plan({}, 3)]),
      employee([plan({}, 1), plan({}, 2)]),
    ])
    expect(groupByDate.map(({ date }) => date.at(-1))).toEqual(['2', '3', '1'])
  })
})

// Each case has the plan, the sheet, the bar's colour, its title after the name, its start in
// minutes and the scale. In the first one the check-in at 07:55 moves the scale's start from 08 to
// 07, so the bar begins at minute 55. The night shift shows that the hours run on past midnight,
// from 22 to 06.
it.each<[Partial<ReportedPlan>, TimeSheet, string, string, number, string]>([
  [{}, sheet('07:55', '17:30'), 'success', '07:55 - 17:30 = 9h 35m', 55, '07-17'],
  [{}, sheet('08:05', '17:05'), 'warning', '08:05 - 17:05 = 9h 0m', 5, '08-17'],
  [{}, sheet('08:05', '16:50'), 'danger', '08:05 - 16:50 = 8h 45m', 5, '08-17'],
  [{}, sheet('08:05'), 'default', '08:05 (Forgot to clock-out)', 5, '08-17'],
  [noShift, sheet('10:00', '12:00'), 'danger', '10:00 - 12:00 = 2h 0m', 0, '10-12'],
  [
    { ws_normal_start1: '22:00', ws_normal_end1: '06:00' },
    sheet('22:00', '05:00'),
    'danger',
    '22:00 - 05:00 = 7h 0m',
    0,
    '22-06',
  ],
])('draws bar %#', (planned, clocked, eventType, title, startMins, scale) => {
  // The second plan day has no sheet and must not bring a bar or a group of its own.
  const { hours, groups } = punctualBars([employee([plan(planned), plan(planned, 6)], [clocked])], true)
  expect(groups).toMatchObject([['Tue 05/03/2024', [{ eventType, title: `ก : ${title}`, startMins }]]])
  expect(`${hours[0]}-${hours.at(-1)}`).toBe(scale)
})
