import { type Sql, sql } from '../../database/sql.ts'

export interface DocumentKey {
  hd_doc: string
  hd_transno: number
  hd_type1: string
  hd_type2: string
}

/** The condition that finds a document's header. */
export const isHeaderOf = (key: DocumentKey): Sql =>
  sql`hd_doc = ${key.hd_doc} and hd_transno = ${key.hd_transno} and hd_type1 = ${key.hd_type1}
    and hd_type2 = ${key.hd_type2}`

/** The condition that finds its lines. */
export const isLineOf = (key: DocumentKey): Sql =>
  sql`dt_transno = ${key.hd_transno} and dt_type1 = ${key.hd_type1} and dt_type2 = ${key.hd_type2}`
