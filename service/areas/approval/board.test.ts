/*
 * Drives the board on which approvers settle time sheets: clocks go in through the API, the board
 * is loaded, and a decision is sent as a card. What counts is then mostly read from the table,
 * since a decided sheet no longer waits on the board. Three clocks matter throughout: clocked
 * times are UTC, plans are in company time eight hours ahead, and cards are read at +07:00. The
 * cases share one database and keep apart by using different days or new employees.
 */
import { afterAll, beforeAll, expect, it } from 'vitest'
import { addDays, todayIn } from '../../../common/rules/businessDays.ts'
import type { Row } from '../../core/call.ts'
import { addTeam } from '../../testing/addTeam.ts'
import { type Approvals, type Login, openApprovals } from '../../testing/openApprovals.ts'
import { openTestService, type TestService } from '../../testing/openTestService.ts'

let test: TestService
let a: Approvals
beforeAll(async () => {
  test = await openTestService()
  a = await openApprovals(test)
})
afterAll(() => test.close())

const base = '/api/TimeAttendance'
/**
 * What is sent may be the next value of an earlier answer, which then loads the following page.
 */
const load = async (login: Login, sent: Row = {}) => (await a.as[login].put(`${base}/GetTimeAttendance`, sent)).body
const sheetsOf = ({ data }: { data: { TimeSheets: Row[] }[] }) => data.flatMap(({ TimeSheets }) => TimeSheets)
/**
 * Times in the data are read at +07:00, so 17:00 on a card means 10:00 UTC.
 */
const decide = (login: Login, data: Row, type = 'approve') =>
  a.as[login].put(`${base}/ApprovalTimeAttendance`, { type, data, timeZone: '+07:00' })

/** Times are UTC; the company is eight hours ahead, the approver's device seven. */
const clock = (times: string[], emp_code = 'E032') =>
  a.as.hr.put('/api/TimeSheet/Create', {
    type: 'approval',
    clocktimes: times.map((datetime) => ({ data: { emp_code, datetime, clockfrom: 4 } })),
  })
/**
 * Reads the row itself, so it also finds sheets that are decided or hidden from the board. The
 * default employee is the one whom clock() uses by default.
 */
const stored = async (date: string, employee = a.id.cashier) =>
  (await a.query(`select * from thp_timesheet where time_empid = ${employee} and time_checkdate = '${date}'`))[0]
/**
 * Plans 09:00 to 18:00 with a break from 13:00 to 14:00 in company time, which is 01:00 to 10:00
 * UTC for the clocks.
 */
const plan = (ws_date: string) =>
  a.as.hr.put('/api/WorkSchedule/', {
    ws_employee: a.id.cashier,
    ws_date,
    ws_day_type1: 93,
    ws_normal_start1: '09:00',
    ws_normal_end1: '18:00',
    ws_rest_start: '13:00',
    ws_rest_end: '14:00',
  })

// Has to come before the cases that clock more days: the last one alone adds 101 sheets for hr,
// far above the 60 allowed here.
it.each(['admin', 'hr'] as const)(
  'has requests of each kind and some cards waiting for %s in the demo',
  async (login) => {
    const { length } = sheetsOf(await load(login))
    expect([length >= 5, length <= 60]).toEqual([true, true])
    for (const kind of ['Leave', 'ChangeDate', 'TimeAttendance']) {
      const { body } = await a.as[login].post(`/api/ApprovalRequest/Approver/${kind}`, { aprq_approval_status: 0 })
      expect(body.data.count).toBeGreaterThan(0)
    }
  },
)

it('settles a sheet once, with changed times set by hand and the rounded hours as sent', async () => {
  await plan('2024-03-05')
  await clock(['2024-03-05 00:52:31', '2024-03-05 10:10:45'])
  const { time_id, time_version } = sheetsOf(await load('accounts'))[0]!
  // 07:52 at +07:00 is the minute of the first clock, 00:52:31 UTC, so that time counts as
  // unchanged and keeps its seconds. 17:00 differs from the clocked 17:10 and is therefore stored
  // as set by hand.
  const card = { time_id, time_version, time_checkin: '2024-03-05 07:52', time_checkout: '2024-03-05 17:00' }
  // The raw hours and the employee are sent to show that they are ignored. The raw hours come out
  // as 9.13, the 9 hours and 8 minutes from 00:52 to 10:00, and not as 20.
  const sent = { ...card, time_ot_checkin: 'No record', time_roundedtime: '7.75', time_rawtime: '20', time_empid: 1 }
  // All of these have to fail, or the sheet would be settled before the two approvals below. Sales
  // and the cashier do not find it on their boards, the reader may not decide at all, three cards
  // hold impossible values, and the last names a version that is not the stored one.
  const refused = [
    decide('sales', sent),
    decide('cashier', sent),
    decide('reader', sent),
    decide('hr', { ...sent, time_checkout: '2024-03-05 07:00' }),
    decide('hr', { ...sent, time_checkout: 'soon' }),
    decide('hr', { ...sent, time_roundedtime: '-1' }),
    decide('hr', { ...sent, time_version: 'older' }),
  ]
  expect((await Promise.all(refused)).map(({ status }) => status)).toEqual([404, 404, 403, 400, 400, 400, 409])
  // Both are sent at the same time, and either may win. The other one has to get 409.
  const answers = await Promise.all([decide('accounts', sent), decide('hr', sent)])
  expect(answers.map(({ status }) => status)).toEqual(expect.arrayContaining([200, 409]))
  // A clock that comes in after the decision must leave the settled sheet as it is.
  await clock(['2024-03-06 01:00:00'])
  expect(await stored('2024-03-05')).toMatchObject({
    time_checkin: '2024-03-05T00:52:31.000Z',
    time_checkin_last_mod_by: null,
    time_checkout: '2024-03-05T10:00:00.000Z',
    time_checkout_last_mod_by: expect.any(Number),
    time_rawtime: 9.13,
    time_roundedtime: 7.75,
    time_approval_status: 1,
  })
})

it('approves no hours of a plan that has been corrected since they were read', async () => {
  const { code, ids } = await addTeam(a.as.hr, [{ emp_parentid: a.id.accounts }])
  const day = { ws_employee: ids[0], ws_date: '2024-03-12', ws_day_type1: 93 }
  const times = { ws_normal_start1: '09:00', ws_normal_end1: '18:00', ws_rest_start: '13:00', ws_rest_end: '14:00' }
  await a.as.hr.put('/api/WorkSchedule/', { ...day, ...times })
  await clock(['2024-03-12 01:00:00', '2024-03-12 10:00:00'], `${code}-1`)
  const read = async () => sheetsOf(await load('accounts')).find((sheet) => sheet.time_checkdate === day.ws_date)!
  // Sends back the hours and the version exactly as they were read, like an approver who changes
  // nothing.
  const approve = ({ time_id, time_version, time_roundedtime }: Row) =>
    decide('accounts', { time_id, time_version, time_roundedtime })
  const seen = await read()
  // Lengthens the break from one hour to two. Of the nine hours clocked, 8 were paid when the
  // sheet was first read and 7 are now, so the first approval has to be refused.
  await a.as.hr.put(`/api/WorkSchedule/${ids[0]}/${day.ws_date}`, { ws_rest_end: '15:00' })
  expect(await approve(seen)).toMatchObject({ status: 409, body: { error: 'changed' } })
  expect((await approve(await read())).status).toBe(200)
  expect([seen.time_roundedtime, (await stored(day.ws_date, ids[0])).time_roundedtime]).toEqual([8, 7])
})

it('pays no break that was clocked on a free day, also after its approver has moved the out', async () => {
  const { code, ids } = await addTeam(a.as.hr, [{ emp_parentid: a.id.accounts }])
  // This new employee has no plan for the day. He is there from 00:00 to 09:00 UTC and out from
  // 04:02 to 04:58. The raw time stays at 9 hours, while the 56 minutes leave 8:04, which is
  // rounded to 8.
  const clocks = ['00:00:00', '04:02:00', '04:58:00', '09:00:00'].map((time) => `2024-03-10 ${time}`)
  await clock(clocks, `${code}-1`)
  const sheet = sheetsOf(await load('accounts')).find(({ time_checkdate }) => time_checkdate === '2024-03-10')!
  expect(sheet).toMatchObject({
    time_rest_checkin: '2024-03-10T04:02:00.000Z',
    time_rest_checkout: '2024-03-10T04:58:00.000Z',
    time_rawtime: 9,
    time_roundedtime: 8,
  })
  const { time_id, time_version } = sheet
  // 15:00 at +07:00 is 08:00 UTC, an hour earlier than clocked: 8 hours less 56 minutes make 7:04,
  // rounded to 7. The card carries no rounded hours, so those worked out from the times are
  // stored.
  await decide('accounts', { time_id, time_version, time_checkout: '2024-03-10 15:00' })
  expect(await stored('2024-03-10', ids[0])).toMatchObject({ time_roundedtime: 7, time_approval_status: 1 })
})

it('shows a night once it has ended, and an unplanned one once nobody can still be at work', async () => {
  const yesterday = addDays(todayIn('Asia/Kuala_Lumpur'), -1)
  // The shift starts yesterday at 23:59. An end before that hour belongs to the next day, so 23:58
  // means late today and 00:01 means just after last midnight. Planned overtime is cleared, so
  // that only this end counts.
  const planUntil = (end: string) =>
    a.query(`update thp_workschedule set ws_normal_start1 = '23:59', ws_normal_end1 = ${end},
      ws_ot_start1 = null, ws_ot_end1 = null where ws_employee = ${a.id.cashier} and ws_date = '${yesterday}'`)
  await plan(yesterday)
  // This is 09:00 of yesterday in company time. It is needed for a sheet to exist at all.
  await clock([`${yesterday} 01:00:00`])
  const { time_id } = await stored(yesterday)
  const isShown = async () => sheetsOf(await load('accounts')).some((sheet) => sheet.time_id === time_id)
  await planUntil(`'23:58'`)
  expect(await isShown()).toBe(false)
  // A hidden sheet can't be decided either, even by someone who knows its id.
  expect((await decide('accounts', { time_id })).status).toBe(404)
  await planUntil(`'00:01'`)
  expect(await isShown()).toBe(true)
  // Long shifts often end with planned overtime.
  const planOvertime = (start: string, end: string) =>
    a.query(`update thp_workschedule set ws_ot_start1 = ${start}, ws_ot_end1 = ${end}
      where ws_employee = ${a.id.cashier} and ws_date = '${yesterday}'`)
  await planOvertime(`'00:01'`, `'23:58'`)
  // The shift itself ended at 00:01, but its overtime runs until 23:58 today, and the sheet waits
  // for the later of the two.
  expect(await isShown()).toBe(false)

  await planUntil('null')
  const setTimes = (times: string) => a.query(`update thp_timesheet set ${times} where time_id = ${time_id}`)
  // Without a planned end the time since the check-in decides. A sheet with no check-out is still
  // hidden after 13 hours and shown after 14, while a check-out shows it at once.
  await setTimes(`time_checkin = now() - interval '13 hours', time_checkout = null`)
  expect(await isShown()).toBe(false)
  await setTimes('time_checkout = now()')
  expect(await isShown()).toBe(true)
  await setTimes(`time_checkin = now() - interval '14 hours', time_checkout = null`)
  expect(await isShown()).toBe(true)
})

it('moves a clock of the next day for good, with its instant', async () => {
  // In company time these are 07:00 on 1 April, then 00:30:20, 09:00 and 18:00 on 2 April. The
  // second is the late end of the first day, though it falls on the next.
  await clock(['2024-03-31 23:00:00', '2024-04-01 16:30:20', '2024-04-02 01:00:00', '2024-04-02 10:00:00'])
  const { time_id } = await stored('2024-04-01')
  const { body } = await a.as.accounts.put(`${base}/TimeAttendance/GetById`, { time_id, timeZone: '+07:00' })
  // Both lists include the clocks of the day itself: one with the day before, and one plus three
  // with the day after.
  expect([body.data.prevDateData.length, body.data.nextDateData.length]).toEqual([1, 4])
  const late = body.data.nextDateData[1]
  const move = (login: Login) =>
    a.as[login].put('/api/BulkUpdate/RawTimeSheet/', [{ ...late, clock_date: '2020-01-01', clock_id: time_id }])
  expect([(await move('sales')).status, (await move('accounts')).status]).toEqual([404, 200])
  await decide('accounts', { time_id, time_checkout: late.dateTime }, 'deny')
  // Planning the next day works its sheet out again, which must not draw the moved clock back: 2
  // April starts at 09:00 and not at 00:30.
  await plan('2024-04-02')
  expect(await stored('2024-04-01')).toMatchObject({
    time_checkout: '2024-04-01T16:30:20.000Z',
    time_approval_status: 2,
  })
  expect(await stored('2024-04-02')).toMatchObject({ time_checkin: '2024-04-02T01:00:00.000Z' })
})

it('approves a sheet whose other times change by the clock that it takes, and moves none to one that was changed since', async () => {
  const { code, ids } = await addTeam(a.as.hr, [{ emp_parentid: a.id.accounts }])
  const planDay = (ws_date: string, ws_normal_start1: string, ws_normal_end1: string) =>
    a.as.hr.put('/api/WorkSchedule/', {
      ws_employee: ids[0],
      ws_date,
      ws_day_type1: 93,
      ws_normal_start1,
      ws_normal_end1,
    })
  await planDay('2024-05-06', '22:00', '06:00')
  await planDay('2024-05-07', '06:00', '14:00')
  // He clocks once between his night and his morning, which stands for both.
  await clock(['2024-05-06 13:56:16', '2024-05-06 22:05:46', '2024-05-07 05:41:53'], `${code}-1`)
  const [night, morning] = [await stored('2024-05-06', ids[0]), await stored('2024-05-07', ids[0])]
  expect([night.time_checkout, morning.time_checkin]).toEqual(Array(2).fill('2024-05-06T22:05:46.000Z'))
  const [{ clock_no, clock_id }] =
    await a.query(`select clock_no, clock_id from thp_rawtimesheet where clock_empid = ${ids[0]}
    and clock_time = '22:05:46'`)
  // Picks the sheet that uses the clock without holding it, whichever that is, so that the move
  // really changes something.
  const taking = [night, morning].find(({ time_id }) => time_id !== clock_id)
  const field = taking === night ? 'time_checkout' : 'time_checkin'
  const { time_version } = sheetsOf(await load('accounts')).find(({ time_id }) => time_id === taking.time_id)!
  const move = (time_version: unknown) =>
    a.as.accounts.put('/api/BulkUpdate/RawTimeSheet/', [{ clock_no, clock_id: taking.time_id, time_version }])

  expect((await move('older')).status).toBe(409)
  expect(await stored('2024-05-07', ids[0])).toEqual(morning)
  const [moved] = (await move(time_version)).body
  expect(moved.time_version).not.toBe(time_version)
  // The move has given the sheet a new version, and the approval needs that one. 05:05 at +07:00
  // is 22:05 UTC, the minute of the moved clock, so the stored time has to keep its 46 seconds.
  const card = { time_id: taking.time_id, time_version: moved.time_version, [field]: '2024-05-07 05:05' }
  expect((await decide('accounts', card)).status).toBe(200)
  expect(await stored(taking.time_checkdate, ids[0])).toMatchObject({
    [field]: '2024-05-06T22:05:46.000Z',
    time_approval_status: 1,
  })
})

it("shows the oldest hundred and then the next, never today's sheets or one's own", async () => {
  const days = Array.from({ length: 101 }, (_, day) => addDays('2023-01-01', day))
  await clock(days.map((day) => `${day} 01:00:00`))
  // This is a sheet of hr's own and older than all the others. It would head the first page if
  // one's own sheets were shown.
  await clock(['2022-01-03 01:00:00'], 'E018')
  const first = await load('hr')
  // Holds only while no other sheet that waits for hr is older than these days. A case added above
  // has to use later dates or settle its sheets.
  expect(sheetsOf(first).map((sheet) => sheet.time_checkdate)).toEqual(days.slice(0, 100))
  const rest = await load('hr', first.next)
  // The hundred and first day opens the second page, which has no further page after it.
  expect([sheetsOf(rest)[0]!.time_checkdate, rest.next]).toEqual([days[100], undefined])
  expect(sheetsOf(rest).filter((sheet) => String(sheet.time_checkdate) >= todayIn('Asia/Kuala_Lumpur'))).toEqual([])
  expect((await decide('hr', await stored('2022-01-03', a.id.hr))).status).toBe(404)
})
