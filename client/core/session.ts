import { config } from './config.ts'
import { events } from './events.ts'
import { giveUpChanges } from './leaving.ts'
import { authorization, exchange, HttpFailure, underPolicy } from './http.ts'
import { restoreSession } from './restoreSession.ts'
import { root } from './root.ts'
import { localDBService } from './localDBService.ts'

export interface TokenReply {
  access_token: string
  refresh_token: string
  /** Seconds that the access token is good for. */
  expires_in: number
  /** As the company is called now. */
  company_name?: string
  /** Proves this device when it reads or writes its backup; phones get one at sign-in. */
  device_secret?: string
}

/** Whether the device holds nothing that could be a session; the login page then needn't ask. */
export const signedOut = { isCertain: false }

/** Looks at what the device holds, without asking the service. */
export async function lookForSession(): Promise<void> {
  const [{ result }, refresh] = await Promise.all([
    localDBService.getBearerToken(),
    localDBService.getRefreshToken().catch(() => null),
  ])
  signedOut.isCertain = !result && !refresh && !root.isDeviceShell
}

/**
 * True when the user is signed in; requests then carry the session. One that has run out is renewed without a word.
 * Rejects when nobody can tell, because the service doesn't answer.
 */
export function checkSession(): Promise<boolean> {
  checking ??= underPolicy(findSession).finally(() => {
    checking = undefined
  })
  return checking
}
let checking: Promise<boolean> | undefined

async function findSession(): Promise<boolean> {
  const { result, bearerToken } = await localDBService.getBearerToken()
  if (!(await isForThisTab())) return false
  if (result && bearerToken) return carry(bearerToken)
  if (await renewSession()) return true
  const restored = await restoreSession()
  return restored ? carry(restored) : false
}

/**
 * Whether this tab may use the stored tokens. They go to no other server than their issuer. When somebody else has signed
 * in meanwhile, nothing on this tab is his: it starts afresh.
 */
async function isForThisTab(): Promise<boolean> {
  const { issuer = config.apiHost, holder } = (await localDBService.getSignIn()) ?? {}
  if (issuer !== config.apiHost) return false
  if (!holder) return true
  authorization.holder ||= holder
  if (holder === authorization.holder) return true
  giveUpChanges()
  history.replaceState(null, '', '#/')
  location.reload()
  // No false: whoever hears that logs out, and would end the other's sign-in.
  throw new HttpFailure(401, 'Session expired. Please re-login.', undefined, { method: 'POST', path: '/oauth/token' })
}

/** Keeps the tokens of a user's sign-in and lets requests carry them. */
export async function keepSession(company: number | string, reply: TokenReply, login = ''): Promise<void> {
  await localDBService.deleteUserData()
  const holder = `${company}:${login.trim().toLowerCase()}`
  // A sign-in that has run out was never logged out of.
  if (authorization.holder && authorization.holder !== holder) await forgetTraces()
  await localDBService.setSignIn({ issuer: config.apiHost, holder })
  authorization.holder = holder
  await keepTokens(company, reply)
}

/** Forgets what the device and the screens remember of a user. What the device fails to remove holds nobody up. */
export async function forgetTraces(): Promise<void> {
  events.emit('signedOut')
  await Promise.allSettled([
    localDBService.deleteUserData(),
    localDBService.removeLocalMenus(),
    localDBService.removeLocalSidebar(),
    localDBService.removeRoutes(),
  ])
  Object.assign(root, { sideMenus: [], compName: '', pageBack: {}, viewParams: {} })
}

async function keepTokens(company: number | string, reply: TokenReply) {
  signedOut.isCertain = false
  const token = `${company}:${reply.access_token}`
  await localDBService.saveBearerToken(token, reply.expires_in)
  await localDBService.setRefreshToken(`${company}:${reply.refresh_token}`)
  if (reply.company_name) await localDBService.renameCompany(Number(company), reply.company_name)
  carry(token)
}

/** Sends a grant to the token endpoint. An answer without a token counts as a failure. */
export async function askForTokens(grant: Record<string, string>): Promise<TokenReply> {
  const reply = (await exchange({
    method: 'POST',
    path: '/oauth/token',
    body: new URLSearchParams(grant).toString(),
    contentType: 'application/x-www-form-urlencoded',
  })) as TokenReply | undefined
  if (!reply?.access_token) throw new Error('The server sent an unexpected answer.')
  return reply
}

/** Exchanges the refresh token for a new session; one exchange serves all calls and tabs that ask at the same time. */
export function renewSession(refused = ''): Promise<boolean> {
  renewing ??= alone(() => renew(refused)).finally(() => {
    renewing = undefined
  })
  return renewing
}
let renewing: Promise<boolean> | undefined

async function renew(refused: string): Promise<boolean> {
  const stored = await localDBService.getBearerToken()
  const refresh = await localDBService.getRefreshToken().catch(() => null)
  if (!(await isForThisTab())) return false
  // Another tab was faster.
  if (stored.result && stored.bearerToken && `Bearer ${stored.bearerToken}` !== refused)
    return carry(stored.bearerToken)
  if (!refresh) return false
  const company = refresh.slice(0, refresh.indexOf(':'))
  try {
    const reply = await askForTokens({
      client_id: company,
      client_secret: 'null',
      grant_type: 'refresh_token',
      refresh_token: refresh,
    })
    // Who has logged out meanwhile stays out.
    if (!(await isStillStored(refresh))) return false
    await keepTokens(company, reply)
    return true
  } catch (failure) {
    // A service that is only busy (408, 429) has ended no sign-in.
    const isRefused = failure instanceof HttpFailure && [400, 401, 403].includes(failure.status)
    if (isRefused) return false
    throw failure
  }
}

const isStillStored = async (refresh: string) =>
  (await localDBService.getRefreshToken())?.split(':')[0] === refresh.split(':')[0] && (await isForThisTab())

function carry(token: string): true {
  Object.assign(authorization, { header: `Bearer ${token}`, issuer: config.apiHost })
  return true
}

/**
 * Browsers offer locks over all tabs on secure addresses only; elsewhere a replaced refresh token still serves the
 * slower tab.
 */
const alone = <T>(work: () => Promise<T>): Promise<T> =>
  // The lock's own type loses the promise's value.
  navigator.locks ? (navigator.locks.request('kestrova.session', work) as Promise<T>) : work()
