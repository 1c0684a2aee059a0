import { Readable } from 'node:stream'
import type { FastifyReply, FastifyRequest } from 'fastify'
import { findSession } from '../areas/access/sessions.ts'
import { forbidden, notSignedIn } from '../core/appError.ts'
import { Beforehand, type Call, type Service, type Session } from '../core/call.ts'
import { Joined } from '../core/joined.ts'
import { Streamed } from '../core/streamed.ts'
import { holdsLongList, writeLong } from '../core/writeLong.ts'
import type { Db } from '../database/database.ts'
import { sql } from '../database/sql.ts'
import { readLanguage } from '../core/mailTexts.ts'
import { answerAgain, type KeptAnswer, type Mark, markOf, selectKept } from './keptAnswers.ts'
import { isStationCall } from './isStationCall.ts'
import { writeJoined } from './writeJoined.ts'

type Work = (call: Call) => Promise<unknown>

const sessions = new WeakMap<FastifyRequest, Session>()

/** When each request came whose session was asked for. */
const arrivals = new WeakMap<FastifyRequest, number>()

/** The session that a request was found to carry, if it came so far. */
export const sessionOf = (request: FastifyRequest): Session | undefined => sessions.get(request)

/** The session that a request carries; 401 without one. */
export async function demandSession(service: Service, request: FastifyRequest): Promise<Session> {
  // A long one asks twice.
  if (!arrivals.has(request)) arrivals.set(request, Date.now())
  const session = await findSession(service, request.headers.authorization)
  if (!session) throw notSignedIn()
  if (session.isStation && !isStationCall(request)) throw forbidden()
  sessions.set(request, session)
  return session
}

/**
 * Runs a signed-in call in one transaction of its company and sends the reply. Everything that the request carries has
 * been read before: no slow phone keeps a transaction open. `isWrite`: a repeat of the same request gets the first
 * answer.
 */
export async function runCall(
  service: Service,
  session: Session,
  request: FastifyRequest,
  reply: FastifyReply,
  isWrite: boolean,
  work: Work,
): Promise<void> {
  const kept = isWrite ? markOf(service, request) : undefined
  const answer = (work: Work): Promise<string | Streamed> =>
    (kept ? answerOnce(service, request, session, kept, work) : answerAnew(service, request, session, work)).catch(
      async (thrown) => {
        if (thrown instanceof Joined) return writeJoined(service, session, thrown, kept)
        if (!(thrown instanceof Beforehand)) throw thrown
        const result = await thrown.work()
        return answer((call) => thrown.goOn(call, result))
      },
    )
  await sendText(reply, await answer(work))
}

/**
 * Runs a call that needs no session; a stale header never makes it fail. It opens the transactions that it needs
 * itself, so that nobody keeps one busy by guessing.
 */
export async function runPublicCall(
  service: Service,
  request: FastifyRequest,
  reply: FastifyReply,
  work: Work,
): Promise<void> {
  await sendText(reply, JSON.stringify((await work({ service, ...callerOf(request) } as Call)) ?? {}))
}

async function sendText(reply: FastifyReply, answer: string | Streamed) {
  const body = answer instanceof Streamed ? Readable.from(answer.parts, { objectMode: false }) : answer
  // A long answer is still being compressed when `send` returns; who doesn't wait for it sends an empty one.
  await reply.type('application/json; charset=utf-8').send(body)
}

const callerOf = (request: FastifyRequest) => ({
  address: request.ip,
  receivedAt: arrivals.get(request) ?? Date.now(),
  language: readLanguage(request.headers['accept-language']),
  answers: readAnswers(request),
})

/** They stand in the body or, since a deletion has none, in the address: "giveBack=yes,other=no". */
function readAnswers({ query, body }: FastifyRequest): Call['answers'] {
  const { answers } = { ...(query as object), ...(body as object) } as { answers?: unknown }
  if (typeof answers !== 'string') return undefined
  return new Map(answers.split(',').map((answer) => [answer.split('=')[0]!, answer.endsWith('=yes')]))
}

const answerAnew = (service: Service, request: FastifyRequest, session: Session, work: Work) => {
  const answer = async (db: Db) => {
    const reply = await work({ service, db, session, ...callerOf(request) })
    if (reply instanceof Streamed) return reply
    return holdsLongList(reply) ? new Streamed(writeLong(reply)) : write(reply)
  }
  return service.database.transaction(session.company.schema, answer, session.userNo)
}

/** The reply as text. What goes on outside this transaction leaves it, and it must not keep anything. */
function write(reply: unknown): string {
  if (reply instanceof Joined || reply instanceof Beforehand) throw reply
  return JSON.stringify(reply ?? {})
}

/**
 * A write that is sent again after a lost answer is carried out once. Its key and answer are stored in the write's own
 * transaction, so only a write that succeeded is answered again; the same write sent twice at once waits here for the
 * first.
 */
function answerOnce(
  service: Service,
  request: FastifyRequest,
  session: Session,
  mark: Mark,
  work: Work,
): Promise<string> {
  const { company, userNo } = session
  const { key, print } = mark
  const isThis = sql`company_id = ${company.id} and user_no = ${userNo} and key = ${key}`
  const writeOnce = async (db: Db) => {
    const isFirst = await db.run(
      sql`insert into kestrova.answers (company_id, user_no, key, print, answer)
        values (${company.id}, ${userNo}, ${key}, ${print}, '') on conflict do nothing`,
    )
    if (!isFirst) return answerAgain((await db.row<KeptAnswer>(selectKept(session, mark)))!, mark)
    const answer = write(await work({ service, db, session, ...callerOf(request) }))
    db.atEnd(sql`update kestrova.answers set answer = ${answer} where ${isThis}`)
    return answer
  }
  return service.database.transaction(company.schema, writeOnce, userNo)
}
