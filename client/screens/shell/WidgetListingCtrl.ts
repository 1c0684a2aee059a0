/*
 * Shows the catalogue of widgets in a grid and lets the user add, set up, remove and reorder his
 * own. A row is his own when it has a uwm_user_no. Adding and removing go to the service first and
 * then load the list again, whereas a move is shown at once and saved afterwards. The list in
 * #widgets and the one in the grid are set together by #show, and the main page learns of changes
 * through an event.
 */
import { type CatalogueWidget, ExtendedQelWidget } from '../../../common/actions/dashboard/qelWidget.ts'
import { ExtendedUserWidgetMap } from '../../../common/actions/dashboard/userWidgetMap.ts'
import { events } from '../../core/events.ts'
import { modalHelper } from '../../core/modals.ts'
import { notyHelper } from '../../core/notices.ts'
import { openScreen } from '../../core/openScreen.ts'
import { root } from '../../core/root.ts'
import { Screen } from '../../core/screen.ts'
import { t } from '../../core/translations.ts'
import type { Grid, Row, TableConfig } from '../../forms/tableConfig.ts'
import { tryCall } from '../../core/tryCall.ts'
import { resource } from '../../core/resource.ts'

/** Widgets whose settings can be edited before there are any. */
const graphs = 'kv-wgt-kv-dashboard'

/** The catalogue of widgets, from which the user puts his main page together. */
export default class WidgetListingCtrl extends Screen {
  static refs = ['tableConfig']
  tableConfig: TableConfig = {
    tName: 'widget_listing',
    tCols: [{ colHead: 'Widget', colField: 'widget_name', colTranslate: true, colSize: '100%' }],
    tSearches: [],
    tOptions: {
      colTools: true,
      actionsBtn: {
        buttons: [
          {
            name: 'addWidget',
            title: 'Add',
            icon: 'add',
            action: (row) => void this.add(widgetOf(row)),
            isDisabled: hasWidget,
          },
          {
            name: 'editWidget',
            title: 'Edit',
            icon: 'edit',
            action: (row) => this.edit(widgetOf(row)),
            // A widget of the user with an empty or null uwm_config has nothing to edit, unless it
            // is the one for graphs.
            isDisabled: (row) => !hasWidget(row) || !(row.uwm_config || row.widget_component_tag === graphs),
          },
          {
            name: 'removeWidget',
            title: 'Remove',
            icon: 'remove',
            action: (row) => this.askRemoval(widgetOf(row)),
            isDisabled: (row) => !hasWidget(row),
          },
          {
            name: 'moveWidgetUp',
            title: 'Move up',
            icon: 'up',
            action: (row) => this.moveUp(widgetOf(row)),
            // Compares objects, not numbers, so the grid has to hand back the very rows that #show
            // gave it; indexOf in moveUp relies on the same. The first row has nothing above it to
            // change places with.
            isDisabled: (row) => !hasWidget(row) || widgetOf(row) === this.#widgets[0],
          },
        ],
      },
    },
  }
  /** The catalogue as shown: the user's own widgets in their order, then the others. */
  #widgets: CatalogueWidget[] = []
  /**
   * The end of the chain of saved orders; each move hangs its own request on it.
   */
  #sorting = Promise.resolve()

  override async open(): Promise<void> {
    if (await openScreen(this, { part: 'QelWidget', right: false, blocks: true })) await this.load()
  }

  async load(): Promise<void> {
    await tryCall(async () => {
      const { rows } = (await resource(ExtendedQelWidget).search()).data
      // Widgets with a widget_mobile of 1 are listed in the device shell only.
      this.#show(rows.filter(({ widget_mobile }) => root.isDeviceShell || widget_mobile !== 1))
    })
  }

  /** Puts a widget on the main page; one with settings asks for them at once. */
  async add(widget: CatalogueWidget): Promise<void> {
    await tryCall(async () => {
      const { widget_no, widget_default_config } = widget
      const added = await resource(ExtendedUserWidgetMap).create({
        uwm_widget_no: widget_no,
        uwm_config: widget_default_config,
      })
      events.emit('MainCtrl.loadWidgets')
      await this.load()
      // Null means that there is nothing to set up; any other default, even an empty text, opens
      // the dialog. The row passed in dates from before the widget was added, so the fields of the
      // new record are laid over it.
      if (widget_default_config !== null) this.edit({ ...widget, ...added })
    })
  }

  edit(widget: CatalogueWidget): void {
    // Has to come before showModal, because WidgetConfigModalCtrl reads the widget while it is
    // being built.
    root.viewParams = { widget }
    const title = `${t('Widget Config: ')}${t(widget.widget_name)}`
    modalHelper.showModal({
      id: 'widgetConfigModal',
      title,
      templateUrl: 'WidgetConfigModalView',
      controller: 'WidgetConfigModalCtrl',
      opener: this,
    })
  }

  askRemoval(widget: CatalogueWidget): void {
    notyHelper.notify(`${t('Do you want to remove widget ')}${t(widget.widget_name)}?`, 'warning', {
      buttons: [
        { text: t('Ok'), press: () => void this.remove(widget) },
        { text: t('Cancel'), press: () => undefined },
      ],
    })
  }

  async remove({ uwm_user_no, widget_no, widget_name }: CatalogueWidget): Promise<void> {
    await tryCall(async () => {
      await resource(ExtendedUserWidgetMap).delete({ uwm_user_no: uwm_user_no ?? 0, uwm_widget_no: widget_no })
      events.emit('MainCtrl.loadWidgets')
      await this.load()
      notyHelper.notify(`${t('Remove widget ')}${t(widget_name)}`, 'success', { modal: false })
    })
  }

  /** Lets one of the user's widgets change places with the one above it. */
  moveUp(widget: CatalogueWidget): void {
    const place = this.#widgets.indexOf(widget)
    // Works on copies: to move B up in [A, B, C], place is 1, so A is written to 1 and B to 0,
    // which gives [B, A, C]. The place must be 1 or higher, which the disabled button of the first
    // row sees to.
    this.#show(this.#widgets.with(place, this.#widgets[place - 1]!).with(place - 1, widget))
    // Rows without a user number are widgets that he hasn't added, so they have no part in the
    // saved order.
    const widgets = this.#widgets.filter(({ uwm_user_no }) => uwm_user_no).map(({ widget_no }) => widget_no)
    // One after the other, so that the last order is the one that stays.
    this.#sorting = this.#sorting.then(async () => {
      // Caught within the link itself: a rejected promise left in #sorting would make the later
      // moves skip their requests.
      try {
        await resource(ExtendedUserWidgetMap).sort({ widgets })
        events.emit('MainCtrl.loadWidgets')
      } catch (failure) {
        notyHelper.displayError(failure, t)
        // The new order is already on the screen though it was not saved, so the list is fetched
        // again.
        await this.load()
      }
    })
  }

  #show(widgets: CatalogueWidget[]) {
    this.#widgets = widgets
    // Where no grid is found, the list is still kept in #widgets.
    this.find<Grid>('widget_listing')?.commitListing(widgets as unknown as Row[])
  }
}

/**
 * A user number of 0 counts as none, just like null or undefined.
 */
const hasWidget = (row: Row) => Boolean(row.uwm_user_no)
const widgetOf = (row: Row) => row as unknown as CatalogueWidget
