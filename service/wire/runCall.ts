import type { FastifyReply, FastifyRequest } from 'fastify'
import { findSession } from '../accounts/sessions.ts'
import { notSignedIn } from '../core/appError.ts'
import type { Call, Service, Session } from '../core/call.ts'
import { Joined } from '../core/joined.ts'
import { systemSchema } from '../database/database.ts'
import { sql } from '../database/sql.ts'
import { writeJoined } from './writeJoined.ts'
import { readLanguage } from '../messages/mailTexts.ts'

/** Runs a signed-in call in one transaction of its company and sends the reply. */
export async function runCall(service: Service, request: FastifyRequest, reply: FastifyReply, work: (call: Call) => Promise<unknown>): Promise<void> {
  const session = await findSession(service, request.headers.authorization)
  if (!session) throw notSignedIn()
  const key = request.method === 'GET' || request.method === 'POST' ? undefined : request.headers['idempotency-key']
  const kept = typeof key === 'string' && key.length <= 100 ? key : undefined
  const answer = await (kept ? answerOnce(service, request, session, kept, work) : answerAnew(service, request, session, work)).catch((thrown) => {
    if (thrown instanceof Joined) return writeJoined(service, session, thrown, kept)
    throw thrown
  })
  // A long answer is still being compressed when `send` returns; who doesn't wait for it sends an empty one.
  await reply.type('application/json; charset=utf-8').send(answer)
}

/** Runs a call that needs no session, on the system's own tables. A stale header never makes it fail. */
export async function runPublicCall(service: Service, request: FastifyRequest, reply: FastifyReply, work: (call: Call) => Promise<unknown>): Promise<void> {
  const answer = await service.database.transaction(systemSchema, (db) => work({ service, db, ...callerOf(request) } as Call))
  await reply.type('application/json; charset=utf-8').send(JSON.stringify(answer ?? {}))
}

const callerOf = (request: FastifyRequest) => ({ address: request.ip, language: readLanguage(request.headers['accept-language']) })

const answerAnew = (service: Service, request: FastifyRequest, session: Session, work: (call: Call) => Promise<unknown>) =>
  service.database.transaction(session.company.schema, async (db) => write(await work({ service, db, session, ...callerOf(request) })))

/** The reply as text. What is yet to be written with others leaves this transaction, which must not keep anything. */
function write(reply: unknown): string {
  if (reply instanceof Joined) throw reply
  return JSON.stringify(reply ?? {})
}

/**
 * A write that is sent again after a lost answer is carried out once. Its key and answer are stored in the write's own transaction,
 * so only a write that succeeded is answered again; the same write sent twice at once waits here for the first.
 */
function answerOnce(service: Service, request: FastifyRequest, session: Session, key: string, work: (call: Call) => Promise<unknown>): Promise<string> {
  const { company, userNo } = session
  const isThis = sql`company_id = ${company.id} and user_no = ${userNo} and key = ${key}`
  return service.database.transaction(company.schema, async (db) => {
    const isFirst = await db.run(sql`insert into kestrova.answers (company_id, user_no, key, answer) values (${company.id}, ${userNo}, ${key}, '') on conflict do nothing`)
    if (!isFirst) return (await db.row<{ answer: string }>(sql`select answer from kestrova.answers where ${isThis}`))!.answer
    const answer = write(await work({ service, db, session, ...callerOf(request) }))
    db.atEnd(sql`update kestrova.answers set answer = ${answer} where ${isThis}`)
    return answer
  })
}
