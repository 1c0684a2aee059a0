import { observer } from 'mobx-react-lite'
import { t } from '../../core/translations.ts'
import type { FieldProps } from '../fieldProps.ts'
import styles from './KvApprovalStatus.module.css'

const statuses: Readonly<Record<number, readonly [text: string, mood: string]>> = {
  1: ['Reject', 'warning'],
  2: ['Approved', 'success'],
  3: ['In-Progress', 'info'],
}

/** How far the approval of a record is. */
export const KvApprovalStatus = observer(function KvApprovalStatus({
  record,
  field,
  options,
}: FieldProps<{ size?: 'normal' | 'small' }>) {
  const status = record[field]
  const [text, mood] = (typeof status === 'number' && statuses[status]) || ['Pending', 'default']
  return (
    <span className={styles.status} data-mood={mood} data-small={options?.size === 'small' || undefined}>
      {t(text)}
    </span>
  )
})
