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
  const staff = await service.signIn('staff')
  const own = (await staff.get('/api/Department/ByEmployee?limit=20')).body.data.map(
    ({ dept_id }: { dept_id: number }) => dept_id,
  )
  const { rows, count } = (await staff.post('/api/Employee/EmployeeByDepartment', { emp_active: 1, limit: 5 })).body
    .data
  expect(count).toBeLessThan(all.count)
  expect(rows.length).toBeGreaterThan(0)
  for (const { emp_deptid } of rows) expect(own).toContain(emp_deptid)
})
