import type { Page, Request } from 'playwright-core'
import { vi } from 'vitest'
import { posRoutes } from '../../common/actions/pos/posRoutes.ts'
import type { RouteEntry } from '../../common/routes/routes.ts'
import { findBarriers } from '../findBarriers.ts'
import { openContext, windows } from '../openBrowser.ts'
import { findAddress } from './findAddress.ts'
import { findEnglish } from './findEnglish.ts'
import { companies, type Demo } from './ownDemo.ts'
import { hasKeyedTwin, type Walker } from './stops.ts'
import { watchPage } from './watchPage.ts'

export interface Sight {
  window: keyof typeof windows
  locale: 'th' | 'zh'
}

/** Screens that show nothing themselves and hand over to another. */
const handsOver: Record<string, string> = {
  [posRoutes.start]: posRoutes.entry,
  '/Reports/Product/StockBalance/Store': '/Reports/Product/StockBalance',
  '/Reports/Product/TopSelling/Today/ByStore/:view_by': '/Reports/Product/TopSelling/Today',
}

/** Reports that show nothing until somebody has been chosen and searched for. */
const waitsForSearch =
  /^\/Reports\/(HumanResource\/(DailyPunctualityChart|\w+Analysis|RawTimesheet|Whereabouts)|\w+\/\w+(Aging|Purchased))$/

/** Tabs and panels, whose content exists only while they are open. */
const folded =
  'main :is([role=tab][aria-selected=false], h2 > [aria-expanded=false]):not([data-walked], [aria-haspopup], :disabled)'

/** Takes away what browsers before 2023 lack. */
function forgetNewer() {
  for (const name of ['toSorted', 'toReversed', 'toSpliced', 'with']) Reflect.deleteProperty(Array.prototype, name)
}

/** Signs somebody in, in a window of his own, and answers how he goes to a page and what he finds wrong with it. */
export async function beginWalk(demo: Demo, stored: ReadonlySet<string>, walker: Walker, { window, locale }: Sight) {
  const context = await openContext(window, { locale, reducedMotion: 'reduce', deviceScaleFactor: 1 })
  await context.addInitScript(watchPage)
  // The desktop has the last browser of an old laptop.
  if (window === 'desktop') await context.addInitScript(forgetNewer)
  const errors: string[] = []
  const openPage = async () => {
    const page = await context.newPage()
    page.setDefaultTimeout(60_000)
    page.on('pageerror', ({ message }) => errors.push(message))
    page.on('console', (line) => {
      const { url } = line.location()
      // The walk's link is refused, and the browser notes every refusal.
      if (line.type() === 'error' && !url.includes('/EmailConfirm/')) errors.push(`${line.text()} ${url}`)
    })
    return { page, settle: watchLoading(page) }
  }
  let { page, settle } = await openPage()
  await signIn(page, demo.url, walker)
  await settle()

  /** Goes on at an address in a new page, where nothing of the last one is left but its user. */
  const turnPage = async (address: string) => {
    await page.close()
    ;({ page, settle } = await openPage())
    await page.goto(`${demo.url}/#${address}`)
    await settle()
  }

  const go = async (address: string) => {
    const isLetGo = await page.evaluate(
      (hash) =>
        new Promise<boolean>((resolve) => {
          watched.forget()
          addEventListener(
            'hashchange',
            () => resolve(!document.querySelector('[role=alertdialog]') && location.hash === `#${hash}`),
            { once: true },
          )
          // The address may be the one on screen.
          history.replaceState(null, '', '#/Elsewhere')
          location.hash = hash
        }),
      address,
    )
    // Documents and the till ask before they let anybody go, and an open question would follow to the next page.
    if (isLetGo) await settle()
    else await turnPage(address)
  }

  const look = async (): Promise<string[]> => {
    const { texts, answers } = await page.evaluate(() => watched.read())
    const isGallery = page.url().includes('#/Sample')
    const english = isGallery ? [] : findEnglish(texts, stored, [...answers, ...companies, page.url()])
    const width = await page.evaluate(() => {
      const scroller = document.querySelector('#mainModuleContainer')!
      return document.documentElement.scrollWidth + scroller.scrollWidth - scroller.clientWidth
    })
    const alerts = await page.locator('[role=alert]').allInnerTexts()
    return [
      ...english.map((text) => `English: ${text}`),
      ...(width > windows[window].viewport.width ? [`scrolls sideways: ${width} px`] : []),
      ...alerts.map((text) => `warns: ${text}`),
      ...(await findBarriers(page)),
    ]
  }

  /** What is wrong with the page as it stands. One that has moved on meanwhile is looked at again. */
  const inspect = async (): Promise<string[]> => {
    for (let tries = 1; ; tries++) {
      const before = await settle()
      const found = await look()
      if (!found.length || tries === 3 || before === (await settle()))
        return [...found, ...errors.splice(0).map((text) => `console: ${text}`)]
    }
  }

  /** Opens a route's address, and then each of its tabs and panels. */
  const walkThrough = async (route: RouteEntry, { address, record }: Awaited<ReturnType<typeof findAddress>>) => {
    const isClaim = route.screen === 'ClaimMemoCtrl' && address !== route.path
    if (isClaim) {
      // A claim is shown as its listing hands it over.
      await go(route.path.replace(/\/:.*/, 'Listing'))
      await page.locator('[name=date]').fill(record.day!)
      await page.keyboard.press('Enter')
      await page.getByText(record.day!).last().click()
    } else await go(address)
    const found = await inspect()
    const shown = new URL(page.url()).hash.slice(1)
    const isThere = isClaim ? shown.endsWith('/AR/CDN') : shown === (handsOver[route.path] ?? address)
    if (!isThere) found.push(`leads to ${shown}`)
    if (waitsForSearch.test(route.path)) {
      await search(page)
      found.push(...(await inspect()))
    }
    // A form has the same panels with and without a record.
    while (!hasKeyedTwin(route) && (await page.evaluate(unfold, folded))) found.push(...(await inspect()))
    return found
  }

  /** What is wrong with a route's page, opened with real keys. */
  const visit = async (route: RouteEntry): Promise<string[]> => {
    const company = walker === 'Kestrova Retail' ? walker : 'Kestrova Trading'
    const found = await findAddress(demo, company, route)
    const tryAgain = async (error: Error) => {
      console.warn(`${route.path} is opened once more, in a new page: ${error.message}`)
      await turnPage(found.address)
      return walkThrough(route, found)
    }
    const faults = await walkThrough(route, found)
      .catch(tryAgain)
      .catch((error: Error) => [error.message])
    return [...new Set(faults)].map((fault) => `${route.path} · ${fault}`)
  }
  return { currentPage: () => page, visit, inspect, end: () => context.close() }
}

async function search(page: Page) {
  const form = page.locator('main form').first()
  if (page.url().includes('/HumanResource/')) await form.getByRole('combobox', { name: /แผนก|部门/ }).click()
  else await form.getByRole('combobox').first().fill('a')
  await page.getByRole('option').first().click()
  await form.locator('[type=submit]').press('Enter')
}

function unfold(selector: string): boolean {
  const next = document.querySelector<HTMLElement>(selector)
  next?.setAttribute('data-walked', '')
  next?.click()
  return Boolean(next)
}

/** Answers how to wait until the page has settled and no script, style or picture is on its way to it. */
function watchLoading(page: Page): () => Promise<number> {
  const loading = new Set<Request>()
  let begun = 0
  page.on('request', (request) => (begun += loading.add(request).size))
  // A worker that ends with its page leaves its requests open for good.
  page.on('worker', (worker) => worker.on('close', () => loading.clear()))
  page.on('framenavigated', () => loading.clear())
  page.on('requestfinished', (request) => loading.delete(request))
  page.on('requestfailed', (request) => loading.delete(request))
  return async () => {
    for (;;) {
      await vi.waitUntil(() => !loading.size, { timeout: 60_000, interval: 5 })
      const before = begun
      const changes = await page.evaluate(() => watched.settle())
      if (begun === before) return changes
    }
  }
}

async function signIn(page: Page, url: string, walker: Walker) {
  await page.goto(`${url}/#${walker === 'support' ? '/SupportLogin' : '/Login/DEMO'}`)
  if (walker === 'visitor') return
  const [login, password] = walker === 'support' ? ['support', 'kestrova-support'] : ['admin', 'kestrova-demo']
  if (walker !== 'support') await page.locator('[name=cboCompanies]').selectOption({ label: walker })
  await page.getByRole('textbox').first().fill(login)
  await page.locator('[type=password]').fill(password)
  await page.keyboard.press('Enter')
  await page.waitForURL((address) => !address.hash.includes('Login'))
}
