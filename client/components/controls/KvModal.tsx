import { IconX } from '@tabler/icons-react'
import type { ReactNode } from 'react'
import { t } from '../../core/translations.ts'
import { ControlButton } from './ControlButton.tsx'
import styles from './KvModal.module.css'

interface Props {
  /** "success", "info", "warning" and "danger" colour the frame; all others are plain. */
  type?: string
  /** Translation key. */
  title?: string
  /** What the cross does; without it there is none. */
  close?: () => void
  children: ReactNode
}

/** The frame of a modal page, with the cross that closes it. */
export const KvModal = ({ type, title, close, children }: Props) => (
  <div className={styles.modal} data-type={type}>
    <div className={title ? styles.head : styles.cross}>
      {title && <h2>{t(title)}</h2>}
      {close && <ControlButton icon={IconX} title={t('Close')} press={close} />}
    </div>
    {children}
  </div>
)
