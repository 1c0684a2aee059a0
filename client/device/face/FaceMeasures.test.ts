/*
 * Checks face measures and picture sizes on numbers that can be worked out by hand. A subclass
 * sets the few points that the tested measures read, so no camera takes part; each test then
 * varies a distance, the samples or the positions and reads the verdict.
 */
import { expect, it } from 'vitest'
import { displaySize } from './displaySize.ts'
import { FaceMeasures } from './FaceMeasures.ts'
import type { Point } from './landmarks.ts'

/** A face in a picture 500 high: 100 from nose top to chin, 100 to one edge, and a nose 40 long and 20 wide. */
class Drawn extends FaceMeasures {
  protected pictureHeight = 500
  protected tell() {}

  constructor(toOtherEdge = 100, toChin = 100) {
    super()
    const points = {
      0: [-toOtherEdge, 0],
      14: [100, 0],
      33: [0, 0],
      7: [0, toChin],
      37: [0, 40],
      35: [-10, 35],
      39: [10, 35],
    }
    // Places without a point stay holes in the array and read as undefined.
    this.positions = Object.assign([] as Point[], points)
  }
}

it('tells how far a face is turned, at the very edges of each step', () => {
  // The distance to the other edge is 100, so 20 gives the ratio 0.2: not below 0.2, it falls to
  // the step of 75 degrees, while 19 still gets 80.
  const facings = [19, 20, 60, 84, 85, 115, 160, 170, 200, 250, 300, 301].map((edge) => {
    const face = new Drawn(edge)
    face.isFacingStraight()
    return `${face.facing.direction} ${face.facing.degree}`
  })
  expect(facings.join(', ')).toBe(
    'right 80, right 75, right 15, right 15, straight 0, straight 0, left 15, left 30, left 45, left 60, left 75, left 80',
  )
})

it('takes a face from a fifth of the height on, and matches it only near samples on both shapes', () => {
  // 100 of 500 is exactly 20% and passes; 99 gives 19.8%.
  expect([100, 99].map((toChin) => new Drawn(100, toChin).isFaceBigEnough())).toEqual([true, false])
  const matches = (...shapes: [number, number][]) =>
    Object.assign(new Drawn(), {
      samples: shapes.map(([face_shape, nose_shape]) => ({ face_shape, nose_shape })),
    }).isFaceMatchSamples()
  // The drawn shapes are 100 / 200 = 0.5 and 40 / 20 = 2. Without samples the least is Infinity,
  // which no shape reaches. Two samples span a range, so 0.5 fits between 0.4 and 0.6 though it is
  // near neither.
  expect([matches(), matches([0.509, 1.991]), matches([0.5, 2.02]), matches([0.4, 3], [0.6, 1])]).toEqual([
    false,
    true,
    false,
    true,
  ])
})

it('has no shapes without a face, and refuses what is no pair of points', () => {
  const none = Object.assign(new Drawn(), { positions: false })
  // With both points missing each distance is 0, and 0 / 0 is NaN.
  expect([none.getFaceShape(), none.isFacingStraight(), none.isFaceBigEnough()]).toEqual([Number.NaN, false, false])
  expect(() => none._getVM([[1, 2], undefined])).toThrow('_getVLength requires 2 points in array')
})

// A height in rem comes out in pixels, 10 to a rem: 20 * 0.75 = 15 gives 150, and the width
// follows from that as 200.
it.each([
  ['640px', undefined, [640, 480], [640, 480]],
  [300, undefined, [1000, 800], [300, 240]],
  [undefined, 240, [1000, 800], [300, 240]],
  [undefined, '240px', [1000, 800], [300, 240]],
  ['20rem', undefined, [640, 480], [200, 150]],
  ['100%', undefined, [640, 480], ['100%', '75%']],
  [undefined, undefined, [640, 480], [640, 480]],
] as const)('shows a picture at width %s and height %s', (width, height, base, shown) => {
  expect(Object.values(displaySize(width, height, { width: base[0], height: base[1] }))).toEqual(shown)
})
