/** A typed date with its year by the common calendar. Years of the Thai calendar are 543 ahead: 2569 is 2026. */
export const readThaiYear = (date: string): string =>
  date.replace(/(^|\D)(2[45]\d\d)(?!\d)/, (_, before: string, year: string) => before + (Number(year) - 543))

/** The same of one that was written with two digits: "69" is 2026. Nothing below 47, which may be of either calendar. */
export const readShortThaiYear = (year: string): string | undefined =>
  Number(year) < 47 ? undefined : String(2500 - 543 + Number(year))
