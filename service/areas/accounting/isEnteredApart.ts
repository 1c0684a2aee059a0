import type { Call } from '../../core/call.ts'
import { raw, type Sql, sql } from '../../database/sql.ts'

/**
 * Whether a row is a colleague's, or was entered on another day: two may share a login, and who comes to a paper again
 * has forgotten it. Whoever enters several papers of a day knows which are alike.
 */
export const isEnteredApart = ({ session }: Call, prefix: 'apar' | 'cm' | 'hd'): Sql => sql`(
  ${raw(`${prefix}_sys_add_user`)} <> ${session.userNo} or ${raw(`${prefix}_sys_add_date`)} < now() - interval '12 hours')`
