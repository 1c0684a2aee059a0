import type { Browser, Page, Route } from 'playwright-core'
import { open, openPage } from './browser.ts'
import type { Figure } from './measure.ts'

/** How often a user on a slow line waits for the service, on his first way through the application. */
export async function measureRoundTrips(browser: Browser, url: string): Promise<Figure[]> {
  const page = await openPage(browser)
  await page.goto(`${url}/#/Login/DEMO`)
  await page.getByLabel('USERNAME').fill('admin')
  await page.getByLabel('PASSWORD', { exact: true }).fill('kestrova-demo')
  const count = async (name: string, most: number, act: () => Promise<unknown>, selector: string): Promise<Figure> => ({
    name: `Round trips that wait for each other ${name}`,
    value: await countRoundTrips(page, act, selector),
    unit: 'trips',
    limit: { most },
  })
  const signIn = () => page.getByRole('button', { name: 'SIGN IN' }).click()
  const goTo = (path: string) => () => open(page, path)
  const figures = [
    await count(
      'from SIGN IN to the main page',
      4,
      signIn,
      '[data-ui]:has(nav):has(main a[href="#/Accounting"]):has(main img)',
    ),
    await count('for the first listing', 3, goTo('/Accounting/Master/DebtorListing'), 'tbody tr + tr + tr'),
    await count('for a new order', 3, goTo('/Inventory/Transaction/SalesOrder'), 'main input[role=combobox]'),
  ]
  await page.context().close()
  return figures
}

/** Holds every request back until the page has nothing more to ask, then answers them together: that is one trip. */
async function countRoundTrips(page: Page, act: () => Promise<unknown>, selector: string): Promise<number> {
  // The user types or reads for a moment.
  await page.waitForTimeout(2000)
  const held: Route[] = []
  await page.route('**/*', (route) => void held.push(route))
  await act()
  for (let trips = 0; trips < 30; trips++) {
    for (let seen = -1; seen !== held.length; await page.waitForTimeout(600)) seen = held.length
    const isWaiting = await page.locator('[data-waiting], [role=progressbar]:visible').count()
    const isShown = !isWaiting && (await page.locator(selector).count()) > 0
    if (process.env.SHOW_TRIPS)
      console.log(
        trips + 1,
        isShown,
        held
          .map((route) =>
            route
              .request()
              .url()
              .replace(/^.*?\/\/[^/]+/, ''),
          )
          .join(' '),
      )
    const answering = held.splice(0).map(async (route) => route.fulfill({ response: await route.fetch() }))
    await Promise.all(answering)
    if (!isShown) continue
    await Promise.all(held.splice(0).map((route) => route.continue()))
    await page.unroute('**/*')
    return trips
  }
  throw new Error(`${selector} never came.`)
}
