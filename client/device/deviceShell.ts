import { browserShell } from './browserShell.ts'
import type { DeviceShellService } from './DeviceShellService.ts'

/**
 * The machine that the application runs on. `localStorage.device = 'simulated'`, typed into the browser's console
 * before a reload, puts a simulated phone in its place: see `simulated/simulatedDevice.ts`.
 */
export const deviceShell: DeviceShellService = {
  isDeviceShellApp: () => isSimulated() || hasNativeBridge(),
  start: async () => (await load()).start(),
  getDeviceId: async () => (await load()).getDeviceId(),
  getSimInfo: async () => (await load()).getSimInfo(),
  isConnected: async () => (await load()).isConnected(),
  scanCode: async () => (await load()).scanCode(),
  readSecret: async (name) => (await load()).readSecret(name),
  writeSecret: async (name, value) => (await load()).writeSecret(name, value),
  takePhoto: async (settings) => (await load()).takePhoto(settings),
  choosePhoto: async (settings) => (await load()).choosePhoto(settings),
  readPosition: async (settings) => (await load()).readPosition(settings),
  saveFileToDevice: async (file, name) => (await load()).saveFileToDevice(file, name),
  shareFile: async (file, name) => (await load()).shareFile(file, name),
  getPrinterLinks: async () => (await load()).getPrinterLinks(),
}

const isSimulated = () => globalThis.localStorage?.getItem('device') === 'simulated'

/** The device shell puts its bridge into the page before the first script runs. */
const hasNativeBridge = () => {
  const { androidBridge, webkit } = globalThis as {
    androidBridge?: unknown
    webkit?: { messageHandlers?: { bridge?: unknown } }
  }
  return Boolean(androidBridge ?? webkit?.messageHandlers?.bridge)
}

type Half = Omit<DeviceShellService, 'isDeviceShellApp'>
let loading: Promise<Half> | undefined

/** A browser never loads the device's half. */
const load = (): Promise<Half> =>
  (loading ??= deviceShell.isDeviceShellApp() ? loadNativeShell() : Promise.resolve(browserShell))

async function loadNativeShell(): Promise<Half> {
  // The plug-ins look for their native side when they are first imported, so the simulated one has to stand by then.
  if (isSimulated()) await import('./simulated/simulatedDevice.ts')
  return (await import('./native/nativeShell.ts')).nativeShell
}
