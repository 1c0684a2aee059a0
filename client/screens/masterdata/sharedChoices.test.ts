/*
 * Lets two people change the roles of one user at the same time. The form is opened on the stored
 * roles, a colleague then writes others directly to the service, and the form saves its own. The
 * result must join both changes instead of putting one list in place of the other.
 */
import { expect, it, vi } from 'vitest'
import { observeScreen } from '../../core/screen.ts'
import { withRealService } from '../../testing/withRealService.ts'
import ExtUserEntryCtrl from './ExtUserEntryCtrl.ts'

vi.mock('idb-keyval', () => import('../../testing/memoryKeyval.ts'))
const real = withRealService()

// Sales 2, Cashier 3, Accounts 4, Staff 6.
it.each([
  ['keeps the role that a colleague has given meanwhile', [6], [6, 3], [6, 2], '6,3,2'],
  ['gives no role back that a colleague has taken away meanwhile', [6, 4], [6], [6, 4, 2], '6,2'],
  ['takes a role away that a colleague has left', [6, 4], [6, 4, 3], [6], '6,3'],
  ['takes the last role away', [6], [6], [], null],
])('a user form %s', async (_what, stored, theirs, mine, saved) => {
  await real.signIn('admin')
  const admin = await real.test.signIn('admin')
  // Each case adds a user of its own, so the login must differ from one to the next.
  const login = `u${Math.random()}`
  const added = { user_login: login, user_login_name: login, user_email: 'u@b.example', user_roles: stored }
  const { user_no } = (await admin.put('/api/User', added)).body
  const path = '/SetupUtilities/UserSetup/User'
  const screen = observeScreen(
    new ExtUserEntryCtrl({ path: `${path}/${user_no}`, params: { user_no: String(user_no) }, keys: ['user_no'] }),
  )
  await screen.open()
  // Has to fall between opening and saving: the form still knows the roles as they were stored
  // before. In the second case it opened with 6,4 and adds 2, while the colleague removes 4, which
  // leaves 6,2.
  await admin.put(`/api/User/${user_no}`, { user_roles: theirs })
  await screen.update(Object.assign(screen.record, { user_roles: mine }))
  screen.close()
  // The service gives the roles as text joined by commas, and null when none is left.
  expect((await admin.get(`/api/User/${user_no}`)).body.user_roles).toBe(saved)
})
