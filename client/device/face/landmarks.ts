/** A place in a picture, in its pixels. */
export type Point = readonly [x: number, y: number]

/** The 71 points of a face as `Face` numbers them, each as one of the library's 68 or as the middle of two. */
const sources: readonly (number | readonly [number, number])[] = [
  [0, 1, 2, 3, 5, 6, 7, 8, 9, 10, 11, 13, 14, 15, 16], // jaw, 0 to 14
  [26, 25, 23, 22, 17, 18, 20, 21], // brows
  [36, [37, 38], 39, [40, 41], [36, 39]] as const, // right eye, 23 to 27
  [45, [43, 44], 42, [46, 47], [42, 45]] as const, // left eye, 28 to 32
  [27, [29, 31], 31, 32, 33, 34, 35, [29, 35], 28, [32, 33], [33, 34]] as const, // nose, 33 to 43
  [48, 49, 50, 51, 52, 53, 54, 55, 56, 57, 58, 59, 67, 66, 65, 63, 62, 61], // lips
  [30, 37, 38, 40, 41, 44, 43, 47, 46], // tip of the nose, eyelids
].flat()

/** The library's 68 points in the numbering of 71. */
export const toLandmarks = (points: readonly Point[]): Point[] =>
  sources.map((source) => {
    const [one, other = one] = [source].flat().map((place) => points[place]!)
    return [(one![0] + other![0]) / 2, (one![1] + other![1]) / 2]
  })
