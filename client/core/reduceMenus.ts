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

/**
 * Builds the menu from the service's rows. A route below a listing becomes one of the listing's links; so does its form,
 * which stands for itself where the user may not list.
 */
export function reduceMenus(rows: readonly MenuRow[]): MenuItem[] {
  const menu: MenuItem[] = []
  for (const row of rows) {
    const { route_name: name, route_path: path, route_parent_path: parent } = row.Route
    const isForm = name.endsWith(' Entry')
    if (path === '/CompanyRegistration' || (isForm && row.hasTwin !== false)) continue
    if (!root.isDeviceShell && onlyOnDevices.includes(path)) continue
    const listing = parent && menu.find(({ locationPath }) => locationPath === `${parent}Listing`)
    if (listing) (listing.actions ??= []).push({ title: name, locationPath: path })
    else menu.push({ ...itemOf(row), ...titleAndLinks(name, path, row.hasTwin) })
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

function titleAndLinks(name: string, path: string, hasTwin = true): Pick<MenuItem, 'title' | 'actions'> {
  for (const level of ['Transaction', 'Master'])
    if (name.endsWith(` ${level}`) && path.endsWith(`/${level}`)) return { title: level }
  if (name.endsWith(' Entry'))
    return { title: name.replace(' Entry', ''), actions: [{ title: 'NEW', locationPath: path }] }
  if (!path.endsWith('Listing')) return { title: name }
  const links = [
    { title: 'NEW', locationPath: path.slice(0, -'Listing'.length) },
    { title: 'LIST', locationPath: path },
  ]
  // Some listings, such as an approver's, have no page for a new record.
  const isThere = ({ locationPath }: { locationPath: string }) =>
    locationPath === path || (hasTwin && matchRoute(locationPath))
  return { title: name.replace(' Listing', ''), actions: links.filter(isThere) }
}
