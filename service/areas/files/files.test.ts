/*
 * Uploads, reads and removes files over the wire, and checks who may do so and what becomes of a
 * file when its record changes or goes. The tests share one service with its database and two
 * signed-in users, so what one test changes stays for those after it. The refusals differ in
 * meaning: 403 for what a user may not do, 404 for a file that he may not even see, 400 for
 * content or fields that can't be taken.
 */
import sharp from 'sharp'
import { afterAll, beforeAll, expect, test } from 'vitest'
import { type Caller, openTestService, type TestService } from '../../testing/openTestService.ts'

let service: TestService
let hr: Caller
let admin: Caller
beforeAll(async () => {
  service = await openTestService()
  ;[hr, admin] = await Promise.all([service.signIn('hr'), service.signIn('admin')])
})
afterAll(() => service.close())

const routePath = '/HumanResource/Master/Employee'
/**
 * A real picture, since an upload of one is shrunk to a thumbnail and a bare signature would fail
 * there.
 */
const draw = () =>
  sharp({ create: { width: 800, height: 600, channels: 3, background: '#005d6e' } })
    .png()
    .toBuffer()

test('A picture is kept, written into its field, and read by who may see the record', async () => {
  const employee = (await hr.post('/api/Employee/', { limit: 1 })).body.data.rows[0]
  const picture = await draw()
  const target = {
    routePath,
    targetTable: 'thp_employee',
    targetFieldName: 'emp_picture1',
    targetRow: JSON.stringify({ emp_id: employee.emp_id }),
  }
  const { status, body } = await hr.upload('/api/FileUpload', target, 'me.png', picture)
  expect(status).toBe(200)
  expect((await hr.get(`/api/Employee/${employee.emp_id}`)).body.emp_picture1).toBe(body.filePath)

  const read = await admin.put('/api/FileDownload', { path: body.filePath })
  expect(read.body).toMatchObject({ mimeType: 'image/png', extension: 'png' })
  expect(Buffer.from(read.body.buffer.data).equals(picture)).toBe(true)
  // 800 by 600 becomes 300 by 225, the same shape at three eighths of the size.
  const small = await admin.put('/api/FileDownload', { path: body.filePath, thumbnail: 1 })
  expect(await sharp(Buffer.from(small.body.buffer.data)).metadata()).toMatchObject({
    format: 'jpeg',
    width: 300,
    height: 225,
  })
  const cashier = await service.signIn('cashier')
  expect((await cashier.put('/api/FileDownload', { path: body.filePath })).status).toBe(404)
  expect(
    (await (await service.signIn('hr', 'Kestrova Retail')).put('/api/FileDownload', { path: body.filePath })).status,
  ).toBe(404)

  // He reads every record and may change his own widgets, but no employee.
  const reader = await service.signIn('reader')
  expect((await reader.put('/api/FileDownload', { path: body.filePath })).status).toBe(200)
  await service.service.database.script(
    `update company_1.roleroutemap set role_permission = '2'
      where role_no = 7 and route_no = (select route_no from company_1.routemst where route_path = '/MyProfile')`,
  )
  // He names a screen other than the employee's: a right to one screen gives none over a file in
  // another record.
  expect(
    (
      await (
        await service.signIn('reader')
      ).put('/api/FileRemove', { routePath: '/MyProfile', pathFile: body.filePath })
    ).status,
  ).toBe(403)

  expect((await hr.put('/api/FileRemove', { ...target, pathFile: body.filePath })).status).toBe(200)
  expect((await hr.get(`/api/Employee/${employee.emp_id}`)).body.emp_picture1).toBeNull()
  expect((await hr.put('/api/FileDownload', { path: body.filePath })).status).toBe(404)
})

test('What is no picture or document, or has no right to be there, is refused', async () => {
  const script = Buffer.from('<script>alert(1)</script>')
  const picture = await draw()
  // Each case gives the form's fields, the file's name, its bytes and the status. The first two
  // fail by their content, whatever their names say. The half picture has a valid PNG signature
  // and fails only when it is shrunk. The fourth is stopped by its screen, before its bytes are
  // looked at, and the last by its target, a column that isn't for files.
  const cases: [Record<string, string>, string, Buffer, number][] = [
    [{ routePath }, 'me.png', script, 400],
    [{ routePath }, 'notes.txt', Buffer.from('#!/bin/sh\nrm -rf /'), 400],
    [{ routePath }, 'half.png', picture.subarray(0, 40), 400],
    [{ routePath: '/MobilePOS/MobilePOS' }, 'me.png', picture, 403],
    [
      { routePath, targetTable: 'usermst', targetFieldName: 'user_password', targetRow: '{"user_no":1}' },
      'me.png',
      picture,
      400,
    ],
  ]
  for (const [fields, name, bytes, status] of cases)
    expect((await hr.upload('/api/FileUpload', fields, name, bytes)).status, name).toBe(status)
  expect((await hr.put('/api/FileDownload', { path: '../../secret.key' })).status).toBe(404)
  // Eight bytes are enough: they mark the container of sealed office files, and the name then
  // makes it an xlsx.
  const withPassword = Buffer.from('d0cf11e0a1b11ae1', 'hex')
  const { body } = await hr.upload('/api/FileUpload', { routePath }, 'pay.xlsx', withPassword)
  expect(body.filePath).toMatch(/-pay\.xlsx$/)
})

test('A column takes only a file that its writer may read, and keeps the one it has', async () => {
  const { filePath } = (await hr.upload('/api/FileUpload', { routePath }, 'pay.pdf', Buffer.from('%PDF-1.7'))).body
  const accounts = await service.signIn('accounts')
  // The first path is a real file that accounts can't read, the second was never uploaded; both
  // get the same answer.
  for (const comp_logo of [filePath, '../secret.key'])
    expect((await accounts.put('/api/Company/1', { comp_logo })).body).toMatchObject({
      code: 400,
      fields: ['comp_logo'],
    })
  await service.service.database.script(`update company_1.thp_employee set emp_picture2 = 'lost.png' where emp_id = 1`)
  // The unchanged lost.png passes although no such file was kept; only the new value has to be a
  // file that hr may read.
  expect((await hr.put('/api/Employee/1', { emp_picture2: 'lost.png', emp_picture3: filePath })).status).toBe(200)
})

test('A paper keeps its name, and goes when the record that gave it up is saved, unless another one holds it', async () => {
  const attach = async (name: string) =>
    (await hr.upload('/api/FileUpload', { routePath }, name, Buffer.from('%PDF-1.7'))).body.filePath as string
  const isThere = async (path: string) => (await hr.put('/api/FileDownload', { path })).status === 200
  // The first name has a slash, and only what follows it is kept; the second is far too long.
  const [contract, shared] = [await attach('สัญญาจ้าง <2026>/ดำ.pdf'), await attach(`${'ก'.repeat(300)} v2.pdf`)]
  expect(contract).toMatch(/^1\/[\d-]+\/[\da-f-]{36}-ดำ.pdf$/)
  // A long name is cut in the middle, so that its end, here the v2, survives.
  expect(shared).toMatch(/-ก+…ก+ v2\.pdf$/)
  const lease = 'Tenancy Agreement Lim Brothers Trading Sdn Bhd, Klang - signed v2.pdf'
  expect(await attach(lease)).toContain(`-${lease}`)
  const employee = await admin.put('/api/Employee/', { emp_code: 'PAPERS', emp_firstname: 'Mei' })
  const path = `/api/Employee/${employee.body.emp_id}`
  expect((await hr.put(path, { emp_document1: contract, emp_document2: shared, emp_document3: shared })).status).toBe(
    200,
  )
  // The empty first name is there to make this save fail. Its status isn't checked, but the files
  // show the effect: both must still exist.
  await hr.put(path, { emp_document1: null, emp_document2: null, emp_firstname: '' })
  expect([await isThere(contract), await isThere(shared)]).toEqual([true, true])
  await hr.put(path, { emp_document1: null, emp_document2: null })
  // The contract had one holder and is gone; emp_document3 still holds the shared one.
  expect([await isThere(contract), await isThere(shared)]).toEqual([false, true])
})

test('An upload is refused in words when little room is left', async () => {
  const { settings } = service.service
  const usual = settings.keepFreeMb
  // No disk has this many megabytes free, and the running service reads the same settings object.
  settings.keepFreeMb = 1e12
  const { body } = await hr.upload('/api/FileUpload', { routePath }, 'me.png', await draw())
  // Put back before the check, so that a failing expectation doesn't leave uploads refused in
  // later tests.
  settings.keepFreeMb = usual
  expect(body).toMatchObject({ code: 400, message: expect.stringContaining('too little room') })
})

test("A device's picture needs the screen that it names, and reaches no colleague's record", async () => {
  const staff = await service.signIn('staff')
  const clock = { routePath: '/HumanResource/Transaction/TimeAttendance' }
  const target = { ...clock, targetTable: 'thp_employee', targetFieldName: 'emp_picture1' }
  const { user_emp_id } = (await hr.get('/api/User/Info')).body
  const picture = await draw()
  const send = (fields: Record<string, string>) => staff.upload('/api/FileTransfer', fields, 'me.jpg', picture)
  expect((await send({ routePath })).status).toBe(403)
  // The screen is his, but the record is that of hr, so the refusal comes from the write to the
  // field.
  expect((await send({ ...target, targetRow: JSON.stringify({ emp_id: user_emp_id }) })).status).toBe(403)
  // Without a row nothing is written, and the file stays loose: its uploader reads it, hr does
  // not.
  const { filePath: path } = (await send({ ...target, targetRow: 'null' })).body
  expect((await staff.put('/api/FileDownload', { path })).status).toBe(200)
  expect((await hr.put('/api/FileDownload', { path })).status).toBe(404)
})

test('Whoever attached a paper reads it by the right to its record, and everybody what is about himself', async () => {
  const attach = async () =>
    (await hr.upload('/api/FileUpload', { routePath }, 'pay.pdf', Buffer.from('%PDF-1.7'))).body.filePath as string
  const [held, loose] = [await attach(), await attach()]
  const staff = await service.signIn('staff')
  const { user_emp_id } = (await staff.get('/api/MyProfile')).body
  expect((await hr.put(`/api/Employee/${user_emp_id}`, { emp_document1: held })).status).toBe(200)
  const read = async (caller: Caller, path: string) => (await caller.put('/api/FileDownload', { path })).status
  const all = async () => [
    await read(hr, held),
    await read(hr, loose),
    await read(staff, held),
    await read(staff, loose),
  ]
  // In the order of the four reads: hr reads both, while staff reads what hangs on his own record
  // but not the loose one.
  expect(await all()).toEqual([200, 200, 200, 404])

  const { user_no } = (await admin.post('/api/User', { user_login: 'hr' })).body.data.rows[0]
  const { role_no } = (await admin.post('/api/Role', { role_name1: 'Staff' })).body.data.rows[0]
  // This takes the former role from the shared hr user for good; the tests below use admin. The
  // caller hr isn't signed in again, so the change has to reach a running session.
  await admin.put(`/api/User/${user_no}`, { user_roles: String(role_no) })
  // Having uploaded the held paper no longer helps once it hangs on a record that hr can't read;
  // the loose one has no record and stays readable to its uploader.
  expect(await all()).toEqual([404, 200, 200, 404])
})

test('What is attached to a department or a post is read by who keeps these records, though all choose from them', async () => {
  const { filePath } = (await admin.upload('/api/FileUpload', { routePath }, 'pay.csv', Buffer.from('Ann,4200.50')))
    .body
  const record = { dept_code: 'PAY', dept_deptname: 'Payroll', dept_document1: filePath, dept_userdefine1: '4200.50' }
  const { dept_id } = (await admin.put('/api/Department/', record)).body
  // Asks for the department in three ways and for its file. The result says whether all three
  // texts name it, how many of them carry the amount or the path, and the file's status. The
  // pattern is case-sensitive, so PAY and Payroll don't count, but the pay in the file's name
  // does.
  const read = async (caller: Caller) => {
    const answers = [
      await caller.get(`/api/Department/${dept_id}`),
      await caller.post('/api/Department/', { dept_code: 'PAY' }),
      await caller.get(`/api/SelectOptions/Department?pk=${dept_id}&limit=1`),
    ]
    const texts = answers.map(({ body }) => JSON.stringify(body))
    const { status } = await caller.put('/api/FileDownload', { path: filePath })
    return [
      texts.every((text) => text.includes('Payroll')),
      texts.filter((text) => /4200|pay/.test(text)).length,
      status,
    ]
  }
  expect(await read(admin)).toEqual([true, 3, 200])
  // Staff still sees the name in all three answers, but neither the amount nor the path.
  expect(await read(await service.signIn('staff'))).toEqual([true, 0, 404])
})

test('A deleted record leaves neither its papers nor what it said of somebody, only his name', async () => {
  const attach = async () =>
    (await admin.upload('/api/FileUpload', { routePath }, 'id.pdf', Buffer.from('%PDF-1.7'))).body.filePath as string
  const [own, shared] = [await attach(), await attach()]
  const employ = async (emp_code: string, fields: object) =>
    (await admin.put('/api/Employee/', { emp_code, emp_firstname: 'Nora', emp_document2: shared, ...fields })).body
      .emp_id
  const said = { emp_address1: 'Rose Lane 3', emp_maxsalary: 4200.5, emp_dob: '1990-03-04', emp_document1: own }
  const gone = await employ('GONE', said)
  await employ('STAYS', {})
  expect((await admin.delete(`/api/Employee/${gone}`)).status).toBe(200)
  const [left] = (await admin.get(`/api/SelectOptions/Employee?pk=${gone}&limit=1`)).body.data
  // Every field given in said must have been emptied, so a field added there is checked as well.
  const nothing = Object.fromEntries(Object.keys(said).map((field) => [field, null]))
  expect(left).toMatchObject({ emp_code: 'GONE', emp_firstname: 'Nora', ...nothing })
  const statuses = [own, shared].map(async (path) => (await admin.put('/api/FileDownload', { path })).status)
  expect(await Promise.all(statuses)).toEqual([404, 200])

  const home = { dlto_debtor_no: 1, dlto_code: 'HOME', dlto_name1: 'Nora', dlto_del1: 'Rose Lane 3' }
  const { dlto_no } = (await admin.put('/api/DeliveryAddress/', home)).body
  expect((await admin.delete(`/api/DeliveryAddress/${dlto_no}`)).status).toBe(200)
  const { data } = (await admin.get(`/api/SelectOptions/DeliveryAddress?pk=${dlto_no}&limit=1`)).body
  expect(data[0]).toMatchObject({ dlto_code: 'HOME', dlto_name1: 'Nora', dlto_del1: null })
})

test('Whoever corrects clocks deletes their photos, and nobody else, nor the employee himself; his hours stay', async () => {
  const staff = await service.signIn('staff')
  const { user_emp_id } = (await staff.get('/api/MyProfile')).body
  const { emp_code } = (await admin.get(`/api/Employee/${user_emp_id}`)).body
  const photo_content = `data:image/png;base64,${(await draw()).toString('base64')}`
  const data = { emp_code, datetime: '2024-05-06T08:00:00+08:00', photo_content }
  const { clocktimes } = (await admin.put('/api/TimeSheet/Create', { type: 'qelkeyin', clocktimes: [{ data }] })).body
  const { clock_no, time_id } = clocktimes[0].data
  // The photo lies in two fields of the clock and one of the sheet; the last two values are the
  // hours, which must outlive it.
  const kept = async () => {
    const clock = (await admin.get(`/api/RawTimeSheet/${clock_no}`)).body
    const sheet = (await admin.get(`/api/TimeSheet/${time_id}`)).body
    return [clock.clock_pict, clock.clock_full_pict, sheet.time_picture_in, clock.clock_time, sheet.time_checkin]
  }
  const [path, , , ...times] = await kept()
  // Eight o'clock at +08:00 is midnight in UTC, for the clock and the sheet alike.
  expect(await kept()).toEqual([path, path, path, '00:00:00', '2024-05-06T00:00:00.000Z'])
  const remove = async (caller: Caller, routePath: string) =>
    (await caller.put('/api/FileRemove', { routePath, pathFile: path })).status
  // Staff has this screen in full, as an earlier test uploads through it, so the refusal is about
  // the photo and not the screen.
  expect(await remove(staff, '/HumanResource/Transaction/TimeAttendance')).toBe(403)
  expect(await remove(await service.signIn('accounts'), '/Accounting/Master/Bank')).toBe(404)
  // No target is named, so setTarget does nothing and emptyHolders has to find all three fields.
  expect(await remove(admin, '/HumanResource/Transaction/TimeAttendanceAdjustment')).toBe(200)
  expect(await kept()).toEqual([null, null, null, ...times])
  expect((await admin.put('/api/FileDownload', { path })).status).toBe(404)
})
