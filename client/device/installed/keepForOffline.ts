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
  await serviceWorker.register('sw.js').catch(() => undefined)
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
