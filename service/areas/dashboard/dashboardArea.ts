import { dashboardResources } from '../../../common/actions/dashboard/dashboardResources.ts'
import { defineArea } from '../defineArea.ts'
import { dashboardHandlers } from './dashboardHandlers.ts'
import { favoriteHandlers } from './favoriteHandlers.ts'
import { userWidgetHandlers, widgetHandlers } from './widgetHandlers.ts'
import { settingRule } from './reportServerSettings.ts'

/** Widgets, favourites and the graphs of the report server. */
export const dashboardArea = defineArea({
  resources: dashboardResources,
  handlers: {
    Dashboard: dashboardHandlers,
    ExtendedQelFavoriteMenu: favoriteHandlers,
    ExtendedQelWidget: widgetHandlers,
    ExtendedUserWidgetMap: userWidgetHandlers,
  },
  rules: { QelSetting: settingRule },
})
