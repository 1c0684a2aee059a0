/**
 * Holds back the press of a button until some work is done, so that "Save" stores what a field is still looking up. Who
 * presses once more won't wait.
 */
export function holdPresses(work: Promise<unknown>): void {
  const ended = new AbortController()
  let held: HTMLElement | undefined
  const onClick = (event: MouseEvent) => {
    const button = event.target instanceof Element && event.target.closest<HTMLElement>('button')
    if (!button) return
    // The second half of a double click is no second press.
    if (held && event.detail < 2) {
      ended.abort()
      // "Save" comes before what leads away.
      if (held !== button) held.click()
      return
    }
    event.preventDefault()
    event.stopImmediatePropagation()
    held = button
  }
  addEventListener('click', onClick, { capture: true, signal: ended.signal })
  void work.finally(() => {
    if (ended.signal.aborted) return
    ended.abort()
    held?.click()
  })
}
