/*
 * Keeps one list of devices, which opening, discovery and connecting each replace through `#show`,
 * so grid and list stay in step. `open` has to fetch the links first: without them `discover` only
 * tells that the device isn't supported. Opening lists the devices that the serial link already
 * knows, and discovery adds others as unpaired. Failures end as notices with their reason rather
 * than reaching the caller.
 */
import { notyHelper } from '../../../core/notices.ts'
import { openScreen } from '../../../core/openScreen.ts'
import { root } from '../../../core/root.ts'
import { Screen } from '../../../core/screen.ts'
import { t } from '../../../core/translations.ts'
import { whileLoading } from '../../../core/whileLoading.ts'
import { deviceShell } from '../../../device/deviceShell.ts'
import type { BluetoothDevice, PrinterLinks } from '../../../device/printers/printerLinks.ts'
import { printers } from '../../../device/printers/printers.ts'
import type { Grid, TableConfig } from '../../../forms/tableConfig.ts'
import { warn } from '../tillNotices.ts'
import { printTestPage } from './printTestPage.ts'

type Listed = BluetoothDevice & { status: string }

/** Milliseconds for which iOS listens for printers nearby. */
const scanTime = 5000

/** Finds Bluetooth printers and connects one. iOS reaches them by low energy, Android by a serial connection. */
export default class BluetoothDeviceListCtrl extends Screen {
  tableConfig: TableConfig = {
    tName: 'bluetooth_devices',
    tCols: [
      { colHead: 'Device Name', colField: 'name', ordering: true },
      { colHead: 'Status', colField: 'status', ordering: true, colTranslate: true },
    ],
    tSearches: [],
    tOptions: { notCardView: true, pageButtons: 3, emptyText: 'Device not found' },
  }
  /**
   * Holds the rows as shown, with a nameless device already called "Unknown" in the user's
   * language.
   */
  #devices: Listed[] = []
  /** Kept at hand: a browser shows its chooser only straight after a tap. */
  #links: PrinterLinks | undefined

  override async open(): Promise<void> {
    if (!(await openScreen(this, { part: 'Till', denied: 'page' }))) return
    this.#show([])
    if (!root.isDeviceShell) return
    // Stored before Bluetooth is enabled, so `discover` can still be tried after a refusal.
    this.#links = await deviceShell.getPrinterLinks()
    const { bluetoothSerial } = this.#links
    try {
      await bluetoothSerial.enable()
    } catch (failure) {
      return warn(`${t('User did not enable Bluetooth')}. ${reasonOf(failure)}`)
    }
    // One answer for the serial link as a whole, so each device listed below gets the same status.
    const { isConnected } = await bluetoothSerial.isConnected()
    if (isConnected) notyHelper.notify(t('Connected '), 'success', { modal: false })
    else warn('No device connected yet. Click on device name to connect or click discover to find devices')
    await this.#search(async () => {
      const { devices } = await bluetoothSerial.list()
      this.#show(devices.map((device) => ({ ...device, status: isConnected ? 'Paired' : 'Paired, disconnected' })))
    })
  }

  async discover(): Promise<void> {
    if (!this.#links) return notyHelper.notify(t('The feature does not support this device'))
    const { bluetoothSerial, bluetoothLowEnergy } = this.#links
    await this.#search(async () => {
      if (!root.iOS) {
        // Told apart by id, so two printers of the same name both get a row.
        for (const device of (await bluetoothSerial.discoverUnpaired()).devices) this.#add(device, 'id')
        return
      }
      if (!(await bluetoothLowEnergy.isEnabled())) return warn('Bluetooth is not enable')
      // Devices arrive through the callback while the scan runs, and the same one may be reported
      // repeatedly. They are told apart by name: "a" and "b", both called "Counter", give one row,
      // that of "a".
      await bluetoothLowEnergy.startScan((device) => device.id && device.name && this.#add(device, 'name'))
      // Keeps the scan open; stopping it at once would leave no time for devices to answer.
      await new Promise((resolve) => setTimeout(resolve, scanTime))
      await bluetoothLowEnergy.stopScan()
    })
  }

  /** Connects a device of the list. */
  async viewDevice(id: string, name: string): Promise<void> {
    // Builds the list anew with one status changed. An id that isn't listed changes nothing.
    const mark = (status: string) => this.#show(this.#devices.map((one) => (one.id === id ? { ...one, status } : one)))
    try {
      await whileLoading(() => this.#connect(id))
      notyHelper.notify(t('Paired to ') + name, 'success', { modal: false })
      mark('Paired, connected')
    } catch (failure) {
      warn(`${t('Cannot connect to ')}${name}. ${reasonOf(failure)}${t(' Please re-try.')}`)
      mark('Disconnected')
    }
  }

  async testPrint(): Promise<void> {
    if (!root.isDeviceShell) return warn('Device not supported')
    // A failed step comes back as a value with its text and cause, which together make the notice,
    // such as "Set CodePage failed. Gone."
    const failed = await printTestPage()
    if (failed) notyHelper.notify(t(failed.text) + reasonOf(failed.failure), 'error')
  }

  async #connect(id: string) {
    const { bluetoothSerial, bluetoothLowEnergy } = this.#links!
    if (!root.iOS) return bluetoothSerial.connect({ id })
    const place = await bluetoothLowEnergy.connect(id)
    // Turns a missing place into a failure, so that `viewDevice` marks the device as disconnected
    // instead of connected.
    if (!place) throw new Error('Device not supported')
    // Only the low energy way needs this: the printer is told which service and characteristic
    // this connection found.
    printers.HPM200.setDeviceInfo(id, place.service, place.characteristic)
  }

  /**
   * The text for an empty table tells that a search is running. The failure is caught before the
   * text is set back, so it returns to "Device not found" after a failed search too.
   */
  async #search(work: () => Promise<void>) {
    const { tOptions } = this.tableConfig
    tOptions.emptyText = 'Discovering bluetooth devices...'
    await whileLoading(work).catch((failure: unknown) =>
      notyHelper.notify(t('Device discovery error: ') + reasonOf(failure), 'error'),
    )
    tOptions.emptyText = 'Device not found'
  }

  /**
   * Adds a device unless a row has the same value in the field `toldBy`; the first one found keeps
   * its place.
   */
  #add(device: BluetoothDevice, toldBy: 'id' | 'name') {
    if (this.#devices.every((one) => one[toldBy] !== device[toldBy]))
      this.#show([...this.#devices, { ...device, status: 'Unpaired' }])
  }

  #show(devices: Listed[]) {
    this.#devices = devices.map((device) => ({ ...device, name: device.name || t('Unknown') }))
    // Without a registered grid the list is still kept, only not drawn.
    this.find<Grid>(this.tableConfig.tName)?.commitListing(this.#devices)
  }
}

/**
 * The message itself serves as the key of the translation; what isn't an Error is turned into text
 * first.
 */
const reasonOf = (failure: unknown) => t(failure instanceof Error ? failure.message : String(failure))
