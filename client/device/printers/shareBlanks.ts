/**
 * Blanks for the places of a printed row: each gets what it wants, and where they are too many the widest gap gives way, so
 * that no figure is ever broken.
 */
export function shareBlanks(free: number, wanted: readonly number[]): number[] {
  const blanks = wanted.map((count) => Math.max(0, count))
  for (let over = blanks.reduce((sum, count) => sum + count) - free; over > 0 && Math.max(...blanks) > 1; over--)
    blanks[blanks.lastIndexOf(Math.max(...blanks))]!--
  return blanks
}
