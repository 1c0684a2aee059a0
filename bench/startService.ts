import { type ChildProcess, spawn } from 'node:child_process'
import { readFile, realpath, rm } from 'node:fs/promises'
import { tmpdir } from 'node:os'
import { join } from 'node:path'

export interface BenchService {
  url: string
  dataDir: string
  process: ChildProcess
  /** Headers of a signed-in demo user. */
  signIn(login: string): Promise<Record<string, string>>
  /** Memory of the service process in megabytes, without the database. */
  memory(): Promise<number>
  stop(): Promise<void>
}

/** Starts the built service on a data folder of its own. */
export async function startService(port = 8190): Promise<BenchService> {
  const dataDir = join(tmpdir(), `kestrova-bench-${process.pid}`)
  const url = `http://127.0.0.1:${port}`
  const service = spawn(process.execPath, [join(import.meta.dirname, '..', 'service', 'start.js')], {
    env: { ...process.env, PORT: String(port), HOST: '127.0.0.1', DATA_DIR: dataDir, DATABASE_URL: '', DEMO: '1', DEMO_PASSWORD: 'kestrova-demo' },
    stdio: ['ignore', 'pipe', 'inherit'],
  })
  await new Promise<void>((resolve, reject) => {
    service.stdout!.on('data', (text) => String(text).includes('answers at') && resolve())
    service.on('exit', () => reject(new Error('The service did not start.')))
  })
  return {
    url,
    dataDir,
    process: service,
    async signIn(login) {
      const { companies } = (await (await fetch(`${url}/public/api/Companies/DEMO`)).json()) as { companies: { id: number }[] }
      const id = companies[0]!.id
      const body = new URLSearchParams({ grant_type: 'client_credentials', client_id: String(id), client_secret: `${login}:kestrova-demo` })
      const reply = (await (await fetch(`${url}/oauth/token`, { method: 'POST', body })).json()) as { access_token: string }
      return { Authorization: `Bearer ${id}:${reply.access_token}` }
    },
    async memory() {
      const status = await readFile(`/proc/${service.pid}/status`, 'utf8').catch(() => '')
      return Number(/VmRSS:\s+(\d+)/.exec(status)?.[1] ?? 0) / 1024
    },
    async stop() {
      const ended = new Promise((resolve) => service.on('exit', resolve))
      service.kill('SIGTERM')
      await ended
      // The data folder may only point to the database's own.
      await rm(await realpath(join(dataDir, 'database')), { recursive: true, force: true })
      await rm(dataDir, { recursive: true, force: true })
    },
  }
}
