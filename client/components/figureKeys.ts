import { root } from '../core/root.ts'

/** The `inputMode` of a box for figures. An iPhone's keypad has no minus, so signed figures get the whole keyboard. */
export const figureKeys = (isSigned: boolean | undefined): 'decimal' | undefined =>
  isSigned && root.iOS ? undefined : 'decimal'
