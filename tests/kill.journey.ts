import { type ChildProcess, spawn } from 'node:child_process'
import { mkdtemp } from 'node:fs/promises'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { afterAll, beforeAll, expect, test } from 'vitest'
import { removeData } from '../service/testing/removeData.ts'
import { findFreePort, startScript } from './startApp.ts'

let dataDir: string
let port: number
let service: ChildProcess

beforeAll(async () => {
  dataDir = await mkdtemp(join(tmpdir(), 'kestrova-kill-'))
  port = await findFreePort()
})
afterAll(async () => {
  const ended = new Promise((resolve) => service.on('exit', resolve))
  service.kill('SIGTERM')
  await ended
  await removeData(dataDir)
})

/** Starts the service; answers what it says when it ends instead. */
async function start(): Promise<{ process: ChildProcess; refusal?: string }> {
  const env = {
    ...process.env,
    PORT: String(port),
    DATA_DIR: dataDir,
    DATABASE_URL: '',
    DEMO: '1',
    DEMO_PASSWORD: 'kestrova-demo',
  }
  const started = spawn(process.execPath, [startScript], { env, stdio: ['ignore', 'pipe', 'pipe'] })
  let complaint = ''
  started.stderr.on('data', (text) => {
    complaint += text
  })
  const refusal = await new Promise<string | undefined>((resolve) => {
    started.stdout.on('data', (text) => String(text).includes('answers at') && resolve(undefined))
    started.on('exit', () => resolve(complaint))
  })
  return { process: started, refusal }
}

const call = async (path: string, init: RequestInit) =>
  (await fetch(`http://127.0.0.1:${port}${path}`, init)).json() as Promise<any>

test('Twenty kills during writes lose no confirmed record, and a second service on the same data is refused', async () => {
  const confirmed: string[] = []
  for (let round = 1; round <= 20; round++) {
    const started = await start()
    expect(started.refusal).toBeUndefined()
    service = started.process
    const token = await call('/oauth/token', {
      method: 'POST',
      body: new URLSearchParams({
        grant_type: 'client_credentials',
        client_id: '1',
        client_secret: 'admin:kestrova-demo',
      }),
    })
    const headers = { Authorization: `Bearer 1:${token.access_token}` }
    if (round === 20) {
      const { data } = await call('/api/Bank/Export', {
        method: 'POST',
        headers,
        body: new URLSearchParams({ attributes: 'bank_code' }),
      })
      const stored = new Set(data.map((row: { bank_code: string }) => row.bank_code))
      expect(confirmed.length).toBeGreaterThan(100)
      expect(confirmed.filter((code) => !stored.has(code))).toEqual([])
      break
    }
    const killed = new Promise((resolve) => service.on('exit', resolve))
    const enough = confirmed.length + 5 * round
    await Promise.all(
      Array.from({ length: 8 }, async (_, client) => {
        for (let count = 0; ; count++) {
          const bank_code = `K${round}-${client}-${count}`
          const stored = await call('/api/Bank/', {
            method: 'PUT',
            headers,
            body: JSON.stringify({ bank_code, bank_name: 'Written before the end' }),
          }).catch(() => undefined)
          if (!stored) return
          if (stored.bank_no && confirmed.push(bank_code) === enough) service.kill('SIGKILL')
        }
      }),
    )
    await killed
  }
  expect((await start()).refusal).toContain('Another service already works on this data')
}, 180_000)
