/*
 * Kills a service again and again while eight writers store banks, then compares what was
 * confirmed with what the last service exports. A code counts as confirmed once its answer carries
 * a number, and the list grows over all rounds on one data folder.
 */
import { expect, onTestFinished, test } from 'vitest'
import { startOwnService } from '../../bench/ownService.ts'
import { findFreePort, startScript } from '../startApp.ts'
import { makeFolder } from './machines.ts'

test('Twenty kills during writes lose no confirmed record, and a second service on the same data is refused', async () => {
  const env = { PORT: String(await findFreePort()), DATA_DIR: await makeFolder() }
  let service = await startOwnService(startScript, env)
  onTestFinished(() => service.stop())
  const { id } = await service.register('Trader')
  const confirmed: string[] = []
  for (let round = 1; round <= 20; round++) {
    const { headers } = await service.signIn(id)
    // Round 1 is killed at 5 newly confirmed records, round 20 at 100.
    const enough = confirmed.length + 5 * round
    let killed: Promise<void> | undefined
    const write = async (client: number) => {
      for (let count = 0; ; count++) {
        const bank_code = `K${round}-${client}-${count}`
        const record = { bank_code, bank_name: 'Written before the end' }
        const answer = await service.send('PUT', '/api/Bank/', record, headers).catch(() => undefined)
        if (!answer) return
        // push returns the new length, which equals enough just once, so one kill is sent while
        // the writers go on until a send fails.
        if (answer.body.bank_no && confirmed.push(bank_code) === enough) killed = service.stop('SIGKILL')
      }
    }
    await Promise.all(Array.from({ length: 8 }, (_, client) => write(client)))
    await killed
    service = await startOwnService(startScript, env)
  }

  const { headers } = await service.signIn(id)
  const { body } = await service.send('POST', '/api/Bank/Export', { attributes: ['bank_code'] }, headers)
  const stored = new Set(body.data.map((row: { bank_code: string }) => row.bank_code))
  expect(confirmed.length).toBeGreaterThan(100)
  // A stored record that was never confirmed is allowed: its answer may have died with the
  // service.
  expect(confirmed.filter((code) => !stored.has(code))).toEqual([])
  await expect(startOwnService(startScript, env)).rejects.toThrow('Another service already works on this data')
})
