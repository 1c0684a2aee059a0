import { notificationsResources } from '../../../common/actions/notifications/notificationsResources.ts'
import { defineArea } from '../defineArea.ts'
import { broadcastHandlers } from './broadcastHandlers.ts'
import { notificationHandlers, notificationTargetHandlers } from './notificationHandlers.ts'
import { broadcastRule } from './deliverBroadcasts.ts'

/** The bell and broadcast messages. */
export const notificationsArea = defineArea({
  resources: notificationsResources,
  handlers: {
    ExtNotificationEvent: notificationHandlers,
    ExtendedBroadCastMsg: broadcastHandlers,
    ExtendedNotificationTarget: notificationTargetHandlers,
  },
  rules: { BroadCastMsg: broadcastRule },
})
