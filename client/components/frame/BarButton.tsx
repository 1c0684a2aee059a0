import '@mantine/core/styles/VisuallyHidden.layer.css'
import { VisuallyHidden } from '@mantine/core'
import type { Icon } from '@tabler/icons-react'
import styles from './BarButton.module.css'

interface Props {
  icon: Icon
  /** Accessible name and tooltip. */
  title: string
  /** Number that waits behind the button; 0 shows none. */
  count: number
  isOpen: boolean
  press: () => void
}

/** Icon button of the top bar that opens a panel. */
export function BarButton({ icon: Icon, title, count, isOpen, press }: Props) {
  return (
    <button type="button" className={styles.button} title={title} aria-expanded={isOpen} onClick={press}>
      <Icon size={20} stroke={1.6} aria-hidden />
      <VisuallyHidden>{title}</VisuallyHidden>
      {count > 0 && <Count value={count} />}
    </button>
  )
}

/** Number in a disc at the upper right corner of an icon. */
export const Count = ({ value }: { value: number }) => (
  <span className={styles.count}>{value > 99 ? '99+' : value}</span>
)
