import { afterAll, beforeAll, expect, test } from 'vitest'
import { sql } from '../../database/sql.ts'
import { openOldCompany } from '../../testing/openOldCompany.ts'
import { openTestService, type TestService } from '../../testing/openTestService.ts'
import { storeClocks } from '../attendance/clocks/storeClocks.ts'
import { asService } from './equipCompany.ts'

let tested: TestService
beforeAll(async () => {
  tested = await openTestService()
})
afterAll(() => tested.close())

/** The 21st is planned as the 23rd, with overtime from half past six. */
const planAlike = sql`
  update thp_workschedule day set ws_ot_start1 = alike.ws_ot_start1, ws_ot_end1 = alike.ws_ot_end1
  from thp_workschedule alike where day.ws_date = '2026-12-21' and alike.ws_date = '2026-12-23'`

test('A company whose time zone was wrong corrects it, and its undecided sheets follow', async () => {
  // Its people work from nine to six in Bangkok and were taken to be in Malaysia.
  const old = await openOldCompany(tested, planAlike)
  const { companies } = tested.service
  const admin = await old.signIn('admin')
  const save = (comp_time_zone: string) => admin.put('/api/Company/1', { comp_time_zone })
  const zone = async () => (await admin.get('/api/Company/1')).body.comp_time_zone
  const clock = (...times: string[]) =>
    asService(tested.service, old.company, (call) =>
      storeClocks(
        call,
        times.map((time) => ({ employee: 2, at: Date.parse(`2026-12-${time}Z`), from: 4 })),
      ),
    )
  const hours = () =>
    old.rows(sql`select extract(day from time_checkdate)::integer as day, time_roundedtime::float as hours,
      time_ot_roundedtime::float as overtime from thp_timesheet where time_checkdate > '2026-12-20' order by day`)

  expect(await zone()).toBe('Asia/Kuala_Lumpur')
  for (const wrong of ['+07:00', 'Asia/Atlantis', 'posix/Asia/Bangkok', "Bangkok'"])
    expect(await save(wrong), wrong).toMatchObject({ status: 400, body: { fields: ['comp_time_zone'] } })
  await save('')
  expect(await zone()).toBe('Asia/Kuala_Lumpur')
  // An employee worked the 21st and the 23rd alike, and the first is approved.
  await clock('21T10:28', '21T13:00')
  await old.rows(sql`update thp_timesheet set time_approval_status = 1 where time_checkdate = '2026-12-21'`)
  expect(await hours()).toEqual([21, 23].map((day) => ({ day, hours: 8, overtime: 2.5 })))

  // Whoever has only just moved would change what was worked before, so a screen asks; not where the clocks are the same.
  const fromScreen = (comp_time_zone: string, answers = '') =>
    admin.put(`/api/Company/1?answers=${answers}`, { comp_time_zone })
  expect((await fromScreen('Asia/Singapore')).status).toBe(200)
  const question = { question: 'movesTimes', values: { zone: 'Asia/Bangkok' } }
  for (const answer of ['', 'movesTimes=no'])
    expect(await fromScreen('Bangkok', answer)).toMatchObject({ status: 409, body: question })
  expect([await zone(), (await hours())[1]]).toEqual(['Asia/Singapore', { day: 23, hours: 8, overtime: 2.5 }])
  expect((await fromScreen(' bangkok ', 'movesTimes=yes')).status).toBe(200)
  expect(await zone()).toBe('Asia/Bangkok')
  await expect.poll(() => companies.find(old.company.id)!.timeZone).toBe('Asia/Bangkok')
  // From eight to six without the lunch; the overtime begins at half past six and ended at eight.
  expect(await hours()).toEqual([
    { day: 21, hours: 8, overtime: 2.5 },
    { day: 23, hours: 9, overtime: 1.5 },
  ])

  // A new country alone changes neither times nor taxes, and the save says so.
  const [thailand] = await old.rows<{ cnty_no: number }>(sql`select cnty_no from countrymst where cnty_code = 'TH'`)
  const { notice } = (await admin.put('/api/Company/1', { comp_country: thailand!.cnty_no })).body
  expect(notice).toMatchObject([{ values: { zone: 'Asia/Bangkok' } }])
  expect((await admin.put('/api/Company/1', { comp_tel: '+66 53 123456' })).body.notice).toBeUndefined()

  // A call that began before the correction files its clock, half past midnight in Malaysia, by the new time.
  await clock('26T16:30')
  expect((await hours()).map(({ day }) => day)).toEqual([21, 23, 26])
})
