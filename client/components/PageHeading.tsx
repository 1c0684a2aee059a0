import type { ReactNode } from 'react'
import styles from './PageHeading.module.css'

interface Props {
  /** What the page shows, already translated, e.g. "Debtor". */
  title: string
  /** What kind of page it is, in small type beside it, e.g. "Data Listing". */
  kind?: string
  /** Tool bar on the same line; on phones beneath. */
  children?: ReactNode
}

/** Heading of a listing, a form or a report. */
export function PageHeading({ title, kind, children }: Props) {
  return (
    <header className={styles.heading}>
      <h1 className={styles.title}>
        {title}
        {kind && <small> {kind}</small>}
      </h1>
      {children}
    </header>
  )
}
