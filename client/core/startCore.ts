import { configure } from 'mobx'
import { deviceShell } from '../device/deviceShell.ts'
import { watchConnection } from './connection.ts'
import { events } from './events.ts'
import { failurePolicy } from './failurePolicy.ts'
import { guardRoute, isPublicPage } from './guard.ts'
import { installPolicy } from './http.ts'
import { root } from './root.ts'
import { pageOfAddress, startRouter } from './router.ts'
import { renewSession } from './session.ts'
import { store } from './store.ts'
import { applyLanguage, loadParts, startTranslations } from './translations.ts'

/** Sets up everything that outlives the single screen, then enters the route of the address. */
export async function startCore(): Promise<void> {
  configure({ enforceActions: 'never' })
  Object.assign(root, { isDeviceShell: deviceShell.isDeviceShellApp(), ...platformOf(navigator.userAgent) })
  installPolicy(failurePolicy, renewSession)
  watchConnection()
  events.on('routeChanged', () => void guardRoute())
  await startTranslations()
  const [isSignedOut] = await Promise.all([hasNoSession(), applyLanguage()])
  // Without a session nobody waits for a page that he may not see.
  if (isSignedOut && !isPublicPage(pageOfAddress() ?? 'LoginView')) history.replaceState(null, '', '#/Login')
  const common = loadParts('App', 'Menus', 'HTTPStatusCode', 'SystemMessages', 'UserTutorial')
  startRouter()
  if (root.isDeviceShell) await deviceShell.start()
  await common
}

async function hasNoSession(): Promise<boolean> {
  if (root.isDeviceShell) return false
  const { result } = await store.getBearerToken()
  return !result && !(await store.getRefreshToken().catch(() => null))
}

/** A Linux desktop is no phone, whatever processor it names. */
export function platformOf(userAgent: string): { iOS: boolean; Android: boolean } {
  const iOS = /iPad|iPhone|iPod/i.test(userAgent)
  return { iOS, Android: !iOS && /Android/i.test(userAgent) }
}
