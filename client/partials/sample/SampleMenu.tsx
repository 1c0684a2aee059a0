import { useEffect } from 'react'
import { events } from '../../core/events.ts'
import { type ActionMenu, root } from '../../core/root.ts'
import { redirect } from '../../core/router.ts'
import { samples } from './samples.ts'
import styles from './SampleMenu.module.css'

/** Titles in the menus, by the end of the path where the two differ. */
const titles: Readonly<Record<string, string>> = {
  LineChart: 'Line chart',
  MultiBarChart: 'Multi Bar chart',
  PieChart: 'Pie chart',
  ScatterChart: 'Scatter chart',
  QrStation: 'QRLayout',
  MenuView: 'MenuGrid',
  TextBox: 'TextInput',
  NumberBox: 'Number',
  RangeView: 'Range',
  MultipleFilter: 'MultipleFilterBox',
}

const entryOf = (group: string, name: string) => ({
  title: titles[name] ?? name,
  locationPath: `/Sample/${group}/${name}`,
})

const groups = Object.entries(samples).map(([title, entries]) => ({
  title,
  menus: Object.keys(entries).map((name) => entryOf(title, name)),
}))

/** What the top bar lists of a group, where that isn't all its pages. A dash is a line. */
const listed: Readonly<Record<string, string>> = {
  Layout: 'Grid',
  Form: 'Form Button Modal Tab',
  Component: `DataListing DataEntry PageSlide QrStation - TreeViewMenu GridViewMenu MenuView GridTable
    ViewSwitchableMenu TextBox TextArea Password FileUpload NumberBox RangeView DatePicker CalendarPicker SelectBox
    RadioBox CheckBox ToggleButton TagInput MultipleFilter Picture`,
}

const divider = { title: '', locationPath: '', cssClass: 'divider' }

/** The top bar's menus on a page; the long one of components tells their number. */
function menusOn(path: string): ActionMenu[] {
  const absent = path.endsWith('/GridTable') ? ['QrStation', 'CalendarPicker', 'ToggleButton'] : ['MenuView']
  return groups.map((group) => {
    const { title } = group
    const names = listed[title]?.split(/\s+/).filter((name) => !absent.includes(name))
    if (!names) return group
    const menus = names.map((name) => (name === '-' ? divider : entryOf(title, name)))
    if (title !== 'Component') return { title, menus }
    return { title, menus, icons: 'glyphicon-action-settings', count: menus.filter((one) => one !== divider).length }
  })
}

// The menus stay while the user goes from one sample to the next.
events.on('routeChanged', (path) => {
  if (!path.startsWith('/Sample')) root.actionMenus = undefined
})

/** The pages of the gallery: menus in the top bar, on narrow screens a choice above the page. */
export function SampleMenu({ path }: { path: string }) {
  useEffect(() => {
    root.actionMenus = menusOn(path)
  }, [path])
  return (
    <select
      className={styles.menu}
      aria-label="Sample"
      value={path}
      onChange={(event) => redirect(event.currentTarget.value)}
    >
      <option value="/Sample">Component Gallery</option>
      {groups.map(({ title, menus }) => (
        <optgroup key={title} label={title}>
          {menus.map((entry) => (
            <option key={entry.locationPath} value={entry.locationPath}>
              {entry.title}
            </option>
          ))}
        </optgroup>
      ))}
    </select>
  )
}
