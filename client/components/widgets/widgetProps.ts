import type { MenuItem } from '../../core/reduceMenus.ts'
import type { RouteCounter } from '../../core/store/menuRecords.ts'

/** What every widget of the main page takes. */
export interface WidgetProps {
  /** Number of the widget in the catalogue. */
  widgetNo: number
  /** The user's own settings; empty when he has none. */
  configs: Readonly<Record<string, unknown>>
  /** The same as stored; of the report graphs their numbers joined by commas. */
  text: string
  /** Screens opened on this device. */
  opened: { frequent: readonly RouteCounter[]; recent: readonly RouteCounter[] }
  /** The user's favourites. */
  quickAccess: readonly MenuItem[]
}
