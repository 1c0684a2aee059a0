import type { FastifyInstance, FastifyRequest } from 'fastify'
import type { Action, Right } from '../../common/actions/action.ts'
import { forbidden } from '../core/appError.ts'
import type { Call, Row, Service, Session } from '../core/call.ts'
import type { Served } from './createServer.ts'
import { readInput } from './readInput.ts'
import { runCall, runPublicCall } from './runCall.ts'

/** One route for each declared call: right, input, handler. */
export function addDeclaredRoutes(server: FastifyInstance, service: Service, served: readonly Served[]): void {
  for (const { resource, handlers } of served) {
    for (const [name, action] of Object.entries(resource)) {
      const handle = async (call: Call, request: FastifyRequest) => {
        const sent = await sentFields(action, request)
        const input = { ...(action.isOpen && sent), ...readInput(action.input ?? {}, sent) }
        if (action.body === 'multipart') input.file = sent.file
        return handlers[name]!(call, input as never)
      }
      for (const url of pathsOf(action)) {
        server.route({
          method: action.method,
          url,
          handler: (request, reply) =>
            action.right === 'public'
              ? runPublicCall(service, request, reply, (call) => handle(call, request))
              : runCall(service, request, reply, (call) => {
                  demandRight(call.session, action.right)
                  return handle(call, request)
                }),
        })
      }
    }
  }
}

function demandRight(session: Session, right: Right) {
  if (typeof right === 'string') return
  const held = right.routes.map((route) => session.rights.get(route))
  if (!held.some((one) => one === 'full' || (one && !right.write))) throw forbidden()
}

/** A path with optional closing values is called without them too: the slashes between them then go along. */
function pathsOf({ path, input }: Action): string[] {
  const [, shorter, last] = /^(.*)\/:(\w+)$/.exec(path) ?? []
  const field = last && input?.[last]
  return typeof field === 'string' && field.endsWith('?') ? [path, ...pathsOf({ path: shorter!, input } as Action)] : [path]
}

async function sentFields(action: Action, request: FastifyRequest): Promise<Row> {
  const sent = {
    ...(request.query as Row),
    ...(action.body === 'multipart' ? await readParts(request) : (request.body as Row | undefined)),
    ...(request.params as Row),
  }
  return sent
}

/** Fields and the one file of a multipart body; the file comes as `file` with its name and bytes. */
async function readParts(request: FastifyRequest): Promise<Row> {
  const fields: Row = {}
  for await (const part of request.parts()) {
    fields[part.fieldname] = part.type === 'file' ? { name: part.filename, bytes: await part.toBuffer() } : part.value
  }
  return fields
}
