import { type Browser, type BrowserContext, type BrowserContextOptions, chromium, type Page } from 'playwright-core'
import { afterAll, beforeAll, expect, inject } from 'vitest'
import { leanChromium } from '../bench/leanChromium.ts'

/** The two windows that every screen has to serve. */
export const windows = {
  desktop: { viewport: { width: 1440, height: 900 } },
  phone: { viewport: { width: 390, height: 844 }, deviceScaleFactor: 2, hasTouch: true, isMobile: true },
} as const

let browser: Browser

/**
 * Call once at the top of a journey file: one browser serves all its journeys. The default one has nothing but pages; what
 * a browser does for its user needs the whole.
 */
export function useBrowser(args: string[] = [], executablePath = process.env.HEADLESS_CHROMIUM): void {
  beforeAll(async () => {
    browser = await chromium.launch({ executablePath, args: [leanChromium, ...args] })
  })
  afterAll(() => browser.close())
}

export interface Visit {
  page: Page
  context: BrowserContext
  /** Faults that the page has reported; a journey ends with `expect(faults).toEqual([])`. */
  faults: string[]
}

/** A window with nothing stored. */
export const openContext = (window: keyof typeof windows, options?: BrowserContextOptions): Promise<BrowserContext> =>
  browser.newContext({ ...windows[window], locale: 'en-GB', timezoneId: 'Asia/Kuala_Lumpur', ...options })

/** A new visitor with nothing stored. */
export async function visit(
  window: keyof typeof windows = 'desktop',
  path = '/',
  timezoneId = 'Asia/Kuala_Lumpur',
  url = inject('url'),
): Promise<Visit> {
  const context = await openContext(window, { timezoneId })
  context.setDefaultTimeout(30_000)
  const page = await context.newPage()
  const faults = watchFaults(page)
  await page.goto(`${url}/#${path}`)
  return { page, context, faults }
}

/** The faults that a page reports from now on. */
export function watchFaults(page: Page): string[] {
  const faults: string[] = []
  page.on('pageerror', (error) => faults.push(error.message))
  page.on('console', (message) => {
    if (message.type() === 'error' && !message.text().startsWith('Failed to load resource')) faults.push(message.text())
  })
  return faults
}

/** Signs a demo user in by typing and clicking, and waits for the main page. */
export async function signIn(
  login: string,
  window: keyof typeof windows = 'desktop',
  company = 'Kestrova Trading',
  timeZone?: string,
): Promise<Visit> {
  const visited = await visit(window, '/Login/DEMO', timeZone)
  await submitSignIn(visited.page, login, company)
  await visited.page.getByText('Main Menus').waitFor()
  return visited
}

/** Fills in the login page for a demo user and sends it. */
export async function submitSignIn(page: Page, login: string, company = 'Kestrova Trading'): Promise<void> {
  await page.getByLabel('USERNAME').waitFor()
  await page.getByRole('combobox', { name: 'Select Company' }).selectOption({ label: company })
  await page.getByLabel('USERNAME').fill(login)
  await page.getByLabel('PASSWORD', { exact: true }).fill('kestrova-demo')
  await page.getByRole('button', { name: 'SIGN IN' }).click()
}

/** Goes to a location path as a link does. */
export async function open(page: Page, path: string): Promise<void> {
  await page.evaluate((hash) => {
    location.hash = hash
  }, path)
  await expect.poll(() => new URL(page.url()).hash).toBe(`#${path}`)
}
