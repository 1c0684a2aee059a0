import { compareStructural } from 'mobx'
import { RoleControl } from '../../common/actions/access/roleControl.ts'
import { resource } from './resource.ts'
import { events } from './events.ts'
import { authorization, HttpFailure } from './http.ts'
import { logout } from './logout.ts'
import { root, type SideMenuItem } from './root.ts'
import { localDBService } from './localDBService.ts'

const withIcon = [
  'Accounting',
  'Approval',
  'Inventory',
  'HumanResource',
  'Reports',
  'SetupUtilities',
  'MobilePOS',
  'Documents',
]
const onlyInDrawer = ['/Billing', '/Support']

/**
 * Fills the navigation with the modules that the user may open; without the service it shows those of the last sign-in.
 */
export async function loadSidebar(): Promise<void> {
  const { holder } = authorization
  // An answer for a user who has left meanwhile would stay with the next one, or sign him out.
  const hasLeft = () => holder !== authorization.holder
  try {
    const { data } = await resource(RoleControl).getSidebar()
    if (hasLeft()) return
    const menus = data.map(({ Route }) => toMenu(Route))
    show(menus)
    if (!(await localDBService.getLocalSidebar())) await localDBService.setLocalSidebar(menus)
  } catch (failure) {
    if (hasLeft()) return
    if (failure instanceof HttpFailure && (failure.data?.code ?? failure.status) === 401)
      return logout('Session expired. Please re-login.')
    await showStoredSidebar()
  }
}

export async function showStoredSidebar(): Promise<void> {
  const stored = await localDBService.getLocalSidebar().catch(() => null)
  show(stored ?? root.sideMenus)
}

const toMenu = ({ route_name, route_path }: { route_name: string; route_path: string }): SideMenuItem => ({
  url: route_path,
  img: withIcon.includes(route_name) ? route_name : undefined,
  text: route_name,
  isShown: !onlyInDrawer.includes(route_path),
})

function show(menus: readonly SideMenuItem[]) {
  // The list seldom changes: the navigation is drawn again only when it does.
  if (!compareStructural(root.sideMenus, menus)) root.sideMenus = [...menus]
  events.emit('kvTopMenu.refreshFromLocal')
}
