/*
 * Checks which status `sendError` gives to a failure. Each case puts its failing function behind a
 * route of a bare server, so the failure passes through Fastify's own error handling. The failures
 * are real ones from the database or the connection, and the cases share one test service.
 */
import fastify from 'fastify'
import { afterAll, beforeAll, expect, test } from 'vitest'
import { connectAlone } from '../database/connectAlone.ts'
import { sql } from '../database/sql.ts'
import { openTestService, type TestService } from '../testing/openTestService.ts'
import { sendError } from './sendError.ts'

let service: TestService
beforeAll(async () => {
  service = await openTestService()
})
afterAll(() => service.close())

/**
 * The large number exceeds the 2,147,483,647 that an int can hold, so the database refuses the
 * value itself.
 */
const run = (text: string) => service.service.database.transaction('kestrova', (db) => db.run(sql`select ${text}::int`))
const raise = (code: string) =>
  service.service.database.script(`do $$ begin raise exception 'Planted' using errcode = '${code}'; end $$`)

test.each([
  ['a full disk', () => raise('53100'), 503],
  ['a database that is starting', () => raise('57P03'), 503],
  ['a database that is away', () => connectAlone({ host: '127.0.0.1', port: 1 }), 503],
  [
    'a connection that was lost on the way',
    () =>
      service.service.database.transaction('kestrova', async (db) => {
        // The loss of the connection is swallowed here, so that the next statement meets a
        // connection already gone.
        await db.run(sql`select pg_terminate_backend(pg_backend_pid())`).catch(() => {})
        await db.run(sql`select 1`)
      }),
    503,
  ],
  ['a value that can not be stored', () => run('99999999999'), 400],
  ['a fault of our own', () => raise('42601'), 500],
])('A fault that passes is told from one that needs a new start: %s', async (_name, fail, status) => {
  const server = fastify()
  server.setErrorHandler(sendError)
  server.put('/', fail)
  const reply = await server.inject({ method: 'PUT', url: '/' })
  expect([reply.statusCode, reply.json().code]).toEqual([status, status])
})
