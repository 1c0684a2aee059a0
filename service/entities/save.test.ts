/*
 * Sends records through the routes of a running test service and checks the status, the reply and
 * sometimes the stored row. A PUT to the bare entity path creates a record, while one with a key
 * in the path changes it, and several tests rest on the different rules for the two. One service,
 * one signed-in admin and one employee are opened before the tests and shared by them, so what one
 * test stores is still there for the next. Some states are written by SQL script instead, past the
 * checks that the routes make.
 */
import { afterAll, beforeAll, expect, it } from 'vitest'
import { sql } from '../database/sql.ts'
import { type Caller, type TestService, openTestService } from '../testing/openTestService.ts'

let test: TestService
let admin: Caller
let employee: number

// The order matters: signing in needs the open service, and the employee is created by the admin.
// The reply's emp_id is the key that later tests put into paths and references.
beforeAll(async () => {
  test = await openTestService()
  admin = await test.signIn('admin')
  employee = (await admin.put('/api/Employee/', { emp_code: 'E900', emp_firstname: 'Nur' })).body.emp_id
})
afterAll(() => test.close())

it('lets a screen write its single columns of a record that is otherwise closed', async () => {
  const routes = (await admin.get('/api/Role/Menu/CheckAuth/1')).body.data as { route_no: number; route_path: string }[]
  const { route_no } = routes.find(({ route_path }) => route_path === '/HumanResource/Transaction/FaceRegistration')!
  const roles = (await admin.post('/api/Role/', { role_name1: 'Cashier' })).body.data.rows as { role_no: number }[]
  // The role gets its route before the cashier signs in below.
  await admin.put('/api/RoleRouteMap/UpdateAuth', {
    create: [{ role_no: roles[0]!.role_no, route_no, route_name: '', route_path: '' }],
    delete: [],
  })
  const cashier = await test.signIn('cashier')
  const routePath = '/HumanResource/Transaction/FaceRegistration'
  const { filePath } = (await cashier.upload('/api/FileUpload', { routePath }, 'me.pdf', Buffer.from('%PDF-1.7'))).body
  // The path comes from the cashier's own upload, because `update` runs `demandReadableFiles`
  // whenever a file column gets a value.
  expect(await cashier.put(`/api/Employee/${employee}`, { emp_picture1: filePath })).toMatchObject({
    status: 200,
    body: { emp_picture1: filePath },
  })
  // The right is asked for all sent fields together, so one column outside the screen's share
  // refuses the whole change, the picture included.
  expect(
    await cashier.put(`/api/Employee/${employee}`, { emp_picture1: 'faces/8.jpg', emp_maxsalary: 9000 }),
  ).toMatchObject({ status: 403 })
  // Without a key this is a creation, and `createAll` demands the right to write the table as a
  // whole; a right to single columns is not enough.
  expect(await cashier.put('/api/Employee/', { emp_picture1: 'faces/7.jpg' })).toMatchObject({ status: 403 })
})

it('takes a secret from its form, keeps it when the form comes back without, and answers it never', async () => {
  // Reads the row straight from the database, since replies leave the password out. It first
  // checks that the stored text does not contain the plain one, then decrypts it for comparison.
  const stored = async () => {
    const [row] = await test.service.database.rows<{ mp_password: string; mp_username: string }>(
      sql`select mp_password, mp_username from company_1.molpay_information where "mp_merchant_ID" = 'M1'`,
    )
    expect(row!.mp_password).not.toContain('sesame')
    return { ...row!, mp_password: test.service.secretKey.decrypt(row!.mp_password) }
  }
  const created = await admin.put('/api/MOLpayInformation/', {
    mp_app_name: 'Till',
    mp_merchant_ID: 'M1',
    mp_username: 'shop',
    mp_password: 'open sesame',
  })
  expect(created.body).not.toHaveProperty('mp_password')
  // `editable` passes over an empty secret on a change, so only the user name reaches the update
  // and the encrypted password stays as it was.
  await admin.put(`/api/MOLpayInformation/${created.body.mp_no}`, { mp_username: 'store', mp_password: '' })
  expect(await stored()).toEqual({ mp_password: 'open sesame', mp_username: 'store' })
})

it('asks for an entitlement in a new leave budget only', async () => {
  await test.service.database.script(
    `insert into company_1.approval_groupmst (approval_grp_no, approval_grp_code, approval_grp_name)
      values (1, 'LEAVE', 'Leave') on conflict do nothing`,
  )
  const leave = await admin.put('/api/Approval/', {
    approval_code: 'AL9',
    approval_name1: 'Annual Leave',
    approval_grp_no: 1,
  })
  const budget = { budget_emp_no: employee, budget_approval_no: leave.body.approval_no }
  expect(await admin.put('/api/ApprovalBudget/', budget)).toMatchObject({
    status: 400,
    body: { fields: ['budget_number'] },
  })
  const created = await admin.put('/api/ApprovalBudget/', { ...budget, budget_number: 14 })
  // On a change, an empty value for a column that only new records require is skipped rather than
  // stored, so 14 survives the null. The flag sent as false is stored and answered as 0.
  expect(
    await admin.put(`/api/ApprovalBudget/${created.body.budget_no}`, { budget_number: null, budget_flag: false }),
  ).toMatchObject({ status: 200, body: { budget_number: 14, budget_flag: 0 } })
})

it('saves a record that names one deleted since, but lets nobody name it anew', async () => {
  const country = (await admin.put('/api/Country/', { cnty_code: 'ZZ', cnty_name1: 'Nowhere' })).body.cnty_no
  const bank = { bank_code: 'GONE', bank_name: 'Gone', bank_country_no: country }
  const { body } = await admin.put('/api/Bank/', bank)
  // As earlier versions let it happen.
  await test.service.database.script(
    `update company_1.countrymst set cnty_sys_delete_flag = 1 where cnty_no = ${country}`,
  )
  // The form sends the deleted country again. `checkReferences` leaves out keys that the stored
  // record already named, so nothing is looked up and the new name is saved.
  expect(await admin.put(`/api/Bank/${body.bank_no}`, { ...bank, bank_name: 'Still here' })).toMatchObject({
    status: 200,
    body: { bank_name: 'Still here' },
  })
  // A new record has no earlier values to excuse the reference, so the country is looked for among
  // live records, none is found, and the field is refused.
  expect((await admin.put('/api/Bank/', { ...bank, bank_code: 'NEW' })).body.fields).toEqual(['bank_country_no'])
})

it('frees the key of a deleted record', async () => {
  const day = { ws_employee: employee, ws_date: '2026-03-02', ws_day_type1: 98 }
  expect(await admin.put('/api/WorkSchedule/', day)).toMatchObject({ status: 200 })
  expect(await admin.put('/api/WorkSchedule/', day)).toMatchObject({ status: 409 })
  await admin.delete(`/api/WorkSchedule/${employee}/2026-03-02`)
  // Should the deletion have only marked the row, `insertAll` removes marked rows with the same
  // key before it inserts. The different day type shows that the reply holds the new record.
  expect(await admin.put('/api/WorkSchedule/', { ...day, ws_day_type1: 254 })).toMatchObject({
    status: 200,
    body: { ws_day_type1: 254 },
  })
})

it('refuses the figures and dates that a form marks, and keeps an empty price apart from 0', async () => {
  const product = { prdt_code: 'FIG', prdt_name1: 'Figures', prdt_unit: 'PC', prdt_price: 1 }
  const project = { project_code: 'FIG', project_name: 'Dates', project_start_date: '2026-03-05' }
  // Each record has one fault, named in the third place. Nothing is stored on a refusal, so the
  // code FIG is still free for the valid records below.
  const cases: [string, object, string][] = [
    ['Product', { ...product, prdt_price: '-18.50' }, 'prdt_price'],
    ['Product', { ...product, prdt_price_A: '1.23456' }, 'prdt_price_A'],
    ['TaxGroup', { vat_code: 'NEG', vat_rate: -8 }, 'vat_rate'],
    ['Project', { ...project, project_end_date: '2026-03-04' }, 'project_end_date'],
  ]
  for (const [entity, record, field] of cases) {
    const { status, body } = await admin.put(`/api/${entity}/`, record)
    expect([status, body.fields[0]]).toEqual([400, field])
  }
  // An end on the day of the start is accepted; only an earlier one is refused.
  const { project_id } = (await admin.put('/api/Project/', { ...project, project_end_date: '2026-03-05' })).body
  // Only the start is sent, yet it is compared with the stored end: 6 March falls after 5 March,
  // and both fields are named.
  const moved = await admin.put(`/api/Project/${project_id}`, { project_start_date: '2026-03-06' })
  expect(moved.body.fields).toEqual(['project_end_date', 'project_start_date'])
  // An empty text becomes null, but 0 counts as empty only in references and choices, so a price
  // of 0 stays 0.
  const { body } = await admin.put('/api/Product/', { ...product, prdt_price_A: '', prdt_price_B: 0 })
  expect([body.prdt_price_A, body.prdt_price_B]).toEqual([null, 0])
})

it('keeps a record while a document or an undeleted record names it, and says which', async () => {
  const [order] = (await admin.post('/api/OrderHeader/', { limit: 1 })).body.data.rows
  const refused = await admin.delete(`/api/Debtor/${order.hd_customer}`)
  // Other kinds of record may name this debtor too, so the list need only contain the sales order.
  expect(refused).toMatchObject({ status: 409, body: { fields: expect.arrayContaining(['Sales Order']) } })
  expect((await admin.get(`/api/Debtor/${order.hd_customer}`)).status).toBe(200)
  expect((await admin.delete('/api/Company/1')).status).toBe(409)
  expect((await admin.get('/api/Company/1')).status).toBe(200)

  const { term_no } = (await admin.put('/api/Term/', { term_code: 'USED', term_name1: 'Used' })).body
  const { dbtr_no } = (await admin.put('/api/Debtor/', { dbtr_code: 'USER', dbtr_name1: 'User', dbtr_term: term_no }))
    .body
  expect(await admin.delete(`/api/Term/${term_no}`)).toMatchObject({ status: 409, body: { fields: ['Debtor'] } })
  // Once the debtor is deleted it no longer holds the term, which can then go as well.
  expect((await admin.delete(`/api/Debtor/${dbtr_no}`)).status).toBe(200)
  expect((await admin.delete(`/api/Term/${term_no}`)).status).toBe(200)

  const { dept_id } = (await admin.put('/api/Department/', { dept_code: 'USED', dept_deptname: 'Used' })).body
  const { emp_id } = (
    await admin.put('/api/Employee/', { emp_code: 'USER', emp_firstname: 'Ann', emp_deptid: dept_id })
  ).body
  expect(await admin.delete(`/api/Department/${dept_id}`)).toMatchObject({
    status: 409,
    body: { fields: ['Employee'] },
  })
  // Clearing the reference frees the department just as deleting the employee would.
  await admin.put(`/api/Employee/${emp_id}`, { emp_deptid: null })
  expect((await admin.delete(`/api/Department/${dept_id}`)).status).toBe(200)
})

it('tells the creditor of a purchase bill from the debtor with the same number', async () => {
  // Both parties get the number 9000, which Postgres accepts for an identity column that is always
  // generated only with `overriding system value`.
  const party = (prefix: string) =>
    `(${prefix}_no, ${prefix}_code, ${prefix}_name1) overriding system value values (9000, 'TWIN', 'Twin')`
  await test.service.database.script(`set local search_path = company_1;
    insert into debtormst ${party('dbtr')}; insert into creditormst ${party('crdt')};
    insert into bill_header (hd_doc, hd_transno, hd_type1, hd_type2, hd_customer, hd_trandate, hd_active)
      values ('AP-BIL', 900000, 'AP', 'PINV', 9000, '2026-03-01', 9)`)
  // The bill stores just 9000 in hd_customer. Being a purchase bill it must hold back the
  // creditor, while the debtor with that number can be deleted.
  expect((await admin.delete('/api/Creditor/9000')).status).toBe(409)
  expect((await admin.delete('/api/Debtor/9000')).status).toBe(200)
})
