import { ExtendedUser, type UserDevice } from '../../common/actions/access/user.ts'
import { clockTokenDays } from '../../common/rules/clockCodes.ts'
import { isUnreachable } from './http.ts'
import { localDBService } from './localDBService.ts'
import { resource } from './resource.ts'

/**
 * The phone that the signed-in user is bound to. While the service can't be reached, what it answered last stands in
 * for as long as the clock token in it is good.
 */
export async function readUserDevice(): Promise<UserDevice> {
  try {
    const device = await resource(ExtendedUser).getDevice()
    await localDBService.setUserDevice({ device, readAt: Date.now() }).catch(() => undefined)
    return device
  } catch (failure) {
    const kept = isUnreachable(failure) ? await localDBService.getUserDevice() : null
    if (kept && Date.now() - kept.readAt < clockTokenDays * 86_400_000) return kept.device
    throw failure
  }
}
