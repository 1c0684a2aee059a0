import type { TokenReply } from '../../common/actions/access/stationSignIn.ts'
import { config } from './config.ts'
import { awaitSignIn, endWait, renewal, toldAsEnded } from './endedSignIn.ts'
import { events } from './events.ts'
import { authorization, HttpFailure, underPolicy } from './http.ts'
import { hasTyped, isGuarded } from './leaving.ts'
import { restoreSession } from './restoreSession.ts'
import { root } from './root.ts'
import { findAddress, moveTo } from './router.ts'
import { localDBService } from './localDBService.ts'
import { findStation, hasOwnStation, isAtStation, isStationPage, renewStation } from './station.ts'
import { unansweredEntries } from './store/unansweredEntries.ts'
import { tellTabs } from './tabs.ts'
import { noteCompany } from './tellOtherCompany.ts'
import { findToken, keepTokens, type TokenPlace } from './tokens.ts'

/** Whether the device holds nothing that could be a session; the login page then needn't ask. */
export const signedOut = { isCertain: false }

/** Looks at what the device holds, without asking the service. */
export async function lookForSession(): Promise<void> {
  const found = await Promise.all([
    localDBService.getBearerToken().then(({ result }) => result),
    localDBService.getRefreshToken(),
    isStationPage(findAddress()?.page ?? '') && localDBService.getLastStation(),
    // The first page is another company's once somebody else has signed in since.
    !hasOwnStation() && isForThisTab().then(() => false),
    // A browser that offers no storage.
  ]).catch(() => [])
  signedOut.isCertain = !found.some(Boolean) && !root.isDeviceShell
}

/**
 * True when the user is signed in; requests then carry the session. One that has run out is renewed without a word.
 * Rejects when nobody can tell, because the service doesn't answer.
 */
export function checkSession(): Promise<boolean> {
  const key = isAtStation() ? 'station' : 'user'
  checking[key] ??= underPolicy(isAtStation() ? () => findStation(findUser) : findSession)
    .catch(goOnUnread)
    .finally(() => {
      checking[key] = undefined
    })
  return checking[key]
}
const checking: Record<'station' | 'user', Promise<boolean> | undefined> = { station: undefined, user: undefined }

/** A store that can't be read ends no session: the tab goes on with what it carries. */
function goOnUnread(failure: unknown): true {
  if (failure instanceof HttpFailure) throw failure
  if (authorization.header) return true
  moveTo('/Login')
  throw toldAsEnded()
}

async function findSession(): Promise<boolean> {
  return (await findUser()) || regain()
}

async function findUser(refused = ''): Promise<boolean> {
  const { result, bearerToken } = await localDBService.getBearerToken()
  if (!(await isForThisTab())) return false
  if (result && bearerToken && `Bearer ${bearerToken}` !== refused) return carry(bearerToken)
  const token = (await findToken(user, refused)) ?? (await restoreSession())
  return token ? carry(token) : false
}

/** A new session in place of a refused one; false when there is none to be had. */
export async function renewSession(refused = ''): Promise<boolean> {
  try {
    if (isAtStation()) return await renewStation(refused, findUser)
    const token = await findToken(user, refused)
    return token ? carry(token) : await regain()
  } catch (failure) {
    // What can't be read now is tried again, as a service that doesn't answer.
    throw failure instanceof HttpFailure ? failure : new HttpFailure(-1, '', undefined, renewal)
  }
}

/**
 * The user is signed in no more. What he has typed is hidden until he has signed in again, which is answered by true, or
 * gives it up.
 */
async function regain(): Promise<boolean> {
  if (hasTyped() || isGuarded()) {
    if (await awaitSignIn()) return true
  } else {
    if (!(await isTaken())) return false
    await leaveTab()
  }
  // No false: whoever hears that logs out, and would end the sign-in of somebody else.
  throw toldAsEnded()
}

/** Nothing on this tab belongs to whoever is signed in now: it starts afresh. */
async function leaveTab(): Promise<void> {
  const isOthers = await isTaken().catch(() => false)
  Object.assign(authorization, { header: '', holder: '' })
  // What is left of a sign-in that the service has ended would be tried again at the sign-in page.
  if (isOthers) forgetOnScreen()
  else await forgetTraces()
  await lookForSession()
  moveTo('/Login')
}

/** Gives up what was typed before the sign-in ended. */
export async function giveUpTyped(): Promise<void> {
  // A save that is held up keeps the page until it has failed.
  endWait(false)
  await leaveTab()
}

/** Somebody has signed in or out in another tab. Clock stations go on; only their frame forgets the user. */
export async function followSignIn(isPublic: boolean): Promise<void> {
  if (!authorization.holder || isPublic) return
  // Nobody can tell while the service doesn't answer; the next call will.
  const token = await findToken(user).catch(() => 'unknown')
  if (isAtStation()) {
    if (!token) forgetOnScreen()
  } else if (!token) {
    if (hasTyped()) void awaitSignIn()
    else await leaveTab()
  } else if (token !== 'unknown') {
    carry(token)
    endWait(true)
  }
}

/**
 * Whether this tab may use the stored tokens. They go to no other server than their issuer, and to no tab of another
 * user.
 */
async function isForThisTab(): Promise<boolean> {
  const { issuer = config.apiHost, holder } = (await localDBService.getSignIn()) ?? {}
  if (issuer !== config.apiHost || (await isTaken())) return false
  if (holder && !authorization.holder) Object.assign(authorization, { holder, issuer })
  return true
}

/** Whether somebody else than this tab's user is signed in on this device; another server's users are others, too. */
export async function isTaken(): Promise<boolean> {
  const signIn = await localDBService.getSignIn()
  const { holder, issuer } = authorization
  if (!signIn?.holder || !holder || signIn.issuer !== config.apiHost) return false
  return signIn.holder !== holder || signIn.issuer !== issuer
}

const user: TokenPlace = { name: '', isOwn: isForThisTab }

/** Keeps the tokens of a user's sign-in and lets requests carry them. */
export async function keepSession(company: number | string, reply: TokenReply, login = ''): Promise<void> {
  const last = await localDBService.getSignIn().catch(() => null)
  await localDBService.deleteUserData()
  const holder = `${company}:${login.trim().toLowerCase()}`
  // A sign-in that has run out was never logged out of, nor was that of another tab.
  if (authorization.holder && authorization.holder !== holder) await forgetTraces()
  else if (last && last.holder !== holder) await forgetOnDevice()
  await localDBService.setSignIn({ issuer: config.apiHost, holder })
  Object.assign(authorization, { holder, issuer: config.apiHost })
  noteCompany()
  signedOut.isCertain = false
  carry(await keepTokens('', company, reply))
  tellTabs()
}

/** Forgets what the device and the screens remember of a user. What the device fails to remove holds nobody up. */
export async function forgetTraces(): Promise<void> {
  forgetOnScreen()
  await forgetOnDevice()
}

async function forgetOnDevice(): Promise<void> {
  await Promise.allSettled([
    localDBService.deleteUserData(),
    localDBService.removeLocalMenus(),
    localDBService.removeLocalSidebar(),
    localDBService.removeRoutes(),
    unansweredEntries.forgetContents(),
  ])
}

/** Forgets a user whose place on this device somebody else has taken: only this tab is his. */
export function forgetOnScreen(): void {
  events.emit('signedOut')
  Object.assign(root, { sideMenus: [], pageBack: {}, viewParams: {}, ClaimMemoData: undefined })
  if (!root.isStation) root.compName = ''
}

function carry(token: string): true {
  Object.assign(authorization, { header: `Bearer ${token}`, issuer: config.apiHost })
  return true
}
