import { useLayoutEffect } from 'react'
import type { ControlHandle } from './controls/ControlHandle.ts'

/**
 * Many a box is filled by an answer that comes when its user is already there. That text is selected, as it would have
 * been had he come later: else what he types would be written behind it.
 */
export function useKeptSelection({ element: box }: ControlHandle, isWanted = true): void {
  const isHere = isWanted && box instanceof HTMLInputElement && box === document.activeElement
  const entered = isHere && isEntered(box) && box
  useLayoutEffect(() => {
    if (entered && entered === document.activeElement && !isEntered(entered)) entered.select()
  })
}

/** What is typed next replaces the whole text of the box, or begins an empty one. */
export const isEntered = ({ selectionStart, selectionEnd, value }: HTMLInputElement) =>
  selectionStart === 0 && selectionEnd === value.length
