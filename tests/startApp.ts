import { spawn } from 'node:child_process'
import { mkdtemp } from 'node:fs/promises'
import { createServer } from 'node:net'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import type { TestProject } from 'vitest/node'
import { removeAtExit, removeData } from '../service/testing/removeData.ts'

declare module 'vitest' {
  interface ProvidedContext {
    url: string
    /** Holds the outbox where mails and text messages are read, and the data of the services that tests start. */
    dataDir: string
  }
}

/** Starts the service; `npm test` names its own copy of the product. */
export const startScript = join(
  process.env.PRODUCT_DIR ?? join(import.meta.dirname, '..'),
  'build',
  'service',
  'start.js',
)

/** Starts the built product on a data folder of its own, as a user does; all journeys share it. */
export default async function setup(project: TestProject) {
  const dataDir = await mkdtemp(join(tmpdir(), 'kestrova-journeys-'))
  const port = await findFreePort()
  const url = `http://127.0.0.1:${port}`
  const env = {
    ...process.env,
    PORT: String(port),
    DATA_DIR: dataDir,
    DATABASE_URL: '',
    PUBLIC_URL: url,
    DEMO: '1',
    DEMO_PASSWORD: 'kestrova-demo',
    SUPPORT_USERS: 'support:kestrova-support',
  }
  const service = spawn(process.execPath, [startScript], { env, stdio: ['ignore', 'pipe', 'inherit'] })
  const stop = async () => {
    const ended = new Promise((resolve) => service.on('exit', resolve))
    service.kill('SIGTERM')
    await ended
    await removeData(dataDir)
  }
  process.once('exit', () => service.kill('SIGKILL'))
  removeAtExit(dataDir)
  await new Promise<void>((resolve, reject) => {
    service.stdout!.on('data', (text) => String(text).includes('answers at') && resolve())
    service.on('exit', () => reject(new Error('The service did not start.')))
  })
  project.provide('url', url)
  project.provide('dataDir', dataDir)
  return stop
}

export const findFreePort = () =>
  new Promise<number>((resolve) => {
    const probe = createServer().listen(0, '127.0.0.1', () => {
      const { port } = probe.address() as { port: number }
      probe.close(() => resolve(port))
    })
  })
