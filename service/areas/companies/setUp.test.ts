/*
 * Writes set-up records through the API of one test service and checks who may do so, what is
 * refused, and what follows in stock, books, notifications and sign-ins. SQL serves to look up
 * ids, count rows and bring about states that the calls alone would not. The tests share the
 * service and the two sessions and leave data behind, so they compare with a count taken before or
 * work on a product or company of their own. Calls sent twice at once must have the effect of one.
 */
import { readFile } from 'node:fs/promises'
import { join } from 'node:path'
import { afterAll, beforeAll, expect, test } from 'vitest'
import type { Row } from '../../core/call.ts'
import { sql } from '../../database/sql.ts'
import { addDemoCompanies } from '../../demo/addDemoCompanies.ts'
import { runTimedJobs } from '../../runTimedJobs.ts'
import { expectBooksInOrder } from '../../testing/expectBooksInOrder.ts'
import { foundCompany } from '../../testing/foundCompany.ts'
import { openShop } from '../../testing/openShop.ts'
import { numberOf } from '../../testing/bookkeeping.ts'
import { type Caller, openTestService, type TestService } from '../../testing/openTestService.ts'

let tested: TestService
let admin: Caller
let sales: Caller
beforeAll(async () => {
  tested = await openTestService()
  ;[admin, sales] = await Promise.all([tested.signIn('admin'), tested.signIn('sales')])
})
afterAll(() => tested.close())

test('What has no screen is written by who may change grants, and by nobody else', async () => {
  const entities = `QelSetting GlobalSetting BillControl Repack PriceCategory ProductPriceCategorymst CustPreplanmst
    BroadCastMsg Agentmst Tourguidemst TourRegistration TourSalesMapping MercMovement`.split(/\s+/)
  for (const entity of entities) {
    // The empty body tells the two refusals apart: 400 means the admin got past the check of
    // rights and failed on the values, 403 that sales did not get that far.
    const answers = [await admin.put(`/api/${entity}/`, {}), await sales.put(`/api/${entity}/`, {})]
    expect(
      answers.map(({ status }) => status),
      entity,
    ).toEqual([400, 403])
  }
  // Everybody reads the settings, so the report server's password can't be put there in clear.
  expect((await admin.put('/api/QelSetting/12', { qelt_action_value: 'sesame' })).status).toBe(403)
})

// The product starts with 50, so the move of 7.5 gives 57.5. Changed to -2 it must give 48, and
// deleted, 50 again. A change applied twice would take off 9.5 twice and leave 38.5; a deletion
// applied twice would end at 52.
test('Opening stock goes through the books, also when changed or deleted twice at once; a bill keeps its moves', async () => {
  const shop = openShop(tested)
  const { rows } = shop
  const product = await shop.addProduct({ stock: 50 })
  // Takes the row of the newest day, whichever day the move itself bears.
  const stock = async () =>
    (
      await rows(sql`select summst_prdt_stock from summary_prdt_movement_by_store
      where summst_prdt_no = ${product} order by summst_date desc`)
    )[0]!.summst_prdt_stock
  const move = { move_date: '2019-06-30', move_store_no: 1, move_product_no: product, move_qty: 7.5, move_transno: 1 }
  const path = `/api/MercMovement/${(await admin.put('/api/MercMovement/', move)).body.move_no}`
  expect(await stock()).toBe(57.5)
  // The date changes along with the quantity, so the move has to leave one day's sums and enter
  // another's.
  await Promise.all([1, 2].map(() => admin.put(path, { move_qty: -2, move_date: '2021-01-01' })))
  expect(await stock()).toBe(48)
  await Promise.all([1, 2].map(() => admin.delete(path)))
  expect(await stock()).toBe(50)
  // Borrows a move that is already posted, since the one made above is gone by now.
  const [billed] = await rows<{ move_no: number }>(
    sql`select move_no from merc_movement where move_posting > 0 limit 1`,
  )
  expect((await admin.delete(`/api/MercMovement/${billed!.move_no}`)).status).toBe(409)
  await expectBooksInOrder(tested)
})

test('Of many records sent at once a refusal says which is wrong; sent again with their key they are stored once', async () => {
  const move = { move_date: '2027-01-01', move_store_no: 1, move_product_no: 1, move_qty: 5 }
  // Sends twenty records of which the one at place 17, counted from 0, is the argument. Passing
  // the good move itself makes the whole batch valid.
  const send = (wrong: unknown, key?: string) =>
    admin.put(
      '/api/BulkCreate/MercMovement',
      Array.from({ length: 20 }, (_, place) => (place === 17 ? wrong : move)),
      key ? { 'idempotency-key': key } : {},
    )
  const count = async () => (await openShop(tested).rows(sql`select from merc_movement where move_qty = 5`)).length
  const before = await count()
  // An unknown product, a day that doesn't exist, a missing quantity and one of 200 digits are
  // each reported with place and field. A record that is null has no field to blame, so its path
  // ends at the place.
  for (const [wrong, field] of [
    [{ ...move, move_product_no: 999_999 }, '.move_product_no'],
    [{ ...move, move_date: '2027-02-30' }, '.move_date'],
    [{ ...move, move_qty: null }, '.move_qty'],
    [{ ...move, move_qty: '9'.repeat(200) }, '.move_qty'],
    [null, ''],
  ] as const)
    expect(await send(wrong)).toMatchObject({ status: 400, body: { fields: [`records.17${field}`] } })
  // The nineteen good records beside each wrong one must not be stored either.
  expect(await count()).toBe(before)
  // The second call repeats the first one's key, so it gets the same answer and the count grows by
  // 20, not 40.
  const answers = [await send(move, 'stock'), await send(move, 'stock')]
  expect([answers[1]!.body, await count()]).toEqual([answers[0]!.body, before + 20])
  await expectBooksInOrder(tested)
})

test('A broadcast rings the bells of those it names, once, when its first day has come', async () => {
  const { rows } = openShop(tested)
  const [receiver] = await rows(sql`select user_no::text from usermst where user_login = 'sales'`)
  // Leaves out notifications from elsewhere by keeping those whose text starts with "Fair", as the
  // titles below do.
  const told = async (user: Caller) =>
    (await user.get('/api/NotificationEvent/')).body.data.flatMap(({ noti_desc }: Row) =>
      String(noti_desc).startsWith('Fair') ? noti_desc : [],
    )
  const send = (message: Row) => admin.put('/api/BroadCastMsg/', { msg_receiver: receiver!.user_no, ...message })
  const { msg_id } = (await send({ msg_title: 'Fair today' })).body
  await send({ msg_title: 'Fair later', msg_startdate: '2999-01-01' })
  // The admin sent both but isn't named as receiver, so he hears nothing; the later one is still
  // silent for sales too.
  expect([await told(sales), await told(admin)]).toEqual([['Fair today'], []])
  // Who has cleared it away hears of it again only where it was changed.
  await sales.get('/api/NotificationTarget/ClearAll')
  // The order matters: the first round saves the title it already has and must stay silent, the
  // second really changes it.
  for (const [msg_title, news] of [
    ['Fair today', []],
    ['Fair at noon', ['Fair at noon']],
  ]) {
    await admin.put(`/api/BroadCastMsg/${msg_id}`, { msg_title })
    expect(await told(sales)).toEqual(news)
  }

  // With the first broadcast gone its bell is gone too, so the last list can hold the later one
  // alone.
  await admin.delete(`/api/BroadCastMsg/${msg_id}`)
  await rows(sql`update broadcast_msg set msg_startdate = '2020-01-01' where msg_title = 'Fair later'`)
  // The date was moved by SQL, past the API, which leaves the ringing to the timed jobs. Two runs
  // at once must still ring once.
  await Promise.all([runTimedJobs(tested.service), runTimedJobs(tested.service)])
  expect(await told(sales)).toEqual(['Fair later'])
})

test('What the system finds by number or code stays, also while nothing names it', async () => {
  const { rows } = openShop(tested)
  // Looks the ids up by code, so that the paths below don't depend on how the rows were numbered.
  const statuses = await rows<{ idocstat_id: number }>(sql`select idocstat_id from invdoc_status
    where idocstat_type2 = 'PO' and idocstat_code = 'New'`)
  const accounts = await rows<{ acct_no: number }>(sql`select acct_no from accountmst where acct_code = '530-000'`)
  const [returned] = await rows<{ list_id: number }>(sql`select list_id from listofvaluemst where list_code = 'RTN'`)
  const status = `/api/InventoryDocumentStatus/${statuses[0]!.idocstat_id}`
  const answers = [
    await admin.delete(status),
    await admin.put(status, { idocstat_code: 'Open' }),
    await admin.put(`/api/Account/${accounts[0]!.acct_no}`, { acct_code: '530-001' }),
    await admin.delete('/api/BillControl/TMP/M/TMP'),
    await admin.delete('/api/QelSetting/28'),
    await admin.delete('/api/PriceCategory/7'),
    await admin.put('/api/BillControl/AR-BIL/I/INV', { bilctrl_userdefine1: '' }),
    await admin.delete('/api/GlobalSetting/20000/20007/90000000'),
    await admin.put(`/api/ListItem/${returned!.list_id}`, { list_code: 'BACK' }),
  ]
  // The word "needed" comes from the rule that compares a record before and after: it refuses when
  // a needed record would no longer match, be it deleted, given another code or emptied of a
  // needed value.
  expect(answers.map(({ status, body }) => [status, body.error])).toEqual(answers.map(() => [409, 'needed']))
  const types = ['AR-ORD/S/SO', 'AR-BIL/I/INV', 'AP-BIL/I/PINV'].map((type) => `BillControl/${type}`)
  // Here the status alone is checked, so another rule may be the one that refuses.
  for (const path of ['Approval/10000', 'Company/1', `ListItem/${returned!.list_id}`, ...types])
    expect((await admin.delete(`/api/${path}`)).status, path).toBe(409)
  // A description is not among the values the system finds a status by, so the same record that
  // refused a new code takes this.
  expect((await admin.put(status, { idocstat_desc: 'Waits for the manager' })).status).toBe(200)
})

test('A renamed company has its new name at the sign-in, and no demo is made in its place; one that moves has its money', async () => {
  const { service, anyone } = tested
  const grant = { grant_type: 'client_credentials', client_id: 1, client_secret: 'admin:kestrova-demo' }
  // Signs in afresh at each call, so the answer shows the company as it is at that moment.
  const signedIn = async () => (await anyone.post('/oauth/token', grant)).body
  // This session is opened before the change, to see below what becomes of its tokens.
  const phone = await signedIn()
  expect(phone.company_currency).toBe('RM')
  const thailand = await numberOf(admin, 'Country', 'cnty_no', { cnty_code: 'TH' })
  await admin.put('/api/Company/1', { comp_name: 'Kestrova Handel', comp_country: thailand, comp_time_zone: 'Bangkok' })
  // Neither the currency nor the full zone name was sent: the currency follows from the country,
  // and "Bangkok" is resolved to the zone.
  const moved = { company_name: 'Kestrova Handel', company_currency: '฿', company_time_zone: 'Asia/Bangkok' }
  expect(await signedIn()).toMatchObject(moved)
  // Who is signed in elsewhere is sent for new tokens by his next call.
  expect((await tested.callerOf(1, phone.access_token).get('/api/MyProfile/')).status).toBe(401)
  const renewal = { grant_type: 'refresh_token', client_id: 1, refresh_token: phone.refresh_token }
  expect((await anyone.post('/oauth/token', renewal)).body).toMatchObject(moved)
  // Asks repeatedly until the new name appears, so the public list may follow the change with some
  // delay.
  await expect
    .poll(async () => (await anyone.get('/public/api/Companies/DEMO')).body.companies)
    .toEqual([
      { id: 1, text: 'Kestrova Handel' },
      { id: 2, text: 'Kestrova Retail' },
    ])
  expect((await admin.get('/api/Company/1')).body).toMatchObject({ comp_name: 'Kestrova Handel', comp_custid: 'DEMO' })
  // The customer id has stayed DEMO though the name is new; a third company here would mean the
  // renamed one was not recognised.
  await addDemoCompanies(service)
  expect(service.companies.list()).toHaveLength(2)
})

test("The README's settings take their values in a new company, and none that they can't mean", async () => {
  // A company of its own keeps the changed settings away from the other tests.
  const owner = await foundCompany(tested, 'Settled')
  const readme = await readFile(join(import.meta.dirname, '../../../README.md'), 'utf8')
  // Turns a table row into two lists of the texts in backticks: addresses from the second cell,
  // values from the third. A third cell of `0`, `1` gives ['0', '1'].
  const rows = [...readme.matchAll(/^\| [^|]+ \| (`(?:Global|Qel)Setting\/[^|]+) \| ([^|]+) \|/gm)].map(
    ([, ...cells]) => cells.map((cell) => [...cell!.matchAll(/`([^`]+)`/g)].map(([, text]) => text!)),
  )
  // Without this count a changed table layout would match nothing and the loop would pass unseen.
  // It has to be raised or lowered with the README's rows.
  expect(rows.length).toBe(13)
  for (const [addresses, values] of rows)
    for (const address of addresses!) {
      const field = address.startsWith('Global') ? 'glob_var_value' : 'qelt_action_value'
      const set = (value: string) => owner.put(`/api/${address}`, { [field]: value })
      // "101" is wrong just for settings that list their values or end at 100 or below. One with a
      // range such as 1 to 1000 would accept it and fail here once the README's table names it.
      for (const wrong of ['yes', '1.5', '-1', '101'])
        expect(await set(wrong), `${address} ${wrong}`).toMatchObject({ status: 400, body: { fields: [field] } })
      for (const value of values!) expect((await set(value)).body[field], address).toBe(value)
    }
})
