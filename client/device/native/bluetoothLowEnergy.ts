import { BleClient, numbersToDataView } from '@capacitor-community/bluetooth-le'
import type { BluetoothLowEnergy, BluetoothSerial } from '../printers/printerLinks.ts'
import { explainRefusal } from '../Refusal.ts'

/** Identifier of the printer that is connected. */
let connected: string | undefined
let initializing: Promise<void> | undefined

/** Every call but `write` may be the first one of a run. */
const initialize = () =>
  (initializing ??= BleClient.initialize().catch((failure: unknown) => {
    initializing = undefined
    return explainRefusal('printer')(failure)
  }))

export const bluetoothLowEnergy: BluetoothLowEnergy = {
  async isEnabled() {
    await initialize()
    return BleClient.isEnabled()
  },

  async startScan(report) {
    await initialize()
    await BleClient.requestLEScan({}, ({ device, localName }) =>
      report({ id: device.deviceId, name: device.name ?? localName }),
    )
  },

  stopScan: () => BleClient.stopLEScan(),

  async connect(deviceId) {
    await initialize()
    await BleClient.connect(deviceId, () => (connected = undefined))
    connected = deviceId
    const places = (await BleClient.getServices(deviceId)).flatMap(({ uuid, characteristics }) =>
      characteristics
        .filter(({ properties }) => properties.writeWithoutResponse)
        .map((each) => ({ service: uuid, characteristic: each.uuid })),
    )
    return places.at(-1)
  },

  async write(deviceId, { service, characteristic }, bytes) {
    // One packet holds three bytes less than the connection's limit; the rest would be lost.
    const limit = (await BleClient.getMtu(deviceId)) - 3
    for (let start = 0; start < bytes.length; start += limit) {
      await BleClient.writeWithoutResponse(
        deviceId,
        service,
        characteristic,
        numbersToDataView(bytes.slice(start, start + limit)),
      )
    }
  },
}

const refuse = () => Promise.reject(new Error('This device has no serial link.'))

/** iOS has no serial link. Whoever asks for one learns of the printer that is connected by low energy. */
export const serialOverLowEnergy: BluetoothSerial = {
  async enable() {
    if (!(await bluetoothLowEnergy.isEnabled())) throw new Error('Bluetooth is off.')
  },
  isConnected: () => Promise.resolve({ isConnected: connected !== undefined }),
  list: () => Promise.resolve({ devices: connected ? [{ id: connected }] : [] }),
  discoverUnpaired: refuse,
  connect: refuse,
  write: refuse,
}
