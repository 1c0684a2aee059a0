import { asOnEnglishKeyboard } from './asOnEnglishKeyboard.ts'
import { makeCode } from './makeAlike.ts'

/**
 * The texts of the two QR codes of clocking. A station shows place/time/company/station/expiry; a phone that can't
 * reach the service shows place/time/token/latitude/longitude for the station to read.
 */

/** How long a phone's token is good for. Its last one serves a phone that is started without a connection. */
export const clockTokenDays = 7

export const clockCodePrefix = 'KestrovaERP://QRClock/'

/** A code's text from its segments. */
export const writeClockCode = (segments: readonly (string | number)[]): string => clockCodePrefix + segments.join('/')

/** The segments of a code; undefined for a text that is none. */
export const readClockCode = (text: string): string[] | undefined =>
  text.includes(clockCodePrefix) ? text.replace(clockCodePrefix, '').split('/') : undefined

/** UTF-8 in the kind of base64 that holds no slash. */
export const encodeSegment = (text: string): string =>
  btoa(String.fromCharCode(...new TextEncoder().encode(text)))
    .replaceAll('+', '-')
    .replaceAll('/', '_')
    .replaceAll('=', '')

/** Reads both kinds of base64; undefined for a segment that is missing or neither. */
export function decodeSegment(segment: string | undefined): string | undefined {
  if (!segment) return undefined
  try {
    const bytes = atob(segment.replaceAll('-', '+').replaceAll('_', '/'))
    return new TextDecoder('utf-8', { fatal: true }).decode(Uint8Array.from(bytes, (byte) => byte.charCodeAt(0)))
  } catch {
    return undefined
  }
}

/** Time to notice that the phone is offline, and to hold it up to the station. */
const fallbackSeconds = 300

/**
 * The last instant at which a station code made in the second `at` counts. The code that a phone makes of it lasts for
 * some minutes.
 */
export const lastInstant = (at: number, life: number, isFallback: boolean): number =>
  (at + (isFallback ? Math.max(life, fallbackSeconds) : life)) * 1000

/** An employee's code as stations compare it: without blanks, in any case. */
export const plainCode = (code: string): string => makeCode(code).toLowerCase().replace(/\s/g, '')

/** The plain codes that a typed or scanned one may mean, the likeliest first: the keyboard may have been Thai. */
export const readingsOf = (code: string): string[] =>
  [code, asOnEnglishKeyboard(code)].flatMap((read) => (read === undefined ? [] : plainCode(read)))

/** Seconds between station codes, from the text of the company's setting. */
export function renewalSeconds(setting: unknown): number {
  const seconds = Number.parseInt(String(setting), 10)
  return seconds > 0 ? Math.min(seconds, 86_400) : 20
}
