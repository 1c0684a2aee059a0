import { authorization, exchange } from './http.ts'
import { notyHelper } from './notices.ts'
import { root } from './root.ts'
import { moveTo } from './router.ts'
import { forgetOnScreen, forgetTraces, isTaken, signedOut } from './session.ts'
import { localDBService } from './localDBService.ts'
import { tellTabs } from './tabs.ts'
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
  moveTo('/Login')
}

/** Ends the session and forgets what this device holds of its user, so that nothing is left to the next one. */
export async function forgetUser(): Promise<void> {
  if (await isTaken().catch(() => false)) {
    const { header, issuer } = authorization
    Object.assign(authorization, { header: '', holder: '' })
    close(header, issuer)
    return forgetOnScreen()
  }
  await closeAtService()
  await forgetTraces()
  tellTabs()
  if (root.isDeviceShell) {
    await localDBService
      .setRealtimeStorage({ bt: null, mset: null, localMenus: null })
      .then((kept) => localDBService.setLocalForKeyChain(kept))
      .catch(() => undefined)
  }
  signedOut.isCertain = !root.isDeviceShell
}

/**
 * Tells the issuer of the stored token, also of one that has run out: its refresh token is still good. Nobody waits for
 * the answer, and nothing carries the session afterwards.
 */
async function closeAtService(): Promise<void> {
  const { header, issuer } = authorization
  Object.assign(authorization, { header: '', holder: '' })
  const [{ bearerToken }, signIn] = await Promise.all([
    localDBService.getBearerToken(),
    localDBService.getSignIn(),
  ]).catch(() => [{ bearerToken: '' }, null] as const)
  if (bearerToken) close(`Bearer ${bearerToken}`, signIn?.issuer)
  else close(header, issuer)
}

function close(Authorization: string, host: string | undefined) {
  if (Authorization) exchange({ method: 'GET', path: '/Logout', host }, { Authorization }).catch(() => undefined)
}
