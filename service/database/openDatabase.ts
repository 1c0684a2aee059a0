import type { Settings } from '../core/settings.ts'
import { Database } from './database.ts'
import { startEmbeddedServer } from './embedded.ts'

/** Opens the database that the settings name, else the service's own; a second service on the same data is refused. */
export async function openDatabase(
  settings: Pick<Settings, 'databaseUrl' | 'dataDir'>,
): Promise<{ database: Database; close: () => Promise<void> }> {
  const server = settings.databaseUrl ? undefined : await startEmbeddedServer(settings.dataDir)
  const database = new Database(server?.config ?? { connectionString: settings.databaseUrl })
  // The lock lives as long as its connection, so a killed service leaves none behind.
  const keeper = await database.connect().catch((error: NodeJS.ErrnoException) => {
    throw new Error(`The database can't be reached: ${error.message || error.code}`)
  })
  const { rows } = await keeper.query(
    `select pg_try_advisory_lock(7355608) as is_free, current_setting('server_version_num')::integer >= 150000 as is_known`,
  )
  const refusal = !rows[0].is_known
    ? 'The database is older than PostgreSQL 15.'
    : !rows[0].is_free &&
      'Another service already works on this data. Stop it first, or set DATA_DIR to another folder.'
  if (refusal) {
    keeper.release()
    await database.close()
    throw new Error(refusal)
  }
  const close = async () => {
    keeper.release()
    await database.close()
    await server?.stop()
  }
  return { database, close }
}
