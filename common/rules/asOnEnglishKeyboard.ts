/** The keys row by row, without and with Shift, as the Thai and the English keyboard write them. */
const rows = [
  ['_ๅ/-ภถุึคตจขช', '`1234567890-='],
  ['ๆไำพะัีรนยบลฃ', 'qwertyuiop[]\\'],
  ['ฟหกดเ้่าสวง', "asdfghjkl;'"],
  ['ผปแอิืทมใฝ', 'zxcvbnm,./'],
  ['%+๑๒๓๔ู฿๕๖๗๘๙', '~!@#$%^&*()_+'],
  ['๐"ฎฑธํ๊ณฯญฐ,ฅ', 'QWERTYUIOP{}|'],
  ['ฤฆฏโฌ็๋ษศซ.', 'ASDFGHJKL:"'],
  ['()ฉฮฺ์?ฒฬฦ', 'ZXCVBNM<>?'],
] as const
const keys = new Map(rows.flatMap(([thai, english]) => Array.from(thai, (sign, at) => [sign, english[at]!] as const)))

/**
 * A code as the same keys write it on an English keyboard: a scanner presses keys and doesn't know that the keyboard is
 * Thai. Nothing for a text without a Thai sign. Only for a text as it came, not for one that was made alike.
 */
export const asOnEnglishKeyboard = (text: string): string | undefined =>
  /[\u0E00-\u0E7F]/.test(text) ? Array.from(text, (sign) => keys.get(sign) ?? sign).join('') : undefined

/**
 * A barcode of digits as scanners read it: it may have been scanned on a Thai keyboard, whose top row writes none, or
 * copied as it is printed, "8 851234 567890". Any other stays as it is.
 */
export function readBarcode(typed: string): string {
  const read = asOnEnglishKeyboard(typed) ?? typed
  if (/^\d{8,14}$/.test(read)) return read
  const joined = read.replace(/\s/g, '')
  return /^\d{12,14}$/.test(joined) ? joined : typed
}
