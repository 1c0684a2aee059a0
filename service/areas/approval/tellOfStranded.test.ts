/*
 * Follows one company through changes of supervisors, accounts, roles and chains, and checks after
 * each whom the administrator's bell names as left without anyone to decide. Each look at a bell
 * first runs the timed jobs, so it also moves the state on. The steps share their employees,
 * requests and time sheets, and the expected names follow from all that went before: a step can't
 * be moved or dropped alone.
 */
import { afterAll, beforeAll, expect, it } from 'vitest'
import type { Row } from '../../core/call.ts'
import { raw } from '../../database/sql.ts'
import { runTimedJobs } from '../../runTimedJobs.ts'
import { firstPassword, foundCompany } from '../../testing/foundCompany.ts'
import { type Caller, openTestService, type TestService } from '../../testing/openTestService.ts'

let test: TestService
beforeAll(async () => {
  test = await openTestService()
})
afterAll(() => test.close())

it('tells HR of those whose supervisor has left them and their requests and hours behind', async () => {
  const admin = await foundCompany(test, 'LEADERLESS')
  const { id, schema } = test.service.companies.list('LEADERLESS')[0]!
  // Runs directly on the company's tables, each time in a transaction of its own, and so bypasses
  // the rules that the API applies when saving.
  const query = (text: string) => test.service.database.transaction(schema, (db) => db.rows<any>(raw(text)))
  const create = async (entity: string, record: Row) => (await admin.put(`/api/${entity}/`, record)).body
  const hire = async (emp_firstname: string, emp_parentid?: number): Promise<number> =>
    (await create('Employee', { emp_code: emp_firstname, emp_firstname, emp_parentid })).emp_id
  const [staff] = await query(`select role_no from rolemst where role_name1 = 'Staff'`)
  // Created without any routes, so whoever has only this role lacks the board.
  const till = await create('Role', { role_name1: 'Till' })
  const giveAccount = async (login: string, user_emp_id: number, role: Row = staff) => {
    const user = { user_login: login, user_login_name: login, user_email: `${login}@new.example`, user_emp_id }
    const { user_no } = await create('User', { ...user, user_roles: [role.role_no] })
    // Copies the administrator's stored password, so that the new login can sign in with
    // `firstPassword` just below.
    await query(`update usermst set user_password = (select user_password from usermst where user_login = 'admin')
      where user_no = ${user_no}`)
    const client = { grant_type: 'client_credentials', client_id: id, client_secret: `${login}:${firstPassword}` }
    return test.callerOf(id, (await test.anyone.post('/oauth/token', client)).body.access_token)
  }
  // A sheet without a status is still undecided, in contrast to those that `decide` inserts
  // further down.
  const work = (employee: number) =>
    query(`insert into thp_timesheet (time_empid, time_checkdate) values (${employee}, '2026-03-01')`)
  // Without running the jobs first, the bell would still show how things stood before the last
  // change.
  const bell = async (who: Caller): Promise<Row[]> => {
    await runTimedJobs(test.service)
    return (await who.get('/api/NotificationEvent/')).body.data
  }
  // Covers the administrator's whole bell, so an empty list means that no news of any kind is left
  // there.
  const figures = async () =>
    (await bell(admin)).map(({ noti_figures }) => JSON.parse(noti_figures as string) as unknown)

  // Indra leads Aina and Bala, and Mei leads Siti. Karim leads nobody yet and takes over later.
  const [head, deputy, other] = [await hire('Indra'), await hire('Karim'), await hire('Mei')]
  const [asking, working, unled] = [await hire('Aina', head), await hire('Bala', head), await hire('Siti', other)]
  await giveAccount('indra', head)
  const successor = await giveAccount('karim', deputy)
  const aina = await giveAccount('aina', asking)
  const { budget_no } = await create('ApprovalBudget', {
    budget_emp_no: asking,
    budget_approval_no: 1,
    budget_number: 5,
  })
  // Sent while Indra can still decide: with nobody to approve it, the request would be refused
  // instead of stored.
  const request = await aina.put('/api/ApprovalRequest/', {
    appRgHeader: { approval_group: 1, budget_no },
    appRqDetail: [
      { aprdt_objective: 1, aprdt_start_date: '2041-01-02', aprdt_end_date: '2041-01-02', aprdt_description: 'Urgent' },
    ],
  })
  expect(request.status).toBe(200)
  // Aina leaves a request behind and Bala only hours, so that both kinds of waiting work are
  // covered.
  await work(working)
  // Her supervisor never had an account: nobody decides on hours there.
  await work(unled)
  expect(await figures()).toEqual([])

  // Nor does one whose role lacks the board, also once she has another account.
  const seller = await hire('Nadia')
  await work(await hire('Tariq', seller))
  await giveAccount('nadia', seller, till)
  const [first] = await query(`select user_no from usermst where user_login = 'nadia'`)
  // Hands the account to Omar, so Nadia has none until she gets her second one below.
  await admin.put(`/api/User/${first.user_no}`, { user_emp_id: await hire('Omar'), user_email: 'omar@new.example' })
  await giveAccount('nadia2', seller, till)
  expect(await figures()).toEqual([])

  // Whoever was imported has no supervisor yet. Karim needs none: he decides on others.
  const imported = await hire('Olga')
  await work(imported)
  // Olga's hours alone are enough to name her, as she has no supervisor at all.
  expect(await figures()).toEqual([{ count: 1, names: 'Olga' }])
  await admin.put(`/api/Employee/${imported}`, { emp_parentid: deputy })
  await work(deputy)
  expect(await figures()).toEqual([])

  await admin.put(`/api/Employee/${head}`, { emp_dateresigned: '2026-04-01' })
  // Aina's request and Bala's hours lose their approver together. Siti isn't named, though her
  // hours wait as well.
  expect(await figures()).toEqual([{ count: 2, names: 'Aina, Bala' }])
  // The new man at his desk has his account, but not his people.
  const [{ user_no }] = await query(`select user_no from usermst where user_login = 'indra'`)
  const takeOver = { user_emp_id: await hire('Lina'), user_email: 'lina@new.example' }
  expect((await admin.put(`/api/User/${user_no}`, takeOver)).status).toBe(200)
  expect(await figures()).toEqual([{ count: 2, names: 'Aina, Bala' }])
  // Clearing the bell doesn't help Aina and Bala, but the same two aren't told of again by the
  // next run.
  await admin.get('/api/NotificationTarget/ClearAll')
  expect(await figures()).toEqual([])

  await admin.put(`/api/Employee/${asking}`, { emp_parentid: deputy })
  // With Aina provided for, the group has changed, so the administrator hears of Bala although he
  // cleared the bell before.
  expect(await figures()).toEqual([{ count: 1, names: 'Bala' }])
  const noti_goto = `/Approval/Transaction/Leave/${request.body.aprq_no}`
  // The waiting request now rings for Karim, who became its approver without any action on the
  // request itself. His bell may hold other news, so only this entry is looked for.
  expect(await bell(successor)).toContainEqual(expect.objectContaining({ noti_goto }))
  await admin.put(`/api/Employee/${working}`, { emp_parentid: deputy })
  expect(await figures()).toEqual([])
  // A second approver who leaves lets the first decide alone.
  await giveAccount('olga', imported)
  const { header } = (await admin.get('/api/ApprovalApproverControl/Entry/1')).body
  const detail = [
    { apvctrlm_by_parent: true, apvctrlm_by_emp_defines: [] },
    { apvctrlm_by_parent: false, apvctrlm_by_emp_defines: [imported] },
  ]
  // Leave now needs the supervisor first and Olga second.
  await admin.put(`/api/ApprovalApproverControl/Create/${header.apvctrl_no}`, { header, detail })
  expect(await figures()).toEqual([])
  await admin.put(`/api/Employee/${imported}`, { emp_active: 0 })
  // Aina isn't named, since Karim at the first level is enough for her request. The one named is
  // Olga herself, now inactive.
  expect(await figures()).toEqual([{ count: 1, names: 'Olga' }])
  await admin.put(`/api/Employee/${imported}`, { emp_active: 1 })
  expect(await figures()).toEqual([])

  // Whose hours were decided until now is told whatever has changed since.
  const decide = (employee: number) =>
    query(`insert into thp_timesheet (time_empid, time_checkdate, time_approval_status)
      values (${employee}, '2026-02-01', 1)`)
  await decide(working)
  await decide(imported)
  // Decided sheets alone strand nobody: Karim can still decide for both.
  expect(await figures()).toEqual([])
  // His new supervisor has no account.
  await admin.put(`/api/Employee/${working}`, { emp_parentid: other })
  // Siti has the same supervisor without an account, yet only Bala is named: his hours have been
  // decided before, hers never.
  expect(await figures()).toEqual([{ count: 1, names: 'Bala' }])
  await admin.put(`/api/Employee/${working}`, { emp_parentid: deputy })
  expect(await figures()).toEqual([])
  // Their supervisor's role loses the board, and gets it back.
  const [board] = await query(`select role_no, route_no, route_path from roleroutemap join routemst using (route_no)
    where role_no = ${staff.role_no} and route_path = '/Approval/Transaction/TimeAttendanceApproval'`)
  await admin.put('/api/RoleRouteMap/UpdateAuth', { create: [], delete: [board] })
  // Karim's role has lost the board, so the hours of his people wait in vain. Aina isn't named, as
  // her leave is decided elsewhere.
  expect(await figures()).toEqual([{ count: 2, names: 'Bala, Olga' }])
  await admin.put('/api/RoleRouteMap/UpdateAuth', { create: [board], delete: [] })
  expect(await figures()).toEqual([])
  // Whoever became a head has no supervisor any more.
  await decide(deputy)
  // Karim's waiting hours were passed over as long as none of his had ever been decided; the
  // decided sheet makes the difference.
  expect(await figures()).toEqual([{ count: 1, names: 'Karim' }])

  // Without any chain every board is empty.
  const sheets = await admin.get('/api/ApprovalApproverControl/Entry/3')
  await admin.delete(`/api/ApprovalApproverControl/Delete/${sheets.body.header.apvctrl_no}`)
  // Only the chain for hours is gone. Aina's leave still has its own, and Siti still has no
  // decided hours.
  expect(await figures()).toEqual([{ count: 3, names: 'Bala, Karim, Olga' }])
  await admin.put('/api/ApprovalApproverControl/Create', {
    header: { approval_grp_no: 3 },
    detail: [{ apvctrlm_by_parent: true }],
  })
  // The new chain asks the supervisor, which helps Bala and Olga under Karim, but not Karim, who
  // has none.
  expect(await figures()).toEqual([{ count: 1, names: 'Karim' }])
})
