/*
 * Replaces the browser's globals by small stubs, so that client code runs in Node. Each `fetch`
 * except that of a translation is recorded as an `Asked` and handed to the test's `answer`, whose
 * result becomes a `Response`. The stubs stay until the test file removes them, as with
 * `vi.unstubAllGlobals`.
 */
import { vi } from 'vitest'

export interface Asked {
  method: string
  host: string
  path: string
  headers: Record<string, string>
  body: string
}

/** A service answers with a record, with [status, record] or with a whole `Response`; nothing means that no reply arrives. */
export type Answer = object | [status: number, body: object] | undefined

/** Sets up what Node lacks of a browser, with a service that answers each request. Answers the list of requests. */
export function fakeBrowser(answer: (request: Asked) => Answer | Promise<Answer>): Asked[] {
  // Handed out at once and filled later, so a test sees new requests in the same list.
  const asked: Asked[] = []
  for (const storage of ['localStorage', 'sessionStorage']) {
    const items = new Map<string, string>()
    vi.stubGlobal(storage, {
      getItem: (key: string) => items.get(key) ?? null,
      setItem: (key: string, value: string) => items.set(key, value),
      removeItem: (key: string) => items.delete(key),
    })
  }
  // A reload can't happen here; it leaves its mark in the hash for a test to find.
  vi.stubGlobal('location', { origin: 'http://service.test', hash: '', reload: () => (location.hash = 'reloaded') })
  vi.stubGlobal('history', {
    state: null,
    replaceState: (_state: unknown, _title: string, url: string) => (location.hash = url),
  })
  vi.stubGlobal('document', { documentElement: { dataset: {} } })
  vi.stubGlobal('navigator', { languages: ['en'], onLine: true })
  vi.stubGlobal(
    'fetch',
    async (address: string, { method = 'GET', headers = {}, body = '', signal }: RequestInit = {}) => {
      // Texts are answered before the recording, so they don't appear among a test's requests.
      if (address.startsWith('translations/')) return new Response('{}')
      const request: Asked = {
        method,
        host: /^\w+:\/\/[^/]+/.exec(address)?.[0] ?? '',
        path: address.replace(/^\w+:\/\/[^/]+/, ''),
        headers: headers as Record<string, string>,
        body: body as string,
      }
      // Recorded before the answer is known, so a request that gets no reply is in the list too.
      asked.push(request)
      // Without a signal this stays pending and the answer alone decides the race.
      const lost = new Promise<never>((_, reject) => signal?.addEventListener('abort', () => reject(signal.reason)))
      const reply = await Promise.race([answer(request), lost])
      if (reply === undefined) throw new TypeError('Failed to fetch')
      if (reply instanceof Response) return reply
      const [status, data] = Array.isArray(reply) ? (reply as [number, object]) : [200, reply]
      return new Response(JSON.stringify(data), { status })
    },
  )
  return asked
}
