/*
 * Paints a face as filled ovals on a square of colour numbers, one byte a pixel, and encodes it
 * with a palette. Later ovals cover earlier ones: the skin laid over the lips leaves just their
 * lower rim, a smile.
 */
import { encodePng } from '../../../areas/files/encodePng.ts'

const size = 160
const walls = ['dfe8ea', 'e9e2d4', 'd9e4d6', 'e3dde8']
const skins = ['f0c9a5', 'dba97c', 'b98157', '96623f', 'e8bb92']
const hairs = ['1f1a17', '3a2a20', '55504c']
const shirts = ['005d6e', '8f2b23', '2f6f95', '5f7f35', '7e4f04', '465256', '6b4b86']
const [wall, skin, hair, shirt, lips] = [1, 2, 3, 4, 5]

/** A colour, counted from 1, with the middle and the two radii of what it fills. */
type Oval = readonly [colour: number, x: number, y: number, across: number, down: number]

/** A drawn face as a PNG; each number has its own colours. */
export function drawPortrait(number: number, hasLongHair: boolean): Buffer {
  const ovals: Oval[] = [
    hasLongHair ? [hair, 80, 80, 42, 58] : [hair, 80, 58, 35, 36],
    [shirt, 80, 168, 62, 48],
    [skin, 80, 112, 14, 20],
    [skin, 80, 72, 31, 39],
    [hair, 78, 39, 28, 13],
    [hair, 68, 70, 3, 3],
    [hair, 92, 70, 3, 3],
    [lips, 80, 91, 11, 6],
    [skin, 80, 87, 13, 6],
  ]
  const pixels = new Uint8Array(size * size).fill(wall)
  for (const [colour, x, y, across, down] of ovals)
    for (let line = Math.max(0, y - down); line < Math.min(size, y + down); line++) {
      // Half the oval's width at the middle of this line. The face's first line, 33, gives 5, so
      // ten pixels are filled.
      const half = Math.round(across * Math.sqrt(1 - ((line + 0.5 - y) / down) ** 2))
      pixels.fill(colour, line * size + x - half, line * size + x + half)
    }
  // Number 7 takes wall 3, skin 2, hair 1 and shirt 0, counted from 0. The order must match the
  // colour numbers above.
  const colours = [walls, skins, hairs, shirts].map((list) => list[number % list.length]!)
  return encodePng(size, pixels, [...colours, 'a5483f'])
}
