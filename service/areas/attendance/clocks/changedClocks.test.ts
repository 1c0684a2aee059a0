/*
 * Follows one late shift through the night in which Lisbon goes from +01:00 back to +00:00, so
 * that the hour from one to two comes twice. The clocks are filed, the out is corrected twice, and
 * the hours must each time be those that really passed. At the end the audit log is searched by
 * day, to show that the longer day ends at its local midnight.
 */
import { afterAll, beforeAll, expect, it } from 'vitest'
import { sql } from '../../../database/sql.ts'
import { foundCompany } from '../../../testing/foundCompany.ts'
import { openTestService, type TestService } from '../../../testing/openTestService.ts'

let test: TestService
beforeAll(async () => {
  test = await openTestService()
})
afterAll(() => test.close())

it('a hotel in Lisbon keeps its hours apart in the night in which the clocks are put back', async () => {
  const admin = await foundCompany(test, 'Hotel Tejo')
  expect((await admin.put('/api/Company/1', { comp_time_zone: 'Europe/Lisbon' })).status).toBe(200)
  const { emp_id } = (await admin.put('/api/Employee/', { emp_code: 'BAR', emp_firstname: 'Rui' })).body
  const plan = { ws_date: '2026-10-24', ws_day_type1: 93, ws_normal_start1: '17:00', ws_normal_end1: '01:00' }
  await admin.put('/api/WorkSchedule/', { ws_employee: emp_id, ...plan })
  // He comes at five, touches once at midnight, and leaves as one o'clock comes for the second time.
  const times = ['24T17:00:10+01:00', '25T00:20:00+01:00', '25T01:40:30+00:00']
  // Each time carries its offset, since 01:40:30 alone would name two instants of that night.
  const clocktimes = times.map((time) => ({ data: { emp_code: 'BAR', datetime: `2026-10-${time}` } }))
  const filed = (await admin.put('/api/TimeSheet/Create', { type: 'qelkeyin', clocktimes })).body.clocktimes
  const { time_id } = filed[0].data
  const sheet = async () => (await admin.get(`/api/TimeSheet/${time_id}`)).body
  // From 16:00:10 to 01:40:30 in UTC are 9 h 40 min, rounded to 9.75. The wall clock alone would
  // show an hour less.
  expect(await sheet()).toMatchObject({ time_checkout: '2026-10-25T01:40:30.000Z', time_roundedtime: 9.75 })

  // Whoever corrects the sheet takes another clock, and then the right one again.
  const choose = async (time_checkout: string) => {
    // Only a wall time and a date are sent, without an offset. 00:20 is still summer time, thus
    // 23:20 UTC and 7.25 hours; 01:40:30 is ambiguous and must find the clock that was touched at
    // the second one o'clock.
    const ts = { time_id, time_checkout, date_clockout: '2026-10-25' }
    const { status } = await admin.put('/api/TimeAttendance/Set/TimeAttendanceAdjustment', { ts, ws: null })
    expect(status).toBe(200)
  }
  await choose('00:20:00')
  expect(await sheet()).toMatchObject({ time_checkout: '2026-10-24T23:20:00.000Z', time_roundedtime: 7.25 })
  await choose('01:40:30')
  expect(await sheet()).toMatchObject({ time_checkout: '2026-10-25T01:40:30.000Z', time_roundedtime: 9.75 })

  const { schema } = test.service.companies.list().find(({ name }) => name === 'Hotel Tejo')!
  // The day of the change lasts until midnight UTC, as Lisbon is at +00:00 by then: 23:30Z still
  // belongs to the 25th, 00:00Z begins the 26th.
  const evening = sql`insert into audit_header (id_no, user_id, ah_time) values
    ('late', 'admin', '2026-10-25T23:30Z'), ('next', 'admin', '2026-10-26T00:00Z')`
  await test.service.database.transaction(schema, (db) => db.run(evening))
  const { data } = (await admin.post('/api/AuditHeader', { ah_time: '2026-10-25' })).body
  expect(data.rows.map(({ id_no }: { id_no: string }) => id_no)).toEqual(['late'])
})
