import { afterAll, beforeAll, expect, it } from 'vitest'
import { raw, sql } from '../../database/sql.ts'
import { openOldCompany } from '../../testing/openOldCompany.ts'
import { type Caller, openTestService, type TestService } from '../../testing/openTestService.ts'

let tested: TestService
let old: Awaited<ReturnType<typeof openOldCompany>>
beforeAll(async () => {
  tested = await openTestService()
  old = await openOldCompany(tested, sql`${left}; ${saved}; ${mistaken}`)
})
afterAll(() => tested.close())

/**
 * What the older version left: on the 23rd the last clock was chosen as the out of the shift too, on the 22nd the second
 * shift was lost, the 21st is approved, and the generated day of the 28th lies under leave. Somebody who has left is
 * still planned, and a night of January has lost its out to the day after. On two days of March, the second approved,
 * somebody was called back and paid for the time between; on the third HR emptied a time before the right one came, and
 * the fourth ended after midnight.
 */
const left = raw(`
  update thp_timesheet set time_checkout = '2026-12-23T13:00Z', time_checkout_last_mod_by = 1, time_roundedtime = 11
    where time_empid = 2 and time_checkdate = '2026-12-23';
  update thp_timesheet set time_roundedtime = 9.5, time_approval_status = 1, time_ot_checkin = '2026-12-21T10:28Z'
    where time_empid = 2 and time_checkdate = '2026-12-21';
  update thp_workschedule set ws_normal_start1 = '08:00', ws_normal_end1 = '16:00', ws_rest_start = null,
    ws_rest_end = null, ws_normal_start2 = '16:30', ws_normal_end2 = '22:00'
    where ws_employee = 3 and ws_date = '2026-12-22';
  insert into thp_timesheet (time_id, time_empid, time_checkdate, time_checkin, time_checkout, time_checkout2)
    values (90, 3, '2026-12-22', '2026-12-22T00:00Z', '2026-12-22T08:10:05Z', '2026-12-22T14:00Z');
  insert into thp_rawtimesheet (clock_no, clock_id, clock_empid, clock_date, clock_time)
    select 900 + place, 90, 3, '2026-12-22', time::time
    from unnest(array['00:00', '08:10:05', '08:10:25', '14:00']) with ordinality clocks (time, place);
  insert into thp_workpattern_day (wpd_id, wpd_code, wpd_monday) values (90, 'W', 91);
  insert into thp_workschedule (ws_employee, ws_date, ws_pattern, ws_day_type1, ws_schedule, ws_timepattern_regular)
    values (2, '2026-12-28', 'd', 258, 90, 91), (3, '2026-12-28', 'd', 258, 90, 92);
  insert into thp_workschedule (ws_employee, ws_date, ws_pattern, ws_day_type1)
    select emp_id, '2099-01-01', 'w', 254 from thp_employee;
  insert into thp_workschedule (ws_employee, ws_date, ws_day_type1, ws_normal_start1, ws_normal_end1)
    values (3, '2026-01-05', 93, '19:00', '07:00'), (3, '2026-01-06', 93, '07:00', '16:00');
  insert into thp_timesheet (time_id, time_empid, time_checkdate, time_checkin)
    values (91, 3, '2026-01-05', '2026-01-05T11:00Z'), (92, 3, '2026-01-06', '2026-01-05T23:04Z');
  insert into thp_rawtimesheet (clock_no, clock_id, clock_empid, clock_date, clock_time)
    values (911, 91, 3, '2026-01-05', '11:00'), (912, 92, 3, '2026-01-05', '23:04');
  insert into thp_workschedule (ws_employee, ws_date, ws_day_type1, ws_normal_start1, ws_normal_end1)
    select 3, date, 93, '09:00', '18:00' from generate_series('2026-03-02'::date, '2026-03-05', '1 day') date;
  insert into thp_timesheet (time_id, time_empid, time_checkdate, time_checkin, time_checkin_last_mod_by, time_checkout,
      time_roundedtime, time_approval_status)
    values (93, 3, '2026-03-02', '2026-03-02T01:00Z', null, '2026-03-02T15:00Z', 14, null),
      (94, 3, '2026-03-03', '2026-03-03T01:00Z', null, '2026-03-03T15:00Z', 14, 1),
      (95, 3, '2026-03-04', null, 1, '2026-03-04T10:00Z', 0, null),
      (96, 3, '2026-03-05', '2026-03-05T01:00Z', null, null, 0, null),
      (97, 3, '2026-03-06', '2026-03-05T16:30Z', null, null, 0, null);
  insert into thp_rawtimesheet (clock_no, clock_id, clock_empid, clock_date, clock_time)
    select 920 + place, sheet, 3, '2026-03-02'::date + sheet - 93, time::time from unnest(
      array[93, 93, 93, 93, 94, 94, 94, 94, 95, 95, 95, 96],
      array['01:00', '10:00', '13:00', '15:00', '01:00', '10:00', '13:00', '15:00', '00:10', '01:00', '10:00', '01:00'])
      with ordinality clocks (sheet, time, place);
  insert into thp_rawtimesheet (clock_no, clock_id, clock_empid, clock_date, clock_time)
    values (940, 97, 3, '2026-03-05', '16:30')`)

/** A leaving date that was a mistake took three plans away. On the second day he clocked in; the last is still to come. */
const mistaken = raw(`
  insert into thp_workschedule (ws_employee, ws_date, ws_pattern, ws_day_type1, ws_normal_start1, ws_normal_end1,
      ws_sys_delete_flag)
    select 2, day, 'd', 93, '09:00', '18:00', 2
    from (values ('2026-09-02'::date), ('2026-09-03'), ('2099-02-02')) days (day);
  insert into thp_timesheet (time_id, time_empid, time_checkdate, time_checkin)
    values (99, 2, '2026-09-03', '2026-09-03T01:00Z');
  insert into thp_rawtimesheet (clock_no, clock_id, clock_empid, clock_date, clock_time)
    values (990, 99, 2, '2026-09-03', '01:00')`)

/**
 * Three days of a week pattern were saved by hand: as they were, changed, and as leave. Somebody's leaving was entered
 * when he had been planned, and had leave, for days after it.
 */
const saved = raw(`
  insert into thp_workpattern_time (wpt_id, wpt_code, wpt_start_time_start, wpt_start_time_end)
    values (91, 'P', '09:00', '18:00');
  insert into thp_workschedule (ws_employee, ws_date, ws_pattern, ws_day_type1, ws_schedule, ws_timepattern_regular,
      ws_normal_start1, ws_normal_end1, ws_location1)
    select emp_id, day, 'd', type, 90, 91, '09:00', until::time, emp_branchid
    from thp_employee, (values ('2099-01-05'::date, 93, '18:00'), ('2099-01-12', 93, '17:00'), ('2099-01-19', 258, '18:00'))
      days (day, type, until) where emp_id = 2;
  update thp_employee set emp_active = 0, emp_dateresigned = '2026-12-10' where emp_id = 1;
  insert into thp_workschedule (ws_employee, ws_date, ws_pattern, ws_day_type1)
    select emp_id, day, 'w', 254 from thp_employee, (values ('2026-12-09'::date), ('2026-12-10')) days (day)
    where emp_id = 1;
  insert into approval_budget (budget_no, budget_emp_no, budget_number, budget_used, budget_balance)
    select 90, emp_id, 9, 3, 6 from thp_employee where emp_id = 1;
  insert into approval_request_header (aprq_no, approval_group, aprq_emp_request, aprq_approval_status, budget_no,
      aprq_start_date, aprq_end_date, aprq_sum_date_nums)
    select 90, 1, emp_id, 2, 90, '2026-12-09', '2026-12-11', 3 from thp_employee where emp_id = 1;
  insert into approval_budget_log (budget_no, aprq_no, budget_log_change, budget_log_balance) values (90, 90, -3, 6)`)

it('tells what was changed by hand, and ends plans and leave with the employment', async () => {
  const origins = sql`select ws_pattern from thp_workschedule where ws_schedule = 90 and ws_date > '2099-01-01' order by ws_date`
  expect((await old.rows(origins)).map(({ ws_pattern }) => ws_pattern)).toEqual(['w', 'd', 'l'])
  const planned = sql`select ws_date from thp_workschedule join thp_employee on emp_id = ws_employee
    where emp_id = 1 and ws_date between '2026-12-09' and '2026-12-10' and ws_sys_delete_flag = 0`
  expect(await old.rows(planned)).toEqual([{ ws_date: '2026-12-09' }])
  const returned = sql`select ws_date from thp_workschedule where ws_employee = 2 and ws_sys_delete_flag = 0
    and ws_date in ('2026-09-02', '2026-09-03', '2099-02-02') order by ws_date`
  expect((await old.rows(returned)).map(({ ws_date }) => ws_date)).toEqual(['2026-09-03', '2099-02-02'])
  const budgets = sql`select budget_no, budget_used, budget_balance from approval_budget order by budget_no desc limit 1`
  expect(await old.rows(budgets)).toEqual([{ budget_no: 90, budget_used: 1, budget_balance: 8 }])
})

it('counts undecided days of an older version anew, renews generated days under leave, and plans nobody who has left', async () => {
  const hours = sql`select time_empid, extract(day from time_checkdate)::integer as day, time_roundedtime::float as first,
      time_ot_roundedtime::float as overtime, time_roundedtime2::float as second
    from thp_timesheet where time_checkdate > '2026-12-20' order by time_checkdate`
  expect(await old.rows(hours)).toMatchObject([
    { time_empid: 2, day: 21, first: 9.5 },
    { time_empid: 3, day: 22, first: 8.25, second: 5.75 },
    { time_empid: 2, day: 23, first: 8.5, overtime: 2.5 },
  ])
  const origins = sql`select ws_pattern from thp_workschedule where ws_date = '2026-12-28' and ws_schedule = 90 order by ws_employee`
  expect(await old.rows(origins)).toEqual([{ ws_pattern: 'w' }, { ws_pattern: 'd' }])

  const night = sql`select time_roundedtime::float as hours from thp_timesheet where time_checkdate < '2026-02-01'`
  expect(await old.rows(night)).toEqual([{ hours: 12 }])
  const march = sql`select time_roundedtime::float as hours, time_ot_roundedtime::float as overtime
    from thp_timesheet where time_checkdate between '2026-03-01' and '2026-03-31' order by time_checkdate`
  expect(await old.rows(march)).toEqual([
    { hours: 9, overtime: 2 },
    { hours: 14, overtime: null },
    { hours: 9, overtime: 0 },
    { hours: 15.5, overtime: 0 },
  ])
  const planned = sql`select emp_active from thp_workschedule join thp_employee on emp_id = ws_employee
    where ws_date = '2099-01-01' and ws_sys_delete_flag = 0 group by emp_active`
  expect(await old.rows(planned)).toEqual([{ emp_active: 1 }])
})

it('files clocks of this company and of newer ones, whose columns stand in another order, by the same connections', async () => {
  const clock = async (caller: Caller) => {
    const code = (await caller.post('/api/Employee', { emp_active: 1, limit: 1 })).body.data.rows[0].emp_code
    const clocktimes = ['2026-04-01T01:00Z', '2026-04-01T10:00Z'].map((datetime) => ({
      data: { emp_code: code, datetime },
    }))
    const { status, body } = await caller.put('/api/TimeSheet/Create', { type: 'qelkeyin', clocktimes })
    return [status, body.clocktimes?.length]
  }
  const [older, newer] = [await old.signIn('admin'), await tested.signIn('hr')]
  for (const caller of [older, newer, older]) expect(await clock(caller)).toEqual([200, 2])
})
