import { userSetup } from '../../routes/userSetup.ts'
import { action, type } from '../action.ts'

const link = { secretData: 'text?', activationKey: 'text?' } as const

/** What a button of the user listing shows after its work. */
export interface Outcome {
  result: boolean
  /** Translation key. */
  message: string
  /** Type of the notice. */
  status: 'success' | 'warning' | 'error'
}

/** The company of a mailed link, as a device keeps it for the sign-in. */
export interface LinkedCompany {
  custId: string
  id: number
  text: string
}

const entries = [userSetup.user, userSetup.byDepartment]

/** Links that the service has mailed: first password of a new account, confirmation of a changed address. */
export const UserActivation = {
  /** Sets the first password and answers what the client needs to sign in at once. */
  setUserActivation: action({
    method: 'PUT',
    path: '/public/api/User/Activation/Set/',
    right: 'public',
    input: { ...link, setPassword: 'exact', setConfirm: 'exact' },
    reply: type<{ compInfo: LinkedCompany; compId: number; username: string }>(),
  }),
  setUserConfirmEmail: action({
    method: 'PUT',
    path: '/public/api/User/EmailConfirm/Set/',
    right: 'public',
    input: link,
    reply: type<{ result: boolean }>(),
  }),
  /** Mails a new link in place of one that has run out. */
  resendUserActivation: action({
    method: 'PUT',
    path: '/public/api/User/resendActivation',
    right: 'public',
    input: link,
    reply: type<Outcome>(),
  }),
  /** Mails a user his activation link. */
  getUserActivation: action({
    method: 'GET',
    path: '/api/User/Activation/Get/:userID',
    right: { routes: entries, write: true },
    input: { userID: 'integer' },
    reply: type<Outcome>(),
  }),
}

/** An administrator lets a user choose a new password. */
export const ResetPassword = {
  resetUserPassword: action({
    method: 'GET',
    path: '/api/ResetPassword/:user_no',
    right: { routes: entries, write: true },
    input: { user_no: 'integer' },
    reply: type<Outcome>(),
  }),
}

/** Forgotten passwords, without a sign-in. The answers don't tell whether an address is known. */
export const UserResetPassword = {
  setPasswordReset: action({
    method: 'PUT',
    path: '/public/api/UserResetPassword/',
    right: 'public',
    input: { user_email: 'text', comp_id: 'integer?' },
    reply: type<{ message: string }>(),
  }),
  setResetConfirm: action({
    method: 'PUT',
    path: '/public/api/UserResetPassword/ResetConfirm',
    right: 'public',
    input: { resetToken: 'text?', resetPassword: 'exact', resetConfirm: 'exact' },
    reply: type<{ message: string; compInfo: LinkedCompany }>(),
  }),
}
