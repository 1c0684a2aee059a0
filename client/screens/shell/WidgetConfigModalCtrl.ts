/*
 * Edits the settings of one widget, which the opener hands over in root.viewParams. The general
 * settings come from the widget's own uwm_config, while the choice of graphs is fetched when the
 * screen opens. Each kind has its own save method, and both tell the main page by an event to load
 * its widgets again. Changes are found by comparing a text of both kinds with the one taken at the
 * start.
 */
import { Dashboard, type ReportGraph } from '../../../common/actions/dashboard/dashboard.ts'
import { type CatalogueWidget, ExtendedQelWidget } from '../../../common/actions/dashboard/qelWidget.ts'
import { events } from '../../core/events.ts'
import { modalHelper } from '../../core/modals.ts'
import { notyHelper } from '../../core/notices.ts'
import { openScreen } from '../../core/openScreen.ts'
import { root } from '../../core/root.ts'
import { Screen } from '../../core/screen.ts'
import { t } from '../../core/translations.ts'
import { tryCall } from '../../core/tryCall.ts'
import { resource } from '../../core/resource.ts'
import { readConfig } from './readConfig.ts'
import type WidgetListingCtrl from './WidgetListingCtrl.ts'

/** The user's own settings of one widget; of the report graphs, which of them he sees. */
export default class WidgetConfigModalCtrl extends Screen {
  static refs = ['widget', 'graphs']
  /**
   * Read while the screen is being built, so root.viewParams has to be set before the modal is
   * shown.
   */
  widget = root.viewParams.widget as CatalogueWidget
  configs = readConfig(this.widget.uwm_config)
  /** Graphs to choose from; nothing for every other widget, and until the service has answered. */
  graphs: ReportGraph[] | undefined = undefined
  chosen: number[] = []
  /**
   * Has to stand below configs and chosen: fields are set from top to bottom, and the getter reads
   * both.
   */
  #opened = this.#settings

  get hasGraphs(): boolean {
    return this.widget.widget_component_tag === 'kv-wgt-kv-dashboard'
  }

  override get hasChanges(): boolean {
    return this.#settings !== this.#opened
  }

  get #settings(): string {
    // Sorted, so that a graph taken out and put back is no change: [1, 3] becomes [3], then [3,
    // 1], and gives the first text again.
    return JSON.stringify([this.configs, this.chosen.toSorted((one, other) => one - other)])
  }

  override async open(): Promise<void> {
    if (!(await openScreen(this, { part: 'QelWidget', right: false, blocks: true })) || !this.hasGraphs) return
    const { getGraphPreference, getDashboardSelection } = resource(Dashboard)
    const [offered, selection] = await Promise.all([
      getGraphPreference(),
      getDashboardSelection({ uwm_widget_no: this.widget.widget_no }),
    ])
    this.chosen = selection.data.graphs.map(({ graph_no }) => graph_no)
    // The stored selection becomes the new starting point; otherwise loading it would already
    // count as a change by the user.
    this.#opened = this.#settings
    // Set last, after both answers: if either request fails, graphs stays undefined and
    // onClickSaveDashboard saves nothing.
    this.graphs = offered.data
  }

  onClickDashboard(number: number): void {
    this.chosen = this.chosen.includes(number) ? this.chosen.filter((one) => one !== number) : [...this.chosen, number]
  }

  /** Keeps the chosen graphs in the order of their cards, and shows them on the main page. */
  async onClickSaveDashboard(): Promise<void> {
    // Without the cards nothing is chosen, which would wipe the selection.
    if (!this.graphs) return
    // Goes by the cards and not by the clicks: with cards 1, 2 and 3, a choice of [3, 1] is saved
    // as "1,3". A chosen number that has no card drops out.
    const numbers = this.graphs.map(({ graph_no }) => graph_no).filter((number) => this.chosen.includes(number))
    const selection = { uwm_widget_no: this.widget.widget_no, uwm_config: numbers.join(',') }
    await tryCall(async () => {
      await resource(Dashboard).UpdateDashboardSelection(selection)
      notyHelper.notify(t('Record saved.'), 'success', { modal: false, layout: 'topCenter' })
      events.emit('MainCtrl.loadWidgets')
      modalHelper.close()
    })
  }

  async saveWidgetSetting(): Promise<void> {
    const { widget_no, widget_name } = this.widget
    const settings = { uwm_widget_no: widget_no, uwm_config: JSON.stringify(this.configs) }
    await tryCall(async () => {
      await resource(ExtendedQelWidget).updateWidgetByUser(settings)
      notyHelper.notify(`${t('Add/Update widget ')}${t(widget_name)}`, 'success', { modal: false })
      events.emit('MainCtrl.loadWidgets')
      modalHelper.close(this.context.modalName)
      await (this.context.opener as WidgetListingCtrl | undefined)?.load()
    })
  }
}
