/*
 * Signs in with old and new passwords to see which of them count after applyDemoPassword has run.
 * Each test opens a service with settings of its own, so it is closed after each test rather than
 * once at the end.
 */
import { afterEach, expect, test } from 'vitest'
import { sql } from '../../database/sql.ts'
import { openTestService, type TestService } from '../../testing/openTestService.ts'
import { applyDemoPassword } from './applyDemoPassword.ts'

let service: TestService
afterEach(() => service.close())

/**
 * Answers only the HTTP status: 200 when the password is accepted, 401 when not.
 */
const signIn = async (login: string, password: string) =>
  (
    await service.anyone.post('/oauth/token', {
      grant_type: 'client_credentials',
      client_id: 1,
      client_secret: `${login}:${password}`,
    })
  ).status

test('The demo users go by the password of the settings, but for who has chosen his own', async () => {
  service = await openTestService({ DEMO_PASSWORD: 'known to few' })
  // Own means that no other user has the same stored value, so any unique text will do here, even
  // one that is no hash.
  await service.service.database.script(
    `update company_1.usermst set user_password = 'his own' where user_login = 'hr'`,
  )
  await applyDemoPassword(service.service)
  expect([await signIn('admin', 'kestrova-demo'), await signIn('admin', 'known to few')]).toEqual([401, 200])
  // The second run finds its mark in the comment on usermst and changes nothing, so the new
  // password must still work.
  await applyDemoPassword(service.service)
  expect(await signIn('staff', 'known to few')).toBe(200)
  expect(
    await service.service.database.rows(sql`select user_password from company_1.usermst where user_login = 'hr'`),
  ).toEqual([{ user_password: 'his own' }])
})

test('Without the demo nobody signs in to its companies', async () => {
  service = await openTestService({ DEMO: '0' })
  expect((await service.anyone.get('/public/api/Companies/DEMO')).body).toEqual({ companies: [] })
  expect(await signIn('admin', 'kestrova-demo')).toBe(401)
})
