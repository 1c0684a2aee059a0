import { StationSignIn, type TokenReply } from '../../common/actions/access/stationSignIn.ts'
import { authorization, exchange, HttpFailure, isUnreachable } from './http.ts'
import { localDBService } from './localDBService.ts'
import { root } from './root.ts'
import { route } from './router.ts'
import { companyOf } from './store/sessionRecords.ts'
import { findToken, keepTokens, type TokenPlace } from './tokens.ts'
import { type HeldLock, holdLock } from './windowLock.ts'

/** A page where employees clock. An app has one window, so its station needs no sign-in of its own. */
export const isStationPage = (page: string): boolean =>
  !root.isDeviceShell && page.startsWith('hr/TimeAttendanceQRStation')

/** Whether this tab shows a clock station. */
export const isAtStation = (): boolean => isStationPage(route.page)

/** The place of this window's station, so that it is the same after a reload. */
const mark = 'station'

/** Whether this window shows a station with a sign-in of its own. */
export const hasOwnStation = (): boolean => Boolean(sessionStorage.getItem(mark))

/**
 * Lets this window's calls go under the sign-in of its station, which belongs to the company that opened it, whoever
 * signs in or out in other tabs. `findUser` tells whether a user is signed in who may open one. False when there is
 * neither. A station whose sign-in is over goes on and keeps its clocks.
 */
export async function findStation(findUser: () => Promise<boolean>): Promise<boolean> {
  const known = sessionStorage.getItem(mark)
  if (known && root.isStation) return true
  if (known) return resume(known)
  if (await findUser()) return open()
  // Its computer was started again, after its user had logged out.
  const last = await localDBService.getLastStation()
  return last ? resume(last) : false
}

/** A new token for the station after one was refused; false when its sign-in is over. */
export async function renewStation(refused: string, findUser: (refused: string) => Promise<boolean>): Promise<boolean> {
  const name = sessionStorage.getItem(mark)
  if (!name) return (await findUser(refused)) && open()
  const place = placeOf(name)
  const token = (await findToken(place, refused)) ?? (await signInByUser(name))
  if (token) carry(token, place.issuer)
  return Boolean(token)
}

/** Ends the station of this window, if it had one. */
export function leaveStation(): void {
  const name = sessionStorage.getItem(mark)
  if (!name) return
  sessionStorage.removeItem(mark)
  root.isStation = false
  Object.assign(authorization, { header: '', holder: authorization.holder.replace(/^\d+:$/, '') })
  void endUnlessShown(name).catch(() => undefined)
}

/** Signs this computer's last station out, unless a window still shows it: the computer may be about to be given away. */
export async function forgetStation(): Promise<void> {
  const last = await localDBService.getLastStation()
  if (last) await endUnlessShown(last)
}

/** Held while this window shows a station: the sign-in that all windows of a company's station share ends with the last. */
let held: HeldLock | undefined

function hold(name: string) {
  sessionStorage.setItem(mark, name)
  held ??= holdLock(name)
}

async function endUnlessShown(name: string) {
  const left = held
  held = undefined
  left?.release()
  await left?.ended
  if (!navigator.locks) return end(name)
  await navigator.locks.request(name, { ifAvailable: true }, (isFree) => (isFree ? end(name) : undefined))
}

async function end(name: string) {
  const { bearerToken } = await localDBService.getBearerToken(name)
  const { issuer: host } = readName(name)
  if ((await localDBService.getLastStation()) === name) await localDBService.setLastStation('')
  await localDBService.deleteUserData(name)
  if (bearerToken) await exchange({ method: 'GET', path: '/Logout', host }, { Authorization: `Bearer ${bearerToken}` })
}

/** Gives the station that the signed-in user opens its own sign-in. Whoever may not open one goes on as himself. */
async function open(): Promise<true> {
  const { holder, issuer, header } = authorization
  const company = companyOf(holder || header.replace('Bearer ', ''))
  const name = nameOf(issuer, company)
  try {
    const reply = await askForStation(issuer, header)
    const token = await keep(name, reply)
    hold(name)
    root.isStation = true
    carry(token, issuer)
  } catch (failure) {
    // Without the service it goes on under its user's sign-in, until that is renewed.
    if (!(failure instanceof HttpFailure)) throw failure
  }
  return true
}

async function resume(name: string): Promise<true> {
  hold(name)
  const { issuer, company } = readName(name)
  authorization.holder = (await findColleague(name))?.holder ?? `${company}:`
  Object.assign(root, { isStation: true, compName: (await localDBService.getSignIn(name))?.company ?? '' })
  const { bearerToken } = await localDBService.getBearerToken(name)
  // One that has run out is renewed by the first call.
  carry(bearerToken ?? `${company}:`, issuer)
  return true
}

/** The station's company has somebody signed in on this computer: the next station user opens it again. */
async function signInByUser(name: string): Promise<string | undefined> {
  const { issuer } = readName(name)
  const isOwn = async () => Boolean(await findColleague(name))
  try {
    const user = (await isOwn()) && (await findToken({ name: '', isOwn, issuer }))
    return user ? await keep(name, await askForStation(issuer, `Bearer ${user}`)) : undefined
  } catch (failure) {
    if (isUnreachable(failure)) throw failure
    return undefined
  }
}

/** The sign-in of this computer's user, if he belongs to the station's company. */
async function findColleague(name: string) {
  const { issuer, company } = readName(name)
  const user = await localDBService.getSignIn()
  return user?.issuer === issuer && companyOf(user.holder) === company ? user : undefined
}

/** Keeps a station's new sign-in, and answers the token that its calls carry. */
async function keep(name: string, reply: TokenReply): Promise<string> {
  const { issuer, company } = readName(name)
  await localDBService.setSignIn({ issuer, holder: `${company}:`, company: reply.company_name }, name)
  await localDBService.setLastStation(name)
  root.compName = reply.company_name ?? root.compName
  return keepTokens(name, company, reply)
}

const askForStation = (host: string | undefined, Authorization: string) => {
  const { method, path } = StationSignIn.open
  return exchange({ method, path, host }, { Authorization }) as Promise<TokenReply>
}

const placeOf = (name: string): TokenPlace => ({
  name,
  issuer: readName(name).issuer,
  isOwn: () => Promise.resolve(sessionStorage.getItem(mark) === name),
})

/** A station's place tells its server and company, also once its sign-in is gone. */
const nameOf = (issuer: string, company: number) => `station ${issuer} ${company} `

function readName(name: string) {
  const [, issuer = '', company] = name.split(' ')
  return { issuer, company: Number(company) }
}

const carry = (token: string, issuer = '') => Object.assign(authorization, { header: `Bearer ${token}`, issuer })
