let isPressed = false
const watch = (isDown: boolean) => () => {
  isPressed = isDown
}
if (typeof window !== 'undefined') {
  addEventListener('pointerdown', watch(true), true)
  for (const end of ['pointerup', 'pointercancel']) addEventListener(end, watch(false), true)
}

/**
 * Runs something that moves the page: at once, or after the click under way, so that no button is pulled away from
 * beneath the pointer between press and release.
 */
export function afterPress(run: () => void): void {
  if (!isPressed) return run()
  const stop = new AbortController()
  const end = () => {
    stop.abort()
    setTimeout(run) // the click follows the release
  }
  for (const event of ['pointerup', 'pointercancel']) addEventListener(event, end, { signal: stop.signal })
}
