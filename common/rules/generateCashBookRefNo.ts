/** A counter of the cash book or of a journal. */
export interface ReferenceCounter {
  /** Its ledger. */
  sref_type1?: string
  sref_type2: string
  /** The number used last. */
  sref_cur: number
  sref_flag_custom: number
  sref_custom_format: string | null
}

/** The reference that a counter gives next on a day: its own format, or else its type and six digits. */
export function generateCashBookRefNo(counter: ReferenceCounter, day: string): string {
  const parts: Record<string, string> = {
    YYYY: day.slice(0, 4),
    YY: day.slice(2, 4),
    MM: day.slice(5, 7),
    DD: day.slice(8, 10),
    RUNNUM: String(Number(counter.sref_cur) + 1).padStart(6, '0'),
  }
  return formatOf(counter).replace(placeholders, (_, part: string) => parts[part]!)
}

/** Without a running number all documents would get one reference. */
export const hasRunningNumber = (counter: ReferenceCounter): boolean => formatOf(counter).includes('{RUNNUM}')

/**
 * Whether a reference is one that the counter has given already or gives next, on whatever day. What is further on may
 * look the same, but comes from elsewhere, as a supplier's own number does.
 */
export function isOfCounter(counter: ReferenceCounter, reference: string): boolean {
  const digitsOf = (part: string) => (part === 'RUNNUM' ? '(\\d{6,})' : `\\d{${part.length}}`)
  const pattern = formatOf(counter)
    .split(placeholders)
    .map((piece, place) => (place % 2 ? digitsOf(piece) : piece.replace(/[^\w\s]/g, '\\$&')))
  const [, number] = new RegExp(`^${pattern.join('')}$`).exec(reference) ?? []
  return Number(number) <= Number(counter.sref_cur) + 1
}

const placeholders = /\{(YYYY|YY|MM|DD|RUNNUM)\}/g

/** Its own format, or else the usual one. */
export const formatOf = ({ sref_flag_custom, sref_custom_format, sref_type2 }: ReferenceCounter): string =>
  (Number(sref_flag_custom) === 1 && sref_custom_format) || `${sref_type2}{RUNNUM}`
