import { requestGroups } from '../../../common/rules/approvalRequests.ts'
import type { Call } from '../../core/call.ts'
import { type Sql, sql } from '../../database/sql.ts'

export interface Notification {
  /** Kind of event, a translation key such as "Leave Request". */
  type: string
  /** Key of the record that it is about. */
  record: number
  /** Translation key or plain text. */
  text: string
  /** What stands in the text's placeholders. */
  figures?: Readonly<Record<string, string | number>>
  /** Translation key. Only what is "Pending" waits for its reader. */
  status?: 'Pending' | 'Reject' | 'Approved' | 'Taken back by' | 'Change denied. Still valid:'
  /** Client path of the screen that shows the record. */
  path?: string
}

/** Tells users of something that waits for them; the bell counts it until they have read it. */
export async function notifyUsers(
  { db, session }: Call,
  users: readonly number[],
  { type, record, text, figures, status, path }: Notification,
): Promise<void> {
  if (!users.length) return
  await db.run(
    tellUsers(sql`
      select ${type}::text as type, ${record}::integer as record, ${text}::text as text,
        ${figures ? JSON.stringify(figures) : null}::text as figures,
        ${status ?? null}::text as status, ${path ?? null}::text as path, ${session.userNo}::integer as sender,
        ${[...new Set(users)]}::integer[] as users`),
  )
}

/**
 * The statement that tells users of any number of records. `events` selects the fields of a `Notification`, and with
 * each its `sender` and its `users`.
 */
export const tellUsers = (events: Sql): Sql => sql`
  with events as materialized (${events}),
    stored as (
      insert into notification_event
        (noti_type, noti_refid, noti_desc, noti_figures, noti_desc_status, noti_goto, noti_sys_last_mod_date, noti_sys_last_mod_user)
      select type, record, text, figures, status, path, now(), sender from events returning noti_id, noti_refid)
  insert into notification_target (noti_event_id, noti_user_no)
  select noti_id, unnest(users) from stored join events on record = noti_refid`

/** Takes back what users were told of a record, once it no longer holds; with `status` only what was told so. */
export async function withdrawNotifications(
  { db }: Pick<Call, 'db'>,
  type: string,
  record: number,
  status?: Notification['status'],
): Promise<void> {
  await db.run(sql`update notification_target set noti_read = 1, noti_cleared = 1 from notification_event
    where noti_id = noti_event_id and noti_type = ${type} and noti_refid = ${record} and noti_cleared = 0
      and noti_desc_status is not distinct from coalesce(${status ?? null}, noti_desc_status)`)
}

/** Kinds of event of the requests, by `approval_group`. Their entries mark all three read as "Leave". */
export const requestTypes = {
  [requestGroups.leave]: 'Leave Request',
  [requestGroups.changeDate]: 'Change Date Request',
  [requestGroups.timeAttendance]: 'Time Attendance Request',
}
