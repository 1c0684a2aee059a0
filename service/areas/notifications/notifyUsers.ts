import { requestGroups } from '../../../common/rules/approvalRequests.ts'
import type { Call } from '../../core/call.ts'
import { sql } from '../../database/sql.ts'

export interface Notification {
  /** Kind of event, a translation key such as "Leave Request". */
  type: string
  /** Key of the record that it is about. */
  record: number
  /** Translation key or plain text. */
  text: string
  status?: 'Pending' | 'Reject' | 'Approved'
  /** Client path of the screen that shows the record. */
  path?: string
}

/** Tells users of something that waits for them; the bell counts it until they have read it. */
export async function notifyUsers(
  { db, session }: Call,
  users: readonly number[],
  { type, record, text, status, path }: Notification,
): Promise<void> {
  if (!users.length) return
  await db.run(sql`
    with event as (
      insert into notification_event
        (noti_type, noti_refid, noti_desc, noti_desc_status, noti_goto, noti_sys_last_mod_date, noti_sys_last_mod_user)
      values (${type}, ${record}, ${text}, ${status ?? null}, ${path ?? null}, now(), ${session.userNo})
      returning noti_id)
    insert into notification_target (noti_event_id, noti_user_no)
    select noti_id, unnest(${[...new Set(users)]}::integer[]) from event`)
}

/** Takes back what users were told of a record, once it no longer holds. */
export async function withdrawNotifications({ db }: Call, type: string, record: number): Promise<void> {
  await db.run(sql`update notification_target set noti_read = 1, noti_cleared = 1 from notification_event
    where noti_id = noti_event_id and noti_type = ${type} and noti_refid = ${record} and noti_cleared = 0`)
}

/** Kinds of event of the requests, by `approval_group`. Their entries mark all three read as "Leave". */
export const requestTypes = {
  [requestGroups.leave]: 'Leave Request',
  [requestGroups.changeDate]: 'Change Date Request',
  [requestGroups.timeAttendance]: 'Time Attendance Request',
}
