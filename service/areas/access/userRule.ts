import type { SavingRule } from '../../entities/rules.ts'
import { sql } from '../../database/sql.ts'
import { mailLink } from './links.ts'
import { forgetSessions } from './sessions.ts'

/**
 * Saving a user writes his roles into the map that decides his rights; a changed address counts once its owner has
 * confirmed it.
 */
export const userRule: SavingRule = {
  prepare(_call, values, before) {
    if (!before?.user_email_confirm || !values.user_email || values.user_email === before.user_email) return
    values.user_new_email = values.user_email
    values.user_email = before.user_email
  },

  async follow(call, after, before) {
    const { db, session, language } = call
    if (after) {
      await db.run(sql`delete from roleusermap where user_no = ${after.user_no}`)
      await db.run(
        sql`insert into roleusermap (role_no, user_no) select role::integer, ${after.user_no}::integer from unnest(string_to_array(nullif(${after.user_roles}::text, ''), ',')) role`,
      )
    }
    if (before && after?.user_new_email && after.user_new_email !== before.user_new_email) {
      const owner = {
        company: session.company,
        userNo: after.user_no as number,
        login: after.user_login as string,
        name: after.user_login_name as string,
        email: after.user_new_email as string,
      }
      await mailLink(call, 'email', owner, language)
    }
    db.afterCommit(() => forgetSessions(session.company))
  },
}
