/*
 * Reads and changes the profile of whoever is signed in: the rows are found by the session's user
 * and employee, never by a number in the request. An update first has checkPassword pass the
 * present and the new password, then closes links, saves, and ends other sign-ins. Its answer is
 * read afresh by the same query that serves `get`.
 */
import type { LeaveBudget, MyProfile, Profile } from '../../../common/actions/access/myProfile.ts'
import { tableOf } from '../../../common/dictionary/dictionary.ts'
import { isEmailAddress } from '../../../common/rules/isEmailAddress.ts'
import { AppError, badRequest } from '../../core/appError.ts'
import type { Call, Handlers, Row } from '../../core/call.ts'
import { sql } from '../../database/sql.ts'
import { nameApart } from '../../entities/namesakes.ts'
import { change, editable } from '../../entities/save.ts'
import { keepsPace } from './keepsPace.ts'
import { closeLinks } from './links.ts'
import { hashPassword, isPassword } from './passwords.ts'
import { checkNewPassword } from './setPassword.ts'

const users = tableOf('User')!

export const profileHandlers: Handlers<typeof MyProfile> = {
  get: readProfile,

  async update(call, { user_login_name, user_email, user_password }) {
    const { db, session } = call
    if (user_email != null && !isEmailAddress(user_email.trim()))
      throw badRequest('{{fields}} has a value that can not be stored.', ['user_email'])
    // A missing or null address is left out of the typed values, not passed on as null.
    const typed = { user_login_name: user_login_name.trim(), ...(user_email != null && { user_email }) }
    const values = editable(call, users, typed, false)
    const hash = await checkPassword(call, user_password ?? {}, values.user_email as string | undefined)
    // An address that is typed with the new password is his.
    const givenUp = hash && (await closeLinks(db, session.company, session.userNo))
    // The typed password object never gets here, only its hash; without a new password the column
    // isn't named.
    await change(call, users, { user_no: session.userNo }, { ...values, ...(hash && { user_password: hash }) })
    // Other sign-ins end with the old password. The family of this session stays, so he goes on
    // working here.
    if (hash)
      await db.run(sql`delete from tokens where tkn_user_no = ${session.userNo} and tkn_family <> ${session.family}`)
    const saved = await readProfile(call)
    // The former address goes on getting his links, perhaps to somebody who has left.
    return givenUp && user_email == null ? { ...saved, notice: [{ text: ended, values: { email: givenUp } }] } : saved
  },
}

const ended = 'The link that was sent to {{email}} is no longer valid. If that is your address, please enter it again.'

async function readProfile({ db, session }: Call): Promise<Profile> {
  // The left join keeps a user without an employee. The password is null in each answer, so not
  // even its hash leaves.
  const user = await db.row<Omit<Profile, 'leaveAdj'>>(sql`
    select user_no, user_login, user_login_name, user_email, user_new_email, null as user_password, user_emp_id,
      nullif(user_device, '') as user_device, user_device_name, user_hphone, coalesce(emp_picture1, '') as emp_picture1
    from usermst left join thp_employee on emp_id = user_emp_id where user_no = ${session.userNo}`)
  // A stored balance wins; without one, 14 days with 3 used give 11. A budget that ends today
  // still counts, by the company's own date.
  const leaveAdj = await db.rows<LeaveBudget>(sql`
    select ${nameApart('Approval')} as approval_name1, budget_number, budget_end_date,
      coalesce(budget_balance, budget_number - coalesce(budget_used, 0)) as budget_balance
    from approval_budget join approvalmst on approval_no = budget_approval_no
    where budget_emp_no = ${session.employeeId} and budget_flag = 1 and budget_sys_delete_flag = 0
      and (budget_end_date is null or budget_end_date >= (now() at time zone ${session.company.timeZone})::date)
    order by approval_name1, budget_end_date`)
  return { ...user!, leaveAdj }
}

/** Answers the hash of a new password, if one was typed. That and another address need the present one. */
async function checkPassword({ db, session }: Call, typed: Row, email?: string): Promise<string | undefined> {
  // Whatever is missing or isn't text becomes an empty string.
  const [present = '', password = '', again = ''] = [typed.curPass, typed.newPass, typed.confirmPass].map((text) =>
    typeof text === 'string' ? text : '',
  )
  // One filled field is enough, so a lone confirmation is checked and not silently ignored.
  const isChosen = Boolean(password || again)
  if (isChosen) checkNewPassword(password, again)
  const stored = await db.row<{ user_email: string | null; user_password: string | null }>(
    sql`select user_email, user_password from usermst where user_no = ${session.userNo}`,
  )
  // Else whoever finds a screen left open would have the way to a new password mailed to himself.
  if (!present && email && email !== stored?.user_email)
    throw badRequest('Type your current password to change your e-mail address.', ['user_password'])
  // Saving just the name ends here, before the count of tries, and so uses none up.
  if (!present && !isChosen) return undefined
  // By guessing here he gets no further than at the sign-in.
  if (!keepsPace(`password of ${session.company.id} ${session.userNo}`, 20))
    throw new AppError(429, 'too_many', 'Too many tries. Please wait a few minutes.')
  if (!(await isPassword(present, stored?.user_password)))
    throw badRequest('The current password is incorrect.', ['user_password'])
  // Undefined after a mere change of address: update then leaves password, links and tokens alone.
  return isChosen ? hashPassword(password) : undefined
}
