/*
 * Drives the date, number, choice and radio controls as people do, by keyboard, mouse and finger,
 * mostly on the Area form. What a key does depends on where the steps before it left the focus,
 * the cursor and the selection, so the steps within a test can't be reordered. Values are read at
 * once where the control must answer directly, and polled where the screen may follow later. Tests
 * that type into forms also require that no faults were gathered.
 */
import dayjs from 'dayjs'
import { expect, test } from 'vitest'
import { addTeam } from '../../service/testing/addTeam.ts'
import { callAs } from '../callAs.ts'
import { choose } from '../choose.ts'
import { open, signIn, useBrowser } from '../openBrowser.ts'

useBrowser()

test('A form takes dates and numbers as people type them, tells what is wrong, and loses no click', async () => {
  const { page, faults } = await signIn('admin')
  // Six digits of the clock make a code that comes round again only after 1,000,000 ms, about 17
  // minutes. The saved record is searched for by it further down.
  const code = `C${Date.now() % 1_000_000}`
  const field = (name: string) => page.getByRole('textbox', { name, exact: true })
  await open(page, '/Accounting/Master/Area')

  // Leaving the mandatory code moves everything beneath it; the button under the pointer is pressed all the same.
  await field('Code').focus()
  // Pressing the mouse takes the focus from the empty Code, and the message that appears can shift
  // the button before the mouse is released. The opened dialog shows that the click still counted.
  await page.getByRole('button', { name: 'Add: State' }).click()
  const dialog = page.getByRole('dialog')
  await dialog.getByRole('button', { name: 'ADD', exact: true }).waitFor()
  await dialog.getByRole('button', { name: 'Close', exact: true }).click()
  await expect.poll(() => page.getByText("Data can't be blank.").count()).toBe(1)
  await field('Code').fill(code)
  await expect.poll(() => page.getByText("Data can't be blank.").count()).toBe(0)
  await field('Name 1').fill('Typed by hand')

  await field('Target').fill('12a')
  await page.getByText('Please input data only number.').waitFor()
  await field('Target').fill('12.5')
  // This click does two things: it leaves Target, which turns 12.5 into 12.50, and it puts the
  // cursor into the date for the typing that follows.
  await field('Start Date').click()
  expect(await field('Target').inputValue()).toBe('12.50')

  // A day that doesn't exist stays on screen and is never saved as another one.
  await page.keyboard.type('31/2/2026')
  await page.getByRole('button', { name: 'CREATE' }).click()
  // The fault is told twice: once with the name of the field, and once as the bare text that the
  // next line looks for.
  await page.getByText('Start Date: Invalid date').waitFor()
  await page.getByText('Invalid date', { exact: true }).waitFor()
  expect(await field('Start Date').inputValue()).toBe('31/02/2026')

  // The day comes first and a year of two digits is completed, so this is 5 March 2024.
  await field('Start Date').fill('5/3/24')
  await field('Target').focus()
  expect(await field('Start Date').inputValue()).toBe('05/03/2024')

  // A click takes the whole date, so that the next one replaces it.
  await field('Start Date').click()
  // Dots serve as well as slashes. The value is read while the cursor is still in the box, so it
  // must be in its full form without being left.
  await page.keyboard.type('6.3.2024')
  expect(await field('Start Date').inputValue()).toBe('06/03/2024')

  // The next day by keyboard: down into the calendar, one to the right, taken.
  await field('Start Date').fill('28/02/2026')
  await page.keyboard.press('ArrowDown')
  // The arrow keys count from the focused day, so the test waits until the focus has reached the
  // calendar. A key sent earlier would still go to the text box.
  await expect
    .poll(() => page.evaluate(() => document.activeElement?.getAttribute('aria-label')))
    .toContain('28 February 2026')
  // 2026 is no leap year, so one day to the right of 28 February is 1 March, across the end of the
  // month.
  await page.keyboard.press('ArrowRight')
  await page.keyboard.press('Enter')
  expect(await field('Start Date').inputValue()).toBe('01/03/2026')

  await page.getByRole('button', { name: 'CREATE' }).click()
  await page.getByText('Record saved.').waitFor()
  // The search box may have either role, and the first match is taken. The row below is likewise
  // opened by a link or a button, whichever it offers.
  await page
    .getByRole('searchbox')
    .or(page.getByRole('textbox', { name: 'Search' }))
    .first()
    .fill(code)
  await page.keyboard.press('Enter')
  await page
    .getByRole('row', { name: code })
    .getByRole('link')
    .or(page.getByRole('row', { name: code }).getByRole('button'))
    .first()
    .click()
  // These values come from the record opened anew, so they show what was saved and not what was
  // left in the form.
  await expect.poll(() => field('Start Date').inputValue()).toBe('01/03/2026')
  expect(await field('Target').inputValue()).toBe('12.50')
  expect(faults).toEqual([])
})

test('A date stands as it is typed until it is left, and gives way to one that is picked', async () => {
  const { page, faults } = await signIn('admin')
  await open(page, '/Accounting/Master/Area')
  const date = page.getByRole('textbox', { name: 'Start Date', exact: true })
  const calendar = page.getByRole('dialog', { name: 'Start Date' })
  await date.click()
  await calendar.waitFor()
  await page.keyboard.type('5/3/2569')
  await page.keyboard.press('Escape')
  await calendar.waitFor({ state: 'detached' })
  // Escape closes the calendar only: the typed year stands and the focus stays in the box. Joining
  // the locator with ":focus" checks both at once.
  expect(await date.and(page.locator(':focus')).inputValue()).toBe('05/03/2569')
  await page.keyboard.press('Enter')
  // Enter leaves the box, and only then is the Buddhist year converted: 2569 - 543 = 2026.
  expect(await date.inputValue()).toBe('05/03/2026')

  // A single digit is corrected without the others moving.
  await date.focus()
  // Position 5 is right behind "05/03", so Backspace removes the 3 and the 6 goes into the same
  // place. Had the text been reformatted in between, the digits of the year would have moved up.
  await date.evaluate((input: HTMLInputElement) => input.setSelectionRange(5, 5))
  await page.keyboard.press('Backspace')
  expect(await date.inputValue()).toBe('05/0/2026')
  await page.keyboard.type('6')
  expect(await date.inputValue()).toBe('05/06/2026')

  await date.click()
  await page.keyboard.press('Control+a')
  // A single digit is no date yet. The day that is picked must win over this unfinished text when
  // the box takes its value.
  await page.keyboard.type('1')
  await calendar.getByRole('button', { name: '15 June 2026' }).click()
  await calendar.waitFor({ state: 'detached' })
  expect(await date.and(page.locator(':focus')).inputValue()).toBe('15/06/2026')
  expect(faults).toEqual([])
})

test('An amount that Enter leads to is replaced by what is typed, as after Tab, and so is a clicked zero', async () => {
  const { page, faults } = await signIn('admin')
  const target = page.getByRole('textbox', { name: 'Target', exact: true })
  await open(page, '/Accounting/Master/Area')
  // Enter moves on from the date to Target, so the typing below goes there without a click.
  await page.getByRole('textbox', { name: 'Start Date' }).press('Enter')
  expect(await target.inputValue()).toBe('0.00')
  await page.keyboard.type('500')
  await page.keyboard.press('Enter')
  expect(await target.inputValue()).toBe('500.00')
  // Emptied and left, the box is back at its zero for the clicks that follow.
  await target.fill('')
  await page.keyboard.press('Tab')
  // The box is clicked twice, half a second apart, and the zero must still give way. If the second
  // click merely placed the cursor, 12 would land among the old digits.
  for (const pause of [500, 0]) {
    await target.click({ position: { x: 5, y: 9 } })
    // Else both clicks would be a double one.
    await page.waitForTimeout(pause)
  }
  await page.keyboard.type('12')
  await page.keyboard.press('Enter')
  expect(await target.inputValue()).toBe('12.00')
  expect(faults).toEqual([])
})

test('A figure or date that is selected already is replaced after a click too; the next click places the cursor', async () => {
  const { page, faults } = await signIn('admin')
  // Gives the selected part of the focused box. An empty answer means that the cursor stands
  // somewhere with nothing selected.
  const marked = () =>
    page.evaluate(() => {
      const { selectionStart, selectionEnd, value } = document.activeElement as HTMLInputElement
      return value.slice(selectionStart!, selectionEnd!)
    })
  await open(page, '/Accounting/Master/Area')
  const start = page.getByRole('textbox', { name: 'Start Date' })
  await start.fill('05/03/2026')
  // Going away and coming back by Tab selects the whole date before the mouse is used. The first
  // click must keep that selection, and the second must give it up.
  await start.press('Tab')
  await page.keyboard.press('Shift+Tab')
  await start.click()
  await expect.poll(marked).toBe('05/03/2026')
  await start.click()
  await expect.poll(marked).toBe('')
  await start.fill('')

  // Whoever sells at the prices of the day types each new one over the old one.
  await open(page, '/Inventory/Master/Product/2')
  const price = page.getByRole('textbox', { name: 'Price', exact: true })
  // The record arrives after the form does. Without waiting for a digit other than 0, the click
  // could hit a box that is still to be filled.
  await expect.poll(() => price.inputValue()).toMatch(/[1-9]/)
  await price.click({ position: { x: 5, y: 9 } })
  await expect.poll(marked).toBe(await price.inputValue())

  await open(page, '/Inventory/Transaction/SalesOrder')
  await choose(page, 'Debtor', 'Cash Sales')
  await page.getByRole('button', { name: 'ORDERS' }).click()
  await choose(page, 'Select Product', 'BEV-0001')
  await page.getByRole('button', { name: /^BEV-0001/ }).click()
  // The slide begins in this box.
  await expect.poll(marked).toBe('1')
  const quantity = page.getByRole('dialog').getByRole('textbox', { name: 'Qty' })
  // The place is measured beforehand, so that nothing has to be awaited between pressing,
  // releasing and typing.
  const { x, y, width, height } = (await quantity.boundingBox())!
  await page.mouse.move(x + width / 2, y + height / 2)
  // A slow page gets the key together with the click.
  await Promise.all([page.mouse.down(), page.mouse.up(), page.keyboard.type('5')])
  expect(await quantity.inputValue()).toBe('5')
  expect(faults).toEqual([])
})

test('A finger, too, places the cursor in a date, so that a single digit is corrected', async () => {
  const { page, faults } = await signIn('admin', 'phone')
  await open(page, '/Accounting/Master/Area')
  const start = page.getByRole('textbox', { name: 'Start Date' })
  await start.fill('05/03/2026')
  await start.blur()
  // Start and end of the selection are equal when there is only a cursor.
  const isPlaced = () => start.evaluate((box: HTMLInputElement) => box.selectionStart === box.selectionEnd)
  const tap = async () => {
    await start.tap()
    // The pause keeps two touches from counting as a double tap.
    await page.waitForTimeout(500)
  }
  // The first touch opens the calendar, the second selects the date for the keyboard.
  const calendar = page.getByRole('dialog', { name: 'Start Date' })
  await tap()
  await calendar.waitFor()
  await tap()
  await calendar.waitFor({ state: 'detached' })
  await expect.poll(isPlaced).toBe(false)
  // Some browsers keep a selection for one touch more.
  const isPlacedByTap = async () => {
    await tap()
    return isPlaced()
  }
  // Every try of the poll touches the box once more, so the cursor may be placed by the first
  // further touch or by a later one.
  await expect.poll(isPlacedByTap).toBe(true)
  expect(faults).toEqual([])
})

test('A customer who was chosen by Enter is replaced by what is typed after the next click, or the one after', async () => {
  const { page, faults } = await signIn('admin')
  await open(page, '/Inventory/Transaction/SalesOrder')
  const debtor = page.getByRole('combobox', { name: 'Debtor', exact: true })
  // The second round starts with the first customer still in the box. If the new name were added
  // to the old text, the list would have no option to offer for it.
  for (const name of ['Cash Sales', 'Cengal Emas']) {
    await debtor.click()
    // Whoever closes the list and opens it again still chooses anew.
    await page.keyboard.press('Escape')
    await debtor.click()
    await page.keyboard.type(name)
    await page.getByRole('option', { name }).first().waitFor()
    await page.keyboard.press('Enter')
    await expect.poll(() => debtor.inputValue()).toContain(` : ${name}`)
  }
  expect(faults).toEqual([])
})

test('Enter stops once in a group of radio buttons, at the chosen one', async () => {
  const { page } = await signIn('admin')
  await open(page, '/Sample/Component/DataEntry')
  const [first, second] = [page.getByRole('radiogroup').first(), page.getByRole('radiogroup').last()]
  await second.getByText('Radio 2').click()
  // Enter must skip the radios before the chosen one and land on "Radio 2". The next Enter then
  // has to leave the group altogether, for a checkbox.
  await first.getByRole('radio', { name: 'Option 1' }).press('Enter')
  expect(await second.getByRole('radio', { name: 'Radio 2' }).and(page.locator(':focus')).count()).toBe(1)
  await page.keyboard.press('Enter')
  expect(await page.getByRole('checkbox').and(page.locator(':focus')).count()).toBe(1)
})

test('A Sunday that is picked in a field of the type "calendar" gives the week that it ends', async () => {
  const { page, faults } = await signIn('hr')
  await open(page, '/HumanResource/Transaction/FlexibleWorkScheduleCalendar')
  // The last button of a calendar row is its Sunday, as weeks here begin on Monday.
  const sunday = page.getByRole('group', { name: 'Date' }).locator('tbody tr').nth(1).getByRole('button').last()
  // The date is taken from the button's label and brought into the form that the cells of the
  // schedule carry in "data-day".
  const day = dayjs((await sunday.getAttribute('aria-label'))!).format('YYYY-MM-DD')
  await sunday.click()
  // The team is added through the service just for this test, so its branch has an employee Wan
  // whose row can be looked for.
  await choose(page, 'Branch', (await addTeam(await callAs('admin'), [{ emp_firstname: 'Wan' }])).code)
  await page.getByRole('button', { name: 'SEARCH', exact: true }).click()
  const week = page.getByRole('row', { name: 'Wan' }).first().locator('[data-day]')
  // Counted from 0, the seventh day is the Sunday that was clicked. In a week that began with it,
  // it would be at 0.
  await expect.poll(() => week.nth(6).getAttribute('data-day')).toBe(day)
  expect(faults).toEqual([])
})
