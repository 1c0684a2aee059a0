/** A text with the digits of Thai and Chinese keyboards as plain ones. */
export const plainDigits = (text: string): string =>
  text.replace(/[๐-๙０-９]/g, (digit) => String(digit.charCodeAt(0) % 16))
