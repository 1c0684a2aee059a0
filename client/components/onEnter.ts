import type { KeyboardEvent } from 'react'

/** Key handler that runs something on Enter, in place of what Enter does by itself: `onKeyDown={onEnter(search)}`. */
export const onEnter = (run: () => void) => (event: KeyboardEvent) => {
  if (event.key !== 'Enter') return
  event.preventDefault()
  run()
}
