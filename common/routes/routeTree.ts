import type { RouteRow } from '../actions/access/roleControl.ts'
import { type NamedRoute, nameRoute } from './routeNames.ts'
import { routes } from './routes.ts'

export interface RouteTreeRow extends RouteRow {
  /** `route_no` of the route above; 0 at the root. */
  route_parent: number
  /** Route whose listing offers this one as a further link; null for all others. */
  route_parent_path: string | null
}

/** Pages of people who haven't signed in; no role is granted them. */
const signInPaths = [
  '/Login',
  '/CompanyRegistration',
  '/ResetUserPassword',
  '/SetUserPassword',
  '/ConfirmEmailChange',
  '/SupportLogin',
]

/** Links that a listing's line in the menus offers beside "NEW" and "LIST". */
const furtherLinks: Record<string, string> = {
  '/SetupUtilities/UserSetup/Authorization/RoleAuthorizationListing': '/SetupUtilities/UserSetup/Authorization/Role',
}

/** Every route that a role can be granted, as one tree in pre-order with nested-set bounds. */
export function buildRouteTree(): RouteTreeRow[] {
  const screens = new Map(
    routes
      .filter(({ path }) => !path.includes(':') && !signInPaths.includes(path))
      .map(({ path, screen }) => [path, screen]),
  )
  const below = new Map([...screens.keys()].map((path): [string, string[]] => [path, []]))
  for (const path of screens.keys()) if (path !== '/') below.get(nearestAbove(path, screens))!.push(path)

  const rows: RouteTreeRow[] = []
  let bound = 0
  const add = (path: string, above: NamedRoute, parent?: RouteTreeRow) => {
    const route_name = nameRoute(path, above, screens.has(`${path}Listing`))
    const row: RouteTreeRow = {
      route_no: numberOf(path),
      route_name,
      route_path: path,
      route_parent: parent?.route_no ?? 0,
      route_parent_path: furtherLinks[path] ?? null,
      route_level: parent ? parent.route_level + 1 : 0,
      route_left: ++bound,
      route_right: 0,
    }
    rows.push(row)
    const self = { name: route_name, isMenu: path === '/' || screens.get(path) === 'CoreMenuCtrl' }
    for (const child of below.get(path)!.sort(byPlace)) add(child, self, row)
    row.route_right = ++bound
  }
  add('/', { name: '', isMenu: true })
  return rows
}

function nearestAbove(path: string, screens: ReadonlyMap<string, string>): string {
  const above = path.slice(0, path.lastIndexOf('/')) || '/'
  return screens.has(above) ? above : nearestAbove(above, screens)
}

/** By path; a listing stands before its record's route and its further links, as the menus expect. */
const byPlace = (a: string, b: string) => (placeOf(a) < placeOf(b) ? -1 : 1)
const placeOf = (path: string) =>
  furtherLinks[path]
    ? `${furtherLinks[path]} 2`
    : path.endsWith('Listing')
      ? `${path.slice(0, -'Listing'.length)} 0`
      : `${path} 1`

/** A hash of the path, so that grants and favourites keep their route whatever is added around it. */
function numberOf(path: string): number {
  let hash = 0x811c9dc5
  for (const character of path) hash = Math.imul(hash ^ character.charCodeAt(0), 0x01000193)
  return (hash >>> 8) + 1
}
