import { exact, toPlaces, zero } from './decimal.ts'

/** A document that a receipt settles. */
export interface KnockedOff {
  /** Number of its item and its kind, joined by "-"; "CN" is whatever lowers the debt. */
  keyField: string
  /** What is taken of it, never negative. */
  total: number
}

/** The key of an item of which so much is open. */
export const keyFieldOf = (item: number, open: number): string => `${item}-${open < 0 ? 'CN' : 'INV'}`

/** What a document adds to the knock-off total: a credit lowers it. */
export const signedTotal = ({ keyField, total }: KnockedOff): number =>
  keyField.split('-')[1] === 'CN' ? -total : total

/** How much of the money received these documents take. */
export const sumKnockOff = (documents: readonly KnockedOff[]): number =>
  toPlaces(
    documents.reduce((sum, document) => sum.plus(exact(signedTotal(document))), zero),
    2,
  )

/** The knock-off as a receipt keeps it. */
export const writeReserve = (documents: readonly KnockedOff[]): string =>
  documents.map(({ keyField, total }) => `${keyField}=${total.toFixed(2)};`).join('')

/** The documents of a kept knock-off; nothing when the text is none. */
export function readReserve(reserve: string | null | undefined): KnockedOff[] | undefined {
  const entries = (reserve ?? '').split(';').filter(Boolean)
  const parts = entries.map((entry) => /^(\d{1,9}-\w+)=(\d{1,13}(?:\.\d{1,2})?)$/.exec(entry))
  return parts.includes(null) ? undefined : parts.map((part) => ({ keyField: part![1]!, total: Number(part![2]) }))
}

/** Whether the money received covers a knock-off: its total lies between 0 and the amount, of whatever sign. */
export const isCovered = (total: number, amount: number): boolean =>
  total >= Math.min(0, amount) && total <= Math.max(0, amount)

/** Whether documents cancel each other out, so that no money is needed to settle them. */
export const isOffset = (documents: readonly KnockedOff[]): boolean =>
  documents.length > 0 && sumKnockOff(documents) === 0
