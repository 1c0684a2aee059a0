/*
 * Takes the printer list through one run on a simulated iPhone: discovery, a refused connection, a
 * successful one, and a test page that first prints and then fails. The steps build on each other,
 * as the test page needs the connection made before it.
 */
import { expect, it, vi } from 'vitest'

// An iPhone has to stand before the simulated device is loaded.
vi.hoisted(() => vi.stubGlobal('navigator', { userAgent: 'iPhone' }))
import { simulatedDevice as device } from '../../../device/simulated/simulatedDevice.ts'
import { notices } from '../../../core/notices.ts'
import { root } from '../../../core/root.ts'
import { withRealService } from '../../../testing/withRealService.ts'
import BluetoothDeviceListCtrl from './BluetoothDeviceListCtrl.ts'

vi.mock('idb-keyval', () => import('../../../testing/memoryKeyval.ts'))
const real = withRealService()

it('finds a printer from an iPhone, connects it and names the step at which a test page fails', async () => {
  await real.signIn('cashier')
  Object.assign(root, { isDeviceShell: true, iOS: true })
  // Two share a name and one has none. Low energy discovery skips the nameless and lists a name
  // once, so only "a" remains.
  device.printers = [
    { id: 'a', name: 'Counter' },
    { id: 'b', name: 'Counter' },
    { id: 'c', name: '' },
  ]
  const screen = new BluetoothDeviceListCtrl({
    path: '/SetupUtilities/Printer/BluetoothDeviceList',
    params: {},
    keys: [],
  })
  const commitListing = vi.fn()
  // Stands in for the grid, which the screen finds by its table name.
  screen.register(screen.tableConfig.tName, { commitListing })
  await screen.open()
  await screen.discover()
  expect(commitListing).toHaveBeenLastCalledWith([{ id: 'a', name: 'Counter', status: 'Unpaired' }])

  device.failures['BluetoothLe.connect'] = 'Too far.'
  await screen.viewDevice('a', 'Counter')
  expect(notices.current?.text).toBe('Cannot connect to Counter. Too far. Please re-try.')
  device.failures = {}
  await screen.viewDevice('a', 'Counter')
  await screen.testPrint()
  // The device records what it was sent as hex, so it is decoded before the text is looked for.
  expect(Buffer.from(device.printed.join(''), 'hex').toString()).toContain('double width words')
  device.failures['BluetoothLe.writeWithoutResponse'] = 'Gone.'
  await screen.testPrint()
  expect(notices.current?.text).toBe('Set CodePage failed. Gone.')
})
