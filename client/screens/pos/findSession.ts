import { type Counter, type PosSession, PosCashReg } from '../../../common/actions/pos/posCashReg.ts'
import { sharedBrowser } from '../../../common/rules/tillDevices.ts'
import { authorization, HttpFailure } from '../../core/http.ts'
import { resource } from '../../core/resource.ts'
import { root } from '../../core/root.ts'
import { deviceShell } from '../../device/deviceShell.ts'

/** What this browser is known by at the till of the company; nothing before it has sold there. */
export const browserIdentity = {
  read: (): string | null => localStorage.getItem(placeOf()),
  keep: (identity: string): void => localStorage.setItem(placeOf(), identity),
}
const placeOf = () => `till ${authorization.holder.split(':')[0]}`

/** What a device is known by at the till. All browsers share one counter until they are registered for another. */
export const deviceIdentity = async (): Promise<string> =>
  root.isDeviceShell ? deviceShell.getDeviceId() : (browserIdentity.read() ?? sharedBrowser)

/** The counter of this device, if it has one. */
export async function findCounter(): Promise<Counter | undefined> {
  const { counter, isDoubtful } = await lookForCounter()
  return isDoubtful ? undefined : counter
}

/**
 * The same with the shared counter in doubt: a browser that keeps no number may have lost one of its own, or be the first
 * of another outlet. Somebody has to say so.
 */
export async function lookForCounter(): Promise<{ counter?: Counter; isDoubtful?: boolean }> {
  const cr_userdefine1 = await deviceIdentity()
  const found = await unlessMissing(resource(PosCashReg).getUUID({ cr_userdefine1 }))
  const isNew = !root.isDeviceShell && !browserIdentity.read()
  if (found && isNew && !found.isDoubtful) browserIdentity.keep(sharedBrowser)
  return { counter: found?.data[0], isDoubtful: isNew && found?.isDoubtful }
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
