import { IconChevronRight } from '@tabler/icons-react'
import { t } from '../../core/translations.ts'
import styles from './OpenArrow.module.css'

/** Marks a row that leads on, and lets the keyboard follow it: the row itself takes the click. */
export const OpenArrow = () => (
  <button type="button" data-walked className={styles.arrow} aria-label={t('Open')}>
    <IconChevronRight size={16} stroke={1.6} aria-hidden />
  </button>
)
