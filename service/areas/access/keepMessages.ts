import type { Call, Company } from '../../core/call.ts'
import { Undelivered } from '../../core/messenger.ts'
import type { Db } from '../../database/database.ts'
import { raw, type Sql, sql } from '../../database/sql.ts'

/** What a message brings: a mailed link, word of a changed address, the code for a phone, or somebody's work schedule. */
export type MessageKind = 'activation' | 'reset' | 'email' | 'moved' | 'code' | 'plans'

export interface Message {
  /** Whom it is for, as the notice of a late refusal names him. */
  name?: string
  /** A phone number where there is no subject: then it is a text message. */
  to: string
  subject?: string
  text: string
}

/** A message with what must be known of it until it has left. */
export interface Letter {
  kind: MessageKind
  company: Company
  /** The user whom it is about; with plans the employee. */
  person: number
  /** With plans their period: a later letter about it takes the place of one that still waits. */
  about?: string
  /** The user who hears it when the address is refused later. */
  sender?: number
  /** Finds the answers to messages that were handed over together. */
  batch?: string
  /** The point in time after which it is worth nothing. */
  goodUntil: Sql
  message: Message
}

type Sender = Pick<Call, 'service' | 'db'>

/** Tells that a mail waits for its server. */
export const keptMail = 'The mail server does not take the e-mail at present. It is sent as soon as possible.'

/** Whether a message has left, or waits for its next try. */
export type Fate = 'sent' | 'kept'

/**
 * Sends a message that its user waits for. What the server doesn't take now is kept and tried again (`sendKept`); what it
 * refuses for good fails with `Undelivered`.
 */
export async function sendMessage({ service, db }: Sender, letter: Letter): Promise<Fate> {
  const { to, subject, text } = letter.message
  try {
    if (subject === undefined) await service.messenger.sendText(to, text)
    else await service.messenger.sendMail(to, subject, text)
    return 'sent'
  } catch (error) {
    if (!(error instanceof Undelivered) || error.why === 'refused') throw error
    await keepMessages({ service, db }, [letter], 1)
    return 'kept'
  }
}

/** Stores messages encrypted, since they hold links and codes. Those that were never tried are due at once. */
export async function keepMessages({ service, db }: Sender, letters: readonly Letter[], tries = 0): Promise<void> {
  for (const { kind, company, person, about, sender, batch, goodUntil, message } of letters) {
    // One that is on its way just now goes ahead.
    if (about)
      await db.run(sql`delete from kestrova.messages where company_id = ${company.id} and kind = ${kind}
        and person = ${person} and about = ${about} and not is_refused and (tries > 0 or next_try <= now())`)
    await db.run(sql`
      insert into kestrova.messages (company_id, kind, person, about, sender, batch, sealed, good_until, next_try, tries)
      values (${company.id}, ${kind}, ${person}, ${about ?? null}, ${sender ?? null}, ${batch ?? null},
        ${service.secretKey.encrypt(JSON.stringify(message))}, ${goodUntil},
        now() + ${tries} * interval '1 minute', ${tries})`)
  }
}

const isAfter = (which: Sql) => sql`exists (select from kestrova.messages older
  where (older.company_id, older.kind, older.person) = (one.company_id, one.kind, one.person)
    and older.id < one.id and not older.is_refused and ${which})`

/**
 * Whether an earlier message of its kind to the same person must leave before this `one`: the month's schedule would else
 * come after that of a week which has changed since.
 */
export const isBehind: Sql = isAfter(raw('true'))

/** The same where the mail server has put that one off. */
export const isHeldUp: Sql = isAfter(raw('older.tries > 0'))

/** Forgets what waits for somebody and has been replaced, or isn't good any more. */
export const forgetMessages = (db: Db, kind: MessageKind, company: Company, person: number): Promise<unknown> =>
  db.run(sql`delete from kestrova.messages where company_id = ${company.id} and kind = ${kind} and person = ${person}`)
