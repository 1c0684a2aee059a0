/*
 * Runs the report screens against the service that withRealService provides and checks the tables
 * built from the answers. One team with worked days is created before the tests, and each test
 * starts signed in as hr unless it signs in as someone else. The open helper finds a screen by
 * name, opens it and fills in its search; the test then calls the screen's own search method and
 * reads its rows, or turns them into text lines with cells parted by bars. The same worked days
 * pass through several reports, so their figures can be compared with each other.
 */
import { afterEach, beforeAll, beforeEach, describe, expect, it, vi } from 'vitest'
import { addDays, todayIn } from '../../../common/rules/businessDays.ts'
import { notices } from '../../core/notices.ts'
import { findScreen, registerModules } from '../../core/registry.ts'
import { root } from '../../core/root.ts'
import { observeScreen, type Screen } from '../../core/screen.ts'
import { localDBService } from '../../core/localDBService.ts'
import { addWorkedDays, readLines, workedDays } from '../../testing/reportFixtures.ts'
import { withRealService } from '../../testing/withRealService.ts'
import { actualListing } from './actualListing.ts'
import { overtimeEntries, overtimeTable } from './overtimeFigures.ts'
import { planningTable } from './planningTable.ts'
import { punctualityListing } from './punctualityListing.ts'
import { buildPunctualRows } from './punctualRows.ts'

// Vitest lifts this call above the imports, so the screens get the store in memory from the start.
vi.mock('idb-keyval', () => import('../../testing/memoryKeyval.ts'))
const real = withRealService()
// Registers every Ctrl module of the folder, which is what lets open find a screen by its name
// alone.
registerModules(import.meta.glob('../../screens/hranalytics/*Ctrl.ts'))

/**
 * Assigned in beforeAll, so it is still undefined while the describe bodies run; read it inside a
 * test or a function.
 */
let team: Awaited<ReturnType<typeof addWorkedDays>>
beforeAll(async () => {
  team = await addWorkedDays(await real.test.signIn('hr'))
})
// Signing in before each test also undoes the sign-in of a test that switched to another user.
beforeEach(() => real.signIn('hr'))
afterEach(() => vi.unstubAllEnvs())

/** Opens a screen by its name, under the right of a report, and fills in its search. */
async function open(name: string, report: string, searches: object = {}): Promise<any> {
  const { value: Class } = (await findScreen(`${name}Ctrl`))!
  const screen = observeScreen<Screen>(new Class({ path: `/Reports/HumanResource/${report}`, params: {}, keys: [] }))
  await screen.open()
  // The search is filled in after opening, so it replaces the defaults of the screen. A screen
  // without searches gets the values on a throwaway object.
  Object.assign((screen as any).searches ?? {}, searches)
  return screen
}

// The expected figures are the same in all three zones, as the zone of the device must not shift a
// day or a time in a report.
describe.each(['Asia/Kuala_Lumpur', 'America/New_York', 'Asia/Kolkata'])('days worked by hand, in %s', (zone) => {
  beforeEach(() => void vi.stubEnv('TZ', zone))
  // A function, because the department is not known until the team has been created.
  const ofTeam = () => ({ ...workedDays, departmentId: [team.deptId] })

  it('in the punctuality report', async () => {
    const screen = await open('DailyPunctualityReport', 'DailyPunctualityChart', ofTeam())
    await screen.search()
    const [title, ...lines] = readLines(punctualityListing({ ...screen, groupBy: 'employee' }))
    expect(title).toBe(`${team.code}-1 : Noor <b>Aziz (Nu)`)
    // Day and status; planned, in and out; late, early out, worked and overtime.
    expect(lines.map((line) => line.split('|').slice(1, 11).join('|'))).toEqual([
      'Mon 04/03/2024|Working|08:00|17:00|08:10|17:00|00:10||07:45|',
      'Tue 05/03/2024|Working|08:00|17:00|07:55|16:45||00:15|07:45|',
      'Wed 06/03/2024|Working|08:00|17:00|08:00|19:30|||08:00|01:45',
      'Thu 07/03/2024|Working|08:00|17:00|08:00|||||',
      'Fri 08/03/2024|Absence|08:00|17:00||||||',
      'Sat 09/03/2024|Working|22:00|06:00|22:05|05:30|00:05|00:30|07:00|',
      'Mon 11/03/2024|Working|06:00|10:00|06:00|10:00|||04:00|',
      'Tue 12/03/2024|Emergency Leave||||||||',
      'Wed 13/03/2024|Emergency Leave|||13:00|17:00|||04:00|',
      'Thu 14/03/2024|Holiday||||||||',
    ])
    // The second shift of 11 March: arriving 14:20 for 14:00 is 20 minutes late, and leaving 17:30
    // before 18:00 is 30 minutes early.
    expect(lines[6]).toContain('|14:00|18:00|14:20|17:30|00:20|00:30|03:15||2.18959, 102.25009|')
  })

  it('in the punctuality table', async () => {
    const screen = await open('WorkScheduleDailyPunctualityChart', 'DailyPunctualityChart', ofTeam())
    await screen.getDailyPunctual()
    const rows = buildPunctualRows(screen.timesheets).groupByEmp[0]!.timesheets
    const figures = (late?: number, left?: number, worked?: number | string) =>
      late === undefined ? undefined : [late, left, worked || 0].join()
    // Late, early and worked minutes of the regular shift: 465 is the 07:45 of the report above.
    // The day with a check-in alone gives 0,0,0, whereas absence, leave and holiday have no
    // regular figures and give undefined.
    expect(rows.map((row) => figures(row.regMins, row.regLbp, row.regHours && row.regIoHrd))).toEqual([
      '10,0,465',
      '0,15,465',
      '0,0,480',
      '0,0,0',
      undefined,
      '5,30,420',
      '0,0,240',
      undefined,
      '0,0,240',
      undefined,
    ])
    // Rows 2, 6 and 7 are 6, 11 and 12 March. 105 minutes read as 1h 45m, and 195 as 3h 15m.
    expect([rows[2], rows[6], rows[7]]).toMatchObject([
      { otMins: 0, otLbp: 30, otIoHrs: 105, otHours: '1h 45m' },
      { douMins: 20, douLbp: 30, douIoHrs: 195, douHours: '3h 15m' },
      { wsLeave: 'Emergency Leave' },
    ])
  })

  it('in the actual analysis', async () => {
    const screen = await open('ActualAnalysisReport', 'ActualAnalysis', ofTeam())
    await screen.search()
    // Cells 3 to 5 are in, out and working. A day's band has no such cells, so the slice is empty
    // and the whole line is kept. The working time joins all shifts: 480 and 105 minutes on 6
    // March make 09:45.
    const lines = readLines(actualListing(screen.report)).map((line) => line.split('|').slice(3, 6).join('|') || line)
    expect(lines.join(' ')).toBe(
      '04/03/2024 08:10|17:00|07:45 05/03/2024 07:55|16:45|07:45 06/03/2024 08:00|19:30|09:45 07/03/2024 08:00|| ' +
        '09/03/2024 22:05|05:30|07:00 11/03/2024 06:00|17:30|07:15 13/03/2024 Emergency Leave 13:00|17:00|04:00',
    )
  })

  it('in the planning analysis', async () => {
    const screen = await open('PlanningAnalysis', 'PlanningAnalysis', { ...workedDays, deptId: team.deptId })
    await screen.getPlanningAnalysis()
    // Cuts everything up to the day of the month, so a line starts with 06 for 6 March. There 9
    // less 1.33 plus 2.5 gives 10.17.
    const lines = readLines(planningTable(screen.workschedules, false)).map((line) => line.replace(/^.*2024-03-/, ''))
    expect(lines.slice(2)).toEqual([
      '06|9|0|1.33|2.5|0.33|10.17',
      '07|9|0|1|0|0|8',
      '08|9|0|1|0|0|8',
      '09|8|0|0.5|0|0|7.5',
      '11|4|4|0|0|0|8',
      '12|Emergency Leave',
      '13|4|Emergency Leave|4',
      '14|Holiday',
      'EmpWorkingHours|61.67',
      'TotalWorkingHours|61.67',
    ])
    // Unticking the first employee takes the hours out of the total without a new search.
    screen.clickEmployeeItem(screen.employees[0])
    expect(readLines(planningTable(screen.workschedules, true))).toEqual(['TotalWorkingHours|0'])
  })

  it('in the overtime analysis, as they are filed', async () => {
    const screen = await open('OTAnalysis', 'OTAnalysis', { ...workedDays, departmentId: team.deptId })
    await screen.getOTAnalysis()
    const hr = await real.test.signIn('hr')
    // The expected hours are read from the sheets themselves, sorted by date so that they line up
    // with the days of the entry.
    const { rows } = (await hr.post('/api/TimeSheet/', { time_empid: team.ids[0], orderColumn: 'time_checkdate' })).body
      .data
    const [entry, idle] = overtimeEntries(screen.timesheets, 'All')
    expect(entry!.timesheets).toMatchObject(
      rows.map((row: any) => ({
        date: row.time_checkdate.slice(0, 10),
        roundedTime: row.time_roundedtime ?? 0,
        roundedTime2: row.time_roundedtime2 ?? 0,
        otRoundedTime: row.time_ot_roundedtime ?? 0,
      })),
    )
    // Fields that are null count as 0 in the addition, so days without a second shift or overtime
    // do no harm to the sum.
    const sumOf = (...fields: string[]) =>
      rows.flatMap((row: any) => fields.map((field) => row[field])).reduce((sum: number, hours: number) => sum + hours)
    expect(entry!.totalRoundedRegularHrs).toBeCloseTo(sumOf('time_roundedtime', 'time_roundedtime2'))
    expect(entry!.totalRoundedOTHrs).toBeCloseTo(sumOf('time_ot_roundedtime'))
    expect([rows.length, entry!.totalRoundedOTHrs > 1, entry!.show, idle!.show]).toEqual([7, true, true, false])
    // None of the seven days has status 1, and the pending list below holds all seven.
    expect(overtimeEntries(screen.timesheets, 1)[0]!.timesheets).toEqual([])
    // A schedule that lacks its normal start must not make its sheet drop out of the list.
    screen.timesheets[0].WorkSchedules[0].ws_normal_start1 = null
    expect(overtimeEntries(screen.timesheets, 'Pending')[0]!.timesheets).toHaveLength(7)
  })
})

it('keeps the chosen columns, refuses a long period, and keeps its rows when a search fails', async () => {
  const first = await open('DailyPunctualityReport', 'DailyPunctualityChart')
  first.configDailyPunctualTable({ id: 'showRegRest', value: false })
  // The call above is not awaited, so the test waits until the columns are stored before it opens
  // a second screen that should find them.
  await expect.poll(() => localDBService.getDailyPunctualColumns()).toBeTruthy()
  const screen = await open('DailyPunctualityReport', 'DailyPunctualityChart', { ...workedDays, employee: team.ids })
  await screen.search()
  const rests = punctualityListing({ ...screen, groupBy: 'employee' })
    .lines[1]!.cells()
    .slice(13, 15)
  expect(rests).toMatchObject([
    { text: '12:05', tone: 'error' },
    { text: '12:55', tone: 'error' },
  ])

  screen.searches.dateTo = '2025-04-04'
  await screen.search()
  expect(notices.current?.text).toBe('Date ranges do not over 12 months.')
  screen.searches.dateTo = '2024-03-01'
  await screen.search()
  // The ten rows are those of the first search: neither refused period has emptied the table.
  expect([notices.current?.text, screen.timesheets.length]).toEqual(['The end can not lie before the start.', 10])
})

it.each([
  ['sales', ['E010', 'E017', 'E029']],
  ['reader', ['E004']],
])('shows %s by branch only %j', async (login, codes) => {
  await real.signIn(login)
  // Twelve days back in milliseconds, cut to the date in UTC.
  const dateFrom = new Date(Date.now() - 12 * 86_400_000).toISOString().slice(0, 10)
  const report = await open('DailyPunctualityReportByBranch', 'DailyPunctualityChartByBranch', { dateFrom })
  const actual = await open('ActualAnalysisReportByBranch', 'ActualAnalysisByBranch', { dateFrom })
  const table = await open('WorkScheduleDailyPunctualityChartByBranch', 'DailyPunctualityChartByBranch', { dateFrom })
  await Promise.all([report.search(), actual.search(), table.getDailyPunctual()])
  // A set keeps the order of first appearance, so this checks the order of the employees as well
  // as who is shown.
  for (const rows of [report.timesheets, actual.report.data, table.timesheets])
    expect([...new Set(rows.map((row: any) => row.emp_code))]).toEqual(codes)
})

it('lists employees with their status, and keeps an unticked one out of the next search', async () => {
  const search = { ...workedDays, departmentId: [team.deptId] }
  const screen = await open('WorkScheduleDailyPunctualityChart', 'DailyPunctualityChart', search)
  await screen.loadEmployees()
  screen.clickEmployeeItem(screen.employees[0])
  await screen.getDailyPunctual()
  // Both employees have a status although the first was unticked before the search.
  expect([...screen.statuses.values()]).toEqual(['clocked', 'noPattern'])
  expect(screen.timesheets.map((row: any) => row.emp_id)).toEqual([team.ids[1]])
  // Ticking the employee again brings the rows back at once, with no further search.
  screen.clickEmployeeItem(screen.employees[0])
  expect(screen.timesheets.map((row: any) => row.emp_id)).toEqual(team.ids)
})

it.each([
  ['PunctualityChartEss', 'getDailyPunctual'],
  ['OTAnalysisEss', 'getOTAnalysis'],
])('%s asks for a department, and shows a member only himself', async (name, search) => {
  await real.signIn('staff')
  const dateFrom = new Date(Date.now() - 12 * 86_400_000).toISOString().slice(0, 10)
  const screen = await open(name, 'MyTimeClockHistory', { dateFrom })
  await screen[search]()
  // With no department the screen shows an error and sends nothing to the service's Ess path.
  expect([notices.current?.type, real.asked.some(({ path }) => path.endsWith('/Ess'))]).toEqual(['error', false])
  const [{ dept_id }] = (await (await real.test.signIn('staff')).get('/api/Department/ByEmployee')).body.data
  screen.searches.departmentId = dept_id
  await screen[search]()
  // The department may have more members, but the answer holds the signed-in employee alone.
  expect(screen.timesheets.map((row: any) => row.emp_code)).toEqual(['E022'])
})

it('puts a marker on each place of the ticked employees, and never moves the map for a tick', async () => {
  const screen = await open('EmployeeWhereabouts', 'Whereabouts', { ...workedDays, departmentId: team.deptId })
  await screen.getEmployeeWhereabouts()
  // Two places give two markers, whose labels have 6 and 11 lines.
  expect(screen.map.getMarkers().map(({ label }: any) => label.message.split('\n').length)).toEqual([6, 11])
  screen.clickEmployeeItem(screen.employees[0])
  // With the employee unticked the markers go, while centre and zoom stay as they were.
  expect([screen.map.getMarkers(), screen.center]).toEqual([[], { lat: 3.80186, lon: 101.28942, zoom: 5 }])
  Object.assign(screen.searches, { dateFrom: '2020-01-01', dateTo: '2020-01-01' })
  // A search that finds nothing also leaves the map where it is.
  await screen.getEmployeeWhereabouts()
  expect([screen.whereabouts, screen.center.lat]).toEqual([[], 3.80186])
  // Nine steps are more than the zoom of 5 allows, so this checks that zooming out stops at 1.
  for (let times = 0; times < 9; times++) screen.mapZoomOut()
  expect(screen.center.zoom).toBe(1)
})

it('decides on the last warning, and then tells of the end of the list', async () => {
  const hr = await real.test.signIn('hr')
  const last = (await hr.post('/api/FaceWarning/')).body.data.rows.at(-1)
  // Set before opening, since the modal takes its warning and the search around it from here.
  root.viewParams = { ...last, searches: { emp_id: [last.emp_id], delete_flag: 0 } }
  const screen = await open('FaceWarningReportModal', 'FaceWarning')
  await screen.adjustFace(1)
  // The decision is stored on the warning, and as it was the last of the list there is no next one
  // to move to.
  expect([screen.warning.face_warning_sys_delete_flag, notices.current?.text]).toEqual([1, 'End of list'])
})

it('finds the clocks that wait on the device, also without the service', async () => {
  const queued = (emp_code: string, datetime: string) => ({ data: { emp_code, datetime } })
  await localDBService.saveClockTime([
    queued('E1', '2024-03-04 23:30:00'),
    queued('XE1', '2024-03-04 01:00:00'),
    queued('E2', '2024-03-05 01:00:00'),
  ])
  // The stored list knows E1 alone, so the other two codes have no name to find.
  await localDBService.saveEmployeeList({ employees: [{ emp_code: 'E1', emp_firstname: 'Noor' }] })
  // Every request now fails the way fetch does without a network, so whatever the screen shows
  // comes from the device.
  real.intercept = () => Promise.reject(new TypeError('Failed to fetch'))
  const screen = await open('TimeClockHistoryAtStation', 'TimeClockHistoryAtStation')
  // XE1 contains E1 and is therefore found too, but it has no name.
  expect(screen.search({ emp_code: 'E1' }).map((row: any) => row.emp_name)).toEqual(['Noor', 'Undefined name'])
  // Queued as 23:30 on 4 March and shown eight hours later, at 07:30 on the 5th: the date search
  // goes by the day shown, not the day stored.
  expect(screen.search({ emp_code: 'E1', datetime: '2024-03-05' })).toMatchObject([
    { datetime_view: '07:30, Tue, 5 Mar 2024' },
  ])
})

it('names hours that their approver has denied, which nobody is to pay', async () => {
  const hr = await real.test.signIn('hr')
  const [employee] = team.ids
  // Makes hr the employee's superior before hr denies the sheet.
  await hr.put(`/api/Employee/${employee}`, { emp_parentid: (await hr.get('/api/User/Info')).body.user_emp_id })
  // The day with both regular hours and overtime, so the denial has two figures to replace.
  const day = '2024-03-06'
  const [sheet] = (await hr.post('/api/TimeSheet/', { time_empid: employee, time_checkdate: day })).body.data.rows
  const denial = { type: 'deny', data: { time_id: sheet.time_id } }
  expect((await hr.put('/api/TimeAttendance/ApprovalTimeAttendance', denial)).status).toBe(200)
  const ofDay = { dateFrom: day, dateTo: day, employee: [employee] }
  const punctuality = await open('DailyPunctualityReport', 'DailyPunctualityChart', ofDay)
  const actual = await open('ActualAnalysisReport', 'ActualAnalysis', ofDay)
  await Promise.all([punctuality.search(), actual.search()])
  // The punctuality report names the denial twice, for worked hours and for overtime; the actual
  // analysis has one working column and names it once.
  expect(readLines(punctualityListing(punctuality))[1]).toContain('|08:00|19:30|||Denied|Denied|')
  expect(readLines(actualListing(actual.report))[1]).toContain('|08:00|19:30|Denied|')
})

it('the overtime analysis names whoever has come and not left, or whose day still waits for approval', async () => {
  const hr = await real.test.signIn('hr')
  // A single clock taken now gives the second employee a check-in without a check-out.
  const data = { emp_code: `${team.code}-2`, datetime: new Date().toISOString() }
  await hr.put('/api/TimeSheet/Create', { type: 'qelkeyin', clocktimes: [{ data }] })
  // Today is taken in the company's zone, and the period starts a day earlier.
  const dateTo = todayIn('Asia/Kuala_Lumpur')
  const screen = await open('OTAnalysis', 'OTAnalysis', {
    dateFrom: addDays(dateTo, -1),
    dateTo,
    departmentId: team.deptId,
  })
  await screen.getOTAnalysis()
  const headingOf = (status: 'All' | 'Pending' | 1) =>
    overtimeTable(overtimeEntries(screen.timesheets, status), [], () => undefined).headings[0]!.text
  // The pattern allows no comma after the code, so it fails if anyone else is named behind this
  // employee.
  const unfinished = new RegExp(`\\nLast day not counted in full yet: ${team.code}-2[^,]*$`)
  expect(headingOf('All')).toMatch(unfinished)
  expect(headingOf('Pending')).toMatch(unfinished)
  // With status 1 the heading starts with the days that wait for approval, and the note on the
  // unfinished day gives way to it.
  expect(headingOf(1)).toMatch(new RegExp(`^Days not counted, as they wait for approval: ${team.code}-2[^,]*$`))
})
