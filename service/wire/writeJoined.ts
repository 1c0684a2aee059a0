import type { Service, Session } from '../core/call.ts'
import type { Joined } from '../core/joined.ts'
import { sql } from '../database/sql.ts'

/** A write that waits for its turn. `key` marks repeats of the same request. */
interface Waiting {
  service: Service
  session: Session
  joined: Joined<any>
  key?: string
  resolve: (answer: string) => void
  reject: (error: unknown) => void
}

/** What waits for each kind of write in each company. */
const queues = new Map<string, Waiting[]>()

/** Writes together with all others that come while an earlier lot is on its way to disk. */
export function writeJoined(service: Service, session: Session, joined: Joined, key?: string): Promise<string> {
  const name = `${session.company.id} ${joined.write.name}`
  return new Promise((resolve, reject) => {
    const waiting = { service, session, joined, key, resolve, reject }
    const queue = queues.get(name)
    if (queue) queue.push(waiting)
    else {
      queues.set(name, [waiting])
      void work(name)
    }
  })
}

async function work(name: string) {
  for (let lot = queues.get(name)!; lot.length; lot = queues.get(name)!) {
    queues.set(name, [])
    // One that can't be written must not take the others with it.
    await write(lot).catch(() => Promise.all(lot.map((one) => write([one]).catch((error) => endFailed(one, error)))))
  }
  queues.delete(name)
}

async function write(lot: readonly Waiting[]) {
  const { service, session, joined } = lot[0]!
  const answers = await service.database.transaction(session.company.schema, async (db) => {
    const replies = await joined.write(
      db,
      lot.map((one) => one.joined.item),
    )
    const written = replies.map((reply) => (reply instanceof Error ? reply : JSON.stringify(reply)))
    const kept = lot.flatMap(({ key, session: { userNo } }, index) =>
      key && typeof written[index] === 'string' ? { user_no: userNo, key, answer: written[index] } : [],
    )
    db.atEnd(sql`insert into kestrova.answers (company_id, user_no, key, answer)
      select ${session.company.id}::integer, user_no, key, answer from json_to_recordset(${JSON.stringify(kept)}::json) as kept (user_no integer, key text, answer text)`)
    return written
  })
  lot.forEach(({ resolve, reject }, index) => {
    const answer = answers[index]!
    if (typeof answer === 'string') resolve(answer)
    else reject(answer)
  })
}

/** A repeat of what is written already fails on its key, and gets the first answer. */
async function endFailed({ service, session: { company, userNo }, key, resolve, reject }: Waiting, error: unknown) {
  const first = await service.database
    .rows<{ answer: string }>(sql`select answer from kestrova.answers where company_id = ${company.id} and user_no = ${userNo} and key = ${key ?? null}`)
    .catch(() => [])
  if (first[0]) resolve(first[0].answer)
  else reject(error)
}
