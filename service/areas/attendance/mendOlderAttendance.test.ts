/*
 * Seeds one company with hours, plans, leave and holidays as an older version stored them, then
 * checks what the update makes of them. The SQL constants further down run together once, when
 * `beforeAll` opens the company, and the first three tests only read the result. Later tests add
 * employees of their own, set the company back to an earlier mend and let `upgradeWhenUsed` run
 * again. They all share `tested` and `old`, and nothing is rolled back between them, so rows and
 * notices of one test stay for those after it. That makes their order matter wherever a whole list
 * of notices is compared.
 */
import { afterAll, beforeAll, expect, it } from 'vitest'
import { addDays, firstOfMonth, showDay, todayIn } from '../../../common/rules/businessDays.ts'
import { raw, sql } from '../../database/sql.ts'
import { openOldCompany } from '../../testing/openOldCompany.ts'
import { type Caller, openTestService, type TestService } from '../../testing/openTestService.ts'
import { asService } from '../companies/equipCompany.ts'
import { upgradeWhenUsed } from '../companies/upgradeCompany.ts'
import { mendOlderAttendance } from './mendOlderAttendance.ts'

let tested: TestService
let old: Awaited<ReturnType<typeof openOldCompany>>
beforeAll(async () => {
  tested = await openTestService()
  // The order of these parts counts. `left` plans a day for every employee there is, so it runs
  // before `filed` adds number 90. `filed` also approves every sheet stored so far, among them the
  // one from `mistaken`, and only then inserts its own, which stay undecided unless they say
  // otherwise. The constants stand further down in the module, which works because this callback
  // runs after the module has been evaluated.
  old = await openOldCompany(tested, sql`${left}; ${saved}; ${mistaken}; ${filed}; ${holidays}`)
})
afterAll(() => tested.close())

/** Days of last month, and before it. */
const month = firstOfMonth(todayIn('Asia/Kuala_Lumpur'), -1)
/**
 * Places count from 0, the first of last month: `dayOf(20)` is the 21st, `dayOf(-4)` lies four
 * days before the month, and `dayOf(50)` falls in the current one. The dates move with today, so
 * the days stay on their side of the limit from which the update counts hours anew.
 */
const dayOf = (place: number) => addDays(month, place)
/** "09:00" of a day in the company's zone, or "7/09:00" of another. */
const instantOf = (day: number, text: string) => {
  // Reversing puts the time first whether or not a day precedes it: "7/07:30" gives "07:30" and
  // "7", while "09:00" leaves `other` to its default, the day passed in.
  const [time, other = day] = text.split('/').toReversed()
  // The fixed offset turns local time into UTC, which can change the date: 07:30 on day 7 becomes
  // 23:30 on day 6.
  return new Date(Date.parse(`${dayOf(Number(other))}T${time}+08:00`)).toISOString()
}

/**
 * One case for `filed`: what was planned, which clocks came, what the older sheet said, and the
 * hours expected before and after the mend.
 */
interface OlderDay {
  day: number
  /**
   * Start and end of the first shift, then of the second. Times left out are stored as null, so an
   * empty list is a day with no planned times.
   */
  plan: [string?, string?, string?, string?]
  rest?: [string, string]
  /** The clocks of its sheet; those after the `+` came once HR had emptied a time. */
  clocks: string
  /**
   * Keys are columns of the sheet. A string is a time as `instantOf` reads it; numbers and null go
   * into the statement as they are.
   */
  sheet: Record<string, string | number | null>
  /** Paid hours of the shift, its overtime and the second shift: as they were, and as they are now. */
  hours: [was: number[], is: number[]]
}

/**
 * Being read-only, it has to be spread into a new array wherever a plan is wanted, since the tuple
 * type of `plan` can be changed.
 */
const office = ['09:00', '18:00'] as const
/**
 * The older sheet paid from 09:00 to 23:00, 14 hours, although the clocks show a break from 18:00
 * to 21:00. Counted anew this is 9 hours and 2 of overtime. Three days share these clocks and
 * differ only in date and approval, so they show that just the undecided one since last month
 * changes.
 */
const calledBack = {
  plan: [...office] as OlderDay['plan'],
  sheet: { time_checkin: '09:00', time_checkout: '23:00' },
  clocks: '09:00 18:00 21:00 23:00',
}

/**
 * Keep these in ascending order of day, because the test compares them by position with sheets
 * sorted by date. Neighbours can affect each other: the clock at 07:30 that ended day 6 belongs to
 * the morning of day 7, whose hours thereby grow from 9.75 to 10.5, from 07:30 to 18:00.
 */
const olderDays: OlderDay[] = [
  // Older than last month: whatever was wrong in it is paid.
  { ...calledBack, day: -4, hours: [[14], [14]] },
  { ...calledBack, day: 0, hours: [[14], [9, 2]] },
  {
    ...calledBack,
    day: 2,
    sheet: { ...calledBack.sheet, time_approval_status: 1 },
    hours: [[14], [14]],
  },
  // The second of two shifts was lost.
  {
    day: 4,
    plan: ['08:00', '16:00', '16:30', '22:00'],
    clocks: '08:00 16:10:05 16:10:25 22:00',
    sheet: { time_checkin: '08:00', time_checkout: '16:10:05', time_checkout2: '22:00' },
    hours: [[8.25], [8.25, 0, 5.75]],
  },
  // A second touch on the way out was taken for a return, which ended the next morning.
  {
    day: 6,
    plan: [...office],
    clocks: '09:00 18:01 18:03 7/07:30',
    sheet: { time_checkin: '09:00', time_checkout: '18:01', time_ot_checkin: '18:03', time_ot_checkout: '7/07:30' },
    hours: [
      [9, 13.5],
      [9, 0],
    ],
  },
  {
    day: 7,
    plan: [...office],
    clocks: '08:20 18:00',
    sheet: { time_checkin: '08:20', time_checkout: '18:00' },
    hours: [[9.75], [10.5]],
  },
  // HR emptied a time before the right clock came, or before none did.
  {
    day: 8,
    plan: [...office],
    clocks: '07:10 + 09:00 18:00',
    sheet: { time_checkin: null, time_checkin_last_mod_by: 1, time_checkout: '18:00' },
    hours: [[0], [9]],
  },
  {
    day: 10,
    plan: [...office],
    clocks: '07:10 18:00 +',
    sheet: { time_checkin: null, time_checkin_last_mod_by: 1, time_checkout: '18:00' },
    hours: [[0], [0]],
  },
  // Nobody had planned the night.
  { day: 12, plan: [], clocks: '22:00 13/06:00', sheet: { time_checkin: '22:00' }, hours: [[0], [8]] },
  // Half a day, and one with its rest, both from a month calendar.
  {
    day: 16,
    plan: ['09:00', '14:00'],
    rest: ['13:00', '14:00'],
    clocks: '09:00 14:00',
    sheet: { time_checkin: '09:00', time_checkout: '14:00' },
    hours: [[4], [5]],
  },
  {
    day: 18,
    plan: ['09:00', '17:00'],
    rest: ['13:00', '14:00'],
    clocks: '09:00 17:00',
    sheet: { time_checkin: '09:00', time_checkout: '17:00' },
    hours: [[7], [7]],
  },
]

/** Somebody of whom the older version left such days, and nothing else that waits. */
const filed = raw(
  [
    `insert into thp_employee (emp_id, emp_code, emp_firstname) values (90, 'N90', 'Nadia');
    alter table thp_timesheet add column if not exists time_set_after integer;
    alter table thp_rawtimesheet add column if not exists clock_is_moved smallint not null default 0;
    update thp_timesheet set time_approval_status = 1`,
    ...olderDays.flatMap(({ day, plan, rest = [], clocks, sheet, hours: [was] }, place) => {
      // Without a `+` every clock counts as seen and `since` stays empty.
      const [seen = '', since = ''] = clocks.split('+')
      // Splitting an empty text still yields one empty entry, which the filter drops. Thus "07:10
      // 18:00 +" gives two clocks and not a third without a time.
      const times = [...seen.trim().split(' '), ...since.trim().split(' ').filter(Boolean)]
      const fields = Object.entries(sheet).map(([field, value]) => [
        field,
        typeof value === 'string' ? `'${instantOf(day, value)}'` : String(value),
      ])
      // Each day has ten clock numbers to itself, so a case can hold at most ten clocks before its
      // numbers run into those of the next.
      const [id, first] = [9000 + place, 90_000 + place * 10]
      // Only the shift and its overtime get older hours here. A third number in `was` would not be
      // stored, though the sums in the test would count it.
      const stored = [...fields, ['time_roundedtime', was[0]], ['time_ot_roundedtime', was[1] ?? 0]]
      // The plan, the sheet and its clocks, in this order. `time_set_after` is the number of the
      // last clock seen before HR emptied the time: in "07:10 + 09:00 18:00" that is the first
      // clock, in "07:10 18:00 +" the second. The fixed user and date of the last change are there
      // for the test to find again untouched.
      return [
        `insert into thp_workschedule (ws_employee, ws_date, ws_pattern, ws_day_type1, ws_normal_start1,
          ws_normal_end1, ws_normal_start2, ws_normal_end2, ws_rest_start, ws_rest_end) values (90, '${dayOf(day)}', 'd', 93,
          ${[...[0, 1, 2, 3].map((time) => plan[time]), rest[0], rest[1]].map((time) => (time ? `'${time}'` : 'null')).join()})`,
        `insert into thp_timesheet (time_id, time_empid, time_checkdate, time_set_after, time_sys_last_mod_date,
          time_sys_last_mod_user, ${stored.map(([field]) => field).join()}) values (${id}, 90, '${dayOf(day)}',
          ${clocks.includes('+') ? first + seen.trim().split(' ').length - 1 : 'null'}, '2026-01-02T03:04Z', 2,
          ${stored.map(([, value]) => value).join()})`,
        ...times.map((time, number) => {
          // Clocks are stored as date and time in UTC, so both are cut from the instant and not
          // taken from `day`: a clock at 07:10 lies on the date before.
          const at = instantOf(day, time)
          // Where HR emptied a time, the first clock is the one it had come from. It is marked as
          // moved, and the hours expected for these days leave it out.
          const isMoved = clocks.includes('+') && !number ? 1 : 0
          return `insert into thp_rawtimesheet (clock_no, clock_id, clock_empid, clock_date, clock_time, clock_is_moved)
            values (${first + number}, ${id}, 90, '${at.slice(0, 10)}', '${at.slice(11, 19)}', ${isMoved})`
        }),
      ]
    }),
  ].join(';'),
)

/** A generated day lies under leave, and somebody who has left is still planned. */
const left = raw(`
  insert into thp_workpattern_day (wpd_id, wpd_code, wpd_monday) values (90, 'W', 91);
  insert into thp_workschedule (ws_employee, ws_date, ws_pattern, ws_day_type1, ws_schedule, ws_timepattern_regular)
    values (2, '2026-12-28', 'd', 258, 90, 91), (3, '2026-12-28', 'd', 258, 90, 92);
  insert into thp_workschedule (ws_employee, ws_date, ws_pattern, ws_day_type1)
    select emp_id, '2099-01-01', 'w', 254 from thp_employee`)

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
 * Days of a week pattern were saved by hand: as they were, changed, as leave, and as work on a holiday. Somebody's leaving was entered
 * when he had been planned, and had leave, for days after it.
 */
const saved = raw(`
  insert into thp_workpattern_time (wpt_id, wpt_code, wpt_start_time_start, wpt_start_time_end)
    values (91, 'P', '09:00', '18:00');
  insert into thp_workschedule (ws_employee, ws_date, ws_pattern, ws_day_type1, ws_schedule, ws_timepattern_regular,
      ws_normal_start1, ws_normal_end1, ws_location1)
    select emp_id, day, 'd', type, 90, 91, '09:00', until::time, emp_branchid
    from thp_employee, (values ('2099-01-05'::date, 93, '18:00'), ('2099-01-12', 93, '17:00'), ('2099-01-19', 258, '18:00'),
        ('2099-01-26', 93, '18:00')) days (day, type, until) where emp_id = 2;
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

/** One holiday was entered after its day had been planned, and another one taken away. */
const holidays = raw(`
  insert into thp_holidays (hol_code, hol_name, hol_scheme_id, hol_datehols, hol_flag)
    values ('N', 'New', 77, '2099-03-02', 1), ('M', 'Manned', 77, '2099-01-26', 1);
  update thp_employee set emp_holiday_scheme = 77 where emp_id = 2;
  insert into thp_workpattern_day (wpd_id, wpd_code, wpd_monday) values (93, 'H', 91);
  insert into thp_workschedule (ws_employee, ws_date, ws_pattern, ws_day_type1, ws_schedule, ws_normal_start1,
      ws_normal_end1)
    values (2, '2099-03-02', 'w', 93, 93, '09:00', '18:00'), (2, '2099-03-09', 'w', 98, 93, null, null)`)

// The first Monday became a holiday after it had been planned, so it takes the holiday's type and
// loses its times. The second no longer is one and gets 09:00 back from its week pattern, whose
// Monday uses the time pattern that `saved` inserts.
it('gives the days ahead the holidays as they are', async () => {
  const types = sql`select ws_day_type1 as type, ws_normal_start1 as start from thp_workschedule
    where ws_date in ('2099-03-02', '2099-03-09') order by ws_date`
  expect(await old.rows(types)).toEqual([
    { type: 98, start: null },
    { type: 93, start: '09:00:00' },
  ])
})

it('tells what was changed by hand, and ends plans and leave with the employment', async () => {
  // The date leaves out the days of `left`, which use the same schedule in 2026. The rest are the
  // four Mondays of `saved`: one equal to its pattern, one ending at 17:00 instead of 18:00, one
  // of leave, and one worked on a holiday.
  const origins = sql`select ws_pattern from thp_workschedule where ws_schedule = 90 and ws_date > '2099-01-01' order by ws_date`
  expect((await old.rows(origins)).map(({ ws_pattern }) => ws_pattern)).toEqual(['w', 'd', 'l', 'd'])
  // The date of leaving is itself no longer a day of employment: the plan of 9 December stays and
  // that of the 10th goes.
  const planned = sql`select ws_date from thp_workschedule join thp_employee on emp_id = ws_employee
    where emp_id = 1 and ws_date between '2026-12-09' and '2026-12-10' and ws_sys_delete_flag = 0`
  expect(await old.rows(planned)).toEqual([{ ws_date: '2026-12-09' }])
  // Of the three plans that were taken away, the past day without a clock stays deleted.
  const returned = sql`select ws_date from thp_workschedule where ws_employee = 2 and ws_sys_delete_flag = 0
    and ws_date in ('2026-09-02', '2026-09-03', '2099-02-02') order by ws_date`
  expect((await old.rows(returned)).map(({ ws_date }) => ws_date)).toEqual(['2026-09-03', '2099-02-02'])
  // Leave from 9 to 11 December had used 3 days. Two of them lie on or after the date of leaving
  // and are given back, so 1 stays used and the balance rises from 6 to 8.
  const budgets = sql`select budget_no, budget_used, budget_balance from approval_budget order by budget_no desc limit 1`
  expect(await old.rows(budgets)).toEqual([{ budget_no: 90, budget_used: 1, budget_balance: 8 }])
})

it('renews generated days under leave, and plans nobody who has left', async () => {
  // Both days were stored as planned by hand. Employee 2 has the time pattern that the week
  // pattern names for a Monday, so the day counts as generated; employee 3 has another one, so it
  // stays a day set by hand.
  const origins = sql`select ws_pattern from thp_workschedule where ws_date = '2026-12-28' and ws_schedule = 90 order by ws_employee`
  expect(await old.rows(origins)).toEqual([{ ws_pattern: 'w' }, { ws_pattern: 'd' }])
  // `left` planned this day for everybody, active or not. Grouping leaves one row for each state,
  // so a single row shows that no inactive employee kept the plan.
  const planned = sql`select emp_active from thp_workschedule join thp_employee on emp_id = ws_employee
    where ws_date = '2099-01-01' and ws_sys_delete_flag = 0 group by emp_active`
  expect(await old.rows(planned)).toEqual([{ emp_active: 1 }])
})

it('counts undecided days anew since last month, keeps who changed them, and tells HR once', async () => {
  const sheets = sql`select time_roundedtime::float as shift, time_ot_roundedtime::float as overtime,
      time_roundedtime2::float as second, time_sys_last_mod_user as user, time_sys_last_mod_date as date
    from thp_timesheet where time_empid = 90 order by time_checkdate`
  // The first notice concerns the holiday, the second the hours. Both lists are compared whole, so
  // one notice more would fail the test.
  const notices = sql`select noti_figures::jsonb as figures from notification_event
    where noti_type = 'Update' and noti_goto like '/HumanResource/%'
      and exists (select from notification_target where noti_event_id = noti_id) order by noti_id`
  // The expected figures come from the cases themselves: seven days change, with 5.75, 0.75, 9, 8
  // and 1 hours more, 24.5 in all, and 3 and 13.5 fewer, 16.5 in all. A day counts with its sum,
  // so hours that merely move between shift and overtime are no change.
  const changes = olderDays.map(({ hours: [was, is] }) => {
    const sum = (hours: number[]) => hours.reduce((one, other) => one + other)
    return sum(is) - sum(was)
  })
  const more = changes.reduce((sum, change) => sum + Math.max(change, 0), 0)
  const fewer = changes.reduce((sum, change) => sum + Math.max(-change, 0), 0)
  // The first round checks what opening the company did, the second what another mend does to
  // hours already mended: nothing may change, and no further notice may come.
  for (const again of [false, true]) {
    if (again) await asService(tested.service, old.company, mendOlderAttendance)
    const stored = await old.rows(sheets)
    expect(stored.map(({ shift, overtime, second }) => [shift, overtime ?? 0, second ?? 0])).toEqual(
      olderDays.map(({ hours: [, [shift, overtime = 0, second = 0]] }) => [shift, overtime, second]),
    )
    // Counting anew must not pass for a change by somebody, so the user and date stored by `filed`
    // have to survive.
    expect(stored).toEqual(stored.map((sheet) => ({ ...sheet, user: 2, date: '2026-01-02T03:04:00.000Z' })))
    expect(await old.rows(notices)).toEqual([
      { figures: { count: 1, date: '02/03/2099' } },
      { figures: { days: changes.filter(Boolean).length, more, fewer } },
    ])
  }
})

it('files clocks of this company and of newer ones, whose columns stand in another order, by the same connections', async () => {
  // Sends two clocks for the first active employee found and returns the status with the number of
  // clocks answered.
  const clock = async (caller: Caller) => {
    const code = (await caller.post('/api/Employee', { emp_active: 1, limit: 1 })).body.data.rows[0].emp_code
    const clocktimes = ['2026-04-01T01:00Z', '2026-04-01T10:00Z'].map((datetime) => ({
      data: { emp_code: code, datetime },
    }))
    const { status, body } = await caller.put('/api/TimeSheet/Create', { type: 'qelkeyin', clocktimes })
    return [status, body.clocktimes?.length]
  }
  const [older, newer] = [await old.signIn('admin'), await tested.signIn('hr')]
  // The older company comes again after the newer one, so whatever a connection still holds from
  // one schema would show in the other. Its second turn sends the same two clocks, which must be
  // accepted once more.
  for (const caller of [older, newer, older]) expect(await clock(caller)).toEqual([200, 2])
})

// The last value holds the hours expected instead of the 2 that are stored. In the first row 05:58
// to 16:31 gives 10.5 and 17:29 to 22:04 gives 4.5. In the second the whole span from 07:45 to
// 21:30 is paid, 13.75. In the third, 4 hours before noon and about 3 from 14:40 make 7, so the
// errand from 15:11 to 15:19 costs nothing.
it.each([
  [7, 'the meals of long evenings', 91, '06:00 14:00', '05:58 16:31 17:29 22:04', { shift: 10.5, overtime: 4.5 }],
  [8, 'who clocks at a yard and a house', 96, '08:00 17:00', '07:45 08:20 20:50 21:30', { shift: 13.75, overtime: 0 }],
  [9, 'a free day with an errand', 97, ' ', '08:28 12:28 14:40 15:11 15:19 17:38', { shift: 7, overtime: 0 }],
])('after mend %i files anew %s', async (had, _, id, plan, text, hours) => {
  const clocks = text.split(' ').map((time) => instantOf(20, time))
  // A plan of one blank splits into two empty texts, which become null: a day without times. The
  // last two statements set the company back to the mend in `had` and mark its schema as older, so
  // that the next use runs the later mends again.
  await old.rows(
    raw(`insert into thp_employee (emp_id, emp_code, emp_firstname) values (${id}, 'N${id}', 'Omar');
      insert into thp_workschedule (ws_employee, ws_date, ws_pattern, ws_day_type1, ws_normal_start1, ws_normal_end1)
        values (${id}, '${dayOf(20)}', 'd', 93, ${plan
          .split(' ')
          .map((time) => (time ? `'${time}'` : 'null'))
          .join()});
      insert into thp_timesheet (time_id, time_empid, time_checkdate, time_checkin, time_checkout, time_roundedtime)
        values (${id}00, ${id}, '${dayOf(20)}', '${clocks[0]}', '${clocks.at(-1)}', 2);
      insert into thp_rawtimesheet (clock_id, clock_empid, clock_date, clock_time)
        values ${clocks.map((at) => `(${id}00, ${id}, '${at.slice(0, 10)}', '${at.slice(11, 19)}')`).join()};
      update kestrova.companies set given = given || '{"mends": ${had}}' where id = ${old.company.id};
      comment on schema ${old.company.schema} is 'older'`),
  )
  await upgradeWhenUsed(tested.service)
  const filed = sql`select time_roundedtime::float as shift, coalesce(time_ot_roundedtime, 0)::float as overtime
    from thp_timesheet where time_empid = ${id}`
  expect(await old.rows(filed)).toEqual([hours])
})

it('tells HR of an approved day that gets back its last clock, which the next morning had as overtime', async () => {
  const [day, next] = [dayOf(24), dayOf(25)]
  // Sheet, day and time of each clock. The one at 17:14 on day 24 stands on the sheet of day 25,
  // where it opens an early overtime of 14 hours that ends at 07:09.
  const clocks = [
    [9500, 24, '06:44'],
    [9500, 24, '09:07'],
    [9500, 24, '13:15'],
    [9500, 24, '15:47'],
    [9501, 24, '17:14'],
    [9501, 25, '07:09'],
    [9501, 25, '07:55'],
    [9501, 25, '16:07'],
  ] as const
  await old.rows(
    raw(`insert into thp_employee (emp_id, emp_code, emp_firstname) values (95, 'N95', 'Quin');
      insert into thp_workschedule (ws_employee, ws_date, ws_pattern, ws_day_type1, ws_normal_start1, ws_normal_end1)
        values (95, '${day}', 'd', 93, '07:00', '16:00'), (95, '${next}', 'd', 93, '07:00', '16:00');
      insert into thp_timesheet (time_id, time_empid, time_checkdate, time_checkin, time_checkout, time_roundedtime,
          time_ot_early_checkin, time_ot_early_checkout, time_ot_early_roundedtime, time_approval_status) values
        (9500, 95, '${day}', '${instantOf(24, '06:44')}', '${instantOf(24, '15:47')}', 9, null, null, null, 1),
        (9501, 95, '${next}', '${instantOf(25, '07:55')}', '${instantOf(25, '16:07')}', 8,
          '${instantOf(24, '17:14')}', '${instantOf(25, '07:09')}', 14, null);
      insert into thp_rawtimesheet (clock_id, clock_empid, clock_date, clock_time) values ${clocks
        .map(([sheet, on, time]) => [sheet, instantOf(on, time)] as const)
        .map(([sheet, at]) => `(${sheet}, 95, '${at.slice(0, 10)}', '${at.slice(11, 19)}')`)
        .join()};
      update kestrova.companies set given = given || '{"mends": 6}' where id = ${old.company.id};
      comment on schema ${old.company.schema} is 'older'`),
  )
  await upgradeWhenUsed(tested.service)
  // Adding the early overtime shows that its 14 hours are gone and not just moved: the second day
  // falls from 22 hours to 9, from 07:09 to 16:07. The approved day keeps its 9 hours although it
  // gets a clock back, which is why HR must be told.
  const hours = sql`select (time_roundedtime + coalesce(time_ot_early_roundedtime, 0))::float as hours,
    time_approval_status as status from thp_timesheet where time_empid = 95 order by time_checkdate`
  expect(await old.rows(hours)).toEqual([
    { hours: 9, status: 1 },
    { hours: 9, status: null },
  ])
  const notices = sql`select noti_figures::jsonb as figures from notification_event where noti_desc like 'Approved days%'`
  expect(await old.rows(notices)).toEqual([{ figures: { names: `Quin ${showDay(day)}` } }])
})

it('gives back the leave of who was set inactive before his last day, and tells HR once', async () => {
  const names = ['Wati', 'Rosli', 'Tan']
  // Three inactive employees lose the same four days of leave. Number 92 leaves on day 50, 93 left
  // before last month, and 94 has no date of leaving. Number 92 also loses two working days, of
  // which only day 22 is covered by an approved request for leave.
  await old.rows(
    raw(`insert into thp_employee (emp_id, emp_code, emp_firstname, emp_active, emp_dateresigned) values
        (92, 'N92', 'Wati', 0, '${dayOf(50)}'), (93, 'N93', 'Rosli', 0, '${dayOf(-1)}'), (94, 'N94', 'Tan', 0, null);
      insert into thp_workschedule (ws_employee, ws_date, ws_pattern, ws_day_type1, ws_sys_delete_flag)
        select emp_id, day, 'l', type, 3 from thp_employee, (values ('${dayOf(-3)}'::date, 258), ('${dayOf(20)}', 258),
          ('${dayOf(49)}', 258), ('${dayOf(50)}', 258)) days (day, type) where emp_id in (92, 93, 94);
      insert into thp_workschedule (ws_employee, ws_date, ws_pattern, ws_day_type1, ws_normal_start1, ws_normal_end1,
          ws_sys_delete_flag)
        values (92, '${dayOf(21)}', 'w', 93, '09:00', '18:00', 3), (92, '${dayOf(22)}', 'w', 93, '09:00', '18:00', 3);
      insert into approval_request_header (aprq_no, approval_group, aprq_emp_request, aprq_approval_status, aprq_start_date,
          aprq_end_date) values (92, 1, 92, 2, '${dayOf(22)}', '${dayOf(22)}')`),
  )
  // In the second round the leave already counts, so the number of days no longer grows and nobody
  // is named again.
  for (const _ of ['first', 'again']) {
    await old.rows(
      raw(`update kestrova.companies set given = given || '{"mends": 5}' where id = ${old.company.id};
        comment on schema ${old.company.schema} is 'older'`),
    )
    await upgradeWhenUsed(tested.service)
  }
  const paid = sql`select emp_firstname, ws_date from thp_workschedule join thp_employee on emp_id = ws_employee
    where emp_firstname = any(${names}) and ws_sys_delete_flag = 0 order by ws_date`
  // Day 50 is the date of leaving and stays away, as does day 21, which had no leave. Day -3 comes
  // back although it lies before last month, because the limit applies to the date of leaving and
  // not to the day of leave.
  expect(await old.rows(paid)).toEqual([-3, 20, 22, 49].map((day) => ({ emp_firstname: 'Wati', ws_date: dayOf(day) })))
  const notices = sql`select noti_figures::jsonb as figures from notification_event where noti_desc like 'Leave until%'`
  expect(await old.rows(notices)).toEqual([{ figures: { names: 'Wati' } }])
})
