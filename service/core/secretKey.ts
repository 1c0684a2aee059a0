import { createCipheriv, createDecipheriv, createHmac, randomBytes } from 'node:crypto'
import { mkdir, readFile, writeFile } from 'node:fs/promises'
import { join } from 'node:path'

/**
 * Keeps secrets that must be readable again, such as the report server's password, and signs what the service hands
 * out.
 */
export interface SecretKey {
  encrypt(text: string): string
  /** Undefined when the text was written with another key. */
  decrypt(text: string): string | undefined
  /** A mark that nobody else can make for this text; fit for a path. */
  sign(text: string): string
}

/** Reads the service's own key from the data folder; the first start makes it. */
export async function openSecretKey(dataDir: string): Promise<SecretKey> {
  const file = join(dataDir, 'secret.key')
  await mkdir(dataDir, { recursive: true })
  await writeFile(file, randomBytes(32).toString('base64'), { flag: 'wx', mode: 0o600, flush: true }).catch(
    (error: NodeJS.ErrnoException) => {
      if (error.code !== 'EEXIST') throw error
    },
  )
  const key = Buffer.from(await readFile(file, 'utf8'), 'base64')
  if (key.length !== 32)
    throw new Error(
      `${file} is damaged. Put back its copy, or delete it: stored passwords of other servers must then be entered again.`,
    )
  return {
    encrypt(text) {
      const start = randomBytes(12)
      const cipher = createCipheriv('aes-256-gcm', key, start)
      const bytes = Buffer.concat([cipher.update(text, 'utf8'), cipher.final()])
      return Buffer.concat([start, cipher.getAuthTag(), bytes]).toString('base64')
    },
    decrypt(text) {
      const bytes = Buffer.from(text, 'base64')
      try {
        const decipher = createDecipheriv('aes-256-gcm', key, bytes.subarray(0, 12))
        decipher.setAuthTag(bytes.subarray(12, 28))
        return Buffer.concat([decipher.update(bytes.subarray(28)), decipher.final()]).toString('utf8')
      } catch {
        return undefined
      }
    },
    sign: (text) => createHmac('sha256', key).update(text).digest('base64url'),
  }
}
