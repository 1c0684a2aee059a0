/*
 * Serves reading, searching, exporting and saving for the tables of the dictionary through one set
 * of routes. Each route goes through the same steps in `add`: find the table, demand a session,
 * refuse writes the table leaves to other calls, match the keys, then run the work inside
 * `runCall`. Bulk creation adds its own path, storing records in lots and tracing a refusal back
 * to the record that caused it.
 */
import type { FastifyError, FastifyInstance, FastifyRequest } from 'fastify'
import { tableOf, tables } from '../../common/dictionary/dictionary.ts'
import type { Table } from '../../common/dictionary/table.ts'
import { type AppError, malformed } from '../core/appError.ts'
import type { Call, Row, Service } from '../core/call.ts'
import { readJson } from '../core/readJson.ts'
import { sql } from '../database/sql.ts'
import { getOptions } from '../entities/getOptions.ts'
import { exportRows, getRow, search } from '../entities/read.ts'
import { isRecord } from '../entities/readInput.ts'
import { ruleOf } from '../entities/rules.ts'
import { create, createAll, remove, update } from '../entities/save.ts'
import { refuseWritten } from './refuseWritten.ts'
import { demandSession, runCall } from './runCall.ts'
import { refusalOf } from './sendError.ts'

/**
 * `keys` holds the address's values by key column. On a route without key segments those columns
 * are there, but undefined.
 */
type Work = (call: Call, table: Table, request: FastifyRequest, keys: Row) => Promise<unknown>

/** The longest key of a table. */
const mostKeys = Math.max(...tables.map(({ key }) => key.length))

/**
 * The eight standard actions of every table, under the entity's exact name. Declared calls of the same path win, being
 * literal.
 */
export function addEntityRoutes(server: FastifyInstance, service: Service): void {
  const add = (method: 'GET' | 'POST' | 'PUT' | 'DELETE', url: string, work: Work) =>
    server.route({
      method,
      url,
      config: { takesList: url.startsWith('/api/BulkCreate/') },
      handler: async (request, reply) => {
        // What remains beside the entity are the key segments, in the order of the path.
        const { entity, ...segments } = request.params as Record<string, string>
        const table = tableOf(entity!)
        const values = Object.values(segments)
        if (!table) return reply.callNotFound()
        const session = await demandSession(service, request)
        // Stands before the count of keys, so that the refusal comes even for an address with the
        // wrong number of them.
        if (method === 'PUT' || method === 'DELETE') refuseWritten(table)
        // A table with two key columns has nothing under an address with one value.
        if (values.length && values.length !== table.key.length) return reply.callNotFound()
        const keys = Object.fromEntries(table.key.map((key, index) => [key, values[index]]))
        // Only PUT and DELETE run as writes, since POST searches or exports here.
        await runCall(service, session, request, reply, method === 'PUT' || method === 'DELETE', (call) =>
          work(call, table, request, keys),
        )
      },
    })

  add('GET', '/api/SelectOptions/:entity', (call, table, request) =>
    getOptions(call, table, readQuery(request.query as Row)),
  )
  // A record asked for without its key is an empty one.
  add('GET', '/api/:entity', () => Promise.resolve({}))
  add('POST', '/api/:entity', (call, table, request) => search(call, table, bodyOf(request)))
  add('POST', '/api/:entity/Export', (call, table, request) => exportRows(call, table, bodyOf(request)))
  add('PUT', '/api/:entity', (call, table, request) => create(call, table, bodyOf(request)))
  add('PUT', '/api/BulkCreate/:entity', async (call, table, request) => {
    const records = request.body
    if (!Array.isArray(records)) throw malformed('The body is not a list of records.')
    // Finds the first entry that is no record: in [{}, 5] it is reported as "records.1".
    const wrong = records.findIndex((record) => !isRecord(record))
    if (wrong >= 0) throw malformed('The body is not a list of records.', [`records.${wrong}`])
    const stored: Row[] = []
    // 450 records go in lots that start at 0, 200 and 400; a table whose rule sets `isCompared`
    // takes them singly.
    const lot = ruleOf(table.entity).isCompared ? 1 : mostTogether
    for (let start = 0; start < records.length; start += lot)
      stored.push(...(await createLot(call, table, records.slice(start, start + lot), start)))
    return stored
  })
  // One set of routes for each possible number of keys, from "/api/:entity/:key0" up to the
  // longest key.
  for (let keys = 1; keys <= mostKeys; keys++) {
    const keyed = `/api/:entity${Array.from({ length: keys }, (_, index) => `/:key${index}`).join('')}`
    add('GET', keyed, (call, table, _request, values) => getRow(call, table, values))
    add('PUT', keyed, (call, table, request, values) => update(call, table, values, bodyOf(request)))
    add('DELETE', keyed, (call, table, _request, values) => remove(call, table, values))
  }
}

/** Records of one statement. */
const mostTogether = 200

/** Stores some of many records. When they are refused they are tried one by one, which tells the one at fault. */
async function createLot(call: Call, table: Table, records: readonly Row[], first: number): Promise<Row[]> {
  // Lets a refused lot be undone alone, with the earlier lots still in place when its records are
  // tried again.
  await call.db.run(sql`savepoint lot`)
  try {
    return await createAll(call, table, records)
  } catch (failure) {
    // Other failures, which are no refusals, are passed on without a second try.
    if (!refusalOf(failure as AppError)) throw failure
    await call.db.run(sql`rollback to savepoint lot`)
    for (const [place, record] of records.entries())
      await create(call, table, record).catch(nameRecord(table, first + place))
    // Reached when every record went through alone. The lot's own refusal still stands, so the
    // call fails as a whole.
    throw failure
  }
}

/** Says in a refusal which of many records is meant, since all of them are refused with it. */
const nameRecord = (table: Table, place: number) => (error: FastifyError | AppError) => {
  const refusal = refusalOf(error)
  if (!refusal) throw error
  const { fields = [] } = refusal
  const record = `records.${place}`
  // At place 3 the column bank_name becomes "records.3.bank_name". A name that is no column stays
  // as it is; if no column was named, "records.3" is put in front.
  const named = fields.map((field) => (field in table.columns ? `${record}.${field}` : field))
  const isNamed = named.some((field) => field.startsWith(record))
  throw Object.assign(refusal, { fields: isNamed ? named : [record, ...named] })
}

function bodyOf(request: FastifyRequest): Row {
  // A missing body counts as an empty record, and a value in the body wins over one of the same
  // name in the query.
  const body = request.body ?? {}
  if (!isRecord(body)) throw malformed('The body is not a record.')
  return { ...(request.query as Row), ...body }
}

/** Records travel in a query as their JSON text. */
function readQuery(query: Row): Row {
  // Only text that starts with a bracket or brace is parsed, other text stays as sent. A repeated
  // parameter comes as a list, so each entry is read.
  const read = (value: unknown): unknown => {
    if (Array.isArray(value)) return value.map(read)
    if (typeof value !== 'string' || !/^[[{]/.test(value)) return value
    try {
      return readJson(value)
    } catch {
      throw malformed('The query can not be read.')
    }
  }
  return Object.fromEntries(
    Object.entries(query).map(([name, value]) => [name, name === 'where' || name === 'join' ? read(value) : value]),
  )
}
