import { userSetup } from '../../routes/userSetup.ts'
import { action, notOffered, type } from '../action.ts'
import type { DataReply, SearchReply } from '../replies.ts'
import { selectRequest } from '../selectRequest.ts'

/** The phone that a user's account is bound to. */
export interface UserDevice {
  /** Serial of the phone; empty when none is bound. */
  user_device: string
  comp_id: number
  user_hphone: string | null
  user_device_name: string | null
  /** Names the user to a clock station for seven days, and is good for nothing else. */
  clock_token: string
}

/** `message` says why it was refused. */
type Result = { result: boolean; message?: string }

const searchUsers = (path: string, listing: string) =>
  action({ method: 'POST', path, body: 'json', right: { routes: [listing] }, isOpen: true, reply: type<SearchReply>() })

const exportUsers = (path: string, listing: string) =>
  action({
    method: 'POST',
    path: `${path}/Export`,
    body: 'json',
    right: { routes: [listing] },
    isOpen: true,
    reply: type<DataReply<Record<string, unknown>>>(),
  })

/** The signed-in user's phone, and users as their managers see them. */
export const ExtendedUser = {
  getDevice: action({
    method: 'GET',
    path: '/api/User/Device/GetUserDevice',
    right: 'signedIn',
    reply: type<UserDevice>(),
  }),
  /** The other user whom a phone is bound to. */
  findDeviceOwner: action({
    method: 'GET',
    path: '/api/User/Device/Owner/:user_device',
    right: 'signedIn',
    input: { user_device: 'text' },
    reply: type<{ user_login: string | null }>(),
  }),
  setInAppPhoneNumber: action({
    method: 'PUT',
    path: '/api/User/PhoneNumber',
    right: 'signedIn',
    input: { user_hphone: 'text', user_device_name: 'text' },
    reply: type<Result & { phoneNumber: string }>(),
  }),
  /** Sends a one-time password to the stored phone number. */
  getInAppOtp: action({
    method: 'PUT',
    path: '/api/User/Device/ActivationOtp',
    right: 'signedIn',
    reply: type<Result>(),
  }),
  /** Binds the account to the phone that carries this serial. */
  inAppValidateOtp: action({
    method: 'PUT',
    path: '/api/User/Device/ValidateOtp',
    right: 'signedIn',
    input: { inputOtp: 'text', user_device: 'any' },
    reply: type<Result>(),
  }),
  /** Releases a user's phone, so that a colleague can bind it, and lets him bind another however often he has changed. */
  unlockUser: action({
    method: 'GET',
    path: '/api/User/UnlockDevice/:user_no',
    right: { routes: [userSetup.user, userSetup.byDepartment], write: true },
    input: { user_no: 'integer' },
    reply: type<Result & { status: string }>(),
  }),
  searchWithDepartment: searchUsers('/api/User/UserByDepartment', userSetup.byDepartmentListing),
  exportWithDepartment: exportUsers('/api/User/UserByDepartment', userSetup.byDepartmentListing),
  searchWithBranch: searchUsers('/api/User/UserByBranch', userSetup.byBranchListing),
  exportWithBranch: exportUsers('/api/User/UserByBranch', userSetup.byBranchListing),
  getUserDevice: notOffered('GET', '/public/api/GetUserDevice/:comp_id/:user_login'),
  setPhoneNumber: notOffered('PUT', '/public/api/setPhoneNumber'),
  validateOtp: notOffered('PUT', '/public/api/validateOtp'),
  info: action({
    method: 'GET',
    path: '/api/User/Info',
    right: 'signedIn',
    reply: type<{ user_no: number; user_login: string; user_login_name: string; user_emp_id: number | null }>(),
  }),
}

export const ExtendedEmployee = {
  /** Active employees whom the caller may give an account, each with his department. */
  getSelectWithDepartment: action({
    method: 'GET',
    path: '/api/SelectWithDepartment/Employee',
    right: { routes: [userSetup.byDepartment] },
    input: selectRequest,
    reply: type<DataReply<{ emp_id: number; emp_code: string; emp_firstname: string; dept_deptname: string | null }>>(),
  }),
}

/** Where an administrator reads an employee's pending one-time password to him. */
export const ExtendedOneTimePwd = {
  findOtpByEmployee: action({
    method: 'POST',
    path: '/api/OneTimePwd/FindOtpByEmployee',
    right: { routes: ['/SetupUtilities/OneTimePasswordServiceCenter'] },
    input: { employee: 'integer' },
    /** `otp_pwd` is empty once it has run out. */
    reply: type<{ data: { otp_pwd: string; otp_expire_date: string } | null }>(),
  }),
}
