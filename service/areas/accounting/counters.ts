import {
  generateCashBookRefNo,
  isOfCounter,
  type ReferenceCounter,
} from '../../../common/rules/generateCashBookRefNo.ts'
import { AppError } from '../../core/appError.ts'
import type { Db } from '../../database/database.ts'
import { type Sql, sql } from '../../database/sql.ts'

/** The counter of a ledger's document type, as it stands. */
export const readCounter = (db: Db, ledger: string, type: string): Promise<ReferenceCounter> =>
  demandCounter(db, sql`select ${columns}, sref_cur from ref_no_stat where ${isCounterOf(ledger, type)}`)

/**
 * Takes the next references, one for each day given, and passes by those that somebody has typed. The caller holds the
 * books' lock.
 */
export async function takeReferences(db: Db, ledger: string, type: string, days: readonly string[]): Promise<string[]> {
  const take = (count: number) =>
    demandCounter(
      db,
      sql`update ref_no_stat set sref_cur = sref_cur + ${count} where ${isCounterOf(ledger, type)}
        returning ${columns}, sref_cur - ${count} as sref_cur`,
    )
  const counter = await take(days.length)
  const references: string[] = []
  let passed = 0
  while (references.length < days.length) {
    const next = days.slice(references.length).map((day, place) => {
      const sref_cur = counter.sref_cur + references.length + passed + place
      return generateCashBookRefNo({ ...counter, sref_cur }, day)
    })
    const typed = await db.rows<{ reference: string }>(sql`select hd_refno1 as reference from middle_ledger_header
      where hd_type1 = ${ledger} and hd_type2 = ${type} and hd_refno1 = any(${next})`)
    const first = next.findIndex((one) => typed.some(({ reference }) => reference === one))
    references.push(...next.slice(0, first < 0 ? undefined : first))
    if (first >= 0) passed++
  }
  if (passed) await take(passed)
  return references
}

/** What a new document brings to its numbering. */
interface Unnumbered {
  day: string
  typed?: string
  mayBePreview?: boolean
}

/**
 * The references of new documents of one type: the next one in place of none, and in place of one that a screen has
 * only previewed, since somebody else may have taken that meanwhile. Any other stays as typed.
 */
export async function settleReferences(
  db: Db,
  ledger: string,
  type: string,
  documents: readonly Unnumbered[],
): Promise<string[]> {
  const hasPreview = documents.some(({ typed, mayBePreview }) => typed && mayBePreview)
  const counter = hasPreview ? await readCounter(db, ledger, type) : undefined
  const isToNumber = ({ typed, mayBePreview }: Unnumbered) => !typed || (mayBePreview && isOfCounter(counter!, typed))
  const days = documents.filter(isToNumber).map(({ day }) => day)
  const taken = (days.length ? await takeReferences(db, ledger, type, days) : []).values()
  return documents.map((document) => (isToNumber(document) ? taken.next().value! : document.typed!))
}

/** The same for one document. */
export const settleReference = async (db: Db, ledger: string, type: string, document: Unnumbered): Promise<string> =>
  (await settleReferences(db, ledger, type, [document]))[0]!

const columns = sql`sref_type1, sref_type2, sref_flag_custom, sref_custom_format`

/** Of several counters of one type, that for all referers counts. */
function isCounterOf(ledger: string, type: string): Sql {
  const isOfType = sql`sref_type1 = ${ledger} and sref_type2 = ${type} and sref_sys_delete_flag = 0`
  return sql`${isOfType} and sref_referer = (
    select sref_referer from ref_no_stat where ${isOfType} order by sref_referer <> 'ALL', sref_referer limit 1)`
}

async function demandCounter(db: Db, query: Sql) {
  const counter = await db.row<ReferenceCounter>(query)
  if (!counter) throw new AppError(409, 'no_counter', 'This document type has no Reference Number Status.')
  return counter
}
