import { observable, observableRef } from 'mobx'
import { matchRoute } from '../../common/routes/matchRoute.ts'
import type { RouteEntry } from '../../common/routes/routes.ts'
import { events } from './events.ts'
import { modalHelper, modals } from './modals.ts'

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

/** Asked with the route that shall come next; false keeps the current one. */
export type LeaveGuard = (next: RouteEntry) => boolean

const freely: LeaveGuard = () => true
let mayLeave = freely

/** Lets a screen with unsaved work be asked before each change of route. The answer ends that. */
export function guardLeaving(guard: LeaveGuard): () => void {
  mayLeave = guard
  return () => {
    if (mayLeave === guard) mayLeave = freely
  }
}

/** Goes to a location path; side bar, notification panel and modal pages close. */
export function redirect(path: string): void {
  const next = matchRoute(path.replace(/\?.*/s, ''))
  if (next && !mayLeave(next.entry)) return
  events.emit('kvSidebar.closeSidebar')
  events.emit('kvNotification.toggleNotification', true)
  modalHelper.close()
  location.hash = path
}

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
  enter()
}

/** Page and screen of the address, before its route is entered. */
export const findAddress = (): RouteEntry | undefined => matchRoute(readAddress().path || '/')?.entry

function readAddress() {
  const [path = '', query = ''] = location.hash.slice(1).split(/\?(.*)/s)
  return { path, query }
}

/** Marks the browser's entries that have been shown, so that going back to one differs from going to a new address. */
const visited = { isVisited: true }

/** "Back" closes a modal page and leaves the page beneath as it is. */
function follow(): void {
  const top = modals.open.at(-1)
  if (!top || top.insists || !(history.state as typeof visited | null)?.isVisited) return enter()
  history.pushState(visited, '', shownAddress)
  modalHelper.close(top.id)
}

let shownAddress = ''

function enter(): void {
  const { path, query } = readAddress()
  if (!path) return replace('/')
  const found = matchRoute(path)
  if (!found) return replace('/Login')
  if (path.length > 1 && path.endsWith('/')) return replace(path.slice(0, -1) + (query && `?${query}`))
  // The browser's "back" and a typed address have changed the address already. The next "back" shall ask again.
  if (!mayLeave(found.entry)) return history.pushState(visited, '', shownAddress)
  shownAddress = location.hash
  history.replaceState(visited, '', shownAddress)
  const params = { ...Object.fromEntries(new URLSearchParams(query)), ...found.params }
  const { page, screen } = found.entry
  Object.assign(route, { path, params, keys: found.keys, page, screen, entry: route.entry + 1 })
  events.emit('routeChanged', path)
}
