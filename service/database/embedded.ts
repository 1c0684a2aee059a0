import { spawn } from 'node:child_process'
import { randomUUID } from 'node:crypto'
import { chown, mkdir, open, readFile, rmdir } from 'node:fs/promises'
import { createServer } from 'node:net'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { setTimeout as pause } from 'node:timers/promises'
import { connectAlone } from './connectAlone.ts'
import { exists, type Place, placeDatabase } from './placeDatabase.ts'

/** The service's own PostgreSQL server. */
export interface EmbeddedServer {
  config: Address
  /** Holds its files. */
  folder: string
  stop: () => Promise<void>
}

interface Address {
  /** The folder of its socket, where the system has such. */
  host: string
  port: number
  user: string
  database: string
}

const account = { user: 'kestrova', database: 'postgres' }
const loopback = '127.0.0.1'
/** Milliseconds that a server may take to stop or to recover. */
const patience = 120_000

const options = {
  unix_socket_permissions: '0700',
  max_connections: 100,
  // Together with the connections: room for one dump to lock the tables and sequences of 200 companies.
  max_locks_per_transaction: 1024,
  shared_buffers: '256MB',
  work_mem: '16MB',
  maintenance_work_mem: '128MB',
  max_wal_size: '2GB',
  random_page_cost: 1.1,
  jit: 'off',
  timezone: 'UTC',
  // Starts, stops and crashes; no statements and no rows, which may hold secrets.
  log_min_messages: 'log',
  log_min_error_statement: 'panic',
  log_error_verbosity: 'terse',
  log_checkpoints: 'off',
  log_timezone: 'UTC',
}

/**
 * Starts the database server that belongs to a data folder, or adopts one that is running. One that is stopping or
 * recovering is waited for. After a server's death its `former` address is taken again.
 */
export async function startEmbeddedServer(dataDir: string, former?: Address): Promise<EmbeddedServer> {
  const place = await placeDatabase(dataDir)
  const { folder } = place
  const log = join(dataDir, 'database.log')
  let address = former
  for (const until = Date.now() + patience; Date.now() < until; await pause(500)) {
    const running = await readRunning(folder)
    if (running && (await answers(running.config)))
      return { config: running.config, folder, stop: () => stopProcess(running.pid, folder, running.config) }
    address ??= await chooseAddress(place)
    const pid = await launch(place, address, log)
    const config = address
    if (pid) return { config, folder, stop: () => stopProcess(pid, folder, config) }
    // The server itself knows best whether another one still holds its folder; any other fault won't pass.
    if (!running) break
  }
  const lines = (await readFile(log, 'utf8')).trim().split('\n')
  const reason = lines.findLast((line) => /\b(FATAL|PANIC):/.test(line)) ?? lines.at(-1)
  throw new Error(`The database did not start. The last reason in ${log}:\n${reason}`)
}

/** The new server's process once it answers; nothing when it ends instead. */
async function launch({ folder, postgres, user }: Place, address: Address, log: string) {
  const isSocket = address.host !== loopback
  const flags = Object.entries({
    ...options,
    port: address.port,
    listen_addresses: isSocket ? '' : loopback,
    unix_socket_directories: isSocket ? address.host : '',
  }).flatMap(([option, value]) => ['-c', `${option}=${value}`])
  const output = await open(log, 'a', 0o600)
  const server = spawn(postgres, ['-D', folder, ...flags], {
    ...user,
    cwd: '/',
    detached: true,
    stdio: ['ignore', 'ignore', output.fd],
  })
  let hasEnded = false
  for (const event of ['exit', 'error']) server.on(event, () => (hasEnded = true))
  server.unref()
  await output.close()
  for (; !hasEnded; await pause(25))
    if ((await readRunning(folder))?.pid === server.pid && (await answers(address))) return server.pid
  return undefined
}

async function chooseAddress({ folder, user }: Place): Promise<Address> {
  if (process.platform === 'win32') return { host: loopback, port: await findFreePort(), ...account }
  if (folder.length < 80) return { host: folder, port: 5432, ...account }
  // Socket addresses hold about 100 characters; a deep data folder gets a short one instead.
  const host = join(tmpdir(), `kestrova-${randomUUID().slice(0, 8)}`)
  await mkdir(host, { mode: 0o700 })
  if (user) await chown(host, user.uid, user.gid)
  return { host, port: 5432, ...account }
}

/** What a server tells of itself in its folder; a killed one leaves that behind. */
async function readRunning(folder: string) {
  const lines = (await readFile(join(folder, 'postmaster.pid'), 'utf8').catch(() => '')).split('\n')
  const [pid, , , port, socketFolder] = lines
  if (!pid || !port) return undefined
  return { pid: Number(pid), config: { host: socketFolder || loopback, port: Number(port), ...account } }
}

const answers = (address: Address) =>
  connectAlone(address).then(
    (client) => client.end().then(() => true),
    () => false,
  )

/** Asks the server to end all connections and write everything out, and waits until it has. */
async function stopProcess(pid: number, folder: string, { host }: Address) {
  if (isAlive(pid)) process.kill(pid, 'SIGINT')
  const until = Date.now() + patience
  while (Date.now() < until && isAlive(pid) && (await exists(join(folder, 'postmaster.pid')))) await pause(25)
  // The short folder that was made for its socket, empty now.
  if (host !== folder && host !== loopback) await rmdir(host).catch(() => {})
}

function isAlive(pid: number) {
  try {
    process.kill(pid, 0)
    return true
  } catch (error) {
    return (error as NodeJS.ErrnoException).code === 'EPERM'
  }
}

const findFreePort = () =>
  new Promise<number>((resolve) => {
    const probe = createServer().listen(0, '127.0.0.1', () => {
      const { port } = probe.address() as { port: number }
      probe.close(() => resolve(port))
    })
  })
