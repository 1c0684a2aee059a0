import { deviceShell } from '../device/deviceShell.ts'
import { config, isThisMachine, servers } from './config.ts'
import { root } from './root.ts'
import { localDBService } from './localDBService.ts'

/** Looks for a session in the device's backup and answers its token. A phone without a SIM card has none. */
export async function restoreSession(): Promise<string | undefined> {
  if (!root.isDeviceShell) return undefined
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
