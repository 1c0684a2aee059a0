import { plainDigits } from '../../common/rules/plainDigits.ts'
import { root } from './root.ts'

/** Made when first needed: that takes longer than drawing a first page's menus. */
let figures: Intl.NumberFormat | undefined

/** "1,234.50", and "0.0345" for a price that has fractions of a cent; nothing for what is no number. */
export function formatNumber(value: unknown): string {
  const number = toNumber(value)
  if (number === undefined) return ''
  figures ??= new Intl.NumberFormat('en', { minimumFractionDigits: 2, maximumFractionDigits: 4 })
  return figures.format(number)
}

/** A number, or a text that holds one, as the service sends exact amounts. */
export function toNumber(value: unknown): number | undefined {
  const number = typeof value === 'string' && value.trim() ? Number(value) : value
  return typeof number === 'number' && Number.isFinite(number) ? number : undefined
}

/**
 * A figure as people type or copy it, in plain form: " 1,234.50" is "1234.50", and so is "1.234,50" where decimals follow
 * a comma, for a phone's keypad has no point there. What is no figure stays as it is, and so does one that may mean two.
 */
export function plainFigure(typed: string): string {
  const text = plainDigits(typed).trim()
  if (meaningsOf(text)) return text
  // No thousands begin with a 0: "0,375" is no 375.
  const plain = /^-?[1-9]\d{0,2}(,\d{3})+(\.\d*)?$/.test(text)
    ? text.replaceAll(',', '')
    : /^-?([1-9]\d{0,2}(\.\d{3})+(\.\d{3}|,\d*)|\d*,\d*)$/.test(text) && mayMeanDecimals(',')
      ? text.replaceAll('.', '').replace(',', '.')
      : text
  // By now it is clear, and must stay so when it is read again.
  return meaningsOf(plain) ? `${plain}0` : plain
}

/** A share as people type it: behind "10%" the sign tells nothing new. */
export const plainPercent = (typed: string): string => typed.replace(/\s*[%％]\s*$/, '')

/**
 * The two figures that a typed one may mean where people write decimals behind a comma: there "15.000" is fifteen
 * thousand, while here it is fifteen. Nothing for a clear one.
 */
export function meaningsOf(typed: string): [thousands: string, decimals: string] | undefined {
  const [, whole, sign, fraction] = /^(-?[1-9]\d*)([.,])(\d{3})$/.exec(plainDigits(typed).trim()) ?? []
  if (!whole || !fraction || !mayMeanDecimals(sign!)) return undefined
  const places = fraction.replace(/0+$/, '')
  return [whole + fraction, `${whole},${places.length === 3 ? `${places}0` : places || '0'}`]
}

/**
 * Whether figures may be written as where decimals follow a comma. The only sign on an iPhone's keypad is that of its
 * region, of which its browser may not tell.
 */
const mayMeanDecimals = (sign: string) => (sign === ',' && root.iOS) || hasDecimalComma()

/** Whether decimals stand behind a comma in the browser's region. */
function hasDecimalComma(): boolean {
  const { region } = new Intl.Locale(globalThis.navigator?.languages[0] ?? 'en').maximize()
  // Whatever language its user reads, figures are written as around him.
  const { language } = new Intl.Locale(`und-${region}`).maximize()
  const parts = new Intl.NumberFormat(`${language}-${region}`).formatToParts(1.5)
  return parts.some(({ type, value }) => type === 'decimal' && value === ',')
}
