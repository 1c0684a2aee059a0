import { exchange, underPolicy } from './http.ts'

/**
 * For a page whose files didn't come. Without a connection it offers "Retry...", and starts the application again once
 * the service answers, since a browser doesn't ask twice for a script that it failed to get. False when the connection
 * was not the reason, or the user gives up.
 */
export async function reloadOnceConnected(): Promise<boolean> {
  let tries = 0
  try {
    await underPolicy(() => {
      tries++
      return exchange({ method: 'GET', path: '/public/api/Companies/' })
    })
  } catch {
    return false
  }
  if (tries > 1) location.reload()
  return tries > 1
}
