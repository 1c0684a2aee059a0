import { BarcodeScanner } from '@capacitor-mlkit/barcode-scanning'
import { Camera, CameraDirection, type MediaResult } from '@capacitor/camera'
import { Capacitor, ExceptionCode } from '@capacitor/core'
import { Device } from '@capacitor/device'
import { Network } from '@capacitor/network'
import type { ShellHalf } from '../DeviceShellService.ts'
import { findPrinterLinks } from '../installed/findPrinterLinks.ts'
import { absentPrinter } from '../printers/absentPrinter.ts'
import type { BluetoothSerial } from '../printers/printerLinks.ts'
import { explainRefusal } from '../Refusal.ts'
import { bluetoothLowEnergy, serialOverLowEnergy } from './bluetoothLowEnergy.ts'
import { saveFileToDevice, shareFile } from './files.ts'
import { bluetoothSerial, SecureStoragePlugin, Sim, SunmiPrinterHelper, z90 } from './plugins.ts'
import { getLocationAccess, openLocationSettings, readPosition } from './position.ts'
import { keepAwake, lockOrientation } from './screen.ts'
import { speech } from './speech.ts'
import { start } from './start.ts'

/** What phones and tablets offer through the device shell. */
export const nativeShell: ShellHalf = {
  start,
  getDeviceId: async () => (await Device.getId()).identifier,

  getSimInfo: () =>
    Sim.getSimInfo().catch((failure: { code?: unknown }) => {
      // A shell without this plug-in gets an answer that says so; other failures go on to the
      // caller.
      if (failure.code === ExceptionCode.Unimplemented) return { isUntold: true as const }
      throw failure
    }),

  isConnected: async () => (await Network.getStatus()).connected,

  async scanCode() {
    // Only Android is asked for the module. When it is absent, the call ends in an error even if
    // the installation was requested successfully, so the user has to scan again.
    if (
      Capacitor.getPlatform() === 'android' &&
      !(await BarcodeScanner.isGoogleBarcodeScannerModuleAvailable()).available
    ) {
      await BarcodeScanner.installGoogleBarcodeScannerModule()
      throw new Error('The scanner is being installed. Please try again in a minute.')
    }
    try {
      return (await BarcodeScanner.scan()).barcodes[0]?.rawValue
    } catch (failure) {
      // Cancelling is sorted out first, so that closing the scanner isn't passed on as a refused
      // camera.
      if (isCancelled(failure)) return undefined
      return explainRefusal('camera')(failure)
    }
  },

  // Any failure to read counts as an absent secret, while a failure to write reaches the caller.
  readSecret: (name) =>
    SecureStoragePlugin.get({ key: name }).then(
      ({ value }) => value,
      () => undefined,
    ),
  async writeSecret(name, value) {
    await SecureStoragePlugin.set({ key: name, value })
  },

  async takePhoto({ direction, edit, saveCopy }) {
    const cameraDirection = direction === 'BACK' ? CameraDirection.Rear : CameraDirection.Front
    return fetchPicture(
      await Camera.takePhoto({ cameraDirection, saveToGallery: saveCopy, editable: edit ? 'in-app' : 'no' }).catch(
        explainRefusal('camera'),
      ),
    )
  },
  // Only the first picture counts. An empty selection gives undefined here, which `fetchPicture`
  // turns into an error.
  choosePhoto: async ({ edit }) =>
    fetchPicture((await Camera.chooseFromGallery({ editable: edit ? 'in-app' : 'no' })).results[0]),

  ...speech,
  lockOrientation,
  keepAwake,
  readPosition,
  getLocationAccess,
  openLocationSettings,
  saveFileToDevice,
  shareFile,
  // Plug-ins are looked up anew at each call, and a missing printer plug-in is replaced by
  // `absentPrinter`, so the caller finds every link filled.
  getPrinterLinks: () =>
    Promise.resolve({
      bluetoothSerial: findSerialLink(),
      bluetoothLowEnergy,
      SunmiPrinterHelper: Capacitor.isPluginAvailable('SunmiPrinterHelper') ? SunmiPrinterHelper : absentPrinter,
      z90: Capacitor.isPluginAvailable('z90') ? z90 : absentPrinter,
    }),
}

function findSerialLink(): BluetoothSerial {
  if (Capacitor.getPlatform() === 'ios') return serialOverLowEnergy
  return Capacitor.isPluginAvailable('BluetoothSerial') ? bluetoothSerial : findPrinterLinks().bluetoothSerial
}

/**
 * Told by the message alone: "Scan canceled" and "cancelled" both match, whatever the case of the
 * letters.
 */
const isCancelled = (failure: unknown) => failure instanceof Error && /cancel/i.test(failure.message)

async function fetchPicture(taken: MediaResult | undefined): Promise<Blob> {
  if (!taken?.webPath) throw new Error('Selection cancelled.')
  return (await fetch(taken.webPath)).blob()
}
