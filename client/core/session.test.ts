/*
 * Drives sign-in, renewal and sign-out through the real session and request code, with the network
 * played by `fakeBrowser` and the device's store by the map `kept`. A test usually signs in with
 * `keepSession`, then changes `kept` or `authorization` by hand to play another tab, a reload or a
 * lost token, and looks at what was sent and what is left. The callback given to `fakeBrowser`
 * decides each reply, and the list it returns holds the requests in order. Tokens, holder and
 * server live in modules and outlast a test, so they are emptied before each one.
 */
import { afterEach, beforeEach, expect, it, vi } from 'vitest'
import { type Asked, fakeBrowser } from '../testing/fakeBrowser.ts'
import { kept } from '../testing/memoryKeyval.ts'
import { config } from './config.ts'
import { endedSignIn } from './endedSignIn.ts'
import { events } from './events.ts'
import { authorization, HttpFailure, installPolicy, readAside, send } from './http.ts'
import { guardChanges } from './leaving.ts'
import { loginService } from './loginService.ts'
import { forgetUser } from './logout.ts'
import type { Screen } from './screen.ts'
import { root } from './root.ts'
import { checkSession, followSignIn, giveUpTyped, keepSession, renewSession } from './session.ts'
import { signInAgain } from './signInAgain.ts'

// Vitest lifts this call above the imports, so the modules loaded there already get the map in
// place of the browser's store.
vi.mock('idb-keyval', () => import('../testing/memoryKeyval.ts'))

/**
 * Signed in under company 7, `issue('first')` is stored as "7:first" and "7:first-next"; the hour
 * keeps it from running out within a test.
 */
const issue = (name: string) => ({ access_token: name, refresh_token: `${name}-next`, expires_in: 3600 })
const read = { method: 'GET', path: '/api/Bank/1' } as const

beforeEach(() => {
  kept.clear()
  // A holder left from the last test would make `keepSession` take the next user for another one
  // and forget his traces.
  Object.assign(authorization, { header: '', issuer: '', holder: '' })
  // Failures are passed on as they are, so a test can look at them; the renewal is the real one.
  installPolicy((failure) => Promise.reject(failure), renewSession)
})
afterEach(() => vi.unstubAllGlobals())

it('carries the session to the service that issued it, whichever is asked next, and to no public call', async () => {
  const asked = fakeBrowser(() => ({}))
  await keepSession(7, issue('first'))
  await send(read)
  await send({ method: 'GET', path: '/public/api/Companies/DEMO' })
  // The session keeps its issuer: the third call still goes to service.test although the setting
  // now names another host.
  config.apiHost = 'http://other.test'
  await send(read)
  expect(asked.map(({ host, headers }) => [host, headers.Authorization])).toEqual([
    ['http://service.test', 'Bearer 7:first'],
    ['http://service.test', undefined],
    ['http://service.test', 'Bearer 7:first'],
  ])
})

it('renews a session that has run out once for all who ask, with the token that came last', async () => {
  const asked = fakeBrowser(({ path }) => (path === '/oauth/token' ? issue('second') : {}))
  await keepSession(7, { ...issue('first'), expires_in: -1 })
  // The two checks share one promise in `checking`, but `renewSession` doesn't pass through it, so
  // a single request shows that the renewal itself is shared, too.
  expect(await Promise.all([checkSession(), checkSession(), renewSession()])).toEqual([true, true, true])
  expect(asked).toHaveLength(1)
  expect(Object.fromEntries(new URLSearchParams(asked[0]!.body))).toEqual({
    client_id: '7',
    client_secret: 'null',
    grant_type: 'refresh_token',
    refresh_token: '7:first-next',
  })
  expect([authorization.header, kept.get('BT'), kept.get('RT')]).toEqual([
    'Bearer 7:second',
    '7:second',
    '7:second-next',
  ])
})

it('sends refused calls again with a renewed session, also a write, which keeps its key', async () => {
  const moved = { company_name: 'Moved', company_currency: '฿' }
  // Whatever lacks the renewed token is refused, so the write and the read both meet a 401 before
  // they succeed.
  const asked = fakeBrowser(({ path, headers }) => {
    if (path === '/oauth/token') return { ...issue('second'), ...moved }
    return headers.Authorization === 'Bearer 7:second' ? { saved: true } : [401, {}]
  })
  await keepSession(7, issue('first'))
  expect(await Promise.all([send({ method: 'PUT', path: '/api/Bank/' }), send(read)])).toEqual([
    { saved: true },
    { saved: true },
  ])
  const count = (path: string) => asked.filter((request: Asked) => request.path === path).length
  expect([count('/oauth/token'), count('/api/Bank/')]).toEqual([1, 2])
  // The write went out twice, refused and then repeated; the same key on both lets a service tell
  // the repeat from a second entry.
  const keys = asked.filter(({ path }) => path === '/api/Bank/').map(({ headers }) => headers['Idempotency-Key'])
  expect(keys[0]).toMatch(/^\w{24}$/)
  expect(keys[1]).toBe(keys[0])
  // The page that stands open has the company's new name and money.
  expect([root.compName, root.currency]).toEqual(Object.values(moved))
})

it('lets a call wait that comes before its session has been found again', async () => {
  const asked = fakeBrowser(() => ({}))
  await keepSession(7, issue('first'), 'Mei')
  // A clock station that is left takes its own sign-in along.
  authorization.header = ''
  // The holder is still "7:mei" while the header is empty. One request with the token shows that
  // the call waited, and wasn't first sent bare and refused.
  await send(read)
  expect(asked.map(({ headers }) => headers.Authorization)).toEqual(['Bearer 7:first'])
})

it('takes over the session that another tab has renewed', async () => {
  const asked = fakeBrowser(() => [500, {}])
  await keepSession(7, issue('first'))
  // Writing to the store directly plays the other tab. Its token differs from the refused one, so
  // `findUser` or `findToken` can take it without the service, which would answer 500 here.
  kept.set('BT', '7:by another tab')
  expect(await renewSession('Bearer 7:first')).toBe(true)
  expect(authorization.header).toBe('Bearer 7:by another tab')
  expect(asked).toEqual([])
})

it('tells an ended session from a service that does not answer', async () => {
  let answer: [number, object] | Response | undefined = [401, {}]
  fakeBrowser(() => answer)
  expect(await checkSession()).toBe(false)
  await keepSession(7, { ...issue('first'), expires_in: -1 })
  expect(await checkSession()).toBe(false)
  // A network's own sign-in page also answers 403, but with HTML. It says nothing about the
  // session, so it counts as no answer.
  const hotel = new Response('<h1>Please sign in</h1>', { status: 403 })
  for (answer of [undefined, [502, {}], [429, {}], hotel] as (typeof answer)[])
    await expect(checkSession()).rejects.toThrow(HttpFailure)
})

it('gives a renewal up whose answer never comes, so that a save that waits for it can ask whether to try again', async () => {
  // The limit runs out on the next timer turn, so the test needn't wait the 30 seconds that it
  // checks for below.
  const limits = vi.spyOn(AbortSignal, 'timeout').mockImplementation(() => {
    const limit = new AbortController()
    setTimeout(() => limit.abort())
    return limit.signal
  })
  fakeBrowser(({ path }) => (path === '/oauth/token' ? new Promise<never>(() => undefined) : [401, {}]))
  await keepSession(7, issue('first'))
  await expect(readAside('/api/Bank/1')).rejects.toMatchObject({ status: -1 })
  expect(limits.mock.calls).toEqual([[30_000]])
  limits.mockRestore()
})

it('ends no session over a store that can not be read, and the sign-in page is all that is left without one', async () => {
  const asked = fakeBrowser(() => [401, {}])
  await keepSession(7, issue('first'), 'Mei')
  const reading = vi.spyOn(kept, 'get').mockImplementation(() => {
    throw new Error('lost')
  })
  // The failure is no `HttpFailure` and the tab still carries a header, so `goOnUnread` answers
  // true.
  expect(await checkSession()).toBe(true)
  await expect(send(read)).rejects.toMatchObject({ status: -1 })
  expect([authorization.header, location.hash]).toEqual(['Bearer 7:first', ''])
  // Without a header the tab has nothing to go on with: the same unreadable store now leads to the
  // login page.
  Object.assign(authorization, { header: '', holder: '' })
  await expect(checkSession()).rejects.toMatchObject({ isTold: true })
  // The store must be readable again before the next line looks into it; the token there has
  // outlived the failed reads.
  reading.mockRestore()
  expect([location.hash, kept.get('BT'), asked.map(({ path }) => path)]).toEqual(['/Login', '7:first', [read.path]])
})

it('refuses a reply without a token and keeps nothing of it', async () => {
  fakeBrowser(() => ({}))
  await expect(loginService.login(7, 'mei', 'secret')).rejects.toThrow('unexpected')
  expect(kept.size).toBe(0)
})

it.each([
  ['company', '8:mei'],
  ['user', '7:admin'],
])('repeats no call under another %s who has signed in in a second tab, and starts afresh', async (_what, holder) => {
  // A repeat under the other user's token would succeed here, so the 401 and the single request
  // prove that none was made.
  const asked = fakeBrowser(({ headers }) => (headers.Authorization === 'Bearer 7:first' ? [401, {}] : {}))
  await keepSession(7, issue('first'), 'Mei')
  kept.set('SI', { issuer: config.apiHost, holder }).set('BT', `${holder[0]}:other`)
  await expect(send({ method: 'PUT', path: '/api/Debtor/3' })).rejects.toMatchObject({ status: 401 })
  expect([asked.length, location.hash, kept.get('BT')]).toEqual([1, '/Login', `${holder[0]}:other`])
})

it.each([
  ['logged out', () => kept.clear()],
  [
    'signed in as somebody else',
    () => void kept.set('SI', { issuer: config.apiHost, holder: '8:ali' }).set('RC', 'his'),
  ],
])('holds a save back while another tab has %s, and sends it once its user is in again', async (_what, act) => {
  const asked = fakeBrowser(({ path, headers }) => {
    if (path === '/oauth/token') return issue('again')
    return headers.Authorization === 'Bearer 7:again' ? { saved: true } : [401, {}]
  })
  await keepSession(7, issue('first'), 'Mei')
  // Changes on a guarded screen make `followSignIn` wait for a new sign-in; without them it would
  // leave the tab for the login page.
  const form = { context: {}, closed: false, hasChanges: true } as Screen
  guardChanges(form)
  act()
  await followSignIn(false)
  expect(endedSignIn.isShown).toBe(true)
  const save = { method: 'PUT', path: '/api/Debtor/3', body: 'typed' } as const
  // Not awaited yet: the save stays pending until `signInAgain` ends the wait with true.
  const saving = send(save)
  await signInAgain('secret')
  expect(await saving).toEqual({ saved: true })
  const sent = asked.filter(({ path }) => path === save.path).map(({ headers }) => headers)
  expect(sent.at(-1)!['Idempotency-Key']).toBe(sent[0]!['Idempotency-Key'])
  expect(kept.has('RC')).toBe(false)
  const [grant] = asked.filter(({ path }) => path === '/oauth/token')
  // The login comes from the holder "7:mei" without its company, so that the user has just his
  // password to type.
  expect(new URLSearchParams(grant!.body).get('client_secret')).toBe('mei:secret')

  // Given up, the save never goes out, and whoever is signed in by now stays so.
  kept.clear()
  kept
    .set('SI', { issuer: config.apiHost, holder: '8:ali' })
    .set('BT', '8:his')
    .set('MSET', Date.now() + 60_000)
  Object.assign(authorization, { header: 'Bearer 7:ended' })
  // The expectation is attached before `giveUpTyped` makes the save fail; otherwise the rejection
  // could come with nobody listening.
  const lost = expect(send(save)).rejects.toMatchObject({ status: 401, isTold: true })
  // The wait begins only after the refusal has come back, so giving up earlier would end no wait.
  await expect.poll(() => endedSignIn.isShown).toBe(true)
  await giveUpTyped()
  await lost
  // `leaveTab` sees that another holder has the device and forgets just what is on screen, so
  // "8:his" stays.
  expect([endedSignIn.isShown, location.hash, kept.get('BT')]).toEqual([true, '/Login', '8:his'])
  events.emit('routeChanged', '/Login')
  expect(endedSignIn.isShown).toBe(false)
})

it('shows another server neither token, and logs out where they come from', async () => {
  fakeBrowser(() => ({}))
  const fetching = vi.spyOn(globalThis, 'fetch')
  await keepSession(7, issue('first'))
  config.apiHost = 'http://other.test'
  expect(await checkSession()).toBe(false)
  kept.set('MSET', 1)
  expect([await checkSession(), await renewSession()]).toEqual([false, false])
  // After a reload the tab itself carries nothing.
  authorization.header = ''
  // The token and its server now have to come from the store: the logout goes to service.test, not
  // to the host that is set.
  await forgetUser()
  expect(fetching.mock.calls).toMatchObject([
    ['http://service.test/Logout', { headers: { Authorization: 'Bearer 7:first' } }],
  ])
})

// Holders are compared trimmed and in lower case: "mei " and "Mei" both give "7:mei", so nothing
// is forgotten, while "7:ali" is somebody else.
it.each([
  ['another user signs in over him', () => keepSession(7, issue('second'), 'Ali'), 1],
  ['he signs in again', () => keepSession(7, issue('second'), 'mei '), 0],
  ['he logs out', forgetUser, 1],
])("lets screens forget a user's data, or keep it, when %s", async (_when, act, times) => {
  fakeBrowser(() => ({}))
  await keepSession(7, issue('first'), 'Mei')
  const forget = vi.fn()
  const stop = events.on('signedOut', forget)
  root.ClaimMemoData = { transno: 5 }
  await act()
  stop()
  expect(forget).toHaveBeenCalledTimes(times)
  expect(root.ClaimMemoData).toEqual(times ? undefined : { transno: 5 })
})
