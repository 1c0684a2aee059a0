import { type ReactNode, useEffect, useRef } from 'react'
import { PageHeading } from '../../../components/PageHeading.tsx'
import { t } from '../../../core/translations.ts'
import styles from './PlanningPage.module.css'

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

/** A page on which planners choose people and a period, and work beside that choice. */
export function PlanningPage({ title, tools, side, footer, result, children }: Props) {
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

/** A sentence in the place of what isn't there yet; `text` is a translation key. */
export const Hint = ({ text }: { text: string }) => <p className={styles.hint}>{t(text)}</p>
