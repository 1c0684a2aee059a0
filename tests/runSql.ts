import pg from 'pg'
import { inject } from 'vitest'
import { startEmbeddedServer } from '../service/database/embedded.ts'

/** Runs a statement in the database of the journeys' service, for what no person can bring about. */
export async function runSql(text: string, values: unknown[] = []): Promise<Record<string, unknown>[]> {
  const database = new pg.Client((await startEmbeddedServer(inject('dataDir'))).config)
  await database.connect()
  try {
    return (await database.query(text, values)).rows
  } finally {
    await database.end()
  }
}
