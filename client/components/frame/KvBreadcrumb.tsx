import { useElementSize, useMergedRef } from '@mantine/hooks'
import { IconChevronRight } from '@tabler/icons-react'
import { observer } from 'mobx-react-lite'
import { useLayoutEffect, useRef } from 'react'
import { route } from '../../core/router.ts'
import { t } from '../../core/translations.ts'
import { RouteLink } from '../RouteLink.tsx'
import { KvWidget } from '../widgets/KvWidget.tsx'
import styles from './KvBreadcrumb.module.css'
import { trailOf } from './trailOf.ts'
import { holdTrailTools } from './TrailTools.tsx'

/** The way to the current page. Where it doesn't fit, its middle shrinks to dots. */
export const KvBreadcrumb = observer(function KvBreadcrumb() {
  const trail = trailOf(route.path).map((entry) => ({ ...entry, title: t(entry.title) }))
  const words = trail.map(({ title }) => title).join()
  const list = useRef<HTMLOListElement>(null)
  const { ref, width } = useElementSize()
  useLayoutEffect(() => {
    const element = list.current
    if (!element) return
    element.dataset.etc = 'false' // measured at its full length
    element.dataset.etc = String(element.scrollWidth > element.clientWidth)
  }, [width, words])
  return (
    <nav className={styles.trail} aria-label={t('You are here')}>
      <ol ref={useMergedRef(list, ref)}>
        {trail.map(({ title, locationPath }, place) => (
          <li key={place}>
            {place > 0 && <IconChevronRight size={12} stroke={1.6} aria-hidden />}
            <Step title={title} to={locationPath} isLast={place === trail.length - 1} />
          </li>
        ))}
      </ol>
      {route.path === '/' && <KvWidget />}
      <div ref={holdTrailTools} className={styles.tools} />
    </nav>
  )
})

function Step({ title, to, isLast }: { title: string; to: string; isLast: boolean }) {
  if (isLast) return <strong aria-current="page">{title}</strong>
  return to ? <RouteLink to={to}>{title}</RouteLink> : <span>{title}</span>
}
