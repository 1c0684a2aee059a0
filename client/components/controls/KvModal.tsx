import { IconX } from '@tabler/icons-react'
import type { ReactNode } from 'react'
import { modalHelper } from '../../core/modals.ts'
import { t } from '../../core/translations.ts'
import { ControlButton } from './ControlButton.tsx'
import styles from './KvModal.module.css'

interface Props {
  modalId: string
  /** "success", "info", "warning" and "danger" colour the frame; all others are plain. */
  type?: string
  /** Translation key. */
  title?: string
  /** It has no cross. */
  insists?: boolean
  children: ReactNode
}

/** The frame of a modal page, with the cross that closes it. */
export const KvModal = ({ modalId, type, title, insists, children }: Props) => (
  <div className={styles.modal} data-type={type}>
    <div className={title ? styles.head : styles.cross}>
      {title && <h2>{t(title)}</h2>}
      {!insists && <ControlButton icon={IconX} title={t('Close')} press={() => modalHelper.close(modalId)} />}
    </div>
    {children}
  </div>
)
