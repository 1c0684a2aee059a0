/*
 * Shows the clocking-in short cuts that are both switched on in the widget's settings and found
 * among the menu rows fetched for the user. Each match is turned into a menu item that takes its
 * ids from the fetched row, but its title and path from the table here.
 */
import type { MenuItem } from '../../core/reduceMenus.ts'
import { t } from '../../core/translations.ts'
import { fetchMenuRows } from '../../resources/menus.ts'
import { KvMenu } from '../menu/KvMenu.tsx'
import { NoData, Section } from './Section.tsx'
import { useLoaded } from './useLoaded.ts'
import type { WidgetProps } from './widgetProps.ts'

/** Short cuts to clocking in, each with the setting that switches it on. */
const shortcuts = [
  ['timeAttendanceQR', 'Time Attendance QR', '/HumanResource/Transaction/TimeAttendanceQR'],
  ['timeAttendance', 'Time Attendance Clock-in/out Anywhere', '/HumanResource/Transaction/TimeAttendance'],
] as const

export function KvWgtTimeAttendance({ configs }: WidgetProps) {
  const granted = useLoaded(() => fetchMenuRows('/HumanResource/Transaction'))
  const menus = shortcuts.flatMap(([setting, title, path]): MenuItem[] => {
    // Only a real true switches a short cut on, not 1 or "true". Until the rows are there, nothing
    // is found and the list stays empty.
    const row = configs[setting] === true && granted?.find(({ Route }) => Route.route_path === path)
    if (!row) return []
    const favorite = { active: false, selected: false }
    return [
      { id: row.route_no, title, parent: row.route_parent, subMenu: 0, locationPath: path, kind: 'document', favorite },
    ]
  })
  // While the rows are awaited a blank stands in for "No data", which would be a premature answer.
  return (
    <Section title={t('Time Attendance')}>
      {menus.length ? <KvMenu menus={menus} /> : <NoData text={granted ? t('No data') : '\u00a0'} />}
    </Section>
  )
}
