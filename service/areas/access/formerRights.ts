import type { Company } from '../../core/call.ts'
import { broughtToBeRead } from '../../../common/routes/neededRoutes.ts'
import { buildRouteTree } from '../../../common/routes/routeTree.ts'
import type { Db } from '../../database/database.ts'
import { sql } from '../../database/sql.ts'
import { grantsOf, standardRoles } from './standardRoles.ts'

/** "1" is read-only, "2" full, as grants have it. */
export interface Right {
  route_no: number
  role_permission: string
}

const tree = buildRouteTree()

const forgotten = tree.filter(({ route_path }) => broughtToBeRead.has(route_path)).map(({ route_no }) => route_no)

/**
 * The rights with which a role gets its screens back: a standard role as it has them, any other as it last had them. A
 * screen that it never had is missing, and so is one that another brings along.
 */
export async function readFormerRights(db: Db, company: Company, role: number): Promise<Map<number, string>> {
  const found = await db.row<{ role_former_rights: string | null; standard: string | null }>(sql`
    select role_former_rights, (select standard from kestrova.companies, jsonb_each(given -> 'roles') roles (standard, kept)
        where id = ${company.id} and kept ->> 'no' = ${String(role)}) as standard
    from rolemst where role_no = ${role}`)
  const former = Object.entries(JSON.parse(found?.role_former_rights ?? '{}') as Record<string, string>)
  const rights = new Map(former.map(([route, permission]) => [Number(route), permission]))
  for (const route_no of forgotten) rights.delete(route_no)
  const standard = standardRoles.find(({ name }) => name === found?.standard)
  for (const { route_no, role_permission } of standard ? grantsOf(standard, tree) : [])
    rights.set(route_no, role_permission)
  return rights
}

/** Keeps what a role had of screens that were taken from it. */
export const keepFormerRights = (db: Db, role: number, taken: readonly Right[]): Promise<unknown> =>
  db.run(sql`update rolemst set role_former_rights = (coalesce(role_former_rights, '{}')::jsonb
      || ${JSON.stringify(Object.fromEntries(taken.map((one) => [one.route_no, one.role_permission])))}::jsonb)::text
    where role_no = ${role}`)
