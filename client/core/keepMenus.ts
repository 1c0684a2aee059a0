import { RoleControl } from '../../common/actions/access/roleControl.ts'
import { localDBService } from './localDBService.ts'
import { reduceMenus } from './reduceMenus.ts'
import { resource } from './resource.ts'

/** Keeps the signed-in user's menu on the device. */
export async function keepMenus(): Promise<void> {
  const { data } = await resource(RoleControl).getGridMenu()
  await localDBService.setLocalMenus(reduceMenus(data))
}
