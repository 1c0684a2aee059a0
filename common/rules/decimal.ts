import Big from 'big.js'

/** A number as the wire carries it or somebody types it. */
export type Amount = number | string | null | undefined

/** Reads a number without losing a digit; what is none counts as 0. */
export function exact(value: Amount): Big {
  if (typeof value === 'number') return Number.isFinite(value) ? new Big(value) : zero
  const text = String(value ?? '').trim()
  return /^[+-]?(\d+(\.\d*)?|\.\d+)(e[+-]?\d{1,3})?$/i.test(text) ? new Big(text.replace('+', '')) : zero
}

export const zero = new Big(0)

/** Hands a calculated number on; halves are rounded away from 0, as the database does. */
export const toPlaces = (value: Big, places: number): number => Number(value.toFixed(places))

/** Money as it is shown, stored and added up. */
export const toCents = (value: Big): Big => value.round(2)
