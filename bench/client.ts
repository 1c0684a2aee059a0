/*
 * Times what a user sees in the browser: the first visit, moving between modules, a large export,
 * typing and a long order. The first visits each take a fresh page; the other measurements share
 * one signed-in page and run one after another, so each starts where the last one left it. The
 * figures for a slow line are gathered apart from these, without that page.
 */
import type { Browser, Page } from 'playwright-core'
import { open, openBrowser, openPage, signIn, slowDown, timeReaction } from './browser.ts'
import { measureChineseFont } from './chineseFont.ts'
import { measureLongOrder } from './longOrder.ts'
import { type Figure, percentile95 } from './measure.ts'
import { measureRoundTrips } from './roundTrips.ts'
import type { BenchService } from './startService.ts'
import { measureTyping } from './typing.ts'

/** What a user waits for at his screen. */
export async function measureClient(service: BenchService): Promise<Figure[]> {
  const browser = await openBrowser()
  try {
    const signInPage = await measureSignInPage(browser, service.url)
    const page = await openPage(browser)
    await signIn(page, service.url)
    const menus = await measureMenus(page)
    const exports = await measureExport(page, service)
    const typing = await measureTyping(page)
    // Last, since an order asks before it lets anybody leave.
    await slowDown(page, 1)
    const longOrder = await measureLongOrder(page, service)
    return [...signInPage, menus, ...typing, ...exports, ...longOrder]
  } finally {
    await browser.close()
  }
}

/** What a user on a slow line waits for. */
export async function measureLine(service: BenchService): Promise<Figure[]> {
  const browser = await openBrowser()
  const trips = await measureRoundTrips(browser, service.url).finally(() => browser.close())
  return [...trips, await measureChineseFont(service.url)]
}

/** Each run is a first visit with nothing stored. */
async function measureSignInPage(browser: Browser, url: string): Promise<Figure[]> {
  const sizes: number[] = []
  const times: number[] = []
  for (let run = 0; run < 20; run++) {
    const page = await openPage(browser, 4)
    // Asked for before the page's own scripts run, so that the first frame with the form can't be
    // missed. The time counts from the opening of the document.
    await page.addInitScript(() => {
      window.reaction = window.whenPainted('input[type=password]')
    })
    // A quiet network means that the scripts and styles have arrived before they are summed.
    await page.goto(`${url}/#/Login/DEMO`, { waitUntil: 'networkidle' })
    times.push(await page.evaluate(() => window.reaction))
    sizes.push(await page.evaluate(sumScriptAndStyle))
    // Each page has a context of its own, and closing it throws away what this visit stored.
    await page.context().close()
  }
  return [
    {
      name: 'Compressed script and style of the sign-in page',
      value: Math.max(...sizes) / 1024,
      unit: 'KB',
      limit: { most: 250 },
    },
    {
      name: 'First visit until the sign-in form shows, four times slowed',
      value: percentile95(times),
      unit: 'ms',
      limit: { most: 1500 },
    },
  ]
}

/**
 * Runs inside the page, so it can use nothing from this module. encodedBodySize is the size before
 * decompression.
 */
function sumScriptAndStyle(): number {
  const files = performance.getEntriesByType('resource') as PerformanceResourceTiming[]
  return files
    .filter(({ name }) => /\.(js|css)$/.test(name))
    .reduce((sum, { encodedBodySize }) => sum + encodedBodySize, 0)
}

/**
 * From module to module by the links at the side. A page stands when it shows entries of its own module and no others.
 */
async function measureMenus(page: Page): Promise<Figure> {
  const links = await page.getByRole('navigation', { name: 'Modules' }).getByRole('link').all()
  const times: number[] = []
  for (let round = 0; round < 5; round++) {
    for (const link of links) {
      // For a link to #/Accounting this finds #/Accounting/Master. The slash keeps out the link
      // itself and a module whose path merely begins alike.
      const own = `a[href^="${await link.getAttribute('href')}/"]`
      // While entries of the previous module still stand, the :not part fails, so the old page
      // can't end the measurement early.
      times.push(await timeReaction(page, () => link.click(), `main:has(${own}):not(:has(a:not(${own})))`))
    }
  }
  return { name: 'Opening a menu page', value: percentile95(times), unit: 'ms', limit: { most: 100 } }
}

/** Saves a listing as a workbook while somebody goes on typing. */
async function measureExport(page: Page, service: BenchService): Promise<Figure[]> {
  const columns = 'dbtr_name1, dbtr_area_no, dbtr_term, dbtr_off_tel, dbtr_currency, dbtr_limit, dbtr_balance'
  // Goes round the debtors numbered 1 to 16: X1 is a copy of debtor 2 and X16 of debtor 1.
  await service.inDatabase((client) =>
    client.query(
      `insert into debtormst (dbtr_code, ${columns}) select 'X' || n, ${columns} from generate_series(1, 20000) n
        join debtormst on dbtr_no = 1 + n % 16`,
    ),
  )
  await open(page, '/Accounting/Master/DebtorListing')
  const times: number[] = []
  const whileExporting: number[] = []
  const search = page.getByRole('searchbox')
  await search.waitFor()
  await page.getByRole('button', { name: 'Search Options' }).click()
  for (let run = 0; run < 5; run++) {
    const start = performance.now()
    let isSaved = false
    // The wait begins before the click that causes the download, or the event could be missed. The
    // path is given only once the file is complete, so the time includes writing it.
    const saved = page
      .waitForEvent('download')
      .then((file) => file.path())
      .then(() => {
        times.push(performance.now() - start)
        isSaved = true
      })
    await page.getByRole('button', { name: 'EXPORT' }).click()
    await search.focus()
    // Each key waits for its frame before the next is pressed, and these waits also let the
    // handler above set isSaved.
    while (!isSaved) whileExporting.push(await timeReaction(page, () => page.keyboard.press('x')))
    await saved
  }
  return [
    { name: 'Exporting 20,000 rows', value: percentile95(times) / 1000, unit: 's', limit: { most: 5 } },
    { name: 'Typing while they are exported', value: percentile95(whileExporting), unit: 'ms', limit: { most: 100 } },
  ]
}
