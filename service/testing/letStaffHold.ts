import { forgetSessions } from '../areas/access/sessions.ts'
import { sql } from '../database/sql.ts'
import type { TestService } from './openTestService.ts'

/**
 * Gives the role of the demo's `staff` these screens, in full unless said otherwise, in place of those of personnel and
 * master data.
 */
export async function letStaffHold(
  { service }: TestService,
  ...screens: (string | { readOnly: string })[]
): Promise<void> {
  const readOnly = screens.flatMap((screen) => (typeof screen === 'string' ? [] : screen.readOnly))
  const paths = screens.map((screen) => (typeof screen === 'string' ? screen : screen.readOnly))
  const company = service.companies.list('DEMO').find(({ name }) => name === 'Kestrova Trading')!
  await service.database.transaction(company.schema, async (db) => {
    const role = sql`(select role_no from rolemst where role_name1 = 'Staff')`
    await db.run(sql`delete from roleroutemap where role_no = ${role} and route_no in
      (select route_no from routemst where route_path ~ '^/(HumanResource|SetupUtilities|[A-Za-z]+/Master)/')`)
    await db.run(sql`insert into roleroutemap (role_no, route_no, role_permission)
      select ${role}, route_no, case when route_path = any(${readOnly}) then '1' else '2' end
      from routemst where route_path = any(${paths})`)
    forgetSessions(db, company)
  })
}
