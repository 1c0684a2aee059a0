import { clockRoutes } from '../../../common/actions/attendance/clocks/clockRoutes.ts'
import { activationMail } from '../../../common/rules/activationMail.ts'
import { AppError, badRequest, forbidden } from '../../core/appError.ts'
import type { Call, Row } from '../../core/call.ts'
import type { SavingRule } from '../../entities/rules.ts'
import { sql } from '../../database/sql.ts'
import { beginAnew, demandSameUser, holderOf, isGivenOn, welcomeSuccessor } from './giveAccountOn.ts'
import { keepAdministrator } from './keepAdministrator.ts'
import { holdersOf, signInOf } from './mayEnter.ts'
import { type Account, endLink, endPasswordLinks, sendLink } from './links.ts'
import { forgetSessions } from './sessions.ts'
import { tellStations } from './tellStations.ts'
import { demandManagedUser, demandRightsOf, isManaged, rolesOf, usersWithin } from './userReach.ts'

/**
 * Saving a user writes his roles into the map that decides his rights; a changed address counts once its owner has
 * confirmed it, and whoever sends one has typed it.
 */
export const userRule: SavingRule = {
  within: usersWithin,
  workedOut: { user_sign_in: signInOf },

  async prepare(call, values, before) {
    if (before) await demandManagedUser(call, before)
    // The sign-in sends name and password joined by a colon.
    if (typeof values.user_login === 'string' && values.user_login.includes(':'))
      throw badRequest('{{fields}} has a value that can not be stored.', ['user_login'])
    const given = rolesOf(values).filter((role) => !rolesOf(before).includes(role))
    if (!before && !given.length) throw new AppError(400, 'required', 'Data can not be blank.', ['user_roles'])
    await demandRoles(call, given)
    await demandRightsOf(call, given)
    const hasNewEmployee = !before || ('user_emp_id' in values && values.user_emp_id !== before.user_emp_id)
    if (hasNewEmployee && !(await isManaged(call, values.user_emp_id)))
      throw forbidden('Please choose an employee of your own departments or branches.')
    if (before && hasNewEmployee) values.user_last_emp_id = holderOf(before)
    if (isGivenOn(call, values, before)) return beginAnew(call, values, before!)
    if (before && !hasNewEmployee) await demandSameUser(call, values, before)
    if (!before || !values.user_email) return
    if (values.user_email === before.user_email) {
      // Whoever types the present address takes another one back.
      values.user_new_email = null
      return
    }
    if (!before.user_email_confirm) {
      // What was sent went elsewhere.
      if (before.user_activation_mail !== activationMail.refused) values.user_activation_mail = activationMail.waiting
      return
    }
    values.user_new_email = values.user_email
    values.user_email = before.user_email
    // Typed once more it is mailed once more.
    before.user_new_email = null
  },

  async follow(call, after, before) {
    const { db, session } = call
    if (!after) await demandManagedUser(call, before!)
    if (after) {
      await db.run(sql`delete from roleusermap where user_no = ${after.user_no}`)
      await db.run(sql`
        insert into roleusermap (role_no, user_no)
        select unnest(${rolesOf(after)}::integer[]), ${after.user_no}::integer`)
    }
    const lost = rolesLost(after, before)
    if (lost.length) await keepAdministrator(call, lost)
    const stations = lost.length
      ? await tellStations(
          call,
          sql`user_no = ${before!.user_no} and user_no not in (${holdersOf(clockRoutes.station)})`,
        )
      : []
    // His phone may be in other hands: what was signed in before he was switched off stays out when he is back.
    if (before && after?.user_active !== before.user_active)
      await db.run(sql`delete from tokens where tkn_user_no = ${before.user_no}`)
    const hasSuccessor = after && isGivenOn(call, after, before)
    if (hasSuccessor) await welcomeSuccessor(call, after)
    else if (before && after) await followAddress(call, after, before)
    forgetSessions(db, session.company)
    if (hasSuccessor) return [{ text: 'Record saved and sent email.' }]
    const email = after?.user_new_email as string | null | undefined
    const isNew = before && email && email !== before.user_new_email
    return [...(isNew ? [{ text: waits, values: { email } }] : []), ...stations]
  },
}

/** The list still shows the former one. */
const waits = '{{email}} counts once its owner has opened the link that was sent there.'

/** An address that was changed ends the links to the former one; one that waits for its owner is mailed a link. */
async function followAddress(call: Call, after: Row, before: Row) {
  const { db, session } = call
  if (after.user_email !== before.user_email) await endPasswordLinks(db, session.company, after.user_no as number)
  if (after.user_new_email === before.user_new_email) return
  if (!after.user_new_email) await endLink(db, 'email', session.company, after.user_no as number)
  else await sendLink(call, 'email', session.company, { ...after, user_email: after.user_new_email } as Account)
}

/** The roles that somebody has no longer, or can't use. */
function rolesLost(after?: Row, before?: Row): number[] {
  if (!before?.user_active) return []
  const isSame = after?.user_active && after.user_emp_id === before.user_emp_id
  return rolesOf(before).filter((role) => !isSame || !rolesOf(after).includes(role))
}

async function demandRoles({ db }: Call, roles: readonly number[]) {
  if (!roles.length) return
  const found = await db.rows(
    sql`select from rolemst where role_no = any(${roles}::numeric[]) and role_sys_delete_flag = 0`,
  )
  if (found.length < roles.length) throw badRequest('{{fields}} names a record that does not exist.', ['user_roles'])
}
