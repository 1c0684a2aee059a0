import { afterAll, beforeAll, expect, it } from 'vitest'
import type { Row } from '../../../core/call.ts'
import { sql } from '../../../database/sql.ts'
import { addTeam } from '../../../testing/addTeam.ts'
import { type Caller, openTestService, type TestService } from '../../../testing/openTestService.ts'
import { asService } from '../../companies/equipCompany.ts'

let test: TestService
let hr: Caller
beforeAll(async () => {
  test = await openTestService()
  hr = await test.signIn('hr')
})
afterAll(() => test.close())

const ws_date = '2025-03-03'
const office = { ws_day_type1: 93, ws_normal_start1: '09:00', ws_normal_end1: '18:00' }
const rest = { ws_rest_start: '13:00', ws_rest_end: '14:00' }
const noRest = { ws_rest_start: null, ws_rest_end: null }

it('whoever corrects a day after its approval hears that its hours stay, whichever way he plans it', async () => {
  const { ids, code } = await addTeam(hr, [{}])
  const [ws_employee] = ids
  const day = { ws_employee, ws_date }
  const editor = { creates: [], sendMail: false, searches: {} }
  const ways: ((change: Row) => Promise<{ status: number; body: any }>)[] = [
    (change) => hr.put(`/api/WorkSchedule/${ws_employee}/${ws_date}`, change),
    (data) => hr.put(`/api/WorkScheduleUpdate/${ws_employee}/${ws_date}`, { data }),
    (change) => hr.put('/api/WorkSchedule/Flexible/Create', { ...editor, updates: [{ ...day, ...change }] }),
    (change) =>
      hr.put('/api/WorkSchedule/Flexible/Calendar/Save', {
        data: { ...day, ...change },
        weeks: [ws_date, '2025-03-09'],
      }),
  ]
  expect((await hr.put('/api/WorkSchedule/', { ...day, ...office, ...rest })).status).toBe(200)
  const clocktimes = ['09:00', '18:00'].map((time) => ({
    data: { emp_code: `${code}-1`, datetime: new Date(`${ws_date}T${time}+08:00`).toISOString() },
  }))
  await hr.put('/api/TimeSheet/Create', { type: 'qelkeyin', clocktimes })
  const told = async (change: Row) => {
    const counts: unknown[] = []
    for (const way of ways) {
      const { status, body } = await way(change)
      expect(status).toBe(200)
      counts.push(body.notice?.[0].values.count)
    }
    return counts
  }
  // A sheet that waits follows its plan.
  expect(await told(noRest)).toEqual([undefined, undefined, undefined, undefined])
  await told(rest)
  const trading = test.service.companies.list('DEMO').find(({ name }) => name === 'Kestrova Trading')!
  await asService(test.service, trading, ({ db }) =>
    db.run(sql`update thp_timesheet set time_approval_status = 1 where time_empid = ${ws_employee}`),
  )
  expect(await told({ ws_remark1: 'Guard' })).toEqual([undefined, undefined, undefined, undefined])
  expect(await told(noRest)).toEqual([1, 1, 1, 1])
})
