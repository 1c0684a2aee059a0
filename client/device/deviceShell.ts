/** What a SIM card tells of itself. */
export interface SimInfo {
  carrierName?: string
  countryCode?: string
  mcc?: string
  mnc?: string
  /** Only Android tells it. */
  simSerialNumber?: string
}

/** What the start and the sign-in need of a phone or tablet. This file stands below all others: it imports nothing of the client. */
export interface DeviceShell {
  /** The application runs inside the device shell, not in a browser. */
  isDeviceShellApp(): boolean
  /** Prepares the device once: orientation, status bar, permissions, splash screen. */
  start(): Promise<void>
  /** Identifier that stays the same as long as the application is installed. */
  getDeviceId(): Promise<string>
  /** Nothing without a SIM card. */
  getSimInfo(): Promise<SimInfo | undefined>
  isConnected(): Promise<boolean>
  /** Opens the camera and answers the text of a code; nothing when the user cancels. */
  scanCode(): Promise<string | undefined>
  /** Secrets in the device's safe storage, apart from everything that a backup restores. */
  readSecret(name: string): Promise<string | undefined>
  writeSecret(name: string, value: string): Promise<void>
}

const notHere = () => Promise.reject(new Error('This works only in the mobile application.'))

/** A browser is no device. */
export const deviceShell: DeviceShell = {
  isDeviceShellApp: () => false,
  start: () => Promise.resolve(),
  getDeviceId: notHere,
  getSimInfo: () => Promise.resolve(undefined),
  isConnected: () => Promise.resolve(navigator.onLine),
  scanCode: notHere,
  readSecret: () => Promise.resolve(undefined),
  writeSecret: notHere,
}
