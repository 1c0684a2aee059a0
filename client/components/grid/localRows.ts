import Big from 'big.js'
import type { GridColumn } from '../../forms/definitions.ts'
import type { Row } from '../../forms/tableConfig.ts'
import { toNumber } from '../../core/numbers.ts'

/** Rows ordered by a field: numbers by value, texts without regard to case, empty ones last, ties as they stood. */
export function sortRows(rows: readonly Row[], field: string, isAscending: boolean): Row[] {
  const sign = isAscending ? 1 : -1
  return rows.toSorted((a, b) => {
    const [first, second] = [a[field], b[field]]
    const isFirstEmpty = isEmpty(first)
    if (isFirstEmpty || isEmpty(second)) return Number(isFirstEmpty) - Number(isEmpty(second))
    return sign * compare(first, second)
  })
}

const isEmpty = (value: unknown) => value === null || value === undefined || value === ''

const alphabet = new Intl.Collator(undefined, { sensitivity: 'accent' })

function compare(first: unknown, second: unknown): number {
  const [a, b] = [toNumber(first), toNumber(second)]
  return a !== undefined && b !== undefined ? a - b : alphabet.compare(String(first), String(second))
}

/**
 * The footer of a column over the given rows; nothing when a value is no number, or when no rows have a least or an
 * average.
 */
export function aggregate(
  rows: readonly Row[],
  { colField, colAggField = colField, colAggregate }: GridColumn,
): number | undefined {
  if (!colAggregate) return undefined
  if (colAggregate === 'count') return rows.length
  const filled = rows.map((row) => row[colAggField]).filter((value) => !isEmpty(value))
  const numbers = filled.flatMap((value) => toNumber(value) ?? [])
  return numbers.length === filled.length ? calculations[colAggregate](numbers, rows.length) : undefined
}

/** What stands under a column: the service's sum of all rows found, or else that of these. */
export const footerOf = (
  column: GridColumn,
  rows: readonly Row[],
  sums: Readonly<Record<string, number>> | undefined,
): number | undefined => (column.colAggregate ? (sums?.[column.colField] ?? aggregate(rows, column)) : undefined)

// Sums are worked out in decimals: amounts of cents must not drift.
const add = (numbers: number[]) => numbers.reduce((sum, number) => sum.plus(number), new Big(0))

const calculations = {
  sum: (numbers: number[]) => add(numbers).toNumber(),
  avg: (numbers: number[], rowCount: number) => (rowCount ? add(numbers).div(rowCount).toNumber() : undefined),
  min: (numbers: number[]) => (numbers.length ? Math.min(...numbers) : undefined),
  max: (numbers: number[]) => (numbers.length ? Math.max(...numbers) : undefined),
}
