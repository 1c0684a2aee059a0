import { randomUUID } from 'node:crypto'
import { mkdir, rename, writeFile } from 'node:fs/promises'
import { join } from 'node:path'
import { createTransport } from 'nodemailer'
import type { Settings } from './settings.ts'

/** Milliseconds. */
const patience = 15_000

/** Connections to the mail server that all mails of a service share; many servers take no more than a few of them. */
export const sharedConnections = 2

/**
 * Why a message didn't leave: it was refused for good, it may be taken later, or nothing can leave at present, whoever it
 * is for.
 */
type Hindrance = 'refused' | 'putOff' | 'outOfReach'

export class Undelivered extends Error {
  readonly why: Hindrance

  constructor(message: string, why: Hindrance) {
    super(message)
    this.why = why
  }
}

/**
 * Sends mails and text messages; without a server for them they are written to the outbox in the data folder. What
 * doesn't leave fails with `Undelivered`.
 */
export interface Messenger {
  sendMail(to: string, subject: string, text: string): Promise<void>
  sendText(phone: string, text: string): Promise<void>
}

export function createMessenger({ smtpUrl, smsUrl, dataDir }: Settings): Messenger {
  // Somebody waits for most messages: a server that is out of reach must not keep him for minutes.
  const mailer = smtpUrl
    ? createTransport({
        url: smtpUrl,
        pool: true,
        maxConnections: sharedConnections,
        idleTimeout: patience,
        connectionTimeout: patience,
        greetingTimeout: patience,
        socketTimeout: patience,
      })
    : undefined
  const from =
    new URL(smtpUrl || 'smtp://localhost').searchParams.get('from') ?? 'KestrovaERP <no-reply@kestrova.example>'
  return {
    async sendMail(to, subject, text) {
      if (!mailer) return keep(dataDir, 'mail', `To: ${to}\nSubject: ${subject}\n\n${text}\n`)
      const signal = AbortSignal.timeout(2 * patience)
      await mailer.sendMail({ from, to, subject, text, signal }).catch((error: MailFault) => {
        throw new Undelivered(error.message, hindranceOf(error))
      })
    },
    async sendText(phone, text) {
      if (!smsUrl) return keep(dataDir, 'text', `To: ${phone}\n\n${text}\n`)
      const { ok, status } = await fetch(smsUrl, {
        method: 'POST',
        headers: { 'Content-Type': 'application/json' },
        body: JSON.stringify({ to: phone, text }),
        signal: AbortSignal.timeout(patience),
      }).catch((error: Error) => {
        throw new Undelivered(error.message, 'outOfReach')
      })
      if (!ok)
        throw new Undelivered(`The text message was refused: ${status}`, refusesNumber(status) ? 'refused' : 'putOff')
    },
  }
}

interface MailFault extends Error {
  code?: string
  command?: string
  permanent?: boolean
}

/** Only the answer to an address or its mail is about that mail; what comes before is about the server or its settings. */
function hindranceOf({ code, command = '', permanent }: MailFault): Hindrance {
  if (command === 'RCPT TO' || command === 'DATA') return permanent ? 'refused' : 'putOff'
  if (command === 'API' && code === 'EENVELOPE') return 'refused' // nothing that a mail can be addressed to
  return code === 'EABORT' ? 'putOff' : 'outOfReach'
}

/** Other answers are about the account at the message server, or ask for patience. */
const refusesNumber = (status: number) => [400, 404, 410, 422].includes(status)

/** A file appears whole or not at all, named so that a folder listing shows the messages in their order. */
async function keep(dataDir: string, kind: string, content: string) {
  const outbox = join(dataDir, 'outbox')
  await mkdir(outbox, { recursive: true })
  const name = `${new Date().toISOString().replaceAll(':', '-')}-${kind}-${randomUUID().slice(0, 8)}.txt`
  await writeFile(join(outbox, `.${name}`), content, { mode: 0o600 })
  await rename(join(outbox, `.${name}`), join(outbox, name))
}
