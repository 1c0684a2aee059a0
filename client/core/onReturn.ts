/** Runs something whenever the user or the connection comes back: a phone opens with what it showed hours ago. */
export function onReturn(run: () => void): () => void {
  const comeBack = () => document.hidden || run()
  document.addEventListener('visibilitychange', comeBack)
  addEventListener('online', comeBack)
  return () => {
    document.removeEventListener('visibilitychange', comeBack)
    removeEventListener('online', comeBack)
  }
}
