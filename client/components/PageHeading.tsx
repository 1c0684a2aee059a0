import type { ReactNode } from 'react'
import styles from './PageHeading.module.css'
import { usePageScreen } from './pageScreen.ts'

interface Props {
  /** What the page shows, already translated, e.g. "Debtor". */
  title: string
  /** What kind of page it is, in small type beside it, e.g. "Data Listing". */
  kind?: string
  /** The record that it shows, for the window's title. */
  record?: string
  /** Tool bar on the same line; on phones beneath where it has a search box. */
  children?: ReactNode
}

/** Heading of a listing, a form or a report. */
export function PageHeading({ title, kind, record, children }: Props) {
  // A modal page without a title of its own is named by this one.
  const modalName = usePageScreen()?.context.modalName
  return (
    <div className={styles.heading}>
      <h1 id={modalName && `${modalName}_title`} className={styles.title} data-record={record || undefined}>
        {title}
        {kind && ' '}
        {kind && <small>{kind}</small>}
      </h1>
      {children}
    </div>
  )
}
