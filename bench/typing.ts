import type { Locator, Page } from 'playwright-core'
import { open, slowDown, timeReaction } from './browser.ts'
import { type Figure, percentile95 } from './measure.ts'

/** How long a typed letter takes to show. */
export const measureTyping = async (page: Page): Promise<Figure[]> => [
  {
    name: 'Typing in a form of 145 fields, four times slowed',
    value: percentile95(await typeInForm(page)),
    unit: 'ms',
    limit: { most: 50 },
  },
  {
    name: 'Typing in a grid of 200 rows, four times slowed',
    value: percentile95(await typeInGrid(page)),
    unit: 'ms',
    limit: { most: 50 },
  },
]

/** Into the first, the last and some other boxes of each panel. */
async function typeInForm(page: Page): Promise<number[]> {
  await open(page, '/Accounting/Master/Debtor')
  await page.getByRole('button', { name: 'CREATE' }).waitFor()
  await slowDown(page, 4)
  const boxes = page.locator('form input[type=text]:not([readonly], [role=combobox])')
  const times: number[] = []
  for (const panel of [undefined, 'Address', 'User Defined', 'For Information Only']) {
    if (panel) await page.getByRole('button', { name: panel }).click()
    await boxes.first().waitFor()
    const count = await boxes.count()
    for (let place = 0; place < 5; place++)
      times.push(...(await typeInto(page, boxes.nth(Math.round((place * (count - 1)) / 4)))))
  }
  return times
}

const rowCount = 200

/** Fills every cell by keyboard, then types into texts, dates and numbers of rows from the last to the first. */
async function typeInGrid(page: Page): Promise<number[]> {
  await slowDown(page, 1)
  await open(page, '/Sample/Component/GridTable')
  // The form has changes, and asks before it is left.
  await page.getByRole('button', { name: 'Yes', exact: true }).click()
  const grid = page.locator('[data-grid=tableAddRows]')
  await grid.getByRole('button', { name: 'Add', exact: true }).focus()
  for (let row = 0; row < rowCount; row++) {
    await page.keyboard.press('Enter')
    for (const text of [`Line ${row + 1}`, 'Paid by cheque on delivery', '25/12/2026', '08:30', '12', '1234.50']) {
      await page.keyboard.insertText(text)
      await page.keyboard.press('Tab')
    }
  }
  await slowDown(page, 4)
  const times: number[] = []
  for (let place = 19; place >= 0; place--) {
    await grid
      .getByRole('table')
      .evaluate((table, share) => table.parentElement!.scrollTo(0, table.clientHeight * share - 300), place / 19)
    const row = grid
      .getByRole('row')
      .filter({ has: page.locator(`#insert_${Math.round((place * (rowCount - 1)) / 19)}`) })
    times.push(...(await typeInto(page, row.getByRole('textbox', { name: `column${[1, 2, 3, 6][place % 4]}` }))))
  }
  return times
}

/** Replaces a box's text by a few figures, which every kind of box takes. */
async function typeInto(page: Page, box: Locator): Promise<number[]> {
  await box.click()
  await page.keyboard.press('ControlOrMeta+a')
  await page.waitForTimeout(400) // so long a hand takes from the mouse to the keys
  const times: number[] = []
  for (const key of '25122026') times.push(await timeReaction(page, () => page.keyboard.press(key)))
  await page.keyboard.press('Escape') // a calendar would cover the next box
  return times
}
