/*
 * Puts a relay between `News` and the database and lets it fall silent without closing, so that
 * the loss shows only through the probe's unanswered statement. `News` must then connect anew
 * through the same relay.
 */
import { once } from 'node:events'
import { type AddressInfo, connect, createServer, type Socket } from 'node:net'
import { join } from 'node:path'
import { expect, inject, onTestFinished, test } from 'vitest'
import { connectAlone } from './connectAlone.ts'
import { announce, News } from './News.ts'

test('A line that is cut without a word is noticed: all is doubted, and news is heard again', async () => {
  const [host, port] = [inject('databaseHost'), inject('databasePort')]
  const account = { user: 'kestrova', database: 'postgres' }
  const sockets: Socket[] = []
  const relay = createServer({ allowHalfOpen: true }, (near) => {
    const far = host.startsWith('/') ? connect(join(host, `.s.PGSQL.${port}`)) : connect(port, host)
    for (const socket of [near, far]) sockets.push(socket.on('error', () => {}))
    near.pipe(far).pipe(near)
  }).listen(0, '127.0.0.1')
  await once(relay, 'listening')
  const news = new News({ host: '127.0.0.1', port: (relay.address() as AddressInfo).port, ...account })
  const other = await connectAlone({ host, port, ...account })
  onTestFinished(async () => {
    // Closing comes first, since it marks the news as closed; otherwise the destroyed sockets
    // would set off another round of listening.
    const closed = news.close()
    for (const socket of sockets) socket.destroy()
    relay.close()
    await Promise.all([closed, other.end()])
  })
  const heard: string[] = []
  // A call without a subject means doubt: the first comes while no client is set, the second once
  // listening works again.
  news.on('sessions', (subject) => heard.push(subject ?? (news.isHeard ? 'back' : 'lost')))
  await news.listen()

  // The sockets stay open but pass nothing on, so no 'end' arrives and the probe's `select` runs
  // into its timeout of 3000 ms.
  for (const socket of sockets) socket.unpipe().pause()
  await expect.poll(() => heard).toEqual(['lost', 'back'])
  await other.query(announce('sessions', '7').toQuery())
  await expect.poll(() => heard).toContain('7')
})
