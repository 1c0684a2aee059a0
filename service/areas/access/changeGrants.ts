import { badRequest } from '../../core/appError.ts'
import type { Call } from '../../core/call.ts'
import type { Db } from '../../database/database.ts'
import { sql } from '../../database/sql.ts'
import { audit } from '../../entities/audit.ts'
import { keepFormerRights, readFormerRights, type Right } from './formerRights.ts'
import { keepAdministrator } from './keepAdministrator.ts'
import { forgetSessions } from './sessions.ts'

interface Grant {
  role_no: number
  route_no: number
  /** "1" where reading is enough. */
  role_permission?: string | null
  /** Another screen has to write by it. */
  is_written?: number | null
}

/**
 * Grants and revokes routes, all or none. One that exists keeps its permission, and one that the role had before comes
 * back as it was, unless it has to be full; a new one is full unless reading is enough.
 */
export async function changeGrants(call: Call, granted: readonly Grant[], revoked: readonly Grant[]): Promise<void> {
  const { db, session } = call
  const all = [...granted, ...revoked]
  const routes = await db.rows<{ route_no: number; route_path: string }>(sql`select route_no, route_path from routemst`)
  const paths = new Map(routes.map(({ route_no, route_path }) => [route_no, route_path]))
  if (all.some(({ route_no }) => !paths.has(route_no)))
    throw badRequest('{{fields}} names a record that does not exist.', ['route_no'])

  for (const role of new Set(all.map(({ role_no }) => role_no))) {
    const text = await demandRole(db, role)
    const ofRole = (grants: readonly Grant[]) => grants.filter(({ role_no }) => role_no === role)
    const routesOf = (grants: readonly Grant[]) => ofRole(grants).map(({ route_no }) => route_no)
    const former = await readFormerRights(db, session.company, role)
    const permissions = ofRole(granted).map(({ route_no, role_permission, is_written }) =>
      is_written ? '2' : (former.get(route_no) ?? (role_permission === '1' ? '1' : '2')),
    )
    const added = await db.rows<Grant>(sql`
      insert into roleroutemap (role_no, route_no, role_permission, rrm_sys_last_mod_date, rrm_sys_last_mod_user)
      select ${role}, unnest(${routesOf(granted)}::integer[]), unnest(${permissions}::text[]), now(), ${session.userNo}
      on conflict do nothing returning route_no`)
    const removed = await db.rows<Right>(sql`
      delete from roleroutemap where role_no = ${role} and route_no = any(${routesOf(revoked)})
      returning route_no, role_permission`)
    await keepFormerRights(db, role, removed)
    const entriesOf = (grants: readonly Pick<Grant, 'route_no'>[]) =>
      grants.map(({ route_no }) => ({ key: `${role}/${route_no}`, text: `${text} : ${paths.get(route_no)}` }))
    audit(call, 'RoleRouteMap', 'Insert', entriesOf(added))
    audit(call, 'RoleRouteMap', 'Delete', entriesOf(removed))
  }
  await finishGrants(call)
}

/** Call it after grants have changed: somebody must still hold the right to, and signed-in users get theirs at once. */
export async function finishGrants(call: Call): Promise<void> {
  await keepAdministrator(call)
  forgetSessions(call.db, call.session.company)
}

/** The name of a role; 400 for one that doesn't exist. */
export async function demandRole(db: Db, role: number): Promise<string> {
  const found = await db.row<{ role_name1: string }>(
    sql`select role_name1 from rolemst where role_no = ${role} and role_sys_delete_flag = 0`,
  )
  if (!found) throw badRequest('{{fields}} names a record that does not exist.', ['role_no'])
  return found.role_name1
}
