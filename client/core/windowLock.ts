export interface HeldLock {
  release: () => void
  ended: Promise<unknown>
}

/**
 * Tells the browser's other windows that this one is at something, until it is released or the window is gone. Without
 * HTTPS, or where nothing may be stored, a browser offers no locks, and they hear nothing.
 */
export function holdLock(name: string): HeldLock {
  let release = () => {}
  const until = new Promise<void>((done) => (release = done))
  const ended = navigator.locks?.request(name, { mode: 'shared' }, () => until).catch(() => undefined)
  return { release, ended: Promise.resolve(ended) }
}

/** Whether any window holds it. */
export async function isLockHeld(name: string): Promise<boolean> {
  const locks = await navigator.locks?.query().catch(() => undefined)
  return Boolean(locks?.held?.some((lock) => lock.name === name))
}
