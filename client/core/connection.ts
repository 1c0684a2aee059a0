import { notyHelper } from './notices.ts'
import { t } from './translations.ts'

/** Tells the user when the connection is lost and when it is back. */
export function watchConnection(): void {
  window.addEventListener('offline', () => {
    if (navigator.onLine) return
    notyHelper.notify(t('It seems like you lost internet connection.'), 'error', {
      modal: false,
      layout: 'topCenter',
      timeout: false,
      icon: 'offline',
    })
  })
  window.addEventListener('online', () => {
    if (!navigator.onLine) return
    notyHelper.notify(t('You`re connected to the internet again.'), 'success', {
      modal: false,
      layout: 'topCenter',
      icon: 'online',
    })
  })
}
