/*
 * Keeps working times and leave rules as tables and turns them into records. The tables refer to
 * each other by code: weeks name shifts, and entitlements name leave schemes. The entitlements are
 * used twice, spread into stored rows and read directly by entitlementOf, so one change reaches
 * both.
 */
import type { Row } from '../../core/call.ts'
import { rowsOf } from '../../entities/rowsOf.ts'
import type { Records } from '../../entities/storeRecords.ts'
import { holidays } from '../masterdata/holidays.ts'

/**
 * A line may stop early: the Saturday shift has neither rest nor overtime. An end before the
 * start, as in 22:00 to 06:00, lies on the next day.
 */
const timePatterns = rowsOf(
  'wpt_code wpt_name1 wpt_start_time_start wpt_start_time_end wpt_rest_time_start wpt_rest_time_end wpt_ot_time_start wpt_ot_time_end',
  [
    ['OFF', 'Office', '09:00', '18:00', '13:00', '14:00', '18:30', '21:30'],
    ['OFF-S', 'Office, Saturday', '09:00', '13:00'],
    ['WHS', 'Warehouse', '07:30', '16:30', '12:00', '13:00', '17:00', '20:00'],
    ['SHOP-AM', 'Outlet, Morning', '08:00', '16:00', '12:00', '12:30', '16:00', '18:00'],
    ['SHOP-PM', 'Outlet, Evening', '16:30', '22:00', '19:00', '19:30'],
    ['NIGHT', 'Night Loading', '22:00', '06:00', '02:00', '02:30'],
  ],
)

/**
 * The days run from Monday to Sunday, and null is a day without a shift. The codes must be those
 * of the shifts above.
 */
const weeklyPatterns = rowsOf(
  'wpd_code wpd_name1 wpd_monday wpd_tuesday wpd_wednesday wpd_thursday wpd_friday wpd_saturday wpd_sunday',
  [
    ['OFFICE', 'Office Week', 'OFF', 'OFF', 'OFF', 'OFF', 'OFF', null, null],
    ['OFFICE-S', 'Office Week with Saturday', 'OFF', 'OFF', 'OFF', 'OFF', 'OFF', 'OFF-S', null],
    ['WAREHOUSE', 'Warehouse Week', 'WHS', 'WHS', 'WHS', 'WHS', 'WHS', 'WHS', null],
    ['SHOP-A', 'Outlet Mornings', null, 'SHOP-AM', 'SHOP-AM', 'SHOP-AM', 'SHOP-AM', 'SHOP-AM', 'SHOP-AM'],
    ['SHOP-B', 'Outlet Evenings', null, 'SHOP-PM', 'SHOP-PM', 'SHOP-PM', 'SHOP-PM', 'SHOP-PM', 'SHOP-PM'],
    ['NIGHT', 'Night Loading', 'NIGHT', 'NIGHT', 'NIGHT', 'NIGHT', 'NIGHT', null, null],
  ],
)

/** Days a year by leave type, each from a day of service on. */
const entitlements: readonly (readonly [
  scheme: string,
  type: string,
  steps: readonly (readonly [from: number, days: number])[],
])[] = [
  [
    'EXE',
    'AL',
    [
      [1, 14],
      [731, 18],
      [1826, 21],
    ],
  ],
  [
    'EXE',
    'ML',
    [
      [1, 14],
      [731, 18],
      [1826, 22],
    ],
  ],
  ['EXE', 'CL', [[1, 3]]],
  [
    'STD',
    'AL',
    [
      [1, 8],
      [731, 12],
      [1826, 16],
    ],
  ],
  [
    'STD',
    'ML',
    [
      [1, 14],
      [731, 18],
      [1826, 22],
    ],
  ],
  ['STD', 'CL', [[1, 2]]],
]

/**
 * Each step lasts until the day before the next one begins: annual leave of EXE becomes 1 to 730,
 * 731 to 1825, and from 1826 on without an end.
 */
const adjustments = entitlements.flatMap(([scheme, type, steps]) =>
  steps.map(([from, days], place): Row => {
    const next = steps[place + 1]
    return {
      lshd_id: scheme,
      approval_no: type,
      lspt_adjustment: days,
      lspt_adj_day_from: from,
      ...(next && { lspt_adj_day_to: next[0] - 1 }),
    }
  }),
)

/** Days of a leave type that a scheme grants after a length of service in days. */
export function entitlementOf(scheme: string, type: string, service: number): number {
  // A scheme and type that are not in the table make this throw; there is no default.
  const [, , steps] = entitlements.find((line) => line[0] === scheme && line[1] === type)!
  // The last step reached counts, so steps must be in rising order. For annual leave of STD, 800
  // days have reached 1 and 731 and give 12; 0 days have reached none and give 0.
  return steps.findLast(([from]) => from <= service)?.[1] ?? 0
}

/** Shifts, weeks, holidays and leave that employees follow. */
export const workTimeRecords = (today: string): Records => ({
  TimePattern: timePatterns,
  WeeklyPattern: weeklyPatterns,
  HolidayScheme: rowsOf('schem_code schem_name schem_name2', [
    ['MY', 'Malaysia', '马来西亚'],
    ['TH', 'Thailand', 'ประเทศไทย'],
  ]),
  Holiday: holidays(Number(today.slice(0, 4))),
  LeaveScheme: rowsOf('lshd_code lshd_name', [
    ['EXE', 'Executive'],
    ['STD', 'General Staff'],
  ]),
  LeavePatternAdjustment: adjustments,
})
