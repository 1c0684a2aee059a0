import { phone } from './phone.ts'

type Call = (options: any, report: (data: unknown) => void) => unknown

const nothing = () => undefined
const granted = () => ({ camera: 'granted', location: 'granted', speechRecognition: 'granted' })
const stored = new Map<string, Blob>()
const nameOf = (address: string) => decodeURIComponent(address.replace(/^.*\//, ''))
const reports = new Map<string, (data: unknown) => void>()
const longId = (id: string) => `0000${id}-0000-1000-8000-00805f9b34fb`
const bytesToHex = (bytes: number[]) => bytes.map((byte) => byte.toString(16).padStart(2, '0')).join('')

/** A printer built into the phone notes what it is told. */
const noting = (...calls: string[]): Record<string, Call> =>
  Object.fromEntries(calls.map((call) => [call, (options) => void phone.told.push([call, ...Object.values(options)])]))

/** The native side of every plug-in that the application uses. */
export const plugIns: Record<string, Record<string, Call>> = {
  ScreenOrientation: { lock: ({ orientation }) => void (phone.orientation = orientation) },
  KeepAwake: { keepAwake: () => void (phone.isKeptAwake = true), allowSleep: () => void (phone.isKeptAwake = false) },
  SpeechRecognition: {
    available: () => ({ available: phone.spoken !== undefined }),
    requestPermissions: granted,
    start: () => ({ matches: phone.spoken }),
    stop: nothing,
  },
  StatusBar: { setOverlaysWebView: nothing },
  SplashScreen: { hide: nothing },
  Device: { getId: () => ({ identifier: 'simulated-device' }) },
  Network: { getStatus: () => ({ connected: phone.isConnected }) },
  Sim: { getSimInfo: () => phone.sim, requestPermissions: granted },
  SecureStoragePlugin: {
    get({ key }) {
      if (!(key in phone.secrets)) throw new Error('Item with given key does not exist')
      return { value: phone.secrets[key] }
    },
    set: ({ key, value }) => void (phone.secrets[key] = value),
  },
  BarcodeScanner: {
    openSettings: nothing,
    isGoogleBarcodeScannerModuleAvailable: () => ({ available: true }),
    scan() {
      if (phone.code === undefined) throw new Error('scan canceled.')
      return { barcodes: [{ rawValue: phone.code }] }
    },
  },
  Camera: {
    requestPermissions: granted,
    takePhoto: async () => ({ webPath: phone.picture ?? (await drawPicture()) }),
    chooseFromGallery: async () => ({ results: [{ webPath: phone.picture ?? (await drawPicture()) }] }),
  },
  Geolocation: {
    checkPermissions: granted,
    requestPermissions: granted,
    getCurrentPosition: () => ({ coords: phone.position, timestamp: phone.position.time ?? Date.now() }),
  },
  Filesystem: {
    writeFile({ path, data }) {
      stored.set(path, new Blob([Uint8Array.from(atob(data), (letter) => letter.charCodeAt(0))]))
      return { uri: `file:///cache/${encodeURIComponent(path)}` }
    },
  },
  Share: {
    share: ({ files }) =>
      void phone.files.push({ name: nameOf(files[0]), how: 'shared', file: stored.get(nameOf(files[0]))! }),
  },
  FileOpener: {
    open: ({ filePath, contentType }) =>
      void phone.files.push({
        name: nameOf(filePath),
        how: 'opened',
        contentType,
        file: stored.get(nameOf(filePath))!,
      }),
  },
  BluetoothSerial: {
    enable: nothing,
    isConnected: () => ({ isConnected: phone.connectedPrinter !== undefined }),
    list: () => ({ devices: phone.printers.slice(0, 1) }),
    discoverUnpaired: () => ({ devices: phone.printers.slice(1) }),
    connect: ({ id }) => void (phone.connectedPrinter = id),
    write({ bytes }) {
      if (!phone.connectedPrinter) throw new Error('Not connected')
      phone.printed.push(bytesToHex(bytes))
    },
  },
  BluetoothLe: {
    openLocationSettings: nothing,
    initialize: nothing,
    isEnabled: () => ({ value: true }),
    addListener: ({ eventName }, report) => void reports.set(eventName, report),
    removeListener: ({ eventName }) => void reports.delete(eventName),
    requestLEScan: () =>
      phone.printers.forEach(({ id, name }) => reports.get('onScanResult')?.({ device: { deviceId: id, name } })),
    stopLEScan: nothing,
    connect: nothing,
    getServices: () => ({
      services: [
        {
          uuid: longId('18f0'),
          characteristics: [
            { uuid: longId('2af1'), properties: { writeWithoutResponse: true } },
            { uuid: longId('2af0'), properties: { notify: true } },
          ],
        },
      ],
    }),
    getMtu: () => ({ value: 23 }),
    writeWithoutResponse: ({ value }) => void phone.printed.push(value),
  },
  SunmiPrinterHelper: noting('open', 'close', 'sendTxt', 'nextLine', 'align', 'underline', 'bold', 'getAll'),
  z90: noting('init', 'exit', 'print', 'align', 'setSize'),
}

async function drawPicture(): Promise<string> {
  const canvas = new OffscreenCanvas(960, 720)
  const pen = canvas.getContext('2d')!
  pen.fillStyle = '#7dc4d5'
  pen.fillRect(0, 0, 960, 720)
  pen.fillStyle = '#131f23'
  pen.font = '48px sans-serif'
  pen.fillText(new Date().toLocaleString(), 60, 380)
  return URL.createObjectURL(await canvas.convertToBlob({ type: 'image/jpeg' }))
}
