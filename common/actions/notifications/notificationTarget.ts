import { action, type } from '../action.ts'

export const ExtendedNotificationTarget = {
  /** Clears all notifications of the user. */
  clearAll: action({
    method: 'GET',
    path: '/api/NotificationTarget/ClearAll',
    right: 'signedIn',
    reply: type<{ result: boolean }>(),
  }),
  /** Marks one notification of the user as opened. */
  updateIfClicked: action({
    method: 'GET',
    path: '/api/NotificationTarget/UpdateIfClicked',
    list: true,
    right: 'signedIn',
    input: { noti_event_id: 'integer' },
    reply: type<number[]>(),
  }),
}
