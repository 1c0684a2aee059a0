import { sql } from '../../database/sql.ts'
import type { SavingRule } from '../../entities/rules.ts'
import { forgetSessions } from './sessions.ts'

const deciding = ['emp_active', 'emp_dateresigned', 'emp_dateretired', 'emp_daterejoined']

/** Whoever leaves loses his account, and has it again when he comes back. */
export const accountRule: SavingRule = {
  async follow({ db, session }, after, before) {
    if (!before || deciding.every((field) => after?.[field] === before[field])) return
    const users = await db.rows<{ user_no: number }>(
      sql`select user_no from usermst where user_emp_id = ${before.emp_id}`,
    )
    for (const { user_no } of users) forgetSessions(db, session.company, user_no)
  },
}
