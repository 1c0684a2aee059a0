import { hasRunningNumber, type ReferenceCounter } from '../../../common/rules/generateCashBookRefNo.ts'
import { badRequest } from '../../core/appError.ts'
import { sql } from '../../database/sql.ts'
import type { SavingRule } from '../../entities/rules.ts'
import { demandOwnNumbers, isOfDebtors, seriesOfJournal } from '../ledger/demandOwnNumbers.ts'

/**
 * Keeps a counter from giving every document the same reference, one that another type of document has, or one that it
 * has given before: it can only be raised.
 */
export const referenceRule: SavingRule = {
  isCompared: true,
  async prepare({ db }, values, before) {
    const counter = { ...before, ...values } as unknown as ReferenceCounter
    if (!hasRunningNumber(counter))
      throw badRequest('The format lacks {RUNNUM}, the running number.', ['sref_custom_format'])
    const series = seriesOfJournal(counter)
    const isNew = series.format !== (before && seriesOfJournal(before as unknown as ReferenceCounter).format)
    if (isNew && isOfDebtors(counter)) await demandOwnNumbers(db, series, 'sref_custom_format')
    if (!before || values.sref_cur === undefined) return
    const stored = await db.row<{ last: number }>(sql`select sref_cur as last from ref_no_stat
      where sref_type1 = ${before.sref_type1} and sref_type2 = ${before.sref_type2}
        and sref_referer = ${before.sref_referer} for update`)
    // The form sends the number with which it was opened.
    if (Number(values.sref_cur) < stored!.last) delete values.sref_cur
  },
}
