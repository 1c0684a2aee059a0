/** A date that begins with its year, as sheets and other systems write it, with whatever follows it. */
export interface YearFirst {
  year: string
  month: string
  day: string
  rest: string
}

/** Reads "2010/11/25", "2010.1.5" or "2010年1月5日"; nothing for texts that begin otherwise. */
export function splitYearFirst(text: string): YearFirst | undefined {
  const [found, year = '', month = '', day = ''] = /^\s*(\d{4})[-/.年](\d\d?)[-/.月](\d\d?)日?/.exec(text) ?? []
  return found === undefined ? undefined : { year, month, day, rest: text.slice(found.length) }
}
