import { realpath, rm } from 'node:fs/promises'
import { join } from 'node:path'

/** Removes a data folder and its database, to which the folder may only point. */
export async function removeData(dataDir: string): Promise<void> {
  await rm(await realpath(join(dataDir, 'database')), { recursive: true, force: true })
  await rm(dataDir, { recursive: true, force: true })
}
