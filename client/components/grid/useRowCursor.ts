import { type RefCallback, useCallback } from 'react'
import type { Row } from '../../forms/tableConfig.ts'
import { enterField, openFields } from '../enterField.ts'
import { isTouched } from '../isTouched.ts'
import type { GridState } from './GridState.ts'

/**
 * Give a row's element this ref: when the grid leads there, it comes into view and its first field takes the cursor.
 */
export function useRowCursor(grid: GridState, row: Row): RefCallback<HTMLElement> {
  const isWanted = grid.leadsTo(row)
  return useCallback(
    (element) => {
      if (!element || !isWanted) return
      element.scrollIntoView({ block: 'nearest' })
      // Touch screens would cover the row with their keyboard.
      if (!isTouched) enterField(element.querySelector<HTMLElement>(openFields))
      grid.arrive()
    },
    [grid, isWanted],
  )
}
