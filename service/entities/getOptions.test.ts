import { afterAll, beforeAll, expect, test } from 'vitest'
import type { Row } from '../core/call.ts'
import { letStaffHold } from '../testing/letStaffHold.ts'
import { type Caller, openTestService, type TestService } from '../testing/openTestService.ts'

let service: TestService
let admin: Caller
let staff: Caller

beforeAll(async () => {
  service = await openTestService()
  ;[admin, staff] = await Promise.all([service.signIn('admin'), service.signIn('staff')])
})
afterAll(() => service.close())

const ask = (caller: Caller, entity: string, request: Row) => {
  const fields = Object.entries(request).map(([name, value]) => [
    name,
    typeof value === 'string' ? value : JSON.stringify(value),
  ])
  return caller.get(`/api/SelectOptions/${entity}?${new URLSearchParams(fields).toString()}`)
}
const list = async (caller: Caller, entity: string, request: Row, field: string) =>
  (await ask(caller, entity, request)).body.data.map((row: Row) => row[field])
const add = async (entity: string, record: Row) => (await admin.put(`/api/${entity}/`, record)).body
const toCountry = { type: 'belongsTo', model: 'Country', target: { foreignKey: 'bank_country_no' }, required: true }

test('A required join keeps the rows with a partner, and a group one row of each value with its name', async () => {
  const [first, second] = (await ask(admin, 'Country', {})).body.data.map((row: Row) => Object.values(row)[0])
  for (const [bank_code, bank_country_no] of [
    ['JN1', first],
    ['JN2', second],
    ['JN3', second],
    ['JN4', null],
  ])
    await add('Bank', { bank_code, bank_name: `Joined ${bank_code}`, bank_country_no })
  const codes = (request: Row) => list(admin, 'Bank', { search: 'Joined', ...request }, 'bank_code')
  expect(await codes({ join: { ...toCountry, where: { cnty_no: second } } })).toEqual(['JN2', 'JN3'])
  expect(await codes({ join: [toCountry] })).toEqual(['JN1', 'JN2', 'JN3'])
  expect(await codes({ join: { ...toCountry, required: false } })).toHaveLength(4)
  expect(await codes({ group: 'bank_country_no', orderColumn: 'bank_name' })).toEqual(['JN1', 'JN2', 'JN4'])
  expect(await codes({ where: { $or: { bank_code: 'JN4', bank_country_no: first } } })).toEqual(['JN1', 'JN4'])
})

test('A join reaches nothing that is unknown, secret or closed to the caller', async () => {
  const toUser = { model: 'User', target: { foreignKey: 'bank_sys_last_mod_user' } }
  for (const join of [
    null,
    { ...toCountry, model: 'Nowhere' },
    { ...toCountry, type: 'hasAll' },
    { ...toCountry, target: { foreignKey: 'bank_no) or (true' } },
    { ...toCountry, target: { foreignKey: 'bank_name' } },
    { ...toCountry, attributes: ['bank_code'] },
    { ...toCountry, where: { bank_code: 'JN1' } },
    { ...toUser, where: { user_password: { $like: 'a%' } } },
  ])
    expect((await ask(admin, 'Bank', { join: [join] })).status, JSON.stringify(join)).toBe(400)
  const fromLeave = (model: string, where: Row) =>
    ask(staff, 'Approval', { join: { model, target: { foreignKey: 'approval_no' }, where } })
  expect((await fromLeave('Bank', {})).status).toBe(403)
  expect((await fromLeave('Employee', { emp_maxsalary: { $gt: 5000 } })).status).toBe(400)
})

test('An employee is offered the leave of his own budgets, running or without a period', async () => {
  const own = (await admin.post('/api/User/', { user_login: 'staff' })).body.data.rows[0].user_emp_id
  const other = (await list(admin, 'Employee', {}, 'emp_id')).find((id: number) => id !== own)
  for (const [approval_code, budget_emp_no, budget_start_date, budget_end_date] of [
    ['JL1', own, '2020-01-01', '2020-12-31'],
    ['JL2', own, null, null],
    ['JL3', own, '2019-01-01', '2019-12-31'],
    ['JL4', other, null, null],
  ]) {
    const { approval_no } = await add('Approval', { approval_code, approval_name1: 'Joined', approval_grp_no: 1 })
    const budget = { budget_emp_no, budget_start_date, budget_end_date, budget_number: 3 }
    await add('ApprovalBudget', { ...budget, budget_approval_no: approval_no })
  }
  const $or = [
    { $and: { budget_start_date: { $lte: '2020-06-01' }, budget_end_date: { $gte: '2020-06-01' } } },
    { budget_start_date: '0000-00-00', budget_end_date: '0000-00-00' },
  ]
  const target = { foreignKey: 'approval_no', targetKey: 'budget_approval_no' }
  const request = { search: 'Joined', group: 'approval_no', join: { model: 'ApprovalBudget', target, where: { $or } } }
  expect(await list(staff, 'Approval', request, 'approval_code')).toEqual(['JL1', 'JL2'])
  expect(new Set(await list(staff, 'ApprovalBudget', {}, 'budget_emp_no'))).toEqual(new Set([own]))
  expect(await list(admin, 'Approval', request, 'approval_code')).toEqual(['JL1', 'JL2', 'JL4'])
})

test('Who may only pick learns nothing by asking that he is not shown', async () => {
  const sales = await service.signIn('sales')
  await add('Employee', { emp_code: 'HID', emp_firstname: 'Hidayah', emp_cellphone: '0198765432' })
  await service.service.database.script(`update company_1.bankaccountmst set ba_account_no = '5550001'`)
  for (const [picker, entity, search] of [
    [staff, 'Employee', '98765432'],
    [sales, 'BankAccount', '5550001'],
  ] as const) {
    expect((await ask(admin, entity, { search })).body.data, entity).not.toEqual([])
    expect((await ask(picker, entity, { search })).body.data, entity).toEqual([])
  }
  expect(await list(staff, 'Employee', { search: 'hidayah', where: { emp_active: 1 } }, 'emp_code')).toEqual(['HID'])
  expect((await ask(staff, 'Employee', { where: { emp_individu_oku: 1 } })).status).toBe(400)
  expect((await ask(sales, 'Account', { limit: 1 })).body.data[0]).not.toHaveProperty('acct_balance')
  expect((await sales.post('/api/Account/')).status).toBe(403)
})

test('The record whose code was typed is found, however many sort before it', async () => {
  for (const bank_code of ['AZED', 'BZED', 'ZED']) await add('Bank', { bank_code, bank_name: 'Exact' })
  expect(await list(admin, 'Bank', { search: 'zed', limit: 2 }, 'bank_code')).toEqual(['ZED', 'AZED'])
})

test('It is told whether the typed code is that of something that is not offered', async () => {
  for (const [prdt_code, prdt_active] of [
    ['CK-12', 0],
    ['CK-12-T', 1],
    ['CK-13', 1],
  ])
    await add('Product', { prdt_code, prdt_name1: 'Coral', prdt_unit: 'PCS', prdt_price: 5, prdt_active })
  const find = async (search: string, where?: Row) => {
    const { data, isClosed } = (await ask(admin, 'Product', { search, ...(where && { where }) })).body
    return [data.map((row: Row) => row.prdt_code), isClosed]
  }
  const isSold = { prdt_active: 1 }
  expect(await find('ck-12', isSold)).toEqual([['CK-12-T'], true])
  expect(await find('ck-12')).toEqual([['CK-12', 'CK-12-T'], undefined])
  expect(await find('ck-13', isSold)).toEqual([['CK-13'], undefined])
  expect(await find('coral', isSold)).toEqual([['CK-12-T', 'CK-13'], undefined])
})

test('A code is found with blanks for its hyphens and the other way round, behind the one that is written so', async () => {
  const codes = ['GAP 10', 'GAP 11', 'GAP-1', 'GAP 1', 'GAP 2', 'GAP-2-1']
  for (const bank_code of codes) await add('Bank', { bank_code, bank_name: 'Gap' })
  const find = (search: string, limit: number) => list(admin, 'Bank', { search, limit }, 'bank_code')
  expect(await find('gap 1', 2)).toEqual(['GAP 1', 'GAP-1'])
  expect(await find('gap-1', 2)).toEqual(['GAP-1', 'GAP 1'])
  expect(await find('gap-2', 1)).toEqual(['GAP 2'])
  expect(await find('gap 2 1', 1)).toEqual(['GAP-2-1'])
  expect(await find('gap-3', 1)).toEqual([])
})

test('What is typed finds first what it names best, however many hold its words', async () => {
  const names = ['Cahaya Maju', 'MAJU', 'Maju - Utara', 'Maju Jaya', 'Perniagaan Maju', 'Kedai Maju']
  for (const [at, bank_name] of names.entries()) await add('Bank', { bank_code: `MJ-${at}`, bank_name })
  await add('Bank', { bank_code: 'ZZ-MAJU', bank_name: 'Lain' })
  const find = (search: string, limit = 4) =>
    list(admin, 'Bank', { search, limit, orderColumn: 'bank_code' }, 'bank_code')
  expect(await find('maju')).toEqual(['MJ-1', 'MJ-2', 'MJ-3', 'MJ-0'])
  expect(await find('maju', 1)).toEqual(['MJ-1'])
  expect(await find('zz-maju', 1)).toEqual(['ZZ-MAJU'])
  // The text of an option, whole, shortened, and as other lists write it.
  for (const text of ['MJ-4 : Perniagaan Maju', 'MJ-4 : Pern', 'mj-4 :', 'MJ-4 - Perniagaan', 'MJ-4:Perniagaan Maju'])
    expect([text, await find(text)]).toEqual([text, ['MJ-4']])
  expect(await find('MJ-4 : Kedai')).toEqual([])
  for (const [emp_code, emp_firstname, emp_lastname] of [
    ['PN1', 'Nur Aina', 'Razak'],
    ['PN2', 'Aina', 'Razak'],
    ['PN3', 'Aina Razak', null],
  ])
    await add('Employee', { emp_code, emp_firstname, emp_lastname, emp_active: 1 })
  expect(await list(admin, 'Employee', { search: 'aina razak', limit: 2 }, 'emp_code')).toEqual(['PN2', 'PN3'])
})

test('A tax code is found by its rate and name', async () => {
  const find = async (search: string) =>
    (await admin.get(`/api/vatOptions/TaxGroup?search=${encodeURIComponent(search)}`)).body.data
  for (const { vat_no, vat_rate, vat_name1 } of await find('')) {
    const found = await find(`${vat_rate}% - ${vat_name1.slice(0, -1)}`)
    expect(found.map((group: Row) => group.vat_no)).toContain(vat_no)
    expect(await find(`${vat_rate + 1}% - ${vat_name1}`)).toEqual([])
  }
})

test('A record asked for without its key is empty', async () => {
  expect(await staff.get('/api/Store/')).toEqual({ status: 200, body: {} })
})

test('Colleagues are named to who has a screen that picks them, and to no auditor of the sales', async () => {
  for (const [screen, status] of [
    ['/Inventory/Transaction/TaxInvoiceListing', 403],
    ['/HumanResource/Transaction/FaceRegistration', 200],
    ['/HumanResource/Transaction/FaceRegistrationMobile', 200],
    ['/SetupUtilities/OneTimePasswordServiceCenter', 200],
    ['/HumanResource/Master/Department', 200],
  ] as const) {
    await service.service.database.script(`delete from company_1.roleroutemap where role_no =
      (select role_no from company_1.rolemst where role_name1 = 'Staff')`)
    await letStaffHold(service, screen)
    expect((await ask(staff, 'Employee', { limit: 1 })).status, screen).toBe(status)
  }
})
