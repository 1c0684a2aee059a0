import { todayIn } from '../../../common/rules/businessDays.ts'
import { buildRouteTree } from '../../../common/routes/routeTree.ts'
import { tableOf } from '../../../common/dictionary/dictionary.ts'
import { grantsOf, type StandardRole, standardRoles } from '../access/standardRoles.ts'
import type { Call, Company, Service } from '../../core/call.ts'
import { sql } from '../../database/sql.ts'
import { insert } from '../../entities/save.ts'
import { storeRecords } from '../../entities/storeRecords.ts'
import { standardRecords } from './standardRecords.ts'

/**
 * Lays in what a company needs to work: its own record, routes, roles with their grants, settings, number series and
 * lists.
 */
export async function equipCompany(service: Service, company: Company): Promise<void> {
  await asService(service, company, async (call) => {
    for (const role of standardRoles) await addRole(call, role)
    const own = { comp_id: 1, comp_name: company.name, comp_regdate: todayIn(company.timeZone) }
    await storeRecords(call, [{ Company: [own] }, ...standardRecords])
  })
}

/** Adds a role with the routes that it opens. */
export async function addRole(call: Call, role: StandardRole): Promise<void> {
  const { role_no } = await insert(call, tableOf('Role')!, { role_name1: role.name, role_note: role.note })
  await call.db.run(sql`insert into roleroutemap (role_no, route_no, role_permission)
    select ${role_no}::integer, route_no, role_permission from json_populate_recordset(null::roleroutemap, ${JSON.stringify(grantsOf(role, buildRouteTree()))})`)
}

/** Runs work in a company with the rights of the service itself. */
export function asService<T>(service: Service, company: Company, work: (call: Call) => Promise<T>): Promise<T> {
  const rights = new Map(buildRouteTree().map(({ route_path }) => [route_path, 'full' as const]))
  const session = { company, userNo: 1, login: 'service', employeeId: null, rights, family: '' }
  return service.database.transaction(company.schema, (db) =>
    work({ service, db, session, address: '', language: 'en' }),
  )
}
