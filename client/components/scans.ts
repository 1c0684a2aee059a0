import { ScanReader } from './ScanReader.ts'

const reader = new ScanReader()
let heard: { event: KeyboardEvent; code: string | undefined } | undefined

/** Call once, after what holds keys back: each key is read when it takes effect. */
export function followScans(): void {
  const read = (event: KeyboardEvent) => {
    heard = { event, code: reader.read(event) }
  }
  addEventListener('keydown', read, { capture: true })
}

/** The code that a scanner has ended with this Enter; nothing when a hand has pressed it. */
export const scannedBy = (event: KeyboardEvent): string | undefined => (heard?.event === event ? heard.code : undefined)

/** True for a key, but for the first, that a scanner types. */
export const isScanning = (event: KeyboardEvent): boolean => heard?.event === event && reader.goesOn
