import { decodeHtmlEntity } from './htmlEntities.ts'

const named: Readonly<Record<string, string>> = { amp: '&', lt: '<', gt: '>', quot: '"', apos: "'", nbsp: '\u00a0' }

/** A name as plain text: old records hold character references in place of some characters. */
export const decodeName = (name: string | null | undefined): string =>
  (name ?? '').replace(
    /&(#\d+|amp|lt|gt|quot|apos|nbsp);/g,
    (whole, word: string) => named[word] ?? decodeHtmlEntity(whole),
  )
