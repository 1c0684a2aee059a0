import { RoleControl } from '../../common/actions/access/roleControl.ts'
import { resource } from './resource.ts'

/** Whether the user has full rights on a route that he may be led to. */
export async function mayChange(route_path: string): Promise<boolean> {
  const { data } = await resource(RoleControl)
    .getRoute({ route_path })
    .catch(() => ({ data: [] }))
  return data.some(({ role_permission }) => role_permission !== '1')
}
