/*
 * Runs real services on their embedded database and checks how the two live and end together: when
 * the database is killed, when it is still stopping, when the parent process ends, and when a
 * start has to be refused. The tests watch the database from outside, by its postmaster.pid, its
 * log and its locks. Each test makes its own data folder, so none relies on another's state.
 */
import { spawn } from 'node:child_process'
import { readFile, rm, symlink, writeFile } from 'node:fs/promises'
import { join } from 'node:path'
import { expect, onTestFinished, test } from 'vitest'
import { connectAlone } from '../../service/database/connectAlone.ts'
import { startEmbeddedServer } from '../../service/database/embedded.ts'
import { findFreePort } from '../startApp.ts'
import { makeFolder, provideDatabase, start } from './machines.ts'

const patience = { timeout: 60_000 }
/**
 * The first line of postmaster.pid is the process id, and parseInt stops where that line ends.
 * Rejects while the file is missing.
 */
const readPid = async (dataDir: string) =>
  Number.parseInt(await readFile(join(dataDir, 'database', 'postmaster.pid'), 'utf8'))

/**
 * Signal 0 delivers nothing: the call answers true if the process is there and throws if it is
 * gone.
 */
function isRunning(pid: number) {
  try {
    return process.kill(pid, 0)
  } catch {
    return false
  }
}

/** Whether a service holds its lock on the database; the database answers a moment before that. */
async function isLocked(dataDir: string) {
  // PostgreSQL writes its port on the fourth line and its socket folder on the fifth, which is
  // blank without a socket; the guest then comes by TCP.
  const [, , , port, host] = (await readFile(join(dataDir, 'database', 'postmaster.pid'), 'utf8')).split('\n')
  const guest = await connectAlone({
    host: host || '127.0.0.1',
    port: Number(port),
    user: 'kestrova',
    database: 'postgres',
  })
  const { rowCount } = await guest
    .query(`select from pg_locks where locktype = 'advisory' and objid = 7355608`)
    .finally(() => guest.end())
  return rowCount === 1
}

test('A database that dies under the service comes back with all that was confirmed, and with its lock', async () => {
  const env = { DATA_DIR: await makeFolder() }
  const service = await start(env)
  expect(service.said()).toMatch(/Database: .*\n.*Register the first at http:.*\/#\/CompanyRegistration/)
  const { headers } = await service.register('Gaharu')
  const countBanks = async () => (await service.send('POST', '/api/Bank/', {}, headers)).body.data?.count

  // Killed, then stopped in good order.
  for (const [round, signal] of (['SIGKILL', 'SIGINT'] as const).entries()) {
    await service.send('PUT', '/api/Bank/', { bank_code: signal, bank_name: 'Before the end' }, headers)
    const pid = await readPid(env.DATA_DIR)
    process.kill(pid, signal)
    // While the file is missing the old id is answered, so the poll goes on until a new server has
    // written its own.
    await expect.poll(() => readPid(env.DATA_DIR).catch(() => pid), patience).not.toBe(pid)
    // Round 0 expects 1 bank and round 1 expects 2: the record stored just before each signal has
    // to be there.
    await expect.poll(countBanks, patience).toBe(round + 1)
    await expect.poll(() => isLocked(env.DATA_DIR), patience).toBe(true)
    await expect(start(env)).rejects.toThrow('Another service already works on this data')
  }
  // PostgreSQL logs this when it recovers from a crash, so the first round really was no orderly
  // stop.
  expect(await readFile(join(env.DATA_DIR, 'database.log'), 'utf8')).toContain('not properly shut down')
})

test('A start waits for a database that is still stopping', async () => {
  const env = { DATA_DIR: await makeFolder() }
  // This way of stopping lets nobody in, and waits for who is there.
  const server = await startEmbeddedServer(env.DATA_DIR)
  const guest = await connectAlone(server.config)
  onTestFinished(() => guest.end())
  process.kill(await readPid(env.DATA_DIR), 'SIGTERM')
  const starting = start(env)
  // The guest may leave only after this line, which shows that the start has met the old server's
  // files.
  await expect.poll(() => readFile(join(env.DATA_DIR, 'database.log'), 'utf8'), patience).toContain('already exists')
  await guest.end()
  expect((await starting).said()).toContain('answers at')
})

test('Whoever ends `npm start` by its process id ends the service and its database', async () => {
  const DATA_DIR = await makeFolder()
  const env = { ...process.env, DATA_DIR, DATABASE_URL: '', DEMO: '0', PORT: String(await findFreePort()) }
  const npm = spawn('npm', ['start'], { cwd: join(import.meta.dirname, '..', '..'), env, stdio: 'pipe' })
  onTestFinished(() => void npm.kill('SIGKILL'))
  let said = ''
  npm.stdout.on('data', (text) => (said += text))
  await expect.poll(() => said, patience).toContain('answers at')
  // Read before the signal, since a server that stops in good order removes the file.
  const database = await readPid(DATA_DIR)
  npm.kill('SIGTERM')
  await expect.poll(() => isRunning(database), patience).toBe(false)
})

test('A start is refused where the database has gone or is unfit, and with the known password behind a proxy', async () => {
  const DATA_DIR = await makeFolder()
  await expect(start({ DATA_DIR, DEMO: '1', DEMO_PASSWORD: '', PUBLIC_URL: 'https://erp.example' })).rejects.toThrow(
    'a password that everyone knows',
  )
  await symlink(join(DATA_DIR, 'gone'), join(DATA_DIR, 'database'))
  await expect(start({ DATA_DIR })).rejects.toThrow('where no database lies')
  await rm(join(DATA_DIR, 'database'))
  await writeFile(join(DATA_DIR, 'secret.key'), '')
  await expect(start({ DATA_DIR })).rejects.toThrow('has been in use, but holds no database')

  const { env, database } = await provideDatabase()
  // PostgreSQL takes a differing encoding only with template0 as the template.
  await database.script(`create database ascii encoding 'SQL_ASCII' locale_provider libc locale 'C' template template0`)
  const DATABASE_URL = env.DATABASE_URL!.replace(/\w+$/, 'ascii')
  await expect(start({ ...env, DATABASE_URL })).rejects.toThrow('has the encoding SQL_ASCII')
})
