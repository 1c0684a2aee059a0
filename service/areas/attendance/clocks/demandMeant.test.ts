/*
 * Sends typed times to a running service as a screen would, and checks which are questioned and
 * which are stored at once. The service and its callers are opened once for all tests, so plans,
 * clocks and sheets stay from one step to the next. The first test therefore works on an employee
 * of its own, and the others on one cashier, with separate dates or months. Two questions are
 * covered: whether an unusual time is meant, and whether a time after midnight belongs to the next
 * day.
 */
import { afterAll, beforeAll, expect, it } from 'vitest'
import type { Row } from '../../../core/call.ts'
import { addTeam } from '../../../testing/addTeam.ts'
import { type Approvals, openApprovals } from '../../../testing/openApprovals.ts'
import { type Answer, type Caller, openTestService, type TestService } from '../../../testing/openTestService.ts'

let test: TestService
let approvals: Approvals
let hr: Caller
beforeAll(async () => {
  test = await openTestService()
  approvals = await openApprovals(test)
  hr = approvals.as.hr
})
afterAll(() => test.close())

/** 9 to 6, with overtime until 9 in the evening. */
const shift = {
  ws_day_type1: 93,
  ws_normal_start1: '09:00',
  ws_normal_end1: '18:00',
  ws_ot_start1: '18:30',
  ws_ot_end1: '21:00',
}
/** The times that a save asks about; nothing when it has passed. */
const askedBy = ({ status, body }: Answer) => {
  // So `toBeUndefined` below proves that the save went through: an answer that is neither 200 nor
  // this question fails here.
  if (status === 200) return undefined
  expect(body).toMatchObject({ error: 'question', question: 'isMeant', needsYes: true })
  return body.values.times as string
}

// The order of the saves matters: one that passes changes the sheet against which the next is
// judged.
it('a typed time that comes to lie far from the planned ones is asked about, and stored only after a yes', async () => {
  const { ids, code } = await addTeam(hr, [{}])
  const clock = async (datetime: string) => {
    const clocktimes = [{ data: { emp_code: `${code}-1`, datetime } }]
    return (await hr.put('/api/TimeSheet/Create', { type: 'qelkeyin', clocktimes })).body.clocktimes[0].data.time_id
  }
  const day = { ...shift, ws_employee: ids[0], ws_date: '2025-03-03' }
  await hr.put('/api/WorkSchedule/', day)
  const time_id = await clock('2025-03-03T09:00+08:00')
  await clock('2025-03-03T23:40+08:00')
  // `more` replaces the default as a whole. An empty `answers` lets the service ask, while `{}`
  // leaves the field out and the time is stored unasked.
  const set = (ts: Row, more: Row = { answers: '' }) =>
    hr.put('/api/TimeAttendance/Set/TimeAttendanceAdjustment', { ts: { time_id, ...ts }, ws: null, ...more })

  // With an arrival at 09:00, a departure at 06:00 can only be the next morning's, nine hours
  // after the planned 21:00.
  expect(askedBy(await set({ time_checkout: '06:00:00' }))).toBe('04/03/2025 06:00')
  const inBangkok = { answers: '', timeZone: '+07:00' }
  // 05:00 at +07:00 is the same instant as 06:00 at +08:00 above, but the question names it as it
  // was typed.
  expect(askedBy(await set({ time_checkout: '05:00:00' }, inBangkok))).toBe('04/03/2025 05:00')
  // One minute more than an hour before the planned 09:00 is asked about; the 08:00 of the next
  // save is not.
  expect(askedBy(await set({ time_checkin: '07:59:00' }))).toBe('03/03/2025 07:59')
  expect(askedBy(await set({ time_checkin: '08:00:00', time_checkout: '23:00:00' }))).toBeUndefined()
  // One of the day's own clocks is no slip of the finger.
  expect(askedBy(await set({ time_checkout: '23:40:00' }))).toBeUndefined()
  expect(askedBy(await set({ time_checkout: '23:41:00' }, { answers: 'isMeant=yes' }))).toBeUndefined()
  // Programs mean what they send.
  expect(askedBy(await set({ time_checkout: '04:00:00' }, {}))).toBeUndefined()

  // Without a plan only the other time tells that half past one was in the afternoon.
  await hr.delete(`/api/WorkSchedule/${ids[0]}/2025-03-03`)
  // The arrival is still the 08:00 stored above, so this departure would come 17.5 hours later.
  // The 21:00 that follows is 13 hours after it and passes.
  expect(askedBy(await set({ time_checkout: '01:30:00' }))).toBe('04/03/2025 01:30')
  expect(askedBy(await set({ time_checkout: '21:00:00' }))).toBeUndefined()
  // Now 21:00 is the stored departure, 19 hours after this arrival. The last save sends both ends,
  // 12.5 hours apart across midnight.
  expect(askedBy(await set({ time_checkin: '02:00:00' }))).toBe('03/03/2025 02:00')
  expect(askedBy(await set({ time_checkin: '20:00:00', time_checkout: '08:30:00' }))).toBeUndefined()
})

it.each<[string, string, string, string | undefined]>([
  ['half past four, meant in the afternoon', '2025-03-04', '04:30', '04/03/2025 04:30'],
  ['seven, meant in the evening after an hour of overtime', '2025-03-04', '07:00', '04/03/2025 07:00'],
  ['the evening', '2025-03-04', '21:30', undefined],
  ['an early arrival', '2025-03-04', '08:20', undefined],
  ['the end of a night that began the day before', '2025-03-07', '06:10', undefined],
  ['a day off', '2025-03-08', '04:30', undefined],
  ['a day without a plan', '2025-03-20', '04:30', undefined],
])('a missed clock is asked about: %s', async (_, date, time, asked) => {
  const { as, id } = approvals
  const night = { ws_day_type1: 93, ws_normal_start1: '22:00', ws_normal_end1: '06:00' }
  // The night of the 6th is needed for the 06:10 of the 7th, ten minutes after its end. The plan
  // of the 7th itself begins only at 22:00.
  const plans = { '04': shift, '06': night, '07': night, '08': { ws_day_type1: 254 } }
  for (const [day, plan] of Object.entries(plans))
    await hr.put('/api/WorkSchedule/', { ...plan, ws_employee: id.cashier, ws_date: `2025-03-${day}` })
  const clock = { aprq_approval_check_date: date, aprq_approval_check_time: `${time}:00`, aprq_objective: 'Forgotten' }
  const send = (answers?: string) =>
    as.cashier.put('/api/ApprovalRequest/', {
      appRgHeader: { approval_group: 3, ...clock },
      appRqDetail: [],
      answers,
    })
  expect(askedBy(await send(''))).toBe(asked)
  if (asked) expect((await send('isMeant=yes')).body).toMatchObject(clock)
})

// In each case the work begun on the 9th lacks its out, and `time` is that out. Where the 8th was
// worked, it has its own out, so the typed date would put the time beside a finished shift.
it.each([
  {
    name: 'a night',
    shift: { ws_normal_start1: '18:00', ws_normal_end1: '03:00' },
    clocks: ['08T17:50', '09T03:05', '09T17:55', '10T17:50'],
    time: '03:10',
    month: '2025-04',
  },
  {
    name: 'a night after one that a colleague had taken',
    shift: { ws_normal_start1: '16:30', ws_normal_end1: '01:00' },
    clocks: ['09T16:29', '10T16:31'],
    time: '01:00',
    month: '2025-07',
  },
  {
    name: 'an evening after a morning',
    shift: { ws_normal_start1: '08:00', ws_normal_end1: '12:00', ws_normal_start2: '20:00', ws_normal_end2: '00:00' },
    clocks: ['08T08:00', '08T12:00', '08T20:00', '09T00:05', '09T08:00', '09T12:00', '09T20:00', '10T20:00'],
    time: '00:10',
    month: '2025-05',
  },
  {
    name: 'a night that nobody had planned',
    shift: undefined,
    clocks: ['08T16:05', '09T01:50', '09T16:00', '10T16:10'],
    time: '01:45',
    month: '2025-06',
  },
])('whoever left $name after midnight and types the day on which it began is asked for the day after', async (one) => {
  const { as, id } = approvals
  const { shift, clocks, time, month } = one
  const { emp_code } = (await hr.get(`/api/Employee/${id.cashier}`)).body
  const [before, day, after] = ['08', '09', '10'].map((date) => `${month}-${date}`) as [string, string, string]
  for (const ws_date of shift ? [before, day, after] : [])
    await hr.put('/api/WorkSchedule/', { ws_day_type1: 93, ...shift, ws_employee: id.cashier, ws_date })
  for (const clock of clocks) {
    const data = { emp_code, datetime: `${month}-${clock}+08:00` }
    await hr.put('/api/TimeSheet/Create', { type: 'qelkeyin', clocktimes: [{ data }] })
  }
  const send = async (date: string, answers?: string) => {
    const clocked = {
      aprq_approval_check_date: date,
      aprq_approval_check_time: `${time}:00`,
      aprq_objective: 'Forgotten',
    }
    const appRgHeader = { approval_group: 3, ...clocked }
    const { body } = await as.cashier.put('/api/ApprovalRequest/', { appRgHeader, appRqDetail: [], answers })
    // The values of the question if one was asked, otherwise the date under which the request was
    // stored.
    return body.values ?? body.aprq_approval_check_date
  }
  const [meant, typed] = [after, day].map((date) => date.split('-').reverse().join('/'))
  // For the first case, 03:10 typed for 9 April gives "10/04/2025 03:10" as `meant` and
  // "09/04/2025" as `date`.
  expect(await send(day, '')).toEqual({ meant: `${meant} ${time}`, date: typed })
  expect(await send(day, 'isNextDay=yes')).toBe(after)
  // Only a yes moves the request to the next day: a no, or no answers at all, keeps the typed
  // date.
  for (const answers of ['isNextDay=no', undefined]) expect(await send(day, answers)).toBe(day)
  // The one before has no end either, and it is the one that this day's morning belongs to.
  expect(await send(after, '')).toBe(after)
})
