/*
 * Loses the answer to a save on purpose and looks at what happens next. The first test saves the
 * same new record again, unchanged or edited, and counts what the service has stored. The second
 * looks into the key-value store of the device while a request is under way, to see what is
 * written there about the unanswered save.
 */
import { expect, it, vi } from 'vitest'
import { notices } from '../../core/notices.ts'
import { observeScreen } from '../../core/screen.ts'
import { kept } from '../../testing/memoryKeyval.ts'
import { withRealService } from '../../testing/withRealService.ts'
import MasterEntryCtrl from './MasterEntryCtrl.ts'

vi.mock('idb-keyval', () => import('../../testing/memoryKeyval.ts'))
const real = withRealService()

it.each([
  ['as it was', 'SAME', 'SAME', 'Record saved.'],
  ['changed', 'EDIT', 'EDITED', 'This was saved already, without your last changes. Please open it from the listing.'],
])('stores a new record once when it is saved again %s after a lost answer', async (_how, code, codeThen, told) => {
  await real.signIn('admin')
  const screen = observeScreen(
    new MasterEntryCtrl({ path: '/Accounting/Master/Bank', params: {}, keys: [], member: 'Bank' }),
  )
  await screen.open()
  // The request does reach the service and is carried out; only its answer is replaced by
  // undefined. So the record exists while the screen can't know it.
  real.intercept = (_request, pass) => pass().then(() => undefined)
  await screen.create({ ...screen.record, bank_code: code, bank_name: `Lost ${code}` })
  real.intercept = undefined
  await screen.create({ ...screen.record, bank_code: codeThen, bank_name: `Lost ${code}` })
  expect(notices.current?.text).toBe(told)
  // Whoever doesn't believe it and presses again makes no second one.
  if (codeThen !== code) await screen.create({ ...screen.record, bank_code: codeThen, bank_name: `Lost ${code}` })
  screen.close()
  // Searched by name, which stays the same through all saves, so that a second record would be
  // found under either code.
  const { body } = await (await real.test.signIn('admin')).post('/api/Bank/', { bank_name: `Lost ${code}` })
  // The array must match in length too, so a second row fails the test. The code is the first one
  // sent: in the changed case EDIT stays, not EDITED.
  expect(body.data.rows).toMatchObject([{ bank_code: code }])
})

it('leaves no password on the device while its answer is awaited', async () => {
  await real.signIn('admin')
  const entered = async (path: string, record: Record<string, string>) => {
    const screen = observeScreen(new MasterEntryCtrl({ path, params: {}, keys: [], member: path.replace(/.*\//, '') }))
    await screen.open()
    let left = ''
    real.intercept = (_request, pass) => {
      // Taken before the request is passed on, which is when the unanswered save must already be
      // on the device.
      left = JSON.stringify(kept.get('unanswered'))
      return pass()
    }
    await screen.create({ ...screen.record, ...record })
    real.intercept = undefined
    screen.close()
    return left
  }
  // Shows first that an ordinary record is kept there at all. Otherwise the check for the secret
  // below would prove nothing.
  expect(await entered('/Accounting/Master/Bank', { bank_code: 'KEPT', bank_name: 'Kept' })).toContain('KEPT')
  const app = { ca_client_id: 'scales', ca_app_name: 'Scales', ca_client_secret: 'zebra-4711' }
  expect(await entered('/SetupUtilities/Application/ClientApps', app)).not.toContain('zebra')
  expect(notices.current?.text).toBe('Record saved.')
})
