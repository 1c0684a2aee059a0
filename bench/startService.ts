import { type ChildProcess, spawn } from 'node:child_process'
import { readFile, realpath, rm } from 'node:fs/promises'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import pg from 'pg'

export interface BenchService {
  url: string
  /** Headers of a signed-in demo user, of the first company or of the one at that place. */
  signIn(login: string, company?: number): Promise<Record<string, string>>
  /** Works on the first company's tables directly, where the service would take too long. */
  inDatabase<T>(work: (client: pg.Client) => Promise<T>): Promise<T>
  /** Memory of the service process in megabytes, without the database. */
  memory(): Promise<number>
  /** Ends the service, starts it again as a user does, and answers how many seconds it took until the first answer. */
  restart(): Promise<number>
  stop(): Promise<void>
}

const project = join(import.meta.dirname, '..', '..')

/** Starts the built service on a data folder of its own. */
export async function startService(port = Number(process.env.PORT ?? 8190)): Promise<BenchService> {
  const dataDir = join(tmpdir(), `kestrova-bench-${process.pid}`)
  const url = `http://127.0.0.1:${port}`
  const env = {
    ...process.env,
    PORT: String(port),
    HOST: '127.0.0.1',
    DATA_DIR: dataDir,
    DATABASE_URL: '',
    DEMO: '1',
    DEMO_PASSWORD: 'kestrova-demo',
  }
  let service = await launch(env)
  return {
    url,
    async signIn(login, company = 0) {
      const { companies } = (await (await fetch(`${url}/public/api/Companies/DEMO`)).json()) as {
        companies: { id: number }[]
      }
      const id = companies[company]!.id
      const body = new URLSearchParams({
        grant_type: 'client_credentials',
        client_id: String(id),
        client_secret: `${login}:kestrova-demo`,
      })
      const reply = (await (await fetch(`${url}/oauth/token`, { method: 'POST', body })).json()) as {
        access_token: string
      }
      return { Authorization: `Bearer ${id}:${reply.access_token}` }
    },
    async inDatabase(work) {
      const client = new pg.Client({ host: `${dataDir}/database`, user: 'kestrova', database: 'postgres' })
      await client.connect()
      const { rows } = await client.query('select schema from kestrova.companies order by id limit 1')
      await client.query(`set search_path to ${rows[0].schema}, public`)
      return work(client).finally(() => client.end())
    },
    async memory() {
      // The script that starts the service stays as its parent.
      const child = await readFile(`/proc/${service.pid}/task/${service.pid}/children`, 'utf8').catch(() => '')
      const status = await readFile(`/proc/${child.trim()}/status`, 'utf8').catch(() => '')
      return Number(/VmRSS:\s+(\d+)/.exec(status)?.[1]) / 1024
    },
    async restart() {
      await end(service)
      const start = performance.now()
      service = await launch(env)
      await fetch(url)
      return (performance.now() - start) / 1000
    },
    async stop() {
      await end(service)
      // The data folder may only point to the database's own.
      await rm(await realpath(join(dataDir, 'database')), { recursive: true, force: true })
      await rm(dataDir, { recursive: true, force: true })
    },
  }
}

/** Does what `npm start` does, until it says that the service answers. */
async function launch(env: NodeJS.ProcessEnv): Promise<ChildProcess> {
  const started = spawn(process.execPath, [join(project, 'scripts', 'start.mjs')], {
    cwd: project,
    env,
    stdio: ['ignore', 'pipe', 'inherit'],
  })
  await new Promise<void>((resolve, reject) => {
    started.stdout.on('data', (text) => String(text).includes('answers at') && resolve())
    started.on('exit', () => reject(new Error('The service did not start.')))
  })
  return started
}

/** Its output closes once the last process behind it has gone. */
async function end(service: ChildProcess) {
  const closed = new Promise((resolve) => service.on('close', resolve))
  service.kill('SIGTERM')
  await closed
}
