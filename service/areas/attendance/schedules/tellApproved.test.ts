/*
 * Checks over the service's own routes what happens to an approved time sheet when the plan of its
 * day changes afterwards: the sheet keeps its approval, and the answer carries a notice with the
 * number of such days. `hire` prepares an employee with clock times, `approve` sets the status
 * straight in the database, one of the routes then changes the plan, and `countOf` reads the
 * notice. The service and its `hr` caller are opened once and shared, so each test hires its own
 * people to keep its counts apart. The last two tests go on to submit the day again and look at
 * the hours that come of it.
 */
import { utils, write } from '@e965/xlsx'
import { afterAll, beforeAll, expect, it } from 'vitest'
import type { Row } from '../../../core/call.ts'
import { type Sql, sql } from '../../../database/sql.ts'
import { addTeam } from '../../../testing/addTeam.ts'
import { type Caller, openTestService, type TestService } from '../../../testing/openTestService.ts'
import { asService } from '../../companies/equipCompany.ts'

let test: TestService
let hr: Caller
beforeAll(async () => {
  test = await openTestService()
  hr = await test.signIn('hr')
})
afterAll(() => test.close())

/**
 * A function, since `test` is only set in `beforeAll`, after this line has run.
 */
const trading = () => test.service.companies.list('DEMO').find(({ name }) => name === 'Kestrova Trading')!
const office = { ws_day_type1: 93, ws_normal_start1: '09:00', ws_normal_end1: '18:00' }
const rest = { ws_rest_start: '13:00', ws_rest_end: '14:00' }
/**
 * The nulls are sent on purpose: in the copied week they are spread over `rest` and so replace its
 * times, where left-out fields would keep them.
 */
const noRest = { ws_rest_start: null, ws_rest_end: null }
/**
 * Splits the same nine hours at 16:00, into seven regular ones and two of overtime.
 */
const overtime = { ws_normal_end1: '16:00', ws_ot_start1: '16:00', ws_ot_end1: '18:00' }

type Way = (day: { ws_employee: number; ws_date: string }, change: Row) => Promise<{ status: number; body: any }>
const editor = '/api/WorkSchedule/Flexible'
const enter: Way = ({ ws_employee, ws_date }, change) => hr.put(`/api/WorkSchedule/${ws_employee}/${ws_date}`, change)
/**
 * The keys serve as test titles and also tell the test, by `name in ways`, that the route can
 * carry a change of times.
 */
const ways: Record<string, Way> = {
  'entry form': enter,
  'month calendar': ({ ws_employee, ws_date }, data) =>
    hr.put(`/api/WorkScheduleUpdate/${ws_employee}/${ws_date}`, { data }),
  editor: (day, change) =>
    hr.put(`${editor}/Create`, { creates: [], updates: [{ ...day, ...change }], sendMail: false, searches: {} }),
  'week calendar': (day, change) =>
    hr.put(`${editor}/Calendar/Save`, { data: { ...day, ...change }, weeks: [day.ws_date, day.ws_date] }),
  'copied week': (day, change) =>
    hr.put(`${editor}/Calendar/Copy`, { data: [{ ...day, ...office, ...rest, ...change }] }),
}
/**
 * These ignore the change they are given, as the day loses its shift whatever is passed.
 */
const takingAway: Record<string, Way> = {
  'day off': (day) => hr.put(`${editor}/SwitchWorkDay`, { ...day, ws_day_type1: 254 }),
  'deleted in the editor': ({ ws_employee, ws_date }) => hr.delete(`${editor}/Delete/${ws_employee}/${ws_date}`),
  'deleted in the entry form': ({ ws_employee, ws_date }) => hr.delete(`/api/WorkSchedule/${ws_employee}/${ws_date}`),
}

/** A new employee who worked from nine to six on some days of March 2025. */
async function hire(days: number, plan?: Row) {
  const { ids, code } = await addTeam(hr, [{ week: 'OFFICE' }])
  const ws_employee = ids[0]!
  // Dates start at the 10th so that the day needs no padding: three days give 2025-03-10 to
  // 2025-03-12. More than 22 would run past the end of March.
  const worked = Array.from({ length: days }, (_, place) => ({ ws_employee, ws_date: `2025-03-${10 + place}` }))
  // An empty `plan` still counts as one and stores office hours without a rest; only a missing
  // `plan` leaves the days unplanned here.
  for (const day of plan ? worked : [])
    expect((await hr.put('/api/WorkSchedule/', { ...day, ...office, ...plan })).status).toBe(200)
  const clocktimes = worked.flatMap(({ ws_date }) =>
    ['09:00', '18:00'].map((time) => ({
      data: { emp_code: `${code}-1`, datetime: new Date(`${ws_date}T${time}+08:00`).toISOString() },
    })),
  )
  await hr.put('/api/TimeSheet/Create', { type: 'qelkeyin', clocktimes })
  const query = (text: Sql) => asService(test.service, trading(), ({ db }) => db.rows<any>(text))
  return {
    code: `${code}-1`,
    ws_employee,
    worked,
    sheets: () => query(sql`select * from thp_timesheet where time_empid = ${ws_employee} order by time_checkdate`),
    /** Approves all his days, with hours that the approver has typed, if any. */
    approve: (hours: number | null = null) =>
      query(sql`update thp_timesheet set time_approval_status = 1, time_sys_last_mod_date = now(),
        time_roundedtime = coalesce(${hours}::numeric, time_roundedtime) where time_empid = ${ws_employee}`),
  }
}

/**
 * Compares status and body together so that a refused request shows its body in the failure. Gives
 * undefined if the answer has no notice.
 */
const countOf = ({ status, body }: Awaited<ReturnType<Way>>) => {
  expect([status, body]).toEqual([200, expect.anything()])
  return body.notice?.[0].values.count
}

it.each([...Object.entries(ways), ...Object.entries(takingAway)])(
  'whoever corrects a day after its approval hears that its hours stay: %s',
  async (name, change) => {
    const one = await hire(1, rest)
    const [day] = one.worked as [(typeof one.worked)[0]]
    if (name in ways) {
      // A sheet that waits follows its plan, and hours that its approver has typed aren't the planner's concern.
      expect(countOf(await change(day, { ws_rest_end: '14:30' }))).toBeUndefined()
      // The typed 7 differs from the 7.5 hours that 09:00 to 18:00 leaves after a rest from 13:00
      // to 14:30.
      await one.approve(7)
      // Sends the rest that is already stored, so only the remark is new and no notice is due.
      expect(countOf(await change(day, { ws_rest_end: '14:30', ws_remark1: 'Guard' }))).toBeUndefined()
    } else await one.approve()
    expect(countOf(await change(day, noRest))).toBe(1)
    expect(await one.sheets()).toMatchObject([{ time_approval_status: 1 }])
  },
)

it('a generation and an import tell how many approved days they have planned only now', async () => {
  const [generated, imported] = [await hire(3), await hire(2)]
  for (const one of [generated, imported]) await one.approve()
  // The range spans five days, but only the three that were clocked and approved may be counted.
  const conditions = { dateFrom: '2025-03-10', dateTo: '2025-03-14' }
  const data = { employees: [{ emp_id: generated.ws_employee }], periodId: '5', conditions }
  expect(countOf(await hr.put('/api/WorkSchedule/Genarate', { workSchedules: { data } }))).toBe(3)
  const rows = imported.worked.map(({ ws_date }) => [imported.code, ws_date, '', 'OFF'])
  const book = utils.book_new(utils.aoa_to_sheet([['Code', 'Date', 'Name', 'Pattern'], ...rows]))
  const bytes = write(book, { type: 'buffer', bookType: 'xlsx' })
  expect(countOf(await hr.upload('/api/WorkSchedule/import', {}, 'plans.xlsx', bytes, 'excel'))).toBe(2)
})

it('overtime that is planned after the approval waits on the board of its approver once the day is submitted', async () => {
  const one = await hire(1, {})
  await one.approve()
  expect(countOf(await enter(one.worked[0]!, overtime))).toBe(1)
  const onBoard = async () => {
    const { data } = (await hr.put('/api/TimeAttendance/GetTimeAttendance', { afterDate: '2025-03-09' })).body
    return data.find(({ emp_id }: Row) => emp_id === one.ws_employee)?.TimeSheets
  }
  // The sheet is still approved, so nothing waits for the approver until the day is submitted.
  expect(await onBoard()).toBeUndefined()
  const [{ time_id }] = await one.sheets()
  await hr.put('/api/TimeAttendance/Set/TimeAttendanceAdjustment', { ts: { time_id }, ws: null })
  expect(await onBoard()).toMatchObject([{ time_id, time_roundedtime: 7, time_ot_roundedtime: 2 }])
})

it('a second shift that is planned after the approval gets its clocks once the day is submitted', async () => {
  const one = await hire(1, {})
  await one.approve()
  // Nobody relieved him until the next morning.
  const clocktimes = [{ data: { emp_code: one.code, datetime: '2025-03-11T06:05:00+08:00' } }]
  await hr.put('/api/TimeSheet/Create', { type: 'qelkeyin', clocktimes })
  // Ends before it starts, so it runs into the next morning: twelve hours, to which the clock at
  // 06:05 adds nothing.
  const second = { ws_normal_start2: '18:00', ws_normal_end2: '06:00' }
  expect(countOf(await enter(one.worked[0]!, second))).toBe(1)
  const [{ time_id }] = await one.sheets()
  await hr.put('/api/TimeAttendance/Set/TimeAttendanceAdjustment', { ts: { time_id }, ws: null })
  expect(await one.sheets()).toMatchObject([
    { time_id, time_approval_status: null, time_roundedtime: 9, time_roundedtime2: 12 },
  ])
})
