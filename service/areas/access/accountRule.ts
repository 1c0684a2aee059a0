import { sql } from '../../database/sql.ts'
import type { SavingRule } from '../../entities/rules.ts'
import { forgetSessions } from './sessions.ts'

/** What decides whether an employee's user may sign in. */
export const deciding = ['emp_active', 'emp_dateresigned', 'emp_dateretired', 'emp_daterejoined']

/** Whoever leaves loses his account, and has it again when he comes back. */
export const accountRule: SavingRule = {
  async follow({ db, session }, after, before) {
    if (!before || deciding.every((field) => after?.[field] === before[field])) return
    // Where an administrator comes back, the one who had stayed on in his place is out.
    if (await db.row(sql`select from usermst where user_emp_id = ${before.emp_id}`)) forgetSessions(db, session.company)
  },
}
