import { createReadStream } from 'node:fs'
import type { Row } from '../../core/call.ts'

const [comma, zero] = Buffer.from(',0')

/** The JSON text of `{ buffer: { data: [every byte of the file] }, ...more }`, a small part at a time. */
export async function* streamBytes(place: string, more: Row): AsyncGenerator<Buffer | string> {
  yield '{"buffer":{"data":['
  let start = 1 // no comma stands before the first
  for await (const bytes of createReadStream(place, { highWaterMark: 16_384 })) {
    yield writeNumbers(bytes as Buffer).subarray(start)
    start = 0
  }
  yield `]},${JSON.stringify(more).slice(1)}`
}

/** Each byte as a comma and its digits. */
function writeNumbers(bytes: Buffer): Buffer {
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
