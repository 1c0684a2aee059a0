import type { Session } from '../../core/call.ts'
import type { Db } from '../../database/database.ts'
import { type Sql, sql } from '../../database/sql.ts'

/** What a user's roles open and leave out; of several roles the strongest right counts. */
export async function readRights(db: Db, userNo: number): Promise<Pick<Session, 'rights' | 'leftOut'>> {
  const roles = sql`roleusermap join rolemst using (role_no) where user_no = ${userNo} and role_sys_delete_flag = 0`
  const [grants, fields] = await Promise.all([
    db.rows<{ route_path: string; is_read_only: boolean }>(sql`
      select route_path, bool_and(role_permission = '1') as is_read_only
      from roleroutemap join routemst using (route_no) where role_no in (select role_no from ${roles})
      group by route_path`),
    db.rows<{ field: string }>(sql`
      select concat(cp_tablename, ' ', cp_fieldname) as field from rolecomponentmap
      where role_no in (select role_no from ${roles})
      group by field having count(*) = (select count(*) from ${roles})`),
  ])
  return {
    rights: new Map(grants.map((row) => [row.route_path, row.is_read_only ? 'read' : 'full'])),
    leftOut: new Set(fields.map(({ field }) => field)),
  }
}

/** The roles that may write on a screen, as a query in brackets with the column `role_no`. */
export const writingRoles = (path: Sql): Sql => sql`(
  select role_no from rolemst join roleroutemap using (role_no) join routemst using (route_no)
  where route_path = ${path} and role_permission is distinct from '1' and role_sys_delete_flag = 0)`
