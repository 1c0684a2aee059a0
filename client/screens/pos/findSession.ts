import { type Counter, type PosSession, PosCashReg } from '../../../common/actions/pos/posCashReg.ts'
import { HttpFailure } from '../../core/http.ts'
import { resource } from '../../core/resource.ts'
import { root } from '../../core/root.ts'
import { deviceShell } from '../../device/deviceShell.ts'

/** What a device is known by at the till. All browsers share one counter. */
export const deviceIdentity = async (): Promise<string> =>
  root.isDeviceShell ? deviceShell.getDeviceId() : 'NOT_MOBILE'

/** The counter of this device, if it has one. */
export async function findCounter(): Promise<Counter | undefined> {
  const cr_userdefine1 = await deviceIdentity()
  return (await unlessMissing(resource(PosCashReg).getUUID({ cr_userdefine1 })))?.data[0]
}

/** The counter of this device and its open session, as far as there are any. */
export async function findSession(): Promise<{ counter?: Counter; session?: PosSession }> {
  const counter = await findCounter()
  const open = counter && (await unlessMissing(resource(PosCashReg).checkCounterOpen({ tcr_id: counter.cr_id })))
  return { counter, session: open?.data[0] }
}

/** Nothing where the service says that there is no such thing; every other failure stays one. */
export const unlessMissing = <T>(coming: Promise<T>): Promise<T | undefined> =>
  coming.catch((failure: unknown) => {
    if (failure instanceof HttpFailure && failure.status === 404) return undefined
    throw failure
  })
