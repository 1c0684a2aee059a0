import { encodePng } from '../../areas/files/encodePng.ts'

/** Colours of each product category: of the pack, its shade and its label. */
const colours: Readonly<Record<string, readonly string[]>> = {
  BEV: ['8b5e3c', '5d3b22', 'f0d9a8'],
  CAN: ['c8453b', '8f2b23', 'fff1d6'],
  MLK: ['cfe0ee', '4b7396', 'ffffff'],
  FRS: ['a9c77b', '5f7f35', 'fdfbe8'],
  FRZ: ['7fb7d6', '2f6f95', 'ffffff'],
  HSE: ['7cc0b0', '2d7a6b', 'ffffff'],
  PKG: ['d9c09a', '9a7b4c', 'f7eedd'],
  RCE: ['ece3cf', 'b59f72', '7b9a5b'],
  SCE: ['5a3420', '2f1a0f', 'e4b93f'],
  SNK: ['e5a13a', 'a8661a', 'fff3d9'],
}

/** A colour, counted from 1, and the corners of what it fills: x, y, x, y … on a field of 160. */
type Area = readonly [colour: number, ...corners: number[]]
const [pack, shade, label] = [1, 2, 3]

const bottle: readonly Area[] = [
  [pack, 70, 22, 90, 22, 90, 44, 102, 62, 102, 142, 58, 142, 58, 62, 70, 44],
  [shade, 68, 14, 92, 14, 92, 26, 68, 26],
  [label, 58, 78, 102, 78, 102, 114, 58, 114],
]
const tin: readonly Area[] = [
  [pack, 46, 36, 114, 36, 114, 128, 46, 128],
  [shade, 50, 30, 110, 30, 110, 40, 50, 40],
  [shade, 50, 124, 110, 124, 110, 134, 50, 134],
  [label, 46, 60, 114, 60, 114, 102, 46, 102],
]
const bag: readonly Area[] = [
  [pack, 46, 30, 114, 30, 114, 140, 46, 140],
  [shade, 42, 20, 118, 20, 118, 34, 42, 34],
  [label, 60, 66, 100, 66, 100, 106, 60, 106],
]
const box: readonly Area[] = [
  [pack, 40, 46, 106, 46, 106, 138, 40, 138],
  [shade, 106, 46, 122, 30, 122, 122, 106, 138],
  [label, 40, 46, 56, 30, 122, 30, 106, 46],
  [label, 50, 74, 96, 74, 96, 104, 50, 104],
]
const tub: readonly Area[] = [
  [pack, 44, 58, 116, 58, 116, 126, 106, 136, 54, 136, 44, 126],
  [shade, 36, 44, 124, 44, 124, 60, 36, 60],
  [label, 44, 76, 116, 76, 116, 108, 44, 108],
]

/** How a product looks by the unit that it is sold in. */
const shapes: Readonly<Record<string, readonly Area[]>> = {
  BTL: bottle,
  TIN: tin,
  BAG: bag,
  SACK: bag,
  PKT: bag,
  BOX: box,
  TRAY: box,
  PCS: box,
  TUB: tub,
  ROLL: tin,
}

/** Larger than it is shown, so that slanting edges look smooth. */
const size = 320

const drawn = new Map<string, Buffer>()

/** A simple picture of a product, as a PNG file. */
export function drawProduct(category: string, unit: string): Buffer {
  const kind = `${category} ${unit}`
  if (!drawn.has(kind)) drawn.set(kind, encodePng(size, fill(shapes[unit]!), colours[category]!))
  return drawn.get(kind)!
}

function fill(areas: readonly Area[]): Uint8Array {
  const pixels = new Uint8Array(size * size)
  for (const [colour, ...corners] of areas) {
    const points = Array.from(
      { length: corners.length / 2 },
      (_, place) =>
        [corners[place * 2]!, corners[place * 2 + 1]!].map((value) => (value * size) / 160) as [number, number],
    )
    const top = Math.min(...points.map(([, y]) => y))
    const bottom = Math.max(...points.map(([, y]) => y))
    for (let y = top; y < bottom; y++) {
      // All areas are convex: a line enters and leaves each once.
      const crossings = points.flatMap(([x, from], place) => {
        const [toX, to] = points[(place + 1) % points.length]!
        return from <= y === to <= y ? [] : [x + ((y - from) * (toX - x)) / (to - from)]
      })
      pixels.fill(colour, y * size + Math.round(Math.min(...crossings)), y * size + Math.round(Math.max(...crossings)))
    }
  }
  return pixels
}
