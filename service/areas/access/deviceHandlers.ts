/*
 * Binds a user's account to one phone by means of a code sent as a text message. First the phone
 * number is stored, then a code is written and sent to it, and the right answer puts the phone's
 * serial into `usermst`. The steps share the table `one_time_pwd`, where `otp_flag` 1 marks the
 * code that is in force; a new code or a successful answer ends it. Apart from that, the code in
 * force can be looked up by employee.
 */
import { randomInt } from 'node:crypto'
import type { ExtendedOneTimePwd, ExtendedUser, UserDevice } from '../../../common/actions/access/user.ts'
import { badRequest } from '../../core/appError.ts'
import type { Handlers, Session } from '../../core/call.ts'
import type { Db } from '../../database/database.ts'
import { sql } from '../../database/sql.ts'
import { writeCode } from '../../core/mailTexts.ts'
import { auditAccount } from './auditAccount.ts'
import { writeClockToken } from './clockToken.ts'
import { keepsPace } from './keepsPace.ts'
import { forgetMessages, sendMessage } from './keepMessages.ts'
import { mayEnter } from './mayEnter.ts'
import type { userHandlers } from './userHandlers.ts'
import { logFault } from '../../core/logFault.ts'

/**
 * How long a code is good. The stored expiry, the text of the message and the time until which an
 * unsent message is worth keeping all use it, so they agree.
 */
const minutes = 10
const keptCode = 'The code can not be sent at present. It is sent as soon as possible.'

/** Binding an account to one phone. Whose account it is comes from the session. */
export const deviceHandlers: Handlers<Omit<typeof ExtendedUser, keyof typeof userHandlers>> = {
  async getDevice(call) {
    const { db, session } = call
    // No phone is reported as an empty text rather than null.
    const device = await db.row<Omit<UserDevice, 'comp_id' | 'clock_token'>>(
      sql`select coalesce(user_device, '') as user_device, user_hphone, user_device_name from usermst
        where user_no = ${session.userNo}`,
    )
    return { ...device!, comp_id: session.company.id, clock_token: writeClockToken(call) }
  },

  findDeviceOwner: async ({ db, session }, { user_device }) => ({
    user_login: await findOwner(db, session, user_device),
  }),

  async setInAppPhoneNumber({ db, session, address }, { user_hphone, user_device_name }) {
    // Blanks, brackets and hyphens are dropped before the check, so "(012) 345-678" is tested and
    // stored as "012345678". What remains must be 6 to 15 digits, with at most a plus in front.
    const phoneNumber = user_hphone.replace(/[\s()-]/g, '')
    if (!/^\+?\d{6,15}$/.test(phoneNumber)) throw badRequest('Phone number you entered is not valid', ['user_hphone'])
    if (!user_device_name.trim()) throw badRequest('Device Name Cannot Be Blank!', ['user_device_name'])
    await db.run(
      sql`update usermst set user_hphone = ${phoneNumber}, user_device_name = ${user_device_name.trim().slice(0, 255)}
        where user_no = ${session.userNo}`,
    )
    await auditAccount({ db, address }, session.userNo, ['user_hphone', 'user_device_name'])
    // Returns the number as it was stored, not as it was typed.
    return { result: true, phoneNumber }
  },

  async getInAppOtp({ db, session, service, language }) {
    const user = await db.row<{ user_hphone: string | null }>(
      sql`select user_hphone from usermst where user_no = ${session.userNo}`,
    )
    if (!user?.user_hphone) return { result: false, message: 'Phone Number Cannot Be Blank!' }
    // Each is a text message to a number of his choice.
    if (!keepsPace(`code for ${session.company.id} ${session.userNo}`, 10))
      return { result: false, message: 'Too many codes were asked for. Please try again in an hour.' }
    // The upper bound is excluded, so the number lies between 0 and 999999. Padding keeps six
    // digits: 42 becomes "000042".
    const password = String(randomInt(1_000_000)).padStart(6, '0')
    // Ends and erases earlier codes before the new one is inserted, so that one at most is in
    // force for the user.
    await db.run(
      sql`update one_time_pwd set otp_flag = 0, otp_pwd = null where otp_user_no = ${session.userNo} and otp_flag = 1`,
    )
    await db.run(sql`
      insert into one_time_pwd (otp_user_no, otp_pwd, otp_start_date, otp_expire_date, otp_flag, otp_tries)
      values (${session.userNo}, ${service.secretKey.encrypt(password)},
        now(), now() + ${minutes} * interval '1 minute', 1, 0)`)
    const { company, userNo: person } = session
    // A text message with an earlier code may still wait to be sent. It must go, or it would
    // arrive with a code that no longer works.
    await forgetMessages(db, 'code', company, person)
    const message = { to: user.user_hphone, text: writeCode(language, password, minutes) }
    const goodUntil = sql`now() + ${minutes} * interval '1 minute'`
    try {
      // A kept message is still a success, since its code stays valid while it waits; the user is
      // only told of the delay. An exception means that the message was neither sent nor kept.
      const fate = await sendMessage({ service, db }, { kind: 'code', company, person, goodUntil, message })
      return fate === 'sent' ? { result: true } : { result: true, message: keptCode }
    } catch (error) {
      logFault('A text message could not be sent', error, session)
      return { result: false, message: 'The code could not be sent. Please check the phone number and try again.' }
    }
  },

  async inAppValidateOtp({ db, session, service, address }, { inputOtp, user_device }) {
    // An empty serial means "no phone" in `usermst`, so it can't be bound.
    if (typeof user_device !== 'string' || !user_device.trim())
      throw badRequest('This phone has no serial number.', ['user_device'])
    // Counts the try in the same statement that reads the code, before anything is compared. Five
    // tries raise `otp_tries` from 0 to 5; a sixth finds no row and is answered like an expired
    // code, even if it is right.
    const otp = await db.row<{ otp_no: number; otp_pwd: string; is_expired: boolean }>(sql`
      update one_time_pwd set otp_tries = otp_tries + 1
      where otp_user_no = ${session.userNo} and otp_flag = 1 and otp_tries < 5
      returning otp_no, otp_pwd, otp_expire_date < now() as is_expired`)
    if (!otp || otp.is_expired) return { result: false, message: 'OTP is expired' }
    // Read out on the telephone it has a blank in its middle.
    if (service.secretKey.decrypt(otp.otp_pwd) !== inputOtp.replaceAll(' ', ''))
      return { result: false, message: 'OTP is incorrect.' }
    // Of two users who confirm one phone at the same moment the second waits here, and then finds it taken.
    await db.run(
      sql`select pg_advisory_xact_lock(hashtextextended(${`phone ${session.company.id} ${user_device}`}, 0))`,
    )
    // This check and the next come before the code is ended, so a refusal uses up a try but leaves
    // the code in force. They must follow the lock, or two users could both find the phone free.
    if (await findOwner(db, session, user_device))
      return { result: false, message: 'This device has been activated by another user.' }
    if (await isLockedOut(db, session, user_device))
      return {
        result: false,
        message: 'You have changed your phone too often. Please ask your administrator to unlock it.',
      }
    await db.run(sql`update one_time_pwd set otp_flag = 0, otp_pwd = null where otp_no = ${otp.otp_no}`)
    // An inactive user who comes back must not share the phone with its new owner.
    await db.run(
      sql`update usermst set user_device = null where user_device = ${user_device} and user_no <> ${session.userNo}`,
    )
    // The right-hand sides see the row as it was before the update. The first phone, or the same
    // one again, leaves the count alone; going from phone A to phone B raises it from 0 to 1.
    await db.run(sql`
      update usermst set user_device = ${user_device}, user_device_changed = coalesce(user_device_changed, 0)
        + case when coalesce(user_device, '') in ('', ${user_device}) then 0 else 1 end
      where user_no = ${session.userNo}`)
    await auditAccount({ db, address }, session.userNo, ['user_device'])
    return { result: true }
  },

  async info({ db, session }) {
    return (await db.row(
      sql`select user_no, user_login, user_login_name, user_emp_id from usermst where user_no = ${session.userNo}`,
    ))!
  },
}

/** At the limit of company setting 1 a user stays with the phone that he has. */
const isLockedOut = (db: Db, session: Session, serial: string) =>
  db.row(sql`select from usermst, qel_setting
    where user_no = ${session.userNo} and coalesce(user_device, '') not in ('', ${serial}) and qelt_no = 1
      and user_device_changed >= substring(qelt_define1 from '^[0-9]{1,9}$')::integer`)

/** Login name of another active user whom a phone is bound to. */
async function findOwner(db: Db, session: Session, serial: string): Promise<string | null> {
  // `mayEnter` passes over users who can't sign in. Their phone counts as free, which is why
  // binding it clears their `user_device` as well.
  const owner = await db.row<{ user_login: string }>(
    sql`select user_login from usermst where user_device = ${serial} and user_no <> ${session.userNo} and ${mayEnter}`,
  )
  return owner?.user_login ?? null
}

export const oneTimePasswordHandlers: Handlers<typeof ExtendedOneTimePwd> = {
  async findOtpByEmployee({ db, service }, { employee }) {
    // Asks for the same flag and number of tries as the check of an answer, so a code with its
    // tries used up isn't shown. Reading it doesn't count as a try.
    const otp = await db.row<{ otp_pwd: string; otp_expire_date: string; is_expired: boolean }>(sql`
      select otp_pwd, otp_expire_date, otp_expire_date < now() as is_expired
      from one_time_pwd join usermst on user_no = otp_user_no
      where user_emp_id = ${employee} and otp_flag = 1 and otp_tries < 5
      order by otp_no desc limit 1`)
    // Three outcomes: without a code it stays undefined and `data` is null; an expired code gives
    // an empty text with its expiry date; otherwise the code is decrypted.
    const otp_pwd = otp?.is_expired ? '' : otp && service.secretKey.decrypt(otp.otp_pwd)
    return { data: otp && otp_pwd !== undefined ? { otp_pwd, otp_expire_date: otp.otp_expire_date } : null }
  },
}
