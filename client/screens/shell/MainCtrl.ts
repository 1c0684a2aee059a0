import { ExtendedQelWidget, type UserWidget } from '../../../common/actions/dashboard/qelWidget.ts'
import { events } from '../../core/events.ts'
import { loadFormsAhead } from '../../core/loadForms.ts'
import type { MenuItem } from '../../core/reduceMenus.ts'
import { findPage, findScreen } from '../../core/registry.ts'
import { root } from '../../core/root.ts'
import { Screen } from '../../core/screen.ts'
import { checkSession } from '../../core/session.ts'
import { localDBService } from '../../core/localDBService.ts'
import { applyLanguage, loadParts } from '../../core/translations.ts'
import { userTutorial } from '../../core/tutorial/userTutorial.ts'
import { isFavorite, loadFavorites } from '../../resources/favorites.ts'
import { onThisDevice } from '../../resources/menus.ts'
import { resource } from '../../core/resource.ts'
import { dispatchService } from '../attendance/clocks/dispatchService.ts'
import { humanResourceTour } from './humanResourceTour.ts'
import { type OpenedRoutes, readOpenedRoutes, withoutRefused } from './openedRoutes.ts'
import { openMenu } from './openMenu.ts'
import { readConfig } from './readConfig.ts'

export interface PlacedWidget {
  widgetNo: number
  tag: string
  configs: Record<string, unknown>
  /** The settings as stored. */
  text: string
}

/** What the main page shows; every part is missing until it is known. */
interface Shown {
  widgets?: PlacedWidget[]
  /** Screens that the user opens often, and those that he opened last. */
  opened?: OpenedRoutes
  quickAccess?: MenuItem[]
  mainMenus?: MenuItem[]
}

/** What the page showed last, so that whoever comes back finds it standing. */
let last: Shown = {}
events.on('signedOut', () => {
  last = {}
})

/** The main page: the user's widgets, his favourites and the modules. */
export default class MainCtrl extends Screen {
  static refs = ['shown']
  shown = last
  /** The widgets are missing because the service didn't answer. */
  hasFailed = false
  #widgetsAsked = 0
  #stop = [
    events.on('MainCtrl.loadWidgets', () => void this.loadWidgets()),
    events.on('QuickAccess.update', () => void this.loadQuickAccess()),
  ]

  override async open(): Promise<void> {
    Object.assign(root, { preventInjector: true, pageBack: {} })
    await Promise.all([loadParts('Main'), applyLanguage()])
    // Without an answer of the service the user works on with what the device holds.
    const isSignedIn = await checkSession().catch(() => true)
    if (!isSignedIn || this.closed) return
    root.requireUI = true
    void dispatchService.sendLeft().catch(() => undefined)
    // Most ways from here lead to a menu: its page comes along.
    void Promise.all([findPage('core/MenuView'), findScreen('CoreMenuCtrl')])
    await Promise.all([
      this.loadOpened(),
      this.loadWidgets(),
      this.loadQuickAccess(),
      openMenu(this, (mainMenus) => this.#show({ mainMenus })),
    ])
    loadFormsAhead()
    if (!this.closed) await this.#guide()
  }

  async loadWidgets(): Promise<void> {
    const turn = ++this.#widgetsAsked
    try {
      const { data } = await resource(ExtendedQelWidget).getWidgetByUser()
      // Whoever moves a widget up twice asks again before the first order has come.
      if (turn !== this.#widgetsAsked) return
      this.#show({ widgets: data.filter(({ widget_mobile }) => root.isDeviceShell || widget_mobile !== 1).map(place) })
      this.hasFailed = false
    } catch {
      this.hasFailed = !this.shown.widgets // then the page says so
    }
  }

  async loadOpened(): Promise<void> {
    const opened = await readOpenedRoutes()
    this.#show({ opened })
    this.#show({ opened: await withoutRefused(opened) })
  }

  async loadQuickAccess(): Promise<void> {
    if (!this.shown.quickAccess) {
      const stored = await localDBService.getLocalMenus().catch(() => undefined)
      this.#show({ quickAccess: onThisDevice(stored?.filter(isFavorite) ?? []) })
    }
    // The stored favourites stay when the service doesn't answer.
    const favorites = await loadFavorites().catch(() => undefined)
    if (favorites) this.#show({ quickAccess: onThisDevice(favorites) })
  }

  override close(): void {
    super.close()
    for (const off of this.#stop) off()
  }

  #show(part: Shown) {
    if (!this.closed) this.shown = last = { ...this.shown, ...part }
  }

  /** Whoever keeps the Human Resource module's master files is led there once; others would look for them in vain. */
  async #guide() {
    const stored = await localDBService.getLocalMenus().catch(() => undefined)
    if (stored?.some(({ locationPath }) => locationPath === '/HumanResource/Master')) {
      await userTutorial.setFirstTutorial('HumanResource', humanResourceTour)
    }
    await userTutorial.loadNextTutorial()
  }
}

function place({ widget_no, widget_component_tag, UserWidgetMaps }: UserWidget): PlacedWidget {
  const text = UserWidgetMaps[0]?.uwm_config ?? ''
  return { widgetNo: widget_no, tag: widget_component_tag, configs: readConfig(text), text }
}
