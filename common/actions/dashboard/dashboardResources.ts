import { Dashboard } from './dashboard.ts'
import { ExtendedQelFavoriteMenu } from './qelFavoriteMenu.ts'
import { ExtendedQelWidget } from './qelWidget.ts'
import { ExtendedUserWidgetMap } from './userWidgetMap.ts'

export const dashboardResources = {
  Dashboard,
  ExtendedQelFavoriteMenu,
  ExtendedQelWidget,
  ExtendedUserWidgetMap,
}
