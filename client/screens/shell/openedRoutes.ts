import { RoleControl } from '../../../common/actions/access/roleControl.ts'
import { localDBService } from '../../core/localDBService.ts'
import type { RouteCounter } from '../../core/store/menuRecords.ts'
import { resource } from '../../core/resource.ts'

/** Screens that the user opened on this device, three at most of each. */
export interface OpenedRoutes {
  frequent: RouteCounter[]
  recent: RouteCounter[]
}

export async function readOpenedRoutes(): Promise<OpenedRoutes> {
  const [frequent, recent] = await Promise.all([
    localDBService.getFrequentRoutes(),
    localDBService.getRecentRoutes(),
  ]).catch(() => [[], []])
  return { frequent, recent }
}

/** Leaves out what the user may no longer open. Without an answer he may try. */
export async function withoutRefused(opened: OpenedRoutes): Promise<OpenedRoutes> {
  if (!opened.recent.length) return opened
  const granted = await resource(RoleControl)
    .getRouteByRole()
    .catch(() => undefined)
  const paths = new Set(granted?.data.map(({ route_path }) => route_path))
  const isOpen = ({ locationPath }: RouteCounter) => !granted || paths.has(locationPath)
  return { frequent: opened.frequent.filter(isOpen), recent: opened.recent.filter(isOpen) }
}
