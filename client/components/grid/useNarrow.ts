import { useSyncExternalStore } from 'react'

const narrow = matchMedia('(max-width: 768px)')
const paper = matchMedia('print')
let isNarrow = narrow.matches

/**
 * Whether the window is as narrow as a phone's. A page of paper is, too, but what was drawn anew for it would be there
 * only in part when it is printed: so the window's answer holds.
 */
export const useNarrow = (): boolean => useSyncExternalStore(follow, tell)

function tell(): boolean {
  if (!paper.matches) isNarrow = narrow.matches
  return isNarrow
}

function follow(changed: () => void): () => void {
  narrow.addEventListener('change', changed)
  return () => narrow.removeEventListener('change', changed)
}
