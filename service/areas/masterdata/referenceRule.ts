import { hasRunningNumber, type ReferenceCounter } from '../../../common/rules/generateCashBookRefNo.ts'
import { badRequest } from '../../core/appError.ts'
import type { SavingRule } from '../../entities/rules.ts'

/** Keeps a counter from giving every document the same reference. */
export const referenceRule: SavingRule = {
  prepare(_call, values, before) {
    if (!hasRunningNumber({ ...before, ...values } as unknown as ReferenceCounter))
      throw badRequest('The format lacks {RUNNUM}, the running number.', ['sref_custom_format'])
  },
}
