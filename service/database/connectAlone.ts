import pg from 'pg'

/**
 * Lets the database find within a minute that a service's machine is gone, also with a reply on its way: a dead service
 * still holds its locks, so its companies could sell nothing for hours. As a statement, since poolers refuse it at the
 * start of a connection.
 */
export const noticeDeath = (client: pg.ClientBase): Promise<unknown> =>
  client
    .query(
      `set tcp_keepalives_idle = 15; set tcp_keepalives_interval = 10; set tcp_keepalives_count = 3;
      set tcp_user_timeout = 45000`,
    )
    .catch(() => {})

/** A connection outside the pool, for locks and listening. Its loss fails its statements and tells 'end', no more. */
export async function connectAlone(config: pg.ClientConfig): Promise<pg.Client> {
  const client = new pg.Client({ connectionTimeoutMillis: 10_000, keepAlive: true, ...config })
  client.on('error', () => {})
  await client.connect().catch(async (error: unknown) => {
    await client.end()
    throw error
  })
  await noticeDeath(client)
  return client
}
