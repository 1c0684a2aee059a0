import { cp, readFile, rm } from 'node:fs/promises'
import { join } from 'node:path'
import { gunzipSync } from 'node:zlib'
import { expect, test } from 'vitest'
import { sql } from '../../service/database/sql.ts'
import { expectBooksInOrder } from '../../service/testing/expectBooksInOrder.ts'
import { makeFolder, openBusiness, provideDatabase, runTool, start } from './machines.ts'

test('A backup of a running service is restored elsewhere: from the embedded database to a given one, and back', async () => {
  const backups = await makeFolder()
  const first = { DATA_DIR: await makeFolder() }
  expect(runTool('backup', join(backups, 'none'), first)).toEqual({
    status: 1,
    said: expect.stringContaining('No service has worked'),
  })
  let service = await start(first)
  expect(runTool('backup', join(backups, 'none'), first).said).toContain('There is no company')
  const owner = await service.register('Gaharu')
  const invoice = await openBusiness(service, owner)
  const path = await service.upload(owner, Buffer.from([0, 9, 10, 99, 100, 255]))
  const readPaper = () => service.send('PUT', '/api/FileDownload', { path }, owner.headers)
  const readProducts = () => service.send('POST', '/api/Product/', {}, owner.headers)
  const [paper, products] = [await readPaper(), await readProducts()]
  expect(paper.body.buffer.data.slice(5)).toEqual([0, 9, 10, 99, 100, 255])
  expect(await invoice(service)).toBe(1)

  const given = await provideDatabase()
  const places = [first, { ...given.env, SMTP_URL: 'smtp://127.0.0.1:9' }, { DATA_DIR: await makeFolder() }]
  let sealed = ''
  for (const step of [1, 2]) {
    const backup = join(backups, `day ${step}`)
    expect(runTool('backup', backup, places[step - 1]!)).toMatchObject({ status: 0 })
    // The service has worked on beside it; what it stores now is not in the backup.
    await invoice(service)
    const addDebtor = async (dbtr_code: string) =>
      (await service.send('PUT', '/api/Debtor/', { dbtr_code, dbtr_name1: dbtr_code, dbtr_term: 1 }, owner.headers))
        .body
    const { dbtr_no: lost } = await addDebtor('Lost')
    await service.stop()
    expect(runTool('restore', backup, places[step - 1]!).said).toContain('has companies already')
    const restored = runTool('restore', backup, places[step]!)
    expect([restored.status, restored.said]).toEqual([0, expect.stringContaining('PUT /api/BillControl/AR-BIL/I/INV')])
    service = await start(places[step]!)
    expect([await readPaper(), await readProducts()]).toEqual([paper, products])
    expect(await invoice(service)).toBe(step + 1)
    // A window that still shows the lost debtor must not change the next one, nor sell to him.
    const { dbtr_no: next } = await addDebtor(`Next ${step}`)
    const sent = await service.send('PUT', `/api/Debtor/${lost}`, { dbtr_off_tel: '03-222' }, owner.headers)
    expect([sent.status, next > lost]).toEqual([404, true])
    const twin = { dbtr_code: 'd1', dbtr_name1: 'Twin', dbtr_term: 1 }
    expect((await service.send('PUT', '/api/Debtor/', twin, owner.headers)).status).toBe(409)
    // Only the second has a mail server, which is out of reach: its mail waits, and goes into the next backup.
    await service.send('PUT', '/public/api/UserResetPassword/', { user_email: 'gaharu@owner.example' })
    const readKept = () => given.database.rows<{ sealed: string }>(sql`select sealed from kestrova.messages`)
    await expect.poll(readKept).toHaveLength(1)
    sealed = (await readKept())[0]!.sealed
  }
  // The customers of the lost invoices hold numbers that nobody else gets, once the counter is raised.
  await service.send('PUT', '/api/BillControl/AR-BIL/I/INV', { bilctrl_cur_no: 40 }, owner.headers)
  expect(await invoice(service)).toBe(41)
  expect(gunzipSync(await readFile(join(backups, 'day 2', 'kestrova.jsonl.gz'))).toString()).toContain(sealed)
  await expectBooksInOrder({ service: given }, 'Gaharu')
  expect((await service.register('Rambai')).id).toBeGreaterThan(owner.id)

  // A copy that has lost a company is refused and leaves the way free; one that has lost files says so.
  const [torn, last] = [join(backups, 'torn'), { DATA_DIR: await makeFolder() }]
  await cp(join(backups, 'day 1'), torn, { recursive: true, filter: (file) => !file.includes('company_1') })
  expect(runTool('restore', torn, last)).toEqual({ status: 1, said: expect.stringContaining('lacks company_1') })
  await rm(join(backups, 'day 1', 'files'), { recursive: true })
  await rm(join(last.DATA_DIR, 'files'), { recursive: true })
  expect(runTool('restore', join(backups, 'day 1'), last).said).toContain('files that the backup lacks: 1')
})
