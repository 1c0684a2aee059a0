import { deviceShell } from '../../device/deviceShell.ts'
import { randomText } from '../../core/randomText.ts'
import { root } from '../../core/root.ts'
import { localDBService } from '../../core/localDBService.ts'
import type { SimInfo } from '../../device/DeviceShellService.ts'

/** The phone's SIM card; nothing when it has none. A phone that can't tell is taken to have one. */
export async function readSim(): Promise<SimInfo | undefined> {
  const sim = await deviceShell.getSimInfo()
  return sim?.isUntold || sim?.countryCode || sim?.mcc || sim?.mnc ? sim : undefined
}

/**
 * The serial under which this phone is bound: one in all companies, so that a binding in one leaves the others good. A
 * phone that was never bound gets its card's, where it tells it, or a new one.
 */
export const findSerial = async (sim: SimInfo): Promise<string> =>
  (await localDBService.getSerialNumber()) || (root.Android && sim.simSerialNumber) || randomText(20)
