import { observer } from 'mobx-react-lite'
import { RouteLink } from '../../components/RouteLink.tsx'
import { redirect } from '../../core/router.ts'
import { samples } from './samples.ts'
import styles from './SampleMenu.module.css'

const groups = Object.entries(samples).map(([group, entries]) => ({
  group,
  entries: Object.entries(entries).map(([name, { title }]) => ({ title, path: `/Sample/${group}/${name}` })),
}))

/** Where the list stood on the page before. */
let scrolled = 0

/** All pages of the gallery: a list beside the page, on narrow screens a choice above it. */
export const SampleMenu = observer(function SampleMenu({ path }: { path: string }) {
  return (
    <nav
      className={styles.menu}
      aria-label="Samples"
      ref={scrollBack}
      onScroll={(event) => (scrolled = event.currentTarget.scrollTop)}
    >
      <select aria-label="Sample" value={path} onChange={(event) => redirect(event.currentTarget.value)}>
        <option value="/Sample">Component Gallery</option>
        {groups.map(({ group, entries }) => (
          <optgroup key={group} label={group}>
            {entries.map((entry) => (
              <option key={entry.path} value={entry.path}>
                {entry.title}
              </option>
            ))}
          </optgroup>
        ))}
      </select>
      {groups.map(({ group, entries }) => (
        <details key={group} open={path === '/Sample' || path.startsWith(`/Sample/${group}/`)}>
          <summary>{group === 'Glyphicon' ? 'Icons' : group}</summary>
          {entries.map((entry) => (
            <RouteLink key={entry.path} to={entry.path} aria-current={entry.path === path ? 'page' : undefined}>
              {entry.title}
            </RouteLink>
          ))}
        </details>
      ))}
    </nav>
  )
})

/** The list stays where it was, with the current page in sight. */
function scrollBack(menu: HTMLElement | null) {
  menu?.scrollTo(0, scrolled)
  menu?.querySelector('[aria-current]')?.scrollIntoView({ block: 'nearest' })
}
