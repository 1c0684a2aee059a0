import { readFile } from 'node:fs/promises'
import { join } from 'node:path'
import type { FastifyInstance } from 'fastify'
import type { Service } from '../core/call.ts'

/**
 * Serves the page that starts the client. The other servers that users may choose are written into it, so that nobody
 * waits for them, and whether there is a demo.
 */
export function addStartPage(server: FastifyInstance, { settings }: Service, clientFolder: string): void {
  const told = {
    'server-my': settings.serverMy,
    'server-th': settings.serverTh,
    'ip-echo': settings.ipEchoUrl,
    demo: settings.demo && '1',
  }
  const attributes = Object.entries(told).flatMap(([name, address]) =>
    address ? [` data-${name}="${encodeURI(address).replaceAll('&', '&amp;')}"`] : [],
  )
  server.get('/', async (_request, reply) => {
    // Read each time: a new build may have taken its place.
    const page = await readFile(join(clientFolder, 'index.html'), 'utf8')
    return reply
      .type('text/html; charset=utf-8')
      .header('Cache-Control', 'no-cache')
      .send(page.replace('<html', () => `<html${attributes.join('')}`))
  })
}
