import type { Call } from '../../core/call.ts'
import { raw, type Sql, sql } from '../../database/sql.ts'

/**
 * Whether a row is a colleague's, or was entered, or changed last, on another day: two may share a login, and who comes to
 * a paper again has forgotten it. Whoever enters several papers of a day knows which are alike.
 */
export const isEnteredApart = (
  { session }: Call,
  prefix: 'apar' | 'cm' | 'hd' | 'ra',
  event: 'add' | 'last_mod' = 'add',
): Sql => sql`(
  ${raw(`${prefix}_sys_${event}_user`)} <> ${session.userNo}
    or ${raw(`${prefix}_sys_${event}_date`)} < now() - interval '12 hours')`
