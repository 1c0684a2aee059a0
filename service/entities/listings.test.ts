/*
 * Checks what a user can read and write when his screens give him a table's listing but not every
 * record in full. The first test runs for each table in `closed`: it leaves staff one listing,
 * calls every way to read the table, then asks for hidden columns by name. The second compares an
 * employee's own record with a stranger's. Both change the rights of the same staff user, so they
 * must not run side by side.
 */
import { afterAll, beforeAll, expect, test } from 'vitest'
import { tables } from '../../common/dictionary/dictionary.ts'
import type { Table } from '../../common/dictionary/table.ts'
import { modulesOf } from '../../common/routes/masterData.ts'
import type { Row } from '../core/call.ts'
import { letStaffHold } from '../testing/letStaffHold.ts'
import { type Caller, openTestService, type TestService } from '../testing/openTestService.ts'

let tested: TestService
let admin: Caller
let staff: Caller
beforeAll(async () => {
  tested = await openTestService()
  ;[admin, staff] = await Promise.all([tested.signIn('admin'), tested.signIn('staff')])
})
afterAll(() => tested.close())

/**
 * The module `/HumanResource/Master` with the entity `Employee` would give
 * `/HumanResource/Master/EmployeeListing`; `listers` are taken as they stand.
 */
const listingsOf = ({ entity, listers = [] }: Table) => [
  ...modulesOf(entity).map((module) => `${module}/${entity}Listing`),
  ...listers,
]

/** Columns that neither a listing shows nor a select list needs to name, sort and narrow its records. */
const hiddenOf = ({ columns, key, list = [], search = [], display = [], order = '' }: Table) =>
  Object.keys(columns).filter(
    (field) =>
      ![...key, ...list, ...search, ...display, order].includes(field) &&
      !/(code|name[12]?|active|activate|flag|sorting|type[12]?|grp_no|nicname|barcode)$/.test(field),
  )

const closed = tables.filter((table) => !table.readers?.includes('*') && listingsOf(table).length > 0)

/** Leaves staff nothing but one screen. */
async function holdOnly(screen: string) {
  // Without this, a listing granted in an earlier turn of the loop could answer for the one under
  // test.
  await tested.service.database.script(`delete from company_1.roleroutemap
    where role_no = (select role_no from company_1.rolemst where role_name1 = 'Staff')`)
  await letStaffHold(tested, screen)
}

test.each(closed.map((table) => [table.entity, table] as const))(
  'whoever has only a listing of %s gets its columns, whatever he calls',
  async (entity, table) => {
    const hidden = hiddenOf(table)
    const { rows } = (await admin.post(`/api/${entity}`, { limit: 1 })).body.data
    // A key of several columns becomes several path segments; an empty table gives no keys, so no
    // record is opened.
    const keys = rows.map((row: Row) => table.key.map((field) => encodeURIComponent(String(row[field]))).join('/'))
    for (const listing of listingsOf(table)) {
      await holdOnly(listing)
      const answers = [
        ...(await Promise.all(keys.map((key: string) => staff.get(`/api/${entity}/${key}`)))),
        await staff.post(`/api/${entity}`, { limit: 3 }),
        await staff.post(`/api/${entity}/Export`),
        await staff.get(`/api/SelectOptions/${entity}?limit=3`),
      ]
      for (const { status, body } of answers) {
        // The record may be beyond his people, who are none.
        expect([200, 404], listing).toContain(status)
        // Lists answer under `data.rows`, exports and select lists under `data`, and a single
        // record is the body itself.
        const fields = [body.data?.rows ?? body.data ?? body].flat().flatMap(Object.keys)
        // The name shown for a hidden column would give it away as well, so `_display_` is cut off
        // before comparing.
        expect(fields.filter((field) => hidden.includes(field.replace('_display_', '')))).toEqual([])
      }
      // Taken from the end because the number of record answers in front varies: the third last is
      // the list without a filter.
      const { count } = answers.at(-3)!.body.data
      for (const field of hidden.filter((one) => table.columns[one]!.type !== 'secret').slice(0, 3)) {
        const where = encodeURIComponent(JSON.stringify({ [field]: null }))
        const asked = [
          await staff.post(`/api/${entity}`, { orderColumn: field }),
          await staff.post(`/api/${entity}/Export`, { attributes: field }),
          await staff.get(`/api/SelectOptions/${entity}?attributes=${field}`),
          await staff.get(`/api/SelectOptions/${entity}?orderColumn=${field}`),
          await staff.get(`/api/SelectOptions/${entity}?where=${where}`),
        ]
        expect([field, ...asked.map(({ status }) => status)]).toEqual([field, 400, 400, 400, 400, 400])
        // As a filter of the list, a hidden column is not refused but has no effect: the count
        // stays the same, so trying values tells nothing.
        expect((await staff.post(`/api/${entity}`, { [field]: '12345', limit: 3 })).body.data.count).toBe(count)
      }
    }
  },
)

test('a head of department who may list everybody still opens only his own people', async () => {
  const master = '/HumanResource/Master'
  await letStaffHold(tested, `${master}/EmployeeListing`, `${master}/EmployeeByDepartment`)
  const own = (await staff.get('/api/MyProfile')).body.user_emp_id
  const { emp_deptid } = (await admin.get(`/api/Employee/${own}`)).body
  const { rows } = (await staff.post('/api/Employee')).body.data
  expect(rows.length).toBe((await admin.post('/api/Employee')).body.data.count)
  // The seed needs an employee outside this department, or there is no stranger to open.
  const stranger = rows.find((row: Row) => row.emp_deptid !== emp_deptid)
  const [his, other] = [await staff.get(`/api/Employee/${own}`), await staff.get(`/api/Employee/${stranger.emp_id}`)]
  // The stranger's record does open, but without the salary field that his own record has.
  expect(['emp_maxsalary' in his.body, 'emp_maxsalary' in other.body, other.body.emp_code]).toEqual([
    true,
    false,
    stranger.emp_code,
  ])
  const write = async (employee: number) =>
    (await staff.put(`/api/Employee/${employee}`, { emp_nicname: 'Mine' })).status
  // A stranger's record answers a write with 404, as if it did not exist, although the listing
  // shows it.
  expect([await write(own), await write(stranger.emp_id)]).toEqual([200, 404])

  // Nor does a second role that reads everything let him write about everybody.
  const all = ['Employee', 'EmployeeListing'].map((name) => ({ readOnly: `${master}/${name}` }))
  await letStaffHold(tested, ...all, `${master}/EmployeeByDepartment`)
  // The salary proves that the wider reading right has taken effect; otherwise the refused write
  // below would say nothing new.
  expect('emp_maxsalary' in (await staff.get(`/api/Employee/${stranger.emp_id}`)).body).toBe(true)
  expect([await write(own), await write(stranger.emp_id)]).toEqual([200, 404])
})
