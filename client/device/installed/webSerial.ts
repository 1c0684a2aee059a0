import { textOf } from '../deviceTexts.ts'
import type { BluetoothDevice, BluetoothSerial } from '../printers/printerLinks.ts'
import { explainRefusal } from '../Refusal.ts'
import { chosenFrom, inTime } from './printerAnswers.ts'

/** The little that is used of a browser's serial ports. */
interface Port {
  /** Nothing while the port is closed, and once its printer is gone. */
  writable: WritableStream<Uint8Array> | null
  open(settings: { baudRate: number }): Promise<void>
  close(): Promise<void>
}

const serial = () =>
  (navigator as unknown as { serial: { getPorts(): Promise<Port[]>; requestPort(): Promise<Port> } }).serial
const getPorts = () => serial().getPorts().catch(explainRefusal('printer'))

/** Where the printer of the last connection is remembered. */
const lastPrinter = 'serialPrinter'
let connected: Port | undefined

/** The serial road to a printer through the browser, which knows only the printers that the user has chosen once. */
export const webSerial: BluetoothSerial = {
  enable: () => getPorts().then(() => undefined),

  async isConnected() {
    // A printer that was off, or an app that was closed, needs no new visit to the list of printers.
    if (!connected?.writable) await reconnect().catch(() => undefined)
    return { isConnected: Boolean(connected?.writable) }
  },

  list: async () => ({ devices: (await getPorts()).map((_port, place) => describe(place)) }),

  async discoverUnpaired() {
    const port = await chosenFrom(serial().requestPort())
    return { devices: port ? [describe((await getPorts()).indexOf(port))] : [] }
  },

  async connect({ id }) {
    const port = (await getPorts())[Number(id) - 1]
    if (!port) throw new Error(textOf('The printer does not answer.'))
    if (port !== connected || !port.writable) await disconnect()
    // Bluetooth takes no notice of the speed.
    if (!port.writable) await inTime(port.open({ baudRate: 9600 }))
    connected = port
    localStorage.setItem(lastPrinter, id)
  },

  async write({ bytes }) {
    const writer = connected?.writable?.getWriter()
    if (!writer) throw new Error(textOf('The printer does not answer.'))
    try {
      await inTime(writer.write(Uint8Array.from(bytes)).finally(() => writer.releaseLock()))
    } catch (failure) {
      // What is left must not come out in the middle of the next receipt.
      writer.abort().catch(() => undefined)
      writer.releaseLock()
      void disconnect()
      throw failure
    }
  },
}

/** A browser tells neither name nor address of a port, so printers go by their place in its list. */
const describe = (place: number): BluetoothDevice => ({
  id: String(place + 1),
  name: `${textOf('Bluetooth printer')} ${place + 1}`,
})

async function reconnect() {
  const id = (await getPorts()).length === 1 ? '1' : localStorage.getItem(lastPrinter)
  if (id) await webSerial.connect({ id })
}

async function disconnect() {
  const port = connected
  connected = undefined
  if (port) await inTime(port.close()).catch(() => undefined)
}
