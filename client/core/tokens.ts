import type { TokenReply } from '../../common/actions/access/stationSignIn.ts'
import { companyTime } from '../device/companyTime.ts'
import { config } from './config.ts'
import { exchange, HttpFailure } from './http.ts'
import { localDBService } from './localDBService.ts'
import { root } from './root.ts'

/** Where a sign-in's tokens lie on the device. */
export interface TokenPlace {
  /** Stands before the keys of its records; empty for the user's, which all tabs share. */
  name: string
  /** Whether what lies there now is still this tab's. */
  isOwn: () => Promise<boolean>
  /** Server that issued them; the one in use when absent. */
  issuer?: string
}

/** Sends a grant to the token endpoint. An answer without a token counts as a failure. */
export async function askForTokens(
  grant: Record<string, string>,
  host?: string,
  patience?: number,
): Promise<TokenReply> {
  const reply = (await exchange({
    method: 'POST',
    path: '/oauth/token',
    body: new URLSearchParams(grant).toString(),
    contentType: 'application/x-www-form-urlencoded',
    host,
    patience,
  })) as TokenReply | undefined
  if (!reply?.access_token) throw new Error('The server sent an unexpected answer.')
  return reply
}

/** Keeps new tokens and answers the one that requests carry. */
export async function keepTokens(place: string, company: number | string, reply: TokenReply): Promise<string> {
  const token = `${company}:${reply.access_token}`
  await localDBService.saveBearerToken(token, reply.expires_in, place)
  await localDBService.setRefreshToken(`${company}:${reply.refresh_token}`, place)
  if (!place) companyTime.learn(reply.company_time_zone)
  const { company_name: compName, company_currency: currency = root.currency } = reply
  if (compName) {
    await localDBService.renameCompany(Number(company), compName, currency)
    // A till may stay open on its page all day.
    if (!place) Object.assign(root, { compName, currency })
  }
  return token
}

/** Milliseconds. Every call waits for the renewal, also a save that is begun after it. */
const renewalPatience = 30_000

/**
 * The token of a place, exchanged for a new one if it has run out or was refused; nothing when the sign-in is over. One
 * exchange serves all calls and tabs that ask at the same time.
 */
export function findToken(place: TokenPlace, refused = ''): Promise<string | undefined> {
  const coming = renewing.get(place.name) ?? alone(place.name, () => renew(place, refused))
  renewing.set(place.name, coming)
  return coming.finally(() => renewing.delete(place.name))
}
const renewing = new Map<string, Promise<string | undefined>>()

async function renew({ name, isOwn, issuer }: TokenPlace, refused: string): Promise<string | undefined> {
  const stored = await localDBService.getBearerToken(name)
  const refresh = await localDBService.getRefreshToken(name)
  if (!(await isOwn())) return undefined
  // Another tab was faster.
  if (stored.result && stored.bearerToken && `Bearer ${stored.bearerToken}` !== refused) return stored.bearerToken
  if (!refresh) return undefined
  const company = refresh.slice(0, refresh.indexOf(':'))
  const isStillStored = async () =>
    (await localDBService.getRefreshToken(name))?.split(':')[0] === company && (await isOwn())
  try {
    const reply = await askForTokens(
      { client_id: company, client_secret: 'null', grant_type: 'refresh_token', refresh_token: refresh },
      issuer ?? config.apiHost,
      renewalPatience,
    )
    // Whoever has logged out meanwhile stays out.
    return (await isStillStored()) ? await keepTokens(name, company, reply) : undefined
  } catch (failure) {
    // A service that is only busy (408, 429) has ended no sign-in, and neither has a hotel's page that asks for another.
    const isRefused = failure instanceof HttpFailure && failure.data && [400, 401, 403].includes(failure.status)
    if (isRefused) return undefined
    throw failure
  }
}

/**
 * Browsers offer locks over all tabs on secure addresses only; elsewhere a replaced refresh token still serves the
 * slower tab.
 */
const alone = <T>(name: string, work: () => Promise<T>): Promise<T> =>
  // The lock's own type loses the promise's value.
  navigator.locks ? (navigator.locks.request(`kestrova.session${name}`, work) as Promise<T>) : work()
