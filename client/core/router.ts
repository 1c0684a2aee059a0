import { observable, observableRef } from 'mobx'
import { matchRoute } from '../../common/routes/matchRoute.ts'
import type { RouteEntry } from '../../common/routes/routes.ts'
import { events } from './events.ts'
import { companyInUse } from './http.ts'
import { closeTopLayer } from './layers.ts'
import { giveUpChanges, hasChanges, isHeldBySave, mayLeave } from './leaving.ts'
import { modalHelper } from './modals.ts'

/** The route in force. Pages may follow its fields; screens get them in their context. */
export const route = observable(
  {
    /** Location path as it stands in the address, without the query. */
    path: '',
    /** Named path segments and query values, all texts. */
    params: {} as Readonly<Record<string, string>>,
    /** Names of the path segments among `params`. */
    keys: [] as readonly string[],
    /** Page to show, relative to "partials/". */
    page: '',
    /** Name of the screen behind it. */
    screen: '',
    /** Counts the entries, so that the same path entered again is built afresh. */
    entry: 0,
  },
  { params: observableRef, keys: observableRef },
)

/** Goes to a location path for the user; a screen with unsaved work asks him first. */
export function redirect(path: string): void {
  if (isShown(path) || mayLeave(entryOf(path), (exit = path) => moveTo(exit))) moveTo(path)
}

/** Goes to a location path without a question; side bar, notification panel and modal pages close. */
export function moveTo(path: string): void {
  // The browser's own report of the new address must not ask either.
  if (!isShown(path)) giveUpChanges()
  events.emit('kvSidebar.closeSidebar')
  events.emit('kvNotification.toggleNotification', true)
  modalHelper.close()
  location.hash = path
}

/** Runs what ends at one certain page, such as logging out, once nothing unsaved stands in its way. */
export function leaveFor(path: string, leave: () => void): void {
  if (mayLeave(entryOf(path), () => leave())) leave()
}

/** Goes to a certain page, also when it is shown already; `opened` runs once it has been entered. */
export function visit(path: string, opened: () => void): void {
  leaveFor(path, () => {
    const stop = events.on('routeChanged', () => {
      stop()
      opened()
    })
    const isAgain = isShown(path)
    moveTo(path)
    if (isAgain) reload()
  })
}

const entryOf = (path: string) => matchRoute(path.replace(/\?.*/s, ''))?.entry
const isShown = (path: string) => location.hash === `#${path}`

/** Goes to a location path in place of the current one, so that "back" skips it. */
export function replace(path: string): void {
  history.replaceState(history.state, '', `#${path}`)
  enter()
}

/** Enters the current route again with a new screen. */
export function reload(): void {
  enter()
}

/** Enters the route of the address and follows the address from then on. */
export function startRouter(): void {
  window.addEventListener('hashchange', follow)
  // Closing the tab and F5 are the browser's to ask about.
  window.addEventListener('beforeunload', (event) => hasChanges() && event.preventDefault())
  enter()
}

/** Page and screen of the address, before its route is entered. */
export const findAddress = (): RouteEntry | undefined => matchRoute(readAddress().path || '/')?.entry

function readAddress() {
  const [path = '', query = ''] = location.hash.slice(1).split(/\?(.*)/s)
  return { path, query }
}

/** Kept with each of the browser's entries: its place among them, and whose it is. A new address has none yet. */
type Place = { at: number; company?: string } | null

/** The entry on screen. */
let shown = { address: '', at: 0 }

/**
 * The browser has changed the address already. "Back" closes what lies over the page; a page that stays, for that or for
 * unsaved work, gets its address back by a step the other way, so that no entry is lost.
 */
function follow(): void {
  const place = history.state as Place
  const at = place?.at ?? shown.at + 1
  const way = at - shown.at
  if (!way && location.hash === shown.address) return
  if (!place) history.replaceState({ at }, '')
  const next = entryOf(readAddress().path || '/') ?? entryOf('/Login')
  const isFree =
    !isHeldBySave() && !(place && closeTopLayer()) && mayLeave(next, (exit) => (exit ? moveTo(exit) : history.go(way)))
  if (isFree) enter()
  else if (way) history.go(-way)
}

/**
 * Says that the company in use is that of the entry on screen. The numbers in an address are one company's: in another's
 * hands its entries lead to the main page.
 */
export function claimEntry(): void {
  const company = companyInUse()
  const place = history.state as Place
  if (!company || place?.company === company) return
  if (place?.company) enter()
  else history.replaceState({ ...place, company }, '')
}

function enter(): void {
  const place = history.state as Place
  if (place?.company && companyInUse() && place.company !== companyInUse())
    history.replaceState({ at: place.at }, '', '#/')
  const { path, query } = readAddress()
  if (!path) return replace('/')
  const found = matchRoute(path)
  if (!found) return replace('/Login')
  if (path.length > 1 && path.endsWith('/')) return replace(path.slice(0, -1) + (query && `?${query}`))
  shown = { address: location.hash, at: place?.at ?? 0 }
  history.replaceState({ ...(history.state as Place), at: shown.at }, '', shown.address)
  const params = { ...Object.fromEntries(new URLSearchParams(query)), ...found.params }
  const { page, screen } = found.entry
  Object.assign(route, { path, params, keys: found.keys, page, screen, entry: route.entry + 1 })
  events.emit('routeChanged', path)
}
