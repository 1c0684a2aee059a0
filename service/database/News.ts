import { setTimeout as pause } from 'node:timers/promises'
import type pg from 'pg'
import { connectAlone } from './connectAlone.ts'
import { type Sql, sql } from './sql.ts'

/** What services remember, and so must tell each other of. */
type Topic = 'companies' | 'sessions'

/** Gets what has changed; nothing when anything may have, since the connection was lost. */
type Hearer = (subject?: string) => void

/** A statement that tells every service on this database of a change, once its transaction is stored. */
export const announce = (topic: Topic, subject = ''): Sql => sql`select pg_notify('kestrova', ${`${topic}:${subject}`})`

/** What the services on one database tell each other. */
export class News {
  readonly #config: pg.ClientConfig
  readonly #hearers: [Topic, Hearer][] = []
  #client?: pg.Client
  #isClosed = false

  constructor(config: pg.ClientConfig) {
    this.#config = config
  }

  /** While this is false, changes go unnoticed and nothing may be remembered. */
  get isHeard(): boolean {
    return Boolean(this.#client)
  }

  on(topic: Topic, hear: Hearer): void {
    this.#hearers.push([topic, hear])
  }

  /** Listens from now on, and again whenever the connection was lost. */
  async listen(): Promise<void> {
    if (this.#client) return
    const client = await connectAlone({ ...this.#config, query_timeout: 3000 })
    client.on('notification', ({ payload = '' }) => {
      const [topic, subject] = payload.split(':')
      for (const [wanted, hear] of this.#hearers) if (wanted === topic) hear(subject)
    })
    await client.query('listen kestrova').catch(async (error: unknown) => {
      await client.end()
      throw error
    })
    if (this.#isClosed) return client.end()
    client.once('end', () => void this.#listenAgain())
    this.#client = client
    void this.#probe(client)
  }

  /** A line that is cut on the way tells nobody, so it is tried every second. */
  async #probe(client: pg.Client) {
    while (this.#client === client) {
      await client.query('select').catch(() => client.end())
      await pause(1000, undefined, { ref: false })
    }
  }

  async #listenAgain() {
    this.#client = undefined
    if (this.#isClosed) return
    this.#doubtAll()
    while (!this.#client && !this.#isClosed) await this.listen().catch(() => pause(250))
    if (this.#client) this.#doubtAll()
  }

  #doubtAll() {
    for (const [, hear] of this.#hearers) hear()
  }

  async close(): Promise<void> {
    this.#isClosed = true
    await this.#client?.end()
  }
}
