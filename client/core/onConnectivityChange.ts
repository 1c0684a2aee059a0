import { notyHelper } from './notices.ts'
import { t } from './translations.ts'

/** Tells the user when the connection is lost and when it is back; an event that is out of date tells nothing. */
export function onConnectivityChange({ type }: Event): void {
  const isOnline = navigator.onLine
  if (isOnline !== (type === 'online')) return
  notyHelper.notify(
    t(isOnline ? 'You`re connected to the internet again.' : 'It seems like you lost internet connection.'),
    isOnline ? 'success' : 'error',
    { modal: false, layout: 'topCenter', timeout: isOnline && 3000, icon: isOnline ? 'online' : 'offline' },
  )
}
