/*
 * Opens the banks listing after a sign-in through the real service and checks who gets in and in
 * which order things appear. The first test reads the outcome from the address and the notices.
 * The second registers an object of its own as the grid, so that the search call and the arrival
 * of the search fields land in one list of steps.
 */
import { setTimeout as pause } from 'node:timers/promises'
import { reaction } from 'mobx'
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

it('offers its search fields only once they hold what the list opens with', async () => {
  class LateListing extends MasterListingCtrl {
    /**
     * The extra 200 ms make the start values come later than the listing's own fetch. Fields that
     * were shown as soon as they arrived would then be noted before the search, and the expected
     * order would fail.
     */
    override findStart = () => this.fetchListing().then(() => pause(200, { bank_code: 'MB' }))
  }
  await real.signIn('admin')
  const screen = observeScreen(
    new LateListing({ path: '/Accounting/Master/BankListing', params: {}, keys: [] }, 'Bank'),
  )
  const steps: unknown[] = []
  screen.register(screen.tableConfig.tName, {
    awaitPermission() {},
    setPermission() {},
    search: (values: unknown) => steps.push(values),
  })
  const stop = reaction(
    () => screen.tableConfig.tSearches.length > 0,
    () => steps.push('fields'),
  )
  await screen.open()
  stop()
  screen.close()
  expect(steps).toEqual([{ bank_code: 'MB' }, 'fields'])
})
