import { config } from './config.ts'
import { authorization, exchange, HttpFailure, underPolicy } from './http.ts'
import { restoreSession } from './restoreSession.ts'
import { root } from './root.ts'
import { store } from './store.ts'

export interface TokenReply {
  access_token: string
  refresh_token: string
  /** Seconds that the access token is good for. */
  expires_in: number
  /** Proves this device when it reads or writes its backup; phones get one at sign-in. */
  device_secret?: string
}

/** Whether the device holds nothing that could be a session; the login page then needn't ask. */
export const signedOut = { isCertain: false }

/** Looks at what the device holds, without asking the service. */
export async function lookForSession(): Promise<void> {
  const [{ result }, refresh] = await Promise.all([store.getBearerToken(), store.getRefreshToken().catch(() => null)])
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
  const { result, bearerToken } = await store.getBearerToken()
  if (result && bearerToken) return carry(bearerToken)
  if (await renewSession()) return true
  const restored = await restoreSession()
  return restored ? carry(restored) : false
}

/** Keeps the tokens of a sign-in or a renewal and lets requests carry them. */
export async function keepSession(company: number | string, reply: TokenReply): Promise<void> {
  if (!reply?.access_token) throw new Error('The server sent an unexpected answer.')
  signedOut.isCertain = false
  const token = `${company}:${reply.access_token}`
  await store.saveBearerToken(token, reply.expires_in)
  await store.setRefreshToken(`${company}:${reply.refresh_token}`)
  carry(token)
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
  const stored = await store.getBearerToken()
  // Another tab was faster.
  if (stored.result && stored.bearerToken && `Bearer ${stored.bearerToken}` !== refused)
    return carry(stored.bearerToken)
  const refresh = await store.getRefreshToken().catch(() => null)
  if (!refresh) return false
  const company = refresh.slice(0, refresh.indexOf(':'))
  const body = new URLSearchParams({
    client_id: company,
    client_secret: 'null',
    grant_type: 'refresh_token',
    refresh_token: refresh,
  }).toString()
  try {
    const reply = await exchange({
      method: 'POST',
      path: '/oauth/token',
      body,
      contentType: 'application/x-www-form-urlencoded',
    })
    await keepSession(company, reply as TokenReply)
    return true
  } catch (failure) {
    const isRefused = failure instanceof HttpFailure && failure.status >= 400 && failure.status < 500
    if (isRefused) return false
    throw failure
  }
}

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
