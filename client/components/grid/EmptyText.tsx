import { observer } from 'mobx-react-lite'
import { Hint } from '../Hint.tsx'
import type { GridState } from './GridState.ts'

/** Stands in place of rows: nothing was asked yet or found, or the search itself failed. */
export const EmptyText = observer(function EmptyText({ grid }: { grid: GridState }) {
  if (grid.hasFailed) return <Hint text="The data could not be loaded" cause="failed" />
  if (grid.isUnasked) return <Hint text="Choose what to look at and press SEARCH." cause="unasked" />
  return <Hint text={grid.options.emptyText ?? 'Data not found'} />
})
