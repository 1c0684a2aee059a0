import { configure } from 'mobx'
import { deviceShell } from '../device/deviceShell.ts'
import { handTexts } from '../device/deviceTexts.ts'
import { onConnectivityChange } from './onConnectivityChange.ts'
import { events } from './events.ts'
import { failurePolicy } from './failurePolicy.ts'
import { onRouteChangeStart, isPublicPage } from './guard.ts'
import { installPolicy } from './http.ts'
import { preload } from './registry.ts'
import { root } from './root.ts'
import { findAddress, route, startRouter } from './router.ts'
import { followSignIn, lookForSession, renewSession, signedOut } from './session.ts'
import { followTabs } from './tabs.ts'
import { takeNewVersions } from './takeNewVersions.ts'
import { applyLanguage, commonParts, loadParts, t } from './translations.ts'

/** Sets up everything that outlives the single screen, then enters the route of the address. */
export async function startCore(): Promise<void> {
  configure({ enforceActions: 'never' })
  Object.assign(root, { isDeviceShell: deviceShell.isDeviceShellApp(), ...platformOf(navigator.userAgent) })
  handTexts(t)
  installPolicy(failurePolicy, renewSession)
  for (const type of ['online', 'offline']) window.addEventListener(type, onConnectivityChange)
  events.on('routeChanged', () => void onRouteChangeStart())
  followTabs(() => followSignIn(isPublicPage(route.page)))
  // A phone is seldom signed out: its first page and the texts are fetched while its store is opened.
  if (root.isDeviceShell) prepareFirstPage()
  await Promise.all([lookForSession(), applyLanguage()])
  // Without a session nobody waits for a page that he may not see, nor for texts that the login page does without.
  if (signedOut.isCertain && !isPublicPage(findAddress()?.page ?? '')) history.replaceState(null, '', '#/Login')
  prepareFirstPage()
  startRouter()
  void deviceShell.start()
  takeNewVersions()
}

function prepareFirstPage() {
  const { page = '', screen = '' } = findAddress() ?? {}
  void loadParts(...(signedOut.isCertain ? ['App'] : [...commonParts, 'Frame', 'Main']))
  preload(page, screen)
}

/** A Linux desktop is no phone, whatever processor it names. */
export function platformOf(userAgent: string): { iOS: boolean; Android: boolean } {
  const iOS = /iPad|iPhone|iPod/i.test(userAgent)
  return { iOS, Android: !iOS && /Android/i.test(userAgent) }
}
