/*
 * Checks what becomes of plans, leave and used budget days when an employee's dates of joining,
 * leaving and return, or his active flag, are changed, and above all that taking back a mistake
 * restores them. The tests share one service and its database, so each hires people of its own
 * through hire, whose result carries the calls to change, clock and grant leave and to read back
 * the outcome. Days are written as offsets from today: -1 is yesterday, 0 today. Expected plans
 * are strings of such offsets, compared as a whole, so that a day too many fails as well as a
 * missing one.
 */
import { afterAll, beforeAll, expect, it } from 'vitest'
import { addDays } from '../../../common/rules/businessDays.ts'
import type { Row } from '../../core/call.ts'
import { addTeam } from '../../testing/addTeam.ts'
import { today } from '../../testing/bookkeeping.ts'
import { type Approvals, openApprovals } from '../../testing/openApprovals.ts'
import { openTestService, type TestService } from '../../testing/openTestService.ts'
import { differencesOf, snapshotOf } from '../../testing/snapshotOf.ts'
import { upgradeCompany } from '../companies/upgradeCompany.ts'

let test: TestService
let a: Approvals
// The approvals are opened on the running service, so the service has to come first.
beforeAll(async () => {
  test = await openTestService()
  a = await openApprovals(test)
})
afterAll(() => test.close())

const day = (later: number) => addDays(today(), later)
/**
 * Turns 2025-03-09 into 09/03/2025, the form in which notices and questions show a day.
 */
const shown = (later: number) => day(later).split('-').reverse().join('/')

/** Somebody planned from six days ago on, with ten days of leave. */
async function hire(member: Row = {}) {
  const { hr } = a.as
  const { ids, code } = await addTeam(hr, [{ week: 'OFFICE', ...member }])
  const [id] = ids as [number]
  const period = { periodId: '5', conditions: { dateFrom: day(-6), dateTo: day(6) } }
  // A test may pass other dates to plan beyond day 6; without them the period of the hiring is
  // generated again.
  const generate = (conditions = period.conditions) =>
    hr.put('/api/WorkSchedule/Genarate', {
      workSchedules: { data: { employees: [{ emp_id: id }], ...period, conditions } },
    })
  await generate()
  // The week has free days: these two are worked whatever weekday today is.
  for (const later of [-2, 2]) await hr.put(`/api/WorkSchedule/${id}/${day(later)}`, office)
  const budget = await a.addBudget(10, { budget_emp_no: id })
  return {
    generate,
    // The answers are a query string such as '?answers=isAbsent=yes'. Without one the server saves
    // without asking, which is what the other tests rely on.
    change: (values: Row, answers = '') => hr.put(`/api/Employee/${id}${answers}`, values),
    clock: (later: number) =>
      hr.put('/api/TimeSheet/Create', {
        type: 'qelkeyin',
        clocktimes: [{ data: { emp_code: `${code}-1`, datetime: `${day(later)}T08:58+08:00` } }],
      }),
    // Returns the message rather than the status, so that a refusal can be told by its words.
    // Leave takes every day of its range, free days too: -5 to -2 uses 4 whatever the weekday.
    grant: async (start: number, end: number, more: Row = {}): Promise<string> => {
      const [leave] = a.leave(0, day(start), day(end), more).appRqDetail
      const data = { aprq_emp_request: id, ...leave }
      return (await hr.put('/api/ApprovalRequest/Approver/Create', { data, weeks: [day(-6), day(6)] })).body.message
    },
    used: async () =>
      (await a.query(`select budget_used from approval_budget where budget_no = ${budget}`))[0].budget_used,
    /** How many days from today on, or before, he is planned. */
    planned: async () => {
      // Reads just the plans in force. Those set aside by a leaving date stay in the table under
      // another delete flag, from which they can come back.
      const plans =
        await a.query(`select ws_date from thp_workschedule where ws_employee = ${id} and ws_sys_delete_flag = 0
        order by ws_date`)
      // Dates without a time are parsed as midnight UTC, so the difference is a whole number of
      // days even across a change of the clocks.
      return plans.map(({ ws_date }) => (Date.parse(ws_date) - Date.parse(today())) / 86_400_000).join(' ')
    },
    /** On which days from today on, or before, his leave begins in the report of what was worked. */
    reported: async () => {
      const report = { employee: id, dateFrom: day(-6), dateTo: day(6) }
      const { leaves } = (await hr.post('/api/TimeSheet/ActualAnalysis', report)).body
      return leaves.map((leave: any) => (Date.parse(leave.aprdt_start_date) - Date.parse(today())) / 86_400_000)
    },
    requests: () =>
      a.query(`select aprq_no from approval_request_header where aprq_emp_request = ${id} order by aprq_no`),
  }
}
const office = { ws_day_type1: 93, ws_normal_start1: '09:00', ws_normal_end1: '18:00' }
/**
 * These tables grow with every change, also with one that takes another back, so a comparison of
 * before and after has to pass over them.
 */
const logs = { without: ['audit_header', 'audit_detail', 'approval_budget_log'] }
/**
 * Free days have a plan too, so a full period lists all thirteen days.
 */
const all = '-6 -5 -4 -3 -2 -1 0 1 2 3 4 5 6'

it('ends plans and leave from that day on, save for days that were clocked, and a mistake leaves nothing behind', async () => {
  const one = await hire()
  await one.clock(-1)
  await one.grant(-5, -2)
  await one.grant(2, 2, { aprdt_time_options: 1 })
  const before = await snapshotOf(test)
  // Four whole days from -5 to -2 and half a day on 2 make 4.5.
  expect([await one.used(), await one.planned(), await one.reported()]).toEqual([4.5, all, [-5, 2]])

  await one.change({ emp_dateretired: day(-3) })
  // The leaving date is the first day away. Of the leave, -5 and -4 remain, hence 2 used days. Of
  // the plans, -3 and -2 go, but -1 stays because it was clocked.
  expect([await one.used(), await one.planned(), await one.reported()]).toEqual([2, '-6 -5 -4 -1', [-5]])
  expect(await one.grant(4, 4)).toBe('The employment ends before this leave begins.')
  await one.change({ emp_dateretired: null, emp_dateresigned: day(3) })
  // Both dates change in one call. Leaving on 3 still lets the half day on 2 count, so all 4.5
  // days are used again.
  expect([await one.used(), await one.planned()]).toEqual([4.5, '-6 -5 -4 -3 -2 -1 0 1 2'])
  await one.change({ emp_dateresigned: null })
  // Beyond used days and plans, the whole database must be as it was before the first date was
  // entered.
  expect(differencesOf(before, await snapshotOf(test), logs)).toEqual([])
})

it('gives leave back only once that is cancelled meanwhile, and its day is worked if he stays', async () => {
  const one = await hire()
  await one.grant(1, 4)
  await one.change({ emp_dateresigned: day(2) })
  // Leave from 1 to 4 is cut to day 1 by leaving on day 2. The request itself remains, and
  // cancelling it below has to give back that one day and not four.
  expect(await one.used()).toBe(1)
  const [{ aprq_no }] = await one.requests()
  const cancel = await a.as.hr.put('/api/ApprovalRequest/CancelLeaveApprove', { aprq_no })
  expect([cancel.status, await one.used()]).toEqual([200, 0])
  await one.change({ emp_dateresigned: null })
  expect([await one.used(), await one.planned()]).toEqual([0, all])
  // The employee is found through the request. Days 2 to 4 were set aside as leave before it was
  // cancelled, so they must not return with the type they had then.
  const types = await a.query(`select ws_day_type1 from thp_workschedule where ws_day_type1 = 258
    and ws_employee = (select aprq_emp_request from approval_request_header where aprq_no = ${aprq_no})`)
  expect(types).toEqual([])
})

it('keeps the budget of leave that its employee may take after all, also where he has taken more than he has by then', async () => {
  const one = await hire()
  await one.grant(1, 6)
  await one.change({ emp_dateresigned: day(1) })
  // With leaving on day 1 nothing of the leave counts, so the budget is the one of the newest
  // request that has no used days.
  const [{ budget_no }] =
    await a.query(`select budget_no from approval_request_header join approval_budget using (budget_no)
    where budget_used = 0 order by aprq_no desc limit 1`)
  const path = `/api/ApprovalBudget/${budget_no}`
  // The budget shows no used days, yet the leave would need it again if the date were cleared, so
  // deleting it is refused.
  expect((await a.as.hr.delete(path)).status).toBe(409)
  await one.grant(-6, 0)
  await one.change({ emp_dateresigned: null })
  // Seven days from -6 to 0 fitted into the 10 while the later leave didn't count. Clearing the
  // date adds its six days, and 13 are used.
  expect(await one.used()).toBe(13)
  // Switching off is allowed with the balance at 10 - 13 = -3. A new number is held to the used
  // days: 12 is refused and 13 leaves exactly 0.
  expect((await a.as.hr.put(path, { budget_flag: 0 })).body).toMatchObject({ budget_flag: 0, budget_balance: -3 })
  expect((await a.as.hr.put(path, { budget_number: 12 })).status).toBe(400)
  expect((await a.as.hr.put(path, { budget_number: 13 })).body.budget_balance).toBe(0)
})

it('leaves the days between a first leaving and the return alone, once he leaves again or the old date is cleared', async () => {
  const one = await hire()
  await one.grant(-5, -2)
  await one.change({ emp_dateresigned: day(-4) })
  await one.change({ emp_daterejoined: day(-1) })
  // Away from -4 to -2: of the leave only day -5 counts, and plans go on from -1.
  const away = [1, '-6 -5 -1 0 1 2 3 4 5 6']
  expect([await one.used(), await one.planned()]).toEqual(away)
  await one.change({ emp_dateresigned: null })
  expect([await one.used(), await one.planned()]).toEqual(away)
  await one.change({ emp_dateresigned: day(3) })
  expect([await one.used(), await one.planned()]).toEqual([1, '-6 -5 -1 0 1 2'])
  // Clearing both dates says that he never left, so the gap is filled and the leave counts its 4
  // days again.
  await one.change({ emp_dateresigned: null, emp_daterejoined: null })
  expect([await one.used(), await one.planned()]).toEqual([4, all])
})

it('leaves each time away alone where somebody comes every season, whatever is changed afterwards', async () => {
  const one = await hire()
  await one.grant(-5, -5)
  await one.change({ emp_dateresigned: day(-5) })
  await one.change({ emp_daterejoined: day(-4) })
  await one.change({ emp_dateresigned: day(-3) })
  // Day -5 belongs to the first time away, and its date has since been overwritten by -3. It must
  // stay empty all the same, and so must the leave on it.
  expect([await one.used(), await one.planned()]).toEqual([0, '-6 -4'])
  await one.change({ emp_daterejoined: day(-1) })
  const here = [0, '-6 -4 -1 0 1 2 3 4 5 6']
  expect([await one.used(), await one.planned()]).toEqual(here)
  // Going inactive and back sets plans aside and restores them, which must not bring back those of
  // the earlier times away.
  await one.change({ emp_active: 0 })
  await one.change({ emp_active: 1 })
  expect([await one.used(), await one.planned()]).toEqual(here)
  await one.change({ emp_dateresigned: day(1) })
  await one.change({ emp_daterejoined: day(3) })
  // Three gaps now stand side by side: -5, then -3 and -2, then 1 and 2. The employee's own dates
  // tell of the last one only.
  expect([await one.used(), await one.planned()]).toEqual([0, '-6 -4 -1 0 3 4 5 6'])
})

it('asks before a leaving date that is taken out makes somebody absent for the time since', async () => {
  const one = await hire()
  await one.change({ emp_dateresigned: day(-2) })
  const gone = await one.planned()
  // Even an empty answer list makes the server ask, while leaving out the query doesn't.
  const save = (values: Row, answer = '') => one.change(values, `?answers=${answer}`)
  expect((await save({ emp_dateresigned: null })).body).toMatchObject({
    question: 'isAbsent',
    values: { from: shown(-2) },
  })
  // Answering no ends in a conflict, and the plans must be just as they were.
  expect((await save({ emp_dateresigned: null }, 'isAbsent=no')).status).toBe(409)
  expect(await one.planned()).toBe(gone)
  // Giving the return in the same call settles the question, so nothing is asked and -2 and -1
  // stay empty.
  expect((await save({ emp_dateresigned: null, emp_daterejoined: day(0) })).status).toBe(200)
  expect(await one.planned()).toBe('-6 -5 -4 -3 0 1 2 3 4 5 6')
  // Whoever enters the return itself, even late, has said what is meant.
  expect((await save({ emp_daterejoined: day(-2) })).status).toBe(200)
  expect(await one.planned()).toBe(all)
  await one.change({ emp_dateresigned: day(-2), emp_daterejoined: null })
  expect((await save({ emp_dateresigned: null }, 'isAbsent=yes')).status).toBe(200)
  expect(await one.planned()).toBe(all)
})

it('tells that whoever stays after all was passed over when his colleagues were planned', async () => {
  const { wpt_id } = (await a.as.hr.get('/api/SelectOptions/TimePattern')).body.data[0]
  const days = ['sunday', 'monday', 'tuesday', 'wednesday', 'thursday', 'friday', 'saturday']
  // Every weekday is worked in this week, so the counts below don't depend on the day on which the
  // test runs.
  const week = {
    wpd_code: 'DAILY',
    wpd_name1: 'Daily',
    ...Object.fromEntries(days.map((day) => [`wpd_${day}`, wpt_id])),
  }
  expect((await a.as.hr.put('/api/WeeklyPattern/', week)).status).toBe(200)
  const [one, colleague] = [await hire({ week: 'DAILY' }), await hire({ week: 'DAILY' })]
  const told = async (values: Row) => (await one.change(values)).body.notice?.map(({ values }: any) => values)
  await one.change({ emp_dateresigned: day(5) })
  // Generated while his leaving date is 5, the period gives plans to the colleague alone. It is
  // against those that his own days are found missing.
  for (const each of [one, colleague]) await each.generate({ dateFrom: day(7), dateTo: day(12) })
  // Leaving on 9 instead of 5 makes him miss 7 and 8, hence a count of 2. The second notice names
  // his last day, the one before the leaving date.
  expect(await told({ emp_dateresigned: day(9) })).toEqual([
    { count: 2, from: shown(7), until: shown(8) },
    { day: shown(8) },
  ])
  expect(await told({ emp_dateresigned: null })).toEqual([{ count: 6, from: shown(7), until: shown(12) }])
  // Once he is planned for these days too, a further change has nothing left to tell.
  await one.generate({ dateFrom: day(7), dateTo: day(12) })
  expect(await told({ emp_datejoined: day(-6) })).toBeUndefined()
})

it('plans whoever comes back only from his return on, though his old leaving date is cleared with it', async () => {
  const one = await hire()
  await one.grant(1, 1)
  await one.change({ emp_dateresigned: day(-3) })
  await one.change({ emp_dateresigned: null, emp_daterejoined: day(4) })
  const from = [0, '-6 -5 -4 4 5 6']
  expect([await one.used(), await one.planned()]).toEqual(from)
  // The old leaving date is gone by now, so generating again must still know not to plan the days
  // from -3 to 3.
  await one.generate()
  expect([await one.used(), await one.planned()]).toEqual(from)
})

it('leaves the time away alone where a return stands as the date of joining, and names the last day of who leaves', async () => {
  const one = await hire({ emp_datejoined: day(-6) })
  await one.clock(-6)
  await one.grant(-3, -2)
  const told = async (values: Row) => {
    const { notice = [] } = (await one.change(values)).body
    // Notices that name no day are dropped, which leaves those about the last day.
    return notice.flatMap(({ values }: any) => values.day ?? [])
  }
  expect(await told({ emp_dateresigned: day(-4) })).toEqual([shown(-5)])
  expect([await one.used(), await one.planned()]).toEqual([0, '-6 -5'])
  // The new joining date stands for a return here. The clock on -6 shows that he had begun before,
  // so -6 and -5 stay, and the days from -4 to 1 remain empty.
  expect(await told({ emp_dateresigned: null, emp_datejoined: day(2) })).toEqual([])
  expect([await one.used(), await one.planned()]).toEqual([0, '-6 -5 2 3 4 5 6'])
  expect(await told({ emp_dateretired: day(4), emp_nicname: 'Ray' })).toEqual([shown(3)])
  // A change that leaves the dates alone doesn't tell the last day once more.
  expect(await told({ emp_nicname: 'Roy' })).toEqual([])
  expect([await one.used(), await one.planned()]).toEqual([0, '-6 -5 2 3'])
})

it('keeps the past plans of who is only set inactive, and brings one back for a clock that comes late', async () => {
  const one = await hire()
  await one.change({ emp_active: 0 })
  // Setting him inactive takes away the days after today; today itself stays.
  expect(await one.planned()).toBe('-6 -5 -4 -3 -2 -1 0')
  const before = await snapshotOf(test)
  await one.change({ emp_dateresigned: day(-4) })
  expect(await one.planned()).toBe('-6 -5')
  await one.change({ emp_dateresigned: null })
  expect(differencesOf(before, await snapshotOf(test), logs)).toEqual([])

  await one.change({ emp_active: 1, emp_dateresigned: day(-4) })
  await one.clock(-2)
  // Day -2 lies after the leaving date, but the clock shows that he was there, so its plan returns
  // alone.
  expect(await one.planned()).toBe('-6 -5 -2')
  await one.change({ emp_dateresigned: null })
  expect(await one.planned()).toBe(all)
})

it('pays the leave that is left to somebody until his last day, though he is set inactive before', async () => {
  const one = await hire()
  await one.grant(2, 2)
  const worked = '-6 -5 -4 -3 -2 -1 0'
  const after = async (values: Row) => {
    await one.change(values)
    return [await one.used(), await one.planned()]
  }
  // Of the days ahead only 2 stays planned, as leave, since it lies before the leaving date of 4.
  // Leaving on 1 takes that away too, and the used day with it.
  expect(await after({ emp_active: 0, emp_dateresigned: day(4) })).toEqual([1, `${worked} 2`])
  expect(await after({ emp_dateresigned: day(1) })).toEqual([0, worked])
  expect(await after({ emp_dateresigned: day(4) })).toEqual([1, `${worked} 2`])
  // Without a date he has left already.
  expect(await after({ emp_dateresigned: null })).toEqual([1, worked])
  expect(await after({ emp_dateretired: day(3) })).toEqual([1, `${worked} 2`])
  expect(await after({ emp_dateretired: null, emp_active: 1 })).toEqual([1, all])
})

it('plans an inactive employee for leave alone that is approved by then, and for no work once it is cancelled', async () => {
  const one = await hire()
  await one.change({ emp_active: 0, emp_dateresigned: day(4) })
  await one.grant(2, 2)
  const worked = '-6 -5 -4 -3 -2 -1 0'
  // Here the leave is granted after he was set inactive, and must give the same result as leave
  // that was there before.
  expect([await one.used(), await one.planned()]).toEqual([1, `${worked} 2`])
  const [{ aprq_no }] = await one.requests()
  expect((await a.as.hr.put('/api/ApprovalRequest/CancelLeaveApprove', { aprq_no })).status).toBe(200)
  expect([await one.used(), await one.planned()]).toEqual([0, worked])
  await one.change({ emp_active: 1, emp_dateresigned: null })
  // Day 2 comes back with the other days, though its leave was cancelled in the meantime.
  expect(await one.planned()).toBe(all)
})

it('misses nobody on the days before he began, once his first day is corrected', async () => {
  const one = await hire({ emp_datejoined: day(-6) })
  const before = await snapshotOf(test)
  await one.change({ emp_datejoined: day(-2) })
  expect(await one.planned()).toBe('-2 -1 0 1 2 3 4 5 6')
  await one.change({ emp_datejoined: day(-6) })
  expect(differencesOf(before, await snapshotOf(test), logs)).toEqual([])
  // Whoever has clocked before had begun: his first day is now that of his return.
  await one.clock(-4)
  await one.change({ emp_datejoined: day(1) })
  // The clock on -4 is where his work is known to have begun, so -6 and -5 go, while the days from
  // -4 on stay in spite of a first day of 1.
  expect(await one.planned()).toBe('-4 -3 -2 -1 0 1 2 3 4 5 6')
})

it('lets HR enter the plan of a day that passed while its employee was inactive', async () => {
  const one = await hire()
  await one.change({ emp_active: 0 })
  // A week has gone by.
  const [{ ws_employee }] = await a.query(`update thp_workschedule set ws_date = '${day(-7)}'
    where ws_date = '${day(1)}' and ws_sys_delete_flag = 3 returning ws_employee`)
  await one.change({ emp_active: 1 })
  // Day 1 is missing because its row was moved to -7. That day isn't brought back by itself, since
  // he was inactive when it passed.
  expect(await one.planned()).toBe('-6 -5 -4 -3 -2 -1 0 2 3 4 5 6')
  expect((await a.as.hr.put('/api/WorkSchedule/', { ws_employee, ws_date: day(-7), ...office })).status).toBe(200)
  expect(await one.planned()).toBe('-7 -6 -5 -4 -3 -2 -1 0 2 3 4 5 6')
})

it('counts leave again of who was set inactive for being away, and tells before that it no longer does', async () => {
  const one = await hire()
  await one.grant(2, 2)
  // Two ways of being away in turn: a return after the leave, then inactive without a return.
  // Either must tell that the leave up to day 2 no longer counts.
  for (const away of [{ emp_daterejoined: day(3) }, { emp_daterejoined: null, emp_active: 0 }])
    expect((await one.change(away)).body.notice.at(-1).values).toEqual({ until: shown(2) })
  // Two weeks have gone by.
  const [{ ws_employee }] = await a.query(`update thp_workschedule set ws_date = ws_date - 14
    where ws_employee = (select max(ws_employee) from thp_workschedule) and ws_sys_delete_flag = 3 returning ws_employee`)
  await a.query(`update approval_request_header set aprq_start_date = aprq_start_date - 14,
    aprq_end_date = aprq_end_date - 14 where aprq_emp_request = ${ws_employee}`)
  await one.change({ emp_active: 1 })
  // Leave and plans were moved back by 14 days, so day 2 is now -12. It returns as leave and
  // counts again, but the working days around it, which passed while he was inactive, don't.
  expect([await one.used(), await one.planned()]).toEqual([1, '-12 -6 -5 -4 -3 -2 -1 0'])
})

it('leaves plans as they are over an upgrade, and a mistaken date still brings them back after it', async () => {
  // One has a gap before his return, the other a first day that was set too late. An upgrade must
  // neither fill the first nor lose what is needed to undo the second.
  const [back, late] = [await hire(), await hire({ emp_datejoined: day(-6) })]
  await back.change({ emp_dateresigned: day(-3) })
  await back.change({ emp_dateresigned: null, emp_daterejoined: day(4) })
  await late.change({ emp_datejoined: day(-2) })
  const company = test.service.companies.list('DEMO').find(({ name }) => name === 'Kestrova Trading')!
  const before = await snapshotOf(test)
  expect(await upgradeCompany(test.service, company, true)).toBe(true)
  expect(differencesOf(before, await snapshotOf(test), logs)).toEqual([])
  await late.change({ emp_datejoined: day(-6) })
  expect(await late.planned()).toBe(all)
})
