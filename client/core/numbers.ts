/** Made when first needed: that takes longer than drawing a first page's menus. */
let twoDecimals: Intl.NumberFormat | undefined

/** "1,234.50"; nothing for what is no number. */
export function formatNumber(value: unknown): string {
  const number = toNumber(value)
  if (number === undefined) return ''
  twoDecimals ??= new Intl.NumberFormat('en', { minimumFractionDigits: 2, maximumFractionDigits: 2 })
  return twoDecimals.format(number)
}

/** A number, or a text that holds one, as the service sends exact amounts. */
export function toNumber(value: unknown): number | undefined {
  const number = typeof value === 'string' && value.trim() ? Number(value) : value
  return typeof number === 'number' && Number.isFinite(number) ? number : undefined
}

/** A text with the digits of Thai and Chinese keyboards as plain ones. */
export const plainDigits = (text: string): string =>
  text.replace(/[๐-๙０-９]/g, (digit) => String(digit.charCodeAt(0) % 16))

/** A figure as people type or copy it, in plain form: " 1,234.50" is "1234.50". What is no figure stays as it is. */
export function plainFigure(typed: string): string {
  const text = plainDigits(typed).trim()
  return /^-?\d{1,3}(,\d{3})+(\.\d*)?$/.test(text) ? text.replaceAll(',', '') : text
}
