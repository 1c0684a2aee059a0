/*
 * Checks what the server sends for the start page and the client's assets under different
 * settings. A temporary folder with a tiny page and three assets stands in for the built client;
 * it is made once and removed at the end. `ask` creates a server for its settings and closes it
 * again, so no setting carries over to the next case.
 */
import { mkdir, mkdtemp, rm, writeFile } from 'node:fs/promises'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { afterAll, beforeAll, expect, test } from 'vitest'
import type { Service } from '../core/call.ts'
import { readSettings } from '../core/settings.ts'
import { createServer } from './createServer.ts'

let folder: string
beforeAll(async () => {
  folder = await mkdtemp(join(tmpdir(), 'kestrova-page-'))
  await mkdir(join(folder, 'assets'))
  await writeFile(join(folder, 'index.html'), '<html lang="en"></html>')
  for (const name of ['start-1.js', 'simulatedDevice-1.js', 'simulatedDevice-1.js.br'])
    await writeFile(join(folder, 'assets', name), '0')
})
afterAll(() => rm(folder, { recursive: true }))

/** The answers of a service with some settings to requests for the client's files. */
async function ask(env: Record<string, string>, ...paths: string[]) {
  // The service holds nothing but settings, so these tests work just for addresses that need no
  // database or session.
  const server = await createServer({ settings: readSettings(env) } as Service, folder)
  const headers = { 'accept-encoding': 'br' }
  const answers = await Promise.all(paths.map((url) => server.inject({ url, headers })))
  await server.close()
  return answers
}

test('The page names the other servers, as plain text whatever their addresses hold', async () => {
  const others = { SERVER_TH: 'https://th.test/', IP_ECHO_URL: 'https://ip.test/?a=1&b="><script>' }
  const [page] = await ask({ DEMO: '0', ...others }, '/')
  // The slash at the end of the first address is gone. In the second, quote and angle brackets are
  // percent-encoded, so they can't end the attribute, and "&" is written as an entity.
  expect(page!.body).toBe(
    '<html data-server-th="https://th.test" data-ip-echo="https://ip.test/?a=1&amp;b=%22%3E%3Cscript%3E" lang="en"></html>',
  )
})

test.each([
  ['1', '<html data-demo="1" lang="en"></html>', [200, 200, 200, 200]],
  ['0', '<html lang="en"></html>', [200, 404, 404, 404]],
])('With DEMO=%s the simulated phone is sent only where its page says so', async (DEMO, page, sent) => {
  // "%73" is an encoded "s", so the second address means the same file as the first. The third
  // asks for the compressed copy directly.
  const simulated = ['simulatedDevice-1.js', '%73imulatedDevice-1.js', 'simulatedDevice-1.js.br']
  const files = ['start-1.js', ...simulated].map((name) => `/assets/${name}`)
  const [start, ...answers] = await ask({ DEMO }, '/', ...files)
  expect([start!.body, answers.map(({ statusCode }) => statusCode)]).toEqual([page, sent])
})
