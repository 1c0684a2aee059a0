import { type Browser, chromium, type Page } from 'playwright-core'
import { leanChromium } from './leanChromium.ts'

/** Opens a browser whose pages are the product's, each with nothing stored. */
export const openBrowser = (env: Record<string, string> = {}): Promise<Browser> =>
  chromium.launch({ executablePath: process.env.CHROMIUM, args: [leanChromium], env: { ...process.env, ...env } })

/** A first visitor's page. `slowness` 4 makes its processor four times slower, as on a cheap phone. */
export async function openPage(browser: Browser, slowness = 1): Promise<Page> {
  const context = await browser.newContext({ viewport: { width: 1440, height: 900 }, locale: 'en-GB' })
  context.setDefaultTimeout(60_000)
  await context.addInitScript(addWhenPainted)
  const page = await context.newPage()
  await slowDown(page, slowness)
  return page
}

/** Runs in the page, before its own scripts. */
export function addWhenPainted(): void {
  window.whenPainted = (selector) =>
    new Promise((resolve) =>
      requestAnimationFrame(function look() {
        // A page that still waits for its texts is there, but can't be seen.
        if (!document.querySelector(selector) || document.querySelector('[data-waiting]'))
          return requestAnimationFrame(look)
        // A message sent while a frame is made arrives once it is painted.
        const { port1, port2 } = new MessageChannel()
        port1.onmessage = () => resolve(performance.now())
        return port2.postMessage(null)
      }),
    )
}

export async function slowDown(page: Page, slowness: number): Promise<void> {
  const session = await page.context().newCDPSession(page)
  await session.send('Emulation.setCPUThrottlingRate', { rate: slowness })
}

/** Signs the demo's `admin` in as he does himself. */
export async function signIn(page: Page, url: string): Promise<void> {
  await page.goto(`${url}/#/Login/DEMO`)
  await page.getByLabel('USERNAME').fill('admin')
  await page.getByLabel('PASSWORD', { exact: true }).fill('kestrova-demo')
  await page.getByRole('button', { name: 'SIGN IN' }).click()
  await page.getByText('Main Menus').waitFor()
  await page.waitForLoadState('networkidle')
}

/** Goes to a location path as a link does. */
export const open = (page: Page, path: string): Promise<void> =>
  page.evaluate((hash) => {
    location.hash = hash
  }, path)

/**
 * Milliseconds from a key press or click until the page has painted what it asked for: the first frame in which an
 * element of the selector stands. Without a selector the next frame counts, since a typed letter shows at once.
 */
export async function timeReaction(page: Page, act: () => Promise<unknown>, selector = 'body'): Promise<number> {
  await page.evaluate((wanted) => {
    window.reaction = new Promise((resolve) => {
      // The kind that didn't come must stop listening too: it would look for its selector in every frame of later
      // measurements.
      const listening = new AbortController()
      const follow = ({ timeStamp }: Event) => {
        listening.abort()
        void window.whenPainted(wanted).then((time) => resolve(time - timeStamp))
      }
      for (const kind of ['keydown', 'click'])
        addEventListener(kind, follow, { capture: true, signal: listening.signal })
    })
  }, selector)
  await act()
  return page.evaluate(() => window.reaction)
}

declare global {
  interface Window {
    /**
     * Answers when the page has painted the first frame with an element of the selector, in milliseconds since it was
     * opened.
     */
    whenPainted(selector: string): Promise<number>
    /** How long the page took for its last input. */
    reaction: Promise<number>
  }
}
