import { afterEach, expect, it, vi } from 'vitest'
import { modalHelper, modals } from '../../core/modals.ts'
import { root } from '../../core/root.ts'
import { observeScreen } from '../../core/screen.ts'
import { localDBService } from '../../core/localDBService.ts'
import { deviceShell } from '../../device/deviceShell.ts'
import { noteEdit } from '../../forms/edits.ts'
import ExtUserEntryCtrl from '../masterdata/ExtUserEntryCtrl.ts'
import type { Row } from '../../core/resource.ts'
import { withRealService } from '../../testing/withRealService.ts'
import MyProfileCtrl from './MyProfileCtrl.ts'
import MyProfileDeviceActivationCtrl from './MyProfileDeviceActivationCtrl.ts'

vi.mock('idb-keyval', () => import('../../testing/memoryKeyval.ts'))
const real = withRealService()
afterEach(() => modalHelper.close())

it.each([
  // bound phone, serial on this phone, skip mark → is offered, serial afterwards
  [null, 'A', false, true, 'A'],
  ['A', 'A', false, false, 'A'],
  ['A', 'A', true, true, 'A'],
  ['B', 'A', false, true, 'A'],
  ['B', null, false, true, null],
  ['SIM', null, false, false, 'SIM'],
  ['SIM', null, true, true, null],
])('bound to %s, carrying %s, skipped %s', async (bound, serial, isSkipped, isOffered, serialAfter) => {
  const { database, companies } = real.test.service
  const users = `${companies.list('DEMO')[0]!.schema}.usermst`
  await database.script(`update ${users} set user_device = '${bound ?? ''}' where user_login = 'staff'`)
  await real.signIn('staff')
  if (serial) await localDBService.saveSerialNumber(serial)
  if (isSkipped) await localDBService.saveSkipMobileClockin('1:mark')
  vi.spyOn(deviceShell, 'getSimInfo').mockResolvedValue({ mcc: '502', simSerialNumber: 'SIM' } as never)
  Object.assign(root, { isDeviceShell: true, Android: true, viewParams: { displayActivateUser: true } })

  const screen = observeScreen(new MyProfileCtrl({ path: '/MyProfile', params: {}, keys: [] }))
  await screen.open()
  expect([screen.offersActivation, modals.open.length > 0]).toEqual([isOffered, isOffered])
  expect(await localDBService.getSerialNumber()).toBe(serialAfter)
  // The clock's wish is served once.
  expect(root.viewParams).toEqual({})
})

it('sends the address of a user only when it was typed, be it the same again', async () => {
  await real.signIn('admin')
  const context = { path: '/SetupUtilities/UserSetup/User', params: { user_no: '2' }, keys: ['user_no'] }
  const user = observeScreen(new ExtUserEntryCtrl(context))
  const own = observeScreen(new MyProfileCtrl({ path: '/MyProfile', params: {}, keys: [] }))
  await Promise.all([user.open(), own.open()])
  const sentBy = async (screen: typeof user | typeof own, record: Row, field: string) => {
    noteEdit(screen, record, field)
    await (screen === own ? own.update() : user.update(record))
    return 'user_email' in JSON.parse(String(real.asked.findLast(({ method }) => method === 'PUT')!.body))
  }
  for (const [screen, record] of [
    [user, user.record],
    [own, own.user!],
  ] as const)
    expect([await sentBy(screen, record, 'user_login_name'), await sentBy(screen, record, 'user_email')]).toEqual([
      false,
      true,
    ])
})

it('leads whom the clock sent here back to it once his phone is bound', async () => {
  await real.signIn('staff')
  vi.spyOn(deviceShell, 'getSimInfo').mockResolvedValue({ mcc: '502' } as never)
  const pageBack = { path: '/HumanResource/Transaction/TimeAttendance' }
  Object.assign(root, { isDeviceShell: true, viewParams: { displayActivateUser: true }, pageBack })
  const opener = new MyProfileCtrl({ path: '/MyProfile', params: {}, keys: [] })
  await opener.open()
  const modal = new MyProfileDeviceActivationCtrl({ path: '/MyProfile', params: {}, keys: [], opener })
  modal.otp.inputOtp = '123456'
  real.intercept = () => ({ result: true })
  await modal.validateOtp()
  expect(location.hash).toBe(pageBack.path)
})
