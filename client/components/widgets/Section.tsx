import type { ReactNode } from 'react'
import styles from './Section.module.css'

/** Part of the main page under a heading of its own. */
export const Section = ({ title, children }: { title: string; children: ReactNode }) => (
  <section className={styles.section}>
    <h2>{title}</h2>
    {children}
  </section>
)

/** Stands where a list has nothing to show. */
export const NoData = ({ text }: { text: string }) => <p className={styles.empty}>{text}</p>
