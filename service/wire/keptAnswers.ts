import type { FastifyRequest } from 'fastify'
import { AppError, malformed } from '../core/appError.ts'
import type { Service, Session } from '../core/call.ts'
import { type Sql, sql } from '../database/sql.ts'

/** What tells the repeats of a write: its caller's key, and a print of what was sent. */
export interface Mark {
  key: string
  print: string
}

/** What a write was answered, kept for its repeats. */
export interface KeptAnswer {
  answer: string
  print: string | null
}

/** The mark of a request that carries a key. Its print is signed: a plain hash would let a password in it be guessed. */
export function markOf({ secretKey }: Service, { headers, url, body }: FastifyRequest): Mark | undefined {
  const key = headers['idempotency-key']
  if (typeof key !== 'string') return undefined
  if (key.length > 100) throw malformed('The Idempotency-Key has more than 100 characters.', ['Idempotency-Key'])
  // What a save had asked is none of what it stored: a second press begins without those answers.
  const address = url.replace(/([?&])answers=[^&]*/, '$1')
  const isAsked = (body as { answers?: unknown } | undefined)?.answers !== undefined
  const sent = isAsked ? { ...(body as object), answers: undefined } : body
  return { key, print: secretKey.sign(`request ${JSON.stringify([key, address, sent])}`) }
}

export const selectKept = ({ company, userNo }: Session, { key }: Mark): Sql =>
  sql`select answer, print from kestrova.answers where company_id = ${company.id} and user_no = ${userNo}
    and key = ${key}`

/** A repeat gets the first answer. One that was changed meanwhile must not pass for saved, nor be stored beside the first. */
export function answerAgain({ answer, print }: KeptAnswer, mark: Mark): string {
  if (print === null || print === mark.print) return answer
  throw new AppError(
    409,
    'saved_before',
    'This was saved already, without your last changes. Please open it from the listing.',
    undefined,
    { saved: JSON.parse(answer) },
  )
}
