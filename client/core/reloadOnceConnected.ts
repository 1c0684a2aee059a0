import { exchange, underPolicy } from './http.ts'

const place = 'started anew for'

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
  const isTried = sessionStorage.getItem(place) === location.href
  if (isTried) sessionStorage.removeItem(place)
  else {
    sessionStorage.setItem(place, location.href)
    location.reload()
  }
  return !isTried
}
