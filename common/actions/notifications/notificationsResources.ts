/*
 * Collects the notification resources into one object, where each keeps its imported name as its
 * key.
 */
import { ExtendedBroadCastMsg } from './broadCastMsg.ts'
import { ExtNotificationEvent } from './notificationEvent.ts'
import { ExtendedNotificationTarget } from './notificationTarget.ts'

export const notificationsResources = {
  ExtNotificationEvent,
  ExtendedBroadCastMsg,
  ExtendedNotificationTarget,
}
