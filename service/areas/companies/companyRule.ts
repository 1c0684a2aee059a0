import { badRequest } from '../../core/appError.ts'
import { demandYes } from '../../core/ask.ts'
import type { Call, Row } from '../../core/call.ts'
import { sql } from '../../database/sql.ts'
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
    if (await relistCompany(call.db, call.session.company)) {
      await demandMeant(call, before, after!)
      forgetSessions(call.db, call.session.company)
      await refileUndecided(call)
    }
    if (after?.comp_country === before.comp_country) return
    return [{ text: keepsTaxes, values: { zone: after?.comp_time_zone } }]
  },
}

/** An office abroad need not have its workshop's time, and only the company knows how its goods are taxed there. */
const keepsTaxes =
  'Shifts and clocks go by the time of {{zone}}: if your people work elsewhere, correct "Time Zone" in the record of the company. Taxes stay as they were: please check those of products and of the accounts for expenses.'

/**
 * A company that had the wrong time zone wants the hours of past days counted anew; one that has moved would change what
 * its people have worked before.
 */
async function demandMeant(call: Call, before: Row, after: Row): Promise<void> {
  const [from, zone] = [before.comp_time_zone, after.comp_time_zone]
  const showsOthers = await call.db.row(sql`
    select from thp_timesheet
    where time_sys_delete_flag = 0 and now() at time zone ${from} <> now() at time zone ${zone} limit 1`)
  if (showsOthers) demandYes(call, 'movesTimes', movesTimes, { zone })
}

const movesTimes =
  'All shifts and clocks, also earlier ones, go by the time of {{zone}} from now on. Hours that nobody has approved are counted anew, and approved ones stay. If your people have moved, have the days before that approved first. Save it?'
