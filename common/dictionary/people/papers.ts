import type { Column } from '../table.ts'

/** A picture and two documents, as most records of the personnel department carry them. */
export const papers = (prefix: string): Record<string, Column> => ({
  [`${prefix}picture1`]: { type: 'file' },
  [`${prefix}document_names`]: { type: 'text' },
  [`${prefix}document1`]: { type: 'file' },
  [`${prefix}document2`]: { type: 'file' },
})

export const paperNames = (prefix: string): string[] => Object.keys(papers(prefix))
