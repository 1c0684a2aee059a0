import { AppError } from '../core/appError.ts'
import type { Service, Session } from '../core/call.ts'
import type { Joined } from '../core/joined.ts'
import { sql } from '../database/sql.ts'
import { answerAgain, type KeptAnswer, type Mark, selectKept } from './keptAnswers.ts'

/** A write that waits for its turn. `mark` tells repeats of the same request. */
interface Waiting {
  service: Service
  session: Session
  joined: Joined<any>
  mark?: Mark
  resolve: (answer: string) => void
  reject: (error: unknown) => void
}

/** What waits for each kind of write, by company. */
const queues = new Map<Joined['write'], Map<number, Waiting[]>>()

/** Writes together with all others that come while an earlier lot is on its way to disk. */
export function writeJoined(service: Service, session: Session, joined: Joined, mark?: Mark): Promise<string> {
  const ofKind = queues.get(joined.write) ?? new Map<number, Waiting[]>()
  queues.set(joined.write, ofKind)
  return new Promise((resolve, reject) => {
    const waiting = { service, session, joined, mark, resolve, reject }
    const queue = ofKind.get(session.company.id)
    if (queue) queue.push(waiting)
    else {
      ofKind.set(session.company.id, [waiting])
      void work(ofKind, session.company.id)
    }
  })
}

async function work(queue: Map<number, Waiting[]>, company: number) {
  for (let lot = queue.get(company)!; lot.length; lot = queue.get(company)!) {
    queue.set(company, [])
    await write(lot).catch((error) => {
      // One that can't be written must not take the others with it.
      const isWorthRepeating = lot.length > 1 && isUndone(error)
      return Promise.all(
        lot.map((one) =>
          (isWorthRepeating ? write([one]) : Promise.reject(error)).catch((last) => endFailed(one, last)),
        ),
      )
    })
  }
  queue.delete(company)
}

/**
 * Whether nothing of a lot is stored for certain. Of one whose connection was lost nobody knows, so it is never written
 * again.
 */
const isUndone = (error: Error & { severity?: string; code?: string }) =>
  error instanceof AppError || Boolean(error.severity && !error.code?.startsWith('57'))

async function write(lot: readonly Waiting[]) {
  const { service, session, joined } = lot[0]!
  const answers = await service.database.transaction(session.company.schema, async (db) => {
    const replies = await joined.write(
      db,
      lot.map((one) => one.joined.item),
    )
    const written = replies.map((reply) => (reply instanceof Error ? reply : JSON.stringify(reply)))
    const kept = lot.flatMap(({ mark, session: { userNo } }, index) =>
      mark && typeof written[index] === 'string' ? { user_no: userNo, ...mark, answer: written[index] } : [],
    )
    db.atEnd(sql`insert into kestrova.answers (company_id, user_no, key, print, answer)
      select ${session.company.id}::integer, user_no, key, print, answer
        from json_to_recordset(${JSON.stringify(kept)}::json)
        as kept (user_no integer, key text, print text, answer text)`)
    return written
  })
  lot.forEach(({ resolve, reject }, index) => {
    const answer = answers[index]!
    if (typeof answer === 'string') resolve(answer)
    else reject(answer)
  })
}

/** A repeat of what is written already fails on its key, and gets the first answer. */
async function endFailed({ service, session, mark, resolve, reject }: Waiting, error: unknown) {
  const [first] = mark ? await service.database.rows<KeptAnswer>(selectKept(session, mark)).catch(() => []) : []
  if (!first) return reject(error)
  try {
    resolve(answerAgain(first, mark!))
  } catch (refusal) {
    reject(refusal)
  }
}
