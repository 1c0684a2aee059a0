import { buildRouteTree } from '../../../common/routes/routeTree.ts'
import type { Db } from '../../database/database.ts'
import { sql } from '../../database/sql.ts'

/**
 * Brings a company's route tree to the current route table. Grants keep their routes, since numbers never change; roles
 * that could open everything can open what is new.
 */
export async function storeRoutes(db: Db): Promise<void> {
  const tree = JSON.stringify(buildRouteTree())
  // The cast null only lends the column types of routemst, so the JSON can be read as its rows.
  const routes = sql`json_populate_recordset(null::routemst, ${tree}) tree`
  const columns = sql`
    route_no, route_name, route_path, route_parent, route_parent_path, route_level, route_left, route_right`
  // Must run before routemst changes, because "everything" means as many grants as routes stored
  // until now. With 40 stored, a role with 40 grants gets the new ones at its highest permission,
  // one with 39 gets none.
  await db.run(sql`insert into roleroutemap (role_no, route_no, role_permission)
    select role_no, tree.route_no, permission
    from (select role_no, max(role_permission) as permission from roleroutemap
      group by role_no having count(*) = (select count(*) from routemst)) everything, ${routes}
    on conflict do nothing`)
  await db.run(sql`delete from routemst where route_no not in (select route_no from ${routes})`)
  await db.run(sql`delete from roleroutemap where route_no not in (select route_no from ${routes})`)
  // Matching on route_no lets a renamed or moved screen keep its row, and so the grants that point
  // to its number.
  await db.run(sql`insert into routemst (${columns}) select ${columns} from ${routes}
    on conflict (route_no) do update set
      route_name = excluded.route_name, route_path = excluded.route_path, route_parent = excluded.route_parent,
      route_parent_path = excluded.route_parent_path, route_level = excluded.route_level,
      route_left = excluded.route_left, route_right = excluded.route_right`)
}
