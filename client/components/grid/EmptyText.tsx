import { IconAlertCircle, IconSearchOff } from '@tabler/icons-react'
import { observer } from 'mobx-react-lite'
import { t } from '../../core/translations.ts'
import type { GridState } from './GridState.ts'
import styles from './EmptyText.module.css'

/** Stands in place of rows: nothing was found, or the search itself failed. */
export const EmptyText = observer(function EmptyText({ grid }: { grid: GridState }) {
  const EmptyIcon = grid.hasFailed ? IconAlertCircle : IconSearchOff
  return (
    <p className={styles.text}>
      <EmptyIcon size={26} stroke={1.4} aria-hidden />
      {t(grid.hasFailed ? 'The data could not be loaded' : (grid.options.emptyText ?? 'Data not found'))}
    </p>
  )
})
