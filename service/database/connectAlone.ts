import pg from 'pg'

/** A connection outside the pool, for locks and listening. Its loss fails its statements and tells 'end', no more. */
export async function connectAlone(config: pg.ClientConfig): Promise<pg.Client> {
  const client = new pg.Client({ connectionTimeoutMillis: 10_000, keepAlive: true, ...config })
  client.on('error', () => {})
  await client.connect().catch(async (error: unknown) => {
    await client.end()
    throw error
  })
  return client
}
