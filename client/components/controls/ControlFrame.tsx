import { IconAlertCircle } from '@tabler/icons-react'
import type { ReactNode } from 'react'
import styles from './ControlFrame.module.css'
import type { Control } from './useControl.ts'

interface Props {
  control: Control
  align?: 'left' | 'center' | 'right'
  children: ReactNode
}

/** Stands around every control: the look of locked fields, and under the control what is wrong. */
export function ControlFrame({ control, align, children }: Props) {
  return (
    <div className={styles.frame} data-readonly={control.readOnly || undefined} data-align={align}>
      {children}
      {control.message && (
        <p id={`collapse_${control.element.id}`} className={styles.message}>
          <IconAlertCircle size={14} stroke={1.8} aria-hidden />
          {control.message}
        </p>
      )}
    </div>
  )
}

/** The whole control that an element is a part of, with what is wrong beneath it. */
export const frameOf = (part: Element) => part.closest<HTMLElement>(`.${styles.frame}`)
