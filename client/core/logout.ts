import { events } from './events.ts'
import { authorization, exchange } from './http.ts'
import { notyHelper } from './notices.ts'
import { root } from './root.ts'
import { redirect } from './router.ts'
import { signedOut } from './session.ts'
import { store } from './store.ts'
import { t } from './translations.ts'

/** Ends the session here and at the service and opens the login page. The message is a translation key. */
export function logout(message = ''): Promise<void> {
  leaving ??= leave(message).finally(() => {
    leaving = undefined
  })
  return leaving
}
// Several screens may find the session gone at the same moment.
let leaving: Promise<void> | undefined

async function leave(message: string): Promise<void> {
  if (message) notyHelper.notify(t(message), 'warning')
  await forgetUser()
  events.emit('kvSidebar.closeSidebar')
  redirect('/Login')
}

/** Ends the session and forgets what this device holds of its user, so that nothing is left to the next one. */
export async function forgetUser(): Promise<void> {
  closeAtService().catch(() => undefined)
  // Whatever the device or the service answers, the user gets out.
  await Promise.allSettled([
    store.deleteUserData(),
    store.removeLocalMenus(),
    store.removeLocalSidebar(),
    store.removeRoutes(),
  ])
  if (root.isDeviceShell) {
    await store
      .setRealtimeStorage({ bt: null, mset: null, localMenus: null })
      .then((kept) => store.setLocalForKeyChain(kept, true))
      .catch(() => undefined)
  }
  signedOut.isCertain = !root.isDeviceShell
  root.sideMenus = []
  root.compName = ''
}

/** The request carries the session that it ends; nothing carries it afterwards. */
async function closeAtService(): Promise<void> {
  const { header } = authorization
  authorization.header = ''
  if (header) await exchange({ method: 'GET', path: '/Logout' }, { Authorization: header })
}
