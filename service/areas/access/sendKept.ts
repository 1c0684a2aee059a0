import type { Call, Service } from '../../core/call.ts'
import { logFault } from '../../core/logFault.ts'
import { sharedConnections, Undelivered } from '../../core/messenger.ts'
import { sql } from '../../database/sql.ts'
import { notifyUsers } from '../notifications/notifyUsers.ts'
import { addressOfEmployee } from './addressOfEmployee.ts'
import { isBehind, type Message, type MessageKind } from './keepMessages.ts'
import { noteMail } from './noteMail.ts'

interface Kept {
  id: number
  company_id: number
  kind: MessageKind
  person: number
  sender: number | null
  batch: string | null
  sealed: string
  tries: number
  is_over: boolean
}

/** Kind of the notice about a message that never arrives. */
const undeliverable = 'E-mail Not Delivered'

/** Who sends for a service, and how often it was told that there is something to send. */
interface Round {
  senders: Set<Promise<void>>
  calls: number
  isEnding?: boolean
}

const rounds = new WeakMap<Service, Round>()

/** Sends the kept messages that are due, also those of other services that share the database; each is sent by one. */
export async function sendKept(service: Service): Promise<void> {
  const round = rounds.get(service) ?? { senders: new Set(), calls: 0 }
  rounds.set(service, round)
  round.calls++
  while (round.senders.size < sharedConnections) {
    const sender: Promise<void> = sendDue(service, round).finally(() => round.senders.delete(sender))
    round.senders.add(sender)
  }
  await Promise.all(round.senders)
}

/** Lets those that are on their way arrive: else the next service would send them again. */
export async function stopSending(service: Service): Promise<void> {
  const round = rounds.get(service)
  if (!round) return
  round.isEnding = true
  await Promise.all(round.senders)
}

async function sendDue(service: Service, round: Round) {
  try {
    for (let calls = -1; calls !== round.calls; ) {
      calls = round.calls
      for (let one; !round.isEnding && (one = await takeDue(service)); ) {
        if (await deliver(service, one)) continue
        // As long as a colleague gets through, the rest is his.
        if (round.senders.size === 1) await putOffAll(service)
        return
      }
    }
  } catch (error) {
    if (!service.database.isClosed) logFault('Kept messages could not be sent', error)
  }
}

/**
 * Takes the next message for as long as a try may last; when its service ends meanwhile, another one takes it again.
 * Those of a company whose upgrade takes long, or fails, would hold up all others.
 */
async function takeDue({ database, companies }: Service): Promise<Kept | undefined> {
  const usable = companies.list().filter(({ schema }) => !database.isPutOff(schema))
  const [one] = await database.rows<Kept>(sql`
    update kestrova.messages set next_try = now() + interval '5 minutes' where id = (
      select id from kestrova.messages one
      where next_try <= now() and not is_refused and company_id = any(${usable.map(({ id }) => id)})
        and not ${isBehind}
      order by next_try, id limit 1 for update skip locked)
    returning id, company_id, kind, person, sender, batch, sealed, tries, good_until <= now() as is_over`)
  return one
}

/** False when nothing can leave at present. */
async function deliver(service: Service, one: Kept): Promise<boolean> {
  const { database, companies, messenger, secretKey } = service
  const text = secretKey.decrypt(one.sealed)
  const message = text ? (JSON.parse(text) as Message) : undefined
  // A schedule goes where its employee reads his mails by now. Links and codes are good only for their own address.
  if (message && one.kind === 'plans') message.to = (await findAddress(service, one)) ?? ''
  if (!message?.to || one.is_over) {
    await giveUp(service, one, message, 'it is of no use any more')
    return true
  }
  try {
    if (message.subject === undefined) await messenger.sendText(message.to, message.text)
    else await messenger.sendMail(message.to, message.subject, message.text)
  } catch (error) {
    const why = error instanceof Undelivered ? error.why : 'putOff'
    if (why === 'refused') await giveUp(service, one, message, (error as Error).message)
    else await putOff(service, one, why === 'outOfReach', error)
    return why !== 'outOfReach'
  }
  await database.rows(sql`delete from kestrova.messages where id = ${one.id}`)
  const company = one.kind === 'activation' && companies.find(one.company_id)
  if (company) await database.transaction(company.schema, (db) => noteMail(db, one.person, 'sent'))
  return true
}

async function findAddress({ database, companies }: Service, { company_id, person }: Kept) {
  const company = companies.find(company_id)
  if (!company) return undefined
  const read = sql`select ${addressOfEmployee} as address from thp_employee where emp_id = ${person}`
  return (await database.transaction(company.schema, (db) => db.row<{ address: string | null }>(read)))?.address
}

const putOff = async ({ database, companies }: Service, one: Kept, isServer: boolean, error: unknown) => {
  if (!one.tries) logFault('A message is kept until it can be sent', error, { company: companies.find(one.company_id) })
  // The server's own trouble says nothing about this message, so it doesn't wait longer each time.
  const minutes = isServer ? 1 : Math.min(2 ** one.tries, 30)
  await database.rows(sql`update kestrova.messages set next_try = now() + ${minutes} * interval '1 minute',
    tries = ${isServer ? Math.max(one.tries, 1) : one.tries + 1} where id = ${one.id}`)
}

const putOffAll = ({ database }: Service) =>
  database.rows(sql`update kestrova.messages set next_try = now() + interval '1 minute', tries = greatest(tries, 1)
    where next_try <= now()`)

/** Ends a message that never arrives, and tells whoever had it sent. */
async function giveUp(service: Service, one: Kept, message: Message | undefined, reason: string) {
  const company = service.companies.find(one.company_id)
  logFault(`A message was given up: ${JSON.stringify(reason)}`, undefined, { company })
  // Whoever waits for the answers to his messages finds it there.
  if (one.batch && !one.is_over)
    await service.database.rows(sql`update kestrova.messages set is_refused = true, sealed = '' where id = ${one.id}`)
  else await service.database.rows(sql`delete from kestrova.messages where id = ${one.id}`)
  if (!company) return
  await service.database.transaction(company.schema, async (db) => {
    if (one.kind === 'activation') await noteMail(db, one.person, 'refused')
    if (!one.sender || !message) return
    const call = { db, session: { company, userNo: one.sender } } as Call
    const text = `${message.name ?? ''} (${message.to})`
    await notifyUsers(call, [one.sender], { type: undeliverable, record: one.person, text })
  })
}
