import { readdir, readFile } from 'node:fs/promises'
import { join } from 'node:path'
import { afterAll, beforeAll, expect, test, vi } from 'vitest'
import type { Row } from '../../core/call.ts'
import { Undelivered } from '../../core/messenger.ts'
import { activationMail } from '../../../common/rules/activationMail.ts'
import { type Sql, sql } from '../../database/sql.ts'
import { hashToken } from './passwords.ts'
import { type Caller, openTestService, type TestService } from '../../testing/openTestService.ts'
import { runTimedJobs } from '../../runTimedJobs.ts'
import { findSession } from './sessions.ts'

let service: TestService
beforeAll(async () => {
  service = await openTestService({ SUPPORT_USERS: 'ann:let me in' })
})
afterAll(() => service.close())

/** The messages to an address that have arrived, the newest last. */
async function readMessages(to: string): Promise<string[]> {
  const outbox = join(service.service.settings.dataDir, 'outbox')
  const names = (await readdir(outbox).catch(() => [])).filter((name) => !name.startsWith('.')).sort()
  const texts = await Promise.all(names.map((name) => readFile(join(outbox, name), 'utf8')))
  return texts.filter((text) => text.startsWith(`To: ${to}\n`))
}

/** The newest one, once it has arrived. */
const readMessage = (to: string): Promise<string> =>
  vi.waitUntil(async () => (await readMessages(to)).at(-1), 20_000) as Promise<string>

/** The connections that wait for what a transaction holds. */
const held = () =>
  service.service.database.rows(
    sql`select from pg_stat_activity where datname = current_database() and wait_event_type = 'Lock'`,
  )

const linkIn = (text: string) => /#\/\w+\/(\S+)/.exec(text)![1]!.split('/')
const signIn = (company: number, login: string, password: string) =>
  service.anyone.post('/oauth/token', {
    grant_type: 'client_credentials',
    client_id: company,
    client_secret: `${login}:${password}`,
  })

test('A business registers itself, its administrator sets a password and finds working menus', async () => {
  const register = () =>
    service.anyone.put('/public/api/CompanyRegistration/', {
      company: 'Gaharu Lane Coffee',
      email: 'owner@gaharu.example',
      region: 'TH',
    })
  // Taken letter by letter, unlike a name.
  const password = 'Chef’s choice'
  const done = { status: 200, body: { result: true } }
  expect(await Promise.all([register(), register()])).toMatchObject([done, done])
  const lost = linkIn(await readMessage('owner@gaharu.example'))
  // The answer or the mail was lost: he gets another mail, not another company.
  expect(await register()).toMatchObject(done)
  expect(service.service.companies.list().filter(({ name }) => name === 'Gaharu Lane Coffee')).toHaveLength(1)
  // A text that takes a careless check for ever.
  expect(
    (
      await service.anyone.put('/public/api/CompanyRegistration/', {
        company: 'X',
        email: `a@${'.'.repeat(60_000)}@`,
        region: 'TH',
      })
    ).status,
  ).toBe(400)
  const first = await readMessage('owner@gaharu.example')
  const [secretData, activationKey] = linkIn(first)
  // Nobody has vouched for the name yet: it may be an advertisement that a stranger sends to others.
  await service.anyone.put('/public/api/UserResetPassword/', { user_email: 'owner@gaharu.example' })
  await expect.poll(() => readMessage('owner@gaharu.example')).toContain('ResetUserPassword')
  const { custId } = service.service.companies.list().find(({ name }) => name === 'Gaharu Lane Coffee')!
  for (const mail of [first, await readMessage('owner@gaharu.example')]) {
    expect(mail).toContain(custId)
    expect(mail).not.toMatch(/Gaharu Lane/)
  }
  const set = (key = activationKey) =>
    service.anyone.put('/public/api/User/Activation/Set/', {
      secretData,
      activationKey: key,
      setPassword: password,
      setConfirm: password,
    })
  expect(lost).not.toContain(secretData)
  expect(await set('altered')).toMatchObject({ status: 400, body: { error: 'user_auth_key_not_found' } })
  const { body } = await set()
  expect(body).toMatchObject({ username: 'admin', compInfo: { text: 'Gaharu Lane Coffee' } })
  expect(await set()).toMatchObject({ status: 400, body: { error: 'user_auth_key_used', compInfo: body.compInfo } })

  expect((await signIn(body.compId, body.username, "Chef's choice")).status).toBe(401)
  const token = (await signIn(body.compId, body.username, password)).body
  const admin = service.callerOf(body.compId, token.access_token)
  expect((await admin.get('/api/Role/Sidebar')).body.data.length).toBeGreaterThan(5)
  expect((await admin.put('/api/Bank/', { bank_code: 'B1', bank_name: 'First bank' })).status).toBe(200)
  const colleague = { user_login: 'mei', user_login_name: 'Mei', user_email: 'mei@gaharu.example', user_roles: '1' }
  await admin.get(`/api/User/Activation/Get/${(await admin.put('/api/User/', colleague)).body.user_no}`)
  expect(await readMessage('mei@gaharu.example')).toContain('Gaharu Lane Coffee')
})

test.each([
  ['at the Thai server', 'TH', 'Asia/Kuala_Lumpur'],
  ['from Bangkok at a server of its own', 'INTRA', 'Asia/Bangkok'],
  ['there without telling from where', 'INTRA', undefined],
])("What registers %s has its country's time, currency and language", async (how, region, timeZone) => {
  const thai = { 'accept-language': 'th-TH' }
  const wanted = { company: 'ร้านกาแฟ', email: `owner@${how.length}.example`, region, timeZone }
  await service.anyone.put('/public/api/CompanyRegistration/', wanted, thai)
  const { schema } = service.service.companies.list().at(-1)!
  const rows = await service.service.database.transaction(schema, (db) =>
    db.rows(sql`select approval_name1, approval_name2, crcy_rate, cnty_name1, comp_name, comp_time_zone, widget_name
      from approvalmst, currencymst, qel_widget, companymst join countrymst on cnty_no = comp_country
      where approval_code = 'AL' and crcy_code in ('THB', 'USD') and widget_no = 5 order by crcy_code`),
  )
  const first = {
    approval_name1: 'ลาพักร้อน',
    approval_name2: 'Annual Leave',
    cnty_name1: 'ไทย',
    comp_name: 'ร้านกาแฟ',
    comp_time_zone: 'Asia/Bangkok',
    // Each user reads this one in his own language.
    widget_name: 'Time Attendance',
  }
  expect(rows).toEqual([
    { ...first, crcy_rate: 1 },
    { ...first, crcy_rate: 32.3 },
  ])
})

test('A business whose mail is refused hears so, and can register again', async () => {
  vi.spyOn(service.service.messenger, 'sendMail').mockRejectedValueOnce(new Undelivered('550 No such user', 'refused'))
  const register = () =>
    service.anyone.put('/public/api/CompanyRegistration/', {
      company: 'Rambai Tailors',
      email: 'owner@rambai.example',
      region: 'KL',
    })
  expect(await register()).toMatchObject({ status: 400, body: { error: 'mail_refused' } })
  expect(
    await service.service.database.rows(sql`select name from kestrova.companies where name = 'Rambai Tailors'`),
  ).toEqual([])
  expect((await register()).status).toBe(200)
})

test('An activation link that has run out can have a new one mailed, also after the mail server refused one', async () => {
  const sendMail = vi.spyOn(service.service.messenger, 'sendMail')
  const admin = await service.signIn('admin')
  const user = (
    await admin.put('/api/User/', {
      user_login: 'new',
      user_login_name: 'New One',
      user_email: 'new@kestrova.example',
      user_roles: '6',
    })
  ).body
  const mail = () => admin.get(`/api/User/Activation/Get/${user.user_no}`)
  const listed = async () =>
    (await admin.post('/api/User/', { user_login: 'new' })).body.data.rows[0].user_activation_mail
  expect(await listed()).toBe(activationMail.waiting)
  sendMail.mockRejectedValueOnce(new Undelivered('550 No such user', 'refused'))
  expect(await mail()).toMatchObject({ status: 400, body: { error: 'mail_refused' } })
  expect(await listed()).toBe(activationMail.refused)
  expect((await mail()).body.result).toBe(true)
  expect(await listed()).toBe(activationMail.sent)
  const text = await readMessage('new@kestrova.example')
  expect(text).toContain('/#/Login/DEMO')
  const [secretData, activationKey] = linkIn(text)
  await service.service.database.script(
    `update kestrova.links set expire_date = now() - interval '1 minute' where email = 'new@kestrova.example'`,
  )
  const link = { secretData, activationKey }
  expect(
    await service.anyone.put('/public/api/User/Activation/Set/', {
      ...link,
      setPassword: 'long enough',
      setConfirm: 'long enough',
    }),
  ).toMatchObject({
    status: 400,
    body: { error: 'user_auth_token_expire' },
  })
  const resend = () => service.anyone.put('/public/api/User/resendActivation', link)
  sendMail.mockRejectedValueOnce(new Undelivered('550 No such user', 'refused'))
  expect([(await resend()).status, await listed()]).toEqual([400, activationMail.refused])
  expect([(await resend()).status, await listed(), (await resend()).status]).toEqual([200, activationMail.sent, 400])
})

/** Has a forgotten password's link mailed; the answer follows it and tells why it is refused. */
async function readResetLink(user_email: string): Promise<() => Promise<string>> {
  await service.anyone.put('/public/api/UserResetPassword/', { user_email, comp_id: 1 })
  const [resetToken] = await vi.waitUntil(
    async () => /(?<=#\/ResetUserPassword\/)\S+/.exec(await readMessage(user_email)),
    20_000,
  )
  const password = { resetPassword: 'taken over', resetConfirm: 'taken over' }
  return async () =>
    (await service.anyone.put('/public/api/UserResetPassword/ResetConfirm', { resetToken, ...password })).body.error
}

test('The links that went to a mistyped address end when the address is corrected', async () => {
  const admin = await service.signIn('admin')
  const user = { user_login: 'typo', user_login_name: 'Typo', user_email: 'stranger@kestrova.example', user_roles: '6' }
  const { user_no } = (await admin.put('/api/User/', user)).body
  await admin.get(`/api/User/Activation/Get/${user_no}`)
  const [secretData, activationKey] = linkIn(await readMessage(user.user_email))
  const reset = await readResetLink(user.user_email)
  await admin.put(`/api/User/${user_no}`, { user_email: 'right@kestrova.example' })
  expect(await reset()).toBe('user_auth_key_not_found')
  const password = { setPassword: 'long enough', setConfirm: 'long enough' }
  const answer = await service.anyone.put('/public/api/User/Activation/Set/', {
    secretData,
    activationKey,
    ...password,
  })
  expect(answer).toMatchObject({ status: 400, body: { error: 'user_auth_key_not_found' } })
  // Nobody has reached the right address yet.
  expect((await admin.get(`/api/User/${user_no}`)).body.user_activation_mail).toBe(activationMail.waiting)
})

test('A forgotten password is reset by a mailed link; the answer is the same for an unknown address', async () => {
  const ask = (user_email: string) => service.anyone.put('/public/api/UserResetPassword/', { user_email, comp_id: 1 })
  expect((await ask('nobody@kestrova.example')).body).toEqual((await ask('staff@kestrova.example')).body)
  const before = await service.signIn('staff')
  const [resetToken] = linkIn(await readMessage('staff@kestrova.example'))
  const reset = (resetPassword: string, resetConfirm = resetPassword) =>
    service.anyone.put('/public/api/UserResetPassword/ResetConfirm', { resetToken, resetPassword, resetConfirm })
  expect((await reset('short')).status).toBe(400)
  expect((await reset('one password', 'another one')).status).toBe(400)
  expect((await reset('brand new one')).body.compInfo).toEqual({ custId: 'DEMO', id: 1, text: 'Kestrova Trading' })
  expect((await reset('and once more')).body.error).toBe('user_auth_key_used')
  expect((await signIn(1, 'staff', 'brand new one')).status).toBe(200)
  expect((await before.get('/api/Role/Sidebar')).status).toBe(401)
})

test('A mailbox with the links of two companies and of two users tells them apart by their subjects', async () => {
  const address = 'reader@kestrova.example'
  const till = { user_login: 'till', user_login_name: 'Till', user_email: address, user_roles: '6' }
  expect((await (await service.signIn('admin')).put('/api/User/', till)).status).toBe(200)
  await service.anyone.put('/public/api/UserResetPassword/', { user_email: address })
  const subjects = async () => new Set((await readMessages(address)).map((text) => /^Subject: (.*)$/m.exec(text)![1]))
  const names = ['Kestrova Retail · reader', 'Kestrova Trading · reader', 'Kestrova Trading · till']
  await expect.poll(subjects).toEqual(new Set(names.map((name) => `Choose a new KestrovaERP password · ${name}`)))
})

test('Colleagues who share a mailbox ask for new passwords one after the other, and end no link of each other', async () => {
  const admin = await service.signIn('admin')
  const user_email = 'tills@kestrova.example'
  for (const user_login of ['front', 'back'])
    await admin.put('/api/User/', { user_login, user_login_name: user_login, user_email, user_roles: '6' })
  for (const mails of [2, 4]) {
    await service.anyone.put('/public/api/UserResetPassword/', { user_email, comp_id: 1 })
    await expect.poll(async () => (await readMessages(user_email)).length).toBe(mails)
  }
  const texts = await readMessages(user_email)
  const reset = async (text: string) => {
    const password = { resetPassword: 'front till', resetConfirm: 'front till' }
    const sent = { resetToken: linkIn(text)[0], ...password }
    return (await service.anyone.put('/public/api/UserResetPassword/ResetConfirm', sent)).body.error
  }
  const [first, second] = texts.filter((text) => text.includes('the user front at'))
  expect([await reset(first!), await reset(second!)]).toEqual([undefined, 'user_auth_key_used'])
  expect(await reset(texts.findLast((text) => text.includes('the user back at'))!)).toBeUndefined()
})

test('Once its user has chosen a password, no link that was mailed before sets another', async () => {
  const admin = await service.signIn('admin')
  const user_email = 'twice@kestrova.example'
  const user = { user_login: 'twice', user_login_name: 'Twice', user_email, user_roles: '6' }
  const { user_no } = (await admin.put('/api/User/', user)).body
  const readActivation = async () => {
    await admin.get(`/api/User/Activation/Get/${user_no}`)
    const [secretData, activationKey] = linkIn(await readMessage(user_email))
    const password = { setPassword: 'a second one', setConfirm: 'a second one' }
    return async () =>
      (await service.anyone.put('/public/api/User/Activation/Set/', { secretData, activationKey, ...password })).body
        .error
  }
  const activate = await readActivation()
  expect(await (await readResetLink(user_email))()).toBeUndefined()
  expect(await activate()).toBe('user_auth_key_used')

  const activateAgain = await readActivation()
  const own = service.callerOf(1, (await signIn(1, 'twice', 'taken over')).body.access_token)
  const user_password = { curPass: 'taken over', newPass: 'his own again', confirmPass: 'his own again' }
  expect((await own.put('/api/MyProfile', { user_login_name: 'Twice', user_password })).status).toBe(200)
  expect(await activateAgain()).toBe('user_auth_key_used')
})

test('A new password gives up an address that was typed before it, and keeps one that comes along with it', async () => {
  const admin = await service.signIn('admin')
  const user_email = 'lost.phone@kestrova.example'
  const user = { user_login: 'lost', user_login_name: 'Lost', user_email, user_roles: '6' }
  const { user_no } = (await admin.put('/api/User/', user)).body
  const reset = async () => {
    await admin.get(`/api/ResetPassword/${user_no}`)
    const password = { resetPassword: 'taken over', resetConfirm: 'taken over' }
    const sent = { resetToken: linkIn(await readMessage(user_email))[0], ...password }
    expect((await service.anyone.put('/public/api/UserResetPassword/ResetConfirm', sent)).status).toBe(200)
  }
  const enter = async (password: string) =>
    service.callerOf(1, (await signIn(1, 'lost', password)).body.access_token as string)
  const choose = (newPass: string) => ({ user_password: { curPass: 'taken over', newPass, confirmPass: newPass } })
  const opens = async (address: string) => {
    const [secretData, activationKey] = linkIn(await readMessage(address))
    return (
      (await service.anyone.put('/public/api/User/EmailConfirm/Set/', { secretData, activationKey })).status === 200
    )
  }
  await reset()
  const type = async (caller: Promise<Caller>, fields: Row) =>
    (await (await caller).put('/api/MyProfile', { user_login_name: 'Lost', ...fields })).body.user_new_email
  const knowing = (curPass: string, user_email: string) => ({ user_email, user_password: { curPass } })

  expect(await type(enter('taken over'), knowing('taken over', 'finder@stranger.example'))).toBe(
    'finder@stranger.example',
  )
  expect(await type(enter('taken over'), choose('her own again'))).toBeNull()
  expect(await opens('finder@stranger.example')).toBe(false)

  await type(enter('her own again'), knowing('her own again', 'again@stranger.example'))
  await reset()
  expect(await opens('again@stranger.example')).toBe(false)

  // What an administrator has typed is the way back for whoever is shut out.
  await admin.put(`/api/User/${user_no}`, { user_email: 'right@kestrova.example' })
  await reset()
  expect(await opens('right@kestrova.example')).toBe(true)

  const user_new_email = 'moved@kestrova.example'
  expect(await type(enter('taken over'), { user_email: user_new_email, ...choose('her last one') })).toBe(
    user_new_email,
  )
  expect(await opens(user_new_email)).toBe(true)
})

test('A changed address counts once its owner has confirmed it', async () => {
  const admin = await service.signIn('admin')
  const { user_no } = (await admin.post('/api/User/', { user_login: 'hr' })).body.data.rows[0]
  expect((await admin.put(`/api/User/${user_no}`, { user_email: 'hr.new@kestrova.example' })).body).toMatchObject({
    user_email: 'hr@kestrova.example',
    user_new_email: 'hr.new@kestrova.example',
    notice: [{ values: { email: 'hr.new@kestrova.example' } }],
  })
  const [secretData, activationKey] = linkIn(await readMessage('hr.new@kestrova.example'))
  const reset = await readResetLink('hr@kestrova.example')
  const confirm = () => service.anyone.put('/public/api/User/EmailConfirm/Set/', { secretData, activationKey })
  // A mail program that looks at its links opens it first.
  expect([(await confirm()).status, (await confirm()).status]).toEqual([200, 200])
  // Somebody else may read the old address.
  expect(await reset()).toBe('user_auth_key_not_found')
  // Or its owner, and the new one is somebody else's.
  await expect.poll(() => readMessage('hr@kestrova.example')).toContain('If you did not ask for this')
  expect((await admin.get(`/api/User/${user_no}`)).body).toMatchObject({
    user_email: 'hr.new@kestrova.example',
    user_new_email: null,
  })
  await service.service.database.transaction(service.service.companies.find(1)!.schema, (db) =>
    db.run(sql`update usermst set user_email = 'hr@kestrova.example' where user_no = ${user_no}`),
  )
  expect((await confirm()).body.error).toBe('user_auth_key_used')
})

test("An account that another employee takes over is closed to its former user, and opens by a mail to the successor's address", async () => {
  const admin = await service.signIn('admin')
  const inCompany = (query: Sql) =>
    service.service.database.transaction(service.service.companies.find(1)!.schema, (db) => db.run(query))
  const employ = async (emp_code: string) =>
    (await admin.put('/api/Employee/', { emp_code, emp_firstname: emp_code })).body.emp_id
  const [user_emp_id, successor, next] = [await employ('FORM'), await employ('SUCC'), await employ('NEXT')]
  const user_email = 'former@kestrova.example'
  const account = { user_login: 'books', user_login_name: 'Books', user_email, user_roles: '6', user_emp_id }
  const { user_no } = (await admin.put('/api/User/', account)).body
  await inCompany(sql`update usermst set user_device = 'old phone', user_hphone = '0123456789',
    user_password = (select user_password from usermst where user_login = 'admin') where user_no = ${user_no}`)
  const former = await service.signIn('books')
  const reset = async () => {
    await admin.get(`/api/ResetPassword/${user_no}`)
    return readResetLink(user_email)
  }
  const open = await reset()
  const sets = (fields: Row) => admin.put(`/api/User/${user_no}`, fields)
  expect(await sets({ user_emp_id: successor })).toMatchObject({ status: 400, body: { fields: ['user_email'] } })
  expect((await former.get('/api/MyProfile')).status).toBe(200)
  const taken = { user_emp_id: successor, user_email: 'successor@kestrova.example' }
  // Whoever can be asked reads first who is shut out, and for whom.
  expect((await admin.put(`/api/User/${user_no}?answers=isGivenOn=no`, taken)).body).toMatchObject({
    question: 'isGivenOn',
    needsYes: true,
    values: { from: 'FORM : FORM', to: 'SUCC : SUCC', login: 'books' },
  })
  expect((await former.get('/api/MyProfile')).status).toBe(200)
  const saved = await sets(taken)
  expect(saved.body).toMatchObject({
    user_email: 'successor@kestrova.example',
    user_new_email: null,
    user_email_confirm: 0,
    user_device: null,
    user_hphone: null,
  })
  expect([
    (await former.get('/api/MyProfile')).status,
    (await signIn(1, 'books', 'kestrova-demo')).status,
    await open(),
  ]).toEqual([401, 401, 'user_auth_key_not_found'])
  const [secretData, activationKey] = linkIn(await readMessage('successor@kestrova.example'))
  const password = { setPassword: 'my own now', setConfirm: 'my own now' }
  await service.anyone.put('/public/api/User/Activation/Set/', { secretData, activationKey, ...password })
  const { access_token } = (await signIn(1, 'books', 'my own now')).body
  const own = service.callerOf(1, access_token)
  expect((await own.get('/api/User/Info')).body.user_emp_id).toBe(successor)

  // Who is taken out of an account still has it: he may come back, and anybody else takes it over.
  await sets({ user_emp_id: null })
  expect((await sets({ user_emp_id })).body.fields).toEqual(['user_email'])
  expect((await sets({ user_emp_id: successor })).body.notice).toBeUndefined()

  // Typed over without another employee, he would clock for the former one.
  const typedOver = { user_login: 'mei', user_email: 'mei@kestrova.example' }
  const typed = (fields: Row) => admin.put(`/api/User/${user_no}?answers=isSameUser=no`, fields)
  expect((await typed(typedOver)).body).toMatchObject({
    question: 'isSameUser',
    values: { login: 'mei', name: 'SUCC : SUCC' },
  })
  for (const field of ['user_login', 'user_email'] as const)
    expect((await typed({ [field]: typedOver[field] })).status).toBe(200)
  const moved = { user_login: 'mei@kestrova.new.example', user_email: 'mei@kestrova.new.example' }
  expect((await typed(moved)).status).toBe(200)

  // Nobody new: a user's first employee, and one whom an administrator chooses for himself.
  const outsider = { ...account, user_login: 'auditor', user_emp_id: null }
  const first = (await admin.put('/api/User/', outsider)).body.user_no
  expect((await admin.put(`/api/User/${first}`, { user_emp_id })).status).toBe(200)
  const self = (await admin.get('/api/User/Info')).body
  await admin.put(`/api/User/${self.user_no}`, { user_emp_id: next })
  expect([(await own.get('/api/MyProfile')).status, (await admin.get('/api/MyProfile')).status]).toEqual([200, 200])
  await admin.put(`/api/User/${self.user_no}`, { user_emp_id: self.user_emp_id })
})

test('A mistyped address is taken back by typing the present one, and its link opens nothing', async () => {
  const admin = await service.signIn('admin')
  const own = await service.signIn('accounts')
  const { user_no, user_email } = (await own.get('/api/MyProfile')).body
  const waitingAfter = async (saved: Promise<{ body: Row }>) => {
    await saved
    return (await admin.get(`/api/User/${user_no}`)).body.user_new_email
  }
  const asAdmin = (fields: Row) => waitingAfter(admin.put(`/api/User/${user_no}`, fields))
  const user_password = { curPass: service.service.settings.demoPassword }
  const asHimself = (fields: Row) =>
    waitingAfter(own.put('/api/MyProfile', { user_login_name: 'K', user_password, ...fields }))
  const opens = async ([secretData, activationKey]: string[]) =>
    (await service.anyone.put('/public/api/User/EmailConfirm/Set/', { secretData, activationKey })).status === 200

  for (const [place, save] of [asAdmin, asHimself].entries()) {
    const wrong = `wrong${place}@kestrova.example`
    expect(await save({ user_email: wrong })).toBe(wrong)
    const first = linkIn(await readMessage(wrong))
    // What doesn't send the address leaves it waiting.
    expect([await asAdmin({ user_hphone: `${place}` }), await asHimself({})]).toEqual([wrong, wrong])
    expect(await save({ user_email: wrong })).toBe(wrong)
    const again = linkIn(await readMessage(wrong))
    expect(again).not.toEqual(first)
    expect(await save({ user_email })).toBeNull()
    expect([await opens(first), await opens(again)]).toEqual([false, false])
  }

  const mail = vi
    .spyOn(service.service.messenger, 'sendMail')
    .mockRejectedValue(new Undelivered('550 No such user', 'refused'))
  const refused = await own.put('/api/MyProfile', {
    user_login_name: 'Kavitha',
    user_email: 'no@kestrova.example',
    user_password,
  })
  mail.mockRestore()
  expect(refused).toMatchObject({ status: 400, body: { error: 'mail_refused' } })
  expect((await own.get('/api/MyProfile')).body).toMatchObject({
    user_login_name: 'K',
    user_email,
    user_new_email: null,
  })
})

test('A phone is bound by a one-time password, to one user only; five wrong tries end the password', async () => {
  const bind = async (login: string, phone: string, serial: string) => {
    const user = await service.signIn(login)
    await user.put('/api/User/PhoneNumber', { user_hphone: phone, user_device_name: login })
    await user.put('/api/User/Device/ActivationOtp')
    const inputOtp = /\b(\d{6})\b/.exec((await readMessage(phone)).split('\n\n')[1]!)![1]!
    return {
      user,
      inputOtp,
      validate: (otp = inputOtp) => user.put('/api/User/Device/ValidateOtp', { inputOtp: otp, user_device: serial }),
    }
  }
  vi.spyOn(service.service.messenger, 'sendText').mockRejectedValueOnce(new Undelivered('No credit', 'refused'))
  const staff = await service.signIn('sales')
  await staff.put('/api/User/PhoneNumber', { user_hphone: '+60125550101', user_device_name: 'sales' })
  expect((await staff.put('/api/User/Device/ActivationOtp')).body.result).toBe(false)

  const sales = await bind('sales', '+60125550101', 'SERIAL-1')
  expect((await sales.validate(sales.inputOtp.replace(/(...)/, '$1 '))).body).toEqual({ result: true })
  expect((await sales.user.get('/api/User/Device/GetUserDevice')).body).toMatchObject({
    user_device: 'SERIAL-1',
    comp_id: 1,
  })
  expect((await sales.validate()).body.result).toBe(false)

  const cashier = await bind('cashier', '+60125550102', 'SERIAL-1')
  expect((await cashier.validate()).body).toMatchObject({
    result: false,
    message: expect.stringContaining('another user'),
  })

  const rivals = [await bind('hr', '+60125550104', 'SERIAL-3'), await bind('reader', '+60125550105', 'SERIAL-3')]
  // Both have looked for the phone's owner before either may write.
  const { answers } = await service.service.database.transaction('company_1', async (db) => {
    await db.run(sql`lock table usermst in share mode`)
    const validating = Promise.all(rivals.map(({ validate }) => validate()))
    await expect.poll(held).toHaveLength(2)
    return { answers: validating }
  })
  expect((await answers).filter(({ body }) => body.result)).toHaveLength(1)

  const accounts = await bind('accounts', '+60125550103', 'SERIAL-2')
  for (let attempt = 0; attempt < 5; attempt++) expect((await accounts.validate('wrong')).body.result).toBe(false)
  expect((await accounts.validate()).body.result).toBe(false)
  expect((await accounts.user.put('/api/User/Device/ValidateOtp', { inputOtp: '1', user_device: false })).status).toBe(
    400,
  )
})

const renew = (token: string) =>
  service.anyone.post('/oauth/token', {
    grant_type: 'refresh_token',
    client_id: 1,
    client_secret: 'null',
    refresh_token: `1:${token}`,
  })
const isIn = async ({ access_token }: Row) =>
  (await service.callerOf(1, access_token as string).get('/api/Role/Sidebar')).status === 200

test('Who lost the answer renews again, however late; signing out ends all renewals', async () => {
  const first = (await signIn(1, 'admin', 'kestrova-demo')).body
  const lost = (await renew(first.refresh_token)).body
  await service.service.database.script(`update company_1.tokens set tkn_replace_date = now() - interval '20 days',
    tkn_expire_date = now() - interval '19 days' where tkn_replace_date is not null`)
  await runTimedJobs(service.service)
  const second = (await renew(first.refresh_token)).body
  expect(second.refresh_token).not.toBe(lost.refresh_token)
  expect(await isIn(second)).toBe(true)
  await service.callerOf(1, second.access_token).get('/Logout')
  expect(await isIn(second)).toBe(false)
  expect((await renew(lost.refresh_token)).status).toBe(401)
})

test('A copied refresh token that comes after its successor has renewed ends that sign-in, and no other', async () => {
  const [first, other] = [await signIn(1, 'admin', 'kestrova-demo'), await signIn(1, 'admin', 'kestrova-demo')]
  const second = (await renew(first.body.refresh_token)).body
  const third = (await renew(second.refresh_token)).body
  expect([await isIn(second), await isIn(third)]).toEqual([true, true])
  expect((await renew(first.body.refresh_token)).status).toBe(401)
  expect([await isIn(second), await isIn(third), await isIn(other.body)]).toEqual([false, false, true])
  expect([(await renew(third.refresh_token)).status, (await renew(other.body.refresh_token)).status]).toEqual([
    401, 200,
  ])
})

test('Whoever renews at the moment when a sign-in is ended is out too', async () => {
  const ends = {
    'a copy': async (first: Row) => renew(first.refresh_token as string),
    'signing out': async (first: Row) => service.callerOf(1, first.access_token as string).get('/Logout'),
  }
  for (const [how, end] of Object.entries(ends))
    for (let round = 0; round < 5; round++) {
      const first = (await signIn(1, 'admin', 'kestrova-demo')).body
      const second = (await renew(first.refresh_token)).body
      const third = (await renew(second.refresh_token)).body
      const renewals = Array.from({ length: 4 }, () => renew(third.refresh_token))
      await end(first)
      const answers = await Promise.all(renewals)
      for (const { status, body } of answers) if (status === 200) expect(await isIn(body), how).toBe(false)
    }
}, 90_000)

test('A password that is changed while it is checked opens nothing', async () => {
  const { entering } = await service.service.database.transaction('company_1', async (db) => {
    await db.run(sql`update usermst set user_password = 'changed' where user_login = 'cashier'`)
    const entering = signIn(1, 'cashier', 'kestrova-demo')
    await expect.poll(held).toHaveLength(1)
    return { entering }
  })
  expect((await entering).status).toBe(401)
})

test('What was signed in before its user was switched off stays out when he is back', async () => {
  const admin = await service.signIn('admin')
  const phone = (await signIn(1, 'reader', 'kestrova-demo')).body
  const { user_no } = (await service.callerOf(1, phone.access_token).get('/api/User/Info')).body
  // Saved for another reason it stays in.
  await admin.put(`/api/User/${user_no}`, { user_login_name: 'Reader' })
  expect(await isIn(phone)).toBe(true)
  for (const user_active of [0, 1]) await admin.put(`/api/User/${user_no}`, { user_active })
  expect([await isIn(phone), (await renew(phone.refresh_token)).status]).toEqual([false, 401])
  expect((await signIn(1, 'reader', 'kestrova-demo')).status).toBe(200)
})

test('Tokens that have run out open nothing, and logging out with one ends its refresh token', async () => {
  const signInLongAgo = async (column: string) => {
    const { body } = await signIn(1, 'reader', 'kestrova-demo')
    await service.service.database.script(
      `update company_1.tokens set ${column} = now() - interval '1 second'
        where tkn_access = '${hashToken(body.access_token)}'`,
    )
    return { user: service.callerOf(1, body.access_token), refresh: body.refresh_token as string }
  }
  const idle = await signInLongAgo('tkn_expire_date')
  expect((await idle.user.get('/api/User/Device/GetUserDevice')).status).toBe(401)
  await idle.user.get('/Logout')
  expect((await renew(idle.refresh)).status).toBe(401)
  expect((await renew((await signInLongAgo('tkn_expire_date')).refresh)).status).toBe(200)
  expect((await renew((await signInLongAgo('tkn_refresh_expire_date')).refresh)).status).toBe(401)
})

test('A program that signs in for each of its calls has its rights remembered once', async () => {
  const rememberRights = async () => {
    const { body } = await signIn(1, 'reader', 'kestrova-demo')
    const find = () => findSession(service.service, `Bearer 1:${body.access_token}`)
    await find()
    return (await find())!.rights
  }
  const rights = await rememberRights()
  expect(await rememberRights()).toBe(rights)
})

test('A phone finds its backup again by its own secret alone; nobody reads it in the database', async () => {
  const { device_secret } = (
    await service.anyone.post('/oauth/token', {
      grant_type: 'client_credentials',
      client_id: 1,
      client_secret: 'admin:kestrova-demo',
      device_uuid: 'phone-1',
    })
  ).body
  const backup = {
    uuid: 'phone-1',
    sn: 'SN1',
    comps: '[{"id":1,"text":"The office"},{"id":2,"text":"The restaurant"}]',
    lastComp: '1',
    bt: 'the session',
    mset: null,
    localMenus: null,
    apiHost: null,
  }
  const proof = { 'device-secret': device_secret }
  expect((await service.anyone.post('/public/api/storage/set/device', backup)).status).toBe(403)
  expect(await service.anyone.post('/public/api/storage/set/device', backup, proof)).toMatchObject({
    status: 200,
    body: { bt: 'the session' },
  })
  expect((await service.anyone.get('/public/api/storage/get/device/phone-1', proof)).body).toMatchObject({
    sn: 'SN1',
    bt: 'the session',
  })
  // Both companies know the phone's identifier from her clocks.
  for (const secret of ['', 'guessed']) {
    const headers = { 'device-secret': secret }
    expect((await service.anyone.get('/public/api/storage/get/device/phone-1', headers)).body).toEqual({})
  }
  const stored = await service.service.database.rows(sql`select snapshot::text from kestrova.devices`)
  expect(JSON.stringify(stored)).not.toMatch(/the session|The office/)

  // An older version left a part of it open.
  const closed = service.service.secretKey.encrypt(JSON.stringify({ bt: 'its session' }))
  const older = JSON.stringify({ sn: 'SN1', closed })
  await service.service.database.rows(sql`update kestrova.devices set snapshot = ${older} returning uuid`)
  const found = await service.anyone.get('/public/api/storage/get/device/phone-1', proof)
  expect(found.body).toEqual({ sn: 'SN1', bt: 'its session' })
})

test('Public calls leave the connections to each other, however many come at once', async () => {
  const answers = await Promise.all(
    Array.from({ length: 40 }, (_, index) =>
      service.anyone.put('/public/api/User/EmailConfirm/Set/', { secretData: `guess ${index}`, activationKey: 'x' }),
    ),
  )
  expect(new Set(answers.map(({ status }) => status))).toEqual(new Set([400]))
})

test('What has run out is removed, what is good stays', async () => {
  const user = await service.signIn('admin')
  const write = (key: string) => user.put('/api/Bank/', { bank_code: key, bank_name: key }, { 'idempotency-key': key })
  await Promise.all([write('old'), write('new')])
  await service.service.database.script(`set search_path to company_1, kestrova;
    update answers set at = now() - interval '15 days' where key = 'old';
    update answers set at = now() - interval '3 days' where key = 'new';
    insert into links (id_hash, key_hash, kind, company_id, user_no, email, expire_date) values ('long ago', '', 'reset', 1, 1, '', now() - interval '91 days'), ('yesterday', '', 'reset', 1, 1, '', now() - interval '1 day');
    insert into tokens (tkn_user_no, tkn_access, tkn_expire_date, tkn_refresh_expire_date, tkn_replace_date) values (1, 'idle', now() - interval '30 days', now() - interval '1 hour', null), (1, 'renewable', now() - interval '1 hour', now() + interval '1 day', null);
    insert into one_time_pwd (otp_user_no, otp_pwd, otp_expire_date, otp_flag) values (1, 'out', now() - interval '1 minute', 1), (1, 'good', now() + interval '1 minute', 1);
    reset search_path`)
  await runTimedJobs(service.service)
  const left = await service.service.database.rows<{ name: string }>(sql`
    select key as name from kestrova.answers where key in ('old', 'new') union all select id_hash from kestrova.links
      where id_hash in ('long ago', 'yesterday')
    union all select tkn_access from company_1.tokens where tkn_access in ('idle', 'renewable')
      union all select otp_pwd from company_1.one_time_pwd where otp_pwd in ('out', 'good')`)
  expect(left.map(({ name }) => name).sort()).toEqual(['good', 'new', 'renewable', 'yesterday'])
  expect((await write('new')).status).toBe(200)
})

test('Support staff prove themselves on every call of their console', async () => {
  expect(
    (await service.anyone.post('/public/api/Support/Login', { supportUser: 'ann', supportPasswd: 'wrong' })).status,
  ).toBe(401)
  const { access } = (
    await service.anyone.post('/public/api/Support/Login', { supportUser: 'ann', supportPasswd: 'let me in' })
  ).body
  expect((await service.anyone.get('/public/api/Support/Session')).status).toBe(401)
  expect(
    (await service.anyone.get(`/public/api/Support/Clients/SelectOptions?search=trading&access=${access}`)).body.data,
  ).toContainEqual({
    comp_custid: 'DEMO',
    comp_name: expect.stringContaining('Kestrova Trading, Kestrova'),
  })
  const upgrade = () => service.anyone.put('/public/api/Support/Clients/Upgrade', { access, custId: 'DEMO' })
  expect((await upgrade()).body).toEqual({ result: true })
  // Whoever has left the desk is out at once, whatever he still has open.
  const { settings } = service.service
  const { supportUsers } = settings
  settings.supportUsers = supportUsers.replace('let me in', 'changed')
  expect((await upgrade()).status).toBe(401)
  settings.supportUsers = supportUsers
})
