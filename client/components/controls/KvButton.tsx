import { Button } from '@mantine/core'
import type { Icon } from '@tabler/icons-react'
import styles from './KvButton.module.css'

interface Props {
  /** Translated. */
  title: string
  press?: () => void
  type?: 'button' | 'submit' | 'reset'
  /** "primary" for the one main action, "danger" for what can't be undone; the others are outlined. */
  mode?: 'primary' | 'success' | 'default' | 'info' | 'warning' | 'danger'
  /** Takes the whole width. */
  size?: 'full'
  /** Stands alone on phones and beside the title elsewhere. */
  mobileIcon?: Icon
  disabled?: boolean
  loading?: boolean
}

/** The standard button. */
export function KvButton({ title, press, type = 'button', mode = 'default', size, mobileIcon: Icon, ...state }: Props) {
  return (
    <Button
      type={type}
      variant={mode === 'primary' || mode === 'success' ? 'filled' : mode === 'danger' ? 'subtle' : 'default'}
      color={mode === 'danger' ? 'red' : undefined}
      fullWidth={size === 'full'}
      aria-label={Icon ? title : undefined}
      onClick={press}
      {...state}
    >
      {Icon && <Icon size={20} stroke={1.6} aria-hidden />}
      <span className={Icon && styles.besideIcon}>{title}</span>
    </Button>
  )
}
