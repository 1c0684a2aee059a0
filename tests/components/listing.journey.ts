/*
 * Drives the listing pages in a browser: searching, sorting, paging, exporting, the change of
 * layout at a certain width, and what is shown when the service fails. Each test signs in afresh,
 * opens a listing by its path and reads the page through its accessible roles. An export is read
 * back from the downloaded workbook into rows, so that it can be compared with the codes on show.
 * The tests that provoke failing answers leave `faults` aside; the others expect it to be empty at
 * their end.
 */
import { readFile } from 'node:fs/promises'
import { read, utils } from '@e965/xlsx'
import type { Page } from 'playwright-core'
import { expect, test } from 'vitest'
import { open, signIn, useBrowser } from '../openBrowser.ts'

useBrowser()

const pager = (page: Page) => page.getByRole('group', { name: 'Pages' })
/** First column of the rows on show. */
const codes = (page: Page) => page.locator('tbody tr td:nth-child(2)').allInnerTexts()

async function exportRows(page: Page) {
  // The wait begins before the click and is awaited after it, so a download that starts at once is
  // not missed.
  const download = page.waitForEvent('download')
  await page.getByRole('button', { name: 'EXPORT' }).click()
  const book = read(await readFile(await (await download).path()))
  // The first row of the sheet gives the keys, so `row.Code` is the cell beneath the heading
  // "Code".
  return utils.sheet_to_json<Record<string, unknown>>(book.Sheets.Sheet1!)
}

test('What a clerk searches, sorts and pages through is what the spreadsheet holds', async () => {
  const { page, faults } = await signIn('admin')
  await open(page, '/Accounting/Master/DebtorListing')
  await page.getByRole('button', { name: 'Search Options' }).click()
  // The first field has the focus.
  await page.keyboard.type('300-')
  await page.getByRole('radio', { name: 'Yes' }).check()
  await page.getByRole('button', { name: 'SEARCH', exact: true }).click()
  await page.getByRole('button', { name: 'Code' }).click()
  // The second click must find the column sorted upwards, or it would not turn the order round.
  await page
    .getByRole('columnheader', { name: 'Code', exact: true })
    .and(page.locator('[aria-sort=ascending]'))
    .waitFor()
  await page.getByRole('button', { name: 'Code' }).click()
  await page.locator('[aria-sort=descending]').waitFor()

  const seen: string[] = []
  // From "Page 1 of 3" this takes the 3.
  const pages = Number(/of (\d+)/.exec(await pager(page).innerText())![1])
  expect(pages).toBeGreaterThan(1)
  for (let number = 1; number <= pages; number++) {
    // Without this wait the codes of the page before could be read a second time.
    await pager(page).getByText(`Page ${number} of ${pages}`).waitFor()
    seen.push(...(await codes(page)))
    if (number < pages) await page.getByRole('button', { name: 'Next page' }).click()
  }
  // The set drops duplicates, so this holds only if each code came once and in descending order
  // across the page breaks.
  expect(seen).toEqual([...new Set(seen)].toSorted().toReversed())

  const rows = await exportRows(page)
  // The page on show is the last one by now, yet the export must hold the rows of all pages, in
  // the same order.
  expect(rows.map((row) => row.Code)).toEqual(seen)
  expect(rows.every((row) => typeof row.Limit === 'number')).toBe(true)
  // What is typed and not yet searched counts, and is then on show, too.
  await page.getByRole('textbox', { name: 'Code', exact: true }).fill(seen[0]!)
  // Nothing has pressed SEARCH since the code was filled in; the export itself must apply it, and
  // the table must follow.
  expect((await exportRows(page)).map((row) => row.Code)).toEqual([seen[0]])
  expect(await codes(page)).toEqual([seen[0]])
  expect(faults).toEqual([])
})

test.each(['UserListing', 'UserByBranchListing', 'UserByDepartmentListing'])(
  '%s is exported without its buttons',
  async (listing) => {
    const { page, faults } = await signIn('admin')
    await open(page, `/SetupUtilities/UserSetup/${listing}`)
    // The buttons have to be on show first, or their absence from the sheet would prove nothing.
    await page.getByRole('row', { name: 'admin' }).getByRole('button', { name: 'Reset password' }).waitFor()
    await page.getByRole('button', { name: 'Search Options' }).click()
    const rows = await exportRows(page)
    expect(rows).toContainEqual(expect.objectContaining({ Login: 'admin' }))
    // The keys follow the order of the columns, so a column exported after "Active Flag" would be
    // the last key instead.
    expect(Object.keys(rows[0]!).at(-1)).toBe('Active Flag')
    expect(faults).toEqual([])
  },
)

test('A listing is a table from 769 pixels on, cards beneath, and nothing moves while it loads', async () => {
  const { page, faults } = await signIn('admin')
  // The array lives on `window`, so the shifts can be read later only if opening the listing keeps
  // the same document.
  await page.evaluate(() => {
    const shifts: number[] = []
    Object.assign(window, { shifts })
    new PerformanceObserver((list) =>
      shifts.push(...list.getEntries().map((entry) => (entry as PerformanceEntry & { value: number }).value)),
    ).observe({
      type: 'layout-shift',
    })
  })
  // Holding the answer back for 400 ms gives the loading state time to be drawn before the rows
  // replace it.
  await page.route('**/api/Debtor/', async (route) => {
    await page.waitForTimeout(400)
    await route.continue()
  })
  await open(page, '/Accounting/Master/DebtorListing')
  // `nth` counts from 0, so this is the eleventh row: ten records beneath one row of headings.
  await page.getByRole('row').nth(10).waitFor()
  expect(
    await page.evaluate(() => (window as unknown as { shifts: number[] }).shifts.filter((shift) => shift > 0.01)),
  ).toEqual([])

  await page.setViewportSize({ width: 768, height: 900 })
  await expect.poll(() => page.getByRole('listitem').filter({ hasText: 'Name 1:' }).count()).toBe(10)
  expect(await page.getByRole('table').count()).toBe(0)
  await page.setViewportSize({ width: 769, height: 900 })
  await expect.poll(() => page.getByRole('table').count()).toBe(1)
  expect(faults).toEqual([])
})

test('A search that fails says so, keeps what was typed, and can be sent again', async () => {
  const { page } = await signIn('admin')
  await open(page, '/Accounting/Master/BankListing')
  await page.getByRole('row').nth(1).waitFor()
  // Set after the first rows have come and good for one request, so the first search fails and the
  // repeated one reaches the service.
  await page.route(
    '**/api/Bank/',
    (route) =>
      route.fulfill({ status: 400, json: { error: 'x', error_description: 'The search is refused.', code: 400 } }),
    {
      times: 1,
    },
  )
  await page.getByRole('searchbox').fill('bank')
  await page.keyboard.press('Enter')
  await page.getByText('The search is refused.').waitFor()
  await page.getByText('The data could not be loaded').waitFor()
  // A failed search must not pass for one that found nothing.
  expect(await page.getByText('Data not found').count()).toBe(0)
  expect(await page.getByRole('searchbox').inputValue()).toBe('bank')
  await page.getByRole('alert').waitFor({ state: 'detached' })
  await page.getByRole('searchbox').press('Enter')
  await page.getByRole('button', { name: 'Edit' }).first().waitFor()
})

test('A listing that gets neither columns nor rows says so, and counts nothing', async () => {
  const { page } = await signIn('admin')
  // The lookahead spares addresses with "Route" somewhere after `/api/`; the rest get a 500. It is
  // set after signing in, which therefore still works.
  await page.route(/\/api\/(?!.*Route)/, (route) => route.fulfill({ status: 500, json: {} }))
  await open(page, '/Accounting/Master/CreditorListing')
  await page.getByText('The data could not be loaded').waitFor()
  // `innerText` waits for the group, so the pager must be there, though without text.
  expect(await pager(page).innerText()).toBe('')
})
