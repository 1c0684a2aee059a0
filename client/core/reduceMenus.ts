import type { MenuRow } from '../../common/actions/access/roleControl.ts'
import { matchRoute } from '../../common/routes/matchRoute.ts'
import { root } from './root.ts'

/** One entry of the user's menu. */
export interface MenuItem {
  id: number
  title: string
  parent: number
  /** Number of routes below it. */
  subMenu: number
  locationPath: string
  favorite: { active: boolean; selected: boolean }
  /** "document" opens a screen, "directory" a menu. */
  kind: 'document' | 'directory'
  /** Links of a listing entry, such as "NEW" and "LIST". */
  actions?: { title: string; locationPath: string }[]
  /** Sets a tile apart from the others: its ground, a picture on it, and the name of its icon. */
  customStyle?: { color?: string; image?: string; icon: string }
}

const onlyOnDevices = ['/HumanResource/Transaction/TimeAttendance', '/HumanResource/Transaction/TimeAttendanceQR']

/** Builds the menu from the service's rows. A route below a listing becomes one of the listing's links. */
export function reduceMenus(rows: readonly MenuRow[]): MenuItem[] {
  const menu: MenuItem[] = []
  for (const row of rows) {
    const { route_name: name, route_path: path, route_parent_path: parent } = row.Route
    if (path === '/CompanyRegistration' || name.endsWith(' Entry')) continue
    if (!root.isDeviceShell && onlyOnDevices.includes(path)) continue
    const listing = parent && menu.find(({ locationPath }) => locationPath === `${parent}Listing`)
    if (listing) (listing.actions ??= []).push({ title: name, locationPath: path })
    else menu.push({ ...itemOf(row), ...titleAndLinks(name, path) })
  }
  return menu
}

const itemOf = (row: MenuRow) => ({
  id: row.route_no,
  parent: row.route_parent,
  subMenu: row.subMenu,
  locationPath: row.Route.route_path,
  favorite: { active: true, selected: Boolean(row.Route.Favorite) },
  kind: row.subMenu === 0 ? ('document' as const) : ('directory' as const),
})

function titleAndLinks(name: string, path: string): Pick<MenuItem, 'title' | 'actions'> {
  for (const level of ['Transaction', 'Master'])
    if (name.endsWith(` ${level}`) && path.endsWith(`/${level}`)) return { title: level }
  if (!path.endsWith('Listing')) return { title: name }
  const links = [
    { title: 'NEW', locationPath: path.slice(0, -'Listing'.length) },
    { title: 'LIST', locationPath: path },
  ]
  // Some listings, such as an approver's, have no page for a new record.
  return { title: name.replace(' Listing', ''), actions: links.filter(({ locationPath }) => matchRoute(locationPath)) }
}
