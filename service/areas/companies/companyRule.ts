import { AppError } from '../../core/appError.ts'
import type { SavingRule } from '../../entities/rules.ts'
import { renameCompany } from './companies.ts'

/** The first company record is the company itself: it heads receipts and reports, and names it at the sign-in. */
export const companyRule: SavingRule = {
  async follow({ db, session }, after, before) {
    if (before?.comp_id !== 1) return
    if (!after) throw new AppError(409, 'in_use', 'This company can not be deleted: receipts and reports use it.')
    await renameCompany(db, session.company)
  },
}
