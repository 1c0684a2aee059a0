import { deviceShell } from '../../device/deviceShell.ts'
import type { SimInfo } from '../../device/DeviceShellService.ts'

/** The phone's SIM card; nothing when it tells no country and no network. */
export async function readSim(): Promise<SimInfo | undefined> {
  const sim = await deviceShell.getSimInfo()
  return sim?.countryCode || sim?.mcc || sim?.mnc ? sim : undefined
}
