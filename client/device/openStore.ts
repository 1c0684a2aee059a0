import type { UseStore } from 'idb-keyval'

/** What opens stores: the page's own, and that of a hidden frame once it was lost. */
let opener: Window = globalThis.window
/** A browser that has never opened any offers no storage, which no frame would change. */
let hasStorage = false

/**
 * A store that the browser keeps between runs, made when it is first used. All stores are opened here: an iPhone ends
 * what stands behind a page's database while the page is out of sight, and then only a new frame can open one.
 */
export function openStore(name: string, part: string): UseStore {
  let opened: { by: Window; connection: Promise<IDBDatabase> } | undefined
  const connect = (by: Window) => {
    if (opened?.by !== by) opened = { by, connection: open(by, name, part) }
    return opened.connection
  }
  return async (mode, work) => {
    const by = opener
    // What is kept for after a power cut must lie on the disk by then.
    const run = async () =>
      work((await connect(opener)).transaction(part, mode, { durability: 'strict' }).objectStore(part))
    try {
      return await run()
    } catch (failure) {
      if (!hasStorage || !isLost(failure)) throw failure
      // Another call may have found out before.
      if (by === opener) opener = addFrame()
      return run()
    }
  }
}

const open = (by: Window, name: string, part: string) =>
  new Promise<IDBDatabase>((resolve, reject) => {
    const opening = by.indexedDB.open(name)
    opening.onupgradeneeded = () => opening.result.createObjectStore(part)
    opening.onsuccess = () => {
      hasStorage = true
      resolve(opening.result)
    }
    opening.onerror = () => reject(opening.error!)
  })

/** By its name, since a frame has classes of its own. */
const isLost = (failure: unknown) =>
  /^(UnknownError|InvalidStateError|AbortError)$/.test((failure as DOMException | null)?.name ?? '')

/** The former one stays: calls that it still has to fail would wait for ever. */
function addFrame(): Window {
  const frame = document.createElement('iframe')
  frame.hidden = true
  document.body.append(frame)
  return frame.contentWindow!
}
