/*
 * Lets a role be deleted only when no user holds it, apart from users who are deleted themselves.
 * Otherwise the answer is a 409 that names up to five logins.
 */
import { AppError } from '../../core/appError.ts'
import { sql } from '../../database/sql.ts'
import type { SavingRule } from '../../entities/rules.ts'
import { keepAdministrator } from './keepAdministrator.ts'
import { forgetSessions } from './sessions.ts'

/** A role stays while somebody has it: its grants would be gone with it, and his screens. */
export const roleRule: SavingRule = {
  async follow(call, after, before) {
    // A row that is still there was saved, not deleted.
    if (after) return
    await keepAdministrator(call)
    const holders = await call.db.rows<{ user_login: string }>(sql`
      select user_login from usermst join roleusermap using (user_no)
      where role_no = ${before!.role_no} and user_sys_delete_flag = 0 order by user_login limit 5`)
    const logins = holders.map(({ user_login }) => user_login)
    // Each login is its own label, as it needs no translation.
    if (logins.length)
      throw new AppError(409, 'in_use', 'This record can not be deleted. It is used by: {{fields}}', logins, {
        labels: Object.fromEntries(logins.map((login) => [login, login])),
      })
    forgetSessions(call.db, call.session.company)
  },
}
