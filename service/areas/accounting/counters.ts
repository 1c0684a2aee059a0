import {
  generateCashBookRefNo,
  hasCounterForm,
  type ReferenceCounter,
} from '../../../common/rules/generateCashBookRefNo.ts'
import { AppError } from '../../core/appError.ts'
import type { Db } from '../../database/database.ts'
import { sql } from '../../database/sql.ts'

/** The counter of a ledger's document type, as it stands. */
export async function readCounter(db: Db, ledger: string, type: string) {
  const counter = await db.row<ReferenceCounter & { sref_type1: string; sref_referer: string }>(sql`
    select sref_type1, sref_type2, sref_referer, sref_cur, sref_flag_custom, sref_custom_format from ref_no_stat
    where sref_type1 = ${ledger} and sref_type2 = ${type} and sref_sys_delete_flag = 0
    order by sref_referer <> 'ALL', sref_referer limit 1`)
  if (!counter) throw new AppError(409, 'no_counter', 'This document type has no Reference Number Status.')
  return counter
}

/** Takes the next references, one for each day given. The caller holds the books' lock. */
export async function takeReferences(db: Db, ledger: string, type: string, days: readonly string[]): Promise<string[]> {
  const counter = await readCounter(db, ledger, type)
  await db.run(sql`update ref_no_stat set sref_cur = sref_cur + ${days.length} where sref_type1 = ${ledger}
    and sref_type2 = ${type} and sref_referer = ${counter.sref_referer} and sref_sys_delete_flag = 0`)
  return days.map((day, place) => generateCashBookRefNo({ ...counter, sref_cur: counter.sref_cur + place }, day))
}

/**
 * The reference of a new document: the next one in place of none, and in place of one that a screen has only previewed,
 * since somebody else may have taken that meanwhile. Any other stays as typed.
 */
export async function settleReference(
  db: Db,
  ledger: string,
  type: string,
  day: string,
  { typed = '', mayBePreview = false } = {},
): Promise<string> {
  if (typed && !(mayBePreview && hasCounterForm(await readCounter(db, ledger, type), typed))) return typed
  return (await takeReferences(db, ledger, type, [day]))[0]!
}
