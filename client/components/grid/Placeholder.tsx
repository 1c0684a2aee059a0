import { observer } from 'mobx-react-lite'
import { EmptyText } from './EmptyText.tsx'
import type { GridState } from './GridState.ts'
import styles from './Placeholder.module.css'

/** Keeps the place of the first page until it arrives, or says that it will not. */
export const Placeholder = observer(function Placeholder({ grid }: { grid: GridState }) {
  if (grid.hasFailed && !grid.isLoading) return <EmptyText grid={grid} />
  const isAwaited = grid.isLoading || grid.config.tCols.length === 0
  const rowCount = isAwaited && grid.isPaginated ? grid.numPerPage : 0
  return (
    <div className={styles.table} aria-hidden>
      <div className={styles.head} />
      {Array.from({ length: rowCount }, (_, index) => (
        <div key={index} className={styles.row} />
      ))}
    </div>
  )
})
