import { master } from '../master.ts'

export const term = master({
  entity: 'Term',
  table: 'termmst',
  prefix: 'term_',
  /** Days from the date of a document to its due date. */
  columns: { term_days: { type: 'integer', required: true, initial: 0, quick: true } },
  order: 'term_days',
  keptFor: 'documents',
  readers: ['*'],
})
