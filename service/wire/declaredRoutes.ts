import type { FastifyInstance, FastifyReply, FastifyRequest } from 'fastify'
import { type Action, type Field, isWrite, type Resource, type Right } from '../../common/actions/action.ts'
import { areas } from '../areas/areas.ts'
import { AppError, forbidden } from '../core/appError.ts'
import type { Row, Service, Session } from '../core/call.ts'
import { readInput } from '../entities/readInput.ts'
import { readTexts } from './readTexts.ts'
import { demandSession, runCall, runPublicCall, sessionOf } from './runCall.ts'

/** One route for each declared call: right, input, handler. */
export function addDeclaredRoutes(server: FastifyInstance, service: Service): void {
  // Resources may share a call.
  for (const [action, handle] of new Map(listCalls().map((call) => [call.action, call.handle]))) {
    const answerPublic = async (request: FastifyRequest, reply: FastifyReply) => {
      const input = await inputOf(action, request)
      await runPublicCall(service, request, reply, (call) => handle(call, input as never))
    }
    const answer = async (request: FastifyRequest, reply: FastifyReply) => {
      const session = await demandSession(service, request)
      demandRight(session, action.right)
      const input = await inputOf(action, request)
      await runCall(service, session, request, reply, isWrite(action), (call) => handle(call, input as never))
    }
    const handler = action.right === 'public' ? answerPublic : answer
    const config = { takesList: Boolean(action.listBody), isUnread: action.isUnread }
    for (const url of pathsOf(action)) server.route({ method: action.method, url, handler, config })
  }
}

const listCalls = () =>
  areas.flatMap(({ resources, handlers }) =>
    Object.entries<Resource>(resources).flatMap(([resource, actions]) =>
      Object.entries(actions)
        .filter(([, action]) => !action.isShared)
        .map(([name, action]) => ({
          action,
          handle: action.isOffered === false ? refuse : handlers[resource]![name]!,
        })),
    ),
  )

const refuse = () => Promise.reject(new AppError(501, 'not_offered', 'This function is not offered.'))

function demandRight(session: Session, right: Right) {
  if (typeof right === 'string') return
  const held = right.routes.map((route) => session.rights.get(route))
  if (!held.some((one) => one === 'full' || (one && !right.write))) throw forbidden()
}

/** A path with optional closing values is called without them too: the slashes between them then go along. */
function pathsOf({ path, input }: Action): string[] {
  const [, shorter, last] = /^(.*)\/:(\w+)$/.exec(path) ?? []
  return last && isOptional(input?.[last]) ? [path, ...pathsOf({ path: shorter!, input } as Action)] : [path]
}

const isOptional = (field?: Field) => typeof field === 'string' && field.endsWith('?')

/** What was sent in path, body and query, read as declared. */
async function inputOf(action: Action, request: FastifyRequest): Promise<Row> {
  if (action.isUnread) return request.body as Row
  const body = action.body === 'multipart' ? await readParts(request) : (request.body as Row | undefined)
  const fields = action.listBody ? { [action.listBody]: body } : body
  const [query, params] = [request.query, request.params].map((texts) => readAddress(action, texts as Row))
  const sent = { ...query, ...fields, ...params }
  return {
    ...(action.isOpen && sent),
    ...readInput(action.input ?? {}, sent, sessionOf(request)?.company.timeZone),
    ...(action.body === 'multipart' && { file: sent.file }),
  }
}

/** An address has a place for every value, and "null" in that of one that is left out. */
const readAddress = ({ input }: Action, texts: Row): Row =>
  Object.fromEntries(
    Object.entries(texts).map(([name, text]) => [name, text === 'null' && isOptional(input?.[name]) ? null : text]),
  )

/** Fields and the one file of a multipart body; the file comes as `file` with its name and bytes. */
async function readParts(request: FastifyRequest): Promise<Row> {
  const fields: Row = {}
  for await (const part of request.parts()) {
    fields[part.fieldname] = part.type === 'file' ? { name: part.filename, bytes: await part.toBuffer() } : part.value
  }
  return readTexts(Object.entries(fields))
}
