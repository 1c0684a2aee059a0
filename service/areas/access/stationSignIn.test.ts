/*
 * Follows a clock station's sign-in through the API: opening it, clocking, renewing, and losing it
 * when its user's rights, employment or password change. The tests share one service and one
 * company, and mostly act as the user hr, so a test that changes him has to leave him fit for
 * those after it.
 */
import { afterAll, beforeAll, expect, it } from 'vitest'
import type { Told } from '../../../common/actions/replies.ts'
import { clockRoutes } from '../../../common/actions/attendance/clocks/clockRoutes.ts'
import { sql } from '../../database/sql.ts'
import { type Caller, openTestService, type TestService } from '../../testing/openTestService.ts'

let test: TestService
let company: number

beforeAll(async () => {
  test = await openTestService()
  company = test.service.companies.list('DEMO').find(({ name }) => name === 'Kestrova Trading')!.id
})
afterAll(() => test.close())

/**
 * Answers only the body, so a refused sign-in shows as its code rather than as a status. The grant
 * is spread last and may replace the secret.
 */
const enter = async (grant: object) =>
  (await test.anyone.post('/oauth/token', { client_id: company, client_secret: 'null', ...grant })).body
const renew = (refresh_token: string) => enter({ grant_type: 'refresh_token', refresh_token })
const clock = (caller: Caller) =>
  caller.put('/api/TimeSheet/Create', { type: 'stationKeyIn', clocktimes: [{ data: { emp_code: 'E002' } }] })
const logOut = (token: string) => test.anyone.get('/Logout', { authorization: `Bearer ${company}:${token}` })

// Refused with 401, not 403, since findSession drops a station without full rights. The tokens
// themselves stay stored, so the same access token works again once the right is back.
it('is signed out, and so keeps its clocks, while its user may open no station', async () => {
  const [hr, admin] = [await test.signIn('hr'), await test.signIn('admin')]
  const { body: opened } = await hr.put('/api/TimeAttendance/StationSignIn')
  const station = test.callerOf(company, opened.access_token)
  const { schema } = test.service.companies.find(company)!
  // Takes every role that opens the station with more than read-only rights, also where the
  // permission is null. If one were left out, hr might keep the right through it.
  const grants = await test.service.database.transaction(schema, (db) =>
    db.rows<Record<string, number>>(sql`select role_no, route_no from roleroutemap join routemst using (route_no)
      where route_path = ${clockRoutes.station} and role_permission is distinct from '1'`),
  )
  const allow = async (role_permission: string) => {
    for (const { role_no, route_no } of grants)
      expect((await admin.put(`/api/RoleRouteMap/${role_no}/${route_no}`, { role_permission })).status).toBe(200)
  }
  await allow('1')
  expect([(await clock(station)).status, await renew(opened.refresh_token)]).toMatchObject([401, { code: 401 }])
  await allow('2')
  expect((await clock(station)).status).toBe(200)
})

it('is named to whoever takes its user the right to open one, or enters his last day', async () => {
  const [hr, admin] = [await test.signIn('hr'), await test.signIn('admin')]
  const [user] = (await admin.post('/api/User/', { user_login: 'hr' })).body.data.rows
  // Answers the values of the notices about clock stations, and an empty list when the reply has
  // none.
  const change = async (path: string, fields: object) =>
    ((await admin.put(`/api/${path}`, fields)).body.notice ?? []).flatMap(({ text, values }: Told) =>
      text.startsWith('A clock station') ? [values] : [],
    )
  const staff = (await admin.post('/api/User/', { user_login: 'staff' })).body.data.rows[0].user_roles
  const employee = `Employee/${user.user_emp_id}`
  const { user_roles, user_no } = user
  await hr.put('/api/TimeAttendance/StationSignIn')
  const named = [{ login: 'hr' }]
  // The order matters: the roles are given back before the last day is entered, so that only the
  // day can cause the second notice. A day as far off as 2099 is enough, and the last change
  // removes it again.
  expect([
    await change(`User/${user_no}`, { user_login_name: 'People' }),
    await change(`User/${user_no}`, { user_roles: staff }),
    await change(`User/${user_no}`, { user_roles }),
    await change(employee, { emp_dateresigned: '2099-12-31' }),
    await change(employee, { emp_dateresigned: null }),
  ]).toEqual([[], named, [], named, []])
})

it("clocks on under a sign-in of the station's own after its user has logged out, until his password changes", async () => {
  const client_secret = `hr:${test.service.settings.demoPassword}`
  const user = await enter({ grant_type: 'client_credentials', client_secret })
  const hr = test.callerOf(company, user.access_token)
  const { body: opened } = await hr.put('/api/TimeAttendance/StationSignIn')
  // Logging out deletes only the tokens of one family. The station got a family of its own when it
  // was opened, so its refresh token still works below.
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
  // The answer is 403 and not 401: the session is valid, but its rights are cut down to the
  // station's route. Even the clocking path refuses a type other than the station's.
  expect(others.map(({ status }) => status)).toEqual([403, 403, 403, 403, 403])
  expect((await station.get('/api/QelSetting/29')).status).toBe(200)

  const again = await test.signIn('hr')
  const profile = (await again.get('/api/MyProfile')).body
  const user_password = {
    curPass: test.service.settings.demoPassword,
    newPass: 'gaharu-lane',
    confirmPass: 'gaharu-lane',
  }
  // The new password ends the station's access token and its refresh token alike. It stays in
  // force afterwards; the test below signs in only as others.
  expect((await again.put('/api/MyProfile', { ...profile, user_password })).status).toBe(200)
  expect([(await clock(station)).status, await renew(renewed.refresh_token)]).toMatchObject([401, { code: 401 }])
})

// The standard Reader role opens every route, but read-only, and findSession asks for full rights
// to keep a station.
it('opens no station for whoever may not write there', async () => {
  for (const login of ['reader', 'staff'])
    expect((await (await test.signIn(login)).put('/api/TimeAttendance/StationSignIn')).status).toBe(403)
})
