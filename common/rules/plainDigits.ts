import { latinDigits, makeAlike } from './makeAlike.ts'

/** A figure, date or phone number as an English keyboard writes it, with the signs between its digits. */
export const plainDigits = (text: string): string =>
  latinDigits(makeAlike(text)).replace(/[！-～]/g, (wide) => String.fromCharCode(wide.charCodeAt(0) - 0xfee0))
