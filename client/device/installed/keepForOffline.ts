/**
 * Has the application's files and its storage kept on the device, so that it starts without a connection. Never fails:
 * a browser that keeps nothing needs the connection.
 */
export async function keepForOffline(): Promise<void> {
  // Unless it is asked not to, a browser that is short of room clears the storage, with a phone's binding and a
  // station's clocks.
  void navigator.storage?.persist().catch(() => undefined)
  // The first page comes first.
  await new Promise((resolve) => (globalThis.requestIdleCallback ?? setTimeout)(resolve))
  const { serviceWorker } = navigator
  if (!serviceWorker.controller) serviceWorker.addEventListener('controllerchange', keepWhatWasUsed, { once: true })
  if (!(await serviceWorker.getRegistration().catch(() => undefined))) await clearFiles().catch(() => undefined)
  const kept = await serviceWorker.register('sw.js').catch(() => undefined)
  kept?.addEventListener('updatefound', () => giveWay(kept))
}

/**
 * A full phone has no room for a new version beside the old one, which would then run for ever, without the files that it
 * still has to fetch. The next start comes from the service in its place.
 */
function giveWay(kept: ServiceWorkerRegistration) {
  const { active, installing } = kept
  const follow = async () => {
    if (active && installing?.state === 'redundant' && (await isFull())) await kept.unregister()
  }
  installing?.addEventListener('statechange', () => void follow(), { once: true })
}

/** What was given up makes room for its successor. */
async function clearFiles() {
  const scope = new URL('.', document.baseURI).href
  for (const name of await caches.keys()) if (name.endsWith(scope)) await caches.delete(name)
}

/** Whether the browser refuses as much as a new version takes. Nothing else tells that from a lost connection. */
async function isFull(): Promise<boolean> {
  const name = 'room'
  const room = await caches.open(name)
  const isRefused = await room.put(name, new Response(new Uint8Array(5 * 2 ** 20))).then(
    () => false,
    (failure: Error) => failure.name === 'QuotaExceededError',
  )
  await caches.delete(name)
  return isRefused
}

/** Texts and fonts are kept as they pass the service worker; those of the very first run came before it stood. */
function keepWhatWasUsed() {
  const folders = ['translations/', 'assets/'].map((folder) => new URL(folder, document.baseURI).href)
  // Also what is still on its way.
  new PerformanceObserver((entries) => {
    const urlsToCache = (entries.getEntries() as PerformanceResourceTiming[])
      .filter(({ name, workerStart }) => !workerStart && folders.some((folder) => name.startsWith(folder)))
      .map(({ name }) => name)
    navigator.serviceWorker.controller?.postMessage({ type: 'CACHE_URLS', payload: { urlsToCache } })
  }).observe({ type: 'resource', buffered: true })
}
