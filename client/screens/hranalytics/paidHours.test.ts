import { afterEach, beforeAll, beforeEach, describe, expect, it, vi } from 'vitest'
import { addDays, todayIn } from '../../../common/rules/businessDays.ts'
import type { Row } from '../../core/resource.ts'
import { root } from '../../core/root.ts'
import { registerModules, findScreen } from '../../core/registry.ts'
import { observeScreen, type Screen } from '../../core/screen.ts'
import { addTeam } from '../../testing/planningFixtures.ts'
import { readLines } from '../../testing/reportFixtures.ts'
import { withRealService } from '../../testing/withRealService.ts'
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
const night = { ...span('ws_normal_*1', '22:00-06:00'), ...span('ws_rest_*', '02:00-02:30') }

/** Days of March 2024 from the 3rd, a Sunday, on: the plan, the clocks on the company's walls, and the hours paid. */
const days: [name: string, plan: Row, clocks: string, first: number, overtime: number, second: number][] = [
  ['day off, worked', { ws_day_type1: 254 }, '10:00 12:20', 2.25, 0, 0],
  ['late', office, '09:11 18:05', 8, 0, 0],
  ['early', office, '08:02 18:00', 9, 0, 0],
  ['night', night, '22:05 +05:30', 7, 0, 0],
  ['double shift', shops, '07:58 16:04 16:27 22:00', 8, 0, 5.5],
  ['overtime inside', office, '09:00 20:10', 8, 1.75, 0],
  ['overtime apart', office, '09:00 18:02 18:28 21:00', 8, 2.5, 0],
  ['handed over within a minute', shops, '08:00 16:10:05 16:10:25 22:00', 8.25, 0, 5.75],
  ['leave', office, '', 0, 0, 0],
  ['holiday, worked', { ws_day_type1: 98 }, '09:00 11:00', 2, 0, 0],
  ['absent', office, '', 0, 0, 0],
]
const dates = days.map((_day, place) => addDays('2024-03-03', place))
const search = { dateFrom: dates[0]!, dateTo: dates.at(-1)! }

let team: Awaited<ReturnType<typeof addTeam>>
beforeAll(async () => {
  const hr = await real.test.signIn('hr')
  const put = async (path: string, record: Row) => expect((await hr.put(path, record)).status).toBe(200)
  team = await addTeam(hr, [{}])
  const [ws_employee] = team.ids
  const tomorrow = addDays(todayIn('Asia/Kuala_Lumpur'), 1)
  for (const [ws_date, plan] of [
    ...dates.map((date, place) => [date, days[place]![1]] as const),
    [tomorrow, office] as const,
  ])
    await put('/api/WorkSchedule/', { ws_employee, ws_date, ws_day_type1: 93, ...plan })
  await put('/api/ApprovalBudget/', {
    budget_emp_no: ws_employee,
    budget_approval_no: 3,
    budget_number: 5,
    budget_start_date: '2024-01-01',
    budget_end_date: '2024-12-31',
  })
  const away = dates[days.findIndex(([name]) => name === 'leave')]!
  const leave = { aprdt_objective: 3, aprdt_start_date: away, aprdt_end_date: away, aprdt_description: 'Urgent' }
  await put('/api/ApprovalRequest/Approver/Create', {
    data: { ...leave, aprq_emp_request: ws_employee },
    weeks: [away, away],
  })
  const clocktimes = days.flatMap(([, , clocks], place) =>
    clocks.split(' ').flatMap((time) => {
      const day = addDays(dates[place]!, time.startsWith('+') ? 1 : 0)
      const datetime = time && new Date(`${day}T${time.replace('+', '')}+08:00`).toISOString()
      return datetime ? [{ data: { emp_code: `${team.code}-1`, datetime } }] : []
    }),
  )
  await put('/api/TimeSheet/Create', { type: 'qelkeyin', clocktimes })
})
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
/** What each day with clocks is to show. */
const worked = days.flatMap((day, place) => (day[2] ? [{ date: dates[place]!, hours: day.slice(3) as number[] }] : []))

describe.each(['Asia/Kuala_Lumpur', 'America/New_York'])('the hours of days worked by hand, in %s', (zone) => {
  beforeEach(() => void vi.stubEnv('TZ', zone))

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
        clock(first!),
        overtime ? [clock(overtime)] : [],
        clock(second!) || '00:00',
      ]),
    )
  })

  it('stand on the board', async () => {
    const board = await open('ApprovalTimeAttendance', '/HumanResource/Transaction/TimeAttendanceAdjustment')
    const cards = board.cards.filter(({ emp_code }: any) => emp_code === `${team.code}-1`)
    expect(
      cards.map(({ day, hours }: any) => [
        day,
        [hours.time_roundedtime, hours.time_ot_roundedtime, hours.time_roundedtime2].map(Number),
      ]),
    ).toEqual(worked.map(({ date, hours }) => [date, hours]))
  })

  it('stand in every report, and in its spreadsheet', async () => {
    const ofTeam = { departmentId: [team.deptId] }
    const punctuality = await report('DailyPunctualityReport', 'DailyPunctualityChart', ofTeam)
    punctuality.configDailyPunctualTable({ id: 'showDouble', value: false })
    await punctuality.search()
    const lines = readLines(punctualityListing({ ...punctuality, groupBy: 'employee' })).slice(1)
    expect(lines.map((line) => [9, 10, 19].map((column) => line.split('|')[column]))).toEqual(
      days.map(([, , , ...hours]) => hours.map(clock)),
    )
    expect(lines.map((line) => line.split('|')[2])).toEqual([
      'Day off',
      ...Array(7).fill('Working'),
      'Emergency Leave',
      'Holiday',
      'Absence',
    ])

    const table = await report('WorkScheduleDailyPunctualityChart', 'DailyPunctualityChart', ofTeam)
    await table.getDailyPunctual()
    const rows = buildPunctualRows(table.timesheets).groupByEmp[0]!.timesheets
    expect(rows.map((row) => [row.regIoHrd ?? 0, row.otIoHrs ?? 0, row.douIoHrs ?? 0])).toEqual(
      days.map(([, , , ...hours]) => hours.map((one) => one * 60)),
    )

    const actual = await report('ActualAnalysisReport', 'ActualAnalysis', ofTeam)
    await actual.search()
    const sums = readLines(actualListing(actual.report)).flatMap((line) => line.split('|')[5] ?? [])
    expect(sums).toEqual(worked.map(({ hours }) => clock(hours.reduce((sum, one) => sum + one))))

    const overtime = await report('OTAnalysis', 'OTAnalysis', { departmentId: team.deptId })
    await overtime.getOTAnalysis()
    const { lines: figures } = overtimeTable(overtimeEntries(overtime.timesheets, 'All'), team.ids, () => undefined)
    const filed = figures.slice(1).map((line) => line.cells().map(({ text }) => text))
    expect(filed.map(([date, regular, extra]) => [date, Number(regular), Number(extra)])).toEqual(
      worked.map(({ date, hours: [first, extra, second] }) => [date, first! + second!, extra]),
    )
  })

  it('are awaited on a day to come, which is no absence', async () => {
    const tomorrow = addDays(todayIn('Asia/Kuala_Lumpur'), 1)
    const period = { dateFrom: tomorrow, dateTo: tomorrow, departmentId: [team.deptId] }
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
    const isHome = zone === 'Asia/Kuala_Lumpur'
    expect(exported.find(([, time]) => time!.endsWith(':11:00'))).toEqual(
      isHome ? ['04 Mar 2024', '09:11:00'] : ['03 Mar 2024', '20:11:00'],
    )
  })
})
