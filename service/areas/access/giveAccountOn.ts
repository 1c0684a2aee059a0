import { activationMail } from '../../../common/rules/activationMail.ts'
import { AppError } from '../../core/appError.ts'
import type { Call, Row } from '../../core/call.ts'
import { sql } from '../../database/sql.ts'
import { type Account, endLink, endPasswordLinks, sendLink } from './links.ts'

/**
 * Whether a change gives a user's account to another person. His first employee tells only who he is, and whoever
 * chooses his own is still himself.
 */
export const isGivenOn = ({ session }: Call, after: Row, before?: Row): boolean =>
  Boolean(before?.user_emp_id && after.user_emp_id) &&
  after.user_emp_id !== before!.user_emp_id &&
  before!.user_no !== session.userNo

/** Leaves the successor nothing that the former user could come in by: he begins as a new user, at his own address. */
export function beginAnew(values: Row): void {
  if (!values.user_email)
    throw new AppError(400, 'required', 'Please enter the e-mail address of the new employee.', ['user_email'])
  Object.assign(values, {
    user_password: null,
    user_email_confirm: 0,
    user_new_email: null,
    user_activation_mail: activationMail.waiting,
    user_hphone: values.user_hphone ?? null,
    user_device: null,
    user_device_name: null,
    user_device_changed: 0,
  })
}

/** Ends the former user's sign-ins, links and codes, and mails the successor the link of a new user. */
export async function welcomeSuccessor(call: Call, user: Row): Promise<void> {
  const { db, session } = call
  const userNo = user.user_no as number
  await db.run(sql`delete from tokens where tkn_user_no = ${userNo}`)
  await db.run(sql`update one_time_pwd set otp_flag = 0, otp_pwd = null where otp_user_no = ${userNo} and otp_flag = 1`)
  await endPasswordLinks(db, session.company, userNo)
  await endLink(db, 'email', session.company, userNo)
  await sendLink(call, 'activation', session.company, user as Account)
}
