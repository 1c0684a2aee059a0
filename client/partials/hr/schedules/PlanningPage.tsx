import type { ReactNode } from 'react'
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
  children: ReactNode
}

/** A page on which planners choose people and a period, and work beside that choice. */
export const PlanningPage = ({ title, tools, side, footer, children }: Props) => (
  <div className={styles.page}>
    <PageHeading title={t(title)}>{tools && <div className={styles.tools}>{tools}</div>}</PageHeading>
    <div className={styles.columns}>
      {side && <div className={styles.side}>{side}</div>}
      <div className={styles.work}>{children}</div>
    </div>
    {footer}
  </div>
)

/** A sentence in the place of what isn't there yet; `text` is a translation key. */
export const Hint = ({ text }: { text: string }) => <p className={styles.hint}>{t(text)}</p>
