import { AppError } from '../../core/appError.ts'
import type { SavingRule } from '../../entities/rules.ts'

/** The first company record heads every receipt and report, so it stays. */
export const companyRule: SavingRule = {
  follow(_call, after, before) {
    if (!after && before?.comp_id === 1)
      throw new AppError(409, 'in_use', 'This company can not be deleted: receipts and reports use it.')
  },
}
