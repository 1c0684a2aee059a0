import { RoleControl } from '../../../common/actions/access/roleControl.ts'
import { HttpFailure } from '../../core/http.ts'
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

/** Leaves out what the user may no longer open. */
export async function withoutRefused({ frequent, recent }: OpenedRoutes): Promise<OpenedRoutes> {
  const paths = [...new Set([...frequent, ...recent].map(({ locationPath }) => locationPath))]
  const granted = await Promise.all(paths.map(isGranted))
  const isOpen = ({ locationPath }: RouteCounter) => granted[paths.indexOf(locationPath)]
  return { frequent: frequent.filter(isOpen), recent: recent.filter(isOpen) }
}

/** Without an answer he may try. */
const isGranted = (route_path: string): Promise<boolean> =>
  resource(RoleControl)
    .getRoute({ route_path })
    .then(
      ({ data }) => data.length > 0,
      (failure) => !(failure instanceof HttpFailure && failure.status === 404),
    )
