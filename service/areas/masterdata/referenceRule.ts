import { hasRunningNumber, type ReferenceCounter } from '../../../common/rules/generateCashBookRefNo.ts'
import { badRequest } from '../../core/appError.ts'
import type { SavingRule } from '../../entities/rules.ts'
import { demandOwnNumbers, isOfDebtors, seriesOfJournal } from '../ledger/demandOwnNumbers.ts'

/** Keeps a counter from giving every document the same reference, or one that another type of document has. */
export const referenceRule: SavingRule = {
  isCompared: true,
  async prepare({ db }, values, before) {
    const counter = { ...before, ...values } as unknown as ReferenceCounter
    if (!hasRunningNumber(counter))
      throw badRequest('The format lacks {RUNNUM}, the running number.', ['sref_custom_format'])
    const series = seriesOfJournal(counter)
    const isNew = series.format !== (before && seriesOfJournal(before as unknown as ReferenceCounter).format)
    if (isNew && isOfDebtors(counter)) await demandOwnNumbers(db, series, 'sref_custom_format')
  },
}
