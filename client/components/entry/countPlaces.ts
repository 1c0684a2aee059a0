/** Places in two columns of the same length, for fields of so many lines each: no field is divided between them. */
export function countPlaces(lines: readonly number[]): number {
  const total = lines.reduce((sum, one) => sum + one, 0)
  let rows = Math.max(Math.ceil(total / 2), ...lines, 0)
  while (total - fill(lines, rows) > rows) rows++
  return 2 * rows
}

/** Lines taken in the first column. */
function fill(lines: readonly number[], rows: number): number {
  let taken = 0
  for (const one of lines) {
    if (taken + one > rows) break
    taken += one
  }
  return taken
}
