/*
 * Drives the clocks and time sheets through the HTTP interface of a test service, and goes to the
 * database only for what the tests decide or read directly. Most tests hire a fresh employee, plan
 * his days, send clocks and compare his sheets as short strings, so that they share one service
 * without meeting each other's rows. The first tests file, decide and correct sheets; the later
 * ones cover queues of stored clocks, codes and tokens, rights, and photos. Expected hours are
 * rounded to the nearest quarter, so 8 h 20 min reads 8.25 and 7 h 55 min reads 8.
 */
import decodeQR from 'qr/decode.js'
import sharp from 'sharp'
import { afterAll, afterEach, beforeAll, expect, it, vi } from 'vitest'
import { decodeSegment, readClockCode } from '../../../../common/rules/clockCodes.ts'
import { checkFields } from '../../../../common/rules/sheetPairs.ts'
import { wallAt } from '../../../../common/rules/wallClock.ts'
import type { Call, Row } from '../../../core/call.ts'
import { type Sql, sql } from '../../../database/sql.ts'
import { type Caller, openTestService, type TestService } from '../../../testing/openTestService.ts'
import { writeClockToken } from '../../access/clockToken.ts'
import { asService } from '../../companies/equipCompany.ts'
import { moveClocks } from './moveClocks.ts'
import { columnsOf, decisions } from './sheetRecords.ts'

let test: TestService
let hr: Caller
let staff: Caller
let photo: string

beforeAll(async () => {
  test = await openTestService()
  ;[hr, staff] = [await test.signIn('hr'), await test.signIn('staff')]
  const grey = sharp({ create: { width: 30, height: 40, channels: 3, background: '#888' } })
  photo = `data:image/jpeg;base64,${(await grey.jpeg().toBuffer()).toString('base64')}`
})
// Some tests replace `Date`, and a failed one can't put it back itself. Without this the tests
// after it would run at the wrong time.
afterEach(() => vi.useRealTimers())
afterAll(() => test.close())

/**
 * Runs work inside the service for one company of the installation, without a request or a
 * signed-in caller.
 */
const inCompany = <T>(work: (call: Call) => Promise<T>) =>
  asService(test.service, test.service.companies.list('DEMO').find(({ name }) => name === 'Kestrova Trading')!, work)
/**
 * Goes past the interface, so that a test can set a decision or read a column without the rules of
 * a request.
 */
const rows = (query: Sql) => inCompany(({ db }) => db.rows<any>(query))

/**
 * Sends all records in one request, as a queue does. The answers come back in the same order,
 * which the tests rely on when they compare by place.
 */
const send = (caller: Caller, type: string, ...records: Row[]) =>
  caller.put('/api/TimeSheet/Create', { type, clocktimes: records.map((data) => ({ data })) })

const upload = async (caller: Caller, fields: Row = {}) =>
  (await caller.upload('/api/FileUpload', { routePath: '/HumanResource/Master/Employee', file: photo, ...fields })).body
    .filePath as string

/**
 * Counts across all tests of the file, so that no two employees get the same code.
 */
let hired = 0

/** A new employee. His days are those of March 2025, his times the company's: "3 08:52". */
async function hire(fields: Row = {}) {
  const emp_code = `CLK ${++hired}`
  const { emp_id } = (
    await hr.put('/api/Employee/', { emp_code, emp_firstname: 'Clock', emp_lastname: 'Test', ...fields })
  ).body
  // "3 08:52" becomes 2025-03-03T08:52+08:00. The zero before the day is fixed, so only the days 1
  // to 9 can be written; seconds may follow.
  const toInstant = (time: string) => `2025-03-0${time.replace(' ', 'T')}+08:00`
  const wall = (column: Sql) => sql`to_char(${column} at time zone 'Asia/Kuala_Lumpur', 'FMDD HH24:MI')`
  // `concat_ws` leaves out nulls: an undecided sheet ends with its hours, and only a decided one
  // has a fifth part. The missing times are spelled "-", or the parts after them would move up.
  const sheets = () =>
    rows(sql`select *, concat_ws(' | ', extract(day from time_checkdate), coalesce(${wall(sql`time_checkin`)}, '-'),
        coalesce(${wall(sql`time_checkout`)}, '-'), time_roundedtime::float, time_approval_status) as told
      from thp_timesheet where time_empid = ${emp_id} order by time_checkdate`)
  return {
    emp_id,
    emp_code,
    sheets,
    /** Day, in, out, rounded hours and decision of each sheet. */
    told: async () => (await sheets()).map(({ told }) => told),
    clock: async (...times: string[]) =>
      (await send(hr, 'qelkeyin', ...times.map((time) => ({ emp_code, datetime: toInstant(time) })))).body.clocktimes,
    async plan(day: number, ws_normal_start1: string, ws_normal_end1: string, more: Row = {}) {
      // The old plan of the day goes first, so that a test can call this again to replace it.
      await hr.delete(`/api/WorkSchedule/${emp_id}/2025-03-0${day}`)
      const plan = {
        ws_employee: emp_id,
        ws_date: `2025-03-0${day}`,
        ws_day_type1: 93,
        ws_normal_start1,
        ws_normal_end1,
        ...more,
      }
      expect((await hr.put('/api/WorkSchedule/', plan)).status).toBe(200)
    },
    // Decides on every sheet that the employee has at that moment. Sheets that arise later are
    // undecided.
    approve: () => rows(sql`update thp_timesheet set time_approval_status = 1 where time_empid = ${emp_id}`),
  }
}

/**
 * Fields that are left out of `ts` are not corrected, whereas null takes a time away. Without a
 * zone the times are read as those of the company.
 */
const adjust = (ts: Row, timeZone?: string) =>
  hr.put('/api/TimeAttendance/Set/TimeAttendanceAdjustment', { ts, ws: null, timeZone })

it('gives the same sheets whether clocks come at once, twice or before their plans, and follows a deleted plan', async () => {
  const times = ['4 06:10', '3 21:50', '5 06:00', '3 21:50:30', '4 22:05']
  const [planned, late] = [await hire(), await hire()]
  const rest = { ws_rest_start: '02:00', ws_rest_end: '03:00' }
  for (const day of [3, 4]) await planned.plan(day, '22:00', '06:00', rest)
  // Ten requests run at once, each clock twice. They must leave five clocks, so a repeated one
  // gets the number of the first, while 21:50 and 21:50:30 count as two.
  const answers = await Promise.all([...times, ...times].map((time) => planned.clock(time)))
  expect(new Set(answers.map(([{ data }]) => data.clock_no)).size).toBe(5)
  // The other employee sends the same clocks backwards in one request and gets his plans only
  // afterwards. Neither the order nor the missing plan may leave a trace once both are there.
  await late.clock(...times.toReversed())
  const unplanned = ['3 | 3 21:50 | 4 06:10 | 8.25', '4 | 4 22:05 | 5 06:00 | 8']
  expect(await late.told()).toEqual(unplanned)
  for (const day of [4, 3]) await late.plan(day, '22:00', '06:00', rest)
  // The planned rest takes an hour from each night: 21:50 to 06:10 is 8.25 without it and 7.25
  // with it.
  for (const one of [planned, late])
    expect(await one.told()).toEqual(['3 | 3 21:50 | 4 06:10 | 7.25', '4 | 4 22:05 | 5 06:00 | 7'])
  // Without plans the hours must return to the former ones, so nothing of the deleted rest may
  // stay in the sheets.
  for (const day of [3, 4]) await hr.delete(`/api/WorkSchedule/${late.emp_id}/2025-03-0${day}`)
  expect(await late.told()).toEqual(unplanned)
})

it('takes no nights at home for work beside a forgotten clock, whatever days are worked out anew', async () => {
  // Gives one pair of clocks for each day, both ends included: from 07:55 to 18:05, which is 10 h
  // 10 min and rounds to 10.25.
  const days = (from: number, to: number) =>
    Array.from({ length: to - from + 1 }, (_, place) => [`${from + place} 07:55`, `${from + place} 18:05`])
  const whole = (from: number, to: number) =>
    days(from, to).map(([came, left]) => `${came![0]} | ${came} | ${left} | 10.25`)
  const unended = await hire()
  // The fourth day lacks its out. If the next morning's clock were taken for it, each later day
  // would pair its evening with the following morning, and 13 h 50 min at home would be paid.
  for (const day of [...days(1, 3), ['4 07:55'], ...days(5, 8)]) await unended.clock(...day)
  expect(await unended.told()).toEqual([...whole(1, 3), '4 | 4 07:55 | - | 0', ...whole(5, 8)])

  const unbegun = await hire()
  // Here the first day lacks its in, which would shift the pairs in the same way. The clock of
  // 18:06 makes that day be worked out again, and must neither become its out nor move the days
  // after it.
  for (const day of [['1 18:05'], ...days(2, 8)]) await unbegun.clock(...day)
  // A clock that a station had kept.
  await unbegun.clock('1 18:06')
  expect(await unbegun.told()).toEqual(['1 | 1 18:05 | - | 0', ...whole(2, 8)])
})

it('files a clock at the time at which it came, though its company was being upgraded for minutes', async () => {
  const { emp_code } = await hire()
  const { schema } = test.service.companies.list('DEMO').find(({ name }) => name === 'Kestrova Trading')!
  const came = Date.now()
  // The hook runs as the company is about to be used and puts the time ten minutes forward, as a
  // long upgrade would. A time that is read only after it would miss the tolerance of one minute
  // below.
  test.service.database.beforeUse(schema, async () => {
    vi.useFakeTimers({ toFake: ['Date'], now: came + 600_000 })
  })
  const [{ data }] = (await send(hr, 'stationKeyIn', { emp_code, datetime: null })).body.clocktimes
  // The answer gives its time in UTC without saying so, hence the Z.
  expect(Math.abs(Date.parse(`${data.datetime}Z`) - came)).toBeLessThan(60_000)
})

it('leaves a decided sheet alone until a clock or an adjustment changes it', async () => {
  const one = await hire()
  await one.plan(3, '22:00', '06:00')
  await one.clock('3 22:00', '4 06:00')
  await one.approve()
  await one.plan(3, '09:00', '18:00')
  // None of these changes the approved night: two repeat its in within the same minute, and the
  // third belongs to a new day. The new plan alone doesn't either.
  await one.clock('3 22:00', '3 22:00:20', '6 09:00')
  expect(await one.told()).toEqual(['3 | 3 22:00 | 4 06:00 | 8 | 1', '6 | 6 09:00 | - | 0'])
  // A new clock does change it. By the day plan 09:00 and 22:00 now make a pair of 13 hours, the
  // morning clock moves to a sheet of its own, and the approval is gone.
  await one.clock('3 09:00')
  expect((await one.told()).slice(0, 2)).toEqual(['3 | 3 09:00 | 3 22:00 | 13', '4 | 4 06:00 | - | 0'])

  await one.approve()
  const [{ time_id }] = await one.sheets()
  // Sending the times as they already are is no change and keeps the approval. The next adjustment
  // moves the out to 18:00 and so removes it.
  await adjust({ time_id, time_checkin: '09:00:00', time_checkout: '22:00:00' })
  expect((await one.told())[0]).toBe('3 | 3 09:00 | 3 22:00 | 13 | 1')
  await adjust({ time_id, time_checkout: '18:00:00' })
  expect((await one.told())[0]).toBe('3 | 3 09:00 | 3 18:00 | 9')
})

it('opens approved hours again for a late clock that a typed out leaves uncounted, and for no other', async () => {
  // A station had no connection: HR typed the missing out, and it was approved before the clock came.
  const approveTyped = async () => {
    const one = await hire()
    for (const day of [3, 4]) await one.plan(day, '09:00', '18:00')
    await one.clock('3 08:55')
    const [{ time_id }] = await one.sheets()
    await adjust({ time_id, time_checkout: '18:00:00' })
    await one.approve()
    return one
  }
  const [late, punctual] = [await approveTyped(), await approveTyped()]
  // The typed out still stands and the hours stay 9, yet the approval is gone: somebody has to see
  // that there is a clock of 20:30 that isn't counted.
  await late.clock('3 20:30')
  expect(await late.told()).toEqual(['3 | 3 08:55 | 3 18:00 | 9'])
  await late.approve()
  // Once that has been approved too, the same clock sent again is nothing new, and the clock of
  // the next morning belongs to another sheet.
  await late.clock('3 20:30', '4 08:55')
  // A clock 20 minutes after the typed out, or one in the middle of the shift, leaves the approval
  // as it is.
  await punctual.clock('3 18:20', '3 12:30')
  expect([(await late.told())[0], await punctual.told()]).toEqual([
    '3 | 3 08:55 | 3 18:00 | 9 | 1',
    ['3 | 3 08:55 | 3 18:00 | 9 | 1'],
  ])
})

it('lets a denied sheet wait again, unchanged, and an approved one only with a change or a corrected plan', async () => {
  const one = await hire()
  const rest = { ws_rest_start: '13:00', ws_rest_end: '14:00' }
  await one.plan(3, '09:00', '18:00', rest)
  await one.clock('3 09:00', '3 18:00')
  const [{ time_id }] = await one.sheets()
  // Sets hours and decision as an approver would and stamps the time of the decision. Plans that
  // the test saves afterwards are therefore later than it.
  const decide = (decision: number, hours: number) =>
    rows(sql`update thp_timesheet set time_approval_status = ${decision}, time_roundedtime = ${hours},
      time_sys_last_mod_date = now() where time_id = ${time_id}`)
  // Sends the sheet without any correction, as when somebody opens the card and saves it.
  const submitted = async () => {
    expect((await adjust({ time_id })).status).toBe(200)
    return (await one.told())[0]
  }
  // What the approver has typed stays, whoever looks at the card.
  await decide(decisions.approved, 7.5)
  // The times would give 8 hours after the rest, but 7.5 were approved and remain. The answer
  // carries a notice, since saving had no effect.
  expect(await submitted()).toBe('3 | 3 09:00 | 3 18:00 | 7.5 | 1')
  expect((await adjust({ time_id })).body.notice).toHaveLength(1)
  // Nobody rested on that day, as is told after its approval.
  await one.plan(3, '09:00', '18:00')
  // The new plan by itself leaves the approved hours alone. Only submitting the sheet works them
  // out again, as 9 hours without the rest, and lets it wait for a new decision.
  expect(await one.told()).toEqual(['3 | 3 09:00 | 3 18:00 | 7.5 | 1'])
  expect(await submitted()).toBe('3 | 3 09:00 | 3 18:00 | 9')
  // The sheet is waiting by now, so the same request gets no notice.
  expect((await adjust({ time_id })).body).toEqual({ result: true })

  // Nor had anybody planned the overtime yet when it was approved as regular time.
  await decide(decisions.approved, 9)
  await one.plan(3, '09:00', '16:00', { ws_ot_start1: '16:00', ws_ot_end1: '18:00' })
  await submitted()
  // The nine hours are split by the new plan: 7 regular until 16:00 and 2 of overtime until 18:00.
  expect(await one.sheets()).toMatchObject([{ told: '3 | 3 09:00 | 3 18:00 | 7', time_ot_roundedtime: 2 }])

  // A denied sheet waits again without any correction. The night plan doesn't fit its clocks,
  // which still make one pair of nine hours.
  await decide(decisions.denied, 7)
  await one.plan(3, '22:00', '06:00')
  expect(await submitted()).toBe('3 | 3 09:00 | 3 18:00 | 9')
})

it('keeps the other times of a decided sheet when one is corrected, whatever its plan has become since', async () => {
  const one = await hire()
  await one.plan(3, '09:00', '18:00')
  await one.clock('3 09:00', '3 18:00')
  await one.approve()
  await one.plan(3, '22:00', '06:00')
  const [{ time_id }] = await one.sheets()
  // By the night plan the clock of 09:00 would be no arrival. Correcting the out must keep it as
  // the in all the same, so the sheet has 8 hours from 09:00 to 17:00.
  await adjust({ time_id, time_checkout: '17:00:00' })
  // A clock on another day sets off the filing again, which must not undo the correction.
  await one.clock('5 09:00')
  expect((await one.told())[0]).toBe('3 | 3 09:00 | 3 17:00 | 8')

  // Also those of a second shift that is no longer planned, where one touch stood for both.
  const twice = await hire()
  await twice.plan(3, '06:00', '14:00', { ws_normal_start2: '14:00', ws_normal_end2: '22:00' })
  const [{ data }] = await twice.clock('3 06:00', '3 14:05', '3 22:00')
  await twice.approve()
  await twice.plan(3, '09:00', '18:00')
  // The touch at 14:05 is both the out of the first shift and the in of the second. With only one
  // shift planned it must stay both: 06:00 to 14:05 gives 8, and 14:05 to 21:30 gives 7.5.
  await adjust({ time_id: data.time_id, time_checkout2: '21:30:00' })
  expect(await twice.sheets()).toMatchObject([{ told: '3 | 3 06:00 | 3 14:05 | 8', time_roundedtime2: 7.5 }])
})

it('keeps a moved clock away from its old sheet, which is decided anew, also after its plan changes', async () => {
  const one = await hire()
  const [first, second] = await one.clock('3 20:00', '4 10:00', '4 20:00')
  await one.approve()
  // Moves the clock of 10:00 away from the sheet on which the first clock stands.
  await inCompany((call) => moveClocks(call, [{ clock_no: second.data.clock_no, time_id: first.data.time_id }]))
  await one.plan(4, '10:00', '20:00')
  // The moved clock shows up in neither sheet, though the new plan of the fourth begins just at
  // ten. The clock of 20:00 is that day's out, since the plan ends then.
  expect(await one.told()).toEqual(['3 | 3 20:00 | - | 0 | 1', '4 | - | 4 20:00 | 0'])
})

it('adjusts in the zone sent, keeps what was set by hand, and refuses an out before its in', async () => {
  const one = await hire()
  const [{ data }] = await one.clock('3 21:00:40')
  // The screen sends back the time that it shows, without its seconds.
  const ts = { time_id: data.time_id, time_checkin: '20:00:00', date_clockin: '2025-03-03', time_checkout: '05:00:00' }
  // Five in the morning of the same date lies before the in. Without a date, as below, the out
  // falls on the next morning.
  expect((await adjust({ ...ts, date_clockout: '2025-03-03' }, '+07:00')).status).toBe(400)
  expect((await adjust(ts, 'Bangkok')).status).toBe(400)
  // Hours and decision sent along with the times are ignored: neither 99 nor an approval appears
  // in the sheet.
  await adjust({ ...ts, time_roundedtime: 99, time_approval_status: 1 }, '+07:00')
  await one.clock('3 20:30', '3 23:00')
  // The earlier clock becomes the in, as that was not set by hand, while the typed out stays. The
  // pairs are 20:30 to 21:00 and 23:00 to 06:00, thus 0.5 and 7 hours.
  expect(await one.told()).toEqual(['3 | 3 20:30 | 4 06:00 | 7.5'])
  const card = await hr.post('/api/TimeAttendance/Get/TimeAttendanceAdjustment', { time_id: data.time_id })
  expect(card.body.raws.map(({ clock_time }: Row) => clock_time)).toEqual(['12:30:00', '13:00:40', '15:00:00'])
})

it('leaves all other times as they are when one is corrected, taken away or added', async () => {
  const second = (ws_normal_start2: string, ws_normal_end2: string) => ({ ws_normal_start2, ws_normal_end2 })
  // Several corrections are saved one after the other. Clocks with a plus come only then, from a station without a network.
  const cases: [
    plans: [number, string, string, Row?][],
    clocks: string[],
    correction: Row | Row[],
    ...others: string[],
  ][] = [
    // One touch ended the first shift and began the second.
    [
      [[3, '06:00', '14:00', second('14:00', '22:00')]],
      ['3 06:00', '3 14:05', '3 22:00'],
      { time_checkout: '14:17:00' },
      '3 checkin 06:00',
      '3 checkin2 14:05',
      '3 checkout2 22:00',
    ],
    [
      [
        [3, '22:00', '06:00'],
        [4, '06:00', '12:00'],
      ],
      ['3 22:00', '4 06:05', '4 12:00'],
      { time_checkout: '05:50:00', date_clockout: '2025-03-04' },
      '3 checkin 22:00',
      '4 checkin 06:05',
      '4 checkout 12:00',
    ],
    // Worked through two shifts, without a touch between them.
    [
      [[3, '06:00', '14:00', second('14:00', '22:00')]],
      ['3 06:00', '3 22:00'],
      { time_checkout: '14:30:00' },
      '3 checkin 06:00',
      '3 checkin2 14:00',
      '3 checkout2 22:00',
    ],
    // Called back after his shift.
    [
      [[3, '09:00', '18:00']],
      ['3 09:00', '3 18:00', '3 21:00', '3 23:00'],
      { time_checkin: null },
      '3 checkout 18:00',
      '3 ot_checkin 21:00',
      '3 ot_checkout 23:00',
    ],
    [
      [[3, '09:00', '18:00']],
      ['3 09:00', '3 18:00', '3 21:00', '3 23:00'],
      { time_ot_checkout: '22:30:00' },
      '3 checkin 09:00',
      '3 checkout 18:00',
      '3 ot_checkin 21:00',
    ],
    [
      [[3, '06:00', '14:00', second('14:00', '22:00')]],
      ['3 06:00', '3 14:05'],
      { time_checkin: null },
      '3 checkout 14:05',
    ],
    // Of the first shift only its out is known.
    [
      [[3, '06:00', '14:00', second('14:00', '22:00')]],
      ['3 17:00', '3 22:00'],
      { time_checkout: '14:00:00' },
      '3 checkin2 17:00',
      '3 checkout2 22:00',
    ],
    [
      [[3, '06:00', '14:00', second('14:00', '22:00')]],
      ['3 14:05', '3 22:00'],
      { time_checkin: '06:00:00', time_checkout: '14:20:00' },
      '3 checkin2 14:05',
      '3 checkout2 22:00',
    ],
    // Whoever left the first shift late had forgotten to clock out.
    [
      [[3, '08:00', '12:00', second('17:00', '21:00')]],
      ['3 08:00', '3 16:45', '3 21:10'],
      { time_checkout: '15:14:00' },
      '3 checkin 08:00',
      '3 checkin2 16:45',
      '3 checkout2 21:10',
    ],
    // Where nobody had clocked between two shifts, a time can be taken away and given again.
    [
      [[3, '06:00', '14:00', second('14:00', '22:00')]],
      ['3 06:00', '3 22:00'],
      [{ time_checkin2: null }, { time_checkin2: '13:35:00' }, { time_checkin2: '17:00:00' }],
      '3 checkin 06:00',
      '3 checkout 14:00',
      '3 checkout2 22:00',
    ],
    // Whoever left early, was called back and clocked only half of his rest: his out is chosen from the clocks, or typed
    // after the wrong one was emptied.
    ...[[{ time_checkout: '17:10:00' }], [{ time_checkout: null }, { time_checkout: '17:05:00' }]].map(
      (corrections): (typeof cases)[number] => [
        [[3, '09:00', '18:00']],
        ['3 09:00', '3 12:05', '3 17:10', '3 21:00', '3 23:00'],
        corrections,
        '3 checkin 09:00',
        '3 ot_checkin 21:00',
        '3 ot_checkout 23:00',
      ],
    ),
    // Whoever forgot to clock in to his evening overtime has its out, once the shift has its own.
    [
      [[3, '09:00', '12:00', { ws_ot_start1: '18:00', ws_ot_end1: '21:00' }]],
      ['3 08:57', '3 12:02', '3 21:03'],
      { time_checkout: '12:02:00' },
      '3 checkin 08:57',
      '3 ot_checkout 21:03',
    ],
    // Of the first shift only its in was typed, before its clock came.
    [
      [[3, '08:00', '12:00', second('14:00', '18:00')]],
      ['3 13:54', '3 18:03', '+3 07:59'],
      { time_checkin: '08:00:00' },
      '3 checkin2 13:54',
      '3 checkout2 18:03',
    ],
    [
      [[3, '08:00', '12:00', second('17:00', '21:00')]],
      ['3 07:45', '3 21:01', '+3 17:14'],
      { time_checkin2: '17:17:00' },
      '3 checkin 07:45',
      '3 checkout2 21:01',
    ],
    // While the second shift lasted, its in was taken for the missing out of the first.
    [
      [[3, '08:00', '12:00', second('14:00', '18:00')]],
      ['3 08:00', '3 13:49', '+3 18:00'],
      { time_checkout: '12:05:00' },
      '3 checkin 08:00',
      '3 checkin2 13:49',
      '3 checkout2 18:00',
    ],
    // Worked through the break: his only touch in it is chosen as the missing out too.
    [
      [[3, '08:00', '12:00', second('14:00', '18:00')]],
      ['3 08:00', '3 13:52', '3 18:03'],
      { time_checkout: '13:52:00' },
      '3 checkin 08:00',
      '3 checkin2 13:52',
      '3 checkout2 18:03',
    ],
    // One touch stood for both until the other came.
    [
      [[3, '06:00', '14:00', second('14:00', '22:00')]],
      ['3 06:06', '3 13:53', '3 21:47', '+3 14:01'],
      { time_checkin2: '14:00:00' },
      '3 checkin 06:06',
      '3 checkout 13:53',
      '3 checkout2 21:47',
    ],
  ]
  for (const [plans, clocks, corrections, ...others] of cases) {
    const one = await hire()
    // Later corrections of the same field win, so this holds every field that was touched. Null
    // counts as touched too: a time that was taken away is also marked as set by hand.
    const correction = Object.assign({}, ...[corrections].flat()) as Row
    for (const plan of plans) await one.plan(...plan)
    await one.clock(...clocks.filter((time) => !time.startsWith('+')))
    // The sheets are ordered by day, so the corrections go to the earliest one. A case with two
    // days corrects the night and watches the day after it.
    const [{ time_id }] = await one.sheets()
    for (const each of [corrections].flat()) expect((await adjust({ time_id, ...each })).status).toBe(200)
    // These clocks come after the corrections and may fill what is still empty, but not replace
    // what was typed.
    for (const time of clocks) if (time.startsWith('+')) await one.clock(time.slice(1))
    const sheets = await one.sheets()
    const setByHand = sheets.flatMap((sheet: Row) => checkFields.filter((field) => sheet[columnsOf[field].setBy]))
    // Only the corrected columns may bear the mark. The comparison minds the order, so a case has
    // to name its fields in the order of `checkFields`.
    expect(setByHand).toEqual(Object.keys(correction).filter((field) => field.startsWith('time_')))
    const times = sheets.flatMap((sheet: Row) =>
      checkFields.flatMap((field) => {
        // Corrected fields are left out only on the corrected sheet. When the night's
        // `time_checkout` is changed, that of the next day is still compared.
        if (!sheet[field] || (sheet.time_id === time_id && field in correction)) return []
        const { date, time } = wallAt('Asia/Kuala_Lumpur', Date.parse(sheet[field] as string))
        return `${Number(date.slice(8))} ${field.replace('time_', '')} ${time.slice(0, 5)}`
      }),
    )
    // The cases list their times in reading order, and the columns come in their own; only the set
    // of times counts.
    expect(times.toSorted()).toEqual(others.toSorted())
  }
})

it('fills an emptied time only with a clock that comes later, and never again with the one that was taken away', async () => {
  const [one, other, free] = [await hire(), await hire(), await hire()]
  // Files the clocks and then empties the in of the sheet on which the last of them stands.
  const takeAway = async (worker: typeof one, ...times: string[]) => {
    const answers = await worker.clock(...times)
    await adjust({ time_id: answers.at(-1).data.time_id, time_checkin: null })
  }
  for (const worker of [one, other]) {
    await worker.plan(3, '09:00', '18:00')
    // Two touches half a minute apart: once the in is taken away, the second must not step in for
    // it, so the sheet is left without any time.
    await takeAway(worker, '3 07:10', '3 07:10:30')
  }
  expect(await one.told()).toEqual(['3 | - | - | 0'])
  // The first worker's clocks come in their order, the other's backwards. Both must end with the
  // same sheet.
  await one.clock('3 09:00')
  await one.clock('3 18:00')
  await other.clock('3 18:00')
  expect(await other.told()).toEqual(['3 | - | 3 18:00 | 0'])
  await other.clock('3 09:00')
  for (const worker of [one, other]) {
    expect(await worker.told()).toEqual(['3 | 3 09:00 | 3 18:00 | 9'])
    // The plan now begins at seven, which makes the clock of 07:10 the better arrival. It was
    // taken away, so 09:00 stays.
    await worker.plan(3, '07:00', '18:00')
    expect(await worker.told()).toEqual(['3 | 3 09:00 | 3 18:00 | 9'])
  }
  // Without a plan, the clock that stays is still the out, and an earlier one doesn't become the in.
  await takeAway(free, '3 09:00', '3 12:00', '3 18:00')
  expect(await free.told()).toEqual(['3 | - | 3 18:00 | 0'])
  await free.clock('3 19:00')
  expect(await free.told()).toEqual(['3 | - | 3 19:00 | 0'])
  await free.clock('3 10:00')
  // Two pairs, with a break from twelve to six.
  expect(await free.told()).toEqual(['3 | 3 10:00 | 3 19:00 | 3'])
})

it('lets a time set by hand outlast clocks that come late, but not an approved one', async () => {
  const one = await hire()
  await one.plan(3, '09:00', '18:00')
  const [{ data }] = await one.clock('3 09:00')
  // Sends a clock that was asked for and approved. Unlike a clock from a station, it replaces a
  // time that was set by hand.
  const askFor = (time: string) =>
    send(hr, 'approval', { emp_code: one.emp_code, datetime: new Date(`2025-03-03T${time}+08:00`).toISOString() })
  await adjust({ time_id: data.time_id, time_checkout: '18:00:00' })
  // The typed out of 18:00 stands against a clock from a station, although that is a real one.
  await one.clock('3 17:40')
  expect(await one.told()).toEqual(['3 | 3 09:00 | 3 18:00 | 9'])
  await one.approve()
  await askFor('19:30')
  // The approved time replaces the typed out and opens the approved sheet again: 09:00 to 19:30
  // are 10.5 hours, without a decision.
  expect(await one.told()).toEqual(['3 | 3 09:00 | 3 19:30 | 10.5'])
  await adjust({ time_id: data.time_id, time_checkin: '08:00:00', time_checkout: '20:00:00' })
  // Only the in is replaced; the out of 20:00 that was typed in the same correction remains.
  await askFor('08:30')
  await one.clock('4 09:00')
  expect((await one.told())[0]).toBe('3 | 3 08:30 | 3 20:00 | 11.5')
  // A clock that was taken away by mistake is given back by its approval.
  await adjust({ time_id: data.time_id, time_checkin: null })
  // This clock is already stored, and yet sending it as approved fills the emptied in again.
  await askFor('08:30')
  expect((await one.told())[0]).toBe('3 | 3 08:30 | 3 20:00 | 11.5')
})

it('files clocks beside an arrival that was set by hand: a lone one is the out, and who is called back has overtime', async () => {
  const [half, back, late] = [await hire(), await hire(), await hire()]
  // Files the clocks of a planned day, then types 09:00 as the arrival and returns the sheet.
  const arrive = async (worker: typeof half, ...times: string[]) => {
    await worker.plan(3, '09:00', '18:00')
    const [{ data }] = await worker.clock(...times)
    await adjust({ time_id: data.time_id, time_checkin: '09:00:00', date_clockin: '2025-03-03' })
    return (await worker.sheets())[0]
  }
  await arrive(half, '3 09:10')
  // The clock of 09:10 is the arrival that was corrected, not an out after ten minutes. Only the
  // clock of 13:00 ends the day.
  expect(await half.told()).toEqual(['3 | 3 09:00 | - | 0'])
  await half.clock('3 13:00')
  expect(await half.told()).toEqual(['3 | 3 09:00 | 3 13:00 | 4'])
  // Beside the typed in, 18:00 ends the shift, and the two later clocks become a pair of overtime
  // instead of being drawn into the regular time.
  expect(await arrive(back, '3 18:00', '3 21:00', '3 23:00')).toMatchObject({
    told: '3 | 3 09:00 | 3 18:00 | 9',
    time_ot_roundedtime: 2,
  })
  const [{ time_id: ofBack }] = await back.sheets()
  await adjust({ time_id: ofBack, time_checkout: '17:00:00' })
  // Correcting the regular out by an hour leaves the overtime pair and its 2 hours untouched.
  expect((await back.sheets())[0]).toMatchObject({ told: '3 | 3 09:00 | 3 17:00 | 8', time_ot_roundedtime: 2 })
  const { time_id, told } = await arrive(late, '3 10:00', '4 00:30')
  expect(told).toBe('3 | 3 09:00 | 4 00:30 | 15.5')
  const card = await hr.post('/api/TimeAttendance/Get/TimeAttendanceAdjustment', { time_id })
  // The card gives its clocks in UTC: 10:00 is 02:00, and half past midnight is 16:30 of the day
  // before. Both must be listed, though they lie on two dates.
  expect(card.body.raws.map(({ clock_time }: Row) => clock_time)).toEqual(['02:00:00', '16:30:00'])
})

it('keeps both of two shifts with one touch between them, whichever is decided first', async () => {
  const one = await hire()
  await one.plan(3, '22:00', '06:00')
  await one.plan(4, '06:00', '12:00')
  await one.clock('3 22:00', '4 06:05', '4 12:00')
  const whole = ['3 | 3 22:00 | 4 06:05 | 8', '4 | 4 06:05 | 4 12:00 | 6']
  expect(await one.told()).toEqual(whole)
  for (const day of [3, 4]) {
    // Approves the sheet of one day and clears the decision of the other, so that each of the two
    // is the fixed one once.
    await rows(sql`update thp_timesheet set time_approval_status = case when time_checkdate = ${`2025-03-0${day}`} then 1 end
      where time_empid = ${one.emp_id}`)
    // A clock on the sixth, at three or at four, has nothing to do with the two shifts. It only
    // sets off the filing, in which the approved sheet must not keep the shared touch of 06:05 for
    // itself.
    await one.clock(`6 0${day}:00`)
    expect((await one.told()).slice(0, 2)).toEqual(
      whole.map((told) => (told.startsWith(`${day}`) ? `${told} | 1` : told)),
    )
  }
})

it('begins the next shift with the out of a night that was set before that shift had ended', async () => {
  // His touch in the morning was corrected, and still begins the next shift, or he had forgotten it.
  for (const [clocks, begin] of [
    [['3 22:00', '4 06:05'], '4 | 4 06:05 | 4 14:00 | 8'],
    [['3 22:00'], '4 | 4 06:15 | 4 14:00 | 7.75'],
  ] as const) {
    const one = await hire()
    await one.plan(3, '22:00', '06:00')
    await one.plan(4, '06:00', '14:00')
    await one.clock(...clocks)
    const [{ time_id }] = await one.sheets()
    // The out is set while the second shift has no sheet yet, and it must not create one.
    await adjust({ time_id, time_checkout: '06:15:00', date_clockout: '2025-03-04' })
    expect(await one.told()).toEqual(['3 | 3 22:00 | 4 06:15 | 8.25'])
    // The second shift begins with the real touch of 06:05 where there is one, which gives 8
    // hours. Otherwise it begins with the typed 06:15, which gives 7.75.
    await one.clock('4 14:00')
    expect(await one.told()).toEqual(['3 | 3 22:00 | 4 06:15 | 8.25', begin])
  }
})

it('leaves the out open of who is back from his break, takes his photo, and pays him once it is typed', async () => {
  const [planned, free] = [await hire(), await hire()]
  await planned.plan(3, '09:00', '18:00', { ws_rest_start: '13:00', ws_rest_end: '14:00' })
  for (const one of [planned, free]) {
    await one.clock('3 09:00', '3 13:02')
    const [{ data }] = await one.clock('3 13:58')
    // The picture goes to the place of the out although the out itself stays open, as the clock of
    // 13:58 is a return from the break.
    expect(data.photo_column_saved).toBe('time_picture_out')
    expect(await one.told()).toEqual(['3 | 3 09:00 | - | 0'])
    await adjust({ time_id: data.time_id, time_checkout: '18:00:00' })
    // Without a plan the break is known from the clocks: 09:00 to 13:02 and 13:58 to 18:00 are 4 h
    // 2 min each, together 8 after rounding.
    expect(await one.told()).toEqual(['3 | 3 09:00 | 3 18:00 | 8'])
  }
})

it('sets an arrival after midnight on the morning of its night shift', async () => {
  const one = await hire()
  await one.plan(3, '22:00', '06:00')
  const [{ data }] = await one.clock('4 06:00')
  // No date is sent. The plan runs from 22:00 to 06:00, so ten past midnight must be that of the
  // fourth, although the sheet is dated the third.
  await adjust({ time_id: data.time_id, time_checkin: '00:10:00' })
  expect(await one.told()).toEqual(['3 | 4 00:10 | 4 06:00 | 5.75'])
  await adjust({ time_id: data.time_id, time_checkin: '00:20:00', time_checkout: '05:20:00' })
  expect(await one.told()).toEqual(['3 | 4 00:20 | 4 05:20 | 5'])
  // Times that don't fit the night are put on the day of the sheet itself, both together.
  await adjust({ time_id: data.time_id, time_checkin: '08:00:00', time_checkout: '17:00:00' })
  expect(await one.told()).toEqual(['3 | 3 08:00 | 3 17:00 | 9'])
  await one.plan(3, '08:00', '07:30')
  // This plan lasts until 07:30 of the next day, so 07:20 could be meant for either morning. On
  // the fourth it would come after the out of 17:00, which stays, so it is the third.
  await adjust({ time_id: data.time_id, time_checkin: '07:20:00' })
  expect(await one.told()).toEqual(['3 | 3 07:20 | 3 17:00 | 9.75'])
})

it('leaves the next day its arrival after an unplanned night whose out was set by hand', async () => {
  const one = await hire()
  await one.plan(4, '09:00', '18:00')
  const [{ data }] = await one.clock('3 22:00')
  // No plan tells where the night ends. The typed out closes it, so the clock of 07:30 neither
  // replaces it nor adds to the night, but begins the next day.
  await adjust({ time_id: data.time_id, time_checkout: '06:00:00' })
  await one.clock('4 07:30')
  expect(await one.told()).toEqual(['3 | 3 22:00 | 4 06:00 | 8', '4 | 4 07:30 | - | 0'])
})

it('keeps a time set by hand while the clocks of its sheet lie on another day', async () => {
  const one = await hire()
  await one.plan(3, '10:00', '06:00')
  const [{ data }] = await one.clock('4 06:00')
  await adjust({ time_id: data.time_id, time_checkin: '10:10:00' })
  // Without its plan the clock of 06:00 falls to its own date. The sheet of the third is left with
  // the typed in alone and must not be removed as empty.
  await hr.delete(`/api/WorkSchedule/${one.emp_id}/2025-03-03`)
  expect(await one.told()).toEqual(['3 | 3 10:10 | - | 0', '4 | 4 06:00 | - | 0'])
  await one.plan(3, '10:00', '06:00')
  // With the plan back, the clock returns and the typed in is still there: 10:10 to 06:00 is 19 h
  // 50 min, rounded to 19.75.
  expect(await one.told()).toEqual(['3 | 3 10:10 | 4 06:00 | 19.75'])
})

it('passes over the records of a queue that it can not use, and stores the others with place and photo', async () => {
  const [one, gone] = [await hire(), await hire()]
  await hr.delete(`/api/Employee/${gone.emp_id}`)
  // The code is sent in small letters and without its space, and must still find the employee.
  const good = { emp_code: one.emp_code.toLowerCase().replace(' ', ''), datetime: '2025-03-03 01:00:00' }
  const tomorrow = new Date(Date.now() + 25 * 3_600_000).toISOString()
  // An unknown code, one of a deleted employee, one that is no text, and a token that can't be
  // read.
  const bad = [{ emp_code: 'CLK' }, { emp_code: gone.emp_code }, { emp_code: {} }, { userBearer: '1:6.9999999999.x' }]
  // No time at all, a day that February doesn't have, and a time more than a day ahead.
  const times = ['soon', '2025-02-30 01:00:00', tomorrow].map((datetime) => ({ datetime }))
  // Each fault is laid over the good record, so every refused one has a single reason. The two
  // good ones stand last, to show that the faults before them don't stop the queue.
  const { body } = await send(
    hr,
    'qelkeyin',
    ...[...bad, ...times].map((fault) => ({ ...good, ...fault })),
    { ...good, latitude: '-3.1', longitude: 101.123456, photo_content: photo, mac_address: 'a\0b' },
    {
      ...good,
      datetime: '2025-03-03 10:00:00',
      latitude: 0,
      longitude: 0,
      photo_content: 'data:image/png;base64,AAAA',
    },
  )
  // One answer for each record in the order sent; the sender can tell by it which ones were taken.
  expect(body.clocktimes.map(({ data }: any) => data.empExist)).toEqual([0, 0, 0, 0, 0, 0, 0, 1, 1])
  expect(body.clocktimes[7]).toMatchObject({
    data: { photo_column_saved: 'time_picture_in' },
    rawTimeSheetsData: [{ clock_time: '01:00:00' }, { clock_time: '10:00:00' }],
  })
  // The place is kept with five decimals. The out at latitude and longitude zero gets no address,
  // and its broken picture is dropped, but the clock itself counts. The NUL in the address of the
  // device, which PostgreSQL can't store in a text, doesn't stop its record either.
  expect(await one.sheets()).toMatchObject([
    {
      time_checkin_loc_addr: '-3.10000, 101.12346',
      time_checkin_lat: -3.1,
      time_picture_in: expect.any(String),
      time_checkout_loc_addr: null,
      time_picture_out: null,
    },
  ])

  // Whoever corrects an arrival by some minutes moves nobody away from where he was.
  const [{ time_id, time_picture_in }] = await one.sheets()
  await adjust({ time_id, time_checkin: '09:10:00' })
  expect(await one.sheets()).toMatchObject([
    { told: '3 | 3 09:10 | 3 18:00 | 8.75', time_checkin_lat: -3.1, time_picture_in },
  ])
  const day = { dateSearchFrom: '2025-03-03', dateSearchTo: '2025-03-03', employeeIds: [one.emp_id] }
  // The whereabouts tell the clock as it came, at 01:00 UTC, and not the corrected 09:10.
  expect((await hr.put('/api/EmployeeWhereabouts', day)).body.data).toMatchObject([
    { time_checkin: '2025-03-03T01:00:00.000Z', time_checkin_lat: -3.1 },
  ])
  const [station] = await rows(sql`select user_no::text from usermst where user_login = 'hr'`)
  const listed = await hr.post('/api/TimeSheet/EmployeeWithTimeSheet', {
    dateFrom: '2025-03-03',
    dateTo: '2025-03-03',
    empId: one.emp_id,
  })
  // Each clock names the user who sent it. The text cast in the query matches the form in which
  // the list gives the number.
  expect(listed.body.data.map(({ stationid }: Row) => stationid)).toEqual([station.user_no, station.user_no])
})

it('tells the whereabouts of a technician at each of his customers, though his sheet has no time for most', async () => {
  const one = await hire()
  await one.plan(3, '09:00', '18:00')
  // Each visit lies a hundredth of a degree further north, so the latitudes show which clocks are
  // told and in what order.
  const visits = ['01:00', '02:30', '04:00', '06:10', '08:30', '10:00'].map((time, place) => ({
    emp_code: one.emp_code,
    datetime: `2025-03-03 ${time}:00`,
    latitude: 3 + place / 100,
    longitude: 101.6,
  }))
  await send(hr, 'qelkeyin', ...visits)
  const day = { dateSearchFrom: '2025-03-03', dateSearchTo: '2025-03-03', employeeIds: [one.emp_id] }
  const { data } = (await hr.put('/api/EmployeeWhereabouts', day)).body
  expect(data.map((clock: Row) => clock.time_checkin_lat)).toEqual(visits.map(({ latitude }) => latitude))
})

it('keeps queued clocks for those who are inactive by now or have another code, and for nobody else', async () => {
  const [left, renamed, gone, named] = [await hire(), await hire(), await hire(), await hire()]
  const [leaver, user_login] = [await hire(), `left${Date.now()}`]
  // The leaver's account is inactive from the start. His token is therefore written directly, as
  // he could not sign in to fetch it.
  const { user_no } = (
    await rows(sql`insert into usermst (user_login, user_emp_id, user_active)
    values (${user_login}, ${leaver.emp_id}, 0) returning user_no`)
  )[0]
  const clock = '2025-03-03 01:00:00'
  const code = (name: string) => `${name} new`
  const userBearer = await inCompany((call) =>
    Promise.resolve(
      writeClockToken({ ...call, session: { ...call.session, userNo: user_no, employeeId: leaver.emp_id } }),
    ),
  )
  // Both become inactive only after they were hired, and their clocks of March must still be
  // taken.
  for (const { emp_id } of [left, leaver]) await hr.put(`/api/Employee/${emp_id}`, { emp_active: 0 })
  await hr.put(`/api/Employee/${renamed.emp_id}`, { emp_code: code(renamed.emp_code) })
  await hr.delete(`/api/Employee/${gone.emp_id}`)
  // Somebody else has his code now.
  await hr.put(`/api/Employee/${named.emp_id}`, { emp_code: code(named.emp_code) })
  // The former code of one employee now belongs to a new one, so code and number point to
  // different people.
  const next = (await hr.put('/api/Employee/', { emp_code: named.emp_code, emp_firstname: 'Next' })).body

  const records = [
    { emp_code: left.emp_code, datetime: clock },
    { emp_code: left.emp_code, emp_id: left.emp_id, datetime: '2025-03-03 10:00:00' },
    { emp_code: renamed.emp_code, emp_id: renamed.emp_id, datetime: clock },
    { emp_code: named.emp_code, emp_id: named.emp_id, datetime: clock },
    { userBearer, datetime: clock },
    { emp_code: renamed.emp_code, datetime: clock },
    { emp_code: gone.emp_code, emp_id: gone.emp_id, datetime: clock },
    { emp_code: named.emp_code, emp_id: 2 ** 40, datetime: '2025-03-04 01:00:00' },
    // His record was lost with all that was stored since the last backup, and entered anew.
    { emp_code: next.emp_code, emp_id: next.emp_id + 1_000_000, datetime: '2025-03-04 10:00:00' },
  ]
  const { body } = await send(hr, 'qelkeyin', ...records)
  // A number that is found wins over the code, so the clock goes to the one who was renamed and
  // not to the new owner of his code. A number too large for a four-byte integer, or one that
  // nobody has, falls back to the code. A former code without a number and a deleted employee find
  // nobody.
  expect(body.clocktimes.map(({ rawTimeSheetsData: raws }: any) => raws?.[0].clock_empid)).toEqual([
    left.emp_id,
    left.emp_id,
    renamed.emp_id,
    named.emp_id,
    leaver.emp_id,
    undefined,
    undefined,
    next.emp_id,
    next.emp_id,
  ])
  // Whoever stands at the clock today must work here.
  const today = await send(hr, 'stationKeyIn', { emp_code: left.emp_code, emp_id: left.emp_id, datetime: null })
  expect(today.body.clocktimes[0].data.empExist).toBe(0)
})

/** The signed time in the code that a station shows. */
async function readTime(station: Caller): Promise<string> {
  // Reads the picture as a phone would, by decoding its pixels. The company name sent along must
  // not get into the code: it names the company of the station's own user.
  const { image } = (await station.put('/api/TimeAttendance/getQRImage', { loc_id: 1, compName: 'Other' })).body
  const { data, info } = await sharp(Buffer.from(image.data)).ensureAlpha().raw().toBuffer({ resolveWithObject: true })
  const [, time, company] = readClockCode(decodeQR({ data, width: info.width, height: info.height }))!
  expect(decodeSegment(company)).toMatch(/^Kestrova /)
  return decodeSegment(time)!
}

it("clocks nobody else by a phone's code once its user's account is given on, and keeps what it clocked before", async () => {
  const [former, successor, admin] = [await hire(), await hire(), await test.signIn('admin')]
  const user = { user_login: 'given', user_login_name: 'Given', user_email: 'given@kestrova.example', user_roles: '6' }
  const { user_no } = (await admin.put('/api/User/', { ...user, user_emp_id: former.emp_id })).body
  // Gives the new user a known password by copying the hash of another account, so that the test
  // can sign in as him.
  await rows(sql`update usermst set user_password = (select user_password from usermst where user_login = 'admin')
    where user_no = ${user_no}`)
  const readToken = async () =>
    (await (await test.signIn('given')).get('/api/User/Device/GetUserDevice')).body.clock_token
  // Token and time are both taken before the account changes hands. The queued clock below uses
  // that time, and the scanned one needs a freshly signed time.
  const [userBearer, datetime] = [await readToken(), new Date().toISOString()]
  const clockedBy = async (type: string) => {
    const time = type === 'qelkeyin' ? datetime : await readTime(hr)
    return (await send(hr, type, { userBearer, datetime: time })).body.clocktimes[0].rawTimeSheetsData?.[0].clock_empid
  }
  expect(await clockedBy('stationQrcode')).toBe(former.emp_id)
  await admin.put(`/api/User/${user_no}`, { user_emp_id: successor.emp_id, user_email: 'next@kestrova.example' })
  // A scan happens now, when the account is no longer his, and is refused. The queued clock was
  // made while it still was, and goes to the former employee although it arrives later.
  expect([await clockedBy('stationQrcode'), await clockedBy('qelkeyin')]).toEqual([undefined, former.emp_id])
})

it('asks each road for its right, and lets a phone clock only its user, now', async () => {
  const [one, reader] = [await hire(), await test.signIn('reader')]
  const record = { emp_code: one.emp_code, datetime: '2025-03-03 01:00:00' }
  // The employee lacks the rights of the stations and the reader also those of the phones. Each of
  // the other calls has to be refused as well, before anything is stored.
  const refused = await Promise.all([
    ...['stationKeyIn', 'stationQrcode', 'qelkeyin', 'approval'].map((type) => send(staff, type, record)),
    ...['mobileTA', 'mobileQR', 'stationKeyIn'].map((type) => send(reader, type, record)),
    staff.put('/api/TimeAttendance/getQRImage', { loc_id: 1 }),
    staff.get('/api/Employee/EmployeeList'),
    staff.get(`/api/Employee/FaceRegistration/${one.emp_id}`),
    staff.post('/api/TimeAttendance/Get/TimeAttendanceAdjustment'),
    reader.put('/api/TimeAttendance/Set/TimeAttendanceAdjustment', { ts: { time_id: 1 } }),
  ])
  expect(refused.map(({ status }) => status)).toEqual(refused.map(() => 403))
  // `constructor` is a name that every plain object inherits, so a lookup by the type sent must
  // not take it for a known one.
  expect((await send(hr, 'constructor', record)).status).toBe(400)
  expect((await hr.put('/api/TimeSheet/Create', { type: 'qelkeyin' })).status).toBe(400)

  const before = Date.now() - 1000
  const [{ data }] = (await send(staff, 'mobileTA', record)).body.clocktimes
  // The phone's record names another employee and a time in March. The clock must bear the present
  // time, and the other employee must get no sheet. One second of slack allows for a time told
  // without its fractions.
  expect(Date.parse(`${data.datetime}Z`)).toBeGreaterThan(before)
  expect(await one.told()).toEqual([])
})

it("counts a station's code for twice its renewal time, from a phone's code for five minutes, in its company", async () => {
  const other = test.service.companies.list('DEMO').find(({ name }) => name !== 'Kestrova Trading')!
  const foreignStation = await test.signIn('hr', other.name)
  const userBearer = (await staff.get('/api/User/Device/GetUserDevice')).body.clock_token
  // Rounded up to a full second, so that the limits can be met exactly: 40 seconds pass and 41
  // don't.
  const start = Math.ceil(Date.now() / 1000) * 1000
  vi.useFakeTimers({ toFake: ['Date'], now: start })
  const [own, foreign] = [await readTime(hr), await readTime(foreignStation)]
  const outcome = async (
    seconds: number,
    type: string,
    datetime: string,
    caller = type === 'mobileQR' ? staff : hr,
  ) => {
    // The time is set for each attempt, forwards or back, so the attempts must run one after
    // another and can't share a `Promise.all`.
    vi.setSystemTime(start + seconds * 1000)
    const { body } = await send(caller, type, { datetime, userBearer })
    // A refused code answers with a message, a record that was looked at with 1 or 0.
    return body.msg ?? body.clocktimes[0].data.empExist
  }
  const [wrong, expired] = ['QR Code not correct. Please try again', 'QR Code Expired. Please Rescan!']
  const inDays = (days: number) => new Date(start + days * 86_400_000).toISOString()
  // The same code lasts 40 seconds when a phone scans it at a station and 300 when a station reads
  // it from a phone. A code of another company, one whose `.40.` was changed to `.99.`, and a
  // plain time are wrong rather than expired. The foreign station accepts its own code but doesn't
  // know the user of the token, hence 0. A queue may send plain times.
  expect([
    await outcome(40, 'mobileQR', own),
    await outcome(41, 'mobileQR', own),
    await outcome(300, 'stationQrcode', own),
    await outcome(301, 'stationQrcode', own),
    await outcome(0, 'mobileQR', foreign),
    await outcome(0, 'mobileQR', own.replace('.40.', '.99.')),
    await outcome(0, 'stationQrcode', inDays(0)),
    await outcome(0, 'stationQrcode', foreign, foreignStation),
    await outcome(0, 'qelkeyin', inDays(-1)),
  ]).toEqual([1, expired, 1, expired, wrong, wrong, wrong, 0, 1])
  // The token of a phone serves for clocking alone and doesn't sign anybody in.
  expect((await test.anyone.get('/api/MyProfile', { authorization: `Bearer ${userBearer}` })).status).toBe(401)

  vi.setSystemTime(start - 7 * 86_400_000 - 60_000)
  const old = (await staff.get('/api/User/Device/GetUserDevice')).body.clock_token
  vi.setSystemTime(start)
  // The token is seven days and a minute old. Its age counts at the time of the clock: half a day
  // ago it was 6.5 days old and is taken, now it is past seven days and is not.
  const queued = await send(hr, 'qelkeyin', ...[-0.5, 0].map((days) => ({ userBearer: old, datetime: inDays(days) })))
  expect(queued.body.clocktimes.map(({ data }: any) => data.empExist)).toEqual([1, 0])
})

it("gives a clock one picture of the caller's, and shows an employee only his own clocks and photos", async () => {
  const one = await hire()
  const [{ data: others }] = await one.clock('3 09:00')
  const [{ data: own }] = (await send(hr, 'qelkeyin', { emp_code: 'E022', datetime: '2025-03-03 01:00:00' })).body
    .clocktimes
  const give = async (caller: Caller, { clock_no }: Row, picture: string) =>
    (await caller.put('/api/TimeSheet/RawTimeSheetPicture/UpdatePath', { clock_no, picture })).status
  const target = {
    targetTable: 'TimeSheet',
    targetFieldName: 'time_picture_in',
    targetRow: `{"time_id":${others.time_id}}`,
  }
  // Each upload may name a row as its target. That alone must not attach the picture, as the first
  // one names a sheet that isn't its sender's.
  const [ofStaff, ofOther, ofOwn] = [await upload(staff, target), await upload(hr, target), await upload(hr)]
  // Refused are a clock of somebody else and a picture that somebody else uploaded. Giving the
  // same picture to the same clock twice succeeds, so a repeated request does no harm. A different
  // one for a clock that already has its picture is a conflict.
  expect([
    await give(staff, others, ofStaff),
    await give(staff, own, ofOther),
    await give(hr, others, ofOther),
    await give(hr, others, ofOther),
    await give(hr, own, ofOwn),
    await give(staff, own, ofStaff),
  ]).toEqual([403, 403, 200, 200, 200, 409])
  expect(await one.sheets()).toMatchObject([{ time_picture_in: ofOther }])

  const reads = await Promise.all([
    ...[ofOwn, ofOther].map((path) => staff.put('/api/FileDownload', { path })),
    ...[own, others].map(({ time_id }) => staff.get(`/api/TimeSheet/${time_id}`)),
    ...[own, others].map(({ clock_no }) => staff.get(`/api/RawTimeSheet/${clock_no}`)),
  ])
  // What is outside the employee's reach answers 404 and not 403, so the answer doesn't tell
  // whether it exists.
  expect(reads.map(({ status }) => status)).toEqual([200, 404, 200, 404, 200, 404])
})
