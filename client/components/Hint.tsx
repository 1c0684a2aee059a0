import { IconAlertCircle, IconSearch, IconSearchOff } from '@tabler/icons-react'
import type { ReactNode } from 'react'
import { t } from '../core/translations.ts'
import styles from './Hint.module.css'

const icons = { unasked: IconSearch, empty: IconSearchOff, failed: IconAlertCircle }

interface Props {
  /** Translation key. */
  text: string
  /** Why nothing is there. */
  cause?: keyof typeof icons
  /** A button that leads on. */
  children?: ReactNode
}

/** A sentence in the place of what isn't there. */
export function Hint({ text, cause = 'empty', children }: Props) {
  const Icon = icons[cause]
  return (
    <p className={styles.text}>
      <Icon size={26} stroke={1.4} aria-hidden />
      {t(text)}
      {children}
    </p>
  )
}
