/*
 * Checks against a running test service that rights follow the roles at once, and that forms and
 * search panels offer different choices. The first test is one long sequence on a single staff
 * user, in which each step starts from the roles that the former one left.
 */
import { afterAll, beforeAll, expect, test } from 'vitest'
import { sql } from '../../database/sql.ts'
import { openTestService, type TestService } from '../../testing/openTestService.ts'

let service: TestService
beforeAll(async () => {
  service = await openTestService()
})
afterAll(() => service.close())

test('Rights that are taken away end at once, whoever has registered a company meanwhile', async () => {
  const user = await service.signIn('staff')
  const mayRead = async () => (await user.post('/api/Bank/', { limit: 1 })).status
  // Without this, the later 200 would not prove that the new role opened the screen.
  expect(await mayRead()).toBe(403)
  await service.anyone.put('/public/api/CompanyRegistration/', {
    company: 'New Firm',
    email: 'new@firm.example',
    region: 'KL',
  })

  const admin = await service.signIn('admin')
  const { user_no, user_roles } = (await admin.post('/api/User/', { user_login: 'staff' })).body.data.rows[0]
  const { role_no } = (await admin.put('/api/Role/', { role_name1: 'Banker' })).body
  const banks = (
    await service.service.database.rows<{ route_no: number }>(
      sql`select route_no from company_1.routemst where route_path = '/Accounting/Master/Bank'`,
    )
  )[0]!
  await admin.put('/api/RoleRouteMap/UpdateAuth', { create: [{ role_no, route_no: banks.route_no }], delete: [] })
  // Replaces the whole list of roles, so those that he should keep must be given again.
  const give = (roles: string) => admin.put(`/api/User/${user_no}`, { user_roles: roles })

  await give(`${user_roles},${role_no}`)
  expect(await mayRead()).toBe(200)
  await give(user_roles)
  expect(await mayRead()).toBe(403)
  await give(String(role_no))
  expect(await mayRead()).toBe(200)
  const remove = () => admin.delete(`/api/Role/${role_no}`)
  // The refused deletion must leave the grant in place, which the next read shows.
  expect(await remove()).toMatchObject({ status: 409, body: { fields: ['staff'] } })
  expect(await mayRead()).toBe(200)
  await give(user_roles)
  // The entries are awaited in order: the right is gone before the role is deleted, so the 403
  // comes from the user's change alone.
  expect([await mayRead(), (await remove()).status]).toEqual([403, 200])
  // 401, not 403: an inactive user loses his session, not just a screen.
  await admin.put(`/api/User/${user_no}`, { user_active: 0 })
  expect(await mayRead()).toBe(401)
})

test('Forms offer what is in use; a search panel finds what no longer is, too', async () => {
  const admin = await service.signIn('admin')
  const offered = async (kind: string, table: string, field: string) => {
    const { data } = (await admin.get(`/api/Role/${kind}/${table}`)).body
    const rows: { cp_fieldname: string; Component: { cp_options: string } }[] = data
    // The options are JSON text; without a condition `where` is undefined.
    return JSON.parse(rows.find(({ cp_fieldname }) => cp_fieldname === field)!.Component.cp_options).where
  }
  expect(await offered('DataEntry', 'thp_employee', 'emp_deptid')).toEqual({ dept_active: 1 })
  expect(await offered('SearchList', 'thp_employee', 'emp_deptid')).toBeUndefined()
  expect(await offered('DataEntry', 'approval_budget', 'budget_approval_no')).toEqual({
    approval_flag: 1,
    approval_grp_no: 1,
  })
  // Only the condition on being active falls away; the one on the group holds in a search, too.
  expect(await offered('SearchList', 'approval_budget', 'budget_approval_no')).toEqual({ approval_grp_no: 1 })
})
