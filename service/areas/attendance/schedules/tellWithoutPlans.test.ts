/*
 * Hires workers whose last plans and clock times differ, has them all but one clock yesterday,
 * then runs the timed jobs and compares the stored notifications with the names expected. Plans
 * and clock times lie relative to today, so that each case falls on a known side of the 60 days
 * that the job looks back. The second half closes the gaps and expects the notice to vanish.
 */
import { afterAll, beforeAll, expect, it } from 'vitest'
import { addDays, showDay, todayIn } from '../../../../common/rules/businessDays.ts'
import { dayTypes } from '../../../../common/rules/plan.ts'
import type { Row } from '../../../core/call.ts'
import { runTimedJobs } from '../../../runTimedJobs.ts'
import { foundCompany } from '../../../testing/foundCompany.ts'
import { openTestService, type TestService } from '../../../testing/openTestService.ts'

let test: TestService
beforeAll(async () => {
  test = await openTestService()
})
afterAll(() => test.close())

it('tells HR who works without a plan though his week makes plans, until he has one', async () => {
  const admin = await foundCompany(test, 'UNPLANNED')
  const create = async (entity: string, record: Row) => (await admin.put(`/api/${entity}/`, record)).body
  const hours = { wpt_start_time_start: '09:00', wpt_start_time_end: '18:00' }
  const { wpt_id } = await create('TimePattern', { wpt_code: 'DAY', wpt_name1: 'Day', ...hours })
  const addWeek = async (wpd_code: string): Promise<number> =>
    (await create('WeeklyPattern', { wpd_code, wpd_name1: wpd_code, wpd_monday: wpt_id })).wpd_id
  const [week, season, unused] = [await addWeek('ALL'), await addWeek('SEASON'), await addWeek('UNUSED')]
  // Days are counted in the zone whose +08:00 the clock times below carry, so a clock time falls
  // on the day meant.
  const day = (away: number) => addDays(todayIn('Asia/Kuala_Lumpur'), away)
  const plan = async (employee: number, from: number, until: number) => {
    const conditions = { dateFrom: day(from), dateTo: day(until) }
    const data = { employees: [{ emp_id: employee, isChecked: true }], periodId: '5', conditions }
    const { status, body } = await admin.put('/api/WorkSchedule/Genarate', { workSchedules: { data } })
    expect(status).toBe(200)
    return body.notice
  }
  const hire = async (emp_firstname: string, emp_workpattern_day: number, plannedUntil?: number): Promise<number> => {
    const { emp_id } = await create('Employee', { emp_code: emp_firstname, emp_firstname, emp_workpattern_day })
    // Eight days contain each weekday, so the Monday that has a pattern is among them.
    if (plannedUntil !== undefined) await plan(emp_id, plannedUntil - 7, plannedUntil)
    return emp_id
  }
  const told = async () => {
    await runTimedJobs(test.service)
    const { data } = (await admin.get('/api/NotificationEvent/')).body
    return data.map(({ noti_figures }: Row) => JSON.parse(noti_figures as string) as unknown)
  }

  const ended = await hire('Aina', week, -2)
  // His planner does so on the first day of a week.
  await hire('Bala', week, -1)
  const begun = await hire('Chong', week)
  // The day off entered for the day before yesterday becomes the latest plan. As that one is not
  // generated, the job passes Devi over.
  const byHand = await hire('Devi', week, -3)
  const free = { ws_employee: byHand, ws_date: day(-2), ws_day_type1: dayTypes.dayOff }
  expect((await admin.post('/api/WorkScheduleCreate', free)).status).toBe(200)
  // No plan was ever generated from this week, so it doesn't count as one that makes plans.
  await hire('Eko', unused)
  // The foreman has always come and gone as he likes.
  await hire('Guna', week)
  // The boathouse was closed all winter, while its owner went on without a plan.
  const back = await hire('Hana', season, -90)
  await admin.put(`/api/Employee/${back}`, { emp_dateresigned: day(-89) })
  // Planned as long ago as Hana, but the first clock time after the last plan is 70 days old,
  // outside the 60 days; Hana's is yesterday's.
  await hire('Imran', season, -90)
  const clock = (emp_code: string, away: number) =>
    ['09:00', '18:00'].map((time) => ({ data: { emp_code, datetime: `${day(away)}T${time}:00+08:00` } }))
  const workers = ['Aina', 'Bala', 'Chong', 'Devi', 'Eko', 'Guna', 'Hana', 'Imran']
  const clocks = [...clock('Guna', -70), ...clock('Imran', -70), ...workers.flatMap((worker) => clock(worker, -1))]
  expect((await admin.put('/api/TimeSheet/Create', { type: 'qelkeyin', clocktimes: clocks })).status).toBe(200)
  // The owner never clocks.
  await hire('Fatimah', week)
  expect(await told()).toEqual([{ count: 3, names: 'Aina, Chong, Hana' }])

  expect(await plan(back, -1, 6)).toMatchObject([{ values: { names: `Hana ${showDay(day(-1))}` } }])
  // Until this date is stored, generating succeeds but answers a notice that names Hana; the same
  // call afterwards brings none.
  await admin.put(`/api/Employee/${back}`, { emp_daterejoined: day(-1) })
  for (const employee of [ended, begun, back]) expect(await plan(employee, -1, 6)).toBeUndefined()
  // The latest plans now end in six days, so no clock time follows them.
  expect(await told()).toEqual([])
})
