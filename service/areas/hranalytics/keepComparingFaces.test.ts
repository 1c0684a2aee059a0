/*
 * Lets two clocks with photos wait before any comparing has begun, then starts it and watches the
 * second clock until it is no longer due. The faces are compared for real, in a forked process
 * that loads its models first, hence the long timeouts. At the end the recorded calls of `fork`
 * show how many processes that took.
 */
import { fork } from 'node:child_process'
import { once } from 'node:events'
import { createRequire } from 'node:module'
import sharp from 'sharp'
import { expect, it, onTestFinished, vi } from 'vitest'
import { addTeam } from '../../testing/addTeam.ts'
import { openTestService } from '../../testing/openTestService.ts'
import { keepComparingFaces } from './keepComparingFaces.ts'

it('compares the photos that a stop left waiting; an odd one holds up no other', { timeout: 600_000 }, async () => {
  const test = await openTestService()
  onTestFinished(() => test.close())
  const hr = await test.signIn('hr')
  const upload = async (picture: ReturnType<typeof sharp>) => {
    const file = `data:image/png;base64,${(await picture.png().toBuffer()).toString('base64')}`
    return (await hr.upload('/api/FileUpload', { routePath: '/', file })).body.filePath as string
  }
  const sample = createRequire(import.meta.url).resolve('@vladmandic/face-api/demo/sample4.jpg')
  // So close to the camera that a search for small faces misses it.
  const face = () => sharp(sample).extract({ left: 537, top: 0, width: 456, height: 457 }).resize(300)
  // A picture in which no face can be found, which counts as another face and not as a failure.
  const sliver = sharp({ create: { width: 1, height: 280, channels: 3, background: 'grey' } })
  const { code, ids } = await addTeam(hr, [{ emp_picture1: await upload(face()) }])
  const clocks: number[] = []
  // The sliver gets the first day and the mirrored face the second. Clocks are compared by rising
  // number, so the odd photo comes before the good one.
  for (const [day, photo] of [sliver, face().flop()].entries()) {
    const data = { emp_code: `${code}-1`, datetime: `2024-03-0${day + 1} 01:00:00`, clockfrom: 4 }
    const { body } = await hr.put('/api/TimeSheet/Create', { type: 'qelkeyin', clocktimes: [{ data }] })
    const { clock_no } = body.clocktimes[0].data
    await hr.put('/api/TimeSheet/RawTimeSheetPicture/UpdatePath', { clock_no, picture: await upload(photo) })
    clocks.push(clock_no)
  }
  const isDue = async () => (await hr.get(`/api/RawTimeSheet/${clocks[1]}`)).body.clock_face_due
  // Nothing has compared yet, so the photo must still be marked as waiting; else the later 0 would
  // prove nothing.
  expect(await isDue()).toBe(1)

  keepComparingFaces(test.service)
  await expect.poll(isDue, { timeout: 500_000, interval: 500 }).toBe(0)
  // Only the sliver leaves a warning: the mirrored face is near enough to the registered one.
  const { rows } = (await hr.post('/api/FaceWarning/', { emp_id: ids[0] })).body.data
  expect(rows).toMatchObject([{ raw_time_id: clocks[0] }])

  // One process has done both, and ends when it gets no more work.
  const ofFaces = vi
    .mocked(fork)
    .mock.calls.flatMap(([path], call) => (String(path).includes('faceProcess') ? [call] : []))
  expect(ofFaces).toHaveLength(1)
  // The place of the call in `mock.calls` is also that of its result, the child process. Should it
  // not end when idle, the test would run into its timeout.
  await once(vi.mocked(fork).mock.results[ofFaces[0]!]!.value, 'close')
})
