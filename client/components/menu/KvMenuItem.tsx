import { IconFileText, IconFolder, IconStar, IconStarFilled } from '@tabler/icons-react'
import { observer } from 'mobx-react-lite'
import { Fragment, lazy, Suspense } from 'react'
import { notyHelper } from '../../core/notices.ts'
import type { MenuItem } from '../../core/reduceMenus.ts'
import { localDBService } from '../../core/localDBService.ts'
import { t } from '../../core/translations.ts'
import { isFavorite, toggleFavorite } from '../../resources/favorites.ts'
import { RouteLink } from '../RouteLink.tsx'
import styles from './KvMenu.module.css'
import { moduleIcons } from './moduleIcons.ts'

// Few tiles name an icon, and the main page shall not wait for all that they might.
const NamedIcon = lazy(async () => ({ default: (await import('./NamedIcon.tsx')).NamedIcon }))

/** One line of a menu: it opens the entry, offers its links and marks it as a favourite. */
export const KvMenuItem = observer(function KvMenuItem({ item }: { item: MenuItem }) {
  const { title, locationPath, kind, actions = [], favorite, customStyle } = item
  const id = `kv_grid_menu_${title}`
  const isDirectory = kind === 'directory'
  const Icon = isDirectory ? (moduleIcons[locationPath.slice(1)] ?? IconFolder) : IconFileText
  const count = () => void (!isDirectory && locationPath !== '/' && localDBService.addRouteCounter(item))
  return (
    <li
      id={id}
      className={styles.item}
      data-kind={kind}
      data-custom={customStyle && true}
      style={customStyle && groundOf(customStyle)}
    >
      <RouteLink to={locationPath} opens={count} className={styles.name}>
        {customStyle ? (
          <Suspense>
            <NamedIcon name={customStyle.icon} />
          </Suspense>
        ) : (
          <Icon size={isDirectory ? 20 : 16} stroke={1.6} aria-hidden />
        )}
        {t(title)}
      </RouteLink>
      {actions.length > 0 && (
        <span className={styles.links}>
          {actions.map((link, place) => (
            <Fragment key={link.locationPath}>
              {place > 0 && ' / '}
              <RouteLink
                id={`${id}_${link.title}`}
                to={link.locationPath}
                opens={count}
                aria-label={`${t(title)}: ${t(link.title)}`}
              >
                {t(link.title)}
              </RouteLink>
            </Fragment>
          ))}
        </span>
      )}
      {favorite.active && <Star item={item} />}
    </li>
  )
})

const groundOf = ({ color = '#222222', image }: NonNullable<MenuItem['customStyle']>) => ({
  background: image ? `${color} url(${JSON.stringify(image)}) center / cover` : color,
})

const Star = observer(function Star({ item }: { item: MenuItem }) {
  const isMarked = isFavorite(item)
  const Icon = isMarked ? IconStarFilled : IconStar
  const title = t('Favorite')
  return (
    <button
      type="button"
      className={styles.star}
      title={title}
      aria-label={`${title}: ${t(item.title)}`}
      aria-pressed={isMarked}
      onClick={() => toggleFavorite(item).catch((failure) => notyHelper.displayError(failure, t))}
    >
      <Icon size={16} stroke={1.6} aria-hidden />
    </button>
  )
})
