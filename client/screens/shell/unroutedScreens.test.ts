/*
 * Drives screens' controllers directly, without rendering a view, against the service that
 * `withRealService` sets up. The first test goes from an opened modal through the choice of a
 * route to the event that carries the new tile. The second opens two controllers of which it
 * expects flags on `root` and no request. Both work through the shared `root`, so they fill in
 * what they need of it before a controller opens.
 */
import { expect, it, vi } from 'vitest'
import { events } from '../../core/events.ts'
import { modalHelper, modals } from '../../core/modals.ts'
import { root } from '../../core/root.ts'
import { withRealService } from '../../testing/withRealService.ts'
import ApprovalTransListingCtrl from '../approval/ApprovalTransListingCtrl.ts'
import QuickAccessSetupModalCtrl from './QuickAccessSetupModalCtrl.ts'
import UserRegistrationCtrl from './UserRegistrationCtrl.ts'

vi.mock('idb-keyval', () => import('../../testing/memoryKeyval.ts'))
const real = withRealService()
const context = { path: '/', params: {}, keys: [] }

it('points a quick-access tile at one of the own routes, under its name and with the icon that it had', async () => {
  await real.signIn('staff')
  root.quickAccessSetupData = {
    kind: 'document',
    locationPath: '/Old',
    title: 'Old',
    customStyle: { icon: 'glyphicon-action-home' },
  }
  modalHelper.showModal({ id: 'quickAccessSetupModal', templateUrl: 'QuickAccessSetupModalView' })
  const screen = new QuickAccessSetupModalCtrl(context)
  await screen.open()
  const offered = screen.routes.map(({ text }) => text)
  expect(offered).toContain('My Profile Entry : /MyProfile')
  // Joined, because `toContain` on a list compares whole entries and would miss the path inside a
  // longer text.
  expect(offered.join()).not.toContain('/Accounting')
  const saved = vi.fn()
  events.on('QuickAccess.Save', saved)
  screen.tile.locationPath = '/MyProfile'
  screen.chooseRoute()
  screen.save()
  expect(saved).toHaveBeenCalledWith({
    kind: 'document',
    locationPath: '/MyProfile',
    title: 'My Profile Entry',
    customStyle: { icon: 'glyphicon-action-home' },
  })
  expect(modals.open).toEqual([])
})

it.each([
  [ApprovalTransListingCtrl, { requireUI: true, preventInjector: false }],
  [UserRegistrationCtrl, { requireUI: false, preventInjector: true }],
])('opens an empty screen without a call', async (Empty, flags) => {
  // The first case expects these flags as they start here, the second expects both turned over.
  Object.assign(root, { requireUI: true, preventInjector: false })
  await new Empty(context).open()
  expect([root, real.asked]).toMatchObject([flags, []])
})
