import { tableOf } from '../../../common/dictionary/dictionary.ts'
import type { Call } from '../../core/call.ts'
import { sql } from '../../database/sql.ts'
import { auditRecords } from '../../entities/audit.ts'

/** Audits what a user has changed in his own account beside the profile: by a mailed link, or with his phone. */
export async function auditAccount(
  { db, address }: Pick<Call, 'db' | 'address'>,
  userNo: number,
  fields: readonly string[],
): Promise<void> {
  const user = await db.row<{ user_login: string }>(
    sql`select user_no, user_login, user_login_name from usermst where user_no = ${userNo}`,
  )
  if (user)
    await auditRecords({ db, address, session: { login: user.user_login } }, tableOf('User')!, 'Modify', [user], fields)
}
