/** A text with the digits of Thai and Chinese keyboards as plain ones, and the points, commas and slashes between them. */
export const plainDigits = (text: string): string =>
  text
    .replace(/[๐-๙]/g, (digit) => String(digit.charCodeAt(0) % 16))
    .replace(/[！-～]/g, (wide) => String.fromCharCode(wide.charCodeAt(0) - 0xfee0))
