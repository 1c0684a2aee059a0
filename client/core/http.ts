import { config } from './config.ts'
import type { ErrorReply } from '../../common/actions/replies.ts'

export interface HttpRequest {
  method: 'GET' | 'POST' | 'PUT' | 'DELETE'
  /** Path after the server address, already encoded. */
  path: string
  body?: string | FormData
  contentType?: string
  signal?: AbortSignal
}

/** A call that failed. `status` is -1 when no reply arrived. */
export class HttpFailure extends Error {
  readonly status: number
  readonly data?: Partial<ErrorReply>
  readonly request: HttpRequest

  constructor(status: number, statusText: string, data: Partial<ErrorReply> | undefined, request: HttpRequest) {
    super(data?.error_description ?? statusText)
    this.status = status
    this.data = data
    this.request = request
  }
}

/** Decides what a failed call ends in; installed once at the start. */
export type FailurePolicy = (failure: HttpFailure, again: () => Promise<unknown>) => Promise<unknown>

/** The session's authorisation header and the address that issued it; it goes nowhere else. */
export const authorization = { header: '', issuer: '' }

let policy: FailurePolicy = (failure) => Promise.reject(failure)
export const installPolicy = (next: FailurePolicy) => {
  policy = next
}

/** Sends a request and answers its parsed reply; a failure passes the policy first. */
export async function send<T = unknown>(request: HttpRequest): Promise<T> {
  // A write that is sent again after a lost answer is carried out once.
  const idempotencyKey = request.method === 'PUT' || request.method === 'DELETE' ? crypto.randomUUID() : undefined
  const attempt = async (): Promise<unknown> => {
    try {
      return await exchange(request, idempotencyKey)
    } catch (failure) {
      if (failure instanceof HttpFailure) return policy(failure, attempt)
      throw failure
    }
  }
  return (await attempt()) as T
}

async function exchange(request: HttpRequest, idempotencyKey?: string): Promise<unknown> {
  const host = config.apiHost
  const headers: Record<string, string> = {}
  if (request.contentType) headers['Content-Type'] = request.contentType
  if (idempotencyKey) headers['Idempotency-Key'] = idempotencyKey
  if (authorization.header && authorization.issuer === host) headers.Authorization = authorization.header
  let reply: Response
  try {
    reply = await fetch(host + request.path, { method: request.method, headers, body: request.body, signal: request.signal })
  } catch (cause) {
    if (request.signal?.aborted) throw cause
    throw new HttpFailure(-1, '', undefined, request)
  }
  const text = await reply.text()
  const data = parse(text)
  if (!reply.ok) throw new HttpFailure(reply.status, reply.statusText, data as Partial<ErrorReply>, request)
  return data
}

function parse(text: string): unknown {
  if (!text) return undefined
  try {
    return JSON.parse(text)
  } catch {
    return text
  }
}
