import { randomUUID } from 'node:crypto'
import { mkdir, rename, writeFile } from 'node:fs/promises'
import { join } from 'node:path'
import { createTransport } from 'nodemailer'
import type { Settings } from './settings.ts'

/** Milliseconds. */
const patience = 15_000

/** Sends mails and text messages; without a server for them they are written to the outbox in the data folder. */
export interface Messenger {
  sendMail(to: string, subject: string, text: string): Promise<void>
  sendText(phone: string, text: string): Promise<void>
}

export function createMessenger({ smtpUrl, smsUrl, dataDir }: Settings): Messenger {
  // Somebody waits for most messages: a server that is out of reach must not keep him for minutes.
  const mailer = smtpUrl
    ? createTransport({ url: smtpUrl, connectionTimeout: patience, socketTimeout: 2 * patience })
    : undefined
  const from =
    new URL(smtpUrl || 'smtp://localhost').searchParams.get('from') ?? 'KestrovaERP <no-reply@kestrova.example>'
  return {
    async sendMail(to, subject, text) {
      if (mailer) await mailer.sendMail({ from, to, subject, text })
      else await keep(dataDir, 'mail', `To: ${to}\nSubject: ${subject}\n\n${text}\n`)
    },
    async sendText(phone, text) {
      if (!smsUrl) return keep(dataDir, 'text', `To: ${phone}\n\n${text}\n`)
      const reply = await fetch(smsUrl, {
        method: 'POST',
        headers: { 'Content-Type': 'application/json' },
        body: JSON.stringify({ to: phone, text }),
        signal: AbortSignal.timeout(patience),
      })
      if (!reply.ok) throw new Error(`The text message was refused: ${reply.status}`)
    },
  }
}

/** A file appears whole or not at all, named so that a folder listing shows the messages in their order. */
async function keep(dataDir: string, kind: string, content: string) {
  const outbox = join(dataDir, 'outbox')
  await mkdir(outbox, { recursive: true })
  const name = `${new Date().toISOString().replaceAll(':', '-')}-${kind}-${randomUUID().slice(0, 8)}.txt`
  await writeFile(join(outbox, `.${name}`), content, { mode: 0o600 })
  await rename(join(outbox, `.${name}`), join(outbox, name))
}
