import { promisify } from 'node:util'
import { gunzip, gzip } from 'node:zlib'

const [pack, unpack] = [promisify<string, object, Buffer>(gzip), promisify<Buffer, Buffer>(gunzip)]

/** A list in a reply that is too long to hold as it is. Its JSON text is gathered in parts, each packed. */
export class LongList {
  length = 0
  readonly #parts: Buffer[] = []

  async add(items: readonly unknown[]): Promise<void> {
    if (!items.length) return
    this.length += items.length
    this.#parts.push(await pack(JSON.stringify(items).slice(1, -1), { level: 1 }))
  }

  /** The JSON text of the whole list. */
  async *read(): AsyncGenerator<Buffer | string> {
    let mark = '['
    for (const part of this.#parts) {
      yield mark
      yield await unpack(part)
      mark = ','
    }
    yield this.length ? ']' : '[]'
  }
}
