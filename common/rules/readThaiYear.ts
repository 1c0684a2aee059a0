/** A typed date with its year by the common calendar. Years of the Thai calendar are 543 ahead: 2569 is 2026. */
export const readThaiYear = (date: string): string =>
  date.replace(/(^|\D)(2[45]\d\d)(?!\d)/, (_, before: string, year: string) => before + (Number(year) - 543))
