/*
 * Saves records through the HTTP service as a signed-in HR user and compares the notices in the
 * replies with days of the coming week. Work schedules are generated first, then a change to an
 * employee, a week, its hours or a holiday scheme should tell whose plans or leave no longer fit.
 * All tests share one service and its data, so each adds people of its own. Within a test the
 * order of steps matters, since a save is judged against what the former ones stored.
 */
import { afterAll, beforeAll, expect, it } from 'vitest'
import { addDays, mondayBefore, todayIn } from '../../../../common/rules/businessDays.ts'
import type { Row } from '../../../core/call.ts'
import { addTeam } from '../../../testing/addTeam.ts'
import { type Caller, openTestService, type TestService } from '../../../testing/openTestService.ts'

let test: TestService
let hr: Caller
beforeAll(async () => {
  test = await openTestService()
  hr = await test.signIn('hr')
})
afterAll(() => test.close())

/** Next week's Monday to Sunday. */
const monday = addDays(mondayBefore(todayIn('Asia/Kuala_Lumpur')), 7)
/**
 * Plans just the seven days from `monday`, which all lie ahead of today. Leave or shifts later
 * than that Sunday therefore meet no plan made here.
 */
const generate = async (ids: number[]) => {
  const conditions = { dateFrom: monday, dateTo: addDays(monday, 6) }
  const data = { employees: ids.map((emp_id) => ({ emp_id })), periodId: '5', conditions }
  expect((await hr.put('/api/WorkSchedule/Genarate', { workSchedules: { data } })).status).toBe(200)
}
const create = async (entity: string, record: Row) => (await hr.put(`/api/${entity}/`, record)).body
/**
 * Gives the values of the notices and not their texts. A reply without notices gives undefined,
 * which is how the tests assert that a save stays silent.
 */
const toldBy = async (path: string, record: Row) => {
  const { status, body } = await hr.put(`/api/${path}`, record)
  expect(status).toBe(200)
  return body.notice?.map(({ values }: Row) => values)
}
/**
 * Counts from 0 for Monday and turns the date round to the form that notices show: 2024-03-05
 * becomes 05/03/2024.
 */
const until = (day: number) => addDays(monday, day).split('-').reverse().join('/')

it('a save says who is still planned by the former week, hours or holidays, until they are generated anew', async () => {
  const hours = { wpt_start_time_start: '22:00', wpt_start_time_end: '06:00' }
  const { wpt_id } = await create('TimePattern', { wpt_code: 'LATE', wpt_name1: 'Late', ...hours })
  const { wpd_id } = await create('WeeklyPattern', { wpd_code: 'LATE', wpd_name1: 'Late', wpd_monday: wpt_id })
  const { schem_id } = await create('HolidayScheme', { schem_code: 'OWN', schem_name: 'Own' })
  const feast = { hol_code: 'F', hol_name: 'Feast', hol_scheme_id: schem_id, hol_datehols: addDays(monday, 2) }
  await create('Holiday', feast)
  const { ids } = await addTeam(hr, [{ week: 'OFFICE' }, { week: 'OFFICE' }, { emp_workpattern_day: wpd_id }])
  await generate(ids)
  const [moved, byHand, late] = ids as [number, number, number]

  expect(await toldBy(`Employee/${moved}`, { emp_nicname: 'Moves' })).toBeUndefined()
  // The weekend is free in both weeks.
  expect(await toldBy(`Employee/${moved}`, { emp_workpattern_day: wpd_id })).toEqual([{ count: 1, until: until(4) }])
  await generate([moved])
  // The feast lies on Wednesday, day 2, and is still planned by the week. The other days fit
  // already, as he was generated anew after his move.
  expect(await toldBy(`Employee/${moved}`, { emp_holiday_scheme: schem_id })).toEqual([{ count: 1, until: until(2) }])
  await generate([moved])

  expect(await toldBy(`TimePattern/${wpt_id}`, { wpt_name1: 'Nights' })).toBeUndefined()
  // Only Monday has this shift, so `until` is day 0. Two people work by the week by now, the one
  // who moved there and the one who began in it; the third still has the office week.
  expect(await toldBy(`TimePattern/${wpt_id}`, { wpt_start_time_end: '05:30' })).toEqual([
    { count: 2, until: until(0) },
  ])
  await generate([late])
  // Only one of the two was generated anew, but neither has a shift on the new Sunday, so both
  // count and the last day moves to 6.
  expect(await toldBy(`WeeklyPattern/${wpd_id}`, { wpd_sunday: wpt_id })).toEqual([{ count: 2, until: until(6) }])
  await generate(ids)
  // The same time written with seconds is no change of hours.
  expect(await toldBy(`TimePattern/${wpt_id}`, { wpt_start_time_end: '05:30:00' })).toBeUndefined()

  // Who is away meanwhile hears of it on his return.
  expect(await toldBy(`Employee/${moved}`, { emp_active: 0 })).toBeUndefined()
  expect(await toldBy(`TimePattern/${wpt_id}`, { wpt_start_time_end: '05:00' })).toEqual([
    { count: 1, until: until(6) },
  ])
  // His plans were made with the end at 05:30 and the hours changed while he was away, so Monday
  // and Sunday are both outdated.
  expect(await toldBy(`Employee/${moved}`, { emp_active: 1 })).toEqual([{ count: 1, until: until(6) }])

  // Without a week nothing renews them, and the weekend was free.
  expect(await toldBy(`Employee/${late}`, { emp_workpattern_day: null })).toEqual([{ until: until(6) }])
  expect(await toldBy(`Employee/${late}`, { emp_nicname: 'Late' })).toBeUndefined()

  // What a planner has set follows no week.
  for (let day = 0; day < 7; day++)
    await hr.put(`/api/WorkScheduleUpdate/${byHand}/${addDays(monday, day)}`, { data: { ws_remark1: 'Agreed' } })
  // Six days differ from the new week: Monday to Friday by their hours, and Sunday, which has a
  // shift there. Saturday is free in both. The notice lists five and shortens the rest to an
  // ellipsis.
  expect(await toldBy(`Employee/${byHand}`, { emp_workpattern_day: wpd_id })).toEqual([
    { days: `${[0, 1, 2, 3, 4].map(until).join(', ')}, …` },
  ])
})

it('whoever moves somebody reads which days he keeps from his former planner', async () => {
  const [shop, store] = await Promise.all(
    ['KEPT1', 'KEPT2'].map(
      async (code) => (await create('Department', { dept_code: code, dept_deptname: code })).dept_id,
    ),
  )
  const team = await addTeam(hr, [
    { emp_firstname: 'Fay', week: 'OFFICE', emp_deptid: null },
    { emp_firstname: 'Roster', emp_deptid: shop },
  ])
  const [id, byRoster] = team.ids as [number, number]
  await generate([id])
  const set = (day: number, data: Row) => hr.put(`/api/WorkScheduleUpdate/${id}/${addDays(monday, day)}`, { data })
  const stocktaking = { ws_day_type1: 93, ws_normal_start1: '11:00', ws_normal_end1: '20:00' }
  // On Monday only a remark is set, on Wednesday he is free, and on Sunday he comes.
  for (const [day, data] of [
    [0, { ws_remark1: 'Keys' }],
    [2, { ws_day_type1: 254 }],
    [6, stocktaking],
  ] as const)
    expect((await set(day, data)).status).toBe(200)

  // He had no department before, so there is no former planner whose days he could keep.
  expect(await toldBy(`Employee/${id}`, { emp_deptid: shop })).toBeUndefined()
  expect(await toldBy(`Employee/${id}`, { emp_nicname: 'Stays' })).toBeUndefined()
  // Monday isn't named: a remark leaves its day type and hours as the week has them. Wednesday and
  // Sunday differ from it.
  expect(await toldBy(`Employee/${id}`, { emp_deptid: store })).toEqual([{ days: `${until(2)}, ${until(6)}` }])
  // Without a week nothing would take the place of such days.
  await create('WorkSchedule', { ws_employee: byRoster, ws_date: monday, ...stocktaking })
  expect(await toldBy(`Employee/${byRoster}`, { emp_deptid: store })).toBeUndefined()
})

it('whoever frees a weekday reads whose leave takes it all the same, planned already or not', async () => {
  const [pattern] = (await hr.post('/api/TimePattern/', { limit: 1 })).body.data.rows
  const days = ['monday', 'tuesday', 'wednesday', 'thursday']
  const week = Object.fromEntries(days.map((day) => [`wpd_${day}`, pattern.wpt_id]))
  const { wpd_id } = await create('WeeklyPattern', { wpd_code: 'FOUR', wpd_name1: 'Four days', ...week })
  const { ids } = await addTeam(
    hr,
    ['Ann', 'Ben', 'Cay', 'Eve'].map((emp_firstname) => ({ emp_firstname, week: 'OFFICE' })),
  )
  // Eve has no plan ahead: his week changes with the season, when the last planned day is over.
  await generate(ids.slice(0, 3))
  // First and last day of each leave, counted from `monday`, in the order of the names above. The
  // new week frees Friday: day 4 for Ann and Eve, and day 11, a week later, for Ben. Cay's leave
  // ends on Thursday.
  const leaves = [
    [0, 4],
    [11, 11],
    [0, 3],
    [0, 4],
  ] as const
  for (const [place, [from, to]] of leaves.entries()) {
    const aprq_emp_request = ids[place]
    await create('ApprovalBudget', { budget_emp_no: aprq_emp_request, budget_approval_no: 1, budget_number: 5 })
    const [aprdt_start_date, aprdt_end_date] = [addDays(monday, from), addDays(monday, to)]
    const leave = { aprdt_objective: 1, aprdt_description: 'Trip', aprdt_start_date, aprdt_end_date }
    const sent = { data: { aprq_emp_request, ...leave }, weeks: [aprdt_start_date, aprdt_end_date] }
    expect((await hr.put('/api/ApprovalRequest/Approver/Create', sent)).body.status).toBe(true)
  }

  // The notice about leave comes last. Cay gets only one about his outdated plan, which has no
  // names, hence the undefined in his place.
  const told = await Promise.all(ids.map((id) => toldBy(`Employee/${id}`, { emp_workpattern_day: wpd_id })))
  expect(told.map((notices) => notices.at(-1).names)).toEqual([
    `Ann ${until(4)}`,
    `Ben ${until(11)}`,
    undefined,
    `Eve ${until(4)}`,
  ])
  await generate(ids)
  // The first notice is about outdated plans, the second about leave. Ben is missing since his
  // leave takes only a Friday, and Ann's Friday isn't named again because this change doesn't free
  // it.
  const [, freed] = await toldBy(`WeeklyPattern/${wpd_id}`, { wpd_wednesday: null, wpd_thursday: null })
  const both = `${until(2)} - ${until(3)}`
  expect(freed).toEqual({ names: `Ann ${both}, Cay ${both}, Eve ${both}` })
})

it('whoever moves somebody to other holidays reads which of them his leave still takes', async () => {
  const schemes: number[] = []
  // A Tuesday in both branches, and a Thursday and a Saturday in the new one alone.
  for (const [code, days] of Object.entries({ HERE: [1], THERE: [1, 3, 5] })) {
    const { schem_id } = await create('HolidayScheme', { schem_code: code, schem_name: code })
    schemes.push(schem_id)
    for (const day of days) {
      const holiday = { hol_code: code + day, hol_name: 'Feast', hol_scheme_id: schem_id }
      await create('Holiday', { ...holiday, hol_datehols: addDays(monday, day) })
    }
  }
  const [here, there] = schemes
  const mover = { emp_firstname: 'Dan', week: 'OFFICE', emp_holiday_scheme: here }
  const [id] = (await addTeam(hr, [mover])).ids
  await create('ApprovalBudget', { budget_emp_no: id, budget_approval_no: 1, budget_number: 9 })
  const [aprdt_start_date, aprdt_end_date] = [monday, addDays(monday, 6)]
  const leave = { aprdt_objective: 1, aprdt_description: 'Trip', aprdt_start_date, aprdt_end_date }
  const sent = { data: { aprq_emp_request: id, ...leave }, weeks: [aprdt_start_date, aprdt_end_date] }
  expect((await hr.put('/api/ApprovalRequest/Approver/Create', sent)).body.status).toBe(true)

  // The new scheme adds Thursday and Saturday. Tuesday was a holiday before, and Saturday is free
  // in the office week anyway, which leaves day 3.
  expect(await toldBy(`Employee/${id}`, { emp_holiday_scheme: there })).toEqual([{ names: `Dan ${until(3)}` }])
  // Moving back only takes holidays away, so no day of the leave becomes one.
  expect(await toldBy(`Employee/${id}`, { emp_holiday_scheme: here })).toBeUndefined()
})
