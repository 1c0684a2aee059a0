/*
 * Opens one test service for all tests and checks how its routes answer. The first tests sweep the
 * calls listed in `declared` through `findOthers`, which returns the exceptions instead of failing
 * at the first, so that a failed test names each call with its status. The later ones send
 * hand-written bodies to single addresses and compare what comes back.
 */
import { afterAll, beforeAll, expect, test } from 'vitest'
import type { Action, Resource } from '../../common/actions/action.ts'
import { declared } from '../../common/actions/declared.ts'
import { tableOf } from '../../common/dictionary/dictionary.ts'
import { type Caller, openTestService, type TestService } from '../testing/openTestService.ts'

let service: TestService
beforeAll(async () => {
  service = await openTestService()
})
afterAll(() => service.close())

/**
 * Flattens area, resource and action into one list with names such as "BillHeader.bulkCreate". The
 * order is that of the declarations, and the list of names expected further down depends on it.
 */
const calls = Object.values<Record<string, Resource>>(declared).flatMap((area) =>
  Object.entries(area).flatMap(([resource, actions]) =>
    Object.entries(actions).map(([name, action]) => ({ name: `${resource}.${name}`, action })),
  ),
)

/** The chosen calls that answer with another status, each with the one it gave. */
async function findOthers(caller: Caller, status: number, isChosen: (action: Action) => unknown) {
  const chosen = calls.filter(({ action }) => isChosen(action))
  // Without this a condition that matches no call would let the sweep succeed with nothing sent.
  expect(chosen).not.toEqual([])
  const others: string[] = []
  for (const { name, action } of chosen) {
    // The method picks the caller's function, "GET" that of `get`, and each placeholder becomes 1:
    // "/a/:b/:c" is asked for as "/a/1/1". No body goes along, so the status looked for must be
    // decided without one.
    const answer = await caller[action.method.toLowerCase() as Lowercase<Action['method']>](
      action.path.replace(/:\w+/g, '1'),
    )
    if (answer.status !== status) others.push(`${name}: ${answer.status}`)
  }
  return others
}

// The session is demanded before any input is read, so 401 comes although values are absent.
test('every address is served, and demands a sign-in unless it is public', async () => {
  expect(await findOthers(service.anyone, 401, ({ right }) => right !== 'public')).toEqual([])
})

// The right is checked before the handler that refuses with 501, so the caller has to be one who
// holds the rights of all these calls. Anyone else could get 403 instead.
test('a call that is only declared is refused, not taken for the standard action of a table', async () => {
  expect(await findOthers(await service.signIn('admin'), 501, ({ isOffered }) => isOffered === false)).toEqual([])
})

// A shared action gets no route of its own: the address is served by the action it is shared with,
// under that one's right. The cashier must therefore be refused there, whatever the second name
// declares.
test('a second name gives no right to the address that it shares', async () => {
  const cashier = await service.signIn('cashier')
  expect(await findOthers(cashier, 403, ({ isShared, method }) => isShared && method === 'GET')).toEqual([])
})

test('a standard action that a table does without names the calls that write it', async () => {
  const admin = await service.signIn('admin')
  const invoices = ['/api/BillHeader/TaxInvoice/Create', '/api/BillHeader/TaxInvoice/Update']
  // One create, one bulk create and one delete. The table's refusal comes before keys are counted
  // or records read, so these need not be complete.
  for (const answer of [
    await admin.put('/api/BillHeader/', { hd_customer: 1 }),
    await admin.put('/api/BulkCreate/BillDetail', [{ dt_qty: 1 }]),
    await admin.delete('/api/BillHeader/1/AR/INV'),
  ])
    for (const call of invoices)
      expect(answer).toMatchObject({ status: 403, body: { error_description: expect.stringContaining(`PUT ${call}`) } })
  // The other direction: each entity that a declared call says it writes must be marked in the
  // dictionary as written by calls, or its standard actions would stay open.
  const written = calls.flatMap(({ action }) => action.writes ?? [])
  expect(written.filter((entity) => tableOf(entity)?.writers !== 'calls')).toEqual([])
})

test('a list is not even parsed where a call takes a record', async () => {
  const takeLists: string[] = []
  for (const { name, action } of calls.filter(({ action }) => /PUT|POST/.test(action.method))) {
    const url = action.path.replace(/:\w+/g, '1')
    const headers = { 'content-type': 'application/json' }
    // The payload is broken JSON on purpose. A route that takes a record refuses it by its first
    // bracket with the reason below, while one that takes lists gets as far as parsing and gives
    // another reason. No sign-in is sent, so the 400 also shows that the body is dealt with before
    // the session.
    const reply = await service.server.inject({ method: action.method, url, payload: '[1, ', headers })
    expect(reply.statusCode, name).toBe(400)
    if (reply.json().reason !== 'The body is not a record.') takeLists.push(name)
  }
  expect(takeLists).toEqual([
    'ExtendedEmployee.setEmployeesImport',
    'ExtendedRawTimeSheet.bulkUpdate',
    'BillHeader.bulkCreate',
    'OrderHeader.bulkCreate',
  ])
  // The standard bulk address is not among the declared calls, so it is tried on its own, with a
  // list that must be stored.
  const bulk = await service.signIn('admin')
  expect((await bulk.put('/api/BulkCreate/Bank/', [{ bank_code: 'L1', bank_name: 'In a list' }])).status).toBe(200)
})

test('a body of more values than can be read at once is refused, a long text is not', async () => {
  const admin = await service.signIn('admin')
  // `names(3)` gives x0: 0, x1: 1 and x2: 2.
  const names = (count: number) => Object.fromEntries(Array.from({ length: count }, (_, place) => [`x${place}`, place]))
  const bodies = [names(300_000), names(200_000), { bank_name: '-'.repeat(5_000_000) }]
  const answers: unknown[] = []
  // "none" says only that the answer names no fields. The first body is refused as a whole, before
  // its names are looked at; the third is long but holds a single value.
  for (const body of bodies) answers.push((await admin.post('/api/Bank/', body)).body.fields ?? 'none')
  // The second was read: its first condition is one that banks don't have.
  expect(answers).toEqual(['none', ['x0'], 'none'])
})

test('"null" is no value in a form, also where one is demanded, and a text like others in JSON', async () => {
  const admin = await service.signIn('admin')
  const form = { 'content-type': 'application/x-www-form-urlencoded' }
  const support = '/public/api/Support/Login'
  const record = { supportUser: 'null', supportPasswd: 'x' }
  expect((await service.anyone.post(support, record)).body).toMatchObject({ code: 400, fields: ['supportUser'] })
  // As the client posts its JSON.
  const asJson = { method: 'POST', url: support, payload: JSON.stringify(record), headers: form } as const
  // JSON text under the header of a form must still be read as JSON, where "null" is an ordinary
  // text, so no field is reported.
  expect((await service.server.inject(asJson)).json().fields).toBeUndefined()

  // The count without conditions is the measure: a condition of null must leave the search as wide
  // as it was.
  const all = (await admin.post('/api/Bank/')).body.data.count
  expect((await admin.post('/api/Bank/', { bank_name: null })).body.data.count).toBe(all)
  expect((await admin.put('/api/Bank/', { bank_code: 'NULL', bank_name: 'null' })).body.bank_name).toBe('null')
})

test('a value nested without end is refused wherever it is read', async () => {
  const grant = { grant_type: 'client_credentials', client_id: 1, client_secret: 'admin:kestrova-demo' }
  const { access_token } = (await service.anyone.post('/oauth/token', grant)).body
  const headers = { authorization: `Bearer 1:${access_token}` }
  // `nest(2)` gives {"a":{"a":1}}.
  const nest = (levels: number) => `${'{"a":'.repeat(levels)}1${'}'.repeat(levels)}`
  const send = async (method: 'GET' | 'PUT', url: string, payload?: string) =>
    (await service.server.inject({ method, url, payload, headers })).statusCode
  const report = `{"header":{"TemplateReportDetails":[{"trdt_field_name":"a","trdt_display_name":"A"}]},"data":[`
  // The last report differs from the third only in depth, 50 levels against 60,000, so its 200
  // shows that the third was refused for its nesting and not for its header.
  expect([
    await send('PUT', '/api/Bank/', `{"bank_code":"DEEP","bank_name":${nest(60_000)}}`),
    await send('PUT', '/api/BulkCreate/Bank/', `[${nest(60_000)}]`),
    await send('PUT', '/api/Export/Excel', `${report}${nest(60_000)}]}`),
    await send('GET', `/api/SelectOptions/Bank?where=${encodeURIComponent(nest(500))}`),
    await send('PUT', '/api/Export/Excel', `${report}${nest(50)}]}`),
  ]).toEqual([400, 400, 400, 400, 200])
})

test('Text that is not UTF-8 is refused with the reason, in JSON and in a form', async () => {
  const token = await service.anyone.post('/oauth/token', {
    grant_type: 'client_credentials',
    client_id: 1,
    client_secret: 'admin:kestrova-demo',
  })
  const headers = { authorization: `Bearer 1:${token.body.access_token}` }
  const send = async (method: 'PUT' | 'POST', payload: string | Buffer) => {
    const reply = await service.server.inject({ method, url: '/api/Bank/', payload, headers })
    return [reply.statusCode, reply.json().reason ?? reply.json().bank_name ?? reply.json().data.count]
  }
  const record = (name: string) => JSON.stringify({ bank_code: name.slice(0, 3), bank_name: name })
  const refused = [400, 'The text is not in UTF-8.']
  // In latin1 "é" is the single byte E9, which can't stand alone in UTF-8; "%E9" in a form is the
  // same byte. A percent sign without two hex digits stays a plain character. The order matters:
  // the last search finds the one bank that the fourth request stored, with "+" read as a space.
  expect([
    await send('PUT', Buffer.from(record('Café'), 'latin1')),
    await send('POST', 'bank_name=Caf%E9'),
    await send('POST', 'bank_name=10%&bank_code=%E0%B8%81'),
    await send('PUT', record('Café 10 %')),
    await send('POST', 'bank_name=Caf%C3%A9+10'),
  ]).toEqual([refused, refused, [200, 0], [200, 'Café 10 %'], [200, 1]])
})
