import { activationMail } from '../../../common/rules/activationMail.ts'
import { badRequest } from '../../core/appError.ts'
import type { Call, Company } from '../../core/call.ts'
import { sql } from '../../database/sql.ts'
import { auditAccount } from './auditAccount.ts'
import { closeLinks } from './links.ts'
import { hashPassword } from './passwords.ts'
import { forgetSessions } from './sessions.ts'

/** Refuses a password that is too short or was typed differently the second time. */
export function checkNewPassword(password: string, again: string): void {
  if (password.length < 8) throw badRequest('Password should be 8 characters minimum.')
  if (password !== again) throw badRequest('Password Not Match!')
}

/** Sets a user's password and ends his sign-ins: whoever held the old one is out. Answers his login name. */
export async function setPassword(
  { service, address }: Pick<Call, 'service' | 'address'>,
  company: Company,
  userNo: number,
  password: string,
): Promise<string> {
  const hash = await hashPassword(password)
  const login = await service.database.transaction(company.schema, async (db) => {
    const user = await db.row<{ user_login: string }>(
      sql`update usermst set user_password = ${hash}, user_email_confirm = 1,
          user_activation_mail = ${activationMail.sent}
        where user_no = ${userNo} and user_sys_delete_flag = 0 returning user_login`,
    )
    // Only now, since a renewal under way holds the user.
    await db.run(sql`delete from tokens where tkn_user_no = ${userNo}`)
    await closeLinks(db, company, userNo)
    if (user) await auditAccount({ db, address }, userNo, ['user_password'])
    // His first one may make him the administrator for want of whom a former one was still in.
    forgetSessions(db, company)
    return user?.user_login
  })
  if (!login) throw badRequest('This link is not valid.')
  return login
}
