import { Tooltip } from '@mantine/core'
import { IconInfoCircle } from '@tabler/icons-react'
import { t } from '../../core/translations.ts'
import styles from './ColumnTip.module.css'

/** Mark beside a heading that explains the column. */
export const ColumnTip = ({ text }: { text: string }) => (
  <Tooltip label={t(text)} events={{ hover: true, focus: true, touch: true }} multiline maw={320}>
    <button type="button" className={styles.tip} aria-label={t(text)}>
      <IconInfoCircle size={14} stroke={1.6} aria-hidden />
    </button>
  </Tooltip>
)
