/*
 * Drives the profile screen, the user form and the activation modal through the service that
 * `withRealService` sets up. A test signs in, wraps its screen, opens it, then checks what the
 * user would see or what was sent: notices, open modals, the stored serial, request bodies. The
 * phone is played by flags on the shared `root` and a spy on `getSimInfo`; both must be in place
 * before `open`, which reads them.
 */
import { afterEach, expect, it, vi } from 'vitest'
import { modalHelper, modals } from '../../core/modals.ts'
import { notices, notyHelper } from '../../core/notices.ts'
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
// A modal left open would be counted by `modals.open.length` in the next row of the table.
afterEach(() => modalHelper.close())

// With bound "B" and stored "A" the card is not read at all: the two serials differ, so binding is
// offered and "A" stays. With bound "SIM" and nothing stored, the card's serial matches, so it is
// saved and nothing is offered, unless the skip mark is set.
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
  // The cast lets a partial record pass for the full type. Its serial equals `bound` in the last
  // two rows alone.
  vi.spyOn(deviceShell, 'getSimInfo').mockResolvedValue({ mcc: '502', simSerialNumber: 'SIM' } as never)
  // `displayActivateUser` makes the modal open by itself. Without it `offersActivation` could be
  // true with no modal open, and the pair checked below would fall apart.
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
  // Saves after marking one field as typed, without changing its value, and tells whether the
  // address was part of the request.
  const sentBy = async (screen: typeof user | typeof own, record: Row, field: string) => {
    noteEdit(screen, record, field)
    // The profile saves its own `user`, while the user form is handed the record.
    await (screen === own ? own.update() : user.update(record))
    // The last PUT is the one just sent. The key is looked for rather than its value, since an
    // unchanged address must be sent too once it was typed.
    return 'user_email' in JSON.parse(String(real.asked.findLast(({ method }) => method === 'PUT')!.body))
  }
  // The name goes first, so that its save has no typed address to send; the second save of the
  // same screen then has one.
  for (const [screen, record] of [
    [user, user.record],
    [own, own.user!],
  ] as const)
    expect([await sentBy(screen, record, 'user_login_name'), await sentBy(screen, record, 'user_email')]).toEqual([
      false,
      true,
    ])
})

it('says where the link to a new address went, since the form goes back to the present one', async () => {
  await real.signIn('cashier')
  const screen = observeScreen(new MyProfileCtrl({ path: '/MyProfile', params: {}, keys: [] }))
  await screen.open()
  const { user_email } = screen.user!
  // Assigns the fields and marks each as edited, as typing would, then returns the address that
  // the box shows after saving and the text of the notice.
  const save = async (fields: Row) => {
    const user = Object.assign(screen.user!, fields)
    for (const field of Object.keys(fields)) noteEdit(screen, user, field)
    await screen.update()
    return [user.user_email, notices.current?.text]
  }
  const curPass = real.test.service.settings.demoPassword
  // The typed address is replaced by the one in the service's answer, so the box is expected to
  // show the old address while the notice names the new one.
  expect(await save({ user_email: 'siti@new.example', user_password: { curPass } })).toEqual([
    user_email,
    'Record saved. Follow the link that was sent to siti@new.example to confirm it.',
  ])
  // The first address is still waiting here, as the next step shows, but this save sent none, so
  // the notice doesn't mention the link again.
  expect(await save({ user_login_name: 'Siti' })).toEqual([user_email, 'Record saved.'])

  const change = (newPass: string) => ({ user_password: { curPass, newPass, confirmPass: newPass } })
  // Changing the password drops the waiting address. That sentence comes from the service as a
  // `notice`, which the screen appends to "Record saved."
  expect(await save(change('longer than 8'))).toEqual([
    user_email,
    'Record saved.\nThe link that was sent to siti@new.example is no longer valid. If that is your address, please enter it again.',
  ])
  expect(screen.user!.user_new_email).toBeNull()
})

it('asks before an account goes to another employee, and says that he has been mailed', async () => {
  await real.signIn('admin')
  const admin = await real.test.signIn('admin')
  const users = async () => (await admin.post('/api/User/', { user_login: 'accounts' })).body.data.rows
  // The present employee is kept to prove below that "No" changes nothing.
  const [{ user_no, user_emp_id }] = await users()
  const { emp_id } = (await admin.put('/api/Employee/', { emp_code: 'SUCC', emp_firstname: 'Siti' })).body
  const context = { path: '/SetupUtilities/UserSetup/User', params: { user_no: String(user_no) }, keys: ['user_no'] }
  const screen = observeScreen(new ExtUserEntryCtrl(context))
  await screen.open()
  noteEdit(screen, screen.record, 'user_email')
  Object.assign(screen.record, { user_emp_id: emp_id, user_email: 'siti@kestrova.example' })
  const give = async (answer: string) => {
    // Not awaited yet: the save stays pending until the question is answered, so waiting here
    // would never end.
    const saving = screen.update(screen.record)
    await vi.waitFor(() => expect(notices.current?.text).toMatch(/^Shall SUCC : Siti take over the account "accounts"/))
    notyHelper.answer(notices.current!.buttons!.find(({ text }) => text === answer)!)
    await saving
    return [(await users())[0].user_emp_id, notices.current?.text]
  }
  // After "No" the record on the screen still names the new employee, so the same screen can ask
  // again for "Yes".
  expect(await give('No')).toEqual([user_emp_id, undefined])
  expect(await give('Yes')).toEqual([emp_id, 'Record saved and sent email.'])
})

it('leads whom the clock sent here back to it once his phone is bound', async () => {
  await real.signIn('staff')
  vi.spyOn(deviceShell, 'getSimInfo').mockResolvedValue({ mcc: '502' } as never)
  const pageBack = { path: '/HumanResource/Transaction/TimeAttendance' }
  Object.assign(root, { isDeviceShell: true, viewParams: { displayActivateUser: true }, pageBack })
  const opener = new MyProfileCtrl({ path: '/MyProfile', params: {}, keys: [] })
  // The opener has to be opened first, because that is when it copies `root.pageBack.path` into
  // `clockPath`, which the modal follows at its end.
  await opener.open()
  const modal = new MyProfileDeviceActivationCtrl({ path: '/MyProfile', params: {}, keys: [], opener })
  modal.otp.inputOtp = '123456'
  // Answers the modal's request with success, so the code typed above needn't be a real one.
  real.intercept = () => ({ result: true })
  await modal.validateOtp()
  expect(location.hash).toBe(pageBack.path)
})
