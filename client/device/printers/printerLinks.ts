/** The roads to receipt printers. */
export interface PrinterLinks {
  bluetoothSerial: BluetoothSerial
  bluetoothLowEnergy: BluetoothLowEnergy
  SunmiPrinterHelper: PrinterHelper
  z90: Z90Plugin
}

export interface BluetoothDevice {
  id: string
  name?: string
}

/** One lasting connection to a paired printer, as Android has it. */
export interface BluetoothSerial {
  /** Asks the user to switch Bluetooth on; fails when he refuses. */
  enable(): Promise<void>
  isConnected(): Promise<{ isConnected: boolean }>
  /** Paired devices. */
  list(): Promise<{ devices: BluetoothDevice[] }>
  /** Devices nearby that aren't paired yet. */
  discoverUnpaired(): Promise<{ devices: BluetoothDevice[] }>
  connect(device: { id: string }): Promise<void>
  write(data: { bytes: number[] }): Promise<void>
}

/** The place of a printer that takes bytes. */
export interface Characteristic {
  service: string
  characteristic: string
}

/** The road to printers on iOS. */
export interface BluetoothLowEnergy {
  isEnabled(): Promise<boolean>
  /** Reports devices nearby until `stopScan`. */
  startScan(report: (device: BluetoothDevice) => void): Promise<void>
  stopScan(): Promise<void>
  /** Connects a device and answers where it takes bytes; nothing when it takes none. */
  connect(deviceId: string): Promise<Characteristic | undefined>
  write(deviceId: string, place: Characteristic, bytes: number[]): Promise<void>
}

/** Printer built into handsets; it turns the texts into its character set by itself. */
export interface PrinterHelper {
  getAll(): Promise<{ printers: string[] }>
  open(): Promise<void>
  close(): Promise<void>
  sendTxt(line: { text: string; charset: string }): Promise<void>
  nextLine(lines: { count: number }): Promise<void>
  align(alignment: { value: string }): Promise<void>
  underline(style: { isOn: boolean }): Promise<void>
  bold(style: { isOn: boolean }): Promise<void>
}

/** Another printer built into handsets. */
export interface Z90Plugin {
  init(): Promise<void>
  exit(): Promise<void>
  print(line: { text: string }): Promise<void>
  align(alignment: { value: string }): Promise<void>
  setSize(letters: { size: number }): Promise<void>
}
