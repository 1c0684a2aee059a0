import type { FastifyError, FastifyReply, FastifyRequest } from 'fastify'
import type { ErrorReply } from '../../common/actions/replies.ts'
import { AppError } from '../core/appError.ts'

/** The one place where a failure becomes a reply. What the caller may not know stays in the service's own log. */
export function sendError(error: FastifyError | AppError, request: FastifyRequest, reply: FastifyReply): void {
  if (error instanceof AppError) {
    // Some account pages read the text under `message`.
    const body = { code: error.status, error: error.code, error_description: error.message, message: error.message, fields: error.fields, ...error.more }
    void reply.code(error.status).send(body)
    return
  }
  const status = 'statusCode' in error ? (error.statusCode ?? 500) : 500
  if (status < 500) {
    void reply.code(status).send({ code: status, error: 'bad_request', error_description: error.message } satisfies ErrorReply)
    return
  }
  console.error(`${request.method} ${request.routeOptions.url ?? ''} failed:`, error)
  const text = 'The server has run into a problem. Your data is as it was before.'
  void reply.code(500).send({ code: 500, error: 'server_error', error_description: text } satisfies ErrorReply)
}

export function sendNotFound(_request: FastifyRequest, reply: FastifyReply): void {
  void reply.code(404).send({ code: 404, error: 'not_found', error_description: 'Not Found' } satisfies ErrorReply)
}
