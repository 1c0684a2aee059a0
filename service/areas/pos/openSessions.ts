import { AppError } from '../../core/appError.ts'
import { fixed, Slot, sql } from '../../database/sql.ts'

/** A counter's session that nobody has closed yet. */
export interface OpenSession {
  tcr_no: number
  tcr_open_userno: number
  /** The device that sells as its counter. */
  device: string | null
}

export const counterClosed = () => new AppError(409, 'counter_closed', 'This counter is closed.')

/** Finds those of the numbers in its first slot that are open. */
export const findOpen = fixed(
  'find open sessions',
  sql`select tcr_no, tcr_open_userno, cr_userdefine1 as device
    from pos_cash_reg_start_close join pos_cash_regmst on cr_id = tcr_id
    where tcr_no = any(${new Slot(0)}::integer[]) and tcr_closetime is null`,
)

/**
 * Keeps a session to its counter's device: a phone that was lost and comes back still shows the session that another one
 * has taken over. Whoever names no device must have opened it himself, or he would sell in a colleague's name.
 */
export function refuseStranger(
  session: OpenSession | undefined,
  userNo: number,
  device: string | null | undefined,
): AppError | undefined {
  if (!session) return counterClosed()
  if (device ? device === session.device : userNo === session.tcr_open_userno) return undefined
  return new AppError(409, 'counter_moved', 'This device no longer sells as this counter. Please open the till anew.')
}
