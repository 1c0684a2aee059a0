import { expect, it, vi } from 'vitest'

// An iPhone has to stand before the simulated device is loaded.
vi.hoisted(() => vi.stubGlobal('navigator', { userAgent: 'iPhone' }))
import { simulatedDevice as device } from '../simulated/simulatedDevice.ts'
import { deviceShell } from '../deviceShell.ts'
import type { BluetoothDevice } from './printerLinks.ts'
import { printers } from './printers.ts'

it('finds, connects and uses a printer on an iPhone', async () => {
  const { bluetoothLowEnergy, bluetoothSerial } = await deviceShell.getPrinterLinks()
  const found: BluetoothDevice[] = []
  await bluetoothSerial.enable()
  await bluetoothLowEnergy.startScan((printer) => found.push(printer))
  await bluetoothLowEnergy.stopScan()
  expect(found).toEqual(device.printers)
  expect(await bluetoothSerial.isConnected()).toEqual({ isConnected: false })
  const place = (await bluetoothLowEnergy.connect(found[1]!.id))!
  expect(await bluetoothSerial.isConnected()).toEqual({ isConnected: true })
  printers.HPM200.setDeviceInfo(found[1]!.id, place.service, place.characteristic)
  await printers.HPM200.print('Longer than one packet of the link')
  expect(Buffer.from(device.printed.join(''), 'hex').toString()).toBe('Longer than one packet of the link')
  expect(device.printed).toHaveLength(2)
})
