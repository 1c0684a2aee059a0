/*
 * Tests the way to a company's own report server against a small HTTP server run here. That server
 * notes in asked each request with the right sign-in, which shows whether the service turned a
 * request down itself or passed it on. The tests build on each other: the first stores the
 * settings and offers the graphs that later ones use and change, so their order matters.
 */
import { createServer, type Server } from 'node:http'
import { type AddressInfo, createServer as listen } from 'node:net'
import { afterAll, beforeAll, expect, test } from 'vitest'
import type { ReportGraph } from '../../../common/actions/dashboard/dashboard.ts'
import type { Row } from '../../core/call.ts'
import { type Sql, sql } from '../../database/sql.ts'
import { type Caller, openTestService, type TestService } from '../../testing/openTestService.ts'

const picture = '<svg xmlns="http://www.w3.org/2000/svg"/>'
const password = 'only-the-service’s-own'

let service: TestService
let admin: Caller
let server: Server
/** What the report server was asked for by somebody it knows. */
let asked: URL[] = []
beforeAll(async () => {
  service = await openTestService()
  admin = await service.signIn('admin')
  // Plays the report server. It answers 401 without the right sign-in, but notes the request and
  // redirects paths under /moved/ before it comes to that.
  server = createServer((request, reply) => {
    const isKnown = request.headers.authorization === `Basic ${Buffer.from(`reports:${password}`).toString('base64')}`
    const url = new URL(request.url!, 'http://reports')
    if (isKnown) asked.push(url)
    if (url.pathname.startsWith('/moved/')) return void reply.writeHead(302, { Location: '/v9' }).end()
    // Graph 2 is sent with the same body but as text/html, to serve as the reply that isn't a
    // picture.
    const isPicture = url.searchParams.get('dashGraphNo') !== '2'
    reply.writeHead(isKnown ? 200 : 401, { 'Content-Type': isPicture ? 'image/svg+xml' : 'text/html' }).end(picture)
  })
  // Port 0 lets the system choose a free one, which the tests then read from the server's address.
  await new Promise<void>((resolve) => server.listen(0, '127.0.0.1', resolve))
})
afterAll(async () => {
  server.close()
  await service.close()
})

/**
 * Reads the company's tables directly, past the calls, to see what is really stored.
 */
const rows = (query: Sql) =>
  service.service.database.transaction(service.service.companies.list('DEMO')[0]!.schema, (db) => db.rows(query))
const settingOf = ([name, value]: [string, string]) => ({
  qelt_name: name,
  qelt_action_field: name,
  qelt_action_value: value,
  qelt_define1: '0',
  qelt_flag: '1',
})
const setUp = (who: Caller, values: Record<string, string>) =>
  who.put('/api/BulkCreate/QelSetting/KvApiSetup', { apiSetting: Object.entries(values).map(settingOf) })
const graphsOf = async (who: Caller): Promise<ReportGraph[]> => (await who.get('/api/GraphPreference')).body.data

test('Graphs come through the service, for who was offered them and for a short time', async () => {
  const selection = () => admin.post('/api/getUserDashboardSelection', { uwm_widget_no: 4 })
  const port = String((server.address() as AddressInfo).port)
  const settings = {
    kv_api_host: '127.0.0.1',
    kv_api_port: port,
    kv_api_version: 'v9',
    kv_api_custid: 'C1',
    kv_api_htaccess_username: 'reports',
    kv_api_htaccess_password: password,
  }
  expect((await setUp(await service.signIn('reader'), settings)).status).toBe(403)
  // Salesmen set printers up, nothing else.
  const sales = await service.signIn('sales')
  // The field of this setting differs from its name, so settingOf alone doesn't describe it.
  const printer = { ...settingOf(['kv_qel_default_printer', 'BT-1']), qelt_action_field: 'kv_qel_printer' }
  expect((await sales.put('/api/BulkCreate/QelSetting/KvApiSetup', { apiSetting: [printer] })).status).toBe(200)
  expect((await setUp(sales, { kv_api_host: 'elsewhere.example' })).status).toBe(403)
  const stored = await setUp(admin, settings)
  expect(stored.status).toBe(200)
  // An empty password leaves the stored one.
  await setUp(admin, { kv_api_htaccess_password: '' })

  // The server has what an administrator has named for each user, and no more.
  expect([await graphsOf(admin), (await selection()).body.data.graphs]).toEqual([[], []])
  // Preferences are stored by the number of a user, which the login has to be turned into first.
  const [{ user_no }] = (await admin.post('/api/User/', { user_login: 'admin' })).body.data.rows
  // Graph 12 is added only to be removed again below. The salesman tries each one first and is
  // refused.
  for (const graph_no of [1, 2, 3, 12]) {
    const preference = { graph_userno: user_no, graph_no }
    expect((await sales.put('/api/GraphPreference/', preference)).status).toBe(403)
    expect((await admin.put('/api/GraphPreference/', preference)).status).toBe(200)
  }
  expect((await admin.delete(`/api/GraphPreference/${user_no}/12`)).status).toBe(200)

  // Graph 9 was never offered, so it drops out and the others keep the chosen order: 3,9,1 becomes
  // 3, 1.
  await admin.put('/api/UpdateDashboardSelection', { uwm_widget_no: 4, uwm_config: '3,9,1' })
  const { graphs } = (await selection()).body.data
  expect(graphs.map(({ graph_no }: Row) => graph_no)).toEqual([3, 1])
  expect(await service.anyone.get(`/${graphs[0].picture}`)).toEqual({ status: 200, body: picture })
  // The server hears the login of the user for whom the address was made, although nobody was
  // signed in when it was fetched.
  expect(
    asked.map(({ pathname, searchParams }) => [
      pathname,
      searchParams.get('user_login'),
      searchParams.get('dashGraphNo'),
    ]),
  ).toEqual([['/v9/modules/kestrova_dynamic/kestrova_report_api.php', 'admin', '3']])

  asked = []
  // An address consists of the kind, the company, the user, the minute until which it holds, the
  // name and a mark over these. The skipped first part is the path that the requests below put
  // back.
  const [, kind, companyId, user, until, name, mark] = graphs[0].picture.split('/')
  // One minute ago, in minutes since 1970. It gets a valid mark from the service's own key below,
  // so its age is the only reason left to refuse it.
  const past = `${kind}/${companyId}/${user}/${Math.floor(Date.now() / 60_000) - 1}/${name}`
  // Apart from the expired one, each of these changes a single part and keeps the old mark, which
  // then no longer fits.
  const refused = {
    'of another user': [kind, companyId, Number(user) + 1, until, name, mark],
    'of another graph': [kind, companyId, user, until, 2, mark],
    'of another kind': ['note', companyId, user, until, name, mark],
    'made to last': [kind, companyId, user, Number(until) + 60, name, mark],
    expired: [past, service.service.secretKey.sign(past)],
  }
  for (const [why, parts] of Object.entries(refused))
    expect((await service.anyone.get(`/pictures/${parts.join('/')}`)).status, why).toBe(404)
  // The server heard of none of them, so they were refused before anything was sent.
  expect(asked).toEqual([])
  // What isn't a picture is not passed on.
  const offered = await graphsOf(admin)
  // The graphs are offered as 1, 2, 3, so the second is the one that comes as text/html.
  expect((await service.anyone.get(`/${offered[1]!.picture}`)).status).toBe(404)

  // The reader has no preference of his own, and with a report server only a preference offers a
  // graph.
  expect(await graphsOf(await service.signIn('reader'))).toEqual([])
})

test('The password is never answered, and only who may change it sees that there is one', async () => {
  const info = await admin.get('/api/getKVDashboardApiInfo')
  const passwords = (rows: Row[]) =>
    rows.filter(({ qelt_action_field }) => qelt_action_field === 'kv_api_htaccess_password')
  // The row with an empty value tells the administrator that a password is stored, without showing
  // it.
  expect(passwords(info.body.data)).toEqual([{ qelt_action_field: 'kv_api_htaccess_password', qelt_action_value: '' }])
  const reader = await service.signIn('reader')
  expect(passwords((await reader.get('/api/getKVDashboardApiInfo')).body.data)).toEqual([])
  expect((await (await service.signIn('sales')).get('/api/getKVDashboardApiInfo')).status).toBe(403)
  // The answer to saving the password is among these, as it could repeat what was sent.
  const answers = [
    info,
    await admin.post('/api/QelSetting/'),
    await admin.post('/api/QelSetting/Export'),
    await setUp(admin, { kv_api_htaccess_password: password }),
  ]
  for (const { status, body } of answers) {
    expect(status).toBe(200)
    expect(JSON.stringify(body)).not.toContain(password)
  }
  // The table itself must not hold the password in readable form in any column either.
  expect(JSON.stringify(await rows(sql`select * from qel_setting`))).not.toContain(password)
})

test("The settings' list tells of the report server what its own call does", async () => {
  for (const login of ['admin', 'reader', 'staff']) {
    const who = await service.signIn(login)
    // For a user to whom the call gives no data this is empty, and then the lists may not name any
    // of these settings.
    const own = (await who.get('/api/getKVDashboardApiInfo')).body.data ?? []
    const names = (rows: Row[]) =>
      rows.map(({ qelt_action_field: name }) => String(name)).filter((name) => name.startsWith('kv_api_'))
    const lists = [
      (await who.post('/api/QelSetting/')).body.data.rows,
      (await who.post('/api/QelSetting/Export')).body.data,
      (await who.get('/api/SelectOptions/QelSetting')).body.data,
    ]
    for (const rows of lists) {
      // Without this an empty list would pass the comparison for a user who may know nothing.
      expect(rows.length).toBeGreaterThan(5)
      expect(names(rows).toSorted(), login).toEqual(names(own).toSorted())
    }
  }
  const { qelt_no } = (await admin.post('/api/QelSetting/', { qelt_name: 'kv_api_host' })).body.data.rows[0]
  // A hidden setting answers 404 like one that doesn't exist, even when its number is known.
  expect((await (await service.signIn('staff')).get(`/api/QelSetting/${qelt_no}`)).status).toBe(404)
})

test('The report server is a host and a port, and can send the service nowhere else', async () => {
  // Pieces that would lead a joined address elsewhere: what stands before an @ is read as a
  // sign-in and what follows as the host, while ? and # cut off the path put behind them.
  const wrong = [
    ['kv_api_host', 'inner/secret.png?'],
    ['kv_api_host', 'a@inner'],
    ['kv_api_host', 'https://a@inner'],
    ['kv_api_host', 'https://inner/secret.png'],
    ['kv_api_host', 'file://inner'],
    ['kv_api_port', '80/secret.png#'],
  ]
  for (const [name, value] of wrong) expect((await setUp(admin, { [name!]: value! })).status, value).toBe(400)
  await setUp(admin, { kv_api_version: 'moved', kv_api_htaccess_password: password })
  asked = []
  const [graph] = await graphsOf(admin)
  expect((await service.anyone.get(`/${graph!.picture}`)).status).toBe(404)
  // The one request is the redirected one. Had the service followed it to /v9, there would be a
  // second.
  expect(asked).toHaveLength(1)
})

test('By an address with https:// nothing is sent in clear', async () => {
  // If nothing arrives this stays empty, its first byte is undefined and the last check fails.
  let heard = Buffer.alloc(0)
  // A bare TCP server is enough, as only the first bytes count. It then drops the connection, so
  // the picture ends as 404.
  const secure = listen((socket) => {
    // An error event without a listener would be thrown and end the test run.
    socket.on('error', () => undefined)
    socket.once('data', (bytes) => {
      heard = bytes
      socket.destroy()
    })
  })
  await new Promise<void>((resolve) => secure.listen(0, '127.0.0.1', resolve))
  const kv_api_port = String((secure.address() as AddressInfo).port)
  expect((await setUp(admin, { kv_api_host: 'https://127.0.0.1/', kv_api_port })).status).toBe(200)
  const [graph] = await graphsOf(admin)
  expect((await service.anyone.get(`/${graph!.picture}`)).status).toBe(404)
  secure.close()
  // The first byte of a TLS handshake.
  expect(heard[0]).toBe(0x16)
})
