import { rightTime } from '../device/rightTime.ts'
import { config } from './config.ts'
import { EntryId, RequestId } from './RequestId.ts'
import { unansweredEntries } from './store/unansweredEntries.ts'
import type { ErrorReply } from '../../common/actions/replies.ts'
import { spoken } from './texts.ts'
import { isSaving } from './whileSaving.ts'
import { holdLock } from './windowLock.ts'

export interface HttpRequest {
  method: 'GET' | 'POST' | 'PUT' | 'DELETE'
  /** Path after the server address, already encoded. */
  path: string
  body?: string | FormData
  contentType?: string
  headers?: Record<string, string>
  /**
   * Milliseconds after which an answer that hasn't come counts as lost. When absent it is half a minute while a form is
   * being saved, else the browser's own limit.
   */
  patience?: number
  /** Marks a write, also across several saves. Reads have none. */
  id?: RequestId
  /** Server address; the one in use when absent. */
  host?: string
}

/** A call that failed. `status` is -1 when no reply arrived. */
export class HttpFailure extends Error {
  readonly status: number
  readonly data?: Partial<ErrorReply>
  readonly request: HttpRequest
  /** Path of the listing that would show what the call has stored. */
  listing?: string
  /** The user has read of it already. */
  isTold = false

  constructor(status: number, statusText: string, data: Partial<ErrorReply> | undefined, request: HttpRequest) {
    super(data?.error_description ?? statusText)
    this.status = status
    this.data = data
    this.request = request
  }
}

/** No answer came, or only that the service is out of order: it has not refused the call. */
export const isUnreachable = (failure: unknown): boolean =>
  failure instanceof HttpFailure && (failure.status === -1 || failure.status >= 500)

/** Decides what a failed call ends in; installed once at the start. */
export type FailurePolicy = (failure: HttpFailure, again: () => Promise<unknown>) => Promise<unknown>

/** Gets a new session after the service refused the one of this header; false when there is none to be had. */
export type Renewal = (refused: string) => Promise<boolean>

/** The session's authorisation header, the address that issued it and to which alone it goes, and whose it is. */
export const authorization = { header: '', issuer: '', holder: '' }

/** The company that this tab works for; empty while nobody is signed in. Each server numbers its own. */
export const companyInUse = (): string => {
  const { holder, issuer } = authorization
  return holder && `${issuer} ${holder.split(':')[0]}`
}

/** Whose entries this tab sends. */
export const ownerOfEntries = (): string => `${authorization.issuer} ${authorization.holder}`

let policy: FailurePolicy = (failure) => Promise.reject(failure)
let renew: Renewal = () => Promise.resolve(false)

export function installPolicy(next: FailurePolicy, renewal: Renewal): void {
  policy = next
  renew = renewal
}

/** Sends a request and answers its parsed reply; a failure passes the policy first. */
export async function send<T = unknown>(request: HttpRequest): Promise<T> {
  // A write that is sent again after a lost answer is carried out once.
  const id = request.id ?? (request.method === 'PUT' || request.method === 'DELETE' ? new RequestId() : undefined)
  const headers = { ...request.headers, ...(id && { 'Idempotency-Key': id.value }) }
  const { holder } = authorization
  const exchanging = () => underPolicy(() => exchangeInSession(request, headers, holder))
  const reply = await (id instanceof EntryId ? keepUntilAnswered(id, request, exchanging) : exchanging())
  id?.renew()
  return reply as T
}

/** Reads what its user hasn't asked for: a failure asks him nothing. */
export const readAside = <T>(path: string): Promise<T> =>
  exchangeInSession({ method: 'GET', path }, {}, authorization.holder) as Promise<T>

/** What can't be kept is sent all the same. */
async function keepUntilAnswered(id: EntryId, request: HttpRequest, exchanging: () => Promise<unknown>) {
  const { method, path, body, contentType } = request
  const { value: key, title, before } = id
  // Where the service has a question, it is sent again.
  id.before = undefined
  const sent = { method, path, contentType, body: body as string }
  const { release } = holdLock(key)
  await unansweredEntries.keep({ key, title, owner: ownerOfEntries(), at: Date.now(), request: sent }).catch(() => {})
  const forget = () => unansweredEntries.forget(key).catch(() => {})
  try {
    await before?.()
    const reply = await exchanging()
    await forget()
    return reply
  } catch (failure) {
    if (!isUnreachable(failure)) await forget()
    throw failure
  } finally {
    release()
  }
}

/** Runs a piece of work whose failed calls pass the policy, which may run it again. */
export async function underPolicy<T>(work: () => Promise<T>): Promise<T> {
  try {
    return await work()
  } catch (failure) {
    if (failure instanceof HttpFailure) return (await policy(failure, () => underPolicy(work))) as T
    throw failure
  }
}

/**
 * A session that ran out while the user worked is renewed without a word. A call is repeated only under the company and
 * user that it was made for.
 */
async function exchangeInSession(request: HttpRequest, headers: Record<string, string>, holder: string) {
  const isOwn = () => !holder || holder === authorization.holder
  const isPublic = /^\/(oauth|public)\//.test(request.path)
  // It goes where the session comes from, also when another tab has chosen another server since.
  const send = () => {
    const { header, issuer } = authorization
    return exchange({ host: issuer, ...request }, { ...headers, Authorization: header })
  }
  // A page may ask before its session has been found again, such as right after a clock station was left.
  if (!isPublic && holder && !authorization.header) await renew('')
  if (isPublic || !authorization.header || !isOwn()) return exchange(request, headers)
  const { header } = authorization
  try {
    return await send()
  } catch (failure) {
    const isRefused = failure instanceof HttpFailure && failure.status === 401
    if (!isRefused || !(await renew(header)) || !isOwn()) throw failure
    return send()
  }
}

/** Sends a request once: without session, renewal or policy. */
export async function exchange(request: HttpRequest, headers: Record<string, string> = {}): Promise<unknown> {
  const { method, path, body, contentType, host = config.apiHost } = request
  const { patience = isSaving() ? waitFor(body) : undefined } = request
  let reply: Response
  let text: string
  try {
    reply = await fetch(host + path, {
      method,
      body,
      signal: patience ? AbortSignal.timeout(patience) : undefined,
      headers: { 'Accept-Language': spoken(), ...headers, ...(contentType && { 'Content-Type': contentType }) },
    })
    rightTime.learn(reply.headers.get('Date'))
    text = await reply.text()
  } catch {
    throw new HttpFailure(-1, '', undefined, request)
  }
  const data = parse(text)
  if (!reply.ok) throw new HttpFailure(reply.status, reply.statusText, data as Partial<ErrorReply>, request)
  // A hotel's sign-in page, or what a proxy has left of an answer, would pass for a save.
  if (data === undefined) throw new HttpFailure(-1, '', undefined, request)
  return data
}

/** Half a minute; a picture gets the time that a weak line takes to send it, at 10 bytes a millisecond. */
const waitFor = (body: HttpRequest['body']) =>
  body instanceof FormData ? undefined : 30_000 + Math.ceil((body?.length ?? 0) / 10)

/** Nothing for what the service hasn't said: all its answers are whole JSON. */
function parse(text: string): unknown {
  try {
    return JSON.parse(text)
  } catch {
    return undefined
  }
}
