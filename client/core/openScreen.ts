import { RoleControl, type RoutePermission } from '../../common/actions/access/roleControl.ts'
import { resource } from './resource.ts'
import { events } from './events.ts'
import { HttpFailure } from './http.ts'
import { notyHelper } from './notices.ts'
import { root } from './root.ts'
import { redirect } from './router.ts'
import type { Screen } from './screen.ts'
import { checkSession } from './session.ts'
import { applyLanguage, commonParts, loadParts, t } from './translations.ts'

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
}

/**
 * The common opening of every screen: texts, language, session and right. Answers nothing when the screen must not go
 * on; the user then knows why. The loading state has ended in either case.
 */
export async function openScreen(screen: Screen, options: OpenOptions = {}): Promise<OpenedScreen | undefined> {
  const { requireUI = true, preventInjector = false, session, right } = options
  root.preventInjector = preventInjector
  // A frame that isn't there yet waits until it is clear who the user is.
  if (!requireUI) root.requireUI = false
  events.emit('beginLoading', options.blocks)
  try {
    const texts = Promise.all([
      loadParts(...(session === false ? ['App'] : commonParts), ...[options.part ?? []].flat()),
      applyLanguage(),
    ])
    const isWelcome = session === false || (await checkSession())
    await texts
    if (!isWelcome || screen.closed) return undefined
    root.requireUI = requireUI
    if (session === false || right === false) return { permission: '', route: noRoute }
    return await askRight(screen, options)
  } catch (failure) {
    if (!screen.closed) notyHelper.displayError(failure, t)
    return undefined
  } finally {
    if (!screen.closed) events.emit('endLoading')
  }
}

const noRoute: RoutePermission = {
  role_permission: '',
  route_no: 0,
  Route: { route_no: 0, route_name: '', route_path: '', route_level: 0, route_left: 0, route_right: 0 },
}

async function askRight(screen: Screen, options: OpenOptions): Promise<OpenedScreen | undefined> {
  const { path, keys } = screen.context
  const segments = path.split('/')
  const route_path = options.right || segments.slice(0, segments.length - keys.length).join('/') || '/'
  const granted = await findRight(route_path)
  if (screen.closed) return undefined
  if (granted) return { permission: granted.role_permission, route: granted }
  if (options.denied !== 'stay') refuse(path, options)
  return undefined
}

async function findRight(route_path: string): Promise<RoutePermission | undefined> {
  try {
    return (await resource(RoleControl).getRoute({ route_path })).data[0]
  } catch (failure) {
    if (failure instanceof HttpFailure && failure.status === 404) return undefined
    throw failure
  }
}

function refuse(path: string, { denied, deniedTo }: OpenOptions) {
  const texts = {
    path: () => t('You do not have sufficient permission to view: {{locationPath}}', { locationPath: path }),
    page: () => t('You do not have sufficient permission to view this page'),
    access: () => `${t('You do not have permission to access ')}${path}`,
  }
  redirect(deniedTo ?? (path.replace(/\/[^/]*$/, '') || '/'))
  notyHelper.notify(texts[denied === 'page' || denied === 'access' ? denied : 'path'](), 'warning')
}
