import type { FastifyError, FastifyReply, FastifyRequest } from 'fastify'
import type { ErrorReply } from '../../common/actions/replies.ts'
import { AppError, badRequest } from '../core/appError.ts'
import { UnknownFate } from '../database/database.ts'
import { logFault } from '../core/logFault.ts'
import { sessionOf } from './runCall.ts'

/** The one place where a failure becomes a reply. What the caller may not know stays in the service's own log. */
export function sendError(thrown: FastifyError | AppError, request: FastifyRequest, reply: FastifyReply): void {
  const error = isUnstorable(thrown) ? badRequest('A value is too large or can not be read.') : thrown
  if (error instanceof AppError) {
    // Some account pages read the text under `message`.
    const body = {
      code: error.status,
      error: error.code,
      error_description: error.message,
      message: error.message,
      fields: error.fields,
      ...error.more,
    }
    if (typeof error.more?.statusText === 'string') reply.raw.statusMessage = error.more.statusText
    void reply.code(error.status).send(body)
    return
  }
  const status = 'statusCode' in error ? (error.statusCode ?? 500) : 500
  if (status < 500) {
    void reply
      .code(status)
      .send({ code: status, error: 'bad_request', error_description: error.message } satisfies ErrorReply)
    return
  }
  logFault(`${request.method} ${addressOf(request)} failed`, error, sessionOf(request))
  if (error instanceof UnknownFate && request.method !== 'GET') {
    // No 500: the client would offer to start anew, and lose what the user can save again.
    const unknown = 'It is not known whether this was saved. Please check before you enter it anew.'
    void reply.code(503).send({ code: 503, error: 'unknown_fate', error_description: unknown } satisfies ErrorReply)
    return
  }
  if (isPassing(error)) {
    const text = 'The server is not available right now. Please try again in a moment.'
    void reply.code(503).send({ code: 503, error: 'not_available', error_description: text } satisfies ErrorReply)
    return
  }
  const text = 'The server has run into a problem. Your data is as it was before.'
  void reply.code(500).send({ code: 500, error: 'server_error', error_description: text } satisfies ErrorReply)
}

/** The address as declared, since keys in it may be secret; of a table's standard action with the table's name. */
function addressOf({ routeOptions, params }: FastifyRequest): string {
  const { entity } = (params ?? {}) as { entity?: string }
  const declared = routeOptions.url ?? ''
  return entity && /^\w+$/.test(entity) ? declared.replace(':entity', entity) : declared
}

export function sendNotFound(_request: FastifyRequest, reply: FastifyReply): void {
  void reply.code(404).send({ code: 404, error: 'not_found', error_description: 'Not Found' } satisfies ErrorReply)
}

/** Whether the database is away, starting or without room: nothing was stored, and the same call may succeed later. */
const isPassing = ({ code, message, syscall }: NodeJS.ErrnoException) =>
  /^(08|53|57P0)|^ECONN|^EPIPE$/.test(code ?? '') ||
  syscall === 'connect' ||
  /^Connection terminated|connection error/.test(message)

/**
 * Whether the database refused a value from outside that had passed all checks: too large a number, a day of the year
 * 0, a text with a zero byte.
 */
const isUnstorable = ({ code }: FastifyError | AppError) => /^22(003|007|008|021|P02|P05)$/.test(code)
