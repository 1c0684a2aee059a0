/*
 * Checks the reports through the service's own routes: whom each login may see, which searches are
 * refused, and how hours, days and face warnings come out. One service and its demo data are
 * opened once for all the tests, and a team with worked days is added to them. Most tests go
 * through `ask`, which sends the same search to any report, or through `codesIn`, which reduces
 * the answer to employee codes. Data changed by one test stays changed for those after it, so
 * their order matters.
 */
import { afterAll, beforeAll, describe, expect, it } from 'vitest'
import { addDays, todayIn } from '../../../common/rules/businessDays.ts'
import type { Row } from '../../core/call.ts'
import { sql } from '../../database/sql.ts'
import { readAll } from '../../entities/readAll.ts'
import type { Team } from '../../testing/addTeam.ts'
import { addWorkedDays, workedDays } from '../../testing/addWorkedDays.ts'
import { type Approvals, type Login, openApprovals } from '../../testing/openApprovals.ts'
import { openTestService, type TestService } from '../../testing/openTestService.ts'
import { asService } from '../companies/equipCompany.ts'

let test: TestService
let demo: Approvals
let team: Team
beforeAll(async () => {
  test = await openTestService()
  demo = await openApprovals(test)
  team = await addWorkedDays(demo.as.hr)
})
afterAll(() => test.close())

const today = todayIn('Asia/Kuala_Lumpur')
/**
 * Fourteen days, with both ends counted.
 */
const lately = { dateFrom: addDays(today, -13), dateTo: today }
const paths = {
  punctuality: '/api/WorkSchedule/DailyPunctuality',
  ownPunctuality: '/api/WorkSchedule/DailyPunctuality/Ess',
  overtime: '/api/WorkSchedule/OTAnalysis',
  ownOvertime: '/api/WorkSchedule/OTAnalysis/Ess',
  planning: '/api/WorkSchedule/PlanningAnalysis',
  actual: '/api/TimeSheet/ActualAnalysis',
  clocks: '/api/TimeSheet/EmployeeWithTimeSheet',
  whereabouts: '/api/EmployeeWhereabouts',
}
type Report = keyof typeof paths

const ask = (login: Login, report: Report, fields: Row = {}) => {
  const search = { ...lately, ...fields }
  // The dates go out under both pairs of names, so one search suits every report, and a bad date
  // reaches each of them.
  const sent = { ...search, dateSearchFrom: search.dateFrom, dateSearchTo: search.dateTo }
  // The two punctuality paths and the whereabouts are asked by put, the others by post.
  return demo.as[login][/Punct|Where/.test(paths[report]) ? 'put' : 'post'](paths[report], sent)
}
/**
 * Gives each code once, in the order of the answer, or the bare status if the report is refused. A
 * test can so compare reach and refusal in one list.
 */
const codesIn = async (login: Login, report: Report, fields?: Row) => {
  const { status, body } = await ask(login, report, fields)
  // Some reports nest the employee in the row, others spread his columns over it.
  return status === 200 ? [...new Set(body.data.map((row: any) => (row.Employee ?? row).emp_code))] : status
}

it('names in the report by department who has hours but no department and branch, to whom they are open', async () => {
  const { body: nomad } = await demo.as.hr.put('/api/Employee', { emp_code: 'NOMAD', emp_firstname: 'Siti' })
  const datetime = (hour: string) => `${addDays(today, -2)}T${hour}:00:00+08:00`
  const clock = (hour: string) => ({ data: { emp_code: 'NOMAD', datetime: datetime(hour) } })
  // Two clocks, at 09:00 and 17:00 two days ago, give him a sheet with paid hours.
  await demo.as.hr.put('/api/TimeSheet/Create', { type: 'qelkeyin', clocktimes: ['09', '17'].map(clock) })
  // The search names the team's department, to which he does not belong. He must be named all the
  // same, because the handler leaves the department out when it looks for the unplaced.
  const find = async (login: Login, period?: Row) =>
    (await ask(login, 'overtime', { departmentId: team.deptId, ...period })).body.unplaced
  expect(await find('hr')).toEqual(['NOMAD : Siti'])
  // A period that ends three days ago lies before his only hours.
  expect(await find('hr', { dateTo: addDays(today, -3) })).toEqual([])
  // The sales login reaches people by branch, and he has none.
  expect(await find('sales')).toEqual([])
  const { body: shop } = await demo.as.hr.put('/api/Department', { dept_code: 'SHOP', dept_deptname: 'Shop' })
  // A department alone is enough to place him, though he still has no branch.
  await demo.as.hr.put(`/api/Employee/${nomad.emp_id}`, { emp_deptid: shop.dept_id })
  expect(await find('hr')).toEqual([])
})

describe('reach', () => {
  const hatYai = ['E010', 'E017', 'E029']

  it.each<Report>(['punctuality', 'overtime', 'actual', 'clocks'])(
    'of %s by branch is never widened',
    async (report) => {
      expect(await codesIn('sales', report)).toEqual(['E005', ...hatYai])
      // Asking for somebody outside the reach gives an empty answer, not a refusal. Both names are
      // sent because the raw clocks read `empId` and would overwrite `employee`.
      expect(await codesIn('sales', report, { employee: demo.id.hr, empId: demo.id.hr })).toEqual([])
      const [{ cb_no, dept_id }] = await demo.query(`select emp_branchid as cb_no, emp_deptid as dept_id
      from thp_employee where emp_code = 'E010'`)
      // Filters narrow the reach step by step: the branch drops E005, and the department then
      // leaves E010 alone.
      expect(await codesIn('sales', report, { branchId: cb_no })).toEqual(hatYai)
      expect(await codesIn('sales', report, { branchId: cb_no, departmentId: dept_id })).toEqual(['E010'])
      // He holds every route, and no branch is mapped to him.
      expect(await codesIn('reader', report, { byBranch: 1 })).toEqual(['E004'])
    },
  )

  it('ends at the own clocks for staff, and at the managed departments in self-service', async () => {
    const reports = Object.keys(paths) as Report[]
    const found = await Promise.all(reports.map((report) => codesIn('staff', report)))
    // The statuses follow the order of `paths`: staff get themselves in both self-service reports
    // and in the raw clocks, and 403 in the five others.
    expect(found).toEqual([403, ['E022'], 403, ['E022'], 403, 403, ['E022'], 403])
    expect(await codesIn('accounts', 'ownOvertime')).toEqual(['E013', 'E014', 'E015', 'E016', 'E017'])
  })

  // The list to choose from and the report must agree in order as well as in members, since arrays
  // are compared.
  it.each<Login>(['accounts', 'staff'])('lists for %s in self-service those whom its report shows', async (login) => {
    const [{ dept_id }] = (await demo.as[login].get('/api/Department/ByEmployee')).body.data
    const { subordinates } = (await demo.as[login].get(`/api/Employee/Employee/SelfService/${dept_id}`)).body
    expect(subordinates.map((row: Row) => row.emp_code)).toEqual(await codesIn(login, 'ownPunctuality'))
  })

  it('holds for stored sheets, clocks, their photos and the check lists too', async () => {
    const { sales } = demo.as
    const owners = async (entity: string, field: string) =>
      new Set((await sales.post(`/api/${entity}/`)).body.data.rows.map((row: Row) => row[field])).size
    // Four different owners each: E005 and the three of `hatYai`, the same people as in the
    // reports.
    expect([await owners('TimeSheet', 'time_empid'), await owners('RawTimeSheet', 'clock_empid')]).toEqual([4, 4])
    const file = (await demo.as.hr.upload('/api/FileUpload', { routePath: '/', file: dot })).body.filePath
    const statusWith = async (code: string) => {
      // The `case` has no `else`, so each call gives the photo to the clocks of one employee and
      // takes it from the others it touches. The second call thus moves it from E010 to E006.
      await demo.query(`update thp_rawtimesheet set clock_full_pict = case when clock_empid =
        (select emp_id from thp_employee where emp_code = '${code}') then '${file}' end where clock_pict is null`)
      return (await sales.put('/api/FileDownload', { path: file })).status
    }
    // The same file is found while it belongs to somebody within reach, and is answered with 404
    // once its owner is outside.
    expect([await statusWith('E010'), await statusWith('E006')]).toEqual([200, 404])
    // Five branches are asked for, yet the list holds only the people whom this login reaches.
    const listed = await sales.post('/api/Employee/EmployeeListByBranchIds/', { branchIds: '1,2,3,4,5' })
    expect(listed.body.subordinates.map((row: Row) => row.emp_code)).toEqual(['E005', ...hatYai])
    expect((await sales.get('/api/SelectOptions/Employee?attributes=emp_nicname')).status).toBe(200)
    expect((await sales.get(`/api/Employee/ManagerWithBranch/${demo.id.hr}`)).status).toBe(403)
  })

  it('opens no clock, position or photo to the reader of a report that shows none', async () => {
    const file = (await demo.as.hr.upload('/api/FileUpload', { routePath: '/', file: dot })).body.filePath
    await demo.query(`update thp_rawtimesheet set clock_full_pict = '${file}' where clock_empid = ${team.ids[0]}`)
    // Each call adds one more role to the cashier and takes none away, so the second call tests
    // the new route on top of the first three.
    const seenWith = async (...names: string[]) => {
      const granted = await demo.as.admin.put('/api/Role/', { role_name1: names.join().slice(0, 30) })
      await demo.query(`insert into roleroutemap (role_no, route_no, role_permission)
        select ${granted.body.role_no}, route_no, '1' from routemst
        where route_path in (${names.map((name) => `'/Reports/HumanResource/${name}'`).join()})`)
      await demo.query(`insert into roleusermap (role_no, user_no)
        select ${granted.body.role_no}, user_no from usermst where user_login = 'cashier'`)
      // A change of roles by the wire makes the service read the rights anew.
      await demo.as.admin.put(`/api/Role/${granted.body.role_no}`, { role_note: 'Reads' })
      // Signs in only after the role is in place, then asks in turn for sheets, clocks, the photo
      // and the planning report.
      const cashier = await test.signIn('cashier')
      const [ofSheets, ofClocks] = [{ time_empid: team.ids[0] }, { clock_empid: team.ids[0] }]
      return [
        (await cashier.post('/api/TimeSheet/', ofSheets)).body.data.count > 0,
        (await cashier.post('/api/RawTimeSheet/Export', ofClocks)).body.data.length > 0,
        (await cashier.put('/api/FileDownload', { path: file })).status === 200,
        (await cashier.post(paths.planning, { ...workedDays, deptId: team.deptId })).body.data.length > 0,
      ]
    }
    // The planning rows show that the role works, so the three refusals before them do not come
    // from a missing grant.
    expect(await seenWith('PlanningAnalysis', 'OTAnalysis', 'RawTimesheetByBranch')).toEqual([
      false,
      false,
      false,
      true,
    ])
    // One route that shows raw clocks opens the sheets, the clocks and the photo together.
    expect(await seenWith('RawTimesheet')).toEqual([true, true, true, true])
    // The photo is taken off again, as a later test expects a clock of this team to have its
    // picture 'missing'.
    await demo.query(`update thp_rawtimesheet set clock_full_pict = null where clock_full_pict = '${file}'`)
  })

  // The second case clears the date of leaving, so that the inactive flag alone has to do the
  // work. The team stays inactive for the tests that follow.
  it.each([
    ['resigned', "emp_dateresigned = '2024-01-01'"],
    ['was set inactive', 'emp_active = 0, emp_dateresigned = null'],
  ])('counts the days of somebody who %s, and nobody without any', async (_, left) => {
    await demo.query(`update thp_employee set ${left} where emp_id in (${team.ids.join()})`)
    // The whole team has left, but only its first member has days in the period, so he alone is
    // listed. The two self-service reports are left out.
    for (const report of Object.keys(paths).filter((name) => !name.startsWith('own')) as Report[])
      expect(await codesIn('hr', report, { ...workedDays, departmentId: team.deptId })).toEqual([`${team.code}-1`])
  })
})

const dot =
  'data:image/png;base64,iVBORw0KGgoAAAANSUhEUgAAAAEAAAABCAYAAAAfFcSJAAAADUlEQVR42mNk+M9QDwADhgGAWjR9awAAAABJRU5ErkJggg=='

// In turn: a day that does not exist, a list with something other than a number, a zone with text
// behind its offset, a period that ends before it starts, and one of 401 days with both ends
// counted.
it.each<Row>([
  { dateFrom: '2024-02-30' },
  { departmentId: '1,x' },
  { timeZone: "+08:00'; --" },
  { dateFrom: '2024-03-02', dateTo: '2024-03-01' },
  { dateFrom: '2023-01-01', dateTo: '2024-02-05' },
])('refuses %j', async (fields) => {
  // Every path has to refuse, the self-service ones included, and has to say why.
  for (const report of Object.keys(paths) as Report[])
    expect(await ask('hr', report, fields)).toMatchObject({
      status: 400,
      body: { error_description: expect.any(String) },
    })
})

it('plans a shift that was moved away from its rest without that rest', async () => {
  const day = { ws_employee: team.ids[1]!, ws_date: '2024-04-01' }
  const office = { ws_normal_start1: '09:00', ws_normal_end1: '18:00', ws_rest_start: '13:00', ws_rest_end: '14:00' }
  const search = { dateFrom: day.ws_date, dateTo: day.ws_date, deptId: team.deptId }
  const plannedHours = async () => {
    const [row] = (await ask('hr', 'planning', search)).body.data
    return [row.num_shift1_hours, row.num_rest_hours]
  }
  await demo.as.hr.put('/api/WorkSchedule/', { ...day, ws_day_type1: 93, ...office })
  // The nine hours from 09:00 to 18:00 still contain the rest, which is reported beside them and
  // not taken off.
  expect(await plannedHours()).toEqual([9, 1])
  // Both shifts last eight hours. The first misses the rest from 13:00 to 14:00 altogether, the
  // second ends in the middle of it and keeps 13:00 to 13:30.
  for (const [ws_normal_start1, ws_normal_end1, rest] of [
    ['22:00', '06:00', 0],
    ['05:30', '13:30', 0.5],
  ] as const) {
    // Only the times of the shift are sent, so the stored rest stays where it was.
    await demo.as.hr.put(`/api/WorkSchedule/${day.ws_employee}/${day.ws_date}`, { ws_normal_start1, ws_normal_end1 })
    expect(await plannedHours()).toEqual([8, rest])
  }
})

it('plans half of both shifts for who takes half of a double day off', async () => {
  const [ws_employee, ws_date] = [team.ids[1]!, '2024-04-02']
  const shifts = {
    ws_normal_start1: '06:00',
    ws_normal_end1: '10:00',
    ws_normal_start2: '14:00',
    ws_normal_end2: '18:00',
  }
  await demo.as.hr.put('/api/WorkSchedule/', { ws_employee, ws_date, ws_day_type1: 93, ...shifts })
  // The budget is added before the leave is requested for him.
  await demo.addBudget(1, { budget_emp_no: ws_employee })
  // A single request with a time option is what the leave query counts as half a day.
  const [leave] = demo.leave(0, ws_date, ws_date, { aprdt_time_options: 1 }).appRqDetail
  const data = { ...leave, aprq_emp_request: ws_employee }
  await demo.as.hr.put('/api/ApprovalRequest/Approver/Create', { data, weeks: [ws_date, ws_date] })
  const { body } = await ask('hr', 'planning', { dateFrom: ws_date, dateTo: ws_date, deptId: team.deptId })
  // Two shifts of four hours make eight, and half of that is 4. It is all put on the first shift,
  // which leaves 0 for the second. The leave has also changed the day's type from 93 to 258.
  expect(body.data).toMatchObject([{ ws_day_type1: 258, num_shift1_hours: 4, num_shift2_hours: 0 }])
})

it('refuses an answer of more than 200,000 rows', async () => {
  const [company] = test.service.companies.list('DEMO')
  // The select list is empty on purpose: rows without columns count towards the limit but carry no
  // data.
  const read = (count: number) =>
    asService(test.service, company!, (call) =>
      readAll(
        call.db,
        sql`select
      from generate_series(1, ${count}::integer)`,
      ),
    )
  // The limit itself is still allowed, and one row more is an error, not a shortened answer.
  expect((await read(200_000)).length).toBe(200_000)
  await expect(read(200_001)).rejects.toThrow('Too many records')
})

it('cuts clocks and check-ins into the days of the zone that is sent', async () => {
  const of = async (report: Report, timeZone: string) =>
    (await ask('hr', report, { dateFrom: '2024-03-04', dateTo: '2024-03-04', deptId: team.deptId, timeZone })).body
  const times = async (zone: string) => (await of('clocks', zone)).data.map((row: Row) => row.clock_time)
  // Clock times are given in UTC, and the zone only decides which belong to the day. At +08:00 the
  // day runs from 16:00 UTC of 3 March to 16:00 UTC of 4 March, which leaves out 23:55.
  expect(await times('+08:00')).toEqual(['00:10:00', '04:05:00', '04:55:00', '09:00:00'])
  // At -05:00 the day begins at 05:00 UTC, so the three clocks before that fall on 3 March and
  // 23:55 comes in.
  expect(await times('-05:00')).toEqual(['09:00:00', '23:55:00'])
  expect((await of('clocks', '+08:00')).data[0]).toMatchObject({
    clock_type: 'Key-in at Station',
    clock_pict: 'missing',
  })
  // Both check-ins were made at the same place, so they share one group.
  const place = { time_checkin_lat: 5.41413, time_checkin_lon: 100.32875 }
  expect(await of('whereabouts', '-05:00')).toMatchObject({
    groupLocations: [place],
    data: ['09:00', '23:55'].map((time) => ({ ...place, time_checkin: `2024-03-04T${time}:00.000Z` })),
  })
})

describe('face warnings', () => {
  // These routes take the search as JSON within the path, so it has to be encoded.
  const search = (fields: Row) => encodeURIComponent(JSON.stringify(fields))
  const list = async (fields: Row = {}) => (await demo.as.hr.post('/api/FaceWarning/', fields)).body.data

  it('are stepped through newest first, also from one just dismissed, and can stand again', async () => {
    const { hr, reader } = demo.as
    const { rows, count } = await list()
    const ids: number[] = rows.map((row: Row) => row.face_warning_id)
    const times = rows.map((row: Row) => row.raw_datetime)
    // Nine warnings stand and three are dismissed. Comparing the times with their own sorted and
    // reversed copy proves the order, newest first.
    expect([count, (await list({ delete_flag: 1 })).count, times]).toEqual([9, 3, times.toSorted().toReversed()])
    const step = (way: string, id?: number) => hr.get(`/api/FaceWarning/${way}/${id}/${search({})}`)

    expect((await reader.delete(`/api/FaceWarning/${ids[1]}`)).status).toBe(403)
    // The ids were read before this, so `ids[1]` still marks the place of the dismissed warning in
    // the steps below.
    await hr.delete(`/api/FaceWarning/${ids[1]}`)
    // Stepping on from the dismissed one works, while stepping past it in either direction skips
    // it.
    for (const [way, from, to] of [
      ['Next', 1, 2],
      ['Next', 0, 2],
      ['Prev', 2, 0],
    ] as const)
      expect((await step(way, ids[from])).body.face_warning_id).toBe(ids[to])
    for (const end of [await step('Prev', ids[0]), await step('Next', ids.at(-1))])
      expect(end).toMatchObject({ status: 404, body: { statusText: 'End of list' } })

    // Setting the flag back to 0 restores the warning to its old place, and the count is again
    // that of the whole list, not of the page of one.
    await hr.put(`/api/FaceWarning/${ids[1]}`, { face_warning_sys_delete_flag: 0 })
    expect(await list({ limit: 1, offset: 1 })).toMatchObject({ count, rows: [{ face_warning_id: ids[1] }] })
  })

  it('are exported as they are listed, and to their reviewers only', async () => {
    const exportAs = (login: Login, attributes: string) =>
      demo.as[login].post('/api/FaceWarning/Export', { delete_flag: 1, attributes })
    const { rows } = await list({ delete_flag: 1 })
    // The columns keep the names that were asked for but hold what a reader sees: the employee's
    // title and the time of the clock in place of their ids.
    expect((await exportAs('hr', 'emp_id,raw_time_id')).body.data).toEqual(
      rows.map((row: Row) => ({ emp_id: row.emp_title, raw_time_id: row.raw_datetime })),
    )
    // A login without the right gets 403, and a column that may not be exported gets 400.
    expect([(await exportAs('sales', 'emp_id')).status, (await exportAs('hr', 'clock_pict')).status]).toEqual([
      403, 400,
    ])
  })

  it('give the pictures of their own clock only, and only for a search that can be read', async () => {
    const [{ face_warning_id, raw_time_id, emp_id }] = (await list()).rows
    const picture = (login: Login, clock: number, params: string) =>
      demo.as[login].get(`/api/RawTimeSheet/GET/Picture/${face_warning_id}/${clock}/${params}`)
    // The picture comes with the number of warnings that the same search finds, whether the
    // employee is sent in a list or alone.
    expect((await picture('hr', raw_time_id, search({ emp_id: [emp_id] }))).body.rows).toBe(
      (await list({ emp_id })).count,
    )
    // In turn: a clock that is not the warning's own, a login without the right, a search that is
    // not JSON, and a date that cannot be read.
    const refused = [
      await picture('hr', raw_time_id + 1, search({})),
      await picture('sales', raw_time_id, search({})),
      await picture('hr', raw_time_id, '%7Bbroken'),
      await picture('hr', raw_time_id, search({ dateFrom: 'soon' })),
    ]
    expect(refused.map(({ status }) => status)).toEqual([404, 403, 400, 400])
  })
})
