/*
 * Tests work plans end to end, mostly through the HTTP routes that planners use, against one test
 * service that is opened once and shared by the whole suite. Since stored data stays from test to
 * test, the tests add employees of their own through `addOne` or `addTeam` and read back just
 * those. Most follow the same path: plans are generated, entered or imported, something changes
 * beneath them, and `planOf` or `typesOf` shows what is stored. Leave and plans that the routes
 * would refuse are written by SQL through `inCompany`. Most dates lie in March 2031, far ahead of
 * today; tests about what may change from tomorrow on count from today instead.
 */
import { readdir, readFile } from 'node:fs/promises'
import { join } from 'node:path'
import { utils, write } from '@e965/xlsx'
import { afterAll, beforeAll, describe, expect, it } from 'vitest'
import { addDays, todayIn } from '../../../../common/rules/businessDays.ts'
import type { Row } from '../../../core/call.ts'
import { sql } from '../../../database/sql.ts'
import { addTeam } from '../../../testing/addTeam.ts'
import { letStaffHold } from '../../../testing/letStaffHold.ts'
import { type Caller, openTestService, type TestService } from '../../../testing/openTestService.ts'
import { asService } from '../../companies/equipCompany.ts'
import { importPlans } from './importPlans.ts'
import { readSheet } from '../../files/readSheet.ts'
import { weekdays } from './readWeeks.ts'
import { settleLeave } from './settleLeave.ts'

let test: TestService
let hr: Caller
beforeAll(async () => {
  test = await openTestService()
  hr = await test.signIn('hr')
})
afterAll(() => test.close())

/**
 * Runs work directly on the company's database, for what no route offers here. The type is taken
 * from the third parameter of `asService`, so that callbacks get the same `call` as service code
 * does.
 */
const inCompany: <T>(work: Parameters<typeof asService<T>>[2]) => Promise<T> = (work) =>
  asService(test.service, test.service.companies.list('DEMO').find(({ name }) => name === 'Kestrova Trading')!, work)

/** Days of March 2031, which begins on a Saturday. */
const march = (day: number) => `2031-03-${String(day).padStart(2, '0')}`
/**
 * The smallest valid work day: it has a type and hours but neither rest nor overtime. Tests spread
 * it first and let later fields override it, so the order of the spreads matters.
 */
const office = { ws_day_type1: 93, ws_normal_start1: '09:00', ws_normal_end1: '18:00' }
/**
 * For a day without a plan the body has none of the plan's fields, and tests read that as
 * `undefined`. The status is dropped here, so a failed request would look like an unplanned day.
 */
const planOf = async (id: number, date: string) => (await hr.get(`/api/WorkSchedule/${id}/${date}`)).body
/**
 * Year and month are fixed in the path, so plans outside March 2031 do not show up here. Tests
 * compare the rows by position and so rely on their coming in order of date.
 */
const monthOf = async (id: number, caller = hr): Promise<Row[]> =>
  (await caller.get(`/api/WorkScheduleByYearMonth/2031/3/${id}`)).body.data
/**
 * Maps the day of the month to its day type: '2031-03-04' is cut to '04' and becomes the key 4.
 * Unplanned days have no key, so a `toEqual` on the result also proves which days were left
 * without a plan.
 */
const typesOf = async (id: number) =>
  Object.fromEntries((await monthOf(id)).map((row) => [Number(String(row.work_date).slice(8)), row.work_day_type]))
const addOne = async (member: Row = {}) => (await addTeam(hr, [member])).ids[0]!
/**
 * `more` is spread last and can therefore replace the period, as the test of the period limits
 * does. No `answers` are sent, and without them the route renews planned days without asking
 * first.
 */
const generate = (ids: number[], dateFrom: string, dateTo: string, more: Row = {}) =>
  hr.put('/api/WorkSchedule/Genarate', {
    workSchedules: {
      data: { employees: ids.map((emp_id) => ({ emp_id })), periodId: '5', conditions: { dateFrom, dateTo }, ...more },
    },
  })
/**
 * Saves as the calendar does, with the fields wrapped in `data`. The entry form's route,
 * `/api/WorkSchedule/:id/:date`, takes them bare.
 */
const update = (id: number, date: string, data: Row, caller = hr) =>
  caller.put(`/api/WorkScheduleUpdate/${id}/${date}`, { data })

/**
 * Puts an annual leave request with status 2, which counts as approved, straight into the tables.
 * One statement writes header and detail, because the detail needs the number that the header has
 * just been given.
 */
const approveLeave = (id: number, from: string, to: string) =>
  inCompany(async (call) => {
    await call.db.run(sql`with request as (
        insert into approval_request_header (approval_group, aprq_approval_no, aprq_date, aprq_emp_request,
          aprq_approval_status)
        select 1, approval_no, ${from}, ${id}, 2 from approvalmst where approval_code = 'AL' returning *)
      insert into approval_request_detail (aprdt_transno, aprdt_aprq_no, aprdt_objective, aprdt_description,
        aprdt_start_date, aprdt_end_date)
      select 1, aprq_no, aprq_approval_no, 'Away', ${from}, ${to} from request`)
    // The insert alone changes no plan. This call turns the work days already planned in the range
    // into leave; tests that later alter the request's status by SQL have to call it again for the
    // same reason.
    await settleLeave(call, id, from, to)
  })

describe('generation', () => {
  // Four people cover the cases: one who joins within the week, one who leaves, returns and
  // retires, one who joins after it, and one without a weekly pattern.
  it('follows the week, the holidays and the days of employment', async () => {
    const scheme = (await hr.put('/api/HolidayScheme/', { schem_code: 'OWN', schem_name: 'Own' })).body.schem_id
    const holiday = { hol_name: 'Feast', hol_scheme_id: scheme }
    await hr.put('/api/Holiday/', { ...holiday, hol_code: 'F1', hol_datehols: march(4), hol_datehols_to: march(5) })
    // With `hol_flag` 0 this holiday does not count, so 6 March is expected to remain a work day
    // although the scheme names it.
    await hr.put('/api/Holiday/', { ...holiday, hol_code: 'F2', hol_datehols: march(6), hol_flag: 0 })
    const { ids, branch } = await addTeam(hr, [
      { week: 'OFFICE', emp_holiday_scheme: scheme, emp_datejoined: march(2) },
      { week: 'OFFICE', emp_dateresigned: march(3), emp_daterejoined: march(5), emp_dateretired: march(7) },
      { week: 'OFFICE', emp_datejoined: march(20) },
      {},
    ])
    // `rowAffected` counts people, not days: ten days are planned below, but for two employees.
    // Whoever joins on 20 March appears in neither list, since he has no day in the range, while
    // the one without a week is reported by name.
    const { body } = await generate(ids, march(1), march(7))
    expect(body).toMatchObject({
      rowAffected: 2,
      empGenerated: [{ emp_id: ids[0] }, { emp_id: ids[1] }],
      empNoPattern: [{ emp_id: ids[3], text: 'Member' }],
    })
    // 1 March is missing because he joins on the 2nd, a Sunday and so a day off. The 4th and 5th
    // carry the holiday's type 98 instead of the 93 that his week would give.
    expect(await typesOf(ids[0]!)).toEqual({ 2: 254, 3: 93, 4: 98, 5: 98, 6: 93, 7: 93 })
    // The day of leaving is already a day without employment, the day of return is one with it.
    // Resigned on the 3rd, back on the 5th and retired on the 7th leaves the 1st, 2nd, 5th and
    // 6th.
    expect(await typesOf(ids[1]!)).toEqual({ 1: 254, 2: 254, 5: 93, 6: 93 })
    // Generated plans have `ws_pattern` 'w'; plans entered by hand are expected to have 'd' in the
    // tests further down. Location, rest, overtime and time pattern are filled in as well, from
    // the employee and his shift.
    expect(await planOf(ids[0]!, march(3))).toMatchObject({
      ws_pattern: 'w',
      ws_location1: branch,
      ws_rest_start: '13:00:00',
      ws_ot_end1: '21:30:00',
      ws_day_type2: null,
      ws_timepattern_regular: expect.any(Number),
    })
  })

  // Two weekly patterns that both have a shift on 4 March make one plan with two shifts. The first
  // one's overtime is dropped, as it would overlap the second shift.
  it('adds the second shift without the overtime that runs into it', async () => {
    const id = await addOne({ week: 'SHOP-A', week2: 'SHOP-B' })
    await generate([id], march(3), march(4))
    expect(await planOf(id, march(4))).toMatchObject({
      ws_day_type2: 93,
      ws_rest_start2: '19:00:00',
      ws_ot_start1: null,
    })
    // The month view spans the whole plan: from 08:00, where the first shift starts, to 22:00,
    // where the second ends. A day off is shown as the full day, 00:00:00 to 23:59:59.
    expect(await monthOf(id)).toMatchObject([
      { work_day_type: 254, start_time: '00:00:00', end_time: '23:59:59' },
      { planned: true, start_time: '08:00:00', end_time: '22:00:00', start_time2: '16:30:00' },
    ])
  })

  // When the first week has a day off, the second week's shift is stored as the first shift of the
  // plan, not as a second shift without a first. `ws_schedule` then names the second week, so the
  // plan can be traced to where it came from.
  it('gives the second week the days that the first leaves free', async () => {
    const { body: patterns } = await hr.get('/api/SelectOptions/TimePattern')
    const evening = patterns.data.find(({ wpt_code }: Row) => wpt_code === 'SHOP-PM')
    const week = { wpd_code: 'SUNDAYS', wpd_name1: 'Sundays', wpd_sunday: evening.wpt_id }
    const { wpd_id } = (await hr.put('/api/WeeklyPattern/', week)).body
    const id = await addOne({ week: 'OFFICE', emp_workpattern_day2: wpd_id })
    await generate([id], march(1), march(3))
    // 1 March is a Saturday, free in both weeks. Sunday the 2nd is filled by the second week, and
    // Monday the 3rd is a normal day of the first.
    expect(await typesOf(id)).toEqual({ 1: 254, 2: 93, 3: 93 })
    expect(await planOf(id, march(2))).toMatchObject({
      ws_normal_start1: '16:30:00',
      ws_rest_start: '19:00:00',
      ws_normal_start2: null,
      ws_schedule: wpd_id,
    })
  })

  it('renews only its own days, and those from tomorrow on', async () => {
    const id = await addOne({ week: 'OFFICE' })
    const today = todayIn('Asia/Kuala_Lumpur')
    // These dates are relative because the rule depends on today, taken in the time zone of Kuala
    // Lumpur. With a fixed date, nothing would show that today's plan is left alone.
    const days = [0, 1, 2, 3].map((later) => addDays(today, later))
    await generate([id], today, days[3]!)
    await update(id, days[2]!, { ws_remark1: 'By hand' })
    const before = (await planOf(id, today)).ws_schedule
    const { wpd_id } = (await hr.put('/api/WeeklyPattern/', { wpd_code: 'IDLE', wpd_name1: 'Idle' })).body
    await hr.put(`/api/Employee/${id}`, { emp_workpattern_day: wpd_id, emp_dateresigned: days[3] })
    await generate([id], today, days[3]!)
    const plans = await Promise.all(days.map((date) => planOf(id, date)))
    // One day per rule: today keeps its old week, tomorrow gets the new one, the third day was
    // changed by hand and stays, and the fourth is no longer planned because the employment ends
    // on it.
    expect(plans.map((plan) => plan.ws_schedule)).toEqual([before, wpd_id, before, undefined])
    // A range that holds nothing but today has no day that may be renewed, so the employee is not
    // listed as generated either.
    expect((await generate([id], today, today)).body).toEqual({ rowAffected: 0, empGenerated: [], empNoPattern: [] })
  })

  it('asks before it changes days that are planned by now, and without a yes fills only the others', async () => {
    const id = await addOne({ week: 'OFFICE' })
    await generate([id], march(3), march(5))
    const [{ wpd_id }] = (await hr.post('/api/WeeklyPattern/', { wpd_code: 'WAREHOUSE' })).body.data.rows
    await hr.put(`/api/Employee/${id}`, { emp_workpattern_day: wpd_id })
    // Renews 5 March ahead of the question, so that this day already agrees with the new week. The
    // question must then cover the 3rd and 4th alone.
    await generate([id], march(5), march(5))
    const employees = [{ emp_id: id }]
    const data = { employees, periodId: '5', conditions: { dateFrom: march(3), dateTo: march(6) } }
    // Returns status, the values of the question and the stored start times together, so that each
    // step shows both what was asked and what was really written.
    const answer = async (answers: string) => {
      const { status, body } = await hr.put('/api/WorkSchedule/Genarate', { workSchedules: { data }, answers })
      return [status, body.values, (await monthOf(id)).map((row) => String(row.start_time1).slice(0, 5)).join(' ')]
    }
    // `count` is 1 although two days would change, because they belong to one employee. The range
    // ends on the 4th, as the 5th is up to date and the 6th is not planned yet.
    const values = { count: 1, from: '03/03/2031', until: '04/03/2031' }
    // An empty answer makes the service ask with a 409 and store nothing: even 6 March, which
    // nobody disputes, stays unplanned until there is an answer.
    expect(await answer('')).toEqual([409, values, '09:00 09:00 07:30'])
    expect(await answer('renew=no')).toEqual([200, undefined, '09:00 09:00 07:30 07:30'])
    expect(await answer('renew=yes')).toEqual([200, undefined, '07:30 07:30 07:30 07:30'])
    // After the yes all four days follow the present week, so there is nothing left to ask about
    // and the same request simply succeeds.
    expect((await answer(''))[0]).toBe(200)
  })

  it('ends with the employment: who leaves, or is set inactive, is no longer planned for the days ahead', async () => {
    const today = todayIn('Asia/Kuala_Lumpur')
    const days = [-1, 0, 1, 2, 3].map((later) => addDays(today, later))
    // Plans five days from yesterday on, changes the last by hand, applies the changes to the
    // employee one after another and counts the plans that are left. The changes must not run at
    // once, since later ones are meant to undo earlier ones.
    const plannedAfter = async (...changes: Row[]) => {
      const id = await addOne({ week: 'OFFICE' })
      await generate([id], days[0]!, days[4]!)
      await update(id, days[4]!, { ws_remark1: 'By hand' })
      for (const change of changes) expect((await hr.put(`/api/Employee/${id}`, change)).status).toBe(200)
      const plans = await Promise.all(days.map((date) => planOf(id, date)))
      // A day whose plan is gone has no `ws_date` in its answer, so this filter counts the days
      // that are still planned.
      return plans.filter(({ ws_date }) => ws_date).length
    }
    expect(await plannedAfter({ emp_nicname: 'Stays' })).toBe(5)
    // Resigning on the day after tomorrow leaves yesterday, today and tomorrow. The day of
    // resignation goes, and so does the day after it, although that one was planned by hand.
    expect(await plannedAfter({ emp_dateresigned: days[3] })).toBe(3)
    // Whoever is set inactive keeps yesterday and today; what goes are the plans from tomorrow on.
    expect(await plannedAfter({ emp_active: 0 })).toBe(2)
    // What a mistake took away comes back, also what was planned by hand.
    expect(await plannedAfter({ emp_active: 0 }, { emp_nicname: 'Works' }, { emp_active: 1 })).toBe(5)
    // Moving the resignation from tomorrow to three days ahead brings back the days in between.
    // Four of the five are planned, and the last stays away because it is now the day of leaving.
    expect(await plannedAfter({ emp_dateresigned: days[2] }, { emp_dateresigned: days[4] })).toBe(4)
  })

  it('plans whoever comes back by his present week from his first day on, and no day on which he was away', async () => {
    const today = todayIn('Asia/Kuala_Lumpur')
    const day = (later: number) => addDays(today, later)
    const night = (await hr.post('/api/TimePattern/', { wpt_code: 'NIGHT' })).body.data.rows[0].wpt_id
    // Gives all weekdays the same shift, because today may fall on any weekday when the test runs
    // and the outcome must not depend on a day off.
    const nights = Object.fromEntries(weekdays.map((name) => [`wpd_${name}`, night]))
    const { wpd_id } = (await hr.put('/api/WeeklyPattern/', { wpd_code: 'NIGHTS', wpd_name1: 'Nights', ...nights }))
      .body
    const id = await addOne({ week: 'OFFICE', emp_datejoined: day(-9) })
    await generate([id], day(-9), day(2))
    await update(id, day(2), { ws_remark1: 'By hand' })
    // He was away twice, and each time it was entered as it came.
    for (const change of [
      { emp_dateresigned: day(-7) },
      { emp_daterejoined: day(-5) },
      { emp_dateresigned: day(-3) },
      { emp_daterejoined: today, emp_workpattern_day: wpd_id },
    ])
      expect((await hr.put(`/api/Employee/${id}`, change)).status).toBe(200)
    // Three results are possible: true for the new week, false for another one and undefined for a
    // day without a plan. The `&&` keeps the last apart from false.
    const isByNewWeek = async (...days: number[]) => {
      const plans = await Promise.all(days.map((later) => planOf(id, day(later))))
      return plans.map(({ ws_schedule }) => ws_schedule && ws_schedule === wpd_id)
    }
    // The first day of work keeps the old week as it is past. Today and tomorrow follow the new
    // one, and the day after tomorrow keeps what was entered by hand, although it was set aside
    // while he was away.
    expect(await isByNewWeek(-9, 0, 1, 2)).toEqual([false, true, true, false])
    // Generating over the whole time again must not fill the gaps. He was away from day -7 to -6
    // and from -3 to -1; those four days are the edges of both absences.
    await generate([id], day(-9), day(1))
    expect(await isByNewWeek(-7, -6, -3, -1)).toEqual([undefined, undefined, undefined, undefined])
  })

  it('renews the shift beneath a leave, which gives it back when it is cancelled, but none planned by hand', async () => {
    const id = await addOne({ week: 'OFFICE' })
    await generate([id], march(3), march(5))
    // Marks 4 March as changed by hand before the leave covers it. The 3rd stays generated, so the
    // two leave days differ in whether the shift beneath them may be renewed.
    await update(id, march(4), { ws_normal_start1: '10:00' })
    await approveLeave(id, march(3), march(4))
    const [{ wpd_id }] = (await hr.post('/api/WeeklyPattern/', { wpd_code: 'WAREHOUSE' })).body.data.rows
    await hr.put(`/api/Employee/${id}`, { emp_workpattern_day: wpd_id })
    await generate([id], march(3), march(5))
    // Generating again does not lift the leave: both days still read 258, while the shift that
    // lies beneath the first one has changed unseen.
    expect(await typesOf(id)).toEqual({ 3: 258, 4: 258, 5: 93 })
    await inCompany(async (call) => {
      await call.db.run(sql`update approval_request_header set aprq_approval_status = 3 where aprq_emp_request = ${id}`)
      await settleLeave(call, id, march(3), march(4))
    })
    // Once the request no longer counts, the hidden shifts come to light: 07:30 of the new week on
    // the 3rd, and the 10:00 entered by hand on the 4th.
    expect((await monthOf(id)).map((row) => [row.work_day_type, row.start_time1])).toEqual([
      [93, '07:30:00'],
      [93, '10:00:00'],
      [93, '07:30:00'],
    ])
  })

  // Screens send whole plans back even when nothing was edited. If such a save counted as work by
  // hand, merely looking at a day would shut it out of later renewal.
  it('renews days that were looked at and saved, by whatever screen, but none that one of them changed', async () => {
    const { ids } = await addTeam(hr, [{ week: 'OFFICE' }])
    const [id] = ids as [number]
    await generate([id], march(3), march(14))
    const plans: Row[] = await Promise.all([3, 4, 5, 6, 7, 10].map((day) => planOf(id, march(day))))
    // Calendars send the employee's present branch and week along.
    const { branch } = await addTeam(hr, [])
    const [{ wpd_id }] = (await hr.post('/api/WeeklyPattern/', { wpd_code: 'WAREHOUSE' })).body.data.rows
    await hr.put(`/api/Employee/${id}`, { emp_branchid: branch, emp_workpattern_day: wpd_id })
    // Imitates what screens send: times without seconds, '09:00:00' becoming '09:00', and the
    // employee's present branch and week in place of those stored. None of these differences may
    // pass for a change. The quotes in the pattern keep it to whole time values.
    const shown = plans.map((plan) => {
      const shortened = JSON.parse(JSON.stringify(plan).replace(/"(\d\d:\d\d):00"/g, '"$1"')) as Row
      return { ...shortened, ws_pattern: 'd', ws_location1: branch, ws_schedule: wpd_id }
    })
    const flexible = (path: string, body: Row) => hr.put(`/api/WorkSchedule/Flexible/${path}`, body)
    const changed = { ...shown[5], ws_remark1: 'Comes with a trainee' }
    // Six saves through five routes, one day for each. Only the last carries a real change, the
    // remark, so it alone must be kept from renewal.
    const saves = [
      await hr.put(`/api/WorkSchedule/${id}/${march(3)}`, plans[0]!),
      await update(id, march(4), shown[1]!),
      await flexible('Create', { creates: [], updates: [shown[2]], sendMail: false }),
      await flexible('Calendar/Save', { data: shown[3], weeks: [march(3), march(9)] }),
      await flexible('Calendar/Copy', { data: [plans[4]] }),
      await flexible('Create', { creates: [], updates: [changed], sendMail: false }),
    ]
    expect(saves.map(({ status }) => status)).toEqual(Array(6).fill(200))
    // An unchanged day keeps the location it was stored with, although the screen sent the new
    // branch.
    expect((await planOf(id, march(5))).ws_location1).toBe(plans[2]!.ws_location1)
    await generate([id], march(3), march(14))
    const renewed = await Promise.all(plans.map((plan) => planOf(id, String(plan.ws_date))))
    // The five days that were merely looked at take the 07:30 of the new week; the one with a
    // remark keeps its 09:00.
    expect(renewed.map((plan) => plan.ws_normal_start1)).toEqual([...Array(5).fill('07:30:00'), '09:00:00'])
  })

  it('leaves leave that was set by hand, which outlasts a request for the same day', async () => {
    const id = await addOne({ week: 'OFFICE' })
    await generate([id], march(3), march(5))
    // Leave entered by hand belongs to no request. The approved request that follows covers the
    // same day, and the plan must still remember which of the two it came from.
    await hr.put(`/api/WorkSchedule/${id}/${march(4)}`, { ws_day_type1: 258 })
    await approveLeave(id, march(3), march(5))
    // Saving a remark while the request is in force must not turn the leave by hand into leave of
    // the request, which would disappear together with it.
    await hr.put(`/api/WorkSchedule/${id}/${march(4)}`, { ws_remark1: 'Unpaid' })
    expect(await typesOf(id)).toEqual({ 3: 258, 4: 258, 5: 258 })
    await inCompany(async (call) => {
      await call.db.run(sql`update approval_request_header set aprq_approval_status = 0 where aprq_emp_request = ${id}`)
      await settleLeave(call, id, march(3), march(5))
    })
    await generate([id], march(3), march(5))
    // With the request withdrawn the 3rd and 5th are work days again, but the 4th stays leave, and
    // generating does not touch it either. It takes another entry by hand to end it, as the next
    // lines show.
    expect(await typesOf(id)).toEqual({ 3: 93, 4: 258, 5: 93 })
    await hr.put(`/api/WorkSchedule/${id}/${march(4)}`, { ws_day_type1: 93 })
    expect(await typesOf(id)).toEqual({ 3: 93, 4: 93, 5: 93 })
  })

  // The limit measures the distance between the two dates, not the dates counted: 1 January to 30
  // June is 180 days apart though it covers 181 dates, and is accepted; one day more is refused. A
  // period by quarters is allowed its 184 days, July to December.
  it.each([
    ['180 days', '2031-01-01', '2031-06-30', {}, 200],
    ['181 days', '2031-01-01', '2031-07-01', {}, 400],
    ['an end before the start', march(2), march(1), {}, 400],
    ['a day that does not exist', '2031-02-30', march(1), {}, 400],
    ['two quarters of 184 days', '', '', { periodId: '4', year: 2031, startMonth: 7 }, 200],
    ['an unknown period', march(1), march(1), { periodId: '9' }, 400],
  ])('answers %s', async (_, from, to, more, status) => {
    expect((await generate([await addOne({ week: 'OFFICE' })], from, to, more)).status).toBe(status)
  })
})

describe('one day', () => {
  it('is made once by ten planners at the same moment, and again after it was deleted', async () => {
    const day = { ...office, ws_employee: await addOne(), ws_date: march(3) }
    // Alternates between the two routes that create a day: places 0, 3, 6 and 9 use PUT and the
    // others POST. A check within one route would therefore not be enough to keep the day single.
    const create = (place: number) =>
      place % 3 ? hr.post('/api/WorkScheduleCreate', day) : hr.put('/api/WorkSchedule/', day)
    const answers = await Promise.all(Array.from({ length: 10 }, (_, place) => create(place)))
    // The order in which the requests win is open, so the statuses are sorted: one 200 comes first
    // and nine conflicts follow.
    expect(answers.map(({ status }) => status).sort((a, b) => a - b)).toEqual([200, ...Array(9).fill(409)])
    await update(day.ws_employee, march(3), { ws_remark1: 'Old' })
    await hr.delete(`/api/WorkSchedule/Flexible/Delete/${day.ws_employee}/${march(3)}`)
    // A deleted day can be planned anew and starts fresh. The remark 'Old' must not come through
    // from the plan that was deleted.
    expect(await create(1)).toMatchObject({ status: 200, body: { ws_remark1: null, ws_pattern: 'd' } })
  })

  // Each row breaks one rule of an otherwise valid day. The last three are about order: with a
  // shift from 09:00 to 18:00, overtime from 17:00 and a second shift from 17:30 begin too early,
  // and a rest at 08:00 lies before it.
  it.each<[string, Row]>([
    ['an unknown employee', { ws_employee: 999_999 }],
    ['no date', { ws_date: '' }],
    ['no day type', { ws_day_type1: '' }],
    ['an unknown day type', { ws_day_type1: 7 }],
    ['a time that is none', { ws_normal_end1: '25:00' }],
    ['a work day without times', { ws_normal_start1: '', ws_normal_end1: '' }],
    ['half a range', { ws_ot_start2: '18:00' }],
    ['an unknown time pattern', { ws_timepattern_regular: 999_999 }],
    ['overtime that begins within the shift', { ws_ot_start1: '17:00', ws_ot_end1: '20:00' }],
    ['a rest before the shift', { ws_rest_start: '08:00', ws_rest_end: '08:30' }],
    ['a double shift that begins within the first', { ws_normal_start2: '17:30', ws_normal_end2: '22:00' }],
  ])('is refused with %s', async (_, wrong) => {
    const id = await addOne()
    const answer = await hr.post('/api/WorkScheduleCreate', { ...office, ws_employee: id, ws_date: march(3), ...wrong })
    expect(answer).toMatchObject({
      status: 400,
      body: { error: expect.any(String), error_description: expect.any(String) },
    })
    expect(await monthOf(id)).toEqual([])
  })

  it('changes only what is sent, by the calendar and by the entry form alike', async () => {
    const id = await addOne({ week: 'SHOP-A', week2: 'SHOP-B' })
    await generate([id], march(4), march(5))
    const stored = await planOf(id, march(4))
    // What has to survive a change of times: the rest and the time pattern of the first shift.
    // `ws_pattern` turns to 'd', as the day is now one planned by hand.
    const changed = {
      ws_pattern: 'd',
      ws_rest_start: '12:00:00',
      ws_timepattern_regular: stored.ws_timepattern_regular,
    }
    // 08:00 is what the first shift has already, so its time pattern still fits. 23:00 is new for
    // the second shift, whose `ws_timepattern_double` therefore becomes null.
    const times = { ws_normal_start1: '08:00', ws_normal_end2: '23:00' }
    const kept = { ...changed, ws_timepattern_double: null }
    expect((await update(id, march(4), times)).body).toMatchObject(kept)
    // The form sends the whole stored plan along with the new times, the calendar the times alone.
    // Both have to end in the same plan, so fields that come back unchanged must not count as
    // entered.
    expect((await hr.put(`/api/WorkSchedule/${id}/${march(5)}`, { ...stored, ...times })).body).toMatchObject(kept)

    // Clearing the times of the second shift takes its day type and rest along, but leaves the
    // first shift as it is.
    const single = await update(id, march(4), { ws_normal_start2: null, ws_normal_end2: null })
    expect(single.body).toMatchObject({ ...changed, ws_day_type2: null, ws_rest_start2: null })
    // Changing a day to a day off clears the rest, the time pattern and the second shift, none of
    // which was sent.
    const off = await hr.put(`/api/WorkSchedule/${id}/${march(5)}`, { ws_day_type1: 254 })
    expect(off.body).toMatchObject({ ws_rest_start: null, ws_timepattern_regular: null, ws_day_type2: null })
  })

  it('keeps the usual rest when it is entered where no rests are shown, so that nobody is paid for it', async () => {
    const { ids } = await addTeam(hr, [{ week: 'OFFICE' }, { week: 'OFFICE' }])
    const [id, other] = ids as [number, number]
    await generate(ids, march(3), march(9))
    // Joins start and end to one text. A missing rest gives a single space, since `join` turns
    // null into an empty text; this is the ' ' that is expected further down.
    const restOf = ({ ws_rest_start, ws_rest_end }: Row) => [ws_rest_start, ws_rest_end].join(' ')
    const usual = '13:00:00 14:00:00'
    // A day off by mistake, a swapped Saturday, and a day that nobody had planned yet.
    await update(id, march(3), { ws_day_type1: 254, ws_normal_start1: null, ws_normal_end1: null })
    expect(restOf((await update(id, march(3), office)).body)).toBe(usual)
    expect(restOf((await update(other, march(8), office)).body)).toBe(usual)
    const created = await hr.post('/api/WorkScheduleCreate', { ...office, ws_employee: id, ws_date: march(10) })
    expect(restOf(created.body)).toBe(usual)
    // Who swaps an early shift for a late one has the rest of that.
    const early = { ws_normal_start1: '08:00', ws_normal_end1: '16:00' }
    // Gives the early shift a rest of its own at noon, which falls outside the late shift. The
    // swap can therefore not simply keep it and has to take the 19:00 of the late shift's pattern.
    await hr.put(`/api/WorkSchedule/${other}/${march(7)}`, { ...early, ws_rest_start: '12:00', ws_rest_end: '12:30' })
    const swap = { ws_normal_start1: '16:30', ws_normal_end1: '22:00', ws_ot_start1: null, ws_ot_end1: null }
    expect(restOf((await update(other, march(7), swap)).body)).toBe('19:00:00 19:30:00')
    // Shorter hours have the rest of their own pattern, if any, and nobody who goes home at two rests from one to two.
    await hr.put('/api/TimePattern/', {
      wpt_code: 'FASTING',
      wpt_name1: 'Fasting month',
      wpt_start_time_start: '08:20',
      wpt_start_time_end: '15:20',
    })
    // Two patterns with the same hours, one without a rest and one with a rest from 13:00, so that
    // hours alone do not decide which of them is meant.
    for (const [wpt_code, rest] of Object.entries({ SHORT: null, LUNCH: '13:00' }))
      await hr.put('/api/TimePattern/', {
        wpt_code,
        wpt_name1: wpt_code,
        wpt_start_time_start: '10:20',
        wpt_start_time_end: '15:40',
        wpt_rest_time_start: rest,
        wpt_rest_time_end: rest && '14:00',
      })
    // The order matters, as each row is saved on top of the one before. Ending at 14:00 drops the
    // rest that would run right up to the end, going back to 18:00 restores it, and ending at
    // 16:40 keeps it because it still lies within the shift.
    const restsUntil: [string, string, string][] = [
      ['08:20', '15:20', ' '],
      ['09:00', '18:00', usual],
      ['09:00', '14:00', ' '],
      ['09:00', '18:00', usual],
      ['09:00', '16:40', usual],
      // Of two patterns with the same hours the one whose rest it has.
      ['10:20', '15:40', usual],
    ]
    // Saved one by one on the same day; run at once, the steps would lose the previous state that
    // they test.
    for (const [ws_normal_start1, ws_normal_end1, rest] of restsUntil)
      expect(restOf((await update(id, march(7), { ...office, ws_normal_start1, ws_normal_end1 })).body)).toBe(rest)
    // A rest beside its shift, which older versions took in a pattern, stops nobody.
    const late = { wpt_start_time_start: '09:07', wpt_start_time_end: '18:07' }
    // The odd minutes make this the pattern that the hours below lead to. The rest from 08:00 is
    // put in by SQL afterwards, and lies before the shift that begins at 09:07.
    const { wpt_id } = (await hr.put('/api/TimePattern/', { ...late, wpt_code: 'BESIDE', wpt_name1: 'Beside' })).body
    await inCompany(({ db }) =>
      db.run(sql`update thp_workpattern_time set wpt_rest_time_start = '08:00', wpt_rest_time_end = '08:30'
        where wpt_id = ${wpt_id}`),
    )
    const beside = { ...office, ws_normal_start1: '09:07', ws_normal_end1: '18:07' }
    expect((await update(other, march(9), beside)).status).toBe(200)
    // Times of nobody's pattern have none; a rest that somebody has moved, or taken away, stays so.
    expect(restOf((await update(id, march(8), { ...office, ws_normal_end1: '12:10' })).body)).toBe(' ')
    // A rest moved to noon and a rest removed are both decisions of a planner. The later save
    // shows no rest fields and adds overtime, and must give back exactly what the first save
    // answered.
    const rests = [
      { ws_rest_start: '12:00', ws_rest_end: '12:30' },
      { ws_rest_start: null, ws_rest_end: null },
    ]
    for (const [place, rest] of rests.entries()) {
      const date = march(4 + place)
      const { body } = await hr.put(`/api/WorkSchedule/${id}/${date}`, rest)
      expect(restOf((await update(id, date, { ...office, ws_ot_start1: '19:00', ws_ot_end1: '20:00' })).body)).toBe(
        restOf(body),
      )
    }
  })

  it('moves with the fields of the double shift, and without them makes another', async () => {
    const id = await addOne({ week: 'OFFICE' })
    await generate([id], march(3), march(4))
    // The keys count, even when their values are null: a save that mentions the second shift's
    // fields moves the plan to `ws_date`, and one without them leaves the old day and plans
    // another.
    const whole = { ws_normal_start2: null, ws_normal_end2: null }
    // Both ways refuse a target that is planned already, so neither a move nor a copy writes over
    // the plan of 4 March.
    expect((await update(id, march(3), { ...whole, ws_date: march(4) })).status).toBe(409)
    expect((await update(id, march(3), { ...office, ws_date: march(4) })).status).toBe(409)
    expect((await update(id, march(3), { ...whole, ws_date: march(10) })).body.ws_rest_start).toBe('13:00:00')
    expect((await update(id, march(4), { ...office, ws_date: march(11) })).body.ws_rest_start).toBe('13:00:00')
    // 3 March was moved to the 10th just before, so there is no plan left that could be moved
    // again.
    expect((await update(id, march(3), { ...whole, ws_date: march(12) })).status).toBe(404)
    // 4 March is still there beside the 11th, which was made from it, while the 3rd is gone: this
    // tells the copy from the move.
    expect(await typesOf(id)).toEqual({ 4: 93, 10: 93, 11: 93 })
  })
})

describe('a day on which somebody does not work here', () => {
  it('is planned by nobody, and his past plans are still found', async () => {
    const { ids, code } = await addTeam(hr, [{ emp_lastname: 'Aziz' }, {}])
    const [ws_employee, colleague] = ids as [number, number]
    // Keeps the day of `march` but sets the year to 2024, so that the plans lie in the past.
    const past = (date: number) => `2024-${march(date).slice(5)}`
    const day = (date: number) => ({ ...office, ws_employee, ws_date: past(date) })
    await hr.put('/api/WorkSchedule/', day(3))
    // The 3rd is planned before he leaves on the 5th. It shows that past plans outlive the
    // departure, while the 5th itself can no longer be planned.
    await hr.put(`/api/Employee/${ws_employee}`, { emp_dateresigned: past(5), emp_active: 0 })
    const flexible = (path: string, body: Row) => hr.put(`/api/WorkSchedule/Flexible/${path}`, body)
    const refused = [
      hr.put('/api/WorkSchedule/', day(5)),
      hr.post('/api/WorkScheduleCreate', day(5)),
      flexible('Create', { creates: [{ ...day(4), ws_employee: colleague }, day(5)], updates: [], sendMail: false }),
      flexible('Calendar/Save', { data: day(5), weeks: [past(3), past(9)] }),
    ]
    const refusal = {
      error_description: '{{fields}}: Does not work here on this day',
      fields: ['Member Aziz 05/03/2024'],
    }
    for (const answer of await Promise.all(refused)) expect(answer).toMatchObject({ status: 400, body: refusal })
    // Copying differs from the other routes: it passes over the days on which somebody does not
    // work here and stores the rest, instead of refusing the lot.
    expect((await flexible('Calendar/Copy', { data: [day(5), { ...day(5), ws_employee: colleague }] })).status).toBe(
      200,
    )
    // The week of who is inactive stands beside the others when it is copied.
    const idle = await addOne({ emp_active: 0 })
    // The same person on a past and on a future day. Being inactive shuts out the second but not
    // the first, so 2024 is stored and March 2031 stays empty.
    const copies = [past(6), march(6)].map((ws_date) => ({ ...day(6), ws_employee: idle, ws_date }))
    expect((await flexible('Calendar/Copy', { data: copies })).status).toBe(200)
    expect([(await planOf(idle, past(6))).ws_day_type1, await typesOf(idle)]).toEqual([93, {}])
    const planned = await Promise.all([3, 5].flatMap((date) => ids.map((id) => planOf(id, past(date)))))
    // The order is by date and then by person: he and the colleague on the 3rd, then both on the
    // 5th. The copy stored the last one, and his own 5th is still empty.
    expect(planned.map((plan) => plan.ws_day_type1)).toEqual([93, undefined, undefined, 93])

    const shown = async (weeks: string[]) =>
      (await flexible('Calendar', { weeks, employees: ids })).body.data.map((row: Row) => row.emp_id)
    // He appears in the calendar for the week in which he was still employed, and is left out of
    // the following one.
    expect([await shown([past(3), past(9)]), await shown([past(10), past(16)])]).toEqual([ids, [colleague]])
    // The select list still has to offer him although he is inactive, or his old plans could not
    // be searched for.
    const offered = await hr.get(`/api/SelectOptions/EmployeeByRole?where=${JSON.stringify({ emp_code: `${code}-1` })}`)
    expect(offered.body.data).toMatchObject([{ emp_id: ws_employee }])
  })
})

describe('times out of order', () => {
  // With the hours of `office` this overtime begins at 17:00, an hour before the shift ends at
  // 18:00.
  const wrong = { ws_ot_start1: '17:00', ws_ot_end1: '20:00' }
  const refusal = { status: 400, body: { error_description: '{{fields}}: The times are out of order.' } }

  it('are refused wherever a day is saved, and the one of several is named', async () => {
    const { ids } = await addTeam(hr, [{ emp_firstname: 'Noor', emp_lastname: 'Aziz' }])
    const [ws_employee] = ids as [number]
    const day = (date: number, more: Row = {}) => ({ ...office, ws_employee, ws_date: march(date), ...more })
    await hr.put('/api/WorkSchedule/', day(3))
    const flexible = (path: string, body: Row) => hr.put(`/api/WorkSchedule/Flexible/${path}`, body)
    // The requests may run at once because none of them is to store anything; they cover six ways
    // of saving a day.
    const answers = await Promise.all([
      hr.put('/api/WorkSchedule/', day(4, wrong)),
      hr.put(`/api/WorkSchedule/${ws_employee}/${march(3)}`, wrong),
      update(ws_employee, march(3), wrong),
      flexible('Calendar/Save', { data: day(3, wrong), weeks: [march(3), march(9)] }),
      flexible('Calendar/Copy', { data: [day(5, wrong)] }),
      flexible('Create', { creates: [day(5), day(6, wrong)], updates: [], sendMail: false }),
    ])
    for (const answer of answers) expect(answer).toMatchObject(refusal)
    // Where several days are sent, the name and date of the faulty one come first, followed by the
    // fields in question.
    expect(answers.at(-1)!.body.fields).toEqual(['Noor Aziz 06/03/2031', 'ws_ot_start1', 'ws_ot_end1'])
    // The valid 5 March, sent in the same request as the faulty 6th, was not stored either.
    expect(await typesOf(ws_employee)).toEqual({ 3: 93 })
  })

  it('that an older version stored stay until they are corrected', async () => {
    const id = await addOne()
    await hr.put('/api/WorkSchedule/', { ...office, ws_employee: id, ws_date: march(3) })
    // Written by SQL, because the routes refuse such times and the state could not be brought
    // about through them.
    await inCompany(({ db }) =>
      db.run(sql`update thp_workschedule set ws_ot_start1 = '17:00', ws_ot_end1 = '20:00' where ws_employee = ${id}`),
    )
    const stored = await planOf(id, march(3))
    // The whole plan goes back with its old times and a new remark. Times that did not change are
    // not checked again, so an unrelated edit is not held up by them.
    expect((await hr.put(`/api/WorkSchedule/${id}/${march(3)}`, { ...stored, ws_remark1: 'Fair' })).status).toBe(200)
    // Touching one of these times brings the check back: an end at 21:00 leaves the start at
    // 17:00, still within the shift. A start at 18:00 passes, as overtime may begin the moment the
    // shift ends.
    expect(await update(id, march(3), { ws_ot_end1: '21:00' })).toMatchObject(refusal)
    expect((await update(id, march(3), { ws_ot_start1: '18:00' })).body).toMatchObject({ ws_ot_start1: '18:00:00' })
  })

  it('are refused in a time pattern too, and one that has them brings no day from a sheet', async () => {
    const pattern = { wpt_name1: 'Late', wpt_start_time_start: '09:00', wpt_start_time_end: '18:00' }
    const times = { wpt_ot_time_start: '17:00', wpt_ot_time_end: '20:00' }
    expect(await hr.put('/api/TimePattern/', { ...pattern, ...times, wpt_code: 'LATE' })).toMatchObject({
      ...refusal,
      body: { fields: ['wpt_ot_time_start', 'wpt_ot_time_end'] },
    })
    const { wpt_id } = (await hr.put('/api/TimePattern/', { ...pattern, wpt_code: 'LATE' })).body
    await inCompany(({ db }) =>
      db.run(sql`update thp_workpattern_time set wpt_ot_time_start = '17:00', wpt_ot_time_end = '20:00'
        where wpt_id = ${wpt_id}`),
    )
    // The name can still be changed, since the times are not part of this save.
    expect((await hr.put(`/api/TimePattern/${wpt_id}`, { wpt_name1: 'Later' })).status).toBe(200)
    const { code } = await addTeam(hr, [{}])
    const rows = [
      ['Code', 'Date', 'Name', 'Pattern'],
      [`${code}-1`, march(3), '', 'LATE'],
    ]
    const sheet = write(utils.book_new(utils.aoa_to_sheet(rows)), { type: 'buffer', bookType: 'xlsx' })
    // The sheet itself can be read, so the import does not fail as a whole. It reports the row and
    // stores nothing for it.
    expect(await inCompany(async (call) => importPlans(call, (await readSheet(sheet))!))).toMatchObject({
      created: [],
      error: [{ description: 'The times of this pattern are out of order' }],
    })
  })
})

it('lists people of the same first name in full, and sorts by that', async () => {
  const nurul = { emp_firstname: 'Nurul' }
  const { ids } = await addTeam(hr, [
    { ...nurul, emp_lastname: 'Zainal' },
    { ...nurul, emp_lastname: 'Ahmad' },
  ])
  // The people are added in the reverse of the order expected below, so the result can not be
  // right merely by their numbers.
  for (const ws_employee of ids) await hr.put('/api/WorkSchedule/', { ...office, ws_employee, ws_date: march(3) })
  const search = { ws_employee: ids.join(), orderColumn: 'ws_employee' }
  const { rows } = (await hr.post('/api/WorkSchedule/searchByRole', search)).body.data
  expect(rows.map((row: Row) => row._display_ws_employee)).toEqual(['Nurul Ahmad', 'Nurul Zainal'])
})

describe('flexible plans', () => {
  const flexible = (path: string, body: Row) => hr.put(`/api/WorkSchedule/Flexible/${path}`, body)

  it('are saved all or nothing, mailed to each his own, and filled up with days off', async () => {
    const { ids, deptId } = await addTeam(hr, [{ emp_email: 'one@plans.example' }, {}])
    const [one, two] = ids as [number, number]
    // Hours differ per person where a test needs to tell plans apart: 07:15 below belongs to the
    // second employee, whose plan has no place in the first one's mail.
    const day = (ws_employee: number, date: number, more: Row = {}) => ({
      ...office,
      ws_employee,
      ws_date: march(date),
      ...more,
    })
    const searches = { dateFrom: march(3), dateTo: march(5) }
    const save = (creates: Row[], updates: Row[]) => flexible('Create', { creates, updates, searches, sendMail: true })
    await hr.put('/api/WorkSchedule/', day(two, 4))
    // The plan made just before becomes leave. That one day then serves both refusals: as taken
    // for whoever creates it, and as leave for whoever updates it.
    await approveLeave(two, march(4), march(4))
    const refusal = (reason: string) => ({
      status: 409,
      body: {
        error_description: `{{fields}}: ${reason}`,
        fields: ['Member 04/03/2031'],
        days: [{ ws_employee: two, ws_date: march(4), reason }],
      },
    })
    const isTaken = 'Employee already have Work Schedule on this day'
    expect(await save([day(one, 5), day(two, 4)], [])).toMatchObject(refusal(isTaken))
    expect(await save([day(one, 5)], [day(two, 4)])).toMatchObject(refusal('This day is now leave.'))
    // The first employee's 5 March was valid in both attempts, and still nothing of it may be
    // stored.
    expect(await monthOf(one)).toEqual([])

    await save([day(one, 3), day(two, 3, { ws_normal_start1: '07:15' })], [])
    const outbox = join(test.service.settings.dataDir, 'outbox')
    // The outbox folder may not exist before the first mail, which reads as an empty list. Names
    // that begin with a dot are passed over.
    const readMails = async () => {
      const names = (await readdir(outbox).catch(() => [])).filter((name) => !name.startsWith('.'))
      return Promise.all(names.map((name) => readFile(join(outbox, name), 'utf8')))
    }
    // Polls, since mails may be written after the answer has been sent. Two people were planned
    // but one mail is expected, as only the first was given an address.
    await expect
      .poll(readMails)
      .toEqual([expect.stringMatching(/^To: one@plans.example\n.*\n\nMon 03\/03\/2031: 09:00-18:00\n\n/s)])

    // Whoever has plans gets his mail also when the planner changed nothing.
    const ofDepartment = { ...searches, department: deptId }
    await flexible('Create', { creates: [], updates: [], searches: ofDepartment, sendMail: true })
    await expect.poll(readMails).toHaveLength(2)

    // Asks for days off on three days, but only the empty 5th becomes one. The shift on the 3rd
    // and the leave on the 4th stay, although the days sent carry a work day's type and hours.
    await flexible('DayOffGenerate', { dayOffArray: [3, 4, 5].map((date) => day(two, date)) })
    expect(await typesOf(two)).toEqual({ 3: 93, 4: 258, 5: 254 })
  })

  it('are filled up with holidays too, and their planner reads whose leave was given days off', async () => {
    const { schem_id } = (await hr.put('/api/HolidayScheme/', { schem_code: 'DESK', schem_name: 'Desk' })).body
    const feast = { hol_code: 'D1', hol_name: 'Feast', hol_scheme_id: schem_id, hol_datehols: march(5) }
    await hr.put('/api/Holiday/', feast)
    const { ids } = await addTeam(hr, [
      { emp_firstname: 'Ekk', emp_holiday_scheme: schem_id },
      { emp_firstname: 'Dao' },
    ])
    const [ekk, dao] = ids as [number, number]
    // The leave is approved while nothing is planned, so it shows in no plan yet. The planner
    // learns of it from the notice alone.
    await approveLeave(ekk, march(3), march(5))
    const dayOffArray = ids.flatMap((ws_employee) => [3, 4, 5, 6].map((day) => ({ ws_employee, ws_date: march(day) })))
    const generateDaysOff = async () => (await flexible('DayOffGenerate', { dayOffArray })).body
    // The notice ends on the 4th although the leave lasts until the 5th, because the 5th is filled
    // with a holiday and not with a day off.
    expect((await generateDaysOff()).notice).toMatchObject([{ values: { names: 'Ekk 03/03/2031 - 04/03/2031' } }])
    // On the second run all the days are planned, so nothing is filled and there is no notice to
    // give.
    expect(await generateDaysOff()).toEqual({ result: true })
    const shift = { ...office, ws_employee: ekk, ws_date: march(4) }
    await flexible('Create', { creates: [], updates: [shift], sendMail: false })
    // The shift sent for 4 March is stored as 258, because the approved request still covers the
    // day. The holiday shows for the first person alone, as the second has no holiday scheme.
    expect([await typesOf(ekk), await typesOf(dao)]).toEqual([
      { 3: 254, 4: 258, 5: 98, 6: 254 },
      { 3: 254, 4: 254, 5: 254, 6: 254 },
    ])
  })

  it('stay as a colleague has stored them since, with all others of the save', async () => {
    const id = await addOne()
    const days = [3, 4].map((date) => ({ ...office, ws_employee: id, ws_date: march(date) }))
    for (const day of days) await hr.put('/api/WorkSchedule/', day)
    // What the planner had on his screen. It is sent along with the save, so that the service can
    // tell whether a plan has changed since he loaded it.
    const seen = await Promise.all(days.map((day) => planOf(id, day.ws_date)))
    await hr.put(`/api/WorkSchedule/${id}/${march(4)}`, { ws_normal_end1: '15:00' })
    const updates = days.map((day) => ({ ...day, ws_normal_end1: '19:00' }))
    const save = () => flexible('Create', { creates: [], updates, seen, sendMail: false })
    const ends = async () => (await monthOf(id)).map((row) => row.end_time1)
    const stored = { ws_day_type1: 93, ws_normal_end1: '15:00:00' }
    // The answer carries the colleague's version of the day, with its end at 15:00, so that the
    // planner can see what he would have replaced.
    expect(await save()).toMatchObject({ status: 409, body: { days: [{ ws_date: march(4), stored }] } })
    expect(await ends()).toEqual(['18:00:00', '15:00:00'])
    // `save` reads `seen` when it is called, so replacing this entry is enough: the same updates
    // now go through for both days.
    seen[1] = await planOf(id, march(4))
    expect(await save()).toMatchObject({ status: 200 })
    expect(await ends()).toEqual(['19:00:00', '19:00:00'])
  })

  it('become leave under an approved request, also later, and a copy keeps it', async () => {
    const id = await addOne({ week: 'OFFICE' })
    await generate([id], march(3), march(10))
    await approveLeave(id, march(9), march(11))
    // These days are planned after the approval, so the leave has to be applied on generation as
    // well: the 11th becomes leave, the 12th is past its end.
    await generate([id], march(11), march(12))
    await update(id, march(12), { ws_remark1: 'Replaced' })
    const { body } = await flexible('Calendar', { weeks: [march(10), march(16)], employees: [id] })
    // A leave day keeps the hours of its shift, here 09:00, which are needed when the leave is
    // cancelled. The request comes along with the approval's name.
    expect(body.data).toMatchObject([
      {
        WorkSchedules: [
          { ws_day_type1: 258, ws_normal_start1: '09:00:00' },
          { ws_day_type1: 258 },
          { ws_day_type1: 93 },
        ],
        ApprovalRequestHeaders: [{ ApprovalRequestDetails: [{ Approval: { approval_name1: 'Annual Leave' } }] }],
      },
    ])
    // Approval and document names are marks of the source day. They are sent on purpose, to show
    // that a copy does not take them over.
    const marked = { ...office, ws_normal_end1: '12:00', ws_employee: id, ws_approve1: 1, ws_document_names: 'Note' }
    const copy = (dates: number[], more: Row[] = []) =>
      flexible('Calendar/Copy', { data: [...dates.map((date) => ({ ...marked, ws_date: march(date) })), ...more] })
    // The 14th has an end of overtime without a start, so the copy is refused and the valid 13th
    // is not stored either.
    expect((await copy([13], [{ ...marked, ws_date: march(14), ws_ot_end1: '20:00' }])).status).toBe(400)
    expect((await copy([10, 12])).body).toEqual({ result: true })
    expect(await typesOf(id)).toMatchObject({ 9: 254, 10: 258, 12: 93 })
    // The leave days kept their 18:00 against the 12:00 of the copy. The last value belongs to the
    // 12th, which also proves that no 13th was stored.
    expect((await monthOf(id)).slice(-3).map((row) => row.end_time1)).toEqual(['18:00:00', '18:00:00', '12:00:00'])
    expect(await planOf(id, march(12))).toMatchObject({ ws_remark1: null, ws_approve1: 0, ws_document_names: null })
  })
})

it('copies keep holidays, also those that nobody has planned yet, and replace a work day on one', async () => {
  const { schem_id } = (await hr.put('/api/HolidayScheme/', { schem_code: 'COPY', schem_name: 'Copy' })).body
  const feast = { hol_code: 'C1', hol_name: 'Feast', hol_scheme_id: schem_id, hol_datehols: march(18) }
  await hr.put('/api/Holiday/', { ...feast, hol_datehols_to: march(19) })
  const { ids } = await addTeam(hr, [{ emp_holiday_scheme: schem_id }, {}])
  const [id, other] = ids as [number, number]
  // Three starting points under one copy: a holiday entered on the 17th that is in no scheme, the
  // 18th a holiday of the scheme but unplanned, and the 19th a holiday planned as a work day.
  await hr.put('/api/WorkSchedule/', { ws_employee: id, ws_date: march(17), ws_day_type1: 98 })
  await hr.put('/api/WorkSchedule/', { ...office, ws_employee: id, ws_date: march(19) })
  const data = ids.flatMap((ws_employee) =>
    [17, 18, 19, 20].map((day) => ({ ...office, ws_normal_end1: '12:00', ws_employee, ws_date: march(day) })),
  )
  expect((await hr.put('/api/WorkSchedule/Flexible/Calendar/Copy', { data })).status).toBe(200)
  // The 19th is replaced by the copied shift, since somebody had already chosen to have it worked.
  // The second person has neither scheme nor plans and gets the shift on all four days.
  expect([await typesOf(id), await typesOf(other)]).toEqual([
    { 17: 98, 18: 98, 19: 93, 20: 93 },
    { 17: 93, 18: 93, 19: 93, 20: 93 },
  ])
  expect((await planOf(id, march(19))).ws_normal_end1).toBe('12:00:00')
})

it('days off are told to whoever plans them upon approved leave, which an unplanned week hides', async () => {
  const { code, ids } = await addTeam(hr, [{ emp_firstname: 'Farid' }])
  const [id] = ids as [number]
  await approveLeave(id, march(3), march(9))
  const off = (day: number) => ({ ws_employee: id, ws_date: march(day), ws_day_type1: 254 })
  const calendar = '/api/WorkSchedule/Flexible/Calendar'
  const rows = [
    ['Code', 'Date', 'Name', 'Pattern'],
    [`${code}-1`, march(7), '', 'day off'],
  ]
  const work = { ...office, ws_employee: id, ws_date: march(5) }
  // The saves run in this order, and each is to name just the days off that it planned itself upon
  // the leave. The work day on the 5th and the 10th, which lies after the leave, bring no notice.
  const answers = [
    (await hr.put(`${calendar}/Copy`, { data: [off(3), off(4), work, off(10)] })).body,
    (await hr.put(`${calendar}/Save`, { data: off(5), weeks: [march(3), march(9)] })).body,
    (await hr.post('/api/WorkScheduleCreate', off(6))).body,
    await inCompany((call) => importPlans(call, rows)),
    (
      await hr.put('/api/WorkSchedule/Flexible/Create', {
        creates: [off(8), { ...work, ws_date: march(9) }],
        updates: [],
      })
    ).body,
    (await update(id, march(9), { ws_day_type1: 254 })).body,
  ]
  expect(answers.map(({ notice }) => notice?.map(({ values }: Row) => (values as Row).names))).toEqual([
    ['Farid 03/03/2031 - 04/03/2031'],
    ['Farid 05/03/2031'],
    ['Farid 06/03/2031'],
    ['Farid 07/03/2031'],
    ['Farid 08/03/2031'],
    ['Farid 09/03/2031'],
  ])
  // Neither a shift instead nor a remark on a day off is news to him.
  for (const data of [
    { ...office, ws_employee: id, ws_date: march(3) },
    { ...off(4), ws_remark1: 'Called' },
  ])
    expect((await hr.put(`${calendar}/Save`, { data, weeks: [march(3), march(9)] })).body.notice).toBe(undefined)
  expect(await typesOf(id)).toEqual({ 3: 258, 4: 254, 5: 254, 6: 254, 7: 254, 8: 254, 9: 254, 10: 254 })
})

describe('import', () => {
  // Writes the rows to a real workbook and reads it back, so that cell types and date formats go
  // through the same reading as an uploaded sheet.
  const read = (rows: unknown[][], bookType: 'xlsx' | 'xls' = 'xlsx') =>
    inCompany(async (call) =>
      importPlans(
        call,
        (await readSheet(write(utils.book_new(utils.aoa_to_sheet(rows)), { type: 'buffer', bookType })))!,
      ),
    )

  it.each(['xlsx', 'xls'] as const)('stores the good rows of an %s and names the others', async (bookType) => {
    const { code, ids, branch } = await addTeam(hr, [{ emp_dateresigned: march(7) }, { emp_active: 0 }])
    const [one, gone] = [`${code}-1`, `${code}-2`]
    // The rows mix forms that must be understood, such as headings in other case or with spaces,
    // an empty row, a code in lower case and a date with the day first, with one example of each
    // error.
    const { created, error } = await read(
      [
        ['code', 'Date', 'Name', ' Pattern '],
        [one, { t: 'n', v: 47_910, z: 'm/d/yy' }, 'Any', 'NIGHT'],
        [],
        [one.toLowerCase(), '4/3/2031', null, 'day off'],
        [one, march(4), 'Again', 'WHS'],
        [gone, march(4), '', 'WHS'],
        [one, 47_912, '', 'WHS'],
        [one, march(6), '', ''],
        [one, march(7), '', 'WHS'],
      ],
      bookType,
    )
    expect(created).toHaveLength(2)
    // 47910 with a date format is read as 3 March 2031, but the bare number 47912 is not taken for
    // a date. Of the two rows for the 4th, the first is stored and the second is reported.
    expect(error.map(({ ws_date, description }) => [ws_date, description])).toEqual([
      [march(4), 'Another row has planned this day. Add a second shift in a calendar.'],
      [march(4), 'Inactive employee'],
      ['47912', 'The date can not be read'],
      [march(6), 'Unknown time pattern'],
      [march(7), 'Does not work here on this day'],
    ])
    expect(await typesOf(ids[0]!)).toEqual({ 3: 93, 4: 254 })
    expect(await planOf(ids[0]!, march(3))).toMatchObject({ ws_rest_start: '02:00:00', ws_location1: branch })
  })

  it('puts an earlier sheet right from tomorrow on, and generated days, but none that was changed by hand', async () => {
    const { code, ids } = await addTeam(hr, [{ week: 'OFFICE' }])
    const [id] = ids as [number]
    const today = todayIn('Asia/Kuala_Lumpur')
    const days = [0, 1, 2, 3, 4].map((later) => addDays(today, later))
    // Imports one pattern for the given dates, one row each; a date that is listed twice therefore
    // gives two rows for the same day.
    const roster = (pattern: string, dates = days) =>
      read([['Code', 'Date', 'Name', 'Pattern'], ...dates.map((date) => [`${code}-1`, date, '', pattern])])
    const starts = async () => {
      const plans = await Promise.all(days.map((date) => planOf(id, date)))
      return plans.map((plan) => plan.ws_normal_start1?.slice(0, 5) ?? 'off').join(' ')
    }
    await generate([id], days[4]!, days[4]!)
    // All five are stored, including the last day, which the weekly pattern had planned before: a
    // sheet may replace generated plans.
    expect((await roster('NIGHT')).created).toHaveLength(5)
    await update(id, days[2]!, { ws_normal_start1: '21:00' })
    expect(await starts()).toBe('22:00 22:00 21:00 22:00 22:00')
    // Of two rows for one day the first counts.
    const corrected = await roster('SHOP-PM', [...days, days[3]!])
    // Seven of the rows' fates are not needed to see the rule: today is too late to change, the
    // third day was edited by hand, and the repeated fourth has already had its first row.
    expect([corrected.created.length, corrected.error.map(({ ws_date }) => ws_date)]).toEqual([
      3,
      [days[0], days[2], days[3]],
    ])
    // Nor does the week that the employee has besides take the place of a roster.
    await generate([id], days[0]!, days[4]!)
    // The order of precedence is seen here: the generated week gives way to the sheet, the sheet
    // gives way to a change by hand, and generating afterwards replaces neither.
    expect(await starts()).toBe('22:00 16:30 21:00 16:30 16:30')
  })

  it('tells who is to work on his holiday, as where a sheet fills in each weekday', async () => {
    const { schem_id } = (await hr.put('/api/HolidayScheme/', { schem_code: 'IMP', schem_name: 'Import' })).body
    const feast = { hol_code: 'I1', hol_name: 'Feast', hol_scheme_id: schem_id, hol_datehols: march(18) }
    await hr.put('/api/Holiday/', feast)
    const { code } = await addTeam(hr, [{ emp_holiday_scheme: schem_id }, { emp_holiday_scheme: schem_id }, {}])
    const roster = (pattern: string, ...days: number[]) =>
      read([
        ['Code', 'Date', 'Name', 'Pattern'],
        ...[1, 2, 3].flatMap((one) => days.map((day) => [`${code}-${one}`, march(day), '', pattern])),
      ])
    // Three people are planned on both days, but only two of them follow the scheme, so the notice
    // counts 2 and names the 18th alone. A day off on the holiday calls for no notice.
    expect((await roster('WHS', 17, 18)).notice).toMatchObject([{ values: { count: 2, days: '18/03/2031' } }])
    expect(await roster('Day off', 18)).not.toHaveProperty('notice')
  })

  it('reads dates with dots, and codes of twelve digits that are figures', async () => {
    // Twelve digits, made from the process number: 4 followed by the number padded to eleven
    // places. As a number it stays far below the limit up to which JavaScript holds integers
    // exactly.
    const emp_code = `4${String(process.pid).padStart(11, '0')}`
    const id = await addOne({ emp_code })
    const { created, error } = await read([
      ['Code', 'Date', 'Name', 'Pattern'],
      [Number(emp_code), '3.3.2031', '', 'WHS'],
      [Number(emp_code), '04.03.2574', '', 'WHS'],
      [Number(emp_code), '31.04.2031', '', 'WHS'],
    ])
    expect([created, error.map(({ ws_date }) => ws_date)]).toEqual([
      [3, 4].map((day) => ({ ws_employee: id, ws_date: march(day) })),
      ['31.04.2031'],
    ])
  })

  it('refuses the rows whose names are those of others, as after only one column was sorted', async () => {
    const { code } = await addTeam(hr, [
      { emp_firstname: 'Suhaimi', emp_lastname: 'bin Qadir', emp_nicname: 'Su' },
      { emp_firstname: 'Qadir', emp_lastname: 'bin Zulfadhli' },
    ])
    // All five rows bear the first person's code. Case, a comma and the nickname do no harm, and a
    // name that belongs to nobody passes too; refused are the two that fit the other employee.
    const names = ['suhaimi', 'Qadir, Su', 'Sue', 'Qadir Zulfadhli', 'ZULFADHLI']
    const rows = names.map((name, day) => [`${code}-1`, march(day + 3), name, 'WHS'])
    const { created, error } = await read([['Code', 'Date', 'Name', 'Pattern'], ...rows])
    expect([created.length, error.map(({ name, description }) => [name, description])]).toEqual([
      3,
      ['Qadir Zulfadhli', 'ZULFADHLI'].map((name) => [name, 'This is the name of another employee']),
    ])
  })

  it('refuses a sheet without the headings, a broken file and none', async () => {
    await expect(read([['Code', 'Date', 'Pattern']])).rejects.toMatchObject({ status: 400 })
    // The torn file begins with the signature of a zip archive, as an xlsx does, so it looks right
    // until it is unpacked. Without bytes no file is sent at all.
    const send = (bytes?: Buffer) => hr.upload('/api/WorkSchedule/import', {}, 'plans.xlsx', bytes, 'excel')
    expect([(await send(Buffer.from('PK\x03\x04 torn'))).status, (await send()).status]).toEqual([400, 400])
  })
})

describe('reach', () => {
  const people: Record<string, number> = {}
  let departments = ''
  let staff: Caller
  beforeAll(async () => {
    // E022 is the employee behind the `staff` account. The others stand for one relation each:
    // same department, a branch mapped to him, and a branch whose mapping is inactive, which
    // leaves its member a stranger.
    const [self] = (await hr.post('/api/Employee/', { emp_code: 'E022' })).body.data.rows
    const [mapped, dropped] = [await addTeam(hr, [{}]), await addTeam(hr, [{}])]
    await hr.put('/api/EmployeeBranchMap/', { cb_no: mapped.branch, emp_id: self.emp_id })
    await hr.put('/api/EmployeeBranchMap/', { cb_no: dropped.branch, emp_id: self.emp_id, bme_active: 0 })
    const colleague = await addOne({ emp_deptid: self.emp_deptid })
    Object.assign(people, { self: self.emp_id, colleague, branch: mapped.ids[0], stranger: dropped.ids[0] })
    departments = [self.emp_deptid, mapped.deptId, dropped.deptId].join()
    for (const ws_employee of Object.values(people))
      await hr.put('/api/WorkSchedule/', { ...office, ws_employee, ws_date: march(24) })
    staff = await test.signIn('staff')
  })
  // Turns rows into the keys of `people`, in the order in which these were assigned and not in
  // that of the rows. The expected texts below must keep to that order.
  const named = (rows: Row[], field: string) =>
    Object.keys(people)
      .filter((name) => rows.some((row) => row[field] === people[name]))
      .join(' ')

  // Each page that a person may open brings its own reach. The second column is whose plans he
  // sees, the third whom he is offered as employees; for the calendar by branch these differ.
  it.each([
    ['Transaction/TimeAttendance', 'self', 'self'],
    ['Transaction/FlexibleWorkScheduleCalendarByBranch', 'self branch', 'branch'],
    ['Transaction/WorkScheduleCalendar', 'self colleague', 'self colleague'],
    ['Transaction/WorkScheduleListing', 'self colleague branch', 'self colleague branch'],
    ['Transaction/WorkScheduleImport', 'self colleague branch stranger', 'self colleague branch stranger'],
    ['Master/EmployeeListing', 'self colleague branch stranger', 'self colleague branch stranger'],
  ])('of %s', async (route, plans, employees) => {
    await letStaffHold(test, `/HumanResource/${route}`)
    const day = { ws_date: march(24) }
    // Asks for all four people by number, so the service itself has to leave out those beyond the
    // reach.
    const month = await staff.get(`/api/WorkScheduleByYearMonth/2031/3/${Object.values(people).join()}`)
    const options = await staff.get(`/api/SelectOptions/WorkSchedule?where=${JSON.stringify(day)}`)
    const exported = await staff.post('/api/WorkSchedule/Export', { ...day, ws_employee: Object.values(people).join() })
    expect(named(month.body.data, 'emp_id')).toBe(plans)
    expect(named(options.body.data, 'ws_employee')).toBe(plans)
    expect(named((await staff.post('/api/WorkSchedule/', day)).body.data.rows, 'ws_employee')).toBe(plans)
    expect(exported.body.data).toHaveLength(plans.split(' ').length)
    const planned = { model: 'WorkSchedule', target: { foreignKey: 'emp_id', targetKey: 'ws_employee' }, where: day }
    // Plans can also be reached by joining them to employees, so this way has to keep to the same
    // bounds as reading them directly.
    const joined = await staff.get(`/api/SelectOptions/Employee?join=${JSON.stringify(planned)}`)
    expect(named(joined.body.data, 'emp_id')).toBe(plans)
    const listed = await staff.get(`/api/Employee/EmployeeListByDeptId/${departments}`)
    // Asks for the stranger by key. Naming somebody must not widen the list beyond what the page
    // allows.
    const offered = await staff.get(`/api/SelectOptions/EmployeeByRole?pk=${people.stranger}`)
    expect([named(listed.body.subordinates, 'emp_id'), named(offered.body.data, 'emp_id')]).toEqual([
      employees,
      employees,
    ])
  })

  it('bounds every way of writing, and a reader writes nothing', async () => {
    const routes = ['WorkScheduleCalendar', 'FlexibleWorkScheduleCalendarByBranch', 'WorkSchedule']
    // In full each of these would reach everybody.
    const alsoRead = ['Transaction/FlexibleWorkSchedule', 'Master/EmployeeListing'].map((name) => ({
      readOnly: `/HumanResource/${name}`,
    }))
    await letStaffHold(test, ...routes.map((name) => `/HumanResource/Transaction/${name}`), ...alsoRead)
    // Tries seven ways of writing in turn. The deletion comes last, because the saves before it
    // need the plan of 24 March; the two creations use days of their own.
    const writeAll = async (caller: Caller, ws_employee: number) => {
      const data = { ...office, ws_employee, ws_date: march(24) }
      const answers = [
        await caller.post('/api/WorkScheduleCreate', { ...data, ws_date: march(25) }),
        await update(ws_employee, march(24), office, caller),
        await caller.put('/api/WorkSchedule/Flexible/Calendar/Save', { data, weeks: [march(24), march(30)] }),
        await caller.put('/api/WorkSchedule/Flexible/Calendar/Copy', { data: [data] }),
        await caller.put('/api/WorkSchedule/', { ...data, ws_date: march(26) }),
        await caller.put(`/api/WorkSchedule/${ws_employee}/${march(24)}`, office),
        await caller.delete(`/api/WorkSchedule/${ws_employee}/${march(24)}`),
      ]
      return answers.map(({ status }) => status)
    }
    expect(await writeAll(staff, people.stranger!)).toEqual(Array(7).fill(403))
    // This account is refused on all seven routes, whatever the employee.
    expect(await writeAll(await test.signIn('reader'), people.stranger!)).toEqual(Array(7).fill(403))
    expect(await typesOf(people.stranger!)).toEqual({ 24: 93 })
    // The same seven requests succeed for the member of the mapped branch, which shows that the
    // refusals above came from the reach and not from the requests.
    expect(await writeAll(staff, people.branch!)).toEqual(Array(7).fill(200))
  })
})
