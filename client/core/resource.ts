import { type Action, type ActionInput, type ActionReply, isWrite, type Resource } from '../../common/actions/action.ts'
import type { DataReply, SearchReply } from '../../common/actions/replies.ts'
import { send } from './http.ts'
import { encodeForm, fillPath } from './encoding.ts'
import { RequestId } from './RequestId.ts'

type Call<A> = keyof ActionInput<A> extends never
  ? () => Promise<ActionReply<A>>
  : Record<never, never> extends ActionInput<A>
    ? (input?: ActionInput<A>, id?: RequestId) => Promise<ActionReply<A>>
    : (input: ActionInput<A>, id?: RequestId) => Promise<ActionReply<A>>

/**
 * The calls of a declared resource as functions: `resource(RoleControl).getRoute({ route_path })`. `patience` is that of
 * an `HttpRequest`.
 */
export function resource<R extends Resource>(declared: R, patience?: number): { [Name in keyof R]: Call<R[Name]> } {
  return Object.fromEntries(
    Object.entries(declared).map(([name, action]) => [
      name,
      (input?: Record<string, unknown> | FormData, id?: RequestId) => call(action, input, id, patience),
    ]),
  ) as never
}

/** Sends one declared call. */
export async function call(
  action: Action<any, any>,
  input: Record<string, unknown> | FormData = {},
  id = isWrite(action) ? new RequestId() : undefined,
  patience?: number,
): Promise<unknown> {
  const fields = input instanceof FormData ? {} : { ...input }
  const hasBody = action.method === 'POST' || action.method === 'PUT'
  const path = fillPath(action.path, fields, !hasBody)
  const kind = action.body ?? (action.method === 'POST' && !action.listBody ? 'form' : 'json')
  const sent = action.listBody ? (fields[action.listBody] as Row) : fields
  const reply = await send({ method: action.method, path, id, patience, ...(hasBody && bodyOf(kind, input, sent)) })
  if (reply !== undefined && Array.isArray(reply) !== Boolean(action.list))
    throw new Error('The server sent an unexpected answer.')
  return reply
}

function bodyOf(kind: string, input: unknown, fields: Record<string, unknown>) {
  if (input instanceof FormData) return { body: input }
  if (kind === 'json') return { body: JSON.stringify(fields), contentType: 'application/json;charset=utf-8' }
  return { body: encodeForm(fields), contentType: 'application/x-www-form-urlencoded' }
}

export type Row = Record<string, unknown>

/** Without answers, those of `askBetween`, the service asks nothing. */
const withAnswers = (path: string, answers?: string) => (answers === undefined ? path : `${path}?answers=${answers}`)

/** The eight standard calls of one server entity. */
export interface EntityResource<T = Row> {
  getRow(keys: Row): Promise<T>
  getSelectOptions(request: Row): Promise<DataReply<T>>
  search(request?: Row): Promise<SearchReply<T>>
  export(request: Row): Promise<DataReply<Row>>
  create(record: Row, id?: RequestId): Promise<T>
  bulkCreate(records: Row[]): Promise<T[]>
  /** Changes the fields sent; the keys come from the record. */
  update(record: Row, answers?: string): Promise<T>
  delete(keys: Row, answers?: string): Promise<unknown>
}

/** Resource of a server entity: `entityResource('Bank', ['bank_no'])`. */
export function entityResource<T = Row>(entity: string, keys: readonly string[]): EntityResource<T> {
  const base = `/api/${entity}/`
  const keyed = base + keys.map((key) => `:${key}`).join('/')
  const json = 'application/json;charset=utf-8'
  const form = 'application/x-www-form-urlencoded'
  return {
    getRow: (input) => send({ method: 'GET', path: fillPath(keyed, { ...input }, true) }),
    getSelectOptions: (input) =>
      send({ method: 'GET', path: fillPath(`/api/SelectOptions/${entity}`, { ...input }, true) }),
    search: (input = {}) => send({ method: 'POST', path: base, body: encodeForm(input), contentType: form }),
    export: (input) => send({ method: 'POST', path: `${base}Export`, body: encodeForm(input), contentType: form }),
    create: (record, id = new RequestId()) =>
      send({ method: 'PUT', path: base, id, body: JSON.stringify(record), contentType: json }),
    bulkCreate: (records) =>
      send({
        method: 'PUT',
        path: `/api/BulkCreate/${entity}/`,
        id: new RequestId(),
        body: JSON.stringify(records),
        contentType: json,
      }),
    update: (record, answers) =>
      send({
        method: 'PUT',
        id: new RequestId(),
        path: withAnswers(fillPath(keyed, { ...record }, false), answers),
        body: JSON.stringify(record),
        contentType: json,
      }),
    delete: (input, answers) =>
      send({
        method: 'DELETE',
        id: new RequestId(),
        path: withAnswers(fillPath(keyed, Object.fromEntries(keys.map((key) => [key, input[key]])), true), answers),
      }),
  }
}
