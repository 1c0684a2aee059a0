import { observer } from 'mobx-react-lite'
import { root } from '../../core/root.ts'
import { route } from '../../core/router.ts'
import { compareTexts, t } from '../../core/translations.ts'
import { RouteLink } from '../RouteLink.tsx'
import { moduleIcons } from '../menu/moduleIcons.ts'
import styles from './ModuleLinks.module.css'

interface Props {
  /** Also the modules that only the drawer lists. */
  all?: boolean
  /** Icons alone; the names become tooltips. */
  narrow?: boolean
}

/** The modules that the user may open, by name; the one he is in is marked. */
export const ModuleLinks = observer(function ModuleLinks({ all, narrow }: Props) {
  const menus = root.sideMenus.filter(({ isShown }) => all || isShown).toSorted((a, b) => compareTexts(a.text, b.text))
  return (
    <ul className={styles.links} data-narrow={narrow || undefined}>
      {menus.map(({ url, text }) => {
        const Icon = moduleIcons[text]
        const title = t(text)
        return (
          <li key={url}>
            <RouteLink
              to={url}
              className={styles.link}
              title={narrow ? title : undefined}
              aria-label={narrow ? title : undefined}
              aria-current={`${route.path}/`.startsWith(`${url}/`) ? 'true' : undefined}
            >
              {Icon ? (
                <Icon size={20} stroke={1.6} aria-hidden />
              ) : (
                <span className={styles.letter}>{title.charAt(0)}</span>
              )}
              {!narrow && <span className={styles.text}>{title}</span>}
            </RouteLink>
          </li>
        )
      })}
    </ul>
  )
})
