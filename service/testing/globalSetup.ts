import { mkdtemp } from 'node:fs/promises'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import type { TestProject } from 'vitest/node'
import { readSettings } from '../core/settings.ts'
import { createService } from '../createService.ts'
import { Database } from '../database/database.ts'
import { startEmbeddedServer } from '../database/embedded.ts'
import { addDemoCompanies } from '../demo/addDemoCompanies.ts'
import { removeAtExit, removeData } from './removeData.ts'

declare module 'vitest' {
  interface ProvidedContext {
    databaseHost: string
    databasePort: number
    /** Holds what the tests store in files. */
    dataDir: string
  }
}

/** Makes one database with the demo companies; every test file works on a copy of it. */
export default async function setup(project: TestProject) {
  await build()
  const folder = await mkdtemp(join(tmpdir(), 'kestrova-test-'))
  removeAtExit(folder)
  const server = await startEmbeddedServer(folder)
  const stop = async () => {
    await server.stop()
    await removeData(folder)
  }
  // After a failure here the runner calls nothing that would stop the server.
  await seed(server.config, folder).catch(async (failure: unknown) => {
    // It may also stumble over the failure's stack, and then hides what it says.
    console.error(String(failure))
    await stop()
    throw failure
  })
  project.provide('databaseHost', String(server.config.host))
  project.provide('databasePort', Number(server.config.port))
  project.provide('dataDir', folder)
  return stop
}

/** The processes beside the service run only what has been built. */
async function build() {
  const { alone, buildService } = await import(join(import.meta.dirname, '..', '..', 'scripts', 'prepare.mjs'))
  await alone(buildService)
}

async function seed(config: ConstructorParameters<typeof Database>[0], folder: string) {
  const admin = new Database(config)
  const database = new Database({ ...config, database: 'demo' })
  try {
    await admin.script('create database demo')
    await addDemoCompanies(await createService(readSettings({ DATA_DIR: folder }), database), 0.05)
  } finally {
    await Promise.all([database.close(), admin.close()])
  }
}
