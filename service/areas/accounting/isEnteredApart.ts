import type { Call } from '../../core/call.ts'
import { raw, type Sql, sql } from '../../database/sql.ts'

/**
 * Whether a row is a colleague's, or was entered, or changed last, on another day: who has forgotten a paper comes to it
 * again. Whoever enters several papers of a day knows which are alike.
 */
export const isEnteredApart = (
  { session }: Call,
  prefix: 'apar' | 'cm' | 'hd' | 'ra',
  event: 'add' | 'last_mod' = 'add',
): Sql => sql`(
  ${raw(`${prefix}_sys_${event}_user`)} <> ${session.userNo}
    or ${raw(`${prefix}_sys_${event}_date`)} < now() - interval '12 hours')`

/** The same of what is keyed, whose colleague may share the login on a device of his own. */
export const isKeyedApart = (call: Call, prefix: 'cm' | 'hd' | 'ra'): Sql => sql`(
  ${isEnteredApart(call, prefix)} or ${raw(`${prefix}_sys_add_family`)} <> ${call.session.family})`
