import { tableNamed } from '../../../common/dictionary/dictionary.ts'
import type { Session } from '../../core/call.ts'
import type { Db } from '../../database/database.ts'
import { type Sql, sql } from '../../database/sql.ts'
import { canList, type Rights, visibleFields } from '../../entities/rights.ts'

/** What a user's roles open and leave out; of several roles the strongest right counts. */
export async function readRights(db: Db, userNo: number): Promise<Rights> {
  const roles = sql`(select role_no from roleusermap join rolemst using (role_no)
    where user_no = ${userNo} and role_sys_delete_flag = 0)`
  const [grants, fields] = await Promise.all([
    db.rows<Grant>(sql`
      select route_path, bool_and(role_permission = '1') as is_read_only
      from roleroutemap join routemst using (route_no) where role_no in ${roles} group by route_path`),
    db.rows<Field>(sql`
      select cp_tablename, cp_fieldname, array_agg(role_no) as roles
      from rolecomponentmap where role_no in ${roles} group by 1, 2`),
  ])
  return { rights: rightsOf(grants), leftOut: fields.length ? await findLeftOut(db, roles, fields) : new Set() }
}

interface Grant {
  route_path: string
  is_read_only: boolean
}

/** A field with the roles that do without it. */
interface Field {
  cp_tablename: string
  cp_fieldname: string
  roles: number[]
}

const rightsOf = (grants: readonly Grant[]): Session['rights'] =>
  new Map(grants.map((row) => [row.route_path, row.is_read_only ? 'read' : 'full']))

/** The fields that no other role shows: one for clocking, which everybody has, opens nobody's salary. */
async function findLeftOut(db: Db, roles: Sql, fields: readonly Field[]): Promise<Set<string>> {
  const grants = await db.rows<Grant & { role_no: number }>(sql`
    select role_no, route_path, role_permission = '1' as is_read_only
    from roleroutemap join routemst using (route_no) where role_no in ${roles}`)
  const isShownBy = (role: number, { cp_tablename, cp_fieldname, roles: without }: Field) => {
    const table = tableNamed(cp_tablename)
    const own = { rights: rightsOf(grants.filter(({ role_no }) => role_no === role)), leftOut: new Set<string>() }
    return !without.includes(role) && table && canList(own, table) && visibleFields(own, table).includes(cp_fieldname)
  }
  const all = [...new Set(grants.map(({ role_no }) => role_no))]
  const left = fields.filter((field) => !all.some((role) => isShownBy(role, field)))
  return new Set(left.map(({ cp_tablename, cp_fieldname }) => `${cp_tablename} ${cp_fieldname}`))
}

/** The roles that may write on a screen, as a query in brackets with the column `role_no`. */
export const writingRoles = (path: Sql): Sql => sql`(
  select role_no from rolemst join roleroutemap using (role_no) join routemst using (route_no)
  where route_path = ${path} and role_permission is distinct from '1' and role_sys_delete_flag = 0)`
