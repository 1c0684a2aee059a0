/** Products on a page of the catalogue, by the company's setting; 20 where that says nothing of use. */
export function readPageSize(setting: string | null | undefined): number {
  const size = Number.parseInt(setting ?? '', 10)
  return size > 0 ? Math.min(size, 1000) : 20
}
