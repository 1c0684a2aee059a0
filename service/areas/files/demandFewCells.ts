import { badRequest } from '../../core/appError.ts'

/** Room for 100,000 rows of thirty columns. */
const mostCells = 3_000_000

/** Refuses a sheet that is too large to be worked on, empty cells included: each takes its room. */
export function demandFewCells(rows: number, columns: number): void {
  if (rows * columns > mostCells)
    throw badRequest('The sheet has more than 3 million cells, empty ones included. Please leave out rows or columns.')
}
