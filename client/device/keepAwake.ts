let isWanted = false
let lock: Promise<WakeLockSentinel | undefined> | undefined

/** Keeps a browser's screen from going dark, or lets it again. */
export async function keepAwake(isOn: boolean): Promise<void> {
  isWanted = isOn
  if (!globalThis.navigator?.wakeLock) return
  // The browser lets go whenever the page is hidden.
  document.addEventListener('visibilitychange', renew)
  await renew()
}

async function renew() {
  const earlier = lock
  // A phone that saves its battery refuses.
  lock = isWanted && !document.hidden ? navigator.wakeLock.request('screen').catch(() => undefined) : undefined
  await Promise.all([lock, earlier?.then((held) => held?.release())])
}
