import { useEffect } from 'react'
import { events } from '../../core/events.ts'
import { type ActionMenu, root } from '../../core/root.ts'
import { redirect } from '../../core/router.ts'
import { samples } from './samples.ts'
import styles from './SampleMenu.module.css'

const groups = Object.entries(samples).map(([group, entries]) => ({
  title: group === 'Glyphicon' ? 'Icons' : group,
  menus: Object.entries(entries).map(([name, { title }]) => ({ title, locationPath: `/Sample/${group}/${name}` })),
}))

const divider = { title: '', locationPath: '', cssClass: 'divider' }

/** The long menu of components tells their number, and has a line between whole pages and their parts. */
const actionMenus = groups.map((group): ActionMenu => {
  if (group.title !== 'Component') return group
  const menus = group.menus.flatMap((entry) => (entry.locationPath.endsWith('/PageSlide') ? [entry, divider] : [entry]))
  return { ...group, menus, icons: 'glyphicon-action-settings', count: group.menus.length }
})

// The menus stay while the user goes from one sample to the next.
events.on('routeChanged', (path) => {
  if (!path.startsWith('/Sample')) root.actionMenus = undefined
})

/** All pages of the gallery: menus in the top bar, on narrow screens a choice above the page. */
export function SampleMenu({ path }: { path: string }) {
  useEffect(() => {
    root.actionMenus = actionMenus
  }, [])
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
