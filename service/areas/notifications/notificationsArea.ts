import { notificationsResources } from '../../../common/actions/notifications/notificationsResources.ts'
import { defineArea } from '../defineArea.ts'
import { broadcastHandlers } from './broadcastHandlers.ts'
import { notificationHandlers, notificationTargetHandlers } from './notificationHandlers.ts'

/** The bell and broadcast messages. */
export const notificationsArea = defineArea({
  resources: notificationsResources,
  handlers: {
    ExtNotificationEvent: notificationHandlers,
    ExtendedBroadCastMsg: broadcastHandlers,
    ExtendedNotificationTarget: notificationTargetHandlers,
  },
})
