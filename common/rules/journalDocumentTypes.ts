/** English names of the journals' types. */
export const journalNames = {
  INV: 'Invoice',
  CDN: 'Credit Note',
  REC: 'Official Receipt',
  PYM: 'Payment Voucher',
} as const

export type JournalDocumentType = keyof typeof journalNames

/** The types of each ledger, in the order in which they are offered. */
export const journalDocumentTypes: Readonly<Record<'AR' | 'AP', readonly JournalDocumentType[]>> = {
  AR: ['INV', 'CDN', 'REC'],
  AP: ['INV', 'CDN', 'PYM'],
}
