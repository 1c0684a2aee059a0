/*
 * Checks how the service shares itself out between strangers, users and companies, and what it
 * logs about them. The tests run against one service with a real database and choose the sender's
 * address through the forwarding header. Several hold a lock or a transaction open on purpose, and
 * look at what others still get meanwhile. Data and settings that a test changes stay changed for
 * those after it.
 */
import { gzipSync } from 'node:zlib'
import { afterAll, beforeAll, expect, test, vi } from 'vitest'
import type { Row } from '../core/call.ts'
import { sql } from '../database/sql.ts'
import { type Answer, type Caller, openTestService, type TestService } from '../testing/openTestService.ts'

let tested: TestService
beforeAll(async () => {
  tested = await openTestService({ PUBLIC_URL: 'https://erp.example', TRUST_PROXY: '10.0.0.0/24' })
})
afterAll(() => tested.close())

const from = (address: string) => ({ 'x-forwarded-for': address })
const signIn = (address: string, secret: string, more: Row = {}) =>
  tested.anyone.post(
    '/oauth/token',
    { grant_type: 'client_credentials', client_id: 1, client_secret: secret, ...more },
    from(address),
  )
const register = (company: string, address: string, email = 'a@b.example') =>
  tested.anyone.put('/public/api/CompanyRegistration/', { company, email, region: 'KL' }, from(address))

test.each([
  ['127.0.0.1', '192.0.2.7', '192.0.2.7'],
  ['10.0.0.9', '198.51.100.1, 192.0.2.7', '192.0.2.7'],
  ['203.0.113.5', '192.0.2.7', '203.0.113.5'],
])('A connection from %s that is forwarded for %s counts as %s', async (remoteAddress, claimed, ip) => {
  const reply = await tested.server.inject({
    url: '/public/api/Support/Address',
    remoteAddress,
    headers: from(claimed),
  })
  expect(reply.json()).toEqual({ ip })
})

test('A stranger who guesses behind a proxy holds nobody else up', async () => {
  const answered: number[] = []
  // The guesses aren't awaited, since many are still waiting for their turn when the test goes on.
  // Their statuses are gathered as they come in.
  for (let guess = 0; guess < 55; guess++)
    void signIn('192.0.2.66', `admin:guess ${guess}`).then(({ status }) => answered.push(status))
  await expect.poll(() => answered).toContain(429)
  // The first has the guessed login but another address, the second the guesser's address but
  // another login. Both must get in while guesses are still open.
  const others = [signIn('192.0.2.1', 'admin:kestrova-demo'), signIn('192.0.2.66', 'staff:kestrova-demo')]
  expect((await Promise.all(others)).map(({ status }) => status)).toEqual([200, 200])
  await expect.poll(() => answered.length, { timeout: 50_000 }).toBe(55)
  expect(answered.filter((status) => status === 401)).toHaveLength(9)
})

test('Who is guessed at from everywhere still gets in where he did before, and the log tells of it', async () => {
  const log = vi.spyOn(console, 'error').mockImplementation(() => {})
  // This sign-in makes the address one from which the user has got in before; the last sign-in of
  // this test relies on it.
  expect((await signIn('198.51.100.1', 'accounts:kestrova-demo')).status).toBe(200)
  const guess = (place: number, name: string) => signIn(`203.0.113.${place}`, `${name}:guess`)
  await Promise.all(Array.from({ length: 30 }, (_, place) => guess(place, 'accounts')))
  // While the clock stands still, none of their turns comes.
  vi.useFakeTimers({ toFake: ['Date'] })
  // The first answer tells one of them that too many wait.
  await Promise.race(Array.from({ length: 20 }, (_, place) => guess(100 + place, 'accounts')))
  // The password is right, but the address is new for this user, so he is turned away along with
  // the guessers.
  expect((await signIn('198.51.100.2', 'accounts:kestrova-demo')).status).toBe(429)
  vi.useRealTimers()
  // This is the IPv6 spelling of the address used at the start, and it must count as the same one.
  expect((await signIn('::ffff:198.51.100.1', 'accounts:kestrova-demo')).status).toBe(200)

  // People do type a password into the field for the name. The log may tell of the attempts, but
  // must not repeat that text.
  await Promise.all(Array.from({ length: 10 }, (_, place) => guess(200 + place, 'my secret as a name')))
  await expect.poll(() => log.mock.calls.length).toBeGreaterThan(1)
  const lines = log.mock.calls.map(String)
  log.mockRestore()
  expect(lines[0]).toMatch(/ company 1 "Kestrova Trading" user "accounts" 10 wrong passwords .* 203\.0\.113\.\d+$/)
  expect(lines.join()).not.toMatch(/secret|guess/)
})

test('Ten registrations at once are all whole; one address gets five, and none where registration is closed', async () => {
  const answers = await Promise.all(
    Array.from({ length: 10 }, (_, place) => register('Many', `192.0.2.${place % 2}`, `${place}@b.example`)),
  )
  expect(answers.map(({ status }) => status)).toEqual(Array(10).fill(200))
  const { companies, database, settings } = tested.service
  const made = companies.list().filter(({ name }) => name === 'Many')
  // `select from` without columns returns empty rows, which is enough for counting: ten companies
  // with one user each give ten.
  const users = made.map(({ schema }) => database.transaction(schema, (db) => db.rows(sql`select from usermst`)))
  expect((await Promise.all(users)).flat()).toHaveLength(10)
  expect((await register('Sixth', '192.0.2.0')).body.message).toContain('Too many companies')
  // The setting belongs to the shared service and isn't put back, so a test that registers
  // companies must stand before this one.
  settings.registration = false
  expect((await register('Late', '192.0.2.9')).status).toBe(403)
})

test('A company that keeps all connections it can get leaves others theirs', async () => {
  const retail = await tested.signIn('admin', 'Kestrova Retail')
  let release = () => {}
  // The promise runs its function at once, so `release` is already the real one when the
  // transactions start.
  const held = new Promise<void>((resolve) => (release = resolve))
  const writes = Array.from({ length: 50 }, () => tested.service.database.transaction('company_1', () => held))
  // This must be answered before `release` is called; otherwise it would show nothing about the
  // connections left over.
  expect((await retail.post('/api/Bank/')).status).toBe(200)
  release()
  await Promise.all(writes)
})

test('A user whose sixty searches take long leaves his colleagues their connections', async () => {
  const [busy, colleague, third] = await Promise.all(['sales', 'accounts', 'hr'].map((login) => tested.signIn(login)))
  const read = (caller?: Caller) => caller!.get('/api/SelectOptions/Area')
  let searches: Promise<Answer>[] = []
  await tested.service.database.transaction('kestrova', async (db) => {
    // The lock lasts until this transaction ends, so each search that reaches the table waits, and
    // keeps its connection while it does.
    await db.run(sql`lock table company_1.debtormst`)
    searches = Array.from({ length: 60 }, () => busy!.post('/api/Debtor/', { q: 'lane' }))
    const stuck = sql`select from pg_stat_activity where datname = current_database() and wait_event_type = 'Lock'`
    const readStuck = async () => {
      await db.run(sql`select pg_stat_clear_snapshot()`) // a transaction else sees the same for ever
      return db.rows(stuck)
    }
    // Four of the sixty searches have reached the database and wait for the lock; the others have
    // not got that far. The two colleagues read another table, so the lock itself doesn't stop
    // them.
    await expect.poll(readStuck).toHaveLength(4) // of 16
    expect([(await read(colleague)).status, (await read(third)).status]).toEqual([200, 200])
  })
  // Awaited after the transaction, since the searches can't finish before its lock is gone. The
  // set shrinks sixty equal statuses to one.
  expect(new Set((await Promise.all(searches)).map(({ status }) => status))).toEqual(new Set([200]))
})

test('Odd input is no fault of the service; a fault is logged with time, company and user, without what was sent', async () => {
  const admin = await tested.signIn('admin')
  // A backslash is the escape sign of LIKE, and PostgreSQL rejects a pattern that ends in a bare
  // one. The search below must find the row all the same.
  await admin.put('/api/Bank/', { bank_code: 'SLASH', bank_name: 'Ends in \\' })
  const where = encodeURIComponent(JSON.stringify({ bank_name: { $like: '%in \\' } }))
  expect((await admin.get(`/api/SelectOptions/Bank?where=${where}`)).body.data).toMatchObject([{ bank_code: 'SLASH' }])
  // The password is right, so the 400 comes from the length of the device id.
  expect((await signIn('192.0.2.1', 'admin:kestrova-demo', { device_uuid: 'x'.repeat(9000) })).status).toBe(400)

  const log = vi.spyOn(console, 'error').mockImplementation(() => {})
  // The service knows nothing of this constraint, so its violation counts as a fault. PostgreSQL's
  // error detail quotes the refused row, so the log would show "sesame" if it were written out
  // whole.
  await tested.service.database.script(`alter table company_1.bankmst add check (bank_name <> 'sesame')`)
  expect((await admin.put('/api/Bank/', { bank_code: 'B', bank_name: 'sesame' })).status).toBe(500)
  const line = log.mock.calls.join()
  log.mockRestore()
  expect(line).toMatch(/^\d{4}-\d\d-\d\dT\S+ company 1 "Kestrova Trading" user "admin" PUT \/api\/Bank failed/)
  expect(line).not.toContain('sesame')
})

test('A stranger is listened to for 64 KB, a phone with its backup for a megabyte', async () => {
  const send = async (path: string, size: number, caller = tested.anyone) => {
    const method = path.includes('storage') ? 'post' : 'put'
    return (await caller[method](path, { uuid: 'x', secretData: '-'.repeat(size) })).status
  }
  const confirm = '/public/api/User/EmailConfirm/Set/'
  // 64 KB are 65,536 bytes. The shorter body gets as far as the call, which refuses its content
  // with 400; the longer one is answered with a demand to sign in.
  expect([await send(confirm, 60_000), await send(confirm, 70_000)]).toEqual([400, 401])
  expect(await send(confirm, 70_000, await tested.signIn('staff'))).toBe(400)
  const backup = '/public/api/storage/set/device'
  // The limit here is 1,048,576 bytes. Below it the backup call itself answers 403, above it the
  // sender would have to be signed in.
  expect([await send(backup, 900_000), await send(backup, 1_100_000)]).toEqual([403, 401])

  // Twenty million equal characters pack into far less than 64 KB, so the packed size alone must
  // not decide.
  const packed = await tested.server.inject({
    method: 'PUT',
    url: confirm,
    payload: gzipSync(JSON.stringify({ secretData: '-'.repeat(20_000_000) })),
    headers: { 'content-type': 'application/json', 'content-encoding': 'gzip' },
  })
  expect(packed.statusCode).toBe(401)
})

test('Of long bodies one user has a few under way, his colleagues theirs', async () => {
  const [busy, colleague] = await Promise.all([tested.signIn('sales'), tested.signIn('accounts')])
  const send = async (caller: Caller) => (await caller.post('/api/Debtor/', { q: 'x'.repeat(20_000_000) })).status
  let statuses: number[] = []
  await tested.service.database.transaction('kestrova', async (db) => {
    await db.run(sql`lock table company_1.debtormst`)
    // One user may have 5 × 30 MB, or 157,286,400 bytes, under way. Seven of these bodies come to
    // about 140 million, an eighth would make 160 million, so two of nine are refused at once
    // while seven wait for the lock.
    const sent = Array.from({ length: 9 }, () => send(busy!).then((status) => statuses.push(status)))
    await expect.poll(() => statuses).toEqual([400, 400])
    sent.push(send(colleague!).then((status) => statuses.push(status)))
    // Not awaited here: these requests need the lock that this transaction holds until it ends.
    void Promise.all(sent)
  })
  // The seven that waited and the colleague's one make eight successes.
  await expect.poll(() => statuses).toEqual([400, 400, ...Array(8).fill(200)])
  // Answered bodies no longer count, so the same user can send a long one again.
  statuses = [await send(busy!)]
  expect(statuses).toEqual([200])
})
