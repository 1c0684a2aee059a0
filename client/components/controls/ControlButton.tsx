import type { Icon } from '@tabler/icons-react'
import styles from './ControlButton.module.css'

interface Props {
  icon: Icon
  /** Accessible name and tooltip. */
  title: string
  press: () => void
  disabled?: boolean
  pressed?: boolean
  /** Has a border of its own and stands beside the field; else it sits inside the field's border. */
  beside?: boolean
  /** The Tab key passes it, where a key in the field does the same. */
  skipsTab?: boolean
}

/** Small icon button that belongs to a field. */
export function ControlButton({ icon: Icon, title, press, disabled, pressed, beside, skipsTab }: Props) {
  return (
    <button
      type="button"
      className={beside ? styles.beside : styles.inside}
      title={title}
      aria-label={title}
      aria-pressed={pressed}
      disabled={disabled}
      tabIndex={skipsTab ? -1 : undefined}
      onClick={press}
    >
      <Icon size={beside ? 20 : 18} stroke={1.6} aria-hidden />
    </button>
  )
}
