/**
 * A button that is pressed during some work does its own afterwards, so that "Save" stores what a field is still looking
 * up. Who presses once more won't wait.
 */
export function pressAfterwards(work: Promise<unknown>): void {
  const ended = new AbortController()
  let pressed: HTMLElement | undefined
  const hold = (event: MouseEvent) => {
    const button = event.target instanceof Element && event.target.closest<HTMLElement>('button')
    if (!button) return
    // The second half of a double click is no second press.
    if (pressed && event.detail < 2) return ended.abort()
    event.preventDefault()
    event.stopImmediatePropagation()
    pressed = button
  }
  addEventListener('click', hold, { capture: true, signal: ended.signal })
  void work.finally(() => {
    if (ended.signal.aborted) return
    ended.abort()
    pressed?.click()
  })
}
