import { hasTyped } from './leaving.ts'
import { notices } from './notices.ts'
import { type HeldLock, holdLock } from './windowLock.ts'

/** Milliseconds after which a window that nobody touches counts as left. */
const leftAfter = 600_000
const lookEvery = 3_600_000

/** Each window holds it while it is in use: one that takes a new version takes the files of all others along. */
const lock = 'kestrova.inUse'
let use: HeldLock | undefined

/**
 * An installed window starts from the files that it keeps, and a new version of them waits until all windows are closed.
 * Some never are: they take it once each has been left, with nothing typed and no notice unread, and start anew.
 */
export function takeNewVersions(): void {
  const { serviceWorker } = navigator
  // Without HTTPS a browser offers none.
  if (!serviceWorker) return
  let timer: ReturnType<typeof setTimeout> | undefined
  const wait = () => {
    clearTimeout(timer)
    timer = setTimeout(() => void leave().finally(wait), leftAfter)
  }
  const touch = () => {
    use ??= holdLock(lock)
    wait()
  }
  for (const type of ['pointerdown', 'keydown', 'wheel'])
    addEventListener(type, touch, { capture: true, passive: true })
  touch()
  // Without a connection there is nothing new.
  const look = async () => (await findWorkers())?.update().catch(() => undefined)
  setInterval(() => void look(), lookEvery)
  serviceWorker.addEventListener('controllerchange', () => !use && location.reload())
}

/** A browser that may store nothing has none, and no locks either. */
const findWorkers = () => navigator.serviceWorker.getRegistration().catch(() => undefined)

async function leave() {
  if (hasTyped() || notices.current) return
  const left = use
  use = undefined
  left?.release()
  await left?.ended
  const next = (await findWorkers())?.waiting
  if (next)
    await navigator.locks.request(lock, { ifAvailable: true }, (isFree) => {
      if (isFree) next.postMessage({ type: 'SKIP_WAITING' })
    })
}
