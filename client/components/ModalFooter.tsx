import type { ReactNode } from 'react'
import styles from './ModalFooter.module.css'

/** Buttons at the bottom of a modal page; they stay while the page scrolls. */
export const ModalFooter = ({ children }: { children: ReactNode }) => (
  <footer className={styles.footer}>{children}</footer>
)
