/** What a figure may look like. Box, form and service go by this one rule. */
export interface FigureRule {
  /** It may be negative. */
  signed?: boolean
  /** Most decimals; 4 when absent. Zeros at the end don't count. */
  places?: number
}

/** Translation key of what is wrong with a filled-in figure; nothing when it passes. */
export function checkFigure(value: unknown, { signed, places = 4 }: FigureRule): string | undefined {
  const found = /^-?(?=\.?\d)\d*(?:\.(\d*))?$/.exec(String(value).trim())
  if (!found) return 'Please input data only number.'
  if (!signed && Number(value) < 0) return 'This figure can not be negative.'
  if ((found[1] ?? '').replace(/0+$/, '').length <= places) return undefined
  return places ? 'This figure has too many decimals.' : 'Please input a whole number.'
}
