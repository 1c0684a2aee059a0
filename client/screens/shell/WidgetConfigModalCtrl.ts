import { Dashboard, type ReportGraph } from '../../../common/actions/dashboard/dashboard.ts'
import { type CatalogueWidget, ExtendedQelWidget } from '../../../common/actions/dashboard/qelWidget.ts'
import { events } from '../../core/events.ts'
import { modalHelper } from '../../core/modals.ts'
import { notyHelper } from '../../core/notices.ts'
import { openScreen } from '../../core/openScreen.ts'
import { root } from '../../core/root.ts'
import { Screen } from '../../core/screen.ts'
import { t } from '../../core/translations.ts'
import { resource } from '../../core/resource.ts'
import { readConfig } from './readConfig.ts'
import type WidgetListingCtrl from './WidgetListingCtrl.ts'

/** The user's own settings of one widget; of the report graphs, which of them he sees. */
export default class WidgetConfigModalCtrl extends Screen {
  static refs = ['widget', 'graphs']
  widget = root.viewParams.widget as CatalogueWidget
  configs = readConfig(this.widget.uwm_config)
  /** Graphs to choose from; nothing for every other widget, and until the service has answered. */
  graphs: ReportGraph[] | undefined = undefined
  chosen: number[] = []

  get hasGraphs(): boolean {
    return this.widget.widget_component_tag === 'kv-wgt-kv-dashboard'
  }

  override async open(): Promise<void> {
    if (!(await openScreen(this, { part: 'QelWidget', right: false, blocks: true })) || !this.hasGraphs) return
    const { getGraphPreference, getDashboardSelection } = resource(Dashboard)
    const [offered, selection] = await Promise.all([
      getGraphPreference(),
      getDashboardSelection({ uwm_widget_no: this.widget.widget_no }),
    ])
    this.chosen = selection.data.graphs.map(({ graph_no }) => graph_no)
    this.graphs = offered.data
  }

  toggleGraph(number: number): void {
    this.chosen = this.chosen.includes(number) ? this.chosen.filter((one) => one !== number) : [...this.chosen, number]
  }

  async save(): Promise<void> {
    const { widget_no, widget_name } = this.widget
    events.emit('beginLoading', true)
    try {
      if (this.hasGraphs)
        await resource(Dashboard).UpdateDashboardSelection({
          uwm_widget_no: widget_no,
          uwm_config: this.chosen.join(','),
        })
      else
        await resource(ExtendedQelWidget).updateWidgetByUser({
          uwm_widget_no: widget_no,
          uwm_config: JSON.stringify(this.configs),
        })
    } catch (failure) {
      return notyHelper.displayError(failure, t)
    } finally {
      events.emit('endLoading')
    }
    notyHelper.notify(`${t('Add/Update widget ')}${t(widget_name)}`, 'success', { modal: false })
    events.emit('MainCtrl.loadWidgets')
    modalHelper.close(this.context.modalName)
    await (this.context.opener as WidgetListingCtrl | undefined)?.load()
  }
}
