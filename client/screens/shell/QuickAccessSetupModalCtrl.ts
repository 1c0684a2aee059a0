import { RoleControl } from '../../../common/actions/access/roleControl.ts'
import { events, type QuickAccessTile } from '../../core/events.ts'
import { modalHelper } from '../../core/modals.ts'
import { askAlongside, openScreen } from '../../core/openScreen.ts'
import { resource } from '../../core/resource.ts'
import { root } from '../../core/root.ts'
import { Screen } from '../../core/screen.ts'
import { isEdited } from '../../forms/edits.ts'
import { mark, noRules } from '../../forms/validation.ts'

const icons = {
  Bookmark: 'book',
  Wallet: 'account-balance-wallet',
  Task: 'assignment-tuned-in',
  Favorite: 'favorite',
  Star: 'grade',
  Globe: 'language',
  Home: 'home',
  Credit: 'payment',
  Shopping: 'shopping-cart',
  Store: 'store',
}

/** Makes or changes a quick-access tile: one of the user's routes, with a name and an icon. */
export default class QuickAccessSetupModalCtrl extends Screen {
  static refs = ['icons', 'routes']
  icons = Object.entries(icons).map(([text, name]) => ({ text, value: `glyphicon-action-${name}` }))
  routes: { value: string; text: string; name: string }[] = []
  tile = toForm(root.quickAccessSetupData)

  override get hasChanges(): boolean {
    return isEdited(this)
  }

  override async open(): Promise<void> {
    const coming = askAlongside(() => resource(RoleControl).getRouteByRole())
    if (!(await openScreen(this, { part: 'QelWidget', blocks: true, denied: 'page' }))) return
    this.routes = (await coming).data.map(({ route_path, route_name }) => ({
      value: route_path,
      text: `${route_name} : ${route_path}`,
      name: route_name,
    }))
  }

  /** The tile takes the name of its route. */
  chooseRoute(): void {
    this.tile.title = this.routes.find(({ value }) => value === this.tile.locationPath)?.name ?? ''
  }

  save(): void {
    if (mark(this.tile, noRules())) return
    const { locationPath, title, icon } = this.tile
    events.emit('QuickAccess.Save', { kind: 'document', locationPath, title, customStyle: { icon } })
    modalHelper.close('quickAccessSetupModal')
  }
}

const toForm = (tile?: QuickAccessTile) => ({
  locationPath: tile?.locationPath ?? '',
  title: tile?.title ?? '',
  icon: tile?.customStyle.icon ?? '',
})
