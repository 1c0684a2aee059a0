/*
 * Works through the editable grid of the sample page: filling it by keyboard, putting wrong cells
 * right, and scrolling through sixty rows. The tests share one opener, which waits for the page to
 * settle and hands out ways to read a column and to add a row. Only cells that are drawn can be
 * read, and the long grid relies on that to tell whether a row is out of view. Typing goes to
 * whatever has the focus, so each step builds on where the last one left it.
 */
import type { Page } from 'playwright-core'
import { expect, test } from 'vitest'
import { findBarriers } from '../findBarriers.ts'
import { open, signIn, useBrowser, type windows } from '../openBrowser.ts'

useBrowser()

async function openGrid(window: keyof typeof windows = 'desktop') {
  const { page, faults } = await signIn('admin', window)
  await open(page, '/Sample/Component/GridTable')
  // The grids above have their rows, so nothing moves any more.
  await page.locator('[data-grid=apiTableToolBar]').getByText('Items').waitFor({ state: 'attached' })
  // A locator is looked up anew at each use, so it also covers rows that are added later.
  const grid = page.locator('[data-grid=tableAddRows]')
  /** What the drawn cells of a column show, whether as a control or not. */
  const read = (name: string) =>
    grid
      .getByRole('textbox', { name })
      .evaluateAll((cells) => cells.map((cell) => (cell instanceof HTMLInputElement ? cell.value : cell.textContent)))
  return { page, faults, grid, read, add: grid.getByRole('button', { name: 'Add', exact: true }) }
}

/** Types into one field after the other. */
async function typeAlong(page: Page, texts: string[]) {
  // Tab follows the last text too, so the cursor ends up behind the last field that was filled.
  for (const text of texts) {
    await page.keyboard.type(text)
    await page.keyboard.press('Tab')
  }
}

const cursor = (page: Page) => page.evaluate(() => document.activeElement?.getAttribute('name'))

test('Rows are added, filled, corrected, inserted and removed by keyboard alone', async () => {
  const { page, faults, grid, read, add } = await openGrid()
  await add.press('Enter')
  await typeAlong(page, ['Rent', 'May', '01052026', '0830', '1', '1200.50'])
  // The last Tab has gone past column6 to a control where Enter adds the next row. The cursor is
  // then in its first column, ready for "Water".
  await page.keyboard.press('Enter')
  await typeAlong(page, ['Water', 'May', '02052026', '0900', '12', '80'])
  expect(await read('column3')).toEqual(['01/05/2026', '02/05/2026'])
  expect(await read('column6')).toEqual(['1200.50', '80'])
  expect(await findBarriers(page)).toEqual([])

  // What is typed replaces a figure; it is never put behind it.
  await page.keyboard.press('Shift+Tab')
  // Two steps back from behind column6 lead to column5, which holds 12. Typing 5 must leave "5",
  // not "125".
  await page.keyboard.press('Shift+Tab')
  await page.keyboard.type('5')
  expect(await read('column5')).toEqual(['1', '5'])

  // Insert puts the new row above its own and the cursor into the first column, so "Power" can be
  // typed at once and lands before "Water".
  await grid.getByRole('button', { name: 'Insert' }).last().press('Enter')
  await page.keyboard.type('Power')
  expect(await read('column1')).toEqual(['Rent', 'Power', 'Water'])
  await grid.getByRole('button', { name: 'Remove' }).first().press('Enter')
  expect(await read('column1')).toEqual(['Power', 'Water'])
  // The pressed button vanished together with its row. The focus must move to a cell instead of
  // getting lost.
  expect(await cursor(page)).toBe('column1_1_0')
  expect(faults).toEqual([])
})

test('A wrong cell stays marked when the cursor goes on, and keeps the cursor while it is put right', async () => {
  const { page, faults, grid, read, add } = await openGrid()
  await add.click()
  await page.keyboard.press('Tab')
  await page.keyboard.press('Tab')
  // Two Tabs from column1 lead to column3. The slash is set while typing, so 3102 shows as 31/02.
  await page.keyboard.type('3102')
  await grid.getByRole('textbox', { name: 'column5' }).click()
  await typeAlong(page, ['12a'])
  // Both messages must be there together: the date keeps its mark although the cursor has since
  // been in another cell.
  await grid.getByText('Invalid date').waitFor()
  await grid.getByText('Please input data only number.').waitFor()
  expect(await read('column3')).toEqual(['31/02'])

  await grid.getByRole('textbox', { name: 'column5' }).click()
  await page.keyboard.press('End')
  // Taking away the "a" leaves 12, and 34 makes it 1234. If the cell were drawn anew as its
  // message goes, the focus and these digits would be lost.
  await page.keyboard.press('Backspace')
  await page.keyboard.type('34')
  expect(await read('column5')).toEqual(['1234'])
  expect(await grid.getByText('Please input data only number.').count()).toBe(0)
  expect(faults).toEqual([])
})

test.each(['desktop', 'phone'] as const)(
  'In a long grid a new row comes into view, and rows out of view keep their room and texts (%s)',
  async (window) => {
    const { page, faults, grid, read, add } = await openGrid(window)
    const rows = window === 'phone' ? grid.getByRole('listitem') : grid.locator('tbody tr:not([aria-hidden])')
    const list = window === 'phone' ? grid.getByRole('list') : grid.getByRole('table')
    // One pixel is allowed at the bottom, as measured places may be fractions.
    const isInView = (box: { y: number; height: number } | null) =>
      box!.y >= 0 && box!.y + box!.height <= page.viewportSize()!.height + 1
    await add.click()
    await grid.getByRole('textbox', { name: 'column1' }).click()
    await page.keyboard.type('First')
    // Measured while the grid has a single row, as the scale for the height of all sixty later on.
    const rowHeight = (await rows.first().boundingBox())!.height
    // Counting starts at 1 because the first row is there already, which makes 60 in all.
    for (let row = 1; row < 60; row++) await add.click()
    // Once "First" can't be read any more, its row has scrolled away and is no longer drawn.
    await expect.poll(async () => (await read('column1')).includes('First')).toBe(false)
    expect(isInView(await rows.last().boundingBox())).toBe(true)
    expect(isInView(await add.boundingBox())).toBe(true)

    await list.evaluate((element) => element.scrollIntoView({ block: 'start' }))
    // The text comes back with the row, so it must be kept apart from the cell that showed it.
    await expect.poll(async () => (await read('column1'))[0]).toBe('First')
    // The list must be about 60 rows high though not all are drawn, with less than one and a half
    // rows of difference.
    expect(Math.abs((await list.boundingBox())!.height / rowHeight - 60)).toBeLessThan(1.5)
    // From the top, the end is far out of view.
    await add.click()
    // Rows are numbered from 0, so the sixty-first has the number 60.
    await grid.locator('#remove_60').waitFor()
    expect(isInView(await rows.last().boundingBox())).toBe(true)
    expect(faults).toEqual([])
  },
)
