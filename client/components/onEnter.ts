import type { KeyboardEvent } from 'react'

/** Key handler that runs something on Enter, in place of what Enter does by itself: `onKeyDown={onEnter(search)}`. */
export const onEnter = (run: () => void) => (event: KeyboardEvent) => {
  // Enter also ends the writing of a Thai or Chinese word; that one belongs to the writing.
  if (event.key !== 'Enter' || event.nativeEvent.isComposing) return
  event.preventDefault()
  run()
}
