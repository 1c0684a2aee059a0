import { observer } from 'mobx-react-lite'
import { useMemo } from 'react'
import { t } from '../../core/translations.ts'
import { fileBufferService } from '../../device/fileBufferService.ts'
import type { FieldProps } from '../fieldProps.ts'
import styles from './KvPicture.module.css'

/** A picture of a record: its address, or its bytes as the service sends them. */
export const KvPicture = observer(function KvPicture({ record, field, label }: FieldProps) {
  const picture = record[field]
  const address = useMemo(() => addressOf(picture), [picture])
  return address ? (
    <img className={styles.picture} src={address} alt={label ?? ''} />
  ) : (
    <span className={styles.none}>{t('no picture')}</span>
  )
})

function addressOf(picture: unknown): string {
  if (typeof picture === 'string') return picture
  const bytes = (picture as { data?: ArrayLike<number> } | null | undefined)?.data
  return bytes?.length ? `data:image/png;base64,${fileBufferService.bufferToBase64(bytes)}` : ''
}
