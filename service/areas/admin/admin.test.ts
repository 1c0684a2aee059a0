/*
 * Drives the service through its HTTP routes as several signed-in callers, and checks the import
 * of employees, the Excel export by a copied template, and the upgrade of a company's tables by
 * support. One service is opened for all tests and closed at the end, so what a test stores stays
 * for the next ones. Their order matters for that reason: the first test counts the logged inserts
 * of employees, and the last one leaves the bank table broken.
 */
import { read, utils } from '@e965/xlsx'
import { afterAll, beforeAll, expect, test, vi } from 'vitest'
import { raw } from '../../database/sql.ts'
import { type Caller, openTestService, type TestService } from '../../testing/openTestService.ts'

let tested: TestService
let admin: Caller
beforeAll(async () => {
  tested = await openTestService({ SUPPORT_USERS: 'support:secret' })
  admin = await tested.signIn('admin')
})
afterAll(() => tested.close())

test('an import creates each good row and says why it refuses the others', async () => {
  const hr = await tested.signIn('hr')
  const tooLong = { heading: 'Employee Code', limit: 20 }
  // A case is a row, the reason for its refusal, and what the answer adds for the placeholders of
  // that reason. The first three are good: 2567 is a Buddhist year, 543 ahead of 2024; 45353.75 is
  // the day number of a spreadsheet, 2 March 2024 at 18:00, whose time is dropped; Thai digits
  // become 0 to 9. 'imp1' is taken by the first row of this same import, as case does not count.
  const cases: [row: object, reason?: string, more?: object][] = [
    [{ 'Employee Code': 'IMP1', 'Date Join': '2024-02-29', emp_deptid: 1, emp_active: 0 }],
    [{ 'Employee Code': 'IMP2', 'Date Join': '01/03/2567', 'Cell Phone': 60125550101 }],
    [{ 'Employee Code': ' IMP3 ', 'Date Join': 45353.75, 'Cell Phone': '๐๘๑-๒๓๔ ๕๖๗๘' }],
    [{ 'Employee Code': ' ' }, 'The employee code is missing.'],
    [{ Firstname: null }, 'The first name is missing.'],
    [{ 'Employee Code': 'e001' }, 'The employee code is taken.'],
    [{ 'Employee Code': 'imp1' }, 'The employee code is taken.'],
    [{ emp_deptid: 9999 }, 'The department is unknown.'],
    [{ emp_deptid: 'logistics' }, 'Several departments have this name. Please choose one.'],
    [{ 'Date Join': '29/02/2023' }, 'The date is not valid.'],
    [{ Email: 'nobody' }, 'The email address is not valid.'],
    [{ 'Employee Code': 'X'.repeat(21) }, '{{fields}}: At most {{limit}} characters.', tooLong],
  ]
  // A name that two departments share cannot tell which one is meant, so 'logistics' is refused.
  for (const dept_code of ['LOG-1', 'LOG-2'])
    await admin.put('/api/Department', { dept_code, dept_deptname: 'Logistics' })
  // A case overrides these defaults. The refused rows can share IMP9, since a row that is not
  // created takes no code.
  const rows = cases.map(([row]) => ({ 'Employee Code': 'IMP9', Firstname: 'Ann', ...row }))
  const send = (caller: Caller, body: unknown) => caller.put('/api/Employee/ImportEmployee', body)
  expect([(await send(await tested.signIn('reader'), rows)).status, (await send(hr, { rows })).status]).toEqual([
    403, 400,
  ])
  // The slice comes after the map, so that each place still finds its own case.
  expect((await send(hr, rows)).body).toEqual({
    successList: rows.slice(0, 3),
    failList: rows.map((row, place) => ({ ...row, reason: cases[place]![1], ...cases[place]![2] })).slice(3),
  })
  // The first row asks for emp_active 0, yet an imported employee is stored as active.
  expect((await hr.post('/api/Employee', { emp_code: 'IMP' })).body.data.rows).toMatchObject([
    { emp_datejoined: '2024-02-29T00:00:00.000Z', emp_deptid: 1, emp_active: 1 },
    { emp_datejoined: '2024-03-01T00:00:00.000Z', emp_cellphone: '60125550101' },
    { emp_datejoined: '2024-03-02T00:00:00.000Z', emp_code: 'IMP3', emp_cellphone: '081-234 5678' },
  ])
  expect((await admin.post('/api/AuditHeader', { module: 'Employee', business: 'Insert' })).body.data.count).toBe(3)
})

test('a listing that comes back with other codes adds nobody once more', async () => {
  const hr = await tested.signIn('hr')
  const stored = { emp_code: 'OLD1', emp_firstname: 'Nur', emp_lastname: 'Aisyah', emp_datejoined: '2021-03-01' }
  expect((await hr.put('/api/Employee', stored)).status).toBe(200)
  // 01/03/2021 is read day first, which is the stored 1 March, and AISYAH matches Aisyah. With
  // another date, or none, the same name is not enough to refuse a row.
  const row = { 'Employee Code': 'NEW1', Firstname: 'Nur', Lastname: 'AISYAH', 'Date Join': '01/03/2021' }
  const rows = [
    row,
    { ...row, 'Employee Code': 'NEW2', 'Date Join': '02/03/2021' },
    { ...row, 'Employee Code': 'NEW3', 'Date Join': '' },
  ]
  const { successList, failList } = (await hr.put('/api/Employee/ImportEmployee', rows)).body
  expect(successList).toEqual(rows.slice(1))
  expect(failList).toEqual([{ ...row, reason: 'This employee is here already, under another code.' }])
})

test('a copy of a master exports its active columns in order, as plain values', async () => {
  const path = '/api/TemplateReportHeader'
  const master = (await admin.get(`${path}/withDetails/2`)).body
  const [product, quantity, sales] = master.TemplateReportDetails
  const header = { trh_no: 2, trh_name: 'Best' }
  // The export sorts by trdt_field_sort, so sales (1) comes before product (3), and the inactive
  // quantity is left out.
  const details = [
    { ...product, trdt_field_sort: 3 },
    { ...quantity, trdt_active: 0 },
    { ...sales, trdt_field_sort: 1, trdt_display_name: '=Sales' },
  ]
  const send = async (verb: string, changes: object, caller = admin) =>
    (await caller.put(`${path}/${verb}`, { header, details, ...changes })).status
  // Blank names, the field prdt_bal, and changing or deleting the master itself are 400; a reader
  // gets 403.
  expect([
    await send('Create', { header: { ...header, trh_name: ' ' } }),
    await send('Create', { details: [{ ...product, trdt_display_name: ' ' }] }),
    await send('Create', { details: [{ ...product, trdt_field_name: 'prdt_bal' }] }),
    await send('Update', {}),
    await send('Delete', {}),
    await send('Create', {}, await tested.signIn('reader')),
  ]).toEqual([400, 400, 400, 400, 400, 403])
  const { body: copy } = await admin.put(`${path}/Create`, { header, details })
  expect(await send('Create', { header: { ...header, trh_name: 'BEST' } })).toBe(409)
  expect((await admin.get(`${path}/withDetails/2`)).body).toEqual(master)

  const data = [
    { dt_desc: '=1+1', qty_sales: 2, nett_sales: 10.05 },
    { dt_desc: [1, 'A1'], nett_sales: -1 },
  ]
  const { body } = await (await tested.signIn('staff')).put('/api/Export/Excel', { header: copy, data })
  const sheet = read(Buffer.from(body.buffer.data)).Sheets.Sheet1!
  expect(utils.sheet_to_json(sheet, { header: 1 })).toEqual([
    ['=Sales', 'Product'],
    [10.05, '=1+1'],
    [-1, '[1,"A1"]'],
  ])
  // A cell with f holds a formula. Text such as =1+1 must stay text, or the spreadsheet would
  // calculate it.
  expect(Object.values(sheet).filter((cell) => cell.f)).toEqual([])

  // Of two who have read the same template, the second to save it must read it again.
  const changed = { header: { ...copy, trh_name: 'Better' } }
  expect([await send('Update', changed), await send('Update', { header: copy })]).toEqual([200, 409])
  const { trh_name, TemplateReportDetails } = (await admin.get(`${path}/withDetails/${copy.trh_no}`)).body
  expect([trh_name, TemplateReportDetails.length]).toEqual(['Better', 3])

  expect([await send('Delete', { header: copy }), await send('Create', {})]).toEqual([200, 200])
})

test('an upgrade adds what a company lacks, and names one that it can not finish', async () => {
  const { access } = (
    await tested.anyone.post('/public/api/Support/Login', { supportUser: 'support', supportPasswd: 'secret' })
  ).body
  const upgrade = () => tested.anyone.put('/public/api/Support/Clients/Upgrade', { access, custId: 'DEMO' })
  const { database, companies } = tested.service
  const run = (text: string) => database.transaction(companies.list('DEMO')[0]!.schema, (db) => db.run(raw(text)))
  await run('alter table bankmst drop column bank_officer')
  expect((await upgrade()).body).toEqual({ result: true })
  expect((await admin.post('/api/Bank')).status).toBe(200)

  // Made anew with a default, the column gives each bank the same code. The upgrade cannot finish
  // with that, so it answers 409 and names the company.
  await run(`alter table bankmst drop column bank_code; alter table bankmst add column bank_code text default 'SAME'`)
  vi.spyOn(console, 'error').mockImplementation(() => {})
  expect(await upgrade()).toMatchObject({ status: 409, body: { fields: ['Kestrova Trading'] } })
})
