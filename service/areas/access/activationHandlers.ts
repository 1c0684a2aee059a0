/*
 * Carries accounts through mailed links: first activation, a changed address, a new password.
 * Handlers reached through a link take the company and user from redeemLink or findLink, while
 * those called for a numbered user take the company from the session and pass findManagedAccount
 * first. Work that follows a link opens its own transaction on the schema of the link's company
 * where it needs one here. A refused mail is noted apart from the transaction it failed in, so
 * that the note outlasts the rollback.
 */
import type { ResetPassword, UserActivation, UserResetPassword } from '../../../common/actions/access/userActivation.ts'
import { AppError, notFound } from '../../core/appError.ts'
import { networkOf } from '../../core/networkOf.ts'
import type { Call, Company, Handlers } from '../../core/call.ts'
import { Joined } from '../../core/joined.ts'
import { writeMail } from '../../core/mailTexts.ts'
import type { Db } from '../../database/database.ts'
import { sql } from '../../database/sql.ts'
import { auditAccount } from './auditAccount.ts'
import { keepMessages } from './keepMessages.ts'
import { keepsPace } from './keepsPace.ts'
import {
  type Account,
  describeCompany,
  endPasswordLinks,
  findLink,
  mailLink,
  mailRefused,
  redeemLink,
  sendLink,
  tellFate,
} from './links.ts'
import { mayEnter } from './mayEnter.ts'
import { noteMail } from './noteMail.ts'
import { checkNewPassword, setPassword } from './setPassword.ts'
import { sendKept } from './sendKept.ts'
import { demandManagedUser } from './userReach.ts'
import { logFault } from '../../core/logFault.ts'

/**
 * An account marked as deleted counts as missing, and each caller decides what that means: two
 * throw notFound, the address confirmation just sends no notice.
 */
const findAccount = (db: Db, userNo: number) =>
  db.row<Account>(sql`
    select user_no, user_login, user_login_name, user_email, user_emp_id, user_roles from usermst
    where user_no = ${userNo} and user_sys_delete_flag = 0`)

/**
 * Whoever names a user by number passes here before any mail goes out. A rejection by
 * demandManagedUser ends the call.
 */
async function findManagedAccount(call: Call, userNo: number): Promise<Account> {
  const user = await findAccount(call.db, userNo)
  if (!user) throw notFound()
  await demandManagedUser(call, user)
  return user
}

export const activationHandlers: Handlers<typeof UserActivation> = {
  async setUserActivation({ service, address }, { secretData, activationKey, setPassword: password, setConfirm }) {
    // Checked before the link is redeemed, so a rejected password ends the call while the link is
    // still untouched.
    checkNewPassword(password, setConfirm)
    const { company, userNo } = await redeemLink({ service }, 'activation', secretData ?? '', activationKey ?? '')
    const username = await setPassword({ service, address }, company, userNo, password)
    return { compInfo: describeCompany(company), compId: company.id, username }
  },

  async setUserConfirmEmail({ service, address, language }, { secretData, activationKey }) {
    // Unlike redeemLink, findLink hands over a used link's error instead of throwing it, because a
    // second opening may still be fine.
    const { company, userNo, email, used } = await findLink({ service }, 'email', secretData ?? '', activationKey ?? '')
    await service.database.transaction(company.schema, async (db) => {
      const former = await findAccount(db, userNo)
      // Some mail programs have opened it before its reader does.
      if (used && former?.user_email === email) return
      // If the link was for address B and the account has since moved to C, opening it again ends
      // here and can't bring B back.
      if (used) throw used
      // The row was read before the update, so its user_email is still the address to be told.
      if (former) await tellFormerAddress({ service, db, language }, company, former)
      await db.run(sql`
        update usermst set user_email = ${email}, user_new_email = null, user_email_confirm = 1
        where user_no = ${userNo}`)
      // Shares the transaction with the new address: either both take effect or neither does.
      await endPasswordLinks(db, company, userNo)
      await auditAccount({ db, address }, userNo, ['user_email'])
    })
    return { result: true }
  },

  async resendUserActivation(call, { secretData, activationKey }) {
    const { service, language } = call
    const { company, userNo } = await redeemLink({ service }, 'activation', secretData ?? '', activationKey ?? '', true)
    const send = async (db: Db) => {
      const user = await findAccount(db, userNo)
      if (!user) throw notFound()
      return sendLink({ service, language, db }, 'activation', company, user)
    }
    // The catch sits outside the transaction, which has rolled back by then. A refusal is
    // therefore noted in a second one, and the original failure is thrown on either way.
    const fate = await service.database.transaction(company.schema, send).catch(async (failure: unknown) => {
      if (isRefusal(failure)) await service.database.transaction(company.schema, (db) => noteRefusals(db, [{ userNo }]))
      throw failure
    })
    return { result: true, ...tellFate(fate, 'Activation key has been send.') }
  },

  async getUserActivation(call, { userID }) {
    const user = await findManagedAccount(call, userID)
    try {
      const fate = await sendLink(call, 'activation', call.session.company, user)
      return { result: true, ...tellFate(fate, 'Activation email has been sent.') }
    } catch (failure) {
      // Only a refusal becomes a returned value; any other failure is thrown as it came.
      if (!isRefusal(failure)) throw failure
      // The earlier link comes back with the end of this transaction; that the mail was refused must stay.
      return new Joined({ userNo: user.user_no, failure }, noteRefusals)
    }
  },
}

/** The new address was typed without a password, perhaps on a phone that somebody has found. */
async function tellFormerAddress(call: Pick<Call, 'service' | 'db' | 'language'>, company: Company, user: Account) {
  const { user_no, user_login, user_login_name: name, user_email } = user
  const mail = writeMail(call.language, 'moved', { name, login: user_login, company: company.name })
  const message = { name, to: user_email, ...mail }
  const goodUntil = sql`now() + interval '3 days'`
  await keepMessages(call, [{ kind: 'moved', company, person: user_no, goodUntil, message }])
  // The message is stored together with the address change and sent only after the commit, so a
  // rollback leaves neither. Nobody waits for the sending.
  call.db.afterCommit(() => void sendKept(call.service))
}

const isRefusal = (failure: unknown): failure is AppError => failure instanceof AppError && failure.code === mailRefused

/**
 * The failure is left out where the caller throws it himself, as resendUserActivation does.
 */
interface Refusal {
  userNo: number
  failure?: AppError
}

/** Keeps whom the mail server refused, and still answers each that it did. */
async function noteRefusals(db: Db, refusals: readonly Refusal[]) {
  // The answers keep the order of the refusals, one for each.
  for (const { userNo } of refusals) await noteMail(db, userNo, 'refused')
  return refusals.map(({ failure }) => failure)
}

export const resetPasswordHandlers: Handlers<typeof ResetPassword> = {
  async resetUserPassword(call, { user_no }) {
    const user = await findManagedAccount(call, user_no)
    const fate = await sendLink(call, 'reset', call.session.company, user)
    // A warning stays until it is read: whoever has lost a phone is still signed in there.
    return { result: true, ...tellFate(fate, 'Password reset email has been sent.'), status: 'warning' }
  },
}

export const forgottenPasswordHandlers: Handlers<typeof UserResetPassword> = {
  async setPasswordReset(call, { user_email, comp_id }) {
    // Too many requests get the same answer as any other. The second key is trimmed, lowercased
    // and cut to 255 characters, so spellings that differ in case or outer spaces share one limit.
    const { service, address } = call
    const answer = { message: 'If the address is known, a mail with a link is on its way.' }
    if (
      !keepsPace(`reset from ${networkOf(address)}`, 50) ||
      !keepsPace(`reset to ${user_email.trim().toLowerCase().slice(0, 255)}`, 5)
    )
      return answer
    const { database, companies } = service
    const isPutOff = ({ schema }: Company) => database.isPutOff(schema)
    // Without a comp_id every company is searched; an unknown one leaves the list empty, and the
    // answer stays the same.
    const asked = companies.list().filter(({ id }) => comp_id == null || id === comp_id)
    const search = (company: Company) =>
      database.transaction(company.schema, async (db) => {
        const users = await db.rows<Account>(sql`
          select user_no, user_login, user_login_name, user_email from usermst
          where lower(user_email) = lower(${user_email.trim()}) and ${mayEnter}`)
        // Several accounts may share an address, and each gets its own mail. The db of this
        // company's transaction replaces that of the call.
        for (const user of users) await mailLink({ ...call, db }, 'reset', company, user)
      })
    // One whose upgrade takes long, or fails, keeps nobody else's mail back.
    const searchAll = async () => {
      // With A put off and B and C not, the order is B, C, A. Catching per company lets the loop
      // go on, and keeps the promise that nobody awaits from rejecting.
      for (const company of [...asked.filter((one) => !isPutOff(one)), ...asked.filter(isPutOff)])
        await search(company).catch((error: Error) => logFault('A password could not be reset', error, { company }))
    }
    // The search goes on after the answer: neither its text nor its time tells whether the address is known.
    void searchAll()
    return answer
  },

  async setResetConfirm({ service, address }, { resetToken, resetPassword, resetConfirm }) {
    checkNewPassword(resetPassword, resetConfirm)
    // The token is split at its dots: "12.abc" gives id "12" and key "abc". A missing part becomes
    // an empty string, and anything after a second dot is dropped.
    const [id = '', key = ''] = (resetToken ?? '').split('.')
    const { company, userNo } = await redeemLink({ service }, 'reset', id, key)
    await setPassword({ service, address }, company, userNo, resetPassword)
    return { message: 'Your password had been reset.', compInfo: describeCompany(company) }
  },
}
