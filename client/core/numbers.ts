const twoDecimals = new Intl.NumberFormat('en', { minimumFractionDigits: 2, maximumFractionDigits: 2 })

/** "1,234.50"; nothing for what is no number. */
export function formatNumber(value: unknown): string {
  const number = toNumber(value)
  return number === undefined ? '' : twoDecimals.format(number)
}

/** A number, or a text that holds one, as the service sends exact amounts. */
export function toNumber(value: unknown): number | undefined {
  const number = typeof value === 'string' && value.trim() ? Number(value) : value
  return typeof number === 'number' && Number.isFinite(number) ? number : undefined
}
