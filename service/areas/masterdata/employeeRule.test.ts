/*
 * Checks through HTTP requests which employees a staff user can list, export, open and change
 * under various rights. All tests share one service and two teams: the staff user's own employee
 * is placed in the department and branch of the first, while the second stands for people outside
 * his reach. Each test first sets the screens that staff holds, then compares the answers for both
 * teams. Changes to departments and branches last beyond a test unless it undoes them.
 */
import { afterAll, beforeAll, expect, test } from 'vitest'
import type { Row } from '../../core/call.ts'
import { addTeam, type Team } from '../../testing/addTeam.ts'
import { letStaffHold } from '../../testing/letStaffHold.ts'
import { type Caller, openTestService, type TestService } from '../../testing/openTestService.ts'

let service: TestService
let admin: Caller
let staff: Caller
/**
 * Employee number of the signed-in staff user, which differs from the user itself: departments,
 * branches and managers refer to the employee.
 */
let himself: number
let own: Team
let other: Team
beforeAll(async () => {
  service = await openTestService()
  admin = await service.signIn('admin')
  staff = await service.signIn('staff')
  himself = (await staff.get('/api/User/Info')).body.user_emp_id
  own = await addTeam(admin, [{ emp_maxsalary: 3100 }])
  other = await addTeam(admin, [{ emp_maxsalary: 9900 }])
  // The admin has to place him, and everything below that counts as his own follows from these two
  // units.
  await admin.put(`/api/Employee/${himself}`, { emp_deptid: own.deptId, emp_branchid: own.branch })
})
afterAll(() => service.close())

const master = (screen: string) => `/HumanResource/Master/${screen}`
const transaction = (screen: string) => `/HumanResource/Transaction/${screen}`
const pathOf = ({ ids }: Team) => `/api/Employee/${ids[0]}`
const unitsOf = ({ deptId, branch }: Team) => ({ emp_deptid: deptId, emp_branchid: branch })

test.each([
  ['department', ['EmployeeByDepartment']],
  ['branch', ['EmployeeByBranchList', 'Employee']],
])('Who keeps the employees of his %s opens and changes no others', async (unit, screens) => {
  await letStaffHold(service, ...screens.map(master))
  const add = (team: Team) => staff.put('/api/Employee/', { emp_code: unit, emp_firstname: 'New', ...unitsOf(team) })
  // A record outside his units answers 404 as if it didn't exist, even when the change would bring
  // it into them, so the stored units decide as well as the new ones. Adding somebody to foreign
  // units, or moving himself there, gets 403.
  const refused = [
    await staff.get(pathOf(other)),
    await staff.put(pathOf(other), { emp_maxsalary: 1 }),
    await staff.put(pathOf(other), unitsOf(own)),
    await staff.delete(pathOf(other)),
    await add(other),
    await staff.put(`/api/Employee/${himself}`, unitsOf(other)),
  ]
  expect(refused.map(({ status }) => status)).toEqual([404, 404, 404, 404, 403, 403])

  // The whole record goes back as a form would send it, so values that he leaves alone must not
  // cause a refusal. The new supervisor comes from the other team on purpose.
  const stored = (await staff.get(pathOf(own))).body
  const changed = await staff.put(pathOf(own), { ...stored, emp_nicname: unit, emp_parentid: other.ids[0] })
  expect(changed.body).toMatchObject({ emp_nicname: unit, emp_maxsalary: 3100 })
  const added = await add(own)
  // His own record can't be deleted even though it lies in his units, while the one just added
  // can.
  const removed = [
    await staff.delete(`/api/Employee/${himself}`),
    await staff.delete(`/api/Employee/${added.body.emp_id}`),
  ]
  expect(removed.map(({ status }) => status)).toEqual([409, 200])
  // A supervisor may come from anywhere.
  expect((await staff.get(`/api/SelectOptions/Employee?search=${other.code}`)).body.data).toHaveLength(1)
})

// The second value is part of the title and also steers the expectations: a start of "everyone"
// opens the listing to both teams, exactly "everyone" opens the export too, and an empty text
// means that both are refused.
test.each([
  [[master('EmployeeByBranchList')], 'his own people'],
  [[master('EmployeeByDepartmentListing'), master('EmployeeByDepartment')], 'his own people'],
  [[transaction('WorkScheduleGenerate')], 'everyone'],
  [[transaction('WorkScheduleGenerate'), master('EmployeeByBranchList')], 'everyone, but exports his own people'],
  [[transaction('FaceRegistration'), master('EmployeeByDepartment')], ''],
  [['/SetupUtilities/UserSetup/ImportEmployee'], ''],
])('Holders of %s list %s, and learn nothing of the pay of others', async (screens, listed) => {
  await letStaffHold(service, ...screens)
  const emp_code = `${other.code}-1`
  const isLister = Boolean(listed)
  const codes = async (path: string): Promise<string[] | undefined> => {
    // Neither team has a salary of 1, yet rows are expected: a filter on pay must not narrow the
    // result, or one could find out salaries by trying values.
    const { data } = (await staff.post(path, { emp_code: '-1', emp_maxsalary: 1, attributes: 'emp_code' })).body
    // The search puts its rows within data, the export answers them as data itself, and a refusal
    // has neither, which gives undefined.
    return (data?.rows ?? data)?.map((row: Row) => row.emp_code)
  }
  const found = [await codes('/api/Employee/'), await codes('/api/Employee/Export')]
  // For "everyone, but exports his own people" this expects [true, true] from the listing and
  // [true, false] from the export.
  expect(found.map((some) => some && [own, other].map(({ code }) => some.includes(`${code}-1`)))).toEqual(
    isLister
      ? [
          [true, listed.startsWith('everyone')],
          [true, listed === 'everyone'],
        ]
      : [undefined, undefined],
  )
  const answers = [
    await staff.get(pathOf(other)),
    await staff.get(`/api/SelectOptions/Employee?pk=${other.ids[0]}&limit=1`),
    await staff.post('/api/Employee/', { q: emp_code }),
    await staff.post('/api/Employee/Export', { emp_code }),
    await staff.post('/api/Employee/EmployeeByBranches'),
    await staff.put(pathOf(other), { emp_workpattern_day: null }),
    await staff.put(pathOf(other), { emp_picture1: null }),
  ]
  // A crash would contain no salary either and so pass the next check unnoticed.
  expect(answers.filter(({ status }) => status >= 500)).toEqual([])
  // Looks for the column's name rather than an amount, so even an empty salary field would fail.
  expect(JSON.stringify(answers)).not.toContain('emp_maxsalary')
  // Sorting by pay would reveal who earns more without showing a figure. Listers get 400 for the
  // column, others 403 for the listing itself.
  expect((await staff.post('/api/Employee/', { orderColumn: 'emp_maxsalary' })).status).toBe(isLister ? 400 : 403)
})

// The statuses stand in the order of the changes, first the week, then the face. Once he also
// keeps a department's employees, the refused week answers 404 instead of 403, because the record
// lies outside his people. Rights that only allow reading change neither.
test.each([
  [[transaction('WorkScheduleGenerate')], [200, 403]],
  [
    [transaction('FaceRegistration'), master('EmployeeByDepartment')],
    [404, 200],
  ],
  [
    [{ readOnly: transaction('WorkScheduleGenerate') }, { readOnly: transaction('FaceRegistration') }],
    [403, 403],
  ],
])('Holders of %j change the week and the face of others: %j', async (screens, statuses) => {
  await letStaffHold(service, ...screens)
  const changes = [{ emp_workpattern_day: null }, { emp_picture1: null }]
  const answers = await Promise.all(changes.map((change) => staff.put(pathOf(other), change)))
  expect(answers.map(({ status }) => status)).toEqual(statuses)
})

test('The listings by department and by branch export exactly the people whom they show', async () => {
  await letStaffHold(service, master('EmployeeByDepartmentListing'), master('EmployeeByBranchList'))
  // Each person shares just one unit with the staff user, so a listing that went by the wrong unit
  // would show the other code.
  const codes: Record<string, Row> = {
    DEPT: { emp_deptid: own.deptId, emp_branchid: other.branch },
    BRAN: { emp_deptid: other.deptId, emp_branchid: own.branch },
  }
  for (const [emp_code, units] of Object.entries(codes))
    await admin.put('/api/Employee/', { emp_code, emp_firstname: 'Exported', ...units })
  const found = async (path: string) => {
    // Both were given the first name "Exported", which keeps the team members out of the result.
    const answers = ['', '/Export'].map((end) => staff.post(`/api/Employee/${path}${end}`, { q: 'exported' }))
    const [listed, exported] = (await Promise.all(answers)).map(({ body }) => body.data.rows ?? body.data)
    return [listed, exported].map((rows) => rows.map((row: Row) => row.emp_code))
  }
  expect(await found('EmployeeByDepartment')).toEqual([['DEPT'], ['DEPT']])
  expect(await found('EmployeeByBranches')).toEqual([['BRAN'], ['BRAN']])
  // A pay column that is asked for by name is refused rather than silently left out.
  expect((await staff.post('/api/Employee/EmployeeByBranches/Export', { attributes: 'emp_maxsalary' })).status).toBe(
    400,
  )
})

test('A department opens what lies below it to its manager alone, however high one sits', async () => {
  await letStaffHold(service, master('EmployeeByDepartment'), transaction('WorkSchedule'))
  const move = (dept_deptparentid: number | null) => admin.put(`/api/Department/${other.deptId}`, { dept_deptparentid })
  const lead = (dept_managerid: number | null) => admin.put(`/api/Department/${own.deptId}`, { dept_managerid })
  // Tells in turn whether he can open the other team's record, change it, see it in the listing
  // and choose its department.
  const reach = async () => {
    const seen = (await staff.post('/api/Employee/EmployeeByDepartment')).body.data.rows
    const offered = (await staff.get('/api/Department/ByEmployee?limit=99')).body.data
    return [
      (await staff.get(pathOf(other))).status,
      (await staff.put(pathOf(other), { emp_nicname: 'Reached' })).status,
      seen.some((row: Row) => row.emp_id === other.ids[0]),
      offered.some((row: Row) => row.dept_id === other.deptId),
    ]
  }
  // Being a member of the department above is not enough; the same four checks turn true only once
  // he manages it.
  await move(own.deptId)
  expect(await reach()).toEqual([404, 404, false, false])
  await lead(himself)
  expect(await reach()).toEqual([200, 200, true, true])
  // Puts the departments back as they were, since the next test needs the other team out of his
  // reach again.
  await lead(null)
  await move(null)
})

test('A branch that is taken from its manager is closed to him', async () => {
  await letStaffHold(service, master('EmployeeByBranchList'))
  const seesOther = async () =>
    (await staff.post('/api/Employee/EmployeeByBranches')).body.data.rows.some(
      (row: Row) => row.emp_id === other.ids[0],
    )
  // The mapping gives him the other branch in addition to the one on his own record.
  await admin.put('/api/EmployeeBranchMap/', { emp_id: himself, cb_no: other.branch, bme_active: 1 })
  expect(await seesOther()).toBe(true)
  // The path names the branch before the employee. The very next listing must leave the branch
  // out, without a new sign-in.
  await admin.delete(`/api/EmployeeBranchMap/${other.branch}/${himself}`)
  expect(await seesOther()).toBe(false)
})
