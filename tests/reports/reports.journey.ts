/*
 * Walks report and listing screens in a signed-in browser and checks that they lead on to one
 * another, filter, print, copy and export correctly. The helper go performs a move and waits until
 * the next page has its table; drill repeats it down the levels of a report and answers the
 * addresses passed, which the first test ticks off against the route table. Tests about long lists
 * call sellMuch before they open the page, because its route must be in place when the figures are
 * requested. Where a test takes faults from signIn, it ends by expecting that list to be empty.
 */
import { readFile } from 'node:fs/promises'
import { read, utils } from '@e965/xlsx'
import type { Page } from 'playwright-core'
import { expect, test } from 'vitest'
import { matchRoute } from '../../common/routes/matchRoute.ts'
import { routes } from '../../common/routes/routes.ts'
import { addDays, todayIn, weekOf } from '../../common/rules/businessDays.ts'
import { callAs } from '../callAs.ts'
import { choose } from '../choose.ts'
import { open, signIn, useBrowser } from '../openBrowser.ts'

useBrowser()

const today = todayIn('Asia/Kuala_Lumpur')
/**
 * The screens are addressed by the hash: "#/Reports/Sales" gives "/Reports/Sales", and a query
 * behind it is kept.
 */
const pathOf = (page: Page) => new URL(page.url()).hash.slice(1)

/** Goes somewhere by `act`, and waits until the page there has its answer. */
async function go(page: Page, act: () => Promise<unknown>) {
  // The old heading is held as an element, not as a locator, which would find the next page's
  // heading just as well. Without waiting for it to go, the table of the page being left could
  // satisfy the last wait. A page without a heading skips that step.
  const before = await page.$('h1')
  await act()
  await before?.waitForElementState('hidden')
  await page.locator('section[aria-busy="false"] table').first().waitFor()
}

/** Clicks the first row of each level until one leads nowhere or opens a slide. Answers the addresses on the way. */
async function drill(page: Page, path: string): Promise<string[]> {
  await go(page, () => open(page, path))
  const passed = [path]
  for (;;) {
    // The locator is evaluated anew on each round, so the count belongs to the level just reached.
    // No arrows means that the path ends here.
    const arrows = page.getByRole('button', { name: 'Open', exact: true })
    if (!(await arrows.count())) return passed
    // A table whose first column is Document or Product opens its rows in a slide instead of on a
    // page. The address is then not followed further, so nothing is added to the answer. Such a
    // column in any other place doesn't count.
    if (
      await page
        .getByRole('columnheader', { name: /^(Document|Product)$/ })
        .and(page.locator(':first-child'))
        .count()
    ) {
      await arrows.first().click()
      await page
        .getByRole('dialog')
        .getByText(/\d\.\d\d/)
        .first()
        .waitFor()
      await page.getByRole('dialog').getByRole('button', { name: 'Close' }).last().click()
      return passed
    }
    await go(page, () => arrows.first().click())
    passed.push(pathOf(page))
  }
}

test('every report of sales, purchases and top sellers opens, and leads as far as it goes', {
  timeout: 900_000,
}, async () => {
  const accounts = await callAs('accounts')
  const year = Number(today.slice(0, 4))
  const { page, faults } = await signIn('accounts')
  // Failed answers go into the same list as the page's own faults, so a refused request fails the
  // test at its end even if the screen hides it.
  page.on('response', (reply) => reply.status() >= 400 && faults.push(`${reply.status()} ${reply.url()}`))
  // A customer and his usual salesman have figures in most periods.
  const debtor = (await accounts.get('/api/Debtor/2')).body
  const keys: Record<string, unknown> = {
    slmn_no: debtor.dbtr_salesman_no,
    dbtr_no: debtor.dbtr_no,
    dbtor_no: debtor.dbtr_no,
    prdt_no: 1,
    month: 1,
    week: 2,
    year,
    hd_trandate: today,
  }
  // Replaces each placeholder by its key, and by 1 where the key is missing or null:
  // "/:month/:week/:other" becomes "/1/2/1".
  const fill = (path: string) => path.replace(/:(\w+)/g, (_, field: string) => String((keys[field] ?? 1) as string))
  const all = routes.filter(
    ({ path, screen }) => /^\/Reports\/(Sales|Purchase|Product\/Top)/.test(path) && screen !== 'CoreMenuCtrl',
  )
  const seen = new Set<string>()
  // Addresses hold real numbers and routes hold placeholders, so the two are compared by screen.
  // The query is cut off before matching, and an address that matches no route throws here.
  const note = (paths: string[]) => paths.forEach((path) => seen.add(matchRoute(path.split('?')[0]!)!.entry.screen))

  for (const { path } of all.filter((one) => /(Today|ly)$|BySalesman\/By.*:|Transaction.*:/.test(one.path)))
    note(await drill(page, fill(path)))
  // What no row has led to, such as the documents of an hour without any, is opened by its address.
  const query =
    '?hd_customer=1&hd_salesman=1&hd_source=1&hd_store=1&prdt_no=1' +
    `&hd_trandate=${today}&hour=01&month_number=1&week_number=2&year_number=${year}`
  // What has been seen is looked up again on each round, so a drill that passes several screens
  // spares them their own turn. The copy is reversed, which leaves the order of the routes as it
  // was.
  for (const { path, screen } of all.toReversed()) if (!seen.has(screen)) note(await drill(page, fill(path) + query))
  // Each drill also answers the address it began with, so what remains here are screens whose
  // filled address was matched to a different one.
  expect(all.filter(({ screen }) => !seen.has(screen))).toEqual([])
  expect(faults).toEqual([])
})

test('a product is found in the catalogue, and its stock followed from a bar to its stores', async () => {
  const { page, faults } = await signIn('sales')
  await open(page, '/Reports/Product/Catalog')
  await page.getByRole('button', { name: 'SEARCH', exact: true }).click()
  await page.getByText('You need to have at least 1 choice to proceed!').waitFor()
  const [{ prdt_code }] = (await (await callAs('sales')).get('/api/Product/ProductCatalog/1')).body.data
  await choose(page, 'Code', prdt_code)
  await page.getByRole('button', { name: 'SEARCH', exact: true }).click()
  await page.getByRole('cell', { name: prdt_code }).click()
  await page.getByRole('img', { name: 'Picture' }).waitFor()
  // Going back must bring the found product again without another search.
  await page.goBack()
  await page.getByRole('cell', { name: prdt_code }).waitFor()

  await open(page, '/Reports/Product/StockBalance')
  await choose(page, 'Store', 'Klang')
  await page.getByRole('button', { name: 'SEARCH', exact: true }).click()
  await page.getByRole('cell', { name: 'KLG' }).first().waitFor()
  await page.getByRole('button', { name: 'Chart' }).click()
  const bar = page.getByRole('figure').getByRole('link').first()
  // The text of the bar up to its first white space is taken as the code, which the page behind it
  // must show before a colon.
  const [code] = (await bar.innerText()).split(/\s/)
  await bar.click()
  await page.getByText(`${code}: `).waitFor()
  await page.getByRole('cell', { name: 'KLG' }).waitFor()
  expect(faults).toEqual([])
})

test("on a phone, from a store's till sales to a bill's lines, and from a tour to its bills", async () => {
  const { page, faults } = await signIn('accounts', 'phone', 'Kestrova Retail')
  await open(page, '/Reports/Sales/Store/Monthly')
  // Force skips the check that the switch itself can receive the click, as when something is drawn
  // over it.
  await page.getByRole('switch').check({ force: true })
  await page.getByRole('listitem').filter({ hasText: 'SRJ' }).tap()
  await page.getByRole('definition').getByText('POS Sales Only').waitFor()
  // A day has fewer bills to read than a month.
  const { week, year } = weekOf(addDays(today, -10))
  // Keeps the store's number and changes the period: with week 20 of 2025, "Monthly/ByStore/3"
  // becomes "Weekly/ByStore/Detail/3/20/2025".
  await go(page, () =>
    open(page, pathOf(page).replace(/Monthly(\/ByStore)(\/\d+)/, `Weekly$1/Detail$2/${week}/${year}`)),
  )
  await page.locator('tbody').getByRole('button', { name: 'Open' }).first().tap()
  await page.getByRole('heading', { name: 'Sales Report Detail' }).waitFor()
  // The restriction to till sales has to outlast a reload.
  await page.reload()
  await page.getByText('POS Sales Only').waitFor()
  const bills = page.getByRole('listitem').filter({ hasText: 'Document:' })
  await bills.first().waitFor()
  // Lists the bills without "Cash", so a failure shows their text. The wait before it matters,
  // since an empty list would pass.
  expect((await bills.allInnerTexts()).filter((text) => !text.includes('Cash'))).toEqual([])
  await bills.first().tap()
  await page.getByRole('dialog').getByRole('cell').first().waitFor()
  await page.getByRole('dialog').getByRole('button', { name: 'Close' }).last().tap()

  for (const road of ['Agency', 'Guide']) {
    await open(page, `/Reports/TourSalesReports/Tour${road}Sales`)
    await page.getByLabel('Date From').first().fill('01/01/2020')
    await page.getByRole('button', { name: 'Search', exact: true }).tap()
    const day = page.getByRole('listitem').filter({ hasText: 'Total Sales' }).nth(3)
    // Of "1,234.50" this takes "234.50", which is still found below because getByText accepts a
    // part of the text.
    const [total] = /\d+\.\d\d/.exec(await day.innerText())!
    await day.tap()
    await page.getByText('Sticker No').first().waitFor()
    await page.getByText(total).first().waitFor()
    await page
      .getByRole('link', { name: /Bills\)/ })
      .first()
      .tap()
    await page
      .getByRole('cell', { name: /\d\.\d\d/ })
      .first()
      .waitFor()
  }
  expect(faults).toEqual([])
})

/** A year that has just begun has sold few products yet: the report gets as many as it lists. */
const sellMuch = (page: Page) =>
  page.route('**/api/BillHeader/TopSelling/Yearly/**', async (route) => {
    // Each row says "Tea" once, so counting that word in a copy counts its rows.
    const data = Array.from({ length: 100 }, (_, place) => ({ prdt_no: place + 1, dt_desc: 'Tea', qty_sales: 1 }))
    await route.fulfill({ json: { today, data } })
  })

test('a list printed from the browser is on the paper to its last row', async () => {
  const { page } = await signIn('accounts')
  await sellMuch(page)
  await go(page, () => open(page, '/Reports/Product/TopSelling/Yearly/ByStore/9999/COMPANY/0'))
  await page.locator('tbody td').first().waitFor()
  await page.emulateMedia({ media: 'print' })
  const [rowCount, height] = await page.evaluate(() => {
    // Emulating the medium changes only the styles; the event that a real print would send has to
    // be dispatched by hand.
    dispatchEvent(new Event('beforeprint'))
    return [document.querySelectorAll('tbody tr').length, document.documentElement.scrollHeight]
  })
  expect(rowCount).toBe(100)
  // A list still confined to a scrolling box would leave the document far shorter than 100 rows of
  // 28 pixels.
  expect(height).toBeGreaterThan(100 * 28)
})

test('what is copied from a list has every row that was marked, also those scrolled out of view', async () => {
  const { page } = await signIn('accounts')
  await page.context().grantPermissions(['clipboard-read', 'clipboard-write'])
  await sellMuch(page)
  await go(page, () => open(page, '/Reports/Product/TopSelling/Yearly/ByStore/9999/COMPANY/0'))
  await page.locator('tbody td').first().waitFor()
  const countCopied = async () => {
    await page.keyboard.press('Control+C')
    return (await page.evaluate(() => navigator.clipboard.readText())).match(/Tea/g)?.length
  }
  // The selection begins in the first cell before anything is scrolled, and is extended to the
  // last cell afterwards, so its beginning has to survive while the rows are out of view.
  await page.evaluate(() => getSelection()!.selectAllChildren(document.querySelector('tbody td')!))
  for (const part of await page.locator('tbody').all()) await part.scrollIntoViewIfNeeded()
  await page.evaluate(() => getSelection()!.extend(Array.from(document.querySelectorAll('tbody td')).at(-1)!, 1))
  expect(await countCopied()).toBe(100)

  await page.reload()
  await page.locator('tbody td').first().waitFor()
  await page.keyboard.press('Control+A')
  expect(await countCopied()).toBe(100)
})

test('what is taken along of the top sellers tells its period, its store and what it leaves out', async () => {
  const { page, faults } = await signIn('accounts')
  await sellMuch(page)
  await go(page, () => open(page, '/Reports/Product/TopSelling/Yearly/ByStore/9999/COMPANY/0'))
  await page.evaluate(() => (window.print = () => undefined))
  const take = async (item: string) => {
    await page.getByRole('button', { name: 'Print or export' }).click()
    await page.getByRole('menuitem', { name: item }).click()
  }
  const about = /^By Store: COMPANY · Today: .* \d{4}, Yearly · The best 100, less returned goods · With free goods$/
  await take('PRINT')
  const paper = page.locator('body > div:has(> time)')
  await paper.waitFor({ state: 'attached' })
  expect(await paper.locator('caption').textContent()).toMatch(about)
  expect(await paper.locator('time').textContent()).toMatch(/^\d\d\/\d\d\/\d{4} \d\d:\d\d$/)
  await page.evaluate(() => dispatchEvent(new Event('afterprint')))

  // The wait for the download starts before the click, or a quick one would be missed.
  const [download] = await Promise.all([page.waitForEvent('download'), take('SPREADSHEET')])
  const [sheet] = Object.values(read(await readFile(await download.path())).Sheets)
  // With header 1 each row is read as an array of cells; the last must be a single cell with the
  // same words as the paper's caption.
  expect(utils.sheet_to_json<string[]>(sheet!, { header: 1 }).at(-1)).toEqual([expect.stringMatching(about)])
  expect(faults).toEqual([])
})

test('a list that is printed from a wide window has all its columns on a narrow page', async () => {
  const { page, faults } = await signIn('accounts')
  await go(page, () => open(page, '/Inventory/Transaction/TaxInvoiceListing'))
  await page.locator('tbody td').first().waitFor()
  // Cards may be drawn only for a moment while the PDF is made, so an observer leaves a lasting
  // mark on the body. It disconnects first, because that mark is itself a change it would be told
  // of.
  await page.evaluate(() => {
    new MutationObserver((_changes, observer) => {
      if (!document.querySelector('[data-cards]')) return
      observer.disconnect()
      document.body.dataset.drawnAs = 'cards'
    }).observe(document.body, { subtree: true, childList: true, attributes: true })
  })
  await page.pdf({ format: 'A4', margin: { left: '10mm', right: '10mm' } })
  expect(await page.evaluate(() => document.body.dataset.drawnAs)).toBeUndefined()

  await page.emulateMedia({ media: 'print' })
  // A4 is 210 mm wide; less two margins of 10 mm that is 190 mm, or about 718 pixels at 96 to the
  // inch.
  await page.setViewportSize({ width: 718, height: 1000 })
  const ends = await page.evaluate(() =>
    Array.from(document.querySelectorAll('thead th'), (head) => head.getBoundingClientRect().right),
  )
  // Also guards the next check, as the maximum of no columns is minus infinity and would pass.
  expect(ends.length).toBeGreaterThan(6)
  expect(Math.max(...ends)).toBeLessThanOrEqual(718)
  const pages = page.getByRole('group', { name: 'Pages' })
  // Roles are sought among visible elements only, so 0 means that no page button shows on paper.
  expect([await pages.innerText(), await pages.getByRole('button').count()]).toEqual([
    expect.stringMatching(/^Page 1 of \d+ \(\d+ Items\)$/),
    0,
  ])
  expect(faults).toEqual([])
})
