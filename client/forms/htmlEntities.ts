/**
 * Turns numeric character references (&#3585;), as old records hold them, into their characters. Other values stay as
 * they are.
 */
export const decodeHtmlEntity = <T>(value: T): T =>
  typeof value === 'string'
    ? (value.replace(/&#(\d+);/g, (_, code: string) => String.fromCharCode(Number(code) % 65536)) as T)
    : value

/** Writes every character of a text as a numeric reference. Other values stay as they are. */
export const encodeHtmlEntity = <T>(value: T): T =>
  typeof value === 'string'
    ? (Array.from({ length: value.length }, (_, at) => `&#${value.charCodeAt(at)};`).join('') as T)
    : value
