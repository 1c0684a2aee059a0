/*
 * Sends pictures and workbooks through a running service to see how work in side processes is
 * limited, recovers from a lost process and is shared out. The tests reach a child process through
 * the recorded calls of `fork`, then halt, resume or kill it by signals. They share one service
 * and its processes, so a test that needs the process of pictures first keeps a picture.
 */
import { type ChildProcess, fork } from 'node:child_process'
import { deflateRawSync } from 'node:zlib'
import sharp from 'sharp'
import { afterAll, beforeAll, expect, test, vi } from 'vitest'
import { type Caller, openTestService, type TestService } from '../../testing/openTestService.ts'

let service: TestService
let hr: Caller
beforeAll(async () => {
  service = await openTestService()
  hr = await service.signIn('hr')
})
afterAll(() => service.close())

const routePath = '/HumanResource/Master/Employee'
const draw = (width: number, height: number) =>
  sharp({ create: { width, height, channels: 3, background: '#005d6e' } })
    .png()
    .toBuffer()
const keep = (picture: Buffer, caller = hr) => caller.upload('/api/FileUpload', { routePath }, 'me.png', picture)
/**
 * The child that was forked last: that of pictures only as long as no other has been started after
 * it.
 */
const lastProcess = () => vi.mocked(fork).mock.results.at(-1)!.value as ChildProcess

/** A zip of one file whose directory calls it small. */
function zip(unfolded: number): Buffer {
  const name = Buffer.from('[Content_Types].xml')
  const packed = deflateRawSync(Buffer.alloc(unfolded, ' '))
  // Both heads of an entry hold the same fields in the same order, but in the directory's, of 46
  // bytes, they stand two bytes later. So the method is at 8 or 10, and the packed size, unfolded
  // size and name length follow 10, 14 and 18 bytes after it.
  const describe = (start: string, end: number) => {
    const head = Buffer.alloc(end)
    head.write(start, 'latin1')
    const at = end === 30 ? 8 : 10
    head.writeUInt16LE(8, at)
    head.writeUInt32LE(packed.length, at + 10)
    // The unfolded size is given as 1000 whatever the content, so only real unfolding shows how
    // large it is.
    head.writeUInt32LE(1000, at + 14)
    head.writeUInt16LE(name.length, at + 18)
    return Buffer.concat([head, name])
  }
  const file = Buffer.concat([describe('PK\x03\x04', 30), packed])
  const directory = describe('PK\x01\x02', 46)
  // The closing record counts one entry, and says how long the directory is and that it starts
  // right after the file.
  const end = Buffer.alloc(22)
  end.write('PK\x05\x06', 'latin1')
  end.writeUInt16LE(1, 8)
  end.writeUInt16LE(1, 10)
  end.writeUInt32LE(directory.length, 12)
  end.writeUInt32LE(file.length, 16)
  return Buffer.concat([file, directory, end])
}

test('what unfolds to too much is refused with the limit named', async () => {
  const read = async (megabytes: number) =>
    (await hr.upload('/api/WorkSchedule/import', {}, 'plans.xlsx', zip(megabytes * 2 ** 20), 'excel')).body
  // 49 MB stay within the limit and fail only as no proper workbook; 51 MB fail for their size.
  expect([await read(49), await read(51)]).toMatchObject([
    { code: 400, message: 'Wrong Format Excel' },
    { code: 400, message: expect.stringContaining('50 MB') },
  ])
  // Exactly 50,000,000 pixels still pass; one more line of 10,000 does not.
  expect((await keep(await draw(10_000, 5_000))).status).toBe(200)
  expect((await keep(await draw(10_000, 5_001))).body).toMatchObject({
    code: 400,
    message: expect.stringContaining('50 million'),
  })
})

test('a process that ends fails its own job, and the next gets a new one', async () => {
  const picture = await draw(40, 30)
  vi.spyOn(console, 'error').mockImplementation(() => {})
  await keep(picture)
  const stuck = lastProcess()
  // A halted process takes a job but never answers, so the job is surely unfinished when the
  // process is killed.
  stuck.kill('SIGSTOP')
  const sent = vi.spyOn(stuck, 'send')
  const [lost, next] = [keep(picture), keep(picture)]
  // Only the first job has been sent by now. The second still waits for its turn, so the kill can
  // not take it along.
  await expect.poll(() => sent.mock.calls).toHaveLength(1)
  stuck.kill('SIGKILL')
  expect((await lost).body).toMatchObject({ code: 400, message: expect.stringContaining('too much time or memory') })
  expect((await next).status).toBe(200)
})

test('while pictures wait, their company keeps its connections, and others come before the last of them', async () => {
  const picture = await draw(40, 30)
  await keep(picture)
  const [colleague, other] = [await service.signIn('admin'), await service.signIn('admin', 'Kestrova Retail')]
  lastProcess().kill('SIGSTOP')
  const done: string[] = []
  // All forty are asked for before the colleague and the other company, who would come 41st and
  // 42nd if the order of asking decided.
  const waiting = Array.from({ length: 40 }, () => keep(picture).then(() => done.push('own')))
  waiting.push(keep(picture, colleague).then(() => done.push('colleague')))
  waiting.push(keep(picture, other).then(() => done.push('other')))
  // The same user's request to the database is answered while the uploads wait, so they do not use
  // up the connections.
  expect((await hr.post('/api/Employee', { limit: 1 })).status).toBe(200)
  expect(done).toEqual([])
  lastProcess().kill('SIGCONT')
  await Promise.all(waiting)
  expect(done.indexOf('colleague')).toBeLessThan(10)
  expect(done.indexOf('other')).toBeLessThan(10)
})
