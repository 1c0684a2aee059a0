import { ExtendedQelWidget, type UserWidget } from '../../../common/actions/qelWidget.ts'
import { events } from '../../core/events.ts'
import type { MenuItem } from '../../core/reduceMenus.ts'
import { root } from '../../core/root.ts'
import { Screen } from '../../core/screen.ts'
import { checkSession } from '../../core/session.ts'
import { store } from '../../core/store.ts'
import { applyLanguage, loadParts } from '../../core/translations.ts'
import { userTutorial } from '../../core/tutorial/userTutorial.ts'
import { isFavorite, loadFavorites } from '../../resources/favorites.ts'
import { onThisDevice } from '../../resources/menus.ts'
import { resource } from '../../resources/resource.ts'
import { humanResourceTour } from './humanResourceTour.ts'
import { openMenu } from './openMenu.ts'
import { readConfig } from './readConfig.ts'

export interface PlacedWidget {
  widgetNo: number
  tag: string
  configs: Record<string, unknown>
  /** Counts the loads, so that each builds the widgets afresh. */
  load: number
}

/** The main page: the user's widgets, his favourites and the modules. */
export default class MainCtrl extends Screen {
  static refs = ['widgets', 'quickAccess', 'mainMenus']
  /** Nothing until the service has answered for the first time. */
  widgets: PlacedWidget[] | undefined = lastWidgets
  hasFailed = false
  quickAccess: MenuItem[] = []
  mainMenus: MenuItem[] = []
  #stop = [events.on('MainCtrl.loadWidgets', () => void this.loadWidgets()), events.on('QuickAccess.update', () => void this.loadQuickAccess())]

  override async open(): Promise<void> {
    Object.assign(root, { preventInjector: true, pageBack: {} })
    await Promise.all([loadParts('Main'), applyLanguage()])
    // Without an answer of the service the user works on with what the device holds.
    const isSignedIn = await checkSession().catch(() => true)
    if (!isSignedIn || this.closed) return
    root.requireUI = true
    const stored = await store.getLocalMenus().catch(() => undefined)
    this.quickAccess = onThisDevice(stored?.filter(isFavorite) ?? [])
    await Promise.all([this.loadWidgets(), this.loadQuickAccess(), openMenu(this, (menu) => (this.mainMenus = menu))])
    if (this.closed) return
    if (this.mainMenus.some(({ locationPath }) => locationPath === '/HumanResource')) await userTutorial.setFirstTutorial('HumanResource', humanResourceTour)
    await userTutorial.loadNextTutorial()
  }

  async loadWidgets(): Promise<void> {
    try {
      const { data } = await resource(ExtendedQelWidget).getWidgetByUser()
      lastWidgets = data.filter(({ widget_mobile }) => root.isDeviceShell || widget_mobile !== 1).map(place)
      this.hasFailed = false
    } catch {
      this.hasFailed = !lastWidgets // then the page says so
    }
    this.widgets = lastWidgets ?? []
  }

  async loadQuickAccess(): Promise<void> {
    // The stored favourites stay when the service doesn't answer.
    const favorites = await loadFavorites().catch(() => undefined)
    if (favorites) this.quickAccess = onThisDevice(favorites)
  }

  override close(): void {
    super.close()
    for (const off of this.#stop) off()
  }
}

/** Widgets of the last answer, so that whoever comes back to the main page finds it standing. */
let lastWidgets: PlacedWidget[] | undefined
let loads = 0

const place = ({ widget_no, widget_component_tag, UserWidgetMaps }: UserWidget): PlacedWidget => ({
  widgetNo: widget_no,
  tag: widget_component_tag,
  configs: readConfig(UserWidgetMaps[0]?.uwm_config),
  load: ++loads,
})
