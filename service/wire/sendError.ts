import type { FastifyError, FastifyReply, FastifyRequest } from 'fastify'
import type { ErrorReply } from '../../common/actions/replies.ts'
import { AppError, badRequest } from '../core/appError.ts'
import { UnknownFate } from '../database/database.ts'
import { isLost } from '../database/Presence.ts'
import { logFault } from '../core/logFault.ts'
import { readLanguage } from '../core/mailTexts.ts'
import { labelFields } from './labelFields.ts'
import { mostMegabytes } from './mostMegabytes.ts'
import { sessionOf } from './runCall.ts'

/** The one place where a failure becomes a reply. What the caller may not know stays in the service's own log. */
export function sendError(thrown: FastifyError | AppError, request: FastifyRequest, reply: FastifyReply): void {
  const error = refusalOf(thrown) ?? thrown
  if (error instanceof AppError) {
    const { status, code, message, fields, more } = error
    const language = readLanguage(request.headers['accept-language'])
    // Some account pages read the text under `message`.
    const body = {
      code: status,
      error: code,
      error_description: message,
      message,
      fields,
      labels: fields && labelFields(fields, language, (request.params as { entity?: string } | undefined)?.entity),
      ...more,
    }
    if (typeof more?.statusText === 'string') reply.raw.statusMessage = more.statusText
    void reply.code(status).send(body)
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

/** An address that the service doesn't know is mostly that of an earlier version, which a page still shows. */
export function sendNotFound(_request: FastifyRequest, reply: FastifyReply): void {
  const text = 'This function is no longer available. Close the application and open it again.'
  void reply.code(404).send({ code: 404, error: 'not_found', error_description: text } satisfies ErrorReply)
}

/** What was refused, as a text that users can read, also by the database or the web framework. */
export function refusalOf(error: FastifyError | AppError): AppError | undefined {
  if (error instanceof AppError) return error
  if (isUnstorable(error)) return badRequest('A value is too large or can not be read.')
  const { statusCode = 500, code, message } = error
  if (statusCode >= 500) return undefined
  const [text, limit] = tooLarge[code] ?? ['This request can not be read.']
  return new AppError(statusCode, 'bad_request', text, undefined, { limit, reason: message })
}

const tooLarge: Readonly<Record<string, [text: string, limit: number]>> = {
  FST_REQ_FILE_TOO_LARGE: ['This file is too large. The limit is {{limit}} MB.', mostMegabytes.file],
  FST_ERR_CTP_BODY_TOO_LARGE: ['This is too large to send. The limit is {{limit}} MB.', mostMegabytes.body],
}

/** Whether the database is away, starting or without room: nothing was stored, and the same call may succeed later. */
const isPassing = (error: NodeJS.ErrnoException) => isLost(error) || Boolean(error.code?.startsWith('53'))

/**
 * Whether the database refused a value from outside that had passed all checks: too large a number, a day of the year
 * 0, a text with a zero byte.
 */
const isUnstorable = ({ code }: FastifyError) => /^22(003|007|008|021|P02|P05)$/.test(code)
