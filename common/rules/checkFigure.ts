/** What a figure may look like. Box, form and service go by this one rule. */
export interface FigureRule {
  /** It may be negative. */
  signed?: boolean
  /** Most decimals; 4 when absent. Zeros at the end don't count. */
  places?: number
  /** Most digits before the decimal point; 20 when absent. */
  digits?: number
}

/** Translation key of what is wrong with a value; where the text names a limit, with that. */
export type Fault = string | { text: string; limit: number | string }

/** What is wrong with a filled-in figure; nothing when it passes. */
export function checkFigure(value: unknown, { signed, places = 4, digits = 20 }: FigureRule): Fault | undefined {
  const found = /^-?(?=\.?\d)(\d*)(?:\.(\d*))?$/.exec(String(value).trim())
  if (!found) return 'Please input data only number.'
  if (!signed && Number(value) < 0) return 'This figure can not be negative.'
  if (found[1]!.length > digits) return { text: 'At most {{limit}} digits.', limit: digits }
  if ((found[2] ?? '').replace(/0+$/, '').length <= places) return undefined
  return places ? { text: 'At most {{limit}} decimals.', limit: places } : 'Please input a whole number.'
}
