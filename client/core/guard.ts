import { events } from './events.ts'
import { authorization, HttpFailure } from './http.ts'
import { logout } from './logout.ts'
import { modalHelper } from './modals.ts'
import { root } from './root.ts'
import { claimEntry, route } from './router.ts'
import { checkSession } from './session.ts'
import { settleEntries } from './settleEntries.ts'
import { loadSidebar, showStoredSidebar } from './sidebar.ts'
import { localDBService } from './localDBService.ts'
import { hasOwnStation, isAtStation, leaveStation } from './station.ts'
import { tellOtherCompany } from './tellOtherCompany.ts'

const publicPages = [
  'LoginView',
  'CompanyRegistrationView',
  'UserRegistrationView',
  'ResetUserPasswordView',
  'SetUserPasswordView',
  'ConfirmEmailChangeView',
  'SupportLogin',
]

/** Pages that open without a sign-in. */
export const isPublicPage = (page: string): boolean => page.startsWith('support/') || publicPages.includes(page)

/**
 * Runs beside each new screen and never holds it up: sends users without a session to the login page
 * and keeps navigation, company name and message badge up to date for the others.
 */
export async function onRouteChangeStart(): Promise<void> {
  root.preventInjector = runsOffline(route.page)
  events.emit('endLoading')
  modalHelper.close()
  if (!isAtStation()) leaveStation()
  if (isPublicPage(route.page)) return
  const { entry } = route
  // An app that starts without a connection goes on with what it holds; only a screen that needs more asks to retry.
  if (navigator.onLine === false && !hasOwnStation() && (await localDBService.getRefreshToken().catch(() => null))) {
    claimEntry()
    await showStoredSidebar()
    return showCompanyName()
  }
  // Whoever must sign in again, right at the start, reads at which company.
  if (!root.compName && !isAtStation()) void showCompanyName()
  try {
    if (!(await checkSession())) return await logout()
  } catch (failure) {
    if (!(failure instanceof HttpFailure)) throw failure
    return showStoredSidebar()
  }
  if (!root.isStation && route.entry === entry) claimEntry()
  // Another company's user may be signed in on this computer by now.
  if (root.isStation) return authorization.holder.endsWith(':') ? undefined : showStoredSidebar()
  // Who has signed out meanwhile needn't know.
  void tellOtherCompany().catch(() => undefined)
  void settleEntries()
  setTimeout(() => route.entry === entry && events.emit('kvNotyPopMessage.togglePopMessageNumber'), 1000)
  await Promise.all([loadSidebar(), showCompanyName()])
}

/**
 * The main page, the menus, clock stations and phones that clock at them go on without the service: the frame's own calls,
 * which may fail before the screen has opened, must not stop them with a question.
 */
const runsOffline = (page: string) => /^(MainView$|core\/MenuView$|hr\/TimeAttendanceQR)/.test(page)

async function showCompanyName(): Promise<void> {
  // A name that can't be read leaves the one on screen.
  const own = await localDBService.getOwnCompany().catch(() => ({ text: root.compName, currency: root.currency }))
  Object.assign(root, { compName: own?.text ?? '', currency: own?.currency ?? 'RM' })
}
