import { deviceShell } from '../device/deviceShell.ts'
import { config, isThisMachine, servers } from './config.ts'
import { root } from './root.ts'
import { localDBService } from './localDBService.ts'

/**
 * Looks for the session of a device whose storage was cleared in its backup, and answers the token. A phone without a SIM
 * card has none. A device that knows its companies has lost nothing: whoever signed out on it without a connection is
 * still signed in there.
 */
export async function restoreSession(): Promise<string | undefined> {
  if (!root.isDeviceShell || (await localDBService.hasCompanyList())) return undefined
  try {
    const sim = await deviceShell.getSimInfo()
    if (!sim?.isUntold && !(sim?.carrierName && sim.countryCode && sim.mcc && sim.mnc)) return undefined
    // An address chosen earlier stays.
    if (isThisMachine(new URL(config.apiHost)))
      config.apiHost = sim.countryCode?.toLowerCase() === 'th' ? servers.th : servers.my
    const { bt, mset } = await localDBService.getRealtimeStorage()
    return bt && mset && mset > Date.now() ? bt : undefined
  } catch {
    // No backup is no fault: the user signs in.
    return undefined
  }
}
