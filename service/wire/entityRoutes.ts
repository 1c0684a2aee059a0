import type { FastifyInstance, FastifyRequest } from 'fastify'
import { tables } from '../../common/dictionary/dictionary.ts'
import { badRequest } from '../core/appError.ts'
import type { Row, Service } from '../core/call.ts'
import { exportRows, getOptions, getRow, search } from '../entities/read.ts'
import { create, remove, update } from '../entities/save.ts'
import { runCall } from './runCall.ts'

/** The eight standard actions of every table, under the entity's exact name. Declared calls of the same path win. */
export function addEntityRoutes(server: FastifyInstance, service: Service): void {
  for (const table of tables) {
    const base = `/api/${table.entity}`
    const keyed = `${base}/${table.key.map((key) => `:${key}`).join('/')}`
    const add = (method: 'GET' | 'POST' | 'PUT' | 'DELETE', url: string, work: Parameters<typeof runCall>[3] extends (call: infer C) => infer R ? (call: C, request: FastifyRequest) => R : never) => {
      if (!server.hasRoute({ method, url })) server.route({ method, url, handler: (request, reply) => runCall(service, request, reply, (call) => work(call, request)) })
    }
    add('GET', keyed, (call, request) => getRow(call, table, request.params as Row))
    add('GET', `/api/SelectOptions/${table.entity}`, (call, request) => getOptions(call, table, readQuery(request.query as Row)))
    add('POST', base, (call, request) => search(call, table, bodyOf(request)))
    add('POST', `${base}/Export`, (call, request) => exportRows(call, table, bodyOf(request)))
    add('PUT', base, (call, request) => create(call, table, bodyOf(request)))
    add('PUT', `/api/BulkCreate/${table.entity}`, async (call, request) => {
      if (!Array.isArray(request.body)) throw badRequest('The body is not a list.')
      const stored: Row[] = []
      for (const record of request.body as Row[]) stored.push(await create(call, table, record))
      return stored
    })
    add('PUT', keyed, (call, request) => update(call, table, request.params as Row, bodyOf(request)))
    add('DELETE', keyed, (call, request) => remove(call, table, request.params as Row))
  }
}

function bodyOf(request: FastifyRequest): Row {
  const body = request.body ?? {}
  if (typeof body !== 'object' || Array.isArray(body)) throw badRequest('The body is not a record.')
  return { ...(request.query as Row), ...(body as Row) }
}

/** Records travel in a query as their JSON text. */
function readQuery(query: Row): Row {
  const read = (value: unknown): unknown => {
    if (Array.isArray(value)) return value.map(read)
    if (typeof value !== 'string' || !/^[[{]/.test(value)) return value
    try {
      return JSON.parse(value)
    } catch {
      throw badRequest('The query can not be read.')
    }
  }
  return Object.fromEntries(Object.entries(query).map(([name, value]) => [name, name === 'where' || name === 'join' ? read(value) : value]))
}
