import type { PrinterLinks } from './printers/printerLinks.ts'

/**
 * What the application needs of the machine that it runs on. Phones and tablets offer all of it, through the device
 * shell; a browser offers what it can and refuses the rest.
 */
export interface DeviceShellService {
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
  scanCode(settings?: ScanSettings): Promise<string | undefined>
  /** Secrets in the device's safe storage, apart from everything that a backup restores. */
  readSecret(name: string): Promise<string | undefined>
  writeSecret(name: string, value: string): Promise<void>
  /** A new photo. Fails with a message that holds "cancel" when the user takes none. */
  takePhoto(settings: PhotoSettings): Promise<Blob>
  /** A picture that the device holds already. Fails as `takePhoto` does. */
  choosePhoto(settings: Pick<PhotoSettings, 'edit'>): Promise<Blob>
  /** One reading of the position. Fails with a `PositionFailure`. */
  readPosition(settings: PositionSettings): Promise<PositionReading>
  /** Whether the application may read the position. Fails when the device can't tell. */
  getLocationAccess(): Promise<LocationAccess>
  /** Opens the device's settings of this application, or those of its location services. */
  openLocationSettings(page: 'application' | 'device'): Promise<void>
  /** Stores a file under a name and opens it with the program for its kind; a browser puts it among the downloads. */
  saveFileToDevice(file: Blob, name: string): Promise<void>
  /** Offers a file to the other programs of the device; a browser saves it. */
  shareFile(file: Blob, name: string): Promise<void>
  /** The roads to receipt printers; `printers` walks them. */
  getPrinterLinks(): Promise<PrinterLinks>
  canRecognizeSpeech(): Promise<boolean>
  /**
   * Asks for the microphone, listens in a language such as "en-GB" until the speaker pauses, and answers what he may
   * have said, best first; an empty list when nothing was understood.
   */
  recognizeSpeech(language: string): Promise<string[]>
  /** Lets `recognizeSpeech` answer with what it has heard so far. */
  stopListening(): Promise<void>
  /** Holds the screen one way until the next lock. Never fails: a device that can't turns as its user holds it. */
  lockOrientation(orientation: 'portrait' | 'landscape'): Promise<void>
  /** Keeps the screen from going dark, or lets it again. Never fails. */
  keepAwake(isOn: boolean): Promise<void>
}

/** What one kind of machine brings: a browser, the installed web app or the store app. */
export type ShellHalf = Omit<DeviceShellService, 'isDeviceShellApp'>

/** What a SIM card tells of itself. */
export interface SimInfo {
  carrierName?: string
  countryCode?: string
  mcc?: string
  mnc?: string
  /** Only Android tells it. */
  simSerialNumber?: string
  /** The device tells nothing of its SIM card, which doesn't mean that it has none. */
  isUntold?: true
}

/** Wishes to the scanner. That of the store app is the system's own, and takes none. */
export interface ScanSettings {
  /** Stands above the frame. */
  prompt?: string
  /** The camera that it begins with; the back one unless given. */
  direction?: PhotoSettings['direction']
  /** A button leads to the other camera. */
  canSwitch?: boolean
}

export interface PhotoSettings {
  direction: 'FRONT' | 'BACK'
  /** The user may edit the picture. */
  edit?: boolean
  /** A copy goes to the device's photo album. */
  saveCopy?: boolean
}

export interface PositionSettings {
  /** Milliseconds to wait for a reading. */
  timeout: number
  /** Asks for the satellites, not only for the networks around. */
  isPrecise: boolean
  /** Milliseconds since an earlier reading that may be answered in place of a new one. */
  maximumAge: number
}

export interface PositionReading {
  latitude: number
  longitude: number
  /** Metres by which it may be wrong. */
  accuracy: number
  /** When it was read, in milliseconds since 1970. */
  time: number
}

/** "off" when the device's location services are; else what the user has answered. */
export type LocationAccess = 'off' | 'not asked' | 'denied' | 'always' | 'in use' | 'unknown'

/** Why there is no position, numbered as browsers do. */
export interface PositionFailure {
  /** 1 refused, 2 unknown, 3 too late. */
  code: number
  message: string
}
