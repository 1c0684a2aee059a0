/*
 * Adds 300,000 copies to the catalogue, times its first hundred pages through the API under four
 * filters, and then times taps on a long page in a slowed browser. The copies and the page size
 * live in the service's database, so the order matters: the pages are read first, the page size is
 * raised only for the taps, and afterwards it is set to 20 and the copies are deleted.
 */
import { open, openBrowser, openPage, signIn, slowDown, timeReaction } from './browser.ts'
import { connect } from './connect.ts'
import { type Figure, percentile95, timeSearches } from './measure.ts'
import type { BenchService } from './startService.ts'

/** The catalogue of 300,000 products, which are gone again afterwards. */
export async function measureCatalogue(service: BenchService): Promise<Figure[]> {
  const run = (statement: string) => service.inDatabase((client) => client.query(statement))
  const setPageSize = (size: number) => run(`update qel_setting set qelt_action_value = '${size}' where qelt_no = 25`)
  // Copies of the demo's products, sorted before them. Only those within reach of a hundred pages need a picture.
  await run(`insert into productmst (prdt_code, prdt_name1, prdt_unit, prdt_price, prdt_group, prdt_category,
    prdt_brand,
      prdt_model, prdt_color, prdt_picture, prdt_userdefine1)
    select 'A' || lpad(n::text, 6, '0'), 'Copy', prdt_unit, prdt_price, prdt_group, prdt_category, prdt_brand,
      prdt_model, prdt_color, case when n < 40000 then prdt_picture end, 'bench'
    from generate_series(1, 300000) n join productmst on prdt_no = 1 + n % 100`)
  await run('vacuum analyze productmst')
  const { rows } = await run('select prdt_group, prdt_category, prdt_brand from productmst where prdt_no = 1')
  const { prdt_group: group, prdt_category: category, prdt_brand: brand } = rows[0]
  const { send, end } = await connect(service)
  const pages: number[] = []
  // No filter first, then the group, the category and the brand of product 1, one at a time. Runs
  // count from 0 but pages from 1. The slowest of the four is reported.
  for (const values of ['0/0/0/0/0', `${group}/0/0/0/0`, `0/${category}/0/0/0`, `0/0/${brand}/0/0`])
    pages.push(
      percentile95(
        await timeSearches(100, (page) => send('GET', `/api/Product/ProductGroupList/${values}?page=${page + 1}`)),
      ),
    )
  end()

  // timeTaps waits for the 500th button, so one page must hold that many tiles.
  await setPageSize(500)
  const taps = await timeTaps(service.url)
  await setPageSize(20)
  // The mark in prdt_userdefine1 tells the copies from the demo's own products.
  await run(`delete from productmst where prdt_userdefine1 = 'bench'`)
  await run('vacuum analyze productmst')
  return [
    {
      name: 'One of the first hundred catalogue pages of 300,000 products',
      value: Math.max(...pages),
      unit: 'ms',
      limit: { most: 50 },
    },
    { name: '"+" among 500 tiles, four times slowed', value: percentile95(taps), unit: 'ms', limit: { most: 100 } },
  ]
}

async function timeTaps(url: string): Promise<number[]> {
  const browser = await openBrowser()
  try {
    const page = await openPage(browser)
    await signIn(page, url)
    await page.setViewportSize({ width: 390, height: 844 })
    await open(page, '/Inventory/Transaction/CartOrder/ListOfProducts')
    const buttons = page.locator('[aria-label="Add one"]')
    await buttons.nth(499).waitFor()
    // Slowed only once all the tiles stand, so that signing in and loading them keep their usual
    // speed.
    await slowDown(page, 4)
    const times: number[] = []
    // Two that are in sight: a page that a script scrolls beneath the finger takes the next tap for a slip.
    for (let tap = 0; tap < 40; tap++) times.push(await timeReaction(page, () => buttons.nth(tap % 2).click()))
    return times
  } finally {
    await browser.close()
  }
}
