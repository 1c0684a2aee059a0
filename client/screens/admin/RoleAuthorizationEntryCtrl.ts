import { runInAction } from 'mobx'
import { RoleControl, type RouteAuthRow } from '../../../common/actions/access/roleControl.ts'
import { neededBy } from '../../../common/routes/neededRoutes.ts'
import { userSetup } from '../../../common/routes/userSetup.ts'
import { notyHelper } from '../../core/notices.ts'
import { askAlongside, openScreen } from '../../core/openScreen.ts'
import { resource } from '../../core/resource.ts'
import { redirect, replace } from '../../core/router.ts'
import { Screen } from '../../core/screen.ts'
import { t } from '../../core/translations.ts'
import { tryCall } from '../../core/tryCall.ts'
import { whileSaving } from '../../core/whileSaving.ts'
import { type AuthTreeNode, NestedSet, type ParsedRoute } from './nestedSet.ts'

/** A box that differs from what is stored. */
interface RoleRouteChange {
  route: ParsedRoute
  /** It was ticked only because a route below it was. */
  isImplied: boolean
  /** The right that a screen needs which it was ticked along with: "1" reads, "2" writes. */
  needed?: '1' | '2'
}

const roles = resource(RoleControl)

/** The routes of one role as a tree of boxes. What the boxes show is what is saved. */
export default class RoleAuthorizationEntryCtrl extends Screen {
  static refs = ['roleAuths']
  readonly roleNo = Number(this.context.params.role_no)
  readonly roleName = this.context.params.role_name1 ?? ''
  roleAuths: AuthTreeNode[] = []
  /** By route number, in the order they were made. */
  dirtyRoleRouteMap = new Map<number, RoleRouteChange>()
  isReadOnly = true
  #routes = new Map<number, ParsedRoute>()

  override get hasChanges(): boolean {
    return this.dirtyRoleRouteMap.size > 0
  }

  override async open(): Promise<void> {
    if (!this.roleNo || !this.roleName) return replace(userSetup.grants)
    const coming = askAlongside(() => this.#fetch())
    const opened = await openScreen(this, {
      part: ['RoleRouteMap', 'Entry'],
      right: userSetup.grants,
      deniedTo: userSetup.grants.replace(/\/\w+$/, ''),
    })
    if (!opened) return
    this.isReadOnly = opened.permission === '1'
    this.#show(await coming)
  }

  isChecked(route: ParsedRoute): boolean {
    return route.route_allowed !== this.dirtyRoleRouteMap.has(route.route_no)
  }

  /** What is ticked can be read, and no more. */
  isOnlyRead({ route_no, role_permission }: ParsedRoute): boolean {
    const needed = this.dirtyRoleRouteMap.get(route_no)?.needed
    return needed !== '2' && (role_permission ?? needed) === '1'
  }

  /** The user himself has changed this box, or one that can't do without it. */
  isHighlighted({ route_no }: ParsedRoute): boolean {
    return this.dirtyRoleRouteMap.get(route_no)?.isImplied === false
  }

  /**
   * A tick also ticks the screens that this one can't work without, and the menus that lead to them all; taking it away
   * changes no other box.
   */
  setChecked(route: ParsedRoute, isChecked: boolean): void {
    runInAction(() => {
      this.#set(route, isChecked)
      if (!isChecked) return
      this.#tickMenus(route)
      for (const { path, isRead } of neededBy(route.route_path)) {
        const along = [...this.#routes.values()].find(({ route_path }) => route_path === path)
        if (!along) continue
        this.#set(along, true, { needed: isRead ? '1' : '2' })
        this.#tickMenus(along)
      }
    })
  }

  async update(): Promise<void> {
    const changed = [...this.dirtyRoleRouteMap.values()]
    if (!changed.length) return notyHelper.notify(t('No Change'), 'success', { modal: false })
    const grantsOf = (isHeld: boolean) =>
      changed
        .filter(({ route }) => route.route_allowed === isHeld)
        .map(({ route: { route_no, route_name, route_path }, needed }) => ({
          role_no: this.roleNo,
          route_no,
          route_name,
          route_path,
          ...(needed && { role_permission: needed, is_written: Number(needed === '2') }),
        }))
    await tryCall(async () => {
      await whileSaving(() => roles.updateRoleRouteMap({ create: grantsOf(false), delete: grantsOf(true) }))
      notyHelper.notify(t('Updated Access Authorization'), 'success', { modal: false })
      await this.reload()
    })
  }

  async reset(): Promise<void> {
    await tryCall(() => this.reload())
  }

  /** Shows what is stored; pending changes are dropped. */
  async reload(): Promise<void> {
    this.#show(await this.#fetch())
  }

  goToList(): void {
    redirect(userSetup.grants)
  }

  async #fetch() {
    return (await roles.getAllAuth({ role_no: this.roleNo })).data
  }

  #show(rows: readonly RouteAuthRow[]) {
    const routes = NestedSet.parseRoutes(rows, this.roleNo)
    this.#routes = new Map(routes.map((route) => [route.route_no, route]))
    runInAction(() => {
      this.dirtyRoleRouteMap.clear()
      this.roleAuths = NestedSet.parseTree(routes)
    })
  }

  #parentOf({ route_parent }: ParsedRoute) {
    return this.#routes.get(route_parent)
  }

  #tickMenus(route: ParsedRoute) {
    for (let above = this.#parentOf(route); above; above = this.#parentOf(above))
      this.#set(above, true, { isImplied: true })
  }

  /** Of two reasons for a tick the stronger counts. */
  #set(
    route: ParsedRoute,
    isChecked: boolean,
    { isImplied = false, needed }: Partial<Pick<RoleRouteChange, 'isImplied' | 'needed'>> = {},
  ) {
    const known = this.dirtyRoleRouteMap.get(route.route_no)
    if (isChecked === route.route_allowed) this.dirtyRoleRouteMap.delete(route.route_no)
    else
      this.dirtyRoleRouteMap.set(route.route_no, {
        route,
        isImplied: isImplied && (known?.isImplied ?? true),
        needed: !known || known.needed === needed ? needed : [known.needed, needed].find((right) => right === '2'),
      })
  }
}
