import { browserShell } from './browserShell.ts'
import type { DeviceShellService, ShellHalf } from './DeviceShellService.ts'
import { isInstalledWindow } from './isInstalledWindow.ts'

/**
 * The machine that the application runs on. Where the service has the demo, `localStorage.device = 'simulated'`, typed
 * into the browser's console before a reload, puts a simulated phone in its place: see `simulated/simulatedDevice.ts`.
 */
export const deviceShell: DeviceShellService = {
  isDeviceShellApp: () => isSimulated() || hasNativeBridge() || isInstalled(),
  start: async () => (await load()).start(),
  getDeviceId: async () => (await load()).getDeviceId(),
  getSimInfo: async () => (await load()).getSimInfo(),
  isConnected: async () => (await load()).isConnected(),
  scanCode: async (settings) => (await load()).scanCode(settings),
  readSecret: async (name) => (await load()).readSecret(name),
  writeSecret: async (name, value) => (await load()).writeSecret(name, value),
  takePhoto: async (settings) => (await load()).takePhoto(settings),
  choosePhoto: async (settings) => (await load()).choosePhoto(settings),
  readPosition: async (settings) => (await load()).readPosition(settings),
  getLocationAccess: async () => (await load()).getLocationAccess(),
  openLocationSettings: async (page) => (await load()).openLocationSettings(page),
  saveFileToDevice: async (file, name) => (await load()).saveFileToDevice(file, name),
  shareFile: async (file, name) => (await load()).shareFile(file, name),
  getPrinterLinks: async () => (await load()).getPrinterLinks(),
  canRecognizeSpeech: async () => (await load()).canRecognizeSpeech(),
  recognizeSpeech: async (language) => (await load()).recognizeSpeech(language),
  stopListening: async () => (await load()).stopListening(),
  lockOrientation: async (orientation) => (await load()).lockOrientation(orientation),
  keepAwake: async (isOn) => (await load()).keepAwake(isOn),
}

/** A simulated phone is wherever its user says, so only a demo has it. The service tells so in its start page. */
const isSimulated = () =>
  globalThis.localStorage?.getItem('device') === 'simulated' &&
  (import.meta.env.DEV || 'demo' in document.documentElement.dataset)

/** The device shell puts its bridge into the page before the first script runs. */
const hasNativeBridge = () => {
  const { androidBridge, webkit } = globalThis as {
    androidBridge?: unknown
    webkit?: { messageHandlers?: { bridge?: unknown } }
  }
  return Boolean(androidBridge ?? webkit?.messageHandlers?.bridge)
}

/**
 * The web app was opened from the home screen of a phone or tablet. A laptop may have a touch screen, but is first of
 * all used with its pointer.
 */
const isInstalled = () => navigator.maxTouchPoints > 0 && isInstalledWindow() && !matchMedia('(pointer: fine)').matches

let loading: Promise<ShellHalf> | undefined
const load = () => (loading ??= loadHalf())

/** A browser never loads a device's half. */
async function loadHalf(): Promise<ShellHalf> {
  // The plug-ins look for their native side when they are first imported, so the simulated one has to stand by then.
  if (isSimulated()) await import('./simulated/simulatedDevice.ts')
  if (hasNativeBridge()) return (await import('./native/nativeShell.ts')).nativeShell
  return isInstalled() ? (await import('./installed/installedShell.ts')).installedShell : browserShell
}
