import { RoleControl } from '../../common/actions/access/roleControl.ts'
import { matchRoute } from '../../common/routes/matchRoute.ts'
import { resource } from '../core/resource.ts'
import type { TableConfig } from './tableConfig.ts'

/** Those of some routes that the user may not open, so that no button leads there. What isn't answered counts as open. */
export async function findClosed(paths: readonly string[]): Promise<string[]> {
  const areOpen = paths.map((route_path) =>
    resource(RoleControl)
      .getRoute({ route_path })
      .then(
        ({ data }) => data.length > 0,
        () => true,
      ),
  )
  const answers = await Promise.all(areOpen)
  return paths.filter((_, place) => !answers[place])
}

/** The forms that the buttons of a list lead to. */
export function formsOf({ tOptions: { toolBar, colToolOptions } }: TableConfig): string[] {
  const edit = colToolOptions && 'urlParam' in colToolOptions ? colToolOptions.url : undefined
  return [...new Set([toolBar?.entry, edit])].flatMap((path) => (path && matchRoute(path) ? [path] : []))
}
