import { setImmediate } from 'node:timers/promises'
import type { Row } from '../../core/call.ts'

/** Bytes whose numbers are written at once. */
export const partSize = 16_384

const [comma, zero] = Buffer.from(',0')

/** A file's bytes in the small parts that `streamBytes` takes; between them others are served. */
export async function* partsOf(bytes: Uint8Array): AsyncGenerator<Uint8Array> {
  for (let start = 0; start < bytes.length; start += partSize) {
    await setImmediate()
    yield bytes.subarray(start, start + partSize)
  }
}

/** The JSON text of `{ buffer: { data: [every byte of the file] }, ...more }`, a small part at a time. */
export async function* streamBytes(parts: AsyncIterable<Uint8Array>, more: Row = {}): AsyncGenerator<Buffer | string> {
  yield '{"buffer":{"data":['
  let start = 1 // no comma stands before the first
  for await (const bytes of parts) {
    yield writeNumbers(bytes).subarray(start)
    start = 0
  }
  yield `]}${JSON.stringify({ buffer: 0, ...more }).slice('{"buffer":0'.length)}`
}

/** Each byte as a comma and its digits. */
function writeNumbers(bytes: Uint8Array): Buffer {
  const text = Buffer.allocUnsafe(bytes.length * 4)
  let end = 0
  for (const byte of bytes) {
    text[end++] = comma!
    if (byte >= 100) text[end++] = zero! + Math.trunc(byte / 100)
    if (byte >= 10) text[end++] = zero! + (Math.trunc(byte / 10) % 10)
    text[end++] = zero! + (byte % 10)
  }
  return text.subarray(0, end)
}
