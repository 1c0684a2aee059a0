import { exchange, underPolicy } from './http.ts'

/** Milliseconds within which a second failure of the same page shows that a new start hasn't helped. */
const justNow = 60_000

/**
 * For a page whose files didn't come: starts the application again once the service answers, since a browser doesn't ask
 * twice for a script that it failed to get, and after an upgrade of the service the scripts have other names. Without a
 * connection it offers "Retry...". False when the user gives up, or when a new start has just not helped.
 */
export async function reloadOnceConnected(): Promise<boolean> {
  try {
    await underPolicy(() => exchange({ method: 'GET', path: '/public/api/Companies/' }))
  } catch {
    return false
  }
  // Kept by the page's address, for a window may stand open over several upgrades.
  const place = `started anew for ${location.href}`
  const isTried = Date.now() - Number(sessionStorage.getItem(place)) < justNow
  if (isTried) return false
  sessionStorage.setItem(place, String(Date.now()))
  location.reload()
  return true
}
