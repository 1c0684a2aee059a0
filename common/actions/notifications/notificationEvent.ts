import { action, type } from '../action.ts'
import type { DataReply } from '../replies.ts'

export interface NotificationRow {
  /** Kind of event, a translation key such as "Leave Request". */
  noti_type: string
  /** Translation key, or text that may hold markup. */
  noti_desc: string
  /** What stands in its placeholders, as JSON; empty when it has none. */
  noti_figures: string | null
  /** "Pending", "Reject", "Approved" or empty. */
  noti_desc_status: string | null
  /** Client path of the screen that shows the record; empty when there is none. */
  noti_goto: string | null
  /** Wall-clock time of the company, written as if it were UTC. */
  noti_sys_last_mod_date: string
  NotificationTarget: { noti_event_id: number }
}

export const ExtNotificationEvent = {
  /** The user's notifications that he has not cleared, the newest first. */
  getNotifications: action({
    method: 'GET',
    path: '/api/NotificationEvent/',
    right: 'signedIn',
    reply: type<DataReply<NotificationRow>>(),
  }),
  /** Counts the user's unread notifications. */
  getMessageNumber: action({
    method: 'GET',
    path: '/api/NotificationEvent/CountMessageNumber',
    right: 'signedIn',
    reply: type<{ countMsg: number }>(),
  }),
  /** Marks the user's notification about one record as read, e.g. "Leave" with its `aprq_no`. */
  markReadMessage: action({
    method: 'GET',
    path: '/api/NotificationEvent/MarkRead/:noti_type/:noti_refid',
    right: 'signedIn',
    input: { noti_type: 'text', noti_refid: 'text' },
    reply: type<{ result: boolean }>(),
  }),
}
