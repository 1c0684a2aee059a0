import { mkdtemp, rm, writeFile } from 'node:fs/promises'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import fastify from 'fastify'
import { expect, test } from 'vitest'
import type { Service } from '../core/call.ts'
import { readSettings } from '../core/settings.ts'
import { addStartPage } from './startPage.ts'

test('The page names the other servers, as plain text whatever their addresses hold', async () => {
  const folder = await mkdtemp(join(tmpdir(), 'kestrova-page-'))
  await writeFile(join(folder, 'index.html'), '<html lang="en"></html>')
  const server = fastify()
  const settings = readSettings({ SERVER_TH: 'https://th.test/', IP_ECHO_URL: 'https://ip.test/?a=1&b="><script>' })
  addStartPage(server, { settings } as Service, folder)
  expect((await server.inject('/')).body).toBe(
    '<html data-server-th="https://th.test" data-ip-echo="https://ip.test/?a=1&amp;b=%22%3E%3Cscript%3E" lang="en"></html>',
  )
  await server.close()
  await rm(folder, { recursive: true })
})
