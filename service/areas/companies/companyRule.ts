import { badRequest } from '../../core/appError.ts'
import type { SavingRule } from '../../entities/rules.ts'
import { forgetSessions, renewOthers } from '../access/sessions.ts'
import { refileUndecided } from '../attendance/clocks/refileUndecided.ts'
import { relistCompany } from './companies.ts'
import { findTimeZone } from './findTimeZone.ts'
import { neededRules } from './neededRules.ts'

/**
 * The first company record is the company itself: it heads receipts and reports, names it at the sign-in and says where
 * its days begin.
 */
export const companyRule: SavingRule = {
  async prepare({ db }, values, before) {
    const typed = values.comp_time_zone as string | null | undefined
    // Each company lies somewhere: an emptied box leaves it where it is.
    if (typed === null && before?.comp_id === 1) delete values.comp_time_zone
    if (!typed) return
    const zone = await findTimeZone(db, typed)
    if (!zone)
      throw badRequest('There is no such time zone. Please enter one such as Asia/Bangkok.', ['comp_time_zone'])
    values.comp_time_zone = zone
  },

  async follow(call, after, before) {
    await neededRules.Company!.follow!(call, after, before)
    if (before?.comp_id !== 1) return
    if (['comp_name', 'comp_country', 'comp_time_zone'].some((field) => after?.[field] !== before[field]))
      await renewOthers(call)
    if (!(await relistCompany(call.db, call.session.company))) return
    forgetSessions(call.db, call.session.company)
    await refileUndecided(call)
  },
}
