/*
 * Tests the mailing of schedules from the request of a planner to the letters that a mail server
 * of the tests takes. One mail server, one service and one signed-in user serve all tests, so each
 * test adds a team of its own and reads only what the server took since the last reset. Replies
 * set per address make the server refuse a letter or put it off.
 */
import { afterAll, beforeAll, beforeEach, expect, test } from 'vitest'
import type { Row } from '../../../core/call.ts'
import { sql } from '../../../database/sql.ts'
import { addTeam } from '../../../testing/addTeam.ts'
import { type MailServer, openMailServer } from '../../../testing/openMailServer.ts'
import { type Caller, openTestService, type TestService } from '../../../testing/openTestService.ts'
import { sendKept } from '../../access/sendKept.ts'
import { asService } from '../../companies/equipCompany.ts'
import { settleLeave } from './settleLeave.ts'

let server: MailServer
let tested: TestService
let hr: Caller
// The mail server opens first, as the service is given its address when it starts.
beforeAll(async () => {
  server = await openMailServer()
  tested = await openTestService({ SMTP_URL: server.url })
  hr = await tested.signIn('hr')
})
afterAll(async () => {
  await tested.close()
  await server.close()
})
// Only the mail server is reset; employees, plans and waiting messages stay in the database from
// test to test.
beforeEach(() => {
  server.taken.length = 0
  server.answers.clear()
})

/** Days of March 2031, which begins on a Saturday. */
const march = (day: number) => `2031-03-${String(day).padStart(2, '0')}`
/**
 * Monday to Wednesday.
 */
const period = { dateFrom: march(3), dateTo: march(5) }
const shift = (ws_employee: number, date: number) => ({
  ws_employee,
  ws_date: march(date),
  ws_day_type1: 93,
  ws_normal_start1: '09:00',
  ws_normal_end1: '18:00',
})

/** Saves and mails a department's days, and answers what its planner is told. */
async function mail(department: number, creates: Row[] = [], days = period): Promise<Row> {
  // Without `creates` this mails the days as they are stored.
  const save = { creates, updates: [], sendMail: true, searches: { ...days, department } }
  // The save itself tells who has no address; who was refused or put off is known only from the
  // outcome of the batch.
  const { mailing } = (await hr.put('/api/WorkSchedule/Flexible/Create', save)).body
  const outcome = (await hr.get(`/api/WorkSchedule/Flexible/Mailing/${mailing.batch}`)).body
  return { unreached: mailing.unreached, ...outcome }
}
/**
 * Writes an approved request straight into the tables. `half` is 1 or 2 for one half of the day,
 * and null for the whole day.
 */
const approveLeave = (employee: number, date: number, half: number | null = null) =>
  asService(tested.service, tested.service.companies.find(1)!, async (call) => {
    await call.db.run(sql`with request as (
        insert into approval_request_header (approval_group, aprq_approval_no, aprq_date, aprq_emp_request,
          aprq_approval_status)
        select 1, approval_no, ${march(date)}, ${employee}, 2 from approvalmst where approval_code = 'AL' returning *)
      insert into approval_request_detail (aprdt_transno, aprdt_aprq_no, aprdt_objective, aprdt_description,
        aprdt_start_date, aprdt_end_date, aprdt_time_options)
      select 1, aprq_no, aprq_approval_no, 'Away', ${march(date)}, ${march(date)}, ${half} from request`)
    // The insert alone changes no plan, so the leave is settled here in the same call.
    await settleLeave(call, employee, march(date), march(date))
  })
/**
 * The latest letter to an address, or undefined if none was taken.
 */
const textTo = (address: string) => server.taken.findLast(({ to }) => to === address)?.text
const allTold = { unreached: [], refused: [], kept: [] }

test('A whole department hears of its shifts from a server that takes three connections at once', async () => {
  const members = Array.from({ length: 12 }, (_, place) => ({ emp_email: `m${place}@team.example` }))
  const { deptId, ids } = await addTeam(hr, members)
  expect(
    await mail(
      deptId,
      ids.map((id) => shift(id, 3)),
    ),
  ).toEqual(allTold)
  // Sorted on both sides, as letters sent side by side may arrive in any order.
  expect(server.taken.map(({ to }) => to).sort()).toEqual(members.map(({ emp_email }) => emp_email).sort())
  // One of the three connections stays free.
  expect(server.most).toBeLessThanOrEqual(2)
  expect(textTo('m7@team.example')).toContain('Mon 03/03/2031: 09:00-18:00')
})

test("The planner hears who gets no mail; a user's address serves for his employee", async () => {
  const { deptId, ids } = await addTeam(hr, [
    { emp_firstname: 'Aina' },
    { emp_firstname: 'Boon' },
    { emp_firstname: 'Chai', emp_email: 'gone@team.example' },
    { emp_firstname: 'Devi', emp_email: 'busy@team.example' },
    { emp_firstname: 'Unplanned' },
  ])
  const admin = await tested.signIn('admin')
  const user = { user_login: 'boon', user_login_name: 'Boon', user_email: 'boon@user.example', user_roles: '6' }
  await admin.put('/api/User/', { ...user, user_emp_id: ids[1] })
  // A reply in the 500s is final, so Chai counts as refused; one in the 400s is for now, so Devi's
  // letter is kept for another try.
  server.answers.set('gone@team.example', '550 No such user').set('busy@team.example', '452 Mailbox full')
  const told = await mail(
    deptId,
    ids.slice(0, 4).map((id) => shift(id, 3)),
  )
  // The fifth member has no address either, but isn't named, as nothing is planned for him.
  expect(told).toEqual({ unreached: ['Aina'], refused: ['Chai'], kept: ['Devi'] })
  expect(server.taken.map(({ to }) => to)).toEqual(['boon@user.example'])

  // A new schedule takes the place of the one that waits for the same days, and goes to the address as it is now.
  await hr.put(`/api/Employee/${ids[3]}`, { emp_email: 'devi@team.example' })
  expect(await mail(deptId, [shift(ids[3]!, 4)])).toMatchObject({ kept: [] })
  const texts = server.taken.flatMap(({ to, text }) => (to === 'devi@team.example' ? text : []))
  // Exactly one letter, with the day that was kept and the new one. The `s` flag lets the pattern
  // run across line breaks.
  expect(texts).toEqual([expect.stringMatching(/03\/03\/2031: 09:00.*04\/03\/2031: 09:00/s)])
  expect(textTo('busy@team.example')).toBeUndefined()
})

test('A father and a son with one name and one mailbox read whose days are whose', async () => {
  const wong = { emp_firstname: 'Somchai', emp_lastname: 'Wong', emp_email: 'wong@team.example' }
  const { deptId, ids } = await addTeam(hr, [wong, wong, { emp_firstname: 'Mali', emp_email: 'mali@team.example' }])
  const [father, son, mali] = ids as [number, number, number]
  await mail(deptId, [shift(father, 3), shift(son, 4), shift(mali, 5)])
  const codeOf = async (id: number) => (await hr.get(`/api/Employee/${id}`)).body.emp_code as string
  const letters = server.taken.filter(({ to }) => to === wong.emp_email).map(({ text }) => text)
  // Each letter is found by its day and must bear the code of the employee whose day it is, as the
  // name alone fits both.
  for (const [id, day] of [
    [father, '03/03/2031: 09'],
    [son, '04/03/2031: 09'],
  ] as const)
    expect(letters.find((text) => text.includes(day))).toContain(` · ${await codeOf(id)} : Somchai Wong\n`)
  // Her name follows the dot directly: nobody shares her mailbox, so no code is needed.
  expect(textTo('mali@team.example')).toContain(' · Mali')
})

test("A month's schedule that the server has put off comes before that of a week which has changed since", async () => {
  const { deptId, ids } = await addTeam(hr, [{ emp_firstname: 'Ek', emp_email: 'ek@team.example' }])
  const [id] = ids as [number]
  server.answers.set('ek@team.example', '451 Greylisted, try again later')
  // Other days than the week mailed below, so the later letter doesn't take the place of this one.
  const month = { dateFrom: march(1), dateTo: march(31) }
  expect(await mail(deptId, [shift(id, 4)], month)).toMatchObject({ kept: ['Ek'] })
  server.answers.clear()
  await hr.put(`/api/WorkSchedule/${id}/${march(4)}`, { ws_normal_start1: '14:00', ws_normal_end1: '22:00' })
  // The server takes letters again, yet this one is kept too, as the older one still waits.
  expect(await mail(deptId)).toMatchObject({ kept: ['Ek'] })
  // Makes both letters due now, so that the test needn't wait for the next try.
  await tested.service.database.rows(sql`update kestrova.messages set next_try = now()`)
  await sendKept(tested.service)
  // The old times come first and the changed ones last, so the letter read last is the one that
  // holds.
  expect(server.taken.map(({ text }) => /04\/03\/2031: \S+/.exec(text)?.[0])).toEqual([
    '04/03/2031: 09:00-18:00',
    '04/03/2031: 14:00-22:00',
  ])
})

test('Whoever has lost all his days is told so; half a day of leave is called that, with the shift', async () => {
  const { deptId, ids } = await addTeam(hr, [{ emp_email: 'free@team.example' }, { emp_email: 'half@team.example' }])
  const [free, half] = ids as [number, number]
  await mail(deptId, [shift(free, 4), shift(half, 3), shift(half, 4), shift(half, 5)])
  await hr.delete(`/api/WorkSchedule/Flexible/Delete/${free}/${march(4)}`)
  // One employee gets each kind of leave: a first half on the 3rd, both halves in two requests on
  // the 4th, and a whole day on the 5th. The other has half a day of leave on a day without a
  // shift.
  await approveLeave(half, 3, 1)
  await approveLeave(free, 3, 2)
  await approveLeave(half, 4, 1)
  await approveLeave(half, 4, 2)
  await approveLeave(half, 5)
  expect(await mail(deptId)).toEqual(allTold)
  // Two halves read as a whole day, without the shift. The empty last entry demands a line break
  // after the 5th, so nothing may follow "Leave" there.
  expect(textTo('half@team.example')).toContain(
    [
      'Mon 03/03/2031: Leave (1st half of the day), 09:00-18:00',
      'Tue 04/03/2031: Leave',
      'Wed 05/03/2031: Leave',
      '',
    ].join('\n'),
  )
  expect(textTo('free@team.example')).toContain('nothing is planned for you on these days')
  // Once: he hears no more of days that were never his again.
  server.taken.length = 0
  expect(await mail(deptId)).toEqual(allTold)
  expect(server.taken.map(({ to }) => to)).toEqual(['half@team.example'])
  // Once a new shift has been mailed to him, losing it is news again.
  await mail(deptId, [shift(free, 5)])
  await hr.delete(`/api/WorkSchedule/Flexible/Delete/${free}/${march(5)}`)
  server.taken.length = 0
  await mail(deptId)
  expect(textTo('free@team.example')).toContain('nothing is planned for you on these days')
})
