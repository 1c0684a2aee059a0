import { type MenuRow, RoleControl } from '../../common/actions/access/roleControl.ts'
import { events } from '../core/events.ts'
import { type MenuItem, reduceMenus } from '../core/reduceMenus.ts'
import { root } from '../core/root.ts'
import { localDBService } from '../core/localDBService.ts'
import { readMarks } from './favorites.ts'
import { resource } from '../core/resource.ts'

/** Where the browser keeps the number of the main page's route: its children are the modules. */
const mainRouteNo = 'mainRouteNo'

/** The stored menu once it has been read, so that a page that opens next needn't wait for the device. */
let known: MenuItem[] | undefined
events.on('signedOut', () => {
  known = undefined
})

/** Entries below a menu page as the device stored them at sign-in; nothing when it holds no menu. */
export async function readStoredMenu(path: string): Promise<MenuItem[] | undefined> {
  known = await localDBService.getLocalMenus()
  return findBelow(known, path)
}

/** The same at once; nothing before the first reading. */
export const recallMenu = (path: string): MenuItem[] | undefined => findBelow(known, path)

function findBelow(menus: MenuItem[] | undefined, path: string): MenuItem[] | undefined {
  const page = menus?.find(
    ({ locationPath, actions }) => locationPath === path || actions?.some((link) => link.locationPath === path),
  )
  // A browser's first sign-in shows the main page before it has learnt the number.
  const parent = (path === '/' && Number(localStorage.getItem(mainRouteNo))) || page?.id
  return menus && onThisDevice(menus.filter((item) => item.parent === parent))
}

/** Entries below a menu page that the service grants the user; none when the page itself isn't granted. */
export async function fetchMenu(path: string): Promise<MenuItem[]> {
  const askedAt = performance.now()
  const rows = await fetchMenuRows(path)
  readMarks(rows, askedAt)
  return onThisDevice(reduceMenus(rows))
}

/** The same as the service answers it, with entries that this device's menus leave out. */
export async function fetchMenuRows(path: string): Promise<MenuRow[]> {
  const { getRoute, getGridMenu } = resource(RoleControl)
  const [granted] = (await getRoute({ route_path: path })).data
  if (!granted) return []
  const { route_no, route_level, route_left, route_right } = granted.Route
  if (path === '/') localStorage.setItem(mainRouteNo, String(route_no))
  return (await getGridMenu({ route_level, route_left, route_right })).data
}

/** Bluetooth printers are set up on Android devices only. */
export const onThisDevice = (menu: readonly MenuItem[]): MenuItem[] =>
  menu.filter(({ locationPath }) => root.Android || locationPath !== '/SetupUtilities/BluetoothDevice')
