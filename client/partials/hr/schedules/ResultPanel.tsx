import type { ReactNode } from 'react'
import styles from './ResultPanel.module.css'

interface Props {
  /** Translated. */
  title: string
  tone?: 'success' | 'error'
  children: ReactNode
}

/** What a generation or an import came to, under a heading that tells whether it went well. */
export const ResultPanel = ({ title, tone, children }: Props) => (
  <section className={styles.panel} data-tone={tone} aria-label={title}>
    <h2>{title}</h2>
    <div>{children}</div>
  </section>
)
