import type { Settings } from '../core/settings.ts'
import { Database } from './database.ts'
import { startEmbeddedServer } from './embedded.ts'

/** Opens the database that the settings name, else the service's own; a second service on the same data is refused. */
export async function openDatabase(settings: Pick<Settings, 'databaseUrl' | 'dataDir'>): Promise<{ database: Database; close: () => Promise<void> }> {
  const server = settings.databaseUrl ? undefined : await startEmbeddedServer(settings.dataDir)
  const database = new Database(server?.config ?? { connectionString: settings.databaseUrl })
  // The lock lives as long as its connection, so a killed service leaves none behind.
  const keeper = await database.connect()
  keeper.on('error', () => {})
  const { rows } = await keeper.query('select pg_try_advisory_lock(7355608) as is_free')
  if (!rows[0].is_free) {
    keeper.release()
    await database.close()
    throw new Error('Another service already works on this data. Stop it first, or set DATA_DIR to another folder.')
  }
  const close = async () => {
    keeper.release()
    await database.close()
    await server?.stop()
  }
  return { database, close }
}
