import type { ComponentType } from 'react'
import { KvWgtKvDashboard } from './KvWgtKvDashboard.tsx'
import { KvWgtOpenFrequent, KvWgtOpenRecent } from './KvWgtOpened.tsx'
import { KvWgtQuickAccess } from './KvWgtQuickAccess.tsx'
import { KvWgtTimeAttendance } from './KvWgtTimeAttendance.tsx'
import type { WidgetProps } from './widgetProps.ts'

/** Widgets by the tag under which the catalogue lists them. */
export const widgets: Readonly<Record<string, ComponentType<WidgetProps> | undefined>> = {
  'kv-wgt-kv-dashboard': KvWgtKvDashboard,
  'kv-wgt-open-frequent': KvWgtOpenFrequent,
  'kv-wgt-open-recent': KvWgtOpenRecent,
  'kv-wgt-quick-access': KvWgtQuickAccess,
  'kv-wgt-time-attendance': KvWgtTimeAttendance,
}
