/*
 * Plays through what happens to mails that can't leave at once, with a mail server whose answers
 * the tests choose. A message is kept in the database, time is moved by shifting its dates back,
 * and sendKept is called by hand to try again. What counts is who got a mail, what is still kept,
 * and the state that the user's record shows.
 */
import { afterAll, beforeAll, beforeEach, expect, test } from 'vitest'
import { activationMail } from '../../../common/rules/activationMail.ts'
import type { Row } from '../../core/call.ts'
import { createService } from '../../createService.ts'
import { sql } from '../../database/sql.ts'
import { type MailServer, openMailServer } from '../../testing/openMailServer.ts'
import { type Caller, openTestService, type TestService } from '../../testing/openTestService.ts'
import { sendKept } from './sendKept.ts'

let server: MailServer
let tested: TestService
let admin: Caller
beforeAll(async () => {
  // The mail server comes first, as the service needs its address among the settings.
  server = await openMailServer()
  tested = await openTestService({ SMTP_URL: server.url })
  admin = await tested.signIn('admin')
})
afterAll(async () => {
  await tested.close()
  await server.close()
})
// Only the mail server is reset. Users and kept messages go on into the next test, so each test
// takes logins of its own.
beforeEach(() => {
  server.taken.length = 0
  server.answers.clear()
})

const readKept = () => tested.service.database.rows<Row>(sql`select * from kestrova.messages order by id`)
/** Lets minutes pass for all that is kept. */
const pass = (minutes: number) =>
  tested.service.database.rows(sql`update kestrova.messages set next_try = next_try - ${minutes} * interval '1 minute',
    good_until = good_until - ${minutes} * interval '1 minute'`)
const receivers = () => server.taken.map(({ to }) => to)
const addUser = async (login: string): Promise<number> =>
  (
    await admin.put('/api/User/', {
      user_login: login,
      user_login_name: login,
      user_email: `${login}@mails.example`,
      user_roles: '6',
    })
  ).body.user_no
const mail = async (user: number) => (await admin.get(`/api/User/Activation/Get/${user}`)).body
const stateOf = async (user: number) => (await admin.get(`/api/User/${user}`)).body.user_activation_mail
const bellOf = async (caller: Caller) => (await caller.get('/api/NotificationEvent/')).body.data as Row[]

test('A link that the server puts off is told as kept, lies encrypted, and is sent once by one of two services', async () => {
  const user = await addUser('later')
  // Codes that begin with 4 put a mail off, those with 5 refuse it for good.
  server.answers.set('later@mails.example', '451 Come back later')
  expect(await mail(user)).toMatchObject({ result: true, status: 'warning' })
  expect(await stateOf(user)).toBe(activationMail.kept)
  // The second replaces the first, whose link is good no more.
  await mail(user)
  const kept = await readKept()
  expect(kept).toHaveLength(1)
  // Neither the address nor the link can be read from the row.
  expect(JSON.stringify(kept)).not.toMatch(/mails\.example|SetUserPassword/)

  // A second service on the same database, as when two of them run side by side.
  const again = await createService(tested.service.settings, tested.service.database)
  await sendKept(again)
  // The next try is still ahead, so calling early sends nothing.
  expect(server.taken).toEqual([])
  await pass(1)
  await sendKept(again)
  expect(await readKept()).toMatchObject([{ tries: 2 }])
  server.answers.clear()
  // The second failure came with `tries` at 1, so the wait is 2 to the power of 1, two minutes;
  // one would not do.
  await pass(2)
  // Both look for due messages at the same time; the row's lock lets just one of them take it.
  await Promise.all([sendKept(tested.service), sendKept(again)])
  expect(receivers()).toEqual(['later@mails.example'])
  expect([await readKept(), await stateOf(user)]).toEqual([[], activationMail.sent])
  // The link ends in two parts with a slash between them. Setting a password with them proves that
  // the mail holds the link that is still good.
  const [secretData, activationKey] = /#\/SetUserPassword\/(\S+)/.exec(server.taken[0]!.text)![1]!.split('/')
  const password = { setPassword: 'long enough', setConfirm: 'long enough' }
  const set = await tested.anyone.put('/public/api/User/Activation/Set/', { secretData, activationKey, ...password })
  expect(set.status).toBe(200)
})

test('A refused address is told at once, or by the bell when the refusal comes later', async () => {
  const user = await addUser('nobody')
  const refuse = () => server.answers.set('nobody@mails.example', '550 No such user')
  refuse()
  expect(await admin.get(`/api/User/Activation/Get/${user}`)).toMatchObject({
    status: 400,
    body: { error: 'mail_refused' },
  })
  // A refusal at the first try leaves nothing to send again.
  expect([await readKept(), await stateOf(user)]).toEqual([[], activationMail.refused])

  server.answers.set('nobody@mails.example', '450 Greylisted')
  await mail(user)
  // The answer changes between the tries, so the refusal comes when nobody waits for it any more.
  refuse()
  await pass(1)
  await sendKept(tested.service)
  expect([await readKept(), await stateOf(user)]).toEqual([[], activationMail.refused])
  expect(await bellOf(admin)).toContainEqual(expect.objectContaining({ noti_desc: 'nobody (nobody@mails.example)' }))
})

test('What is kept while the server is out of reach leaves once it is back, but no link that has run out', async () => {
  const [first, second] = [await addUser('patient'), await addUser('late')]
  await server.setOpen(false)
  expect(await mail(second)).toMatchObject({ status: 'warning' })
  // Three days go by for the second user's link only; the first user's mail is asked for
  // afterwards.
  await pass(72 * 60)
  expect(await mail(first)).toMatchObject({ status: 'warning' })
  const forgotten = { user_email: 'hr@kestrova.example', comp_id: 1 }
  await tested.anyone.put('/public/api/UserResetPassword/', forgotten)
  // Two rows, not three: the link that ran out is given up before the server is even tried. The
  // poll waits for the reset mail, which may be kept only after its request was answered.
  await expect.poll(async () => (await readKept()).map(({ tries }) => tries)).toEqual([1, 1])
  await server.setOpen(true)
  await pass(1)
  await sendKept(tested.service)
  expect(receivers().sort()).toEqual(['hr@kestrova.example', 'patient@mails.example'])
  // The late user's mail counts as refused though no server refused it, since its link had run
  // out.
  expect([await stateOf(first), await stateOf(second)]).toEqual([activationMail.sent, activationMail.refused])
})

test('A company that is being upgraded keeps back the mails of no other', async () => {
  const logins = ['waiting', 'too']
  const users = [await addUser(logins[0]!), await addUser(logins[1]!)]
  for (const login of logins) server.answers.set(`${login}@mails.example`, '451 Come back later')
  for (const user of users) await mail(user)
  server.answers.clear()
  await pass(1)
  const { database, companies } = tested.service
  const { schema } = companies.list('DEMO').find(({ name }) => name === 'Kestrova Trading')!
  let finish = () => {}
  const upgrade = new Promise<void>((done) => (finish = done))
  // Holds up each use of this company's tables until finish() is called.
  database.beforeUse(schema, () => upgrade)
  // She names no company, so each of them is searched.
  await tested.anyone.put('/public/api/UserResetPassword/', { user_email: 'hr@kestrova.example' })
  // Both waiting mails are due by now, yet only the other company's arrives.
  await expect.poll(receivers).toEqual(['hr@kestrova.example'])
  expect(server.taken[0]!.text).toContain('Kestrova Retail')
  finish()
  // Sends anew at each poll, as the held company's reset mail is written only after the upgrade.
  // In the end the same address has two mails, one from each company.
  await expect
    .poll(async () => (await sendKept(tested.service), receivers().sort()))
    .toEqual([...Array<string>(2).fill('hr@kestrova.example'), 'too@mails.example', 'waiting@mails.example'])
})
