import { RoleControl } from '../../common/actions/access/roleControl.ts'
import { matchRoute } from '../../common/routes/matchRoute.ts'
import { resource } from '../core/resource.ts'
import type { FormRights, TableConfig } from './tableConfig.ts'

/** Those of some routes that the user may not open, so that no button leads there. What isn't answered counts as open. */
export async function findClosed(paths: readonly string[]): Promise<string[]> {
  const rights = await findRights(paths)
  return paths.filter((path) => rights.get(path) === 'closed')
}

/** What the user may do in the forms that the buttons of a list lead to. */
export const findFormRights = (config: TableConfig): Promise<FormRights> => findRights(formsOf(config))

async function findRights(paths: readonly string[]): Promise<FormRights> {
  const rights = paths.map((route_path) =>
    resource(RoleControl)
      .getRoute({ route_path })
      .then(
        ({ data }) => data[0]?.role_permission ?? 'closed',
        () => '',
      ),
  )
  const answers = await Promise.all(rights)
  return new Map(paths.map((path, place) => [path, answers[place]!]))
}

function formsOf({ tOptions: { toolBar, colToolOptions } }: TableConfig): string[] {
  const edit = colToolOptions && 'urlParam' in colToolOptions ? colToolOptions.url : undefined
  return [...new Set([toolBar?.entry, edit])].flatMap((path) => (path && matchRoute(path) ? [path] : []))
}
