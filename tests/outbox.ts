import { readdir, readFile } from 'node:fs/promises'
import { join } from 'node:path'
import { inject, vi } from 'vitest'

const link = /#(\/\S+)/

/** The path of the link in a mail to an address that none of the earlier mails had. */
export const readLink = (address: string, ...earlier: string[]): Promise<string> =>
  waitForMessage(address, link, earlier)

/** The path of the link that the service with this data folder has mailed to an address. */
export const readLinkIn = (dataDir: string, address: string): Promise<string> =>
  waitForMessage(address, link, [], dataDir)

/** The one-time password that was sent to a phone number. */
export const readCode = (phone: string): Promise<string> => waitForMessage(phone, /\b(\d{6})\b/)

const waitForMessage = (to: string, wanted: RegExp, earlier: string[] = [], dataDir = inject('dataDir')) =>
  vi.waitUntil(
    async () => {
      const outbox = join(dataDir, 'outbox')
      // A hidden one is still being written.
      const names = (await readdir(outbox).catch(() => [])).filter((name) => !name.startsWith('.'))
      const messages = await Promise.all(names.map((name) => readFile(join(outbox, name), 'utf8')))
      return messages
        .filter((message) => message.startsWith(`To: ${to}\n`))
        .map((message) => wanted.exec(message)?.[1])
        .find((found) => found && !earlier.includes(found))
    },
    { timeout: 30_000 },
  )
