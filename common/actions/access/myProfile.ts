import { action, type } from '../action.ts'
import type { Noticed } from '../replies.ts'

/** What is left of one kind of leave. */
export interface LeaveBudget {
  approval_name1: string
  budget_number: number
  budget_balance: number
  /** Null when it never ends. */
  budget_end_date: string | null
}

export interface Profile {
  user_no: number
  user_login: string
  user_login_name: string
  user_email: string
  /** A changed address that waits for its confirmation. */
  user_new_email: string | null
  user_password: null
  user_emp_id: number | null
  /** Serial of the bound phone; null when none is bound. */
  user_device: string | null
  user_device_name: string | null
  user_hphone: string | null
  /** Path of his employee's face; empty when none is registered. */
  emp_picture1: string
  leaveAdj: LeaveBudget[]
}

/** The signed-in user's own account. */
export const MyProfile = {
  get: action({ method: 'GET', path: '/api/MyProfile', right: 'signedIn', reply: type<Profile>() }),
  /** `user_password` holds `curPass`, `newPass` and `confirmPass` for a change; another address needs `curPass`. */
  update: action({
    method: 'PUT',
    path: '/api/MyProfile',
    right: 'signedIn',
    input: { user_login_name: 'text', user_email: 'text?', user_password: 'record?' },
    reply: type<Profile & Noticed>(),
  }),
}
