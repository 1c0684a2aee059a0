import { textOf } from '../deviceTexts.ts'
import type { BluetoothLowEnergy, BluetoothSerial, Characteristic } from '../printers/printerLinks.ts'
import { chosenFrom, inTime } from './printerAnswers.ts'

/** The little that is used of a browser's Bluetooth. */
interface Bluetooth {
  getAvailability(): Promise<boolean>
  /** Not every browser remembers what was chosen. */
  getDevices?(): Promise<Device[]>
  requestDevice(wanted: { acceptAllDevices: true; optionalServices: (number | string)[] }): Promise<Device>
}

interface Device {
  id: string
  name?: string
  gatt: {
    connected: boolean
    connect(): Promise<unknown>
    getPrimaryServices(): Promise<{ uuid: string; getCharacteristics(): Promise<Inlet[]> }[]>
  }
}

interface Inlet {
  uuid: string
  properties: { writeWithoutResponse: boolean }
  writeValueWithoutResponse(bytes: Uint8Array): Promise<void>
}

/** A browser shows only the services that were named beforehand: these are the ones that receipt printers use. */
const optionalServices = [
  0x18f0,
  0xae30,
  0xff00,
  0xffe0,
  '49535343-fe7d-4ae5-8fa9-9fafd205e455',
  'e7810a71-73ae-499d-8c15-faa9aef0c3f2',
]
/** Bytes that fit into a packet of every link; a browser doesn't tell how many more would. */
const packetSize = 20

const known = new Map<string, Device>()
let link: { device: Device; inlet: Inlet; place: Characteristic } | undefined

function demandBluetooth(): Bluetooth {
  const { bluetooth } = navigator as { bluetooth?: Bluetooth }
  if (!bluetooth) throw new Error(textOf('This device offers no Bluetooth to the app.'))
  return bluetooth
}

/** Bluetooth low energy through the browser, whose chooser stands in for the search. */
export const webBluetooth: BluetoothLowEnergy = {
  isEnabled: async () => demandBluetooth().getAvailability(),

  async startScan(report) {
    const device = await chosenFrom(demandBluetooth().requestDevice({ acceptAllDevices: true, optionalServices }))
    if (device) known.set(device.id, device)
    for (const each of await listKnown()) report(each)
  },

  stopScan: () => Promise.resolve(),

  async connect(deviceId) {
    await listKnown()
    const device = known.get(deviceId)
    if (!device) throw new Error(textOf('The printer does not answer.'))
    link = (await inTime(findInlets(device))).at(-1)
    return link?.place
  },

  async write(deviceId, _place, bytes) {
    if (link?.device.id !== deviceId || !link.device.gatt.connected) await webBluetooth.connect(deviceId)
    if (!link) throw new Error(textOf('The printer does not answer.'))
    for (let start = 0; start < bytes.length; start += packetSize)
      await inTime(link.inlet.writeValueWithoutResponse(Uint8Array.from(bytes.slice(start, start + packetSize))))
  },
}

/** Whoever asks a browser without serial ports for the serial road is led over low energy. */
export const serialOverWebBluetooth: BluetoothSerial = {
  async enable() {
    if (!(await webBluetooth.isEnabled())) throw new Error(textOf('Bluetooth is off.'))
  },
  isConnected: () => Promise.resolve({ isConnected: link?.device.gatt.connected ?? false }),
  list: async () => ({ devices: await listKnown() }),
  async discoverUnpaired() {
    await webBluetooth.startScan(() => undefined)
    return serialOverWebBluetooth.list()
  },
  async connect({ id }) {
    if (!(await webBluetooth.connect(id))) throw new Error(textOf('The printer does not answer.'))
  },
  async write({ bytes }) {
    if (!link) throw new Error(textOf('The printer does not answer.'))
    await webBluetooth.write(link.device.id, link.place, bytes)
  },
}

async function listKnown() {
  for (const device of (await demandBluetooth().getDevices?.()) ?? []) known.set(device.id, device)
  return [...known.values()].map(({ id, name }) => ({ id, name }))
}

/** Connects a device and answers all places where it takes bytes. */
async function findInlets(device: Device) {
  await device.gatt.connect()
  const found = []
  for (const service of await device.gatt.getPrimaryServices()) {
    for (const inlet of await service.getCharacteristics()) {
      if (inlet.properties.writeWithoutResponse)
        found.push({ device, inlet, place: { service: service.uuid, characteristic: inlet.uuid } })
    }
  }
  return found
}
