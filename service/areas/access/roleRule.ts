import { forgetSessions } from './sessions.ts'
import type { SavingRule } from '../../entities/rules.ts'

/** The rights of a deleted role end at once. */
export const roleRule: SavingRule = {
  follow: ({ db, session }) => db.afterCommit(() => forgetSessions(session.company)),
}
