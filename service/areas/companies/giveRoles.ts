import { tableOf } from '../../../common/dictionary/dictionary.ts'
import { buildRouteTree, type RouteTreeRow } from '../../../common/routes/routeTree.ts'
import type { Call } from '../../core/call.ts'
import type { Db } from '../../database/database.ts'
import { sql } from '../../database/sql.ts'
import { insert } from '../../entities/save.ts'
import { inLanguage } from './localRecords.ts'
import { grantsOf, type StandardRole, standardRoles } from '../access/standardRoles.ts'

/** By the names of standard roles: the company's role, none if it has gone its own way, and the routes granted to it. */
export type GivenRoles = Record<string, { no?: number; routes: number[] }>

type Grants = ReturnType<typeof grantsOf>

/** Adds the standard roles and grants that a company was not `given` yet; answers all that it has been given now. */
export async function giveRoles(call: Call, tree: readonly RouteTreeRow[], given: GivenRoles): Promise<GivenRoles> {
  const all = { ...given }
  for (const role of standardRoles) {
    const grants = grantsOf(role, tree)
    const routes = grants.map(({ route_no }) => route_no)
    const before = given[role.name]
    if (before?.no) await extendRole(call.db, before.no, tree, grants, new Set(before.routes))
    const isWanted = !before && !(await findRole(call.db, role.name))
    all[role.name] = {
      no: isWanted ? await addRole(call, role) : before?.no,
      routes: [...new Set([...(before?.routes ?? []), ...routes])],
    }
  }
  return all
}

/** Number of the live role of that name. */
export async function findRole(db: Db, name: string): Promise<number | undefined> {
  const role = await db.row<{ role_no: number }>(
    sql`select role_no from rolemst where lower(role_name1) = lower(${name}) and role_sys_delete_flag = 0`,
  )
  return role?.role_no
}

/** Adds a role with the routes that it opens, and answers its number. */
export async function addRole(call: Call, role: StandardRole): Promise<number> {
  const record = inLanguage('Role', { role_name1: role.name, role_note: role.note }, call.language)
  const { role_no } = await insert(call, tableOf('Role')!, record)
  await storeGrants(call.db, role_no as number, grantsOf(role, buildRouteTree()))
  return role_no as number
}

/** A menu that the company has closed to a role stays closed, with all that is new in it. */
async function extendRole(db: Db, role: number, tree: readonly RouteTreeRow[], grants: Grants, given: Set<number>) {
  const rows = await db.rows<{ route_no: number }>(sql`select route_no from roleroutemap where role_no = ${role}`)
  const held = new Set(rows.map(({ route_no }) => route_no))
  const parents = new Map(tree.map(({ route_no, route_parent }) => [route_no, route_parent]))
  const isClosed = (route: number): boolean =>
    parents.has(route) && (given.has(route) ? !held.has(route) : isClosed(parents.get(route)!))
  const added = grants.filter(({ route_no }) => !isClosed(route_no))
  await storeGrants(db, role, added)
}

const storeGrants = (db: Db, role: number, grants: Grants) =>
  db.run(sql`insert into roleroutemap (role_no, route_no, role_permission)
    select ${role}::integer, route_no, role_permission
    from json_populate_recordset(null::roleroutemap, ${JSON.stringify(grants)}) on conflict do nothing`)
