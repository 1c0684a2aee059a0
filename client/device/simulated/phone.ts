import type { PositionReading, SimInfo } from '../DeviceShellService.ts'

/** What the simulated phone is like and what it was given. Tests write and read it. */
export const phone = {
  /** Without one the phone has no SIM card. */
  sim: { carrierName: 'Simulated', countryCode: 'my', mcc: '502', mnc: '12', simSerialNumber: '8960120000000000001' } as
    | SimInfo
    | undefined,
  isConnected: true,
  /** Text of the next code before the scanner; without one the user cancels. */
  code: undefined as string | undefined,
  /** Address of what the camera sees; a plain picture when absent. */
  picture: undefined as string | undefined,
  /** Where the phone is; read just now unless it says when. */
  position: { latitude: 3.1412, longitude: 101.6865, accuracy: 12 } as Omit<PositionReading, 'time'> & {
    time?: number
  },
  /** What the microphone understands, best first; without a list the phone has no speech recognition. */
  spoken: [] as string[] | undefined,
  /** How the screen is held, such as "landscape-primary". */
  orientation: undefined as string | undefined,
  isKeptAwake: false,
  secrets: {} as Record<string, string>,
  /** Bluetooth printers nearby; the first one is paired. */
  printers: [
    { id: '00:11:22:33:44:55', name: 'HPM200' },
    { id: '66:77:88:99:AA:BB', name: 'HPM200E' },
  ],
  /** Bluetooth printer that the phone has a serial connection with. */
  connectedPrinter: undefined as string | undefined,
  /** What Bluetooth printers got, in hexadecimal, an entry a write. */
  printed: [] as string[],
  /** What printers built into the phone were told, such as `['sendTxt', 'INVOICE', 'GB18030']`. */
  told: [] as unknown[][],
  /** Files that went to the share sheet or were opened in another program, newest last. */
  files: [] as { name: string; how: 'shared' | 'opened'; contentType?: string; file: Blob }[],
  /** Lets calls fail: the message by plug-in and method, such as "z90.init". */
  failures: {} as Record<string, string | undefined>,
}
