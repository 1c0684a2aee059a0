/*
 * Drives `Presence` through a loss and a return, and checks that only the first failure, the
 * return and an unrelated fault are logged.
 */
import { expect, onTestFinished, test, vi } from 'vitest'
import { logFault } from '../core/logFault.ts'
import { Presence } from './Presence.ts'

test('A minute without the database leaves two lines in the log, whatever fails meanwhile', async () => {
  const log = vi.spyOn(console, 'error').mockImplementation(() => {})
  onTestFinished(() => log.mockRestore())
  const presence = new Presence()
  const call = async (code?: string) => {
    const work = async () => {
      if (code) throw Object.assign(new Error('refused'), { code })
    }
    // As a call's failure is told.
    await presence.watch(work).catch((error: unknown) => logFault('GET /api/Bank failed', error))
  }
  // This call is number 1 and the failing ones are 2 to 5, so its good end after the loss, 1
  // against 5, must not count as a return. Call 6 fails again, and call 7 is the first to bring
  // the database back.
  let end = () => {}
  const slow = presence.watch(() => new Promise<void>((resolve) => (end = resolve)))
  for (const code of ['ECONNREFUSED', '57P01', 'ECONNREFUSED', '57P03']) await call(code)
  end()
  await slow
  await call('ECONNREFUSED')
  await call()
  await call()
  await call('22012')
  expect(log.mock.calls.map(([line]) => String(line).split('\n')[0]!.slice(25))).toEqual([
    'The database does not answer: refused',
    'The database answers again',
    'GET /api/Bank failed: Error: refused',
  ])
})
