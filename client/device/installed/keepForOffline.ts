/** Has the application's files kept on the device, so that it starts without a connection. */
export async function keepForOffline(): Promise<void> {
  // The first page comes first.
  await new Promise((resolve) => (globalThis.requestIdleCallback ?? setTimeout)(resolve))
  const { serviceWorker } = navigator
  if (!serviceWorker.controller) serviceWorker.addEventListener('controllerchange', keepWhatWasUsed, { once: true })
  await serviceWorker.register('sw.js')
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
