/*
 * Answers what the signed-in user finds in his menus and screens, and reads and changes the rights
 * of a role. The menus all start at openRoutes, which drops the routes that the session has no
 * right to; toMenu then counts and pairs within what is left, so a hidden route shows in no number
 * either. getAllAuth reads the whole route table instead, as a role's missing rights matter there.
 */
import type { MenuRow, RoleControl, RouteAuthRow, RouteRow } from '../../../common/actions/access/roleControl.ts'
import { matchRoute } from '../../../common/routes/matchRoute.ts'
import type { Call, Handlers } from '../../core/call.ts'
import { type Sql, raw, sql } from '../../database/sql.ts'
import { changeGrants, demandRole } from './changeGrants.ts'
import { readFormerRights } from './formerRights.ts'
import { menus } from './userReach.ts'
import { columnRows, fieldRows, groupRows, searchRows } from './definitions.ts'

interface Found extends RouteRow {
  route_parent: number
  is_favorite: boolean
  is_read_only: boolean
}

/** The routes that the user may open, in menu order, with his favourites marked. */
async function openRoutes({ db, session }: Call, where: Sql = raw('true')): Promise<Found[]> {
  // The user stands in the join's condition, not in `where`: there he would drop the routes that
  // aren't his favourites.
  const rows = await db.rows<Omit<Found, 'is_read_only'>>(sql`
    select r.route_no, route_name, route_path, route_parent, route_parent_path, route_level, route_left, route_right,
      f.route_no is not null as is_favorite
    from routemst r left join qelfavoritemenu f on f.route_no = r.route_no and f.user_no = ${session.userNo}
    where ${where} order by route_left`)
  // A route without an entry in the session's rights yields an empty list and so disappears.
  return rows.flatMap((row) => {
    const right = session.rights.get(row.route_path)
    return right ? { ...row, is_read_only: right === 'read' } : []
  })
}

/**
 * Takes off what only the menu needs. `Favorite` is absent, not null, on a route that is no
 * favourite.
 */
const toRoute = ({ route_parent: _parent, is_favorite, is_read_only: _right, ...route }: Found): RouteRow => ({
  ...route,
  ...(is_favorite && { Favorite: { route_no: route.route_no } }),
})

/** Routes as menu rows; `all` are the user's routes that count as lying below. */
function toMenu(shown: readonly Found[], all: readonly Found[]): MenuRow[] {
  const paths = new Map(all.map((route) => [route.route_path, route]))
  // A listing's twin is offered for new records, which nobody enters in a form that he only reads.
  const hasTwin = ({ route_path: path }: Found) => {
    const isListing = path.endsWith('Listing')
    // Works both ways: `/Master/BankListing` gives `/Master/Bank`, and that gives the listing
    // again.
    const twin = isListing ? path.slice(0, -'Listing'.length) : `${path}Listing`
    const held = paths.get(twin)
    // Undefined means that the twin's path is no route of its own; false, that the user lacks it
    // or may only read the form beside this listing.
    return matchRoute(twin)?.entry.path === twin ? Boolean(held && !(isListing && held.is_read_only)) : undefined
  }
  // The menus show a form within its listing's entry.
  const isShown = (route: Found) => !route.route_name.endsWith(' Entry') || hasTwin(route) === false
  // The count is taken from `all`, so a favourite shows its number of entries even if none of them
  // is a favourite. A route named as an entry counts only where hasTwin is false, as its listing
  // isn't there to lead to it.
  return shown.map((route) => ({
    route_no: route.route_no,
    route_parent: route.route_parent,
    subMenu: all.filter((other) => other.route_parent === route.route_no && isShown(other)).length,
    hasTwin: hasTwin(route),
    Route: toRoute(route),
  }))
}

/** The user's favourite menus, as menu rows. */
export async function favoriteMenu(call: Call): Promise<MenuRow[]> {
  const all = await openRoutes(call)
  return toMenu(
    all.filter(({ is_favorite }) => is_favorite),
    all,
  )
}

export const roleHandlers: Handlers<typeof RoleControl> = {
  async getSidebar(call) {
    const modules = await openRoutes(call, sql`route_level = 1 and route_name not like '% Entry'`)
    return { data: modules.map(({ route_name, route_path }) => ({ Route: { route_name, route_path } })) }
  },

  async getAllAuth({ db, session }, { role_no }) {
    await demandRole(db, role_no)
    const former = await readFormerRights(db, session.company, role_no)
    // With roles 2 and 5 on a route, asking for role 5 gives `roles` as "2,5" but the permission
    // of 5 alone. A route that no role has stays in the list with an empty text.
    const routes = await db.rows<RouteAuthRow>(sql`
      select r.route_no, route_name, route_path, route_parent, route_level, route_left, route_right,
        coalesce(string_agg(m.role_no::text, ',' order by m.role_no), '') as roles,
        max(role_permission) filter (where m.role_no = ${role_no}) as role_permission
      from routemst r left join roleroutemap m using (route_no) group by r.route_no order by route_left`)
    // A menu shows no right of its own. Elsewhere the role's present permission goes before the
    // former one.
    const rightOn = ({ route_no, route_path, role_permission }: RouteAuthRow) =>
      menus.has(route_path) ? null : (role_permission ?? former.get(route_no) ?? null)
    return { data: routes.map((route) => ({ ...route, role_permission: rightOn(route) })) }
  },

  async updateRoleRouteMap(call, { create, delete: removed }) {
    await changeGrants(call, create, removed)
    return { result: true }
  },

  async getGridMenu(call, { route_level, route_left, route_right }) {
    const all = await openRoutes(call)
    if (route_level == null || route_left == null || route_right == null) return { data: toMenu(all, all) }
    // A route lies below another when its left and right are within the other's: under 10 to 20 at
    // level 1, one from 12 to 15 at level 2 is found. The level keeps deeper ones out.
    return {
      data: toMenu(
        all.filter(
          (route) =>
            route.route_level === route_level + 1 && route.route_left > route_left && route.route_right < route_right,
        ),
        all,
      ),
    }
  },

  async getRouteByRole(call) {
    return { data: (await openRoutes(call)).map(({ route_path, route_name }) => ({ route_path, route_name })) }
  },

  async getRoute(call, { route_path }) {
    const right = call.session.rights.get(route_path)
    // Without a right nothing is queried, and the answer is an empty list, not an error.
    const [route] = right ? await openRoutes(call, sql`route_path = ${route_path}`) : []
    return {
      data: route
        ? [{ role_permission: right === 'read' ? '1' : '2', route_no: route.route_no, Route: toRoute(route) }]
        : [],
    }
  },

  getGroup: async ({ session }, { tablename }) => ({ data: groupRows(session, tablename) }),
  getDataEntry: async ({ session }, { tablename }) => ({ data: fieldRows(session, tablename) }),
  getSearchList: async ({ session }, { tablename }) => ({ data: searchRows(session, tablename) }),
  getDataListing: async ({ session }, { tablename }) => ({ data: columnRows(session, tablename) }),
}
