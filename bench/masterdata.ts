/*
 * Measures how fast bank records are created through the service, then how fast they are found
 * among a million. The creations run first, over requests that share a pool of kept connections.
 * Then the million rows are inserted directly into the database, so they don't weigh on the
 * creation rate, and a separate connection times the searches one after another.
 */
import { Agent, request } from 'node:http'
import { connect } from './connect.ts'
import { type Figure, percentile95, runClients, timeSearches } from './measure.ts'
import type { BenchService } from './startService.ts'

/** Creating records, and finding them among a million. */
export async function measureMasterData(service: BenchService): Promise<Figure[]> {
  const headers = await service.signIn('admin')
  const agent = new Agent({ keepAlive: true, maxSockets: 32 })
  const send = (method: string, path: string, body: string, more: Record<string, string> = {}) =>
    new Promise<void>((resolve, reject) => {
      const call = request(
        service.url + path,
        { method, agent, headers: { ...headers, ...more, 'Content-Length': Buffer.byteLength(body) } },
        (reply) => {
          // The body isn't used, but it has to be read: otherwise 'end' wouldn't come and the
          // promise would stay open.
          reply.resume()
          reply.on('end', () =>
            reply.statusCode === 200 ? resolve() : reject(new Error(`${method} ${path}: ${reply.statusCode}`)),
          )
        },
      )
      call.on('error', reject)
      call.end(body)
    })
  const create = (index: number) =>
    send(
      'PUT',
      '/api/Bank/',
      JSON.stringify({ bank_code: `N${index}`, bank_name: `New bank ${index}`, bank_activation_flag: true }),
      {
        'Idempotency-Key': `bench-${index}`,
      },
    )
  // An uncounted round to warm up. Its codes start at N1000000, so neither they nor their
  // idempotency keys meet N0 to N19999 of the measured round.
  await runClients(16, 2000, (index) => create(index + 1_000_000))
  const created = await runClients(16, 20_000, create)

  // Making them through the service would take a quarter of an hour.
  await service.inDatabase(async (client) => {
    await client.query(`insert into bankmst (bank_code, bank_name, bank_activation_flag)
      select 'B' || n, (array['Harbour', 'River', 'Mountain', 'Valley'])[1 + n % 4] || ' ' || n || ' Savings', 1
        from generate_series(1, 1000000) n`)
    await client.query('vacuum analyze bankmst')
  })
  agent.destroy()
  const reader = await connect(service)
  const search = (fields: object) => reader.send('POST', '/api/Bank/', { limit: 10, ...fields })
  await search({})
  const firstPage = await timeSearches(200, () => search({}))
  // Run 1 asks for "harbour 1001". Row 1001 is a River, as 1001 % 4 is 1, but row 10012 is
  // "Harbour 10012 Savings", which begins with the same letters.
  const quickSearch = await timeSearches(200, (run) => search({ q: `harbour ${1000 + run}` }))
  reader.end()
  return [
    {
      name: 'Master records created by 16 clients',
      value: created.times.length / created.seconds,
      unit: 'a second',
      limit: { least: 1000 },
    },
    { name: 'First page of a million rows', value: percentile95(firstPage), unit: 'ms', limit: { most: 50 } },
    { name: 'Quick search in a million rows', value: percentile95(quickSearch), unit: 'ms', limit: { most: 50 } },
  ]
}
