import { activationMail } from '../../../common/rules/activationMail.ts'
import { nameRecord } from '../../../common/rules/nameRecord.ts'
import { AppError } from '../../core/appError.ts'
import { demandYes } from '../../core/ask.ts'
import type { Call, Row } from '../../core/call.ts'
import { sql } from '../../database/sql.ts'
import { type Account, endLink, endPasswordLinks, sendLink } from './links.ts'

/** Whose account it is. An employee who is taken out of it can still sign in, until it has another one. */
export const holderOf = ({ user_emp_id, user_last_emp_id }: Row): unknown => user_emp_id ?? user_last_emp_id

/**
 * Whether a change gives a user's account to another person. The first employee of an account, such as that with which
 * the company was registered, tells only who he is, unless he comes with another address. Whoever chooses his own is
 * still himself.
 */
export function isGivenOn({ session }: Call, after: Row, before?: Row): boolean {
  if (!before || !after.user_emp_id || before.user_no === session.userNo) return false
  const holder = holderOf(before)
  if (holder) return after.user_emp_id !== holder
  return Boolean(before.user_email_confirm && after.user_email) && after.user_email !== before.user_email
}

/**
 * Leaves the successor nothing that the former user could come in by: he begins as a new user, at his own address. Who
 * saves is asked first, for the former user is shut out.
 */
export async function beginAnew(call: Call, values: Row, before: Row): Promise<void> {
  if (!values.user_email)
    throw new AppError(400, 'required', 'Please enter the e-mail address of the new employee.', ['user_email'])
  const people = [holderOf(before), values.user_emp_id]
  const found = await call.db.rows(
    sql`select emp_id, emp_code, emp_firstname, emp_lastname from thp_employee where emp_id = any(${people})`,
  )
  const [from, to] = people.map((id) => {
    const employee = found.find(({ emp_id }) => emp_id === id)
    return employee ? nameRecord(employee, ['emp_code', 'emp_firstname', 'emp_lastname']) : before.user_login_name
  })
  demandYes(call, 'isGivenOn', takesOver, { from, to, login: values.user_login ?? before.user_login })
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

/**
 * A successor may be typed over a former user whose "Employee" stays: his clocks and leave would be the other's, and that
 * one's password would still open the account. A new name to sign in with alone, or a new address alone, is still himself,
 * and so is each user of a company that moves to another domain.
 */
export async function demandSameUser(call: Call, after: Row, before: Row): Promise<void> {
  const isOther = ['user_login', 'user_email'].every(
    (field) => after[field] && nameIn(after[field]) !== nameIn(before[field]),
  )
  if (!isOther || !before.user_email_confirm || before.user_no === call.session.userNo) return
  const employee = await call.db.row(
    sql`select emp_code, emp_firstname, emp_lastname from thp_employee where emp_id = ${before.user_emp_id}`,
  )
  if (!employee) return
  const name = nameRecord(employee, ['emp_code', 'emp_firstname', 'emp_lastname'])
  demandYes(call, 'isSameUser', isStillHe, { login: after.user_login, name })
}

const nameIn = (address: unknown) => String(address).split('@')[0]!.toLowerCase()

const isStillHe =
  'Does the account "{{login}}" still belong to {{name}}? For somebody else, answer "No" and choose him in "Employee".'

const takesOver = 'Shall {{to}} take over the account "{{login}}"? {{from}} can no longer sign in with it.'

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
