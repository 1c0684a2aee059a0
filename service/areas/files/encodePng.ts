import { constants, deflateSync } from 'node:zlib'

/**
 * A picture as a PNG file. Each pixel is the place of its colour in the list, counted from 1; 0 is transparent.
 * Much lighter than the library that handles users' pictures, which takes 30 MB and is loaded only when one arrives.
 */
export function encodePng(size: number, pixels: Uint8Array, colours: readonly string[]): Buffer {
  const head = Buffer.alloc(13)
  head.writeUInt32BE(size, 0)
  head.writeUInt32BE(size, 4)
  head.set([8, 3], 8) // a byte for each pixel, which names a colour of the palette
  // Each line tells how it differs from the one above, so most bytes are 0.
  const lines = Buffer.alloc(size * (size + 1))
  for (let y = 0; y < size; y++) {
    lines[y * (size + 1)] = 2
    for (let x = 0; x < size; x++)
      lines[y * (size + 1) + x + 1] = pixels[y * size + x]! - (pixels[(y - 1) * size + x] ?? 0)
  }
  const palette = Buffer.from(['000000', ...colours].join(''), 'hex')
  return Buffer.concat([
    Buffer.from('89504e470d0a1a0a', 'hex'),
    chunk('IHDR', head),
    chunk('PLTE', palette),
    chunk('tRNS', Buffer.of(0)),
    chunk('IDAT', deflateSync(lines, { strategy: constants.Z_RLE })),
    chunk('IEND', Buffer.of()),
  ])
}

function chunk(kind: string, data: Buffer): Buffer {
  const body = Buffer.concat([Buffer.from(kind, 'latin1'), data])
  const framed = Buffer.alloc(body.length + 8)
  framed.writeUInt32BE(data.length, 0)
  framed.set(body, 4)
  framed.writeUInt32BE(checksum(body), body.length + 4)
  return framed
}

function checksum(bytes: Buffer): number {
  let sum = 0xffffffff
  for (const byte of bytes) {
    sum ^= byte
    for (let bit = 0; bit < 8; bit++) sum = sum & 1 ? (sum >>> 1) ^ 0xedb88320 : sum >>> 1
  }
  return ~sum >>> 0
}
