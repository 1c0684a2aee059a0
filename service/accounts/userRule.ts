import type { SavingRule } from '../entities/rules.ts'
import { sql } from '../database/sql.ts'
import { forgetSessions } from './sessions.ts'

/** Saving a user writes his roles into the map that decides his rights. */
export const userRule: SavingRule = {
  async follow({ db, session }, after) {
    if (after) {
      await db.run(sql`delete from roleusermap where user_no = ${after.user_no}`)
      await db.run(sql`insert into roleusermap (role_no, user_no) select role::integer, ${after.user_no}::integer from unnest(string_to_array(nullif(${after.user_roles}::text, ''), ',')) role`)
    }
    db.afterCommit(() => forgetSessions((other) => other.company === session.company))
  },
}
