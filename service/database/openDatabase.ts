import { setTimeout as pause } from 'node:timers/promises'
import type pg from 'pg'
import { logFault } from '../core/logFault.ts'
import type { Settings } from '../core/settings.ts'
import { connectAlone } from './connectAlone.ts'
import { Database } from './database.ts'
import { startEmbeddedServer } from './embedded.ts'

export interface OpenDatabase {
  database: Database
  /** Where it lies, in words without a password. */
  place: string
  close: () => Promise<void>
}

interface Options {
  /** May work beside the service that holds the embedded database, as a backup does. */
  isGuest?: boolean
  /** Told when the embedded database has ended and can't be had again. */
  onLost?: (reason: Error) => void
}

/** Opens the database that the settings name, which services may share, else the embedded one, which has one service. */
export function openDatabase(
  { databaseUrl, dataDir }: Pick<Settings, 'databaseUrl' | 'dataDir'>,
  options: Options = {},
): Promise<OpenDatabase> {
  return databaseUrl ? openGiven({ connectionString: databaseUrl }) : openEmbedded(dataDir, options)
}

async function openGiven(config: pg.ClientConfig): Promise<OpenDatabase> {
  const client = await connectAlone(config).catch((error: NodeJS.ErrnoException) => {
    throw new Error(`The database can't be reached: ${error.message || error.code}`)
  })
  const { rows } = await client.query(
    `select current_setting('server_version_num')::integer as version, current_setting('server_encoding') as encoding`,
  )
  await client.end()
  const { version, encoding } = rows[0]
  if (version < 150_000) throw new Error('The database is older than PostgreSQL 15.')
  // What a server gets that was set up without a language; such texts are neither searched nor cut rightly.
  if (encoding !== 'UTF8')
    throw new Error(
      `The database has the encoding ${encoding}. Make one by: create database kestrova encoding 'UTF8' template template0`,
    )
  const database = new Database(config)
  return { database, place: `"${client.database}" on ${client.host}:${client.port}`, close: () => database.close() }
}

const taken = 'Another service already works on this data. Stop it first, or set DATA_DIR to another folder.'

async function openEmbedded(dataDir: string, { isGuest, onLost }: Options): Promise<OpenDatabase> {
  let server = await startEmbeddedServer(dataDir)
  let keeper = await takeLock(server.config)
  if (!keeper && !isGuest) throw new Error(taken)
  const database = new Database(server.config)
  let recovery: Promise<void> | undefined

  const watch = () =>
    keeper?.once('end', () => {
      if (!database.isClosed) recovery = recover().catch(onLost)
    })
  const recover = async () => {
    logFault('The database has ended and is started again; database.log may tell why')
    keeper = undefined
    for (let attempt = 1; !keeper; attempt++) {
      try {
        server = await startEmbeddedServer(dataDir, server.config)
        keeper = await takeLock(server.config)
        if (!keeper) throw new Error(taken)
      } catch (error) {
        // A server that is going down may answer once more.
        if (attempt === 3) throw error
        await pause(500)
      }
    }
    watch()
  }
  watch()

  const close = async () => {
    await database.close()
    await recovery
    // Under the lock, so that no other service adopts a server that is about to stop.
    if (keeper) await server.stop()
    await keeper?.end()
  }
  return { database, place: server.folder, close }
}

/** The connection that holds the lock, if it was free. It lives as long as that, so a killed service leaves none. */
async function takeLock(config: pg.ClientConfig): Promise<pg.Client | undefined> {
  const client = await connectAlone(config)
  const { rows } = await client.query('select pg_try_advisory_lock(7355608) as is_free')
  if (rows[0].is_free) return client
  await client.end()
  return undefined
}
