import { deviceShell } from '../../device/deviceShell.ts'
import type { SimInfo } from '../../device/DeviceShellService.ts'

/** The phone's SIM card; nothing when it has none. A phone that can't tell is taken to have one. */
export async function readSim(): Promise<SimInfo | undefined> {
  const sim = await deviceShell.getSimInfo()
  return sim?.isUntold || sim?.countryCode || sim?.mcc || sim?.mnc ? sim : undefined
}
