/*
 * Runs the service as a child process and talks to it over HTTP. Starting waits until the output
 * tells that it answers; the object given back then offers requests, sign-in, registration, upload
 * and stop, all bound to that one process. Signing in yields a company's headers, which the caller
 * hands to `send` or `upload`. Output is collected beyond the start, so that later failures can
 * quote it.
 */
import { spawn } from 'node:child_process'
import { once } from 'node:events'
import { readdir, readFile } from 'node:fs/promises'
import { join } from 'node:path'

export type OwnService = Awaited<ReturnType<typeof startOwnService>>

/** A company, and the header that proves its administrator. */
export interface SignedIn {
  id: number
  headers: Record<string, string>
}

export const ownPassword = 'long enough'

/** Starts the built service without the demo, as an operator does. Fails with what it said if it ends instead. */
export async function startOwnService(
  script: string,
  env: Record<string, string> & { PORT: string; DATA_DIR: string },
) {
  const url = `http://127.0.0.1:${env.PORT}`
  // Later entries win: the fixed values replace those inherited from this process, and `env`
  // replaces both.
  const child = spawn(process.execPath, [script], {
    env: { ...process.env, DEMO: '0', HOST: '', DATABASE_URL: '', PUBLIC_URL: '', SMTP_URL: '', ...env },
  })
  // 'close' comes after the output streams have ended, so `said` is complete when it becomes the
  // error's message.
  const ended = once(child, 'close')
  let said = ''
  // The whole text so far is searched, so the words are found even if they arrive in two pieces.
  // Once this has resolved, the end of the process no longer rejects it.
  await new Promise<void>((resolve, reject) => {
    for (const output of [child.stdout, child.stderr])
      output.on('data', (text) => (said += text).includes('answers at') && resolve())
    void ended.then(() => reject(new Error(said)))
  })

  const send = async (method: string, path: string, body?: unknown, headers: Record<string, string> = {}) => {
    const reply = await fetch(url + path, { method, headers, ...(body ? { body: JSON.stringify(body) } : {}) })
    return { status: reply.status, body: (await reply.json()) as any }
  }
  // The company's number goes before the token: company 7 sends "Bearer 7:" followed by the token.
  const signIn = async (id: number): Promise<SignedIn> => {
    const sent = { grant_type: 'client_credentials', client_id: id, client_secret: `admin:${ownPassword}` }
    const { body } = await send('POST', '/oauth/token', sent)
    if (!body.access_token) throw new Error(JSON.stringify(body))
    return { id, headers: { Authorization: `Bearer ${id}:${body.access_token}` } }
  }
  return {
    url,
    pid: child.pid!,
    said: () => said,
    send,
    signIn,
    /** Registers a company, follows the link in its mail and signs in. */
    async register(company: string): Promise<SignedIn> {
      const email = `${company.toLowerCase()}@owner.example`
      const { body } = await send('PUT', '/public/api/CompanyRegistration/', { company, email, region: 'KL' })
      if (!body.result) throw new Error(`${company} was not registered. ${said}`)
      const outbox = join(env.DATA_DIR, 'outbox')
      const files = (await readdir(outbox)).filter((file) => !file.startsWith('.'))
      const mails = await Promise.all(files.map((file) => readFile(join(outbox, file), 'utf8')))
      // The outbox may hold mails of several companies, so the address picks the right one.
      const [, secretData, activationKey] = /#\/\w+\/(\S+)\/(\S+)/.exec(mails.find((mail) => mail.includes(email))!)!
      const password = { secretData, activationKey, setPassword: ownPassword, setConfirm: ownPassword }
      return signIn((await send('PUT', '/public/api/User/Activation/Set/', password)).body.compId)
    },
    /** Keeps a document for the company and answers its path. */
    async upload({ headers }: SignedIn, bytes: Buffer): Promise<string> {
      const body = new FormData()
      body.set('routePath', '/HumanResource/Master/Employee')
      // The first five characters make the random bytes begin like a PDF. No content type is set,
      // because fetch adds it with the form's boundary.
      body.set('file', new Blob(['%PDF-', new Uint8Array(bytes)]), 'paper.pdf')
      const reply = await fetch(`${url}/api/FileUpload`, { method: 'PUT', headers, body })
      return ((await reply.json()) as { filePath: string }).filePath
    },
    async stop(signal: NodeJS.Signals = 'SIGTERM') {
      child.kill(signal)
      await ended
    },
  }
}
