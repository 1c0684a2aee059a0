import { observer } from 'mobx-react-lite'
import { Hint } from '../Hint.tsx'
import type { GridState } from './GridState.ts'

/** Stands in place of rows: nothing was found, or the search itself failed. */
export const EmptyText = observer(function EmptyText({ grid }: { grid: GridState }) {
  if (grid.hasFailed) return <Hint text="The data could not be loaded" cause="failed" />
  return <Hint text={grid.options.emptyText ?? 'Data not found'} />
})
