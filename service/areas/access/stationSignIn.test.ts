import { afterAll, beforeAll, expect, it } from 'vitest'
import { type Caller, openTestService, type TestService } from '../../testing/openTestService.ts'

let test: TestService
let company: number

beforeAll(async () => {
  test = await openTestService()
  company = test.service.companies.list('DEMO').find(({ name }) => name === 'Kestrova Trading')!.id
})
afterAll(() => test.close())

const enter = async (grant: object) =>
  (await test.anyone.post('/oauth/token', { client_id: company, client_secret: 'null', ...grant })).body
const renew = (refresh_token: string) => enter({ grant_type: 'refresh_token', refresh_token })
const clock = (caller: Caller) =>
  caller.put('/api/TimeSheet/Create', { type: 'stationKeyIn', clocktimes: [{ data: { emp_code: 'E002' } }] })
const logOut = (token: string) => test.anyone.get('/Logout', { authorization: `Bearer ${company}:${token}` })

it("clocks on under a sign-in of the station's own after its user has logged out, until his password changes", async () => {
  const client_secret = `hr:${test.service.settings.demoPassword}`
  const user = await enter({ grant_type: 'client_credentials', client_secret })
  const hr = test.callerOf(company, user.access_token)
  const { body: opened } = await hr.put('/api/TimeAttendance/StationSignIn')
  await logOut(user.access_token)
  expect((await clock(hr)).status).toBe(401)

  const renewed = await renew(opened.refresh_token)
  const station = test.callerOf(company, renewed.access_token)
  expect((await clock(station)).body.clocktimes[0].data.empExist).toBe(1)
  // Its user may be gone: whoever stands there gets nothing of his.
  const others = await Promise.all([
    station.get('/api/MyProfile'),
    station.post('/api/Employee/'),
    station.get('/api/Role/Sidebar'),
    station.put('/api/TimeAttendance/StationSignIn'),
    station.put('/api/TimeSheet/Create', { type: 'mobileTA', clocktimes: [{ data: {} }] }),
  ])
  expect(others.map(({ status }) => status)).toEqual([403, 403, 403, 403, 403])
  expect((await station.get('/api/QelSetting/29')).status).toBe(200)

  const again = await test.signIn('hr')
  const profile = (await again.get('/api/MyProfile')).body
  const user_password = {
    curPass: test.service.settings.demoPassword,
    newPass: 'gaharu-lane',
    confirmPass: 'gaharu-lane',
  }
  expect((await again.put('/api/MyProfile', { ...profile, user_password })).status).toBe(200)
  expect([(await clock(station)).status, await renew(renewed.refresh_token)]).toMatchObject([401, { code: 401 }])
})

it('opens no station for whoever may not write there', async () => {
  for (const login of ['reader', 'staff'])
    expect((await (await test.signIn(login)).put('/api/TimeAttendance/StationSignIn')).status).toBe(403)
})
