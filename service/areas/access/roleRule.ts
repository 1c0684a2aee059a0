import type { SavingRule } from '../../entities/rules.ts'
import { keepAdministrator } from './keepAdministrator.ts'
import { forgetSessions } from './sessions.ts'

/** The rights of a deleted role end at once. */
export const roleRule: SavingRule = {
  async follow(call, after) {
    if (after) return
    await keepAdministrator(call)
    forgetSessions(call.db, call.session.company)
  },
}
