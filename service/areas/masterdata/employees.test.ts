/*
 * Runs the service once for this file and checks the employee and department rules through its
 * HTTP routes, signed in as admin, staff or hr. The tests share one database and put nothing back,
 * so records and rights from an earlier test are still there in the next, and new records carry
 * codes of their own. Inside a test the saves build on one another: what one step stores is what
 * the next is compared with.
 */
import { afterAll, beforeAll, expect, test } from 'vitest'
import { openTestService, type TestService } from '../../testing/openTestService.ts'

let service: TestService
beforeAll(async () => {
  service = await openTestService()
})
afterAll(() => service.close())

test('Managers see the people of their own departments, who keeps the employees sees all', async () => {
  const admin = await service.signIn('admin')
  const all = (await admin.post('/api/Employee/')).body.data
  expect((await admin.post('/api/Employee/EmployeeByDepartment')).body.data.count).toBe(all.count)
  // Refused here because the Staff role doesn't have the listing's route yet. This must run before
  // the grant below, or it would prove nothing.
  expect((await (await service.signIn('staff')).post('/api/Employee/EmployeeByDepartment')).status).toBe(403)

  const role = (await admin.post('/api/Role/', { role_name1: 'Staff' })).body.data.rows[0]
  const routes = (await admin.get(`/api/Role/Menu/CheckAuth/${role.role_no}`)).body.data as {
    route_no: number
    route_path: string
  }[]
  const { route_no } = routes.find(
    ({ route_path }) => route_path === '/HumanResource/Master/EmployeeByDepartmentListing',
  )!
  await admin.put('/api/RoleRouteMap/UpdateAuth', { create: [{ role_no: role.role_no, route_no }], delete: [] })
  // Staff signs in again after the grant, so that the session being tested was opened with the new
  // right.
  const staff = await service.signIn('staff')
  const own = (await staff.get('/api/Department/ByEmployee?limit=20')).body.data.map(
    ({ dept_id }: { dept_id: number }) => dept_id,
  )
  const { rows, count } = (await staff.post('/api/Employee/EmployeeByDepartment', { emp_active: 1, limit: 5 })).body
    .data
  expect(count).toBeLessThan(all.count)
  // Without at least one row the loop below would pass without checking anything.
  expect(rows.length).toBeGreaterThan(0)
  for (const { emp_deptid } of rows) expect(own).toContain(emp_deptid)
})

test('A supervisor who has left is neither offered nor taken, but finds his people, whose records can be saved', async () => {
  const hr = await service.signIn('hr')
  const employ = async (emp_code: string, fields: object = {}) =>
    (await hr.put('/api/Employee/', { emp_code, emp_firstname: emp_code, ...fields })).body.emp_id as number
  const leader = await employ('LEAD')
  const own = await employ('OWN-1', { emp_parentid: leader })
  const other = await employ('OWN-2')
  // As the form asks for its choices.
  const offers = async () => {
    // The choices for a supervisor are limited by a `where` inside the field's own options, which
    // are stored as JSON text. It is unpacked here and sent back with the search, so the test
    // follows the definition instead of a copy of it.
    const { data } = (await hr.get('/api/Role/DataEntry/thp_employee')).body
    const field = data.find(({ cp_fieldname }: { cp_fieldname: string }) => cp_fieldname === 'emp_parentid')
    const where = encodeURIComponent(JSON.stringify(JSON.parse(field.Component.cp_options).where))
    const found = await hr.get(`/api/SelectOptions/Employee?search=LEAD&where=${where}`)
    return found.body.data.length
  }
  expect(await offers()).toBe(1)
  // Only dates are sent, not `emp_active`, so it is the `hasLeft` half of the check in
  // `demandSupervisor` that has to notice the leaving.
  await hr.put(`/api/Employee/${leader}`, { emp_datejoined: '2020-01-01', emp_dateresigned: '2026-01-31' })
  expect(await offers()).toBe(0)
  // OWN-2 had no supervisor, so the leader is a new choice and is refused, with the field named
  // for the form.
  expect((await hr.put(`/api/Employee/${other}`, { emp_parentid: leader })).body.fields).toEqual(['emp_parentid'])
  expect(
    (await hr.put('/api/Employee/', { emp_code: 'OWN-3', emp_firstname: 'Three', emp_parentid: leader })).status,
  ).toBe(400)
  // OWN-1 already has this supervisor. The same number comes back with another change, and
  // `demandSupervisor` returns before it looks at the leader.
  expect((await hr.put(`/api/Employee/${own}`, { emp_parentid: leader, emp_nicname: 'Kept' })).status).toBe(200)
  const { rows } = (await hr.post('/api/Employee', { emp_parentid: leader })).body.data
  // OWN-2 and OWN-3 are absent, which also shows that the two refused saves stored nothing.
  expect(rows.map((row: any) => row.emp_code)).toEqual(['OWN-1'])
})

test('A department lies neither below itself nor below one of its own, so its head opens no more people', async () => {
  const hr = await service.signIn('hr')
  const found = async (dept_code: string, dept_deptparentid?: number) =>
    (await hr.put('/api/Department', { dept_code, dept_deptname: dept_code, dept_deptparentid })).body.dept_id as number
  const top = await found('TOP')
  const middle = await found('MIDDLE', top)
  const low = await found('LOW', middle)
  const move = async (id: number, dept_deptparentid: number | null) =>
    (await hr.put(`/api/Department/${id}`, { dept_deptparentid })).status
  // The chain is TOP, MIDDLE, LOW. TOP can go neither below itself nor below LOW, two levels down;
  // LOW may move up directly below TOP.
  expect([await move(top, top), await move(top, low), await move(low, top)]).toEqual([400, 400, 200])
  // To change places the lower one is taken out first.
  expect([await move(top, middle), await move(middle, null), await move(top, middle)]).toEqual([400, 200, 200])
})

test('Whoever types a successor over somebody with hours is asked whether it is still the same person', async () => {
  const hr = await service.signIn('hr')
  const employ = async (emp_code: string, emp_datejoined?: string) =>
    (await hr.put('/api/Employee/', { emp_code, emp_firstname: 'Dewi', emp_datejoined })).body.emp_id
  const [worked, planned] = [await employ('H-17', '2026-01-05'), await employ('H-18', '2026-01-05')]
  const sketched = await employ('H-19')
  // Only H-17 and H-19 get a clock time. H-18 has a joining date but no hours, which is what sets
  // `planned` apart.
  const clocktimes = ['H-17', 'H-19'].map((emp_code) => ({ data: { emp_code, datetime: '2026-01-05T06:30:00+08:00' } }))
  await hr.put('/api/TimeSheet/Create', { type: 'qelkeyin', clocktimes })
  // Gives the question that the service asks back, or undefined when it asks none. An answer
  // travels in the query, such as `isSame=yes`.
  const save = async (id: number, changed: object, answer = '') =>
    (await hr.put(`/api/Employee/${id}?answers=${answer}`, changed)).body.question
  const successor = { emp_firstname: 'Kamal', emp_datejoined: '2026-01-12' }
  expect(await save(worked, successor)).toBe('isSame')
  // A question holds the save back: the old name is still stored.
  expect((await hr.get(`/api/Employee/${worked}`)).body).toMatchObject({ emp_firstname: 'Dewi' })
  expect(await save(sketched, successor)).toBe('isSame')
  // Mistakes are put right, what was left open is completed, and who never came has no hours.
  expect(await save(worked, { emp_firstname: 'Dewy' })).toBeUndefined()
  expect(await save(worked, { emp_datejoined: '2026-01-04' })).toBeUndefined()
  expect(await save(sketched, { emp_firstname: 'Dewi Lestari', emp_datejoined: '2026-01-05' })).toBeUndefined()
  // The same successor that raised the question for H-17 passes here, as H-18 has no hours that
  // could go to the wrong person.
  expect(await save(planned, successor)).toBeUndefined()
  // Once answered, the change is stored, so H-17 is Kamal from here on.
  expect(await save(worked, successor, 'isSame=yes')).toBeUndefined()
  // Of helpers by the hour nobody keeps the day on which they joined.
  for (const [emp_firstname, emp_lastname, question] of [
    ['FAIZAL', 'OMAR', undefined],
    ['Faizal', 'Omar', undefined],
    ['Omar', 'Faizal', undefined],
    ['Aiman', 'Yusof', 'isSame'],
  ])
    expect(await save(sketched, { emp_firstname, emp_lastname })).toBe(question)
  // Of helpers for some weeks only the end of their work is changed, and many have one name.
  const leaves = { emp_firstname: 'Dewi Ayu', emp_dateresigned: '2026-01-24' }
  // Gives H-17 a new starting point for the loop below: Dewi Ayu, who leaves on 24 January.
  expect(await save(worked, { ...leaves, emp_datejoined: '2026-01-05' }, 'isSame=yes')).toBeUndefined()
  for (const next of [
    { emp_dateresigned: '2026-02-14' },
    { emp_dateresigned: null },
    { emp_daterejoined: '2026-02-02' },
  ])
    expect(await save(worked, { emp_firstname: 'Haziq', ...next })).toBe('isSame')
  // The same later leaving date as a change of its own, without a new name, raises no question.
  expect(await save(worked, { emp_dateresigned: '2026-01-31' })).toBeUndefined()
  // Set inactive first, so that `emp_active: 1` in the next save is a real change.
  await hr.put(`/api/Employee/${worked}`, { emp_active: 0 })
  expect(await save(worked, { emp_firstname: 'Haziq', emp_active: 1 })).toBe('isSame')
})
