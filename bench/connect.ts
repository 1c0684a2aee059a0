/*
 * Signs in once and returns `send`, which makes JSON calls with the headers of that sign-in, and
 * `end`. The calls share one agent, so beyond 32 at a time they wait for a free socket. Call `end`
 * last: it destroys the agent's sockets.
 */
import { Agent, request } from 'node:http'
import type { BenchService } from './startService.ts'

/** Calls of a signed-in demo user over connections that are kept; one that is refused fails. */
export async function connect(service: BenchService, login = 'admin', company = 0) {
  const headers = await service.signIn(login, company)
  const agent = new Agent({ keepAlive: true, maxSockets: 32 })
  const send = <Reply>(method: string, path: string, record?: unknown, more: Record<string, string> = {}) =>
    new Promise<Reply>((resolve, reject) => {
      // Without a record the body is empty and its length 0. The length counts bytes, since "é" is
      // one character but two bytes.
      const body = record ? JSON.stringify(record) : ''
      const call = request(
        service.url + path,
        { method, agent, headers: { ...headers, ...more, 'Content-Length': Buffer.byteLength(body) } },
        (reply) => {
          let text = ''
          reply.on('data', (part) => {
            text += part
          })
          reply.on('end', () =>
            reply.statusCode === 200
              ? resolve(JSON.parse(text) as Reply)
              : reject(new Error(`${method} ${path}: ${text}`)),
          )
        },
      )
      call.on('error', reject)
      call.end(body)
    })

  return { send, end: () => agent.destroy() }
}
