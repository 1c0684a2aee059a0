/*
 * Plays sales users, office users and bystanders against one running service and checks whose bell
 * tells what after a save, a decision or a change of role. The tests share the service, its users
 * and their bells, so bells are cleared where exact counts matter, and debtors are added afresh to
 * keep their limits apart. Request numbers and document addresses are cut out of `noti_goto`, so
 * the form of these paths is under test as well. The hourly job and an older company have tests of
 * their own.
 */
import { afterAll, beforeAll, expect, test } from 'vitest'
import type { NotificationRow } from '../../../common/actions/notifications/notificationEvent.ts'
import { todayIn } from '../../../common/rules/businessDays.ts'
import type { Row } from '../../core/call.ts'
import { sql } from '../../database/sql.ts'
import { runTimedJobs } from '../../runTimedJobs.ts'
import { openOldCompany } from '../../testing/openOldCompany.ts'
import { lineOf, openShop } from '../../testing/openShop.ts'
import { type Caller, openTestService, type TestService } from '../../testing/openTestService.ts'

let service: TestService
const users: Record<string, Caller> = {}
beforeAll(async () => {
  service = await openTestService()
  for (const login of ['admin', 'accounts', 'sales', 'reader', 'staff']) users[login] = await service.signIn(login)
  // The counts below are compared as whole figures, so no bell may start with something in it.
  for (const user of Object.values(users)) await user.get('/api/NotificationTarget/ClearAll')
})
afterAll(() => service.close())

/**
 * The tests take the first row for the latest notification, so they depend on the order in which
 * the list comes.
 */
const listOf = async (who: Caller): Promise<NotificationRow[]> => (await who.get('/api/NotificationEvent/')).body.data
const countOf = async (who: Caller): Promise<number> =>
  (await who.get('/api/NotificationEvent/CountMessageNumber')).body.countMsg
/** What each user's bell counts. */
const counts = async () =>
  Object.fromEntries(await Promise.all(Object.entries(users).map(async ([login, who]) => [login, await countOf(who)])))

test.each([
  ['an order', '/api/OrderHeader/SalesOrder', 'ordHeader', 'ordDetail', 'SO', 'Sales Order', 'SalesOrder'],
  ['an invoice', '/api/BillHeader/TaxInvoice', 'billHeader', 'billDetail', 'INV', 'Tax Invoice', 'TaxInvoice'],
])(
  'the office hears of %s over its limit, and its salesman of the decision',
  async (_, api, header, lines, hd_type2, title, page) => {
    const shop = openShop(service)
    const [hd_customer, tea] = [
      await shop.addDebtor({ dbtr_name1: `${title} Lane`, dbtr_limit: 1000 }),
      await shop.addProduct(),
    ]
    // At 50.05 apiece, 1 piece stays under the limit of 1000, 20 pieces cost 1,001.00 and 21 cost
    // 1,051.05, so the last two pass it on their own.
    const sale = { hd_type2, hd_customer, hd_salesman: 1, hd_trandate: todayIn('Asia/Kuala_Lumpur') }
    const save = async (what: 'Create' | 'Update', more: Row, quantity: number): Promise<Row> => {
      // `more` comes last, so that for an update the row answered by the save before it supplies
      // the document's key.
      const sent = { [header]: { ...sale, ...more }, [lines]: [lineOf(tea, quantity, 50.05)] }
      const { status, body } = await users.sales!.put(`${api}/${what}`, sent)
      expect(status, JSON.stringify(body)).toBe(200)
      return body[0]
    }
    const nobody = { admin: 0, accounts: 0, sales: 0, reader: 0, staff: 0 }
    await save('Create', {}, 1)
    expect(await counts()).toEqual(nobody)
    const waiting = await save('Create', {}, 20)
    // Changed once more while it waits: there is one thing to decide.
    await save('Update', waiting, 21)
    // A request left over from the first save would make these 2. The user who asked hears nothing
    // before the decision.
    expect(await counts()).toEqual({ ...nobody, admin: 1, accounts: 1 })
    const [told] = await listOf(users.accounts!)
    expect(told).toMatchObject({
      noti_type: 'Approval Request',
      noti_desc: `${waiting.hd_refno as string} : ${title} Lane : 1,051.05`,
      noti_desc_status: 'Pending',
    })
    // The number of the request is the last segment of the path; the pattern also pins the page
    // that the office is sent to.
    const req_no = Number(/^\/Inventory\/Transaction\/ApprovalRequestList\/(\d+)$/.exec(told!.noti_goto!)![1])
    const asked = await users.accounts!.get(`/api/BillRequestApproval/GetList/${req_no}`)
    expect(asked.body.data).toMatchObject([{ req_status: 'REQ', req_desc: told!.noti_desc }])

    await users.accounts!.put('/api/BillRequestApproval/updateApproveStatus', { req_no })
    // With the decision the request leaves the bells of the whole office, while the user who asked
    // now has one message.
    expect(await counts()).toEqual({ ...nobody, sales: 1 })
    // The document is read again after its approval, the highest number first, because the news
    // must agree with what it is called now.
    const [approved] = (
      await users.sales!.post(`/api/${header === 'ordHeader' ? 'Order' : 'Bill'}Header/`, {
        hd_customer,
        orderColumn: 'hd_transno',
        orderDirection: 'DESC',
      })
    ).body.data.rows
    const [news] = await listOf(users.sales!)
    expect(news).toMatchObject({
      noti_type: title,
      noti_desc: `${approved.hd_refno} : ${title} Lane : 1,051.05`,
      noti_desc_status: 'Approved',
      noti_goto: `/Inventory/Transaction/${page}/${approved.hd_transno}/AR/${hd_type2}/${hd_customer}`,
    })
    // The second click finds the message read already and must not bring the count below zero or
    // back up.
    for (let click = 0; click < 2; click++) {
      const { noti_event_id } = news!.NotificationTarget
      await users.sales!.get(`/api/NotificationTarget/UpdateIfClicked?noti_event_id=${noti_event_id}`)
      expect(await counts()).toEqual(nobody)
    }

    // Here the other office user decides, which shows that he was told of the request too.
    await save('Create', {}, 20)
    const [next] = await listOf(users.admin!)
    await users.admin!.put('/api/BillRequestApproval/updateDenyStatus', { req_no: next!.noti_goto!.split('/').at(-1) })
    expect((await listOf(users.sales!))[0]).toMatchObject({ noti_type: title, noti_desc_status: 'Reject' })
    expect(await counts()).toEqual({ ...nobody, sales: 1 })
    // The next case of this test starts by expecting empty bells for the same users.
    await users.sales!.get('/api/NotificationTarget/ClearAll')
  },
)

test('a denied change tells what stands, in place of what was told of the document before', async () => {
  const shop = openShop(service)
  const [tea, hd_customer] = [
    await shop.addProduct(),
    await shop.addDebtor({ dbtr_name1: 'Denied Lane', dbtr_limit: 1000 }),
  ]
  const other = await shop.addDebtor({ dbtr_limit: 1000 })
  const sale = { hd_type2: 'INV', hd_customer, hd_salesman: 1, hd_trandate: todayIn('Asia/Kuala_Lumpur') }
  const save = async (what: 'Create' | 'Update', more: Row, quantity: number): Promise<Row> => {
    const sent = { billHeader: { ...sale, ...more }, billDetail: [lineOf(tea, quantity, 50.05)] }
    const { status, body } = await users.sales!.put(`/api/BillHeader/TaxInvoice/${what}`, sent)
    expect(status, JSON.stringify(body)).toBe(200)
    return body[0]
  }
  // Decides on the first request in the list of `accounts`, so it must be called right after the
  // save that asked for it.
  const decide = async (how: 'Approve' | 'Deny') => {
    const [{ noti_goto }] = (await listOf(users.accounts!)) as [NotificationRow]
    const req_no = noti_goto!.split('/').at(-1)
    expect((await users.accounts!.put(`/api/BillRequestApproval/update${how}Status`, { req_no })).status).toBe(200)
  }
  // Whole lists are compared, so that an older message left standing beside the new one fails the
  // test.
  const told = async () => (await listOf(users.sales!)).map((row) => [row.noti_desc_status, row.noti_desc])

  // 2 pieces make 100.10, which is under the limit and counts at once. The change to 20 makes
  // 1,001.00 and waits.
  const invoice = await save('Create', {}, 2)
  const textOf = (amount: string) => `${invoice.hd_refno as string} : Denied Lane : ${amount}`
  const raised = await save('Update', invoice, 20)
  await decide('Deny')
  // The amount told is that of the invoice as it stands again after the denial, not the 1,001.00
  // that was turned down.
  expect(await told()).toEqual([['Change denied. Still valid:', textOf('100.10')]])
  const [{ noti_goto }] = (await listOf(users.sales!)) as [NotificationRow]
  // Without the page, the rest of the path is number, class, type and debtor, which is just what
  // the address of a stored invoice takes.
  const address = noti_goto!.replace('/Inventory/Transaction/TaxInvoice', '')
  const { body: stored } = await users.sales!.get(`/api/BillHeader${address}`)
  expect(stored).toMatchObject({ hd_amount: 100.1, hd_active: 1 })

  // `raised` dates from before the denial, so it is sent with the `hd_match_id` that is stored
  // now.
  await save('Update', { ...raised, hd_match_id: stored.hd_match_id }, 21)
  await decide('Approve')
  expect(await told()).toEqual([['Approved', textOf('1,051.05')]])
  // Under another debtor the invoice has another address.
  await save('Update', { ...invoice, hd_match_id: null, hd_customer: other }, 3)
  // 3 pieces make 150.15, within the other debtor's limit, so no new decision is told. The old
  // message must go although its path ends with the former debtor: `silenceSalesman` compares the
  // path only up to that last segment.
  expect(await told()).toEqual([])
})

test('who may decide only since a document waits hears of it too, and nobody who may not any more', async () => {
  const shop = openShop(service)
  // With a limit of 10, a single piece at 50.05 has to wait.
  const [tea, hd_customer] = [await shop.addProduct(), await shop.addDebtor({ dbtr_limit: 10 })]
  const sale = { hd_type2: 'INV', hd_customer, hd_salesman: 1, hd_trandate: todayIn('Asia/Kuala_Lumpur') }
  for (const user of Object.values(users)) await user.get('/api/NotificationTarget/ClearAll')
  await users.sales!.put('/api/BillHeader/TaxInvoice/Create', { billHeader: sale, billDetail: [lineOf(tea, 1, 50.05)] })
  const giveRole = async (login: string, role_name1: string) => {
    const find = async (entity: string, search: Row) =>
      (await users.admin!.post(`/api/${entity}/`, search)).body.data.rows[0] as Row
    const { role_no } = await find('Role', { role_name1 })
    const { user_no } = await find('User', { user_login: login })
    // The list replaces the roles that the user had, so that giving 'Sales' later also takes
    // 'Accounts' away.
    expect((await users.admin!.put(`/api/User/${user_no as number}`, { user_roles: [role_no] })).status).toBe(200)
  }
  const requestsOf = async (login: string) =>
    (await listOf(users[login]!)).flatMap(({ noti_type, noti_goto }) =>
      noti_type === 'Approval Request' ? noti_goto!.split('/').at(-1)! : [],
    )
  // Requests that earlier tests left waiting count as well, so the expected numbers are read from
  // the service.
  const { data: waiting } = (await users.admin!.get('/api/BillRequestApproval/GetListing')).body
  const all = waiting.map(({ req_no }: Row) => String(req_no)).sort()
  // `accounts` clears his bell before the job runs: he was told once, and the job must not tell
  // him again.
  await users.accounts!.get('/api/NotificationTarget/ClearAll')
  await giveRole('staff', 'Accounts')
  // The second run must add nothing, since `ringOffice` passes over users who have a target for
  // the request.
  for (let hour = 0; hour < 2; hour++) {
    await runTimedJobs(service.service)
    expect([(await requestsOf('staff')).sort(), await requestsOf('accounts')]).toEqual([all, []])
  }
  await giveRole('staff', 'Sales')
  // The requests vanish with the role, without another run of the job.
  expect(await requestsOf('staff')).toEqual([])
})

test('the office of an older company hears of what waits since before its upgrade', async () => {
  // Stores the same text once as waiting and once as approved, both asked for by 'bala'.
  const old = await openOldCompany(
    service,
    sql`insert into bill_request_approval (req_remark, req_desc, req_status, req_user_no, req_start_datetime)
      select 'Credit Limit', 'TMP900000001 : Rimau : 9.05', status, user_no, now()
      from usermst, unnest('{REQ,APV}'::text[]) status where user_login = 'bala'`,
  )
  const [admin, bala] = [await old.signIn('admin'), await old.signIn('bala')]
  const requestsOf = async (caller: Caller) =>
    (await listOf(caller)).filter(({ noti_type }) => noti_type === 'Approval Request')
  // Exactly one entry is expected, so the approved request must not be told.
  expect(await requestsOf(admin)).toMatchObject([{ noti_desc: 'TMP900000001 : Rimau : 9.05' }])
  expect(await requestsOf(bala)).toEqual([])
})
