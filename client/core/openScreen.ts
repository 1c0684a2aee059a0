import { RoleControl, type RoutePermission } from '../../common/actions/access/roleControl.ts'
import { resource } from './resource.ts'
import { events } from './events.ts'
import { HttpFailure, isUnreachable } from './http.ts'
import { guardChanges } from './leaving.ts'
import { modalHelper } from './modals.ts'
import { notyHelper } from './notices.ts'
import { root } from './root.ts'
import { redirect } from './router.ts'
import type { Screen } from './screen.ts'
import { checkSession } from './session.ts'
import { applyLanguage, commonParts, loadOwnParts, loadParts, t } from './translations.ts'

export interface OpenOptions {
  /** Translation parts of the screen. */
  part?: string | string[]
  /** False opens the screen for everybody, without session and right. */
  session?: false
  /**
   * Route whose right is asked for. Left out: the screen's own path without its key segments. False: no right is
   * needed.
   */
  right?: string | false
  /** The frame stands around the screen. True when absent. */
  requireUI?: boolean
  /** Failed calls go to the screen without the retry and reload notices. */
  preventInjector?: boolean
  /** The screen opens also when the service can't be reached; nobody has then checked the right. */
  runsOffline?: boolean
  /** The loading overlay blocks input. */
  blocks?: boolean
  /**
   * Words of a refusal: the path is named, "this page", or "access" and the path. "stay" says nothing and leaves the
   * page empty.
   */
  denied?: 'path' | 'page' | 'access' | 'stay'
  /** Where a refused user goes. Left out: one level up. */
  deniedTo?: string
}

export interface OpenedScreen {
  /** "1" means read only; any other text full rights. Empty when no right was asked for. */
  permission: string
  route: RoutePermission
  /** Opened without the service, see `runsOffline`. */
  isOffline?: boolean
}

/**
 * The common opening of every screen: texts, language, session and right. Answers nothing when the screen must not go
 * on; the user then knows why. The loading state has ended in either case.
 */
export async function openScreen(screen: Screen, options: OpenOptions = {}): Promise<OpenedScreen | undefined> {
  const { requireUI = true, preventInjector = false, session, right } = options
  root.preventInjector = preventInjector
  guardChanges(screen)
  // A frame that isn't there yet waits until it is clear who the user is.
  if (!requireUI) root.requireUI = false
  events.emit('beginLoading', options.blocks)
  try {
    const texts = Promise.all([
      loadParts(...(session === false ? ['App'] : commonParts)),
      loadOwnParts(screen, [options.part ?? []].flat()),
      applyLanguage(),
    ])
    const isWelcome = session === false || (await checkSession())
    const isOpenToAll = session === false || right === false
    const coming = isWelcome && !isOpenToAll ? findRight(routeOf(screen, options)) : undefined
    coming?.catch(() => undefined)
    await texts
    if (!isWelcome || screen.closed) return undefined
    root.requireUI = requireUI
    if (isOpenToAll) return { permission: '', route: noRoute }
    const granted = await coming
    if (screen.closed) return undefined
    // The right may have come only after "Retry...": texts that were lost with the connection are asked for again.
    void loadParts()
    if (granted) return { permission: granted.role_permission, route: granted }
    const { path, modalName } = screen.context
    if (options.denied === 'stay') return undefined
    if (modalName) closeRefused(modalName, routeOf(screen, options))
    else refuse(path, options)
    return undefined
  } catch (failure) {
    if (screen.closed) return undefined
    // A station whose sign-in is over keeps its clocks as well.
    const isOver = root.isStation && failure instanceof HttpFailure && failure.status === 401
    if (options.runsOffline && (isOver || isUnreachable(failure))) {
      root.requireUI = requireUI
      return { permission: '', route: noRoute, isOffline: true }
    }
    notyHelper.displayError(failure, t)
    return undefined
  } finally {
    if (!screen.closed) events.emit('endLoading')
  }
}

/**
 * Asks for a screen's first data beside its texts and its right. Call it before `openScreen` and await it afterwards:
 * what fails is then told to those only who may see the screen.
 */
export function askAlongside<T>(ask: () => Promise<T>): Promise<T> {
  const coming = checkSession().then(ask)
  coming.catch(() => undefined)
  return coming
}

const noRoute: RoutePermission = {
  role_permission: '',
  route_no: 0,
  Route: { route_no: 0, route_name: '', route_path: '', route_level: 0, route_left: 0, route_right: 0 },
}

function routeOf({ context: { path, keys } }: Screen, { right }: OpenOptions): string {
  const segments = path.split('/')
  return right || segments.slice(0, segments.length - keys.length).join('/') || '/'
}

async function findRight(route_path: string): Promise<RoutePermission | undefined> {
  try {
    return (await resource(RoleControl).getRoute({ route_path })).data[0]
  } catch (failure) {
    if (failure instanceof HttpFailure && failure.status === 404) return undefined
    throw failure
  }
}

/** A slide that a user may not see leaves him on the page beneath it, and names the right that he lacks. */
function closeRefused(modalName: string, right: string) {
  modalHelper.close(modalName)
  notyHelper.notify(`${t('You do not have permission to access ')}${right}`, 'error')
}

/** Leads a user away from a path that he may not open, and tells him so. */
export function refuse(path: string, { denied, deniedTo }: OpenOptions = {}): void {
  const texts = {
    path: () => t('You do not have sufficient permission to view: {{locationPath}}', { locationPath: path }),
    page: () => t('You do not have sufficient permission to view this page'),
    access: () => `${t('You do not have permission to access ')}${path}`,
  }
  redirect(deniedTo ?? (path.replace(/\/[^/]*$/, '') || '/'))
  notyHelper.notify(
    texts[denied === 'page' || denied === 'access' ? denied : 'path'](),
    denied === 'access' ? 'error' : 'warning',
  )
}
