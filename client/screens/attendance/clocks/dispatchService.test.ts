/*
 * Runs the resend of queued clocks against the service that withRealService provides, with a
 * memory store in place of idb-keyval. Both tests sign in, fill the queue through localDBService
 * and use real.intercept to note request sizes and to disturb the run between parts. What is left
 * in the queue afterwards shows which clocks counted as answered.
 */
import { expect, it, vi } from 'vitest'
import type { ClockTime } from '../../../../common/actions/attendance/clocks/timeSheet.ts'
import { localDBService } from '../../../core/localDBService.ts'
import { withRealService } from '../../../testing/withRealService.ts'
import { clockRecord } from './clockRecord.ts'
import { dispatchService } from './dispatchService.ts'

vi.mock('idb-keyval', () => import('../../../testing/memoryKeyval.ts'))
const real = withRealService()

/**
 * Hours past 23 roll over into later days, so every index gives its own moment: keyIn(999) lies 41
 * days and 15 hours on, at 15:00 UTC on 11 February.
 */
const keyIn = (hour: number): ClockTime => ({
  data: clockRecord({ clockfrom: 4, emp_code: 'E002', datetime: new Date(Date.UTC(2025, 0, 1, hour)).toISOString() }),
})
const queued = async () => (await localDBService.getClockTimes<ClockTime>())?.data ?? []

it('sends a queue once at a time, in parts, and keeps what was not answered or came meanwhile', async () => {
  await real.signIn('hr')
  const records = Array.from({ length: 450 }, (_, hour) => keyIn(hour))
  await localDBService.saveClockTime(records)
  const sizes: number[] = []
  // Request 1 is answered while another clock joins the queue, request 2 is delivered but its
  // answer is dropped, and request 3 gets a reply without clocktimes and is not passed on.
  real.intercept = async ({ body }, pass) => {
    sizes.push(JSON.parse(body).clocktimes.length)
    if (sizes.length === 1) await localDBService.saveClockTime([keyIn(999)])
    if (sizes.length === 3) return { status: 400, msg: 'Not now' }
    const answer = await pass()
    return sizes.length === 2 ? undefined : answer
  }

  const both = await Promise.allSettled([dispatchService.syncClocktimes(), dispatchService.syncClocktimes()])
  expect(both.map(({ status }) => status)).toEqual(['rejected', 'rejected'])
  expect(await dispatchService.syncClocktimes()).toEqual({ success: false, unknown: [] })
  // Only the first 200 were filed, so 450 - 200 + 1 late clock = 251 remain, which the next run
  // sends as 200 and 51.
  expect(await queued()).toEqual([...records.slice(200), keyIn(999)])

  expect(await dispatchService.syncClocktimes()).toEqual({ success: true, unknown: [] })
  expect(await dispatchService.syncClocktimes()).toEqual({ success: true, unknown: [] })
  expect([sizes, await queued()]).toEqual([[200, 200, 200, 200, 51], []])
  const hr = await real.test.signIn('hr')
  const search = { dateTo: '2025-03-01', limit: 1 }
  expect((await hr.post('/api/TimeAttendance/Get/TimeAttendanceAdjustment', search)).body.data.count).toBe(21)
})

it('keeps clocks that nobody was found for until they are cleared, and sends none under another company', async () => {
  await real.signIn('hr')
  const unknown = { data: { ...keyIn(1).data, emp_code: 'NOBODY' } }
  await localDBService.saveClockTime([keyIn(2), unknown])
  expect(await dispatchService.syncClocktimes()).toEqual({ success: true, unknown: [unknown] })
  expect(await queued()).toEqual([unknown])
  await localDBService.saveClockTime([keyIn(3)])
  await dispatchService.clear([unknown])
  expect(await queued()).toEqual([keyIn(3)])

  await localDBService.saveClockTime(Array.from({ length: 250 }, (_, hour) => keyIn(hour + 4)))
  const sent: number[] = []
  real.intercept = async ({ path, body }, pass) => {
    const answer = await pass()
    if (path.endsWith('/TimeSheet/Create')) sent.push(JSON.parse(body).clocktimes.length)
    if (sent.length === 1) {
      // This entry has to come before the sign-in: a request of the sign-in that passes through
      // here would otherwise find the length still at 1 and sign in again.
      sent.push(0)
      await real.signIn('hr', 'Kestrova Retail')
    }
    return answer
  }
  await dispatchService.syncClocktimes()
  expect(sent).toEqual([200, 0])
  await real.signIn('hr')
  expect(await queued()).toHaveLength(51)
})
