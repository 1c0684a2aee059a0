import type { SavingRule } from '../../entities/rules.ts'
import { renameCompany } from './companies.ts'
import { neededRules } from './neededRules.ts'

/** The first company record is the company itself: it heads receipts and reports, and names it at the sign-in. */
export const companyRule: SavingRule = {
  async follow(call, after, before) {
    await neededRules.Company!.follow!(call, after, before)
    if (before?.comp_id === 1) await renameCompany(call.db, call.session.company)
  },
}
