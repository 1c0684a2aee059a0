import { type ReactNode, useEffect, useRef } from 'react'
import { PageHeading } from './PageHeading.tsx'
import { t } from '../core/translations.ts'
import styles from './PanelPage.module.css'

interface Props {
  /** Translation key. */
  title: string
  /** Buttons on the line of the title. */
  tools?: ReactNode
  /** What is chosen at the left, on phones above; without it the work takes the whole width. */
  side?: ReactNode
  /** Buttons at the bottom of the page. */
  footer?: ReactNode
  /** What the last search or run brought. Where the choice stands above it, a new one is scrolled to. */
  result?: unknown
  children: ReactNode
}

/** A page with a panel in which something is chosen, the work beside that choice, and buttons at the bottom. */
export function PanelPage({ title, tools, side, footer, result, children }: Props) {
  const work = useRef<HTMLDivElement>(null)
  useEffect(() => {
    const isBeneath = work.current?.previousElementSibling && matchMedia('(max-width: 1023.98px)').matches
    if (result && isBeneath) work.current?.scrollIntoView()
  }, [result])
  return (
    <div className={styles.page}>
      <PageHeading title={t(title)}>{tools && <div className={styles.tools}>{tools}</div>}</PageHeading>
      <div className={styles.columns}>
        {side && <div className={styles.side}>{side}</div>}
        <div ref={work} className={styles.work}>
          {children}
        </div>
      </div>
      {footer}
    </div>
  )
}
