/*
 * Checks the bell and the broadcasts as three users see them, with news created either through the
 * routes or directly in the database. The tests run in order on one service, so later ones compare
 * with a count taken beforehand or put back what they changed. Several of them change rows by
 * plain SQL, past the saving rules, to show that the lists are judged when they are read.
 */
import { afterAll, beforeAll, expect, test } from 'vitest'
import type { NotificationRow } from '../../../common/actions/notifications/notificationEvent.ts'
import { addDays, todayIn } from '../../../common/rules/businessDays.ts'
import { asService } from '../companies/equipCompany.ts'
import type { Call, Row } from '../../core/call.ts'
import { sql } from '../../database/sql.ts'
import { storeRecords } from '../../entities/storeRecords.ts'
import { type Caller, openTestService, type TestService } from '../../testing/openTestService.ts'
import { notifyUsers } from './notifyUsers.ts'

let service: TestService
const users: Record<string, Caller> = {}
beforeAll(async () => {
  service = await openTestService()
  for (const login of ['sales', 'hr', 'staff']) users[login] = await service.signIn(login)
  // Clears what the test data may already hold for these users, so that the first test can expect
  // exact counts.
  for (const user of Object.values(users)) await user.get('/api/NotificationTarget/ClearAll')
})
afterAll(() => service.close())

/**
 * Runs a task with a `Call` of its own for the DEMO company, for what the tests do without a
 * route: `notifyUsers`, `storeRecords` and plain SQL.
 */
const work = <T>(task: (call: Call) => Promise<T>) =>
  asService(service.service, service.service.companies.list('DEMO')[0]!, task)
const listOf = async (login: string): Promise<NotificationRow[]> =>
  (await users[login]!.get('/api/NotificationEvent/')).body.data
const countOf = async (login: string): Promise<number> =>
  (await users[login]!.get('/api/NotificationEvent/CountMessageNumber')).body.countMsg

test('The bell counts what waits for each user until he has read it', async () => {
  await work(async (call) => {
    const found = await call.db.rows<{ user_no: number }>(
      sql`select user_no from usermst where user_login in ('sales', 'hr')`,
    )
    const receivers = found.map(({ user_no }) => user_no)
    // The receivers are passed twice on purpose. `notifyUsers` removes duplicates, so the bell
    // below shows 2 and not 3.
    await notifyUsers(call, [...receivers, ...receivers], {
      type: 'Leave',
      record: 7,
      text: 'Annual leave',
      status: 'Pending',
      path: '/MyProfile',
    })
    // Record 77 begins with the same digit as record 7, so marking 7 as read must leave it alone.
    // It has no status or path, which are stored as null.
    await notifyUsers(call, receivers, { type: 'Leave', record: 77, text: 'Medical leave' })
    // With no receivers `notifyUsers` returns before it writes an event.
    await notifyUsers(call, [], { type: 'Leave', record: 8, text: 'Nobody' })
  })
  expect([await countOf('sales'), await countOf('hr'), await countOf('staff')]).toEqual([2, 2, 0])
  const [newest, first] = await listOf('sales')
  expect(newest).toMatchObject({ noti_desc: 'Medical leave', noti_desc_status: null, noti_goto: null })
  expect(first).toMatchObject({
    noti_type: 'Leave',
    noti_desc: 'Annual leave',
    noti_desc_status: 'Pending',
    noti_goto: '/MyProfile',
  })
  // The company's clock stands eight hours ahead.
  expect(Math.abs(Date.parse(first!.noti_sys_last_mod_date) - Date.now() - 8 * 3_600_000)).toBeLessThan(60_000)

  // Only the reader's own target is marked: sales goes from 2 to 1, while hr still has 2.
  await users.sales!.get('/api/NotificationEvent/MarkRead/Leave/7')
  expect([await countOf('sales'), await countOf('hr')]).toEqual([1, 2])
  const open = async (login: string) =>
    (
      await users[login]!.get(
        `/api/NotificationTarget/UpdateIfClicked?noti_event_id=${newest!.NotificationTarget.noti_event_id}`,
      )
    ).body
  // Staff was never told of this event, so the update finds no row and gives 0; for sales it gives
  // 1.
  expect([await open('staff'), await open('sales')]).toEqual([[0], [1]])
  // Opening counts as reading, so the bell falls to 0, but both entries stay in the list until
  // they are cleared.
  expect([await countOf('sales'), (await listOf('sales')).length]).toEqual([0, 2])
  await users.sales!.get('/api/NotificationTarget/ClearAll')
  expect([await listOf('sales'), (await listOf('hr')).length]).toEqual([[], 2])
})

test('A broadcast reaches whom it names, in its time, with its pictures', async () => {
  // This is the date in UTC, while messages are judged by the company's date, which can already be
  // a day further on. The cases therefore keep two days' distance, so that the difference can't
  // change a result.
  const dayFromNow = (days: number) => new Date(Date.now() + days * 86_400_000).toISOString().slice(0, 10)
  // Sorting by `user_login = 'staff'` in descending order puts staff first, so `departments[0]` is
  // his department.
  const departments = await work(({ db }) =>
    db.rows<{ emp_deptid: number }>(
      sql`select emp_deptid from usermst join thp_employee on emp_id = user_emp_id
        where user_login in ('sales', 'hr', 'staff') order by user_login = 'staff' desc`,
    ),
  )
  // Otherwise a department would not tell the users apart.
  expect(new Set(departments.map(({ emp_deptid }) => emp_deptid)).size).toBe(3)
  // What a message says, and who must find it. Empty lists name nobody and so reach everybody, as
  // leaving them out does. Users and roles together widen the circle: staff by name and Sales by
  // role reach both. One matching role out of several is enough.
  const cases: [Row, string[]][] = [
    [{}, ['sales', 'hr', 'staff']],
    [{ msg_receiver: [], msg_receiver_role: [] }, ['sales', 'hr', 'staff']],
    [{ msg_receiver: ['sales', 'hr'] }, ['sales', 'hr']],
    [{ msg_receiver_department: [departments[0]!.emp_deptid] }, ['staff']],
    [{ msg_receiver_role: ['Human Resource', 'Cashier'] }, ['hr']],
    [{ msg_receiver: ['staff'], msg_receiver_role: ['Sales'] }, ['sales', 'staff']],
    [{ msg_startdate: dayFromNow(-2), msg_enddate: dayFromNow(2) }, ['sales', 'hr', 'staff']],
    [{ msg_startdate: dayFromNow(2) }, []],
    [{ msg_enddate: dayFromNow(-2) }, []],
  ]
  // The company's own server has the pictures; without one there are none.
  const picturesOf = async (id: number): Promise<Row[]> =>
    (await users.staff!.get(`/api/BroadCastMsg/Pictures/${id}`)).body.data
  // Message 1 is asked for twice, before and after a report server is set, so only the server can
  // make the difference.
  expect(await picturesOf(1)).toEqual([])
  await work(({ db }) =>
    db.run(sql`update qel_setting set qelt_action_value = 'reports.example' where qelt_name = 'kv_api_host'`),
  )
  expect(await picturesOf(1)).toHaveLength(1)
  // Messages get the numbers 100 to 108 after their place in `cases`. The second picture is stored
  // before the first, so the right order below can only come from `notes_seq`.
  await work((call) =>
    storeRecords(call, [
      {
        BroadCastMsg: cases.map(([fields], place) => ({ msg_title: `Case ${place}`, msg_id: 100 + place, ...fields })),
      },
      {
        NotesValues: cases.flatMap((_, place) =>
          [2, 1].map((seq) => ({
            notes_no: 1,
            notes_code: 'MOBILE_MSG_FILE',
            notes_link_no: 100 + place,
            notes_seq: seq,
            notes_value: `${seq}.png`,
          })),
        ),
      },
    ]),
  )
  for (const [place, [fields, receivers]] of cases.entries()) {
    const reached: string[] = []
    for (const [login, user] of Object.entries(users)) {
      const { rows } = (await user.post('/api/BroadCastMsg/', { msg_id: 100 + place })).body.data
      const pictures: Row[] = (await user.get(`/api/BroadCastMsg/Pictures/${100 + place}`)).body.data
      if (rows.length) reached.push(login)
      // The file name is the last segment but one of the picture's path. Whoever doesn't find the
      // message gets no pictures either.
      expect(pictures.map(({ picture }) => String(picture).split('/').at(-2))).toEqual(
        rows.length ? ['1.png', '2.png'] : [],
      )
    }
    // The expected logins are filtered from `users` to have the order in which they were gathered.
    // The fields are passed along so that a failure names its case.
    expect(reached, JSON.stringify(fields)).toEqual(Object.keys(users).filter((login) => receivers.includes(login)))
  }
  const { rows } = (await users.staff!.post('/api/BroadCastMsg/')).body.data
  // Newest first, and cases 7 and 8 lie outside their dates, so number 106 leads the list.
  expect(rows[0].msg_title).toBe('Case 6')
})

test('A broadcast to a department leaves the bell of who has changed to another', async () => {
  const admin = await service.signIn('admin')
  const [staff] = await work(({ db }) =>
    db.rows<{ emp_id: number; emp_deptid: number }>(
      sql`select emp_id, emp_deptid from usermst join thp_employee on emp_id = user_emp_id where user_login = 'staff'`,
    ),
  )
  const { emp_id, emp_deptid } = staff!
  // Not even a role that his company has made itself, without any screen, keeps it from him.
  const roles = await work(({ db }) =>
    db.row<{ user_no: number; user_roles: string }>(
      sql`select user_no, user_roles from usermst where user_login = 'staff'`,
    ),
  )
  // The new role is given no routes, and it becomes the only role staff has for this test.
  const { role_no } = (await admin.put('/api/Role', { role_name1: 'Gardener' })).body
  await admin.put(`/api/User/${roles!.user_no}`, { user_roles: [role_no] })
  // Saved through the route, so `broadcastRule` delivers it at once and staff is told without a
  // further step.
  await admin.put('/api/BroadCastMsg/', { msg_title: 'Stocktaking', msg_receiver_department: [emp_deptid] })
  const isTold = async () => (await listOf('staff')).some(({ noti_desc }) => noti_desc === 'Stocktaking')
  expect(await isTold()).toBe(true)
  // Moves him by plain SQL, so no rule withdraws the notification. If it disappears, the list
  // itself has compared his present department.
  const move = (department: number) =>
    work(({ db }) => db.run(sql`update thp_employee set emp_deptid = ${department} where emp_id = ${emp_id}`))
  await move(emp_deptid + 1)
  expect(await isTold()).toBe(false)
  // Department and roles are put back, because the next test uses staff too.
  await move(emp_deptid)
  await admin.put(`/api/User/${roles!.user_no}`, { user_roles: roles!.user_roles })
})

test('A broadcast counts and is listed until its last day has passed', async () => {
  // The day has to be the company's own, since `todaysMessages` compares in its time zone; around
  // midnight the UTC date could be another one.
  const today = todayIn('Asia/Kuala_Lumpur')
  const admin = await service.signIn('admin')
  const before = await countOf('staff')
  // First and last day are the same, which still counts as one full day because `between` includes
  // both ends.
  const message = { msg_title: 'Fire drill', msg_startdate: today, msg_enddate: today }
  const { body } = await admin.put('/api/BroadCastMsg/', message)
  const titles = async () => (await listOf('staff')).map(({ noti_desc }) => noti_desc)
  expect([await countOf('staff'), (await titles())[0]]).toEqual([before + 1, 'Fire drill'])
  // The night passes.
  await work(({ db }) =>
    db.run(sql`update broadcast_msg set msg_startdate = ${addDays(today, -1)}, msg_enddate = ${addDays(today, -1)}
      where msg_id = ${body.msg_id}`),
  )
  // The event was neither deleted nor marked as read, yet it leaves both the count and the list,
  // since the message's dates are checked at reading.
  expect([await countOf('staff'), (await titles()).includes('Fire drill')]).toEqual([before, false])
})
