/*
 * Reads and updates the signed-in user's notifications. The list and the bell's number both select
 * from `ownNews`, so they agree on what belongs to him; the updates change only
 * `notification_target` rows with his number, and the events shared with other receivers stay as
 * they are.
 */
import type { ExtNotificationEvent, NotificationRow } from '../../../common/actions/notifications/notificationEvent.ts'
import type { ExtendedNotificationTarget } from '../../../common/actions/notifications/notificationTarget.ts'
import type { Handlers } from '../../core/call.ts'
import { sql } from '../../database/sql.ts'
import { requestTypes } from './notifyUsers.ts'
import { ownNews } from './ownNews.ts'

/** What waits for the signed-in user. */
export const notificationHandlers: Handlers<typeof ExtNotificationEvent> = {
  async getNotifications(call) {
    const { db, session } = call
    // The time is the company's local time, although it ends in "Z": 06:00 UTC reads as 14:00Z for
    // a company eight hours ahead.
    const rows = await db.rows<Omit<NotificationRow, 'NotificationTarget'> & { noti_event_id: number }>(sql`
      select noti_type, noti_desc, noti_figures, noti_desc_status, noti_goto, noti_event_id,
        to_char(noti_sys_last_mod_date at time zone ${session.company.timeZone},
          'YYYY-MM-DD"T"HH24:MI:SS.MS"Z"') as noti_sys_last_mod_date
      from ${ownNews(call)} order by noti_id desc limit 200`)
    return { data: rows.map(({ noti_event_id, ...row }) => ({ ...row, NotificationTarget: { noti_event_id } })) }
  },

  async getMessageNumber(call) {
    // The condition is appended with `and`, so `ownNews` has to end inside a `where` clause.
    // Unlike the list, the count has no limit of 200.
    const found = await call.db.row<{ count: number }>(
      sql`select count(*) as count from ${ownNews(call)} and noti_read = 0`,
    )
    return { countMsg: found!.count }
  },

  async markReadMessage({ db, session }, { noti_type, noti_refid }) {
    // "Leave" also covers the three kinds of request, so one call marks whichever of them concern
    // this record.
    const types = noti_type === 'Leave' ? [noti_type, ...Object.values(requestTypes)] : [noti_type]
    await db.run(sql`update notification_target set noti_read = 1 from notification_event
      where noti_id = noti_event_id and noti_user_no = ${session.userNo} and noti_type = any(${types})
        and noti_refid::text = ${noti_refid}`)
    return { result: true }
  },
}

export const notificationTargetHandlers: Handlers<typeof ExtendedNotificationTarget> = {
  async clearAll({ db, session }) {
    // Clearing also marks as read, or the bell could count what the list no longer shows.
    await db.run(sql`
      update notification_target set noti_cleared = 1, noti_read = 1
      where noti_user_no = ${session.userNo} and noti_cleared = 0`)
    return { result: true }
  },

  async updateIfClicked({ db, session }, { noti_event_id }) {
    const changed = await db.run(sql`
      update notification_target set noti_clicked = 1, noti_read = 1
      where noti_user_no = ${session.userNo} and noti_event_id = ${noti_event_id}`)
    // The number of rows changed: 0 when the event was never addressed to this user.
    return [changed]
  },
}
