import type { Db } from '../../database/database.ts'
import { type Sql, sql } from '../../database/sql.ts'

/** Routes that a user's roles open, by path; of several roles the strongest right counts. */
export async function readRights(db: Db, userNo: number): Promise<Map<string, 'full' | 'read'>> {
  const rows = await db.rows<{ route_path: string; is_read_only: boolean }>(sql`
    select route_path, bool_and(role_permission = '1') as is_read_only
    from roleusermap join rolemst using (role_no) join roleroutemap using (role_no) join routemst using (route_no)
    where user_no = ${userNo} and role_sys_delete_flag = 0 group by route_path`)
  return new Map(rows.map((row) => [row.route_path, row.is_read_only ? 'read' : 'full']))
}

/** The roles that may write on a screen, as a query in brackets with the column `role_no`. */
export const writingRoles = (path: Sql): Sql => sql`(
  select role_no from rolemst join roleroutemap using (role_no) join routemst using (route_no)
  where route_path = ${path} and role_permission is distinct from '1' and role_sys_delete_flag = 0)`
