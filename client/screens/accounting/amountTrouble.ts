/** The warning about a typed amount that is no amount of money; nothing for an empty one. */
export function amountTrouble(typed: string): string | undefined {
  if (!/^-?\d*\.?\d*$/.test(typed) || /^[-.]+$/.test(typed)) return 'Amount is not in correct format'
  return /\.\d{3}/.test(typed) ? 'Amount is not in correct format, only 2 decimal allowed' : undefined
}
