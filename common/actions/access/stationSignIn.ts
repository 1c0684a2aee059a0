import { clockRoutes } from '../attendance/clocks/clockRoutes.ts'
import { action, type } from '../action.ts'

/** What a sign-in is kept by. */
export interface TokenReply {
  access_token: string
  refresh_token: string
  /** Seconds that the access token is good for. */
  expires_in: number
  /** As the company is called now: devices keep the name for the next sign-in. */
  company_name?: string
  /** What stands before its prices, such as "RM". */
  company_currency?: string
  /** By whose clocks its days begin, such as "Asia/Kuala_Lumpur". */
  company_time_zone?: string
  /** Proves this device when it reads or writes its backup; phones get one at sign-in. */
  device_secret?: string
}

export const StationSignIn = {
  /**
   * A sign-in of its own for the clock station that the user opens. It serves nothing but clocking, and ends with his
   * password, his leaving or his right to open one, not with his "Log Out". Nobody else may get a repeat of this
   * answer, so none is kept.
   */
  open: action({
    method: 'PUT',
    path: '/api/TimeAttendance/StationSignIn',
    isRead: true,
    right: { routes: [clockRoutes.station], write: true },
    reply: type<TokenReply>(),
  }),
}
