import type { ReactNode } from 'react'
import styles from './ButtonBar.module.css'

interface Props {
  /** Buttons that lead away or delete, at the left. */
  start?: ReactNode
  /** Buttons that save, at the right. */
  children?: ReactNode
  isModal?: boolean
  /** On phones the buttons share the whole width. */
  fills?: boolean
}

/** The buttons under a form; they stay at the bottom of the page while it scrolls. */
export const ButtonBar = ({ start, children, isModal, fills }: Props) => (
  <div className={styles.bar} data-modal={isModal || undefined} data-fills={fills || undefined}>
    {start}
    <span className={styles.gap} />
    {children}
  </div>
)
