/**
 * Runs something whenever the user or the connection comes back: a phone opens with what it showed hours ago. Where others
 * change what stays in sight, also `every` so many milliseconds.
 */
export function onReturn(run: () => void, every?: number): () => void {
  const comeBack = () => document.hidden || run()
  document.addEventListener('visibilitychange', comeBack)
  addEventListener('online', comeBack)
  const timer = every && setInterval(comeBack, every)
  return () => {
    if (timer) clearInterval(timer)
    document.removeEventListener('visibilitychange', comeBack)
    removeEventListener('online', comeBack)
  }
}
