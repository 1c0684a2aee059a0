/*
 * Tests through the HTTP interface how holidays reach the plans of employees and leave them again.
 * `plan` sets up a team with a holiday scheme of its own, planned around today, and returns
 * helpers that clock its members and read their days as strings of letters. Most tests enter a
 * holiday, change something, and compare those strings and the notices of the replies. The tests
 * share one service and its week DAILY, which `beforeAll` must have added before a team is
 * planned.
 */
import { afterAll, beforeAll, expect, it } from 'vitest'
import { addDays, showDay, todayIn } from '../../../../common/rules/businessDays.ts'
import { dayTypes, shiftFields, shiftFromPattern } from '../../../../common/rules/plan.ts'
import type { Row } from '../../../core/call.ts'
import { sql } from '../../../database/sql.ts'
import { addTeam } from '../../../testing/addTeam.ts'
import { type Caller, openTestService, type TestService } from '../../../testing/openTestService.ts'
import { asService } from '../../companies/equipCompany.ts'
import { upgradeCompany } from '../../companies/upgradeCompany.ts'

let test: TestService
let hr: Caller
const zone = 'Asia/Kuala_Lumpur'
/**
 * Counts from today in the zone of `zone`, so -1 is yesterday and 1 tomorrow. The tests name days
 * this way as past and coming days are treated differently.
 */
const day = (later: number) => addDays(todayIn(zone), later)

beforeAll(async () => {
  test = await openTestService()
  hr = await test.signIn('hr')
  const [pattern] = (await hr.post('/api/TimePattern/', { wpt_code: 'WHS' })).body.data.rows
  await addWeek('DAILY', pattern.wpt_id)
})
afterAll(() => test.close())

/** A week that has the same shift every day. */
async function addWeek(wpd_code: string, shift: number) {
  // All seven days get the same shift, so that no result depends on the weekday on which the tests
  // run.
  const days = ['monday', 'tuesday', 'wednesday', 'thursday', 'friday', 'saturday', 'sunday']
  const week = Object.fromEntries(days.map((name) => [`wpd_${name}`, shift]))
  await hr.put('/api/WeeklyPattern/', { ...week, wpd_code, wpd_name1: 'Every day' })
}

/**
 * Numbers the codes of the schemes: OWN1, OWN2 and so on. With a scheme for each team, a holiday
 * of one test doesn't reach the members of another.
 */
let schemes = 0
/** People of a holiday scheme of their own who are planned for every day around today. */
async function plan(...members: Row[]) {
  const schem_code = `OWN${++schemes}`
  const { schem_id } = (await hr.put('/api/HolidayScheme/', { schem_code, schem_name: 'Own' })).body
  // The member's own fields are spread last, so a test can replace the scheme, for example by
  // null, or add a second week.
  const { ids, code } = await addTeam(
    hr,
    members.map((member) => ({ week: 'DAILY', emp_holiday_scheme: schem_id, ...member })),
  )
  // One day wider on both sides than what `told` shows. A test that needs days without a plan goes
  // beyond it, to day 4 or later.
  const conditions = { dateFrom: day(-3), dateTo: day(3) }
  const data = { employees: ids.map((emp_id) => ({ emp_id })), periodId: '5', conditions }
  expect((await hr.put('/api/WorkSchedule/Genarate', { workSchedules: { data } })).status).toBe(200)
  const planOf = async (id: number, date: string) => (await hr.get(`/api/WorkSchedule/${id}/${date}`)).body
  return {
    ids,
    code,
    holiday: { hol_code: schem_code, hol_name: 'Feast', hol_scheme_id: schem_id },
    planOf,
    /** Each one's days from the day before yesterday to the one after tomorrow: H for a holiday, w for a shift. */
    told: () =>
      Promise.all(
        ids.map(async (id) => {
          const plans = await Promise.all([-2, -1, 0, 1, 2].map((later) => planOf(id, day(later))))
          // A work day whose first shift doesn't start at 07:30 reads as "?", so a day given back
          // with wrong hours fails the comparison. A type not listed here adds no letter and
          // leaves the string shorter than five.
          const letters: Row = { 93: 'w', 98: 'H', 254: '-', 258: 'L' }
          return plans
            .map(({ ws_day_type1, ws_normal_start1 }) =>
              ws_day_type1 === 93 && ws_normal_start1 !== '07:30:00' ? '?' : letters[ws_day_type1],
            )
            .join('')
        }),
      ),
    // Clocks a whole shift, in and out. The offset +08:00 is that of `zone`, so 07:28 is sent as
    // 23:28 UTC of the day before. Codes count from 1: the first of `ids` is the one ending in
    // "-1".
    clock: (id: number, later: number) =>
      hr.put('/api/TimeSheet/Create', {
        type: 'qelkeyin',
        clocktimes: ['07:28', '16:31'].map((time) => ({
          data: {
            emp_code: `${code}-${ids.indexOf(id) + 1}`,
            datetime: new Date(`${day(later)}T${time}+08:00`).toISOString(),
          },
        })),
      }),
  }
}

it('a holiday that is entered late reaches whoever has not worked on it, and goes back when it was a mistake', async () => {
  const team = await plan({}, {}, {}, { emp_holiday_scheme: null })
  const [, worked, byHand] = team.ids as [number, number, number]
  // Both exceptions have to exist before the holiday is entered: a clock on yesterday, and a plan
  // changed by hand for tomorrow.
  await team.clock(worked, -1)
  await hr.put(`/api/WorkScheduleUpdate/${byHand}/${day(1)}`, {
    data: { ws_normal_start1: '07:30', ws_remark1: 'Guard' },
  })

  const entered = await hr.put('/api/Holiday/', { ...team.holiday, hol_datehols: day(-1), hol_datehols_to: day(1) })
  // The holiday runs from yesterday to tomorrow, the middle three letters. Whoever clocked keeps
  // yesterday, whoever was planned by hand keeps tomorrow, and the one without a scheme gets none.
  expect(await team.told()).toEqual(['wHHHw', 'wwHHw', 'wHHww', 'wwwww'])
  const nameOf = (place: number) => expect.stringContaining(`${team.code}-${place} `)
  // The first count is of people, not days: the strings above hold seven H, spread over three
  // members. The other notices name one member each, for the clock, the plan by hand and the
  // missing scheme.
  expect(entered.body.notice.map(({ values }: Row) => values)).toEqual([
    { count: 3 },
    { count: 1, names: nameOf(2) },
    { count: 1, names: nameOf(3) },
    { count: 1, names: nameOf(4) },
  ])

  const path = `/api/Holiday/${entered.body.hol_id}`
  // Nothing follows from a name, and what goes on being a holiday stays one.
  expect((await hr.put(path, { hol_name: 'Great Feast' })).body.notice).toBeUndefined()
  // Only the day after tomorrow is new. The member planned by hand gets it as well, while his
  // tomorrow stays a work day.
  await hr.put(path, { hol_datehols_to: day(2) })
  expect(await team.told()).toEqual(['wHHHH', 'wwHHH', 'wHHwH', 'wwwww'])

  // Days that are over are given back only by whoever says so.
  const moved = { hol_datehols: day(400), hol_datehols_to: day(400) }
  // Three members hold an H up to today; the second has just today's, as he worked yesterday.
  const question = { error: 'question', question: 'giveBack', values: { count: 3 } }
  // The parameter is sent empty: no answer is given yet, so the question comes back with status
  // 409, and the next line checks that the plans are untouched.
  expect(await hr.put(`${path}?answers=`, moved)).toMatchObject({ status: 409, body: question })
  expect(await team.told()).toEqual(['wHHHH', 'wwHHH', 'wHHwH', 'wwwww'])
  expect((await hr.put(`${path}?answers=giveBack=yes`, moved)).status).toBe(200)
  expect(await team.told()).toEqual(Array(4).fill('wwwww'))
  // `told` reads just the day type and the first start, so the rest and `ws_pattern` are checked
  // here on one day.
  expect(await team.planOf(team.ids[0]!, day(0))).toMatchObject({ ws_rest_start: '12:00:00', ws_pattern: 'w' })
  // Every other holiday would name him, too.
  await hr.put(`/api/Employee/${team.ids[3]}`, { emp_holiday_scheme: team.holiday.hol_scheme_id })
})

it("whose move is entered late has the days named on which he went by the new place's holidays already", async () => {
  const team = await plan({}, {}, {})
  // Entered before anyone clocks, because a day that has been worked on already would not become a
  // holiday, as the test above shows.
  await hr.put('/api/Holiday/', { ...team.holiday, hol_datehols: day(-2) })
  const { schem_id } = (await hr.put('/api/HolidayScheme/', { schem_code: `${team.code}N`, schem_name: 'North' })).body
  const north = { hol_code: `${team.code}N`, hol_name: 'Northern Feast', hol_scheme_id: schem_id }
  await hr.put('/api/Holiday/', { ...north, hol_datehols: day(-1) })
  const [, worked, stayed] = team.ids as [number, number, number]
  // The second member works on both days, the third just on the northern holiday, and the first on
  // neither.
  for (const later of [-2, -1]) await team.clock(worked, later)
  await team.clock(stayed, -1)
  const told = []
  for (const id of team.ids) {
    const { notice = [] } = (await hr.put(`/api/Employee/${id}`, { emp_holiday_scheme: schem_id })).body
    told.push(notice.flatMap(({ values }: { values: Row }) => values.days ?? []))
  }
  // The first was off on the northern holiday, though planned for work, and has that day named.
  // The second worked on the holiday of the old place, so that one is named. The third kept to the
  // old place's holidays, and nothing is named.
  expect(told).toEqual([[showDay(day(-1))], [showDay(day(-2))], []])
})

it.each<[string, (path: string) => Promise<unknown>]>([
  ['deleted', (path) => hr.delete(path)],
  ['switched off', (path) => hr.put(path, { hol_flag: 0 })],
  [
    'moved to next year',
    (path) => hr.put(`${path}?answers=giveBack=no`, { hol_datehols: day(365), hol_datehols_to: null }),
  ],
])('a holiday that is %s gives back the days to come, and none that is over', async (_, change) => {
  const team = await plan({})
  // Reaches from yesterday to the day after tomorrow, so that each change meets days on both sides
  // of today.
  const days = { hol_datehols: day(-1), hol_datehols_to: day(2) }
  const { hol_id } = (await hr.put('/api/Holiday/', { ...team.holiday, ...days })).body
  // Another one keeps its own day.
  await hr.put('/api/Holiday/', { ...team.holiday, hol_code: `${team.code}B`, hol_datehols: day(1) })
  await change(`/api/Holiday/${hol_id}`)
  // Yesterday and today stay holidays, tomorrow does because of the second holiday, and only the
  // day after tomorrow returns to work.
  expect(await team.told()).toEqual(['wHHHw'])
})

it('a holiday that moves away becomes a work day also for those whose hours of it are approved, and takes leave again', async () => {
  const team = await plan({}, { emp_firstname: 'Cim' }, { emp_firstname: 'Dee' })
  const [worked, away, waiting] = team.ids
  await hr.put('/api/ApprovalBudget/', { budget_emp_no: away, budget_approval_no: 1, budget_number: 5 })
  // The leave of today is to be covered by the holiday and to come back later. That of day 3 lies
  // outside what `told` shows, and is turned into a colleague's request below.
  for (const date of [day(0), day(3)]) {
    const days = { aprdt_start_date: date, aprdt_end_date: date }
    const data = { aprq_emp_request: away, aprdt_objective: 1, aprdt_description: 'Trip', ...days }
    await hr.put('/api/ApprovalRequest/Approver/Create', { data, weeks: [date, date] })
  }
  const { hol_id } = (
    await hr.put('/api/Holiday/', { ...team.holiday, hol_datehols: day(-1), hol_datehols_to: day(0) })
  ).body
  // Clocked after the holiday was entered, so yesterday stays an H although he worked on it.
  await team.clock(worked!, -1)
  const trading = test.service.companies.find(1)!
  await asService(test.service, trading, async ({ db }) => {
    // Written straight to the database: the hours of the first member become approved, and the
    // leave of day 3 becomes the third member's pending request for today.
    await db.run(sql`update thp_timesheet set time_approval_status = 1 where time_empid = ${worked}`)
    // A colleague's leave still waits for its approval.
    await db.run(sql`update approval_request_header set aprq_emp_request = ${waiting}, aprq_approval_status = 0,
      aprq_start_date = ${day(0)}, aprq_end_date = ${day(0)}
      where aprq_emp_request = ${away} and aprq_start_date = ${day(3)}`)
  })
  // Today is an H for the second member too: the holiday has taken the place of his approved
  // leave.
  expect(await team.told()).toEqual(['wHHww', 'wHHww', 'wHHww'])

  const moved = { hol_datehols: day(400), hol_datehols_to: null }
  const { body } = await hr.put(`/api/Holiday/${hol_id}?answers=giveBack=yes`, moved)
  // Approved leave returns as L, while the pending request leaves its day a work day. Both members
  // are still named in the notice below, which counts two.
  expect(await team.told()).toEqual(['wwwww', 'wwLww', 'wwwww'])
  expect(body.notice.map(({ values }: Row) => values)).toEqual([
    { count: 2, names: expect.stringMatching(/Cim.*Dee/) },
    // His approved hours stay until he submits them.
    { count: 1 },
  ])
})

it('whoever moves a holiday reads whose leave counts it now, and who keeps the former day since his week was copied', async () => {
  const team = await plan({ emp_firstname: 'Ann' }, { emp_firstname: 'Ben' }, {})
  const ask = async (place: number, from: number, to: number) => {
    const emp = team.ids[place]
    await hr.put('/api/ApprovalBudget/', { budget_emp_no: emp, budget_approval_no: 1, budget_number: 5 })
    const days = { aprdt_start_date: day(from), aprdt_end_date: day(to) }
    const data = { aprq_emp_request: emp, aprdt_objective: 1, aprdt_description: 'Trip', ...days }
    const { body } = await hr.put('/api/ApprovalRequest/Approver/Create', { data, weeks: [day(from), day(to)] })
    // Checked at once, since without the leave the notices expected further down could not appear.
    expect(body.status).toBe(true)
  }
  await ask(0, 1, 1)
  await ask(1, 2, 3)
  // Day 5 lies beyond the planned days, so the copy below writes the first plan for it. Though
  // sent as a work day, it comes out as a holiday.
  const { hol_id } = (await hr.put('/api/Holiday/', { ...team.holiday, hol_datehols: day(5) })).body
  const copy = { ws_employee: team.ids[2], ws_date: day(5), ws_day_type1: 93 }
  const times = { ws_normal_start1: '07:30', ws_normal_end1: '16:30' }
  await hr.put('/api/WorkSchedule/Flexible/Calendar/Copy', { data: [{ ...copy, ...times }] })
  expect(await team.planOf(team.ids[2]!, day(5))).toMatchObject({ ws_day_type1: dayTypes.holiday })

  const move = async (first: number, last: number) => {
    const days = { hol_datehols: day(first), hol_datehols_to: day(last) }
    return (await hr.put(`/api/Holiday/${hol_id}`, days)).body.notice.map(({ values }: Row) => values)
  }
  const copied = { count: 1, names: expect.stringContaining(`${team.code}-3 `) }
  // The third member is named for the copied day 5, which he keeps. All three get tomorrow as a
  // holiday, and Ann's leave is on that day.
  expect(await move(1, 1)).toEqual([copied, { count: 3 }, { count: 1, names: 'Ann' }])
  // Ann's day has been one before.
  expect(await move(1, 2)).toEqual([{ count: 3 }, { count: 1, names: 'Ben' }])
})

it('a holiday that was known beforehand gives back both shifts of its day, also to whoever has other weeks since', async () => {
  const evening = { wpt_start_time_start: '18:00', wpt_start_time_end: '20:00' }
  const { wpt_id } = (await hr.put('/api/TimePattern/', { wpt_code: 'EVE', wpt_name1: 'Evening', ...evening })).body
  await addWeek('EVENINGS', wpt_id)
  // Works two shifts a day, one by each week: DAILY from 07:30 and EVENINGS from 18:00.
  const team = await plan({ week2: 'EVENINGS' })
  const days = { hol_datehols: day(5), hol_datehols_to: day(6) }
  const { hol_id } = (await hr.put('/api/Holiday/', { ...team.holiday, ...days })).body
  const data = { employees: [{ emp_id: team.ids[0] }], periodId: '5', conditions: { dateFrom: day(5), dateTo: day(6) } }
  // Generated with the holiday already entered, so these plans are written as holidays from the
  // start and hold no shift that could simply be uncovered.
  await hr.put('/api/WorkSchedule/Genarate', { workSchedules: { data } })
  // With both weeks taken from his record, the shifts of day 6 can come back only by way of the
  // weeks noted in the plan itself.
  await hr.put(`/api/Employee/${team.ids[0]}`, { emp_workpattern_day: null, emp_workpattern_day2: null })
  await hr.put(`/api/Holiday/${hol_id}`, { hol_datehols_to: day(5) })
  const shifts = { ws_normal_start1: '07:30:00', ws_normal_start2: '18:00:00' }
  expect(await team.planOf(team.ids[0]!, day(6))).toMatchObject({ ws_day_type1: dayTypes.work, ...shifts })
})

it('whoever comes back has the holidays that were entered while he was away', async () => {
  const team = await plan({})
  const employee = `/api/Employee/${team.ids[0]}`
  // The order is the point: tomorrow's holiday is entered while he has left, so its H has to be
  // added when his plans come back.
  await hr.put(employee, { emp_dateresigned: day(0) })
  await hr.put('/api/Holiday/', { ...team.holiday, hol_datehols: day(1) })
  await hr.put(employee, { emp_dateresigned: null })
  expect(await team.told()).toEqual(['wwwHw'])
})

it('whoever is planned by hand for a holiday to come still is after an update, or once a backup is restored', async () => {
  const team = await plan({}, {})
  await hr.put('/api/Holiday/', { ...team.holiday, hol_datehols: day(1) })
  const [pattern] = (await hr.post('/api/TimePattern/', { wpt_code: 'WHS' })).body.data.rows
  const shift = { ws_day_type1: dayTypes.work, ...shiftFromPattern(shiftFields[0], pattern) }
  // A complete shift on a day that is a holiday already. The second member is left alone for
  // comparison, and his H must outlast the upgrade as well.
  await hr.put(`/api/WorkScheduleUpdate/${team.ids[0]}/${day(1)}`, { data: shift })
  expect(await team.told()).toEqual(['wwwww', 'wwwHw'])
  await upgradeCompany(test.service, test.service.companies.find(1)!, true)
  expect(await team.told()).toEqual(['wwwww', 'wwwHw'])
})

it('a generation names once whoever is planned to work on holidays as nobody has chosen his holiday scheme', async () => {
  const team = await plan({}, { emp_firstname: 'Imported', emp_holiday_scheme: null })
  await hr.put('/api/Holiday/', { ...team.holiday, hol_datehols: day(5) })
  const generate = async () => {
    const employees = team.ids.map((emp_id) => ({ emp_id }))
    // These days lie outside those that `plan` has generated, so the first run finds no plans
    // there and the second finds its own.
    const data = { employees, periodId: '5', conditions: { dateFrom: day(4), dateTo: day(6) } }
    return (await hr.put('/api/WorkSchedule/Genarate', { workSchedules: { data } })).body.notice
  }
  expect(await generate()).toMatchObject([{ values: { count: 1, names: 'Imported' } }])
  // The reply has no `notice` at all when there is nothing to tell: the days of the member without
  // a scheme now have plans, and he isn't named again.
  expect(await generate()).toBeUndefined()
})
