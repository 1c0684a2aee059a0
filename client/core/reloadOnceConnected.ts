import { exchange, underPolicy } from './http.ts'

/**
 * For a page whose files didn't come. Without a connection it offers "Retry...", and starts the application again once
 * the service answers, since a browser doesn't ask twice for a script that it failed to get. After an upgrade of the
 * service the files have other names, and the application starts again at once. False when neither was the reason, or
 * the user gives up.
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
  const isNeeded = tries > 1 || (await isUpgraded())
  if (isNeeded) location.reload()
  return isNeeded
}

/** Whether the start page now names another script than the one that is running. */
async function isUpgraded(): Promise<boolean> {
  const running = document.querySelector('script[type=module][src]')?.getAttribute('src')
  const reply = await fetch('./', { cache: 'no-store' }).catch(() => undefined)
  return Boolean(running && reply?.ok && !(await reply.text()).includes(running))
}
