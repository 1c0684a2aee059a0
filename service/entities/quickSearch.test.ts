/*
 * Checks which rows a typed text finds, in listings through `search` and in select lists through
 * `/api/SelectOptions`. The tests add records that differ in one detail, such as a blank, a
 * hyphen, a digit or the order of words, and expect the fitting ones and no near miss. All share
 * one service and its records stay, so each test searches for words or codes of its own. The last
 * test narrows the staff role and expects the search to follow.
 */
import { afterAll, beforeAll, expect, test } from 'vitest'
import { tables } from '../../common/dictionary/dictionary.ts'
import type { Row } from '../core/call.ts'
import { addTeam } from '../testing/addTeam.ts'
import { letStaffHold } from '../testing/letStaffHold.ts'
import { type Caller, openTestService, type TestService } from '../testing/openTestService.ts'

let tested: TestService
let admin: Caller
beforeAll(async () => {
  tested = await openTestService()
  admin = await tested.signIn('admin')
})
afterAll(() => tested.close())

/**
 * `q` looks for words across the columns of a listing, whereas a column's name as the field
 * searches that column alone.
 */
const search = async (entity: string, fields: Row, caller = admin) =>
  (await caller.post(`/api/${entity}`, fields)).body.data

test("every other record's name that stands in a listing finds its row", async () => {
  const tried = new Set<string>()
  for (const { entity, key, columns, list = [] } of tables.filter((table) => table.list)) {
    const { rows } = await search(entity, { limit: 30 })
    for (const field of list.filter((one) => columns[one]!.to)) {
      const row = rows.find((one: Row) => one[`_display_${field}`])
      // A reference that none of the first 30 rows fills can't be tried; the check after the loop
      // makes sure that not everything was skipped.
      if (!row) continue
      tried.add(`${entity} ${field}`)
      const q = row[`_display_${field}`]
      // The keys narrow the search to this one row, so the count can only be 1 or 0. Ten
      // characters keep the day of a date that comes with a time, and leave shorter numbers whole.
      const keys = Object.fromEntries(key.map((one) => [one, String(row[one]).slice(0, 10)]))
      // The second search adds a word that the row lacks: it must find nothing, which shows that
      // `q` isn't ignored and that one fitting word is not enough.
      const counts = [
        (await search(entity, { ...keys, q })).count,
        (await search(entity, { ...keys, q: `${q} zz0` })).count,
      ]
      expect([entity, field, q, ...counts]).toEqual([entity, field, q, 1, 0])
    }
  }
  expect([...tried]).toEqual(
    expect.arrayContaining(['Employee emp_branchid', 'WorkSchedule ws_employee', 'User user_roles']),
  )
})

test('words may stand in different columns, and a name counts for as long as it is shown', async () => {
  const [{ ids, code, branch, deptId }, other] = [await addTeam(admin, [{}, {}]), await addTeam(admin, [{}])]
  const find = async (q: string) => (await search('Employee', { q })).rows.map(({ emp_id }: Row) => emp_id)
  expect(await find(`Branch ${code}`)).toEqual(ids)
  // The words come from the employee's code, his department and his branch, and the colon between
  // them does no harm.
  expect(await find(`${code}-2 : team branch`)).toEqual([ids[1]])
  // Each of these words exists somewhere, but no single employee has both codes.
  expect(await find(`${code} Branch ${other.code}`)).toEqual([])
  const exported = await admin.post('/api/Employee/Export', { q: `Team ${code}`, attributes: 'emp_id,emp_deptid' })
  // The export gives the department's name instead of its number, and the search narrows it like
  // the listing.
  expect(exported.body.data).toEqual(ids.map((emp_id) => ({ emp_id, emp_deptid: `Team ${code}` })))
  await tested.service.database.script(`update company_1.thp_department set dept_sys_delete_flag = 1 where dept_id = ${deptId};
    update company_1.py_companybranchmst set cb_name1 = 'Moved' where cb_no = ${branch}`)
  // The deleted department still finds its people, the branch's old name no longer does, and its
  // new name does at once.
  expect([await find(`Team ${code}`), await find(`Branch ${code}`), await find('moved')]).toEqual([ids, [], ids])
})

test('a name that was copied with a tab or several blanks is found as it reads', async () => {
  for (const [bank_code, bank_name] of [
    ['COPIED', 'Siam\u00a0 Chair\tOffice Ltd.'],
    ['OTHER', 'Siam Garden Chair Office'],
  ])
    await admin.put('/api/Bank', { bank_code, bank_name })
  const find = async (fields: Row) => (await search('Bank', fields)).rows.map((row: Row) => row.bank_code)
  for (const typed of ['siam chair office', 'Siam  Chair', 'Chair Office Ltd.'])
    expect(await find({ bank_name: typed }), typed).toEqual(['COPIED'])
  // Both banks have these two words, but a search in one column wants them next to each other,
  // unlike `q`.
  expect(await find({ bank_name: 'Siam Office' })).toEqual([])
})

test('a list finds the number of a machine by its column, whichever blanks and hyphens it was written with', async () => {
  // Only the first number fits: the others differ by the last digit, by a word in between and by
  // an additional digit.
  const numbers = ['JM 5531-0078', 'JM-5531 0079', 'JM 5531 and 0078', 'JM 553110078']
  for (const [at, bank_name] of numbers.entries()) await admin.put('/api/Bank', { bank_code: `PLATE-${at}`, bank_name })
  const find = async (fields: Row) => (await search('Bank', fields)).rows.map((row: Row) => row.bank_name)
  for (const typed of ['jm5531 0078', 'JM 5531 0078', '5531-0078', 'jm-5531-0078'])
    expect(await find({ bank_name: typed }), typed).toEqual(['JM 5531-0078'])
  // Codes are numbered from 0, so `PLATE-1` belongs to the second number.
  expect(await find({ bank_code: 'plate 1' })).toEqual(['JM-5531 0079'])
})

test('a size is found with or without the blank before its unit', async () => {
  const names = ['Refill powder 6 kg', 'Refill foam 6kg', 'Refill powder 16 l', 'Refill 6 for kg']
  for (const [at, prdt_name1] of names.entries())
    await admin.put('/api/Product', { prdt_code: `SIZE-${at}`, prdt_name1, prdt_unit: 'PCS' })
  const find = async (q: string) => (await search('Product', { q })).rows.map((row: Row) => row.prdt_name1).sort()
  // `Refill 6 for kg` stays out because its number and unit are apart, and the 16 l powder because
  // its size is another. The names are sorted, so the order of the answer doesn't matter here.
  expect(await find('refill 6kg')).toEqual(['Refill foam 6kg', 'Refill powder 6 kg'])
  const offered = await admin.get('/api/SelectOptions/Product?search=refill%2016l')
  expect(offered.body.data.map((row: Row) => row.prdt_name1)).toEqual(['Refill powder 16 l'])
})

test('a Thai or Chinese name is found whether it is written with a blank or without', async () => {
  for (const [at, crdt_name1] of ['ร้าน ป้าน้อย ตลาดไท', 'ร้านป้านิด', '刘记 伞行'].entries())
    await admin.put('/api/Creditor', { crdt_code: `BLANK-${at}`, crdt_name1, crdt_term: 1 })
  // Each line has the typed text first, then the names it must find. The second and the last end
  // in the middle of a word, and the third has a blank that the name lacks.
  for (const [typed, ...names] of [
    ['ร้านป้าน้อย', 'ร้าน ป้าน้อย ตลาดไท'],
    ['ป้าน้อยตลาด', 'ร้าน ป้าน้อย ตลาดไท'],
    ['ร้าน ป้านิด', 'ร้านป้านิด'],
    ['刘记伞', '刘记 伞行'],
  ]) {
    const offered = await admin.get(`/api/SelectOptions/Creditor?search=${encodeURIComponent(typed!)}`)
    const { rows } = await search('Creditor', { q: typed })
    for (const found of [offered.body.data, rows])
      expect(
        found.map((row: Row) => row.crdt_name1),
        typed,
      ).toEqual(names)
  }
  const { body } = await admin.put('/api/Category', { cate_code: 'RAIN', cate_name1: 'เสื้อ กันฝน' })
  const product = { prdt_code: 'RAIN-1', prdt_name1: 'Poncho', prdt_unit: 'PCS', prdt_category: body.cate_no }
  await admin.put('/api/Product', product)
  // The product itself is called `Poncho`; it is found by its category's name, typed without the
  // blank.
  expect((await search('Product', { q: 'เสื้อกันฝน' })).count).toBe(1)
})

test("a part's number is found without its hyphen, and a car's plate without its blank", async () => {
  for (const prdt_code of ['TN-328K', 'TN-328C', 'TN-1328K', 'VBA 1234', 'VBA 234', '1กข 4521', '2กข 4521'])
    await admin.put('/api/Product', { prdt_code, prdt_name1: 'Toner', prdt_unit: 'PCS' })
  // `toner` fits all seven products, so the second word alone decides. `tn328k` must leave out
  // `TN-328C` and `TN-1328K`, and `vba1234` must leave out `VBA 234`.
  for (const [typed, ...codes] of [
    ['tn328k', 'TN-328K'],
    ['vba1234', 'VBA 1234'],
    ['1กข4521', '1กข 4521'],
    // The end of one word and the beginning of the next are no code.
    ['a12'],
  ]) {
    const offered = await admin.get(`/api/SelectOptions/Product?search=toner%20${encodeURIComponent(typed!)}`)
    expect(offered.body.data.map((row: Row) => row.prdt_code)).toEqual(codes)
  }
})

test('a supplier is found by his phone number, however it was written and is typed', async () => {
  const numbers = { TEL1: '+66 (0)81-234 5678', TEL2: '02-765-4321 ต่อ 12', TEL3: '0819998888', TEL4: '+65 6123 4567' }
  for (const [crdt_code, crdt_off_tel] of Object.entries(numbers))
    expect(
      await admin.put('/api/Creditor', { crdt_code, crdt_name1: 'Caller', crdt_term: 1, crdt_off_tel }),
    ).toMatchObject({
      status: 200,
    })
  const codes = (rows: Row[]) => rows.map(({ crdt_code }) => crdt_code)
  // A leading 0 and +66 count as the same, Thai digits as Latin ones, and the extension after
  // `ต่อ` is passed over. `1234567` stands within TEL1 and TEL4 but is too short to find them;
  // `0105512345678` ends in the same eight digits as TEL1 and still isn't its number.
  for (const [typed, expected] of [
    ['0812345678', ['TEL1']],
    ['๐๘๑-๒๓๔-๕๖๗๘', ['TEL1']],
    ['+6627654321', ['TEL2']],
    ['081 999 8888', ['TEL3']],
    // As a phone's address book and a web page write it.
    ['\u202A+66 81 999 8888\u202C', ['TEL3']],
    ['081\u2013999\u20138888', ['TEL3']],
    ['0812345679', []],
    // Some countries have no more digits.
    ['61234567', ['TEL4']],
    ['1234567', []],
    ['0105512345678', []],
  ] as const) {
    const offered = await admin.get(`/api/SelectOptions/Creditor?search=${encodeURIComponent(typed)}`)
    expect([codes((await search('Creditor', { q: typed })).rows), codes(offered.body.data)], typed).toEqual([
      expected,
      expected,
    ])
  }
})

test('a Chinese name is found as people write it, in the listing of people, in others and in select lists', async () => {
  const { ids } = await addTeam(admin, [
    { emp_firstname: '美玲', emp_lastname: '陈' },
    { emp_firstname: '美', emp_lastname: 'Tan' },
  ])
  const leader = ids[0]
  // The second employee's row now shows the first as his superior, so a search for her name finds
  // both rows.
  await admin.put(`/api/Employee/${ids[1]}`, { emp_parentid: leader })
  const find = async (q: string) => (await search('Employee', { q })).rows.map(({ emp_id }: Row) => emp_id)
  // The family name comes first and the given name may be cut short, as in `陈美`. The reverse order
  // finds nothing, nor does a Latin family name run together with a Chinese given name.
  expect([await find('陈美'), await find('陈美玲'), await find('玲陈'), await find('tan美')]).toEqual([
    ids,
    ids,
    [],
    [],
  ])
  // The select list goes by the person's own name, so the employee below her is not offered.
  const offered = await admin.get(`/api/SelectOptions/Employee?search=${encodeURIComponent('陈美玲')}`)
  expect(offered.body.data.map(({ emp_id }: Row) => emp_id)).toEqual([leader])
})

test('nobody is told by a search what his listing does without', async () => {
  await letStaffHold(tested, '/HumanResource/Master/EmployeeListing')
  const staff = await tested.signIn('staff')
  const { ids, code } = await addTeam(admin, [{}])
  const count = async () => (await search('Employee', { q: `Branch ${code}` }, staff)).count
  expect(await count()).toBe(ids.length)
  const role_no = (await admin.post('/api/Role', { role_name1: 'Staff' })).body.data.rows[0].role_no
  // This takes the branch column of employees away from the staff role.
  await admin.put('/api/RoleComponentMap', { role_no, cp_tablename: 'thp_employee', cp_fieldname: 'emp_branchid' })
  // The same words now find nobody by the branch, while the department, which is still shown,
  // finds the employee as before.
  expect([await count(), (await search('Employee', { q: `Team ${code}` }, staff)).count]).toEqual([0, 1])
})
