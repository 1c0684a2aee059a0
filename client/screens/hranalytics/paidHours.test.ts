import { afterEach, beforeAll, beforeEach, describe, expect, it, vi } from 'vitest'
import { addDays } from '../../../common/rules/businessDays.ts'
import type { Row } from '../../core/resource.ts'
import { root } from '../../core/root.ts'
import { registerModules, findScreen } from '../../core/registry.ts'
import { observeScreen, type Screen } from '../../core/screen.ts'
import { addTeam } from '../../testing/planningFixtures.ts'
import { readLines } from '../../testing/reportFixtures.ts'
import { withRealService } from '../../testing/withRealService.ts'
import { checkClocks, type TimeCard } from '../approval/timeCard.ts'
import { actualListing } from './actualListing.ts'
import { overtimeEntries, overtimeTable } from './overtimeFigures.ts'
import { punctualityListing } from './punctualityListing.ts'
import { buildPunctualRows } from './punctualRows.ts'

vi.mock('idb-keyval', () => import('../../testing/memoryKeyval.ts'))
const real = withRealService()
registerModules(
  import.meta.glob(['../../screens/{hranalytics,approval}/*Ctrl.ts', '../../screens/attendance/clocks/*Ctrl.ts']),
)

const span = (field: string, times: string) => {
  const [start, end] = times.split('-')
  return { [field.replace('*', 'start')]: start, [field.replace('*', 'end')]: end }
}
const office = {
  ...span('ws_normal_*1', '09:00-18:00'),
  ...span('ws_rest_*', '13:00-14:00'),
  ...span('ws_ot_*1', '18:30-21:30'),
}
const shops = { ...span('ws_normal_*1', '08:00-16:00'), ...span('ws_normal_*2', '16:30-22:00') }
const lunch = { ...span('ws_normal_*1', '08:00-12:00'), ...span('ws_normal_*2', '13:00-17:00') }
const night = { ...span('ws_normal_*1', '22:00-06:00'), ...span('ws_rest_*', '02:00-02:30') }

const ferry = { ...span('ws_normal_*1', '05:30-19:30'), ...span('ws_rest_*', '10:00-15:00') }
const plain = { ...span('ws_normal_*1', '09:00-18:00'), ...span('ws_rest_*', '13:00-14:00') }
const concert = span('ws_normal_*1', '19:00-23:00')
const evening = span('ws_normal_*1', '18:00-22:00')
const late = span('ws_normal_*1', '15:00-23:00')
const closing = span('ws_normal_*1', '16:30-01:00')
const double = { ...span('ws_normal_*1', '07:00-15:00'), ...span('ws_ot_*1', '15:00-23:00') }
const runs = { ...span('ws_normal_*1', '05:15-08:30'), ...span('ws_normal_*2', '12:30-18:00') }
const stable = { ...span('ws_normal_*1', '06:00-11:00'), ...span('ws_normal_*2', '16:00-19:30') }
const kitchen = { ...span('ws_normal_*1', '12:00-16:00'), ...span('ws_normal_*2', '18:00-00:30') }
const straight = { ...span('ws_normal_*1', '06:00-14:00'), ...span('ws_normal_*2', '14:00-22:00') }

type Hours = [first: number, overtime: number, second: number]

interface Day {
  /** Nothing where nobody has planned. */
  plan?: Row
  /** On the company's walls; "+" is the next day. */
  clocks: string
  /** What is paid. */
  hours: Hours
  /** "Working" when absent. */
  status?: string
  /** He may have been at home for some of these hours. */
  isDoubtful?: true
  /** What is done later: "in" and "out" are set by hand, "-" empties them; "clock" comes late, "missed" is approved. */
  steps?: string[]
  /** What is paid after that. */
  corrected?: Hours
}

/** Days from 3 March 2024, a Sunday, on. */
const days: Day[] = [
  { plan: { ws_day_type1: 254 }, clocks: '10:00 12:20', hours: [2.25, 0, 0], status: 'Day off' },
  { plan: office, clocks: '09:11 18:05', hours: [8, 0, 0] },
  { plan: office, clocks: '08:02 18:00', hours: [9, 0, 0] },
  { plan: night, clocks: '22:05 +05:30', hours: [7, 0, 0] },
  { plan: shops, clocks: '07:58 16:04 16:27 22:00', hours: [8, 0, 5.5] },
  { plan: office, clocks: '09:00 20:10', hours: [8, 1.75, 0] },
  { plan: office, clocks: '09:00 18:02 18:28 21:00', hours: [8, 2.5, 0] },
  { plan: shops, clocks: '08:00 16:10:05 16:10:25 22:00', hours: [8.25, 0, 5.75] },
  { plan: office, clocks: '', hours: [0, 0, 0], status: 'Emergency Leave' },
  { plan: { ws_day_type1: 98 }, clocks: '09:00 11:00', hours: [2, 0, 0], status: 'Holiday' },
  { plan: office, clocks: '', hours: [0, 0, 0], status: 'Absence' },
  // Called back in the evening, with planned overtime and without.
  { plan: office, clocks: '09:00 18:00 21:00 23:00', hours: [8, 2, 0] },
  { plan: plain, clocks: '09:00 18:00 21:00 23:00', hours: [8, 2, 0] },
  // Two shifts that meet: changed early and late, with one touch and with none, and only the second worked.
  { plan: straight, clocks: '06:00 13:20 13:21 22:00', hours: [7.25, 0, 8.75] },
  { plan: straight, clocks: '06:00 14:35 14:36 22:00', hours: [8.5, 0, 7.5] },
  { plan: straight, clocks: '06:00 14:05 22:00', hours: [8, 0, 8] },
  { plan: straight, clocks: '06:00 22:00', hours: [8, 0, 8] },
  { plan: straight, clocks: '13:55 22:04', hours: [0, 0, 8.25] },
  // Left long after midnight, and worked where nobody has planned.
  { plan: plain, clocks: '09:00 +00:30', hours: [14.5, 0, 0] },
  { clocks: '09:00 12:10', hours: [3.25, 0, 0], status: 'Unplanned' },
  // His only clock after the shift, which he may have spent at work until then.
  { plan: span('ws_normal_*1', '06:00-14:00'), clocks: '06:00 14:00 20:30', hours: [8, 0, 0], isDoubtful: true },
  { plan: plain, clocks: '09:00 10:20 15:00 18:00', hours: [8, 0, 0], isDoubtful: true },
  { plan: plain, clocks: '09:00 10:20 12:10 18:00', hours: [8, 0, 0], isDoubtful: true },
  // Whoever clocks his long rest, and once doesn't, may have worked through it.
  { plan: ferry, clocks: '05:30 10:10 14:50 19:30', hours: [9, 0, 0] },
  { plan: ferry, clocks: '05:30 19:30', hours: [9, 0, 0], isDoubtful: true },
  // A run more, or back early, within it.
  { plan: ferry, clocks: '05:30 10:10 11:30 13:10 14:50 19:30', hours: [9, 0, 0], isDoubtful: true },
  { plan: ferry, clocks: '05:30 10:20 14:00 19:30', hours: [9, 0, 0] },
  { plan: office, clocks: '18:00', hours: [0, 0, 0], steps: ['in 09:30'], corrected: [7.5, 0, 0] },
  { plan: office, clocks: '09:00', hours: [0, 0, 0], steps: ['out 18:00', 'missed 19:30'], corrected: [8, 1, 0] },
  { plan: office, clocks: '09:00', hours: [0, 0, 0], steps: ['out 18:00', 'clock 17:00'], corrected: [8, 0, 0] },
  {
    plan: office,
    clocks: '07:10',
    hours: [0, 0, 0],
    steps: ['in -', 'clock 18:00', 'clock 09:00'],
    corrected: [8, 0, 0],
    isDoubtful: true,
  },
  { plan: straight, clocks: '06:00 13:50 22:00', hours: [7.75, 0, 8.25] },
  // Away in the rain for hours, with the last clock forgotten or the first; and one end of a lunch.
  { plan: plain, clocks: '09:00 09:30 12:00', hours: [3, 0, 0], isDoubtful: true },
  { plan: plain, clocks: '15:00 17:30 18:00', hours: [3, 0, 0], isDoubtful: true },
  { plan: plain, clocks: '09:00 13:05 17:15', hours: [7.25, 0, 0] },
  // From one flat to that next door, with the last clock forgotten or the first; two touches where nothing is missing.
  { plan: plain, clocks: '09:00 11:30 11:34', hours: [2.5, 0, 0], isDoubtful: true },
  { plan: plain, clocks: '14:20 14:24 18:00', hours: [3.75, 0, 0], isDoubtful: true },
  { plan: plain, clocks: '09:00 09:04 12:00', hours: [3, 0, 0] },
  // Late, where people clock at the gate and once more at their desk.
  { plan: plain, clocks: '10:20 10:23 18:01 18:04', hours: [6.75, 0, 0] },
  // A driver who clocks each run also drove between the two whose clocks look like those of a break.
  { plan: runs, clocks: '05:10 08:31 08:33 12:20 12:24 18:02', hours: [3.5, 0, 5.75], isDoubtful: true },
  { plan: runs, clocks: '05:10 08:31 08:33 12:24 18:02', hours: [3.5, 0, 5.75] },
  { clocks: '06:03 09:10 09:17 13:53 13:55 20:05', hours: [9.5, 0, 0], status: 'Unplanned', isDoubtful: true },
  {
    clocks: '07:51 10:03 10:11 12:04 12:05 14:47 14:48 17:29',
    hours: [7, 0, 0],
    status: 'Unplanned',
    isDoubtful: true,
  },
  // At the yard and at a house, each as he comes and as he leaves, on two Saturdays that nobody planned.
  { clocks: '08:00 08:40 12:10 12:50', hours: [1.25, 0, 0], status: 'Unplanned', isDoubtful: true },
  { clocks: '07:40 08:50 16:40 17:50', hours: [2.25, 0, 0], status: 'Unplanned', isDoubtful: true },
  // On call: four doors on a Sunday, and three after a day's work. Only the longest time at home is taken off.
  {
    clocks: '09:00 10:15 13:00 14:10 17:30 18:45 21:00 22:00',
    hours: [9.75, 0, 0],
    status: 'Unplanned',
    isDoubtful: true,
  },
  { plan: plain, clocks: '09:00 18:00 19:30 20:40 22:55 +00:05 +02:20 +03:30', hours: [8, 5.75, 0], isDoubtful: true },
  // A Saturday at four customers', with short drives.
  { clocks: '08:00 09:10 09:40 11:00 11:35 13:00 13:30 15:05', hours: [6.5, 0, 0], status: 'Unplanned' },
  // A picker who clocks his breakfast, and had forgotten to clock in at five.
  { clocks: '09:02 09:29 13:19', hours: [4.25, 0, 0], status: 'Unplanned', isDoubtful: true },
  // A picker who clocks each break, and has looked after her rooms once more in the evening.
  {
    clocks: '04:30 07:05 07:40 09:55 10:25 12:30 19:40 20:00',
    hours: [15.5, 0, 0],
    status: 'Unplanned',
    isDoubtful: true,
  },
  // So on planned days, where it is sure that he was at work between the drives.
  { plan: plain, clocks: '09:00 10:10 16:45 18:00', hours: [8, 0, 0] },
  { plan: plain, clocks: '09:00 09:20 11:40 12:20 14:40 15:20 17:40 18:00', hours: [8, 0, 0] },
  { plan: office, clocks: '09:00 09:45 20:45 21:30', hours: [8, 3, 0] },
  // Called back in the evening, once he had clocked out at the yard.
  { plan: plain, clocks: '09:00 09:45 17:15 18:00 19:30 20:40', hours: [8, 1.25, 0] },
  // After half a day off he stayed until late.
  { plan: plain, clocks: '13:40 22:50', hours: [8.75, 0, 0] },
  // A groom who forgot to clock out, and left for a show before the next day's shift.
  { plan: stable, clocks: '05:57 11:01 15:57 +04:00', hours: [5, 0, 12], isDoubtful: true },
  // One who clocked only his return from lunch, and one who clocked only as he went.
  { plan: lunch, clocks: '07:57 12:35 17:02', hours: [4, 0, 4.5] },
  { plan: lunch, clocks: '08:00 12:01 17:00', hours: [4, 0, 4] },
  // Students who forgot to clock out, or in, and came next morning in place of a colleague.
  { plan: evening, clocks: '17:58 +09:57', hours: [16, 0, 0], isDoubtful: true },
  { plan: evening, clocks: '22:03 +09:57', hours: [12, 0, 0], isDoubtful: true },
  { plan: evening, clocks: '18:00 22:03', hours: [4, 0, 0] },
  { plan: closing, clocks: '16:31 +07:45', hours: [15.25, 0, 0], isDoubtful: true },
  { plan: late, clocks: '14:57 +06:55', hours: [16, 0, 0], isDoubtful: true },
  { plan: late, clocks: '15:00 23:00', hours: [8, 0, 0] },
  // A cook who clocked his dinner, but not that he went home in the afternoon; and one who clocked that alone.
  { plan: kitchen, clocks: '11:57 19:22 20:01 +00:33', hours: [7.5, 0, 4.5], isDoubtful: true },
  { plan: kitchen, clocks: '11:57 16:04 17:55 +00:33', hours: [4, 0, 6.75] },
  // He stayed for a late party, and went home afterwards.
  { plan: kitchen, clocks: '11:57 18:20 20:10 +00:33', hours: [6.5, 0, 4.5] },
  // Two shifts in a row, planned as one and its overtime.
  { plan: double, clocks: '06:55 23:04', hours: [8, 8, 0] },
  // On tour: at the coach, at the hall, as he leaves it, and at home.
  { plan: concert, clocks: '13:00 16:30 23:40 +01:10', hours: [3.5, 1.5, 0], isDoubtful: true },
  // A night in place of a morning, and one at home after a day on which a driller had forgotten to clock in.
  { plan: span('ws_normal_*1', '06:00-14:00'), clocks: '22:00 +06:00', hours: [8, 0, 0] },
  { plan: plain, clocks: '17:42 +05:29', hours: [11.75, 0, 0], isDoubtful: true },
  // A picker of the morning and the evening who had forgotten his first clock, and has his night at home as work.
  { clocks: '10:07 17:01 20:58 +05:52', hours: [15.75, 0, 0], status: 'Unplanned', isDoubtful: true },
]
const dates = days.map((_day, place) => addDays('2024-03-03', place))
const search = { dateFrom: dates[0]!, dateTo: dates.at(-1)! }

const dayToCome = '2050-03-07'
let team: Awaited<ReturnType<typeof addTeam>>
beforeAll(async () => {
  const hr = await real.test.signIn('hr')
  const put = async (path: string, record: Row) => expect((await hr.put(path, record)).status).toBe(200)
  team = await addTeam(hr, [{}])
  const [ws_employee] = team.ids
  for (const [ws_date, plan] of [
    ...dates.map((date, place) => [date, days[place]!.plan] as const),
    [dayToCome, office] as const,
  ])
    if (plan) await put('/api/WorkSchedule/', { ws_employee, ws_date, ws_day_type1: 93, ...plan })
  await put('/api/ApprovalBudget/', {
    budget_emp_no: ws_employee,
    budget_approval_no: 3,
    budget_number: 5,
    budget_start_date: '2024-01-01',
    budget_end_date: '2024-12-31',
  })
  const away = dates[days.findIndex(({ status }) => status === 'Emergency Leave')]!
  const leave = { aprdt_objective: 3, aprdt_start_date: away, aprdt_end_date: away, aprdt_description: 'Urgent' }
  await put('/api/ApprovalRequest/Approver/Create', {
    data: { ...leave, aprq_emp_request: ws_employee },
    weeks: [away, away],
  })
  const clocks = days.flatMap((day, place) =>
    day.clocks.split(' ').flatMap((time) => (time ? [instantOf(dates[place]!, time)] : [])),
  )
  // They arrive in no order, some of them together.
  const shuffled = clocks.toSorted((one, other) => (Date.parse(one) % 7919) - (Date.parse(other) % 7919))
  for (let sent = 0; sent < shuffled.length; sent += 9) await send('qelkeyin', ...shuffled.slice(sent, sent + 9))
})

const instantOf = (date: string, time: string) =>
  new Date(`${addDays(date, time.startsWith('+') ? 1 : 0)}T${time.replace('+', '')}+08:00`).toISOString()

async function send(type: string, ...instants: string[]) {
  const clocktimes = instants.map((datetime) => ({ data: { emp_code: `${team.code}-1`, datetime } }))
  const hr = await real.test.signIn('hr')
  expect((await hr.put('/api/TimeSheet/Create', { type, clocktimes })).status).toBe(200)
}

/** Carries out what is done later to each day. */
async function correct() {
  const hr = await real.test.signIn('hr')
  for (const [place, { steps = [] }] of days.entries())
    for (const [what, time] of steps.map((step) => step.split(' ') as [string, string])) {
      const date = dates[place]!
      const search = { employee: team.ids[0], dateFrom: date, dateTo: date }
      const { rows } = (await hr.post('/api/TimeAttendance/Get/TimeAttendanceAdjustment', search)).body.data
      const ts = { time_id: rows[0].time_id, [`time_check${what}`]: time === '-' ? null : `${time}:00` }
      if (what === 'clock' || what === 'missed')
        await send(what === 'clock' ? 'qelkeyin' : 'approval', instantOf(date, time))
      else expect((await hr.put('/api/TimeAttendance/Set/TimeAttendanceAdjustment', { ts, ws: null })).status).toBe(200)
    }
}
beforeEach(() => real.signIn('hr'))
afterEach(() => vi.unstubAllEnvs())

async function open(name: string, path: string, searches: object = {}): Promise<any> {
  const { value: Class } = (await findScreen(`${name}Ctrl`))!
  const screen = observeScreen<Screen>(new Class({ path, params: {}, keys: [] }))
  await screen.open()
  Object.assign((screen as any).searches ?? {}, searches)
  return screen
}
const report = (name: string, route: string, searches: object = {}) =>
  open(name, `/Reports/HumanResource/${route}`, { ...search, ...searches })

const clock = (hours: number) =>
  hours ? `${String(Math.floor(hours)).padStart(2, '0')}:${String((hours % 1) * 60).padStart(2, '0')}` : ''

describe.each([
  ['Asia/Kuala_Lumpur', 'as they were clocked'],
  ['America/New_York', 'as they were clocked'],
  ['Asia/Kuala_Lumpur', 'after corrections'],
])('the hours of days worked by hand, in %s, %s', (zone, when) => {
  const isCorrected = when === 'after corrections'
  beforeAll(() => (isCorrected ? correct() : undefined))
  beforeEach(() => void vi.stubEnv('TZ', zone))
  const hoursOf = ({ hours, corrected }: Day) => (isCorrected && corrected) || hours
  const signOf = (day: Day) => (hoursOf(day).some(Boolean) ? day.isDoubtful && 'Please check' : 'Time missing')
  /** What each day with clocks is to show. */
  const worked = days.flatMap((day, place) =>
    day.clocks ? [{ date: dates[place]!, hours: hoursOf(day), sign: signOf(day) }] : [],
  )

  it('stand on the card that corrects them', async () => {
    const hr = await real.test.signIn('hr')
    const found = await hr.post('/api/TimeAttendance/Get/TimeAttendanceAdjustment', {
      employee: team.ids[0],
      limit: 99,
    })
    const shown = []
    for (const row of found.body.data.rows.toReversed()) {
      root.viewParams = row
      const card = await open('TimeAttendanceAdjCardModal', '')
      const overtime = card.overtimeOf('').map(({ total }: any) => total)
      shown.push([row.ws_date, card.totalOf(''), overtime, card.totalOf('2')])
    }
    expect(shown).toEqual(
      worked.map(({ date, hours: [first, overtime, second] }) => [
        date,
        clock(first) || '00:00',
        overtime ? [clock(overtime)] : [],
        clock(second) || '00:00',
      ]),
    )
  })

  it('stand on the board', async () => {
    const board = await open('ApprovalTimeAttendance', '/HumanResource/Transaction/TimeAttendanceAdjustment')
    const cards = board.cards.filter(({ emp_code }: any) => emp_code === `${team.code}-1`)
    expect(
      cards.map((card: TimeCard) => [
        card.day,
        [card.hours.time_roundedtime, card.hours.time_ot_roundedtime, card.hours.time_roundedtime2].map(Number),
        [checkClocks(card)].some(({ doubtful, uncounted }) => doubtful.length + uncounted.length > 0),
      ]),
    ).toEqual(worked.map(({ date, hours, sign }) => [date, hours, sign === 'Please check']))
  })

  it('stand in every report, and in its spreadsheet', async () => {
    const ofTeam = { departmentId: [team.deptId] }
    const punctuality = await report('DailyPunctualityReport', 'DailyPunctualityChart', ofTeam)
    await punctuality.search()
    const lines = readLines(punctualityListing({ ...punctuality, groupBy: 'employee' })).slice(1)
    expect(lines.map((line) => [9, 10, 19].map((column) => line.split('|')[column]))).toEqual(
      days.map((day) => hoursOf(day).map(clock)),
    )
    // One touch between two shifts is neither early nor late.
    const through = lines.filter((_line, place) => /^06:00 \S+ 22:00$/.test(days[place]!.clocks))
    expect(through.map((line) => [8, 17].map((column) => line.split('|')[column]))).toEqual([
      ['', ''],
      ['', ''],
    ])
    expect(lines.map((line) => line.split('|')[2])).toEqual(days.map(({ status = 'Working' }) => status))

    const table = await report('WorkScheduleDailyPunctualityChart', 'DailyPunctualityChart', ofTeam)
    await table.getDailyPunctual()
    const rows = buildPunctualRows(table.timesheets).groupByEmp[0]!.timesheets
    expect(rows.map((row) => [row.regIoHrd ?? 0, row.otIoHrs ?? 0, row.douIoHrs ?? 0])).toEqual(
      days.flatMap((day) => (day.plan ? [hoursOf(day).map((one) => one * 60)] : [])),
    )

    const actual = await report('ActualAnalysisReport', 'ActualAnalysis', ofTeam)
    await actual.search()
    const sums = readLines(actualListing(actual.report)).flatMap((line) => line.split('|')[5] ?? [])
    expect(sums).toEqual(worked.map(({ hours }) => clock(hours.reduce((sum, one) => sum + one))))

    const overtime = await report('OTAnalysis', 'OTAnalysis', { departmentId: team.deptId })
    await overtime.getOTAnalysis()
    const linesBeneath = (opened: readonly number[]) =>
      readLines(overtimeTable(overtimeEntries(overtime.timesheets, 'All'), opened, () => undefined)).slice(1)
    const filed = linesBeneath(team.ids).map((line) => line.split('|'))
    expect(filed.map(([date, regular, extra]) => [date!.slice(0, 10), Number(regular), Number(extra)])).toEqual(
      worked.map(({ date, hours: [first, extra, second] }) => [date, first + second, extra]),
    )
    // Whoever pays by the sums reads on which days somebody forgot to clock, or may have been away.
    expect(linesBeneath([])).toEqual(
      worked.flatMap(({ date, hours: [first, extra, second], sign }) => {
        const sums = [first + second, extra, first + extra + second]
        return sign ? [[`${date} ${sign}`, ...sums.map((paid) => paid.toFixed(2))].join('|')] : []
      }),
    )
  })

  it('are awaited on a day to come, which is no absence', async () => {
    const period = { dateFrom: dayToCome, dateTo: dayToCome, departmentId: [team.deptId] }
    const punctuality = await report('DailyPunctualityReport', 'DailyPunctualityChart', period)
    await punctuality.search()
    const [, line] = readLines(punctualityListing({ ...punctuality, groupBy: 'employee' }))
    expect(line!.split('|').slice(2, 11)).toEqual(['', '09:00', '18:00', '', '', '', '', '', ''])
  })

  it('come from single clocks whose spreadsheet has the times of the screen', async () => {
    const clocks = await report('RawTimesheetReport', 'RawTimesheet', { empId: team.ids })
    await clocks.getRawTimesheet()
    const shown = readLines(clocks.emplist).slice(1)
    const exported = readLines(clocks.rawdata).map((line) => line.split('|').slice(3, 5))
    expect(exported.map(([, time]) => time)).toEqual(shown.map((line) => line.split('|')[1]))
    expect(exported.find(([, time]) => time!.endsWith(':11:00'))).toEqual(['04 Mar 2024', '09:11:00'])
  })
})
