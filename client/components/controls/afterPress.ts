/** A finger's press is told once more as a mouse's when it has left the glass; only then does the focus move. */
const begins = ['pointerdown', 'mousedown']
const ends = ['pointerup', 'pointercancel', 'mouseup']

let isPressed = false
const watch = (isDown: boolean) => () => {
  isPressed = isDown
}
if (typeof window !== 'undefined') {
  for (const event of begins) addEventListener(event, watch(true), true)
  for (const event of ends) addEventListener(event, watch(false), true)
}

/** Milliseconds after which a finger that has left the glass clicks nothing more, as after a long press. */
const late = 350

/**
 * Runs something that moves the page: at once, or after the click under way, so that no button is pulled away from
 * beneath the pointer between press and release.
 */
export function afterPress(run: () => void): void {
  if (!isPressed) return run()
  const stop = new AbortController()
  const end = () => {
    if (stop.signal.aborted) return
    stop.abort()
    run()
  }
  // The click follows the mouse's release, also after a finger's own.
  const release = ({ type }: Event) => setTimeout(end, type === 'mouseup' ? 0 : late)
  for (const event of ends) addEventListener(event, release, { signal: stop.signal })
}
