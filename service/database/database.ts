import pg from 'pg'
import { connectAlone, noticeDeath } from './connectAlone.ts'
import { Presence } from './Presence.ts'
import { News } from './News.ts'
import { Shares } from './Shares.ts'
import { quote, type Sql, sql } from './sql.ts'

/** One company's data inside one transaction. */
export interface Db {
  rows<Row = Record<string, unknown>>(query: Sql): Promise<Row[]>
  /** The first row, if any. */
  row<Row = Record<string, unknown>>(query: Sql): Promise<Row | undefined>
  /** Number of rows changed. */
  run(query: Sql): Promise<number>
  /** Sends a last statement together with the commit, so that nobody waits longer for what this transaction holds. */
  atEnd(query: Sql): void
  /** Runs once the transaction is on disk; never when it is undone. */
  afterCommit(work: () => void): void
}

/** The database was lost between a commit and its answer. */
export class UnknownFate extends Error {}

/** What must be done before a schema is used, and its run while one is under way. */
interface Preparation {
  prepare: () => Promise<unknown>
  run?: Promise<unknown>
}

/** What the database answers to the one of two waiting transactions that it undoes. */
const deadlock = '40P01'

export class Database {
  readonly news: News
  readonly #config: pg.ClientConfig
  readonly #pool: pg.Pool
  readonly #shares: Shares
  readonly #presence = new Presence()
  readonly #preparations = new Map<string, Preparation>()
  #lastRebuilding: Promise<unknown> = Promise.resolve()

  constructor({ max = 32, ...config }: pg.PoolConfig) {
    this.news = new News(config)
    this.#config = config
    this.#shares = new Shares(max)
    // A few connections outlast a pause: a new one must first learn the tables, which takes longer than saving a bill.
    this.#pool = new pg.Pool({
      max,
      min: Math.min(max, 4),
      // What one has learnt of a thousand companies' tables, it keeps: 250 MB.
      maxUses: 5000,
      ...config,
      types: { getTypeParser },
      pipeline: true,
    } as pg.PoolConfig)
    this.#pool.on('error', () => {}) // a lost idle connection is replaced at the next use
    // One lost in use fails its own statements; without a listener it would end the service.
    this.#pool.on('connect', (client) => {
      client.on('error', () => {})
      void noticeDeath(client)
    })
  }

  /**
   * Runs work in one transaction whose tables are those of the schema. An error undoes it whole. With `user`, who has
   * much to do holds up neither other companies nor his colleagues.
   */
  async transaction<T>(schema: string, work: (db: Db) => Promise<T>, user?: number): Promise<T> {
    for (let waiting = this.#preparations.get(schema); waiting; waiting = this.#preparations.get(schema))
      await (waiting.run ??= this.#prepare(schema, waiting))
    return this.#run(schema, work, user)
  }

  async #prepare(schema: string, waiting: Preparation) {
    try {
      await waiting.prepare()
      this.#forget(schema, waiting)
    } finally {
      waiting.run = undefined
    }
  }

  #forget(schema: string, done: Preparation) {
    if (this.#preparations.get(schema) === done) this.#preparations.delete(schema)
  }

  /** Puts work off until a schema is first used; its transactions wait for it. What fails is tried again by the next. */
  beforeUse(schema: string, prepare: () => Promise<unknown>): void {
    this.#preparations.set(schema, { prepare })
  }

  /** Whether such work is still to be done or to be ended, so that a transaction of the schema would wait. */
  isPutOff(schema: string): boolean {
    return this.#preparations.has(schema)
  }

  /** Does such work at once. When it fails, what was put off still is, and the schema is used as before. */
  async beforeOthers<T>(schema: string, work: () => Promise<T>): Promise<T> {
    const putOff = this.#preparations.get(schema)
    const done = work()
    const preparation: Preparation = { prepare: work, run: done.catch(() => {}) }
    this.#preparations.set(schema, preparation)
    try {
      return await done
    } catch (error) {
      if (putOff) this.#preparations.set(schema, putOff)
      throw error
    } finally {
      this.#forget(schema, preparation)
    }
  }

  /** One of the transactions of such work, for which all others of the schema wait. */
  ahead<T>(schema: string, work: (db: Db) => Promise<T>): Promise<T> {
    return this.#run(schema, work)
  }

  /**
   * A transaction that makes, changes or drops a schema's tables. It holds a thousand locks, and the database has room
   * for few times that, so of all services only one runs at a time.
   */
  rebuild<T>(schema: string, work: (db: Db) => Promise<T>): Promise<T> {
    const done = this.#lastRebuilding.then(() =>
      this.#run(schema, async (db) => {
        await db.run(sql`select pg_advisory_xact_lock(hashtext('kestrova rebuild'))`)
        return work(db)
      }),
    )
    this.#lastRebuilding = done.catch(() => {})
    return done
  }

  /** Runs a job while no other service runs one of that name. The lock ends with its connection, so also by a kill. */
  async alone<T>(job: string, work: () => Promise<T>): Promise<T> {
    const keeper = await connectAlone(this.#config)
    try {
      await keeper.query('select pg_advisory_lock(hashtext($1))', [`kestrova ${job}`])
      return await work()
    } finally {
      await keeper.end()
    }
  }

  async #run<T>(schema: string, work: (db: Db) => Promise<T>, user?: number): Promise<T> {
    for (let attempt = 1; ; attempt++) {
      try {
        return await this.#shares.run(() => this.#runOnce(schema, work), schema, user?.toString())
      } catch (error) {
        // Of two transactions that wait for each other the database undoes one, which then finds its way free.
        if ((error as { code?: string }).code !== deadlock || attempt === 5) throw error
      }
    }
  }

  #runOnce<T>(schema: string, work: (db: Db) => Promise<T>): Promise<T> {
    return this.#presence.watch(() => this.#runIn(schema, work))
  }

  async #runIn<T>(schema: string, work: (db: Db) => Promise<T>): Promise<T> {
    const client = await this.#pool.connect()
    const last: Sql[] = []
    const after: (() => void)[] = []
    let result: T
    let broken: Error | undefined
    try {
      // Sent with the first statement of the work, so opening costs no round trip of its own.
      const begun = send(client, `begin; set local search_path to ${quote(schema)}, public`)
      begun.catch(() => {})
      result = await work(dbOf(client, last, after))
      await begun
      const written = Promise.all(last.map((query) => send(client, query.toQuery())))
      written.catch(() => {})
      const { command } = await commit(client)
      await written
      if (command !== 'COMMIT')
        throw new Error('The work went on after a statement had failed, so nothing of it is stored.')
    } catch (error) {
      await client.query('rollback').catch((lost: Error) => {
        broken = lost
      })
      throw error
    } finally {
      client.release(broken)
    }
    for (const follow of after) follow()
    return result
  }

  /** Runs a script of the service's own outside any company. */
  async script(text: string): Promise<void> {
    await this.#pool.query(text)
  }

  async rows<Row>(query: Sql): Promise<Row[]> {
    return this.#presence.watch(async () => (await this.#pool.query(query.toQuery())).rows as Row[])
  }

  /** True once the service has begun to let go of it. */
  get isClosed(): boolean {
    return this.#pool.ending
  }

  async close(): Promise<void> {
    await Promise.all([this.#pool.end(), this.news.close()])
  }
}

/**
 * Sends a statement with all others of the same moment in one write. One for each would call the system and wake the
 * database as often.
 */
function send(client: pg.PoolClient, query: string | pg.QueryConfig): Promise<pg.QueryResult> {
  const { stream } = (client as unknown as pg.Client).connection
  stream.cork()
  process.nextTick(() => stream.uncork())
  return client.query(query)
}

/** A commit that the database didn't answer, or answered by going down, may have been carried out all the same. */
const commit = (client: pg.PoolClient) =>
  send(client, 'commit').catch((cause: Error & { severity?: string; code?: string }) => {
    throw cause.severity === 'ERROR' && !cause.code?.startsWith('57')
      ? cause
      : new UnknownFate(cause.message, { cause })
  })

function dbOf(client: pg.PoolClient, last: Sql[], after: (() => void)[]): Db {
  const query = (piece: Sql) => send(client, piece.toQuery())
  return {
    rows: async <Row>(piece: Sql) => (await query(piece)).rows as Row[],
    row: async <Row>(piece: Sql) => (await query(piece)).rows[0] as Row | undefined,
    run: async (piece) => (await query(piece)).rowCount ?? 0,
    atEnd: (piece) => void last.push(piece),
    afterCommit: (work) => void after.push(work),
  }
}

const { builtins } = pg.types
/** Numbers arrive as numbers, points in time as ISO text in UTC; dates and times stay the texts that they are. */
const parsers = new Map<number, (text: string) => unknown>([
  [builtins.INT8, Number],
  [builtins.NUMERIC, Number],
  [builtins.DATE, String],
  [builtins.TIME, String],
  [builtins.TIMESTAMPTZ, (text) => new Date(text).toJSON() ?? readOldInstant(text)],
])
/** Before standard time a zone's offset has seconds, which `Date` doesn't read. */
const readOldInstant = (text: string) => (pg.types.getTypeParser(builtins.TIMESTAMPTZ)(text) as Date).toISOString()
const getTypeParser = (oid: number, format?: 'text' | 'binary') =>
  (format !== 'binary' && parsers.get(oid)) || pg.types.getTypeParser(oid, format as 'text')
