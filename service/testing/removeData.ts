import { existsSync, readdirSync, readFileSync, realpathSync, rmSync } from 'node:fs'
import { realpath, rm } from 'node:fs/promises'
import { join } from 'node:path'

/** Removes a data folder and its database, to which the folder may only point. */
export async function removeData(dataDir: string): Promise<void> {
  await rm(await realpath(join(dataDir, 'database')), { recursive: true, force: true })
  await rm(dataDir, { recursive: true, force: true })
}

/**
 * Removes a data folder, with those that tests have made in it, as this process exits. After Ctrl-C the test runner waits
 * for nothing that takes its time.
 */
export function removeAtExit(dataDir: string): void {
  process.once('exit', () => {
    if (!existsSync(dataDir)) return
    const inside = readdirSync(dataDir).map((name) => join(dataDir, name))
    for (const folder of [dataDir, ...inside]) {
      const database = join(folder, 'database')
      if (existsSync(database)) removeDatabase(realpathSync(database))
    }
    rmSync(dataDir, { recursive: true, force: true, maxRetries: 5 })
  })
}

function removeDatabase(folder: string) {
  const note = join(folder, 'postmaster.pid')
  try {
    process.kill(Number.parseInt(readFileSync(note, 'utf8')), 'SIGQUIT')
    // It takes its note away last.
    for (let turn = 0; turn < 100 && existsSync(note); turn++)
      Atomics.wait(new Int32Array(new SharedArrayBuffer(4)), 0, 0, 50)
  } catch {
    // It has ended already.
  }
  rmSync(folder, { recursive: true, force: true, maxRetries: 5 })
}
