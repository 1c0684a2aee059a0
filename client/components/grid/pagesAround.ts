/** At most so many page numbers in a row, with the current one as near their middle as the ends allow. */
export function pagesAround(current: number, pageCount: number, most: number): number[] {
  const length = Math.min(most, pageCount)
  const first = Math.max(1, Math.min(current - Math.floor(length / 2), pageCount - length + 1))
  return Array.from({ length }, (_, at) => first + at)
}
