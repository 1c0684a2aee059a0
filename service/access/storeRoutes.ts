import { buildRouteTree } from '../../common/routes/routeTree.ts'
import type { Db } from '../database/database.ts'
import { sql } from '../database/sql.ts'

/** Brings a company's route tree to the current route table; grants keep their routes, since numbers never change. */
export async function storeRoutes(db: Db): Promise<void> {
  const tree = JSON.stringify(buildRouteTree())
  const columns = sql`route_no, route_name, route_path, route_parent, route_parent_path, route_level, route_left, route_right`
  await db.run(sql`delete from routemst where route_no not in (select route_no from json_populate_recordset(null::routemst, ${tree}))`)
  await db.run(sql`insert into routemst (${columns}) select ${columns} from json_populate_recordset(null::routemst, ${tree})
    on conflict (route_no) do update set route_name = excluded.route_name, route_path = excluded.route_path, route_parent = excluded.route_parent,
      route_parent_path = excluded.route_parent_path, route_level = excluded.route_level, route_left = excluded.route_left, route_right = excluded.route_right`)
  await db.run(sql`delete from roleroutemap where route_no not in (select route_no from routemst)`)
}
