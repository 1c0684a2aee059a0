/*
 * These tests drive the card that corrects a time sheet against a running service and check what
 * is stored afterwards. Each one adds a team, creates a sheet from clock times and puts its
 * `time_id` into `root.viewParams`, which has to happen before a card is made. It then edits the
 * card's `ts`, submits, and opens a fresh card or asks the service for the result. Times of clocks
 * are given at +08:00, so the expected values are those of that zone.
 */
import { expect, it, onTestFinished, vi } from 'vitest'
import { notices, notyHelper } from '../../../core/notices.ts'
import { root } from '../../../core/root.ts'
import { observeScreen } from '../../../core/screen.ts'
import { addTeam } from '../../../testing/planningFixtures.ts'
import { withRealService } from '../../../testing/withRealService.ts'
import TimeAttendanceAdjCardModalCtrl from './TimeAttendanceAdjCardModalCtrl.ts'

// Vitest hoists this above the imports, so whatever the controller imports gets the replacement
// too.
vi.mock('idb-keyval', () => import('../../../testing/memoryKeyval.ts'))
const real = withRealService()

/**
 * The card copies `root.viewParams` when it is constructed, so set that first. Each call makes a
 * new card that reads the sheet anew, which is how the tests see what was really stored.
 */
const open = async () => {
  const card = observeScreen(new TimeAttendanceAdjCardModalCtrl({ path: '', params: {}, keys: [] }))
  await card.open()
  return card
}

it('two correct a sheet side by side, but the later of one time must open it again', async () => {
  const hr = await real.test.signIn('hr')
  await real.signIn('hr')
  const { code } = await addTeam(hr, [{}])
  const clocktimes = ['09:00', '18:00'].map((time) => ({
    data: { emp_code: `${code}-1`, datetime: new Date(`2025-03-03T${time}+08:00`).toISOString() },
  }))
  const { body } = await hr.put('/api/TimeSheet/Create', { type: 'qelkeyin', clocktimes })
  root.viewParams = { time_id: body.clocktimes[0].data.time_id }
  // All three have to be read before the first submit, so that each holds 09:00 and 18:00 as the
  // values it has seen.
  const [first, second, third] = [await open(), await open(), await open()]
  first.ts.time_checkout = '17:10:00'
  second.ts.time_checkin = '08:50:00'
  third.ts.time_checkout = '17:20:00'
  await first.submit()
  await second.submit()
  // A card sends only the times it changed, with what it had read for them. The second changed the
  // in and the first the out, so neither stands in the other's way.
  expect(notices.current).toBeUndefined()
  // The third read 18:00 as the out, but 17:10 is stored by now, so its 17:20 is turned down.
  await third.submit()
  expect(notices.current?.text).toBe('Somebody else has changed this record meanwhile. Please open it again.')
  expect((await open()).ts).toMatchObject({
    time_checkin: second.ts.time_checkin,
    time_checkout: first.ts.time_checkout,
  })
})

it('a manager abroad reads and corrects what the clock at home showed', async () => {
  // Bangkok is an hour behind the clocks' +08:00. A card that used the zone of its own machine
  // would show 08:25 instead of 09:25.
  vi.stubEnv('TZ', 'Asia/Bangkok')
  // The zone belongs to the whole process and would otherwise leak into the tests that follow.
  onTestFinished(() => void vi.unstubAllEnvs())
  const hr = await real.test.signIn('hr')
  await real.signIn('hr')
  const { code } = await addTeam(hr, [{}])
  const clocktimes = ['09:25', '18:00'].map((time) => ({
    data: { emp_code: `${code}-1`, datetime: `2025-03-03T${time}+08:00` },
  }))
  const { body } = await hr.put('/api/TimeSheet/Create', { type: 'qelkeyin', clocktimes })
  root.viewParams = { time_id: body.clocktimes[0].data.time_id }
  const card = await open()
  expect(card.ts).toMatchObject({ time_checkin: '09:25:00', time_checkout: '18:00:00' })
  card.ts.time_checkin = '09:05:00'
  await card.submit()
  // This asks the service directly, since a card would turn the instants back into wall times and
  // could hide a mistake made in both directions.
  const { data } = (await hr.post('/api/TimeAttendance/Get/TimeAttendanceAdjustment', root.viewParams)).body
  // 09:05 at +08:00 is 01:05 UTC; read as Bangkok time it would have become 02:05. The out was not
  // touched and stays 18:00, or 10:00 UTC.
  expect(data.TimeSheet).toMatchObject({
    time_checkin: '2025-03-03T01:05:00.000Z',
    time_checkout: '2025-03-03T10:00:00.000Z',
  })
})

it('still shows the times that were typed for a second shift once the plan has only one, so that they can go', async () => {
  const hr = await real.test.signIn('hr')
  await real.signIn('hr')
  const { code, ids } = await addTeam(hr, [{}])
  const [ws_employee, ws_date] = [ids[0]!, '2025-03-04']
  const first = { ws_employee, ws_date, ws_day_type1: 93, ws_normal_start1: '08:00', ws_normal_end1: '12:00' }
  // The plan needs its second shift while the times for it are typed; it is replaced by one
  // without further down.
  await hr.put('/api/WorkSchedule/', { ...first, ws_normal_start2: '17:00', ws_normal_end2: '21:00' })
  const data = { emp_code: `${code}-1`, datetime: '2025-03-04T08:00+08:00' }
  const { body } = await hr.put('/api/TimeSheet/Create', { type: 'qelkeyin', clocktimes: [{ data }] })
  root.viewParams = { time_id: body.clocktimes[0].data.time_id }
  const typing = await open()
  Object.assign(typing.ts, { time_checkin2: '17:00:00', time_checkout2: '21:00:00' })
  await typing.submit()
  await hr.delete(`/api/WorkSchedule/${ws_employee}/${ws_date}`)
  await hr.put('/api/WorkSchedule/', first)

  const card = await open()
  // The plan no longer has a second shift, so only the times that were read keep it visible. 17:00
  // to 21:00 makes the four hours.
  expect([card.hasDoubleShift, card.totalOf('2')]).toEqual([true, '04:00'])
  // Without a clock, `choose` sets both the time and its date to null.
  card.choose('time_checkin2')
  card.choose('time_checkout2')
  await card.submit()
  expect((await open()).hasDoubleShift).toBe(false)
})

it('corrects overtime that was clocked by itself, over midnight too, and gives back what it has taken away', async () => {
  const hr = await real.test.signIn('hr')
  await real.signIn('hr')
  const { code, ids } = await addTeam(hr, [{}])
  const shift = { ws_day_type1: 93, ws_normal_start1: '15:00', ws_normal_end1: '23:00' }
  await hr.put('/api/WorkSchedule/', { ...shift, ws_employee: ids[0], ws_date: '2025-03-06' })
  // The first two clocks are the shift, the last two overtime from 23:40 to 01:30 the next day.
  const clocktimes = ['06T15:00', '06T23:00', '06T23:40', '07T01:30'].map((time) => ({
    data: { emp_code: `${code}-1`, datetime: new Date(`2025-03-${time}+08:00`).toISOString() },
  }))
  const { body } = await hr.put('/api/TimeSheet/Create', { type: 'qelkeyin', clocktimes })
  root.viewParams = { time_id: body.clocktimes[0].data.time_id }
  const correct = async (time: string | null, total: string) => {
    const card = await open()
    // Emptying the field first drops its date as well, so the new time is placed afresh after the
    // 23:40 in.
    card.choose('time_ot_checkout')
    card.ts.time_ot_checkout = time
    // The total has to be right before saving and again on a card read afterwards, so the card and
    // the service must agree.
    expect(card.overtimeOf('')).toMatchObject([{ isClocked: true, total }])
    await card.submit()
    const saved = await open()
    expect(saved.overtimeOf('')).toMatchObject([{ isClocked: true, total }])
    expect([saved.ts.time_checkout, saved.ts.time_ot_checkin]).toEqual(['23:00:00', '23:40:00'])
  }
  // 23:40 to 00:25 is 45 minutes across midnight, and to 00:40 a full hour. In between the out is
  // removed: the pair counts nothing but still shows as clocked, so it can be filled again.
  await correct('00:25:00', '00:45')
  await correct(null, '00:00')
  await correct('00:40:00', '01:00')
})

// Each typed entry holds the field, the time, the date it should land on and the shift's total.
// The entries of an example follow one another on the same card. For instance, 06:55 typed over an
// out of 31 March lies before the 13:40 in, so both dates are dropped and it moves to 1 April:
// 17:15 hours. Totals are rounded, so 23:55 hours show as 24:00 and 5:10 as 05:15.
it.each([
  {
    clocked: ['31T13:40', '31T22:05'],
    typed: [
      ['time_checkout', '21:10', '2025-03-31', '07:30'],
      ['time_checkout', '06:55', '2025-04-01', '17:15'],
      ['time_checkout', '21:40', '2025-03-31', '08:00'],
      ['time_checkout', '00:10', '2025-04-01', '10:30'],
    ],
  },
  // He clocked out at home, and had stopped before midnight.
  { clocked: ['31T13:30', '32T00:35'], typed: [['time_checkout', '23:40', '2025-03-31', '10:15']] },
  // Of an evening's tour only the out was clocked: it stands for the in, and the next morning's for the out.
  {
    clocked: ['31T21:55', '32T06:50'],
    typed: [
      ['time_checkout', '21:50', '2025-04-01', '24:00'],
      ['time_checkin', '13:20', '2025-03-31', '08:30'],
    ],
  },
  {
    night: true,
    clocked: ['32T00:20', '32T06:00'],
    typed: [
      ['time_checkin', '22:00', '2025-03-31', '08:00'],
      ['time_checkin', '00:50', '2025-04-01', '05:15'],
    ],
  },
] as const)('takes times typed over $clocked for those of the day on which they make a pair', async (example) => {
  const hr = await real.test.signIn('hr')
  await real.signIn('hr')
  const { code, ids } = await addTeam(hr, [{}])
  // Only the last example has a plan for the night; the others run without one of their own.
  if ('night' in example) {
    const night = { ws_day_type1: 93, ws_normal_start1: '22:00', ws_normal_end1: '06:00' }
    await hr.put('/api/WorkSchedule/', { ...night, ws_employee: ids[0], ws_date: '2025-03-31' })
  }
  // Day 32 stands for 1 April, so "32T00:35" becomes "2025-04-01T00:35+08:00".
  const clocktimes = example.clocked.map((time) => ({
    data: { emp_code: `${code}-1`, datetime: `2025-${time.replace(/^31/, '03-31').replace(/^32/, '04-01')}+08:00` },
  }))
  const { body } = await hr.put('/api/TimeSheet/Create', { type: 'qelkeyin', clocktimes })
  root.viewParams = { time_id: body.clocktimes[0].data.time_id }
  const card = await open()
  for (const [field, time, date, total] of example.typed) {
    card.ts[field] = `${time}:00`
    card.retime(field)
    expect([time, card.dateOf(field), card.totalOf('')]).toEqual([time, date, total])
  }
  const { ts } = card
  // The dates come from `dateOf`, because `retime` may have left the date fields null. The saved
  // card must then hold the very dates that were shown before.
  const shown = [ts.time_checkin, card.dateOf('time_checkin'), ts.time_checkout, card.dateOf('time_checkout')]
  await card.submit()
  const saved = await open()
  expect([saved.ts.time_checkin, saved.ts.date_clockin, saved.ts.time_checkout, saved.ts.date_clockout]).toEqual(shown)
})

it('asks before "6:00" becomes six in the morning, and a no leaves the card as it was typed', async () => {
  const hr = await real.test.signIn('hr')
  await real.signIn('hr')
  const { code, ids } = await addTeam(hr, [{}])
  const shift = { ws_day_type1: 93, ws_normal_start1: '09:00', ws_normal_end1: '18:00' }
  await hr.put('/api/WorkSchedule/', { ...shift, ws_employee: ids[0], ws_date: '2025-03-05' })
  const data = { emp_code: `${code}-1`, datetime: '2025-03-05T09:00+08:00' }
  const { body } = await hr.put('/api/TimeSheet/Create', { type: 'qelkeyin', clocktimes: [{ data }] })
  root.viewParams = { time_id: body.clocktimes[0].data.time_id }
  const card = await open()
  // The submit can't be awaited at once: it stays pending until the question is answered, so the
  // helper waits for the notice, presses the button and only then awaits it.
  const submitAnd = async (answer: string) => {
    const saving = card.submit()
    await vi.waitFor(() => expect(notices.current?.text).toMatch(/Unusual times: 06\/03\/2025 06:00/))
    notyHelper.answer(notices.current!.buttons!.find(({ text }) => text === answer)!)
    await saving
    return (await open()).ts.time_checkout
  }
  // The only clock is the in at 09:00, so an out at 06:00 is placed on the next day, 6 March, and
  // that is the date the question names.
  card.ts.time_checkout = '06:00:00'
  expect(await submitAnd('No')).toBeNull()
  expect([notices.current, card.ts.time_checkout]).toEqual([undefined, '06:00:00'])
  // The same card is submitted again without retyping, which works only because the no left its
  // time in place.
  expect(await submitAnd('Yes')).toBe('06:00:00')
})
