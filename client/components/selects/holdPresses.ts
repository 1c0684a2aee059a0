import { endedSignIn } from '../../core/endedSignIn.ts'
import { notices } from '../../core/notices.ts'

/** What only opens a part of the page needn't wait. */
const waiting = 'button:not([aria-expanded])'

/**
 * Holds back the press of a button until some work is done, so that "Save" stores what a field is still looking up. As
 * while something is being saved, further buttons do nothing meanwhile; who presses one of them once more won't wait.
 */
export function holdPresses(work: Promise<unknown>): void {
  const ended = new AbortController()
  const held = new Set<HTMLElement>()
  const onClick = (event: MouseEvent) => {
    // What came in between, such as "Retry..." or the sign-in, is what the work itself waits for.
    if (notices.current?.buttons || endedSignIn.isShown) return
    const button = event.target instanceof Element && event.target.closest<HTMLElement>(waiting)
    if (!button) return
    // The second half of a double click is no second press.
    if (held.has(button) && event.detail < 2) {
      ended.abort()
      return
    }
    event.preventDefault()
    event.stopImmediatePropagation()
    held.add(button)
  }
  addEventListener('click', onClick, { capture: true, signal: ended.signal })
  void work.finally(() => {
    if (ended.signal.aborted) return
    ended.abort()
    const [first] = held
    first?.click()
  })
}
