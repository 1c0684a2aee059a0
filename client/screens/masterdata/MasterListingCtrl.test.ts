import { expect, it, vi } from 'vitest'
import { notices } from '../../core/notices.ts'
import { observeScreen } from '../../core/screen.ts'
import { withRealService } from '../../testing/withRealService.ts'
import MasterListingCtrl from './MasterListingCtrl.ts'

vi.mock('idb-keyval', () => import('../../testing/memoryKeyval.ts'))
const real = withRealService()

it.each([
  ['admin', '', false],
  ['staff', '/Accounting/Master', true],
])('opens the banks for %s only with the right', async (login, hash, isRefused) => {
  await real.signIn(login)
  const context = { path: '/Accounting/Master/BankListing', params: {}, keys: [], member: 'Bank' }
  const screen = observeScreen(new MasterListingCtrl(context))
  await screen.open()
  screen.close()
  expect(location.hash).toBe(hash)
  expect(JSON.stringify(notices).includes('sufficient permission')).toBe(isRefused)
})
