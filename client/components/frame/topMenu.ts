import { IconCashBanknote, IconMapPin, IconQrcode, IconShoppingCart, type Icon } from '@tabler/icons-react'
import { observable } from 'mobx'
import { cart } from '../../core/cart.ts'
import { events } from '../../core/events.ts'
import { hasTyped } from '../../core/leaving.ts'
import { logout } from '../../core/logout.ts'
import { root } from '../../core/root.ts'
import { localDBService } from '../../core/localDBService.ts'
import { topMenuServices } from './topMenuServices.ts'

export interface TopMenuTile {
  title: string
  locationPath: string
  icon: Icon
  /** Shown only inside the device shell. */
  mobileOnly?: boolean
}

const fixedTiles: readonly TopMenuTile[] = [
  {
    title: 'Time Clock',
    locationPath: '/HumanResource/Transaction/TimeAttendanceQR',
    icon: IconQrcode,
    mobileOnly: true,
  },
  { title: 'Clock-In Anywhere', locationPath: '/HumanResource/Transaction/TimeAttendance', icon: IconMapPin },
  { title: 'Sales Order', locationPath: '/Inventory/Transaction/SalesOrder', icon: IconShoppingCart },
  { title: 'Billing', locationPath: '/Billing/Dashboard', icon: IconCashBanknote },
]

/** The one tile that has a number: the products in the cart. */
const counted = 'Sales Order'

/** Short cuts behind the burger, with what waits on each. */
export const topMenu = observable({
  /** Paths of the fixed tiles that the user may open. */
  granted: [] as string[],

  /** Number on a tile by its title. */
  get counts(): Record<string, number> {
    return { [counted]: topMenuServices.getNoty() }
  },
  get tiles(): TopMenuTile[] {
    return fixedTiles.filter(
      ({ locationPath, mobileOnly }) => this.granted.includes(locationPath) && (!mobileOnly || root.isDeviceShell),
    )
  },
  /** Number on the burger. */
  get notifyCount(): number {
    return this.tiles.reduce((sum, { title }) => sum + (this.counts[title] ?? 0), 0)
  },
})

/** Keeps the tiles whose routes the stored menu holds; a listing grants its entry screen. */
export async function refreshFromLocal(): Promise<void> {
  const menus = await localDBService.getLocalMenus().catch(() => 'unread' as const)
  // An answer that comes after the user has left concerns nobody, and a store that can't be read tells of no menu.
  if (!root.requireUI || menus === 'unread') return
  // A station has no user's menu, and one that another tab has just taken along is on its way.
  if (!menus && (root.isStation || hasTyped())) return
  if (!menus) return logout('Not found accessible menu. Please re-login.')
  // A new start of the application finds the cart as it was, and so does whoever signs in again.
  cart.keep()
  topMenuServices.captureNoty(cart.count())
  const paths = new Set(menus.flatMap(({ locationPath }) => [locationPath, locationPath.replace(/Listing$/, '')]))
  topMenu.granted = fixedTiles.map(({ locationPath }) => locationPath).filter((path) => paths.has(path))
}

events.on('kvTopMenu.refreshFromLocal', () => void refreshFromLocal())
events.on('kvTopMenu.NotificationNumberAdd', ({ Title, NotificationCount }) => {
  if (Title === counted) topMenuServices.addNoty(NotificationCount)
})
events.on('kvTopMenu.NotificationNumberDeduct', ({ Title, NotificationCount }) => {
  if (Title === counted) topMenuServices.deductNoty(Math.min(NotificationCount, topMenuServices.getNoty()))
})
events.on('kvTopMenu.NotificationNumberClear', topMenuServices.clearNoty)
