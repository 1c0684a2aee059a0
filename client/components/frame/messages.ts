import { observable, observableRef } from 'mobx'
import { ExtNotificationEvent, type NotificationRow } from '../../../common/actions/notifications/notificationEvent.ts'
import { ExtendedNotificationTarget } from '../../../common/actions/notifications/notificationTarget.ts'
import { events } from '../../core/events.ts'
import { authorization, readAside } from '../../core/http.ts'
import { notyHelper } from '../../core/notices.ts'
import { root } from '../../core/root.ts'
import { visit } from '../../core/router.ts'
import { t } from '../../core/translations.ts'
import { resource } from '../../core/resource.ts'

/** The user's notifications, behind the top bar's message icon. */
export const messages = observable(
  {
    /** Number of those not read yet. */
    popMessageNumber: 0,
    /** What the service answered since the panel was opened; nothing until then. */
    notifies: undefined as NotificationRow[] | undefined,
    hasFailed: false,
  },
  { notifies: observableRef },
)

/** Opens or closes the panel; with true it only closes, with false it only opens. */
export function toggleNotification(close = root.notification): void {
  if (root.notification !== close) return
  root.notification = !close
  if (close) return
  // Rows of the last time would move beneath a finger once those decided since are gone.
  messages.notifies = undefined
  void loadMessages()
}

export async function loadMessages(): Promise<void> {
  const { holder } = authorization
  try {
    messages.hasFailed = false
    const { data } = await resource(ExtNotificationEvent).getNotifications()
    if (holder !== authorization.holder) return
    messages.notifies = data
  } catch {
    messages.hasFailed = true // the panel says so
  }
  await countMessages()
}

/** A number that can't be read shows as none; it is asked for again on the next page. */
async function countMessages(): Promise<void> {
  messages.popMessageNumber = await resource(ExtNotificationEvent)
    .getMessageNumber()
    .then(({ countMsg }) => countMsg || 0)
    .catch(() => 0)
}

/** Counts again for whoever comes back to an open page. On a weak line the number that he has left stays. */
export async function recountMessages(): Promise<void> {
  const { path } = ExtNotificationEvent.getMessageNumber
  const reply = await readAside<{ countMsg: number }>(path).catch(() => undefined)
  if (reply) messages.popMessageNumber = reply.countMsg
}

/** Leads to what a notification is about. It counts as read once that page has opened. */
export function goTo({ noti_goto, NotificationTarget }: NotificationRow): void {
  const mark = () => void markRead(NotificationTarget)
  if (noti_goto) visit(noti_goto, mark)
  else mark()
}

async function markRead(target: NotificationRow['NotificationTarget']) {
  try {
    await resource(ExtendedNotificationTarget).updateIfClicked(target)
    await countMessages()
  } catch (failure) {
    notyHelper.displayError(failure, t)
  }
}

export async function clearMessages(): Promise<void> {
  try {
    await resource(ExtendedNotificationTarget).clearAll()
    toggleNotification(true)
    messages.notifies = undefined
    await countMessages()
  } catch (failure) {
    notyHelper.displayError(failure, t)
  }
}

events.on('kvNotification.toggleNotification', toggleNotification)
events.on('kvNotyPopMessage.togglePopMessageNumber', () => void countMessages())
events.on('signedOut', () => Object.assign(messages, { popMessageNumber: 0, notifies: undefined, hasFailed: false }))
