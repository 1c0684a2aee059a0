import { config } from './config.ts'
import { localDBService } from './localDBService.ts'
import { root } from './root.ts'

/** Asks another server from now on. Its companies have numbers of its own, so those that are known here go. */
export async function changeServer(address: string): Promise<void> {
  if (address === config.apiHost) return
  await localDBService.deleteAllCompanies()
  config.apiHost = address
}

/** A link leads to the server that it names, whichever was asked last. An app is at home at none. */
export async function askServerOfPage(): Promise<void> {
  if (!root.isDeviceShell) await changeServer(location.origin)
}
