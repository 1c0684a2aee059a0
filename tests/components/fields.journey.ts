/*
 * Drives the gallery's input controls in a real browser and checks what each of them writes. The
 * tests share one page, signed in once as admin, and begin by opening the sample screen they need.
 * rowOf finds a control by its exact label, the test types or clicks there, and expectValue polls
 * the row's output element until it holds the JSON of the expected value. Page errors gather in
 * the shared faults array, which is emptied and checked after each test. Whatever a test changes
 * on the page itself, such as its window size, stays for those that follow.
 */
import { readFile } from 'node:fs/promises'
import type { Locator, Page } from 'playwright-core'
import { afterEach, beforeAll, expect, test } from 'vitest'
import { open, signIn, useBrowser, windows } from '../openBrowser.ts'

useBrowser()

let page: Page
let faults: string[]
beforeAll(async () => {
  ;({ page, faults } = await signIn('admin'))
})
// splice(0) empties the array in place and hands over what it held. One test's faults therefore
// can't fail the next, and the array stays the very one that signIn returned.
afterEach(() => expect(faults.splice(0)).toEqual([]))

/**
 * The same bytes are uploaded and later compared with the download, so the content has to stay a
 * fixed buffer.
 */
const note = { name: 'note.pdf', mimeType: 'application/pdf', buffer: Buffer.from('%PDF-1.4 a small document') }

/** The row of a gallery page that has this label. */
const rowOf = (title: string) => page.locator('div:has(> dl output)', { has: page.getByText(title, { exact: true }) })

/** Waits until the row's control has written this value. */
const expectValue = (row: Locator, value: unknown) =>
  expect.poll(async () => (await row.locator('output').innerText()).replace(/\s/g, '')).toBe(JSON.stringify(value))

test('Enter takes a phone number as leaving does, so a form that it sends has the number', async () => {
  await open(page, '/Sample/Component/TextBox')
  const row = rowOf('Intl Tel Input')
  // fill only sets the text and keeps the focus in the box, so it is Enter alone that has to take
  // the number.
  await row.getByRole('textbox').fill('012-555 0199')
  await page.keyboard.press('Enter')
  // The leading 0 gives way to the country code: 012-555 0199 becomes +60 and 125550199.
  // expectValue strips all white space from the output before it compares, so an expected value
  // that contains a space could never match.
  await expectValue(row, '+60125550199')
  // An entry without a valid number must also remove the one taken before, or a form would send a
  // number that the box no longer shows.
  await row.getByRole('textbox').fill('call me')
  await page.keyboard.press('Enter')
  await row.getByText('Phone number you entered is not valid').waitFor()
  await expectValue(row, '')
})

test.each([
  ['Textbox with default validation.', "Data can't be blank."],
  ['Textbox with validation and set message.', 'Invalid Data to Text Validation'],
  ['Textbox with lower case validation.', "Data can't be blank."],
])('"%s" that is left empty says "%s"', async (title, hint) => {
  await open(page, '/Sample/Component/TextBox')
  // Focus and blur without typing are enough, because the check runs when the box is left.
  await rowOf(title).getByRole('textbox').focus()
  await rowOf(title).getByRole('textbox').blur()
  // toBe compares the whole text of the element, so a second message beside the expected one would
  // fail too.
  expect(await rowOf(title).locator('[id^=collapse_]').innerText()).toBe(hint)
})

test('a password is shown by its button, and a changer is valid only with a correct repetition', async () => {
  await open(page, '/Sample/Component/Password')
  await rowOf('Password').getByRole('button', { name: 'Show password' }).click()
  expect(await rowOf('Password').locator('input').getAttribute('type')).toBe('text')
  // count() doesn't wait. The row stands by now, because its neighbour on the same screen was just
  // used.
  expect(await rowOf('Without its button').getByRole('button').count()).toBe(0)

  const changer = rowOf('Password Changer')
  const boxes = changer.locator('input')
  // entries() pairs each text with the index of its box: 0 old password, 1 new one, 2 repetition.
  // "mew" differs from "new" in a single letter.
  for (const [at, text] of ['old', 'new', 'mew'].entries()) await boxes.nth(at).fill(text)
  await changer.getByText('Password confirmation must be the same as password').waitFor()
  // This output isn't plain JSON, so its raw text is searched instead of using expectValue.
  expect(await changer.locator('output').innerText()).toContain('isValid: false')
  await boxes.nth(2).fill('new')
  expect(await changer.locator('output').innerText()).toContain('isValid: true')
  // With all three boxes empty the value falls back to null rather than to an object of empty
  // texts.
  for (const box of await boxes.all()) await box.fill('')
  await expectValue(changer, null)
})

test('a figure stays when the wheel turns over its box', async () => {
  await open(page, '/Sample/Component/NumberBox')
  const row = rowOf('Sample Number')
  await row.locator('input').fill('10')
  // The wheel event goes to whatever lies under the pointer, so the pointer must rest on the box
  // first.
  await row.locator('input').hover()
  await page.mouse.wheel(0, 200)
  // The box gives up its focus when the wheel turns, since a focused number input would step its
  // figure instead.
  await expect.poll(() => row.locator('input:focus').count()).toBe(0)
  await expectValue(row, '10')
})

test('a select whose text was deleted is empty after Enter too', async () => {
  await open(page, '/Sample/Component/SelectBox')
  const row = rowOf('Fixed values, searched')
  // "som" leads to the option whose value is 5. This gives the select something to lose in the
  // next step.
  await row.getByRole('combobox').fill('som')
  await page.keyboard.press('Enter')
  await expectValue(row, 5)
  await row.getByRole('combobox').fill('')
  // Enter is pressed only once options are offered again, because that is when it could wrongly
  // take the first of them.
  await page.getByRole('option').first().waitFor()
  await page.keyboard.press('Enter')
  await expectValue(row, null)
})

test('what was typed is taken when the user clicks elsewhere, unless it may mean several', async () => {
  await open(page, '/Sample/Component/SelectBox')
  const row = rowOf('Records of the service')
  const elsewhere = page.getByRole('heading', { name: 'Select Box' })
  // The preset record has to be there first; if it arrived later, it could overwrite what is typed
  // below.
  await expectValue(row, 3)
  // Text may match the code (frs gives FRS) or, as with "Bever" below, the name (BEV). One match
  // is taken on leaving, and the box then shows code and name.
  await row.getByRole('combobox').fill('frs')
  await elsewhere.click()
  await expect.poll(() => row.getByRole('combobox').inputValue()).toMatch(/^FRS : /)
  await row.getByRole('combobox').fill('Bever')
  await elsewhere.click()
  await expect.poll(() => row.getByRole('combobox').inputValue()).toMatch(/^BEV : /)
  // A single "e" fits several records, so none is taken: the hint appears and the typed letter
  // stays for the user to complete.
  await row.getByRole('combobox').fill('e')
  await elsewhere.click()
  await row.getByText('Please choose from the list.').waitFor()
  expect(await row.getByRole('combobox').inputValue()).toBe('e')
  await row.getByRole('combobox').fill('')
  await elsewhere.click()
  await expectValue(row, null)

  // A click on the label must move the focus into its box. and() keeps the combobox only if it is
  // the focused element, so the count is 1 or 0.
  await page.getByText('Several, 3 at most', { exact: true }).click()
  expect(await page.getByRole('combobox', { name: 'Several, 3 at most' }).and(page.locator(':focus')).count()).toBe(1)
})

test("the browser's own search finds rows far out of view", async () => {
  // The low window leaves most of the 20 rows outside the view, where the grid doesn't draw them.
  await page.setViewportSize({ width: 1440, height: 300 })
  await open(page, '/Sample/Component/GridTable')
  // Rows marked aria-hidden are left out, so that only rows with records count.
  const rows = page.locator('[data-grid=notPagging] tbody tr:not([aria-hidden])')
  // Its two parts lie below the view, so neither may be drawn.
  await page.locator('[data-grid=notPagging] tbody').nth(1).waitFor()
  expect(await rows.count()).toBeLessThan(20)
  // The browser can find only text that is in the document, so the grid has to draw all its rows
  // as soon as the shortcut is pressed.
  await page.keyboard.press('Control+f')
  await expect.poll(() => rows.count()).toBe(20)
  // The page is shared, so the low window would otherwise stay for the tests below.
  await page.setViewportSize(windows.desktop.viewport)
})

test('a slider shows 0 as 0 where it begins below', async () => {
  await open(page, '/Sample/Component/RangeView')
  // The exact name proves that 0 is written out as a figure and not treated as a missing value.
  await rowOf('Around zero').getByRole('button', { name: '0/10', exact: true }).click()
  await expectValue(rowOf('Around zero'), 10)
})

test('times are put together from their parts, and the start of a range holds its end back', async () => {
  await open(page, '/Sample/Component/DatePicker')
  const time = rowOf('Time from lists')
  // One empty part is enough to make the whole time null.
  await time.getByRole('combobox').last().selectOption('')
  await expectValue(time, null)
  // Choosing the hour alone completes the time, as the empty minutes count as 00.
  await time.getByRole('combobox').first().selectOption('09')
  await expectValue(time, '09:00')

  const duration = rowOf('Duration')
  await duration.getByRole('spinbutton').last().fill('20')
  // 20 minutes are 20 / 60 = 0.33 of an hour. The 24 doesn't reach the value, whose whole part is
  // 1.
  await duration.getByRole('spinbutton').first().fill('24')
  await expectValue(duration, '1.33')
  // The typed digit must replace the hour after a click, not join it: 1 becomes 2, and the minutes
  // keep their .33.
  await duration.getByRole('spinbutton').first().click()
  await page.keyboard.type('2')
  await expectValue(duration, '2.33')

  const [from, to] = [rowOf('Datepicker Sync: from'), rowOf('Datepicker Sync: to')]
  await from.getByRole('textbox').fill('05/05/2026')
  // This end lies before the start chosen above, so the box names that start as its earliest day.
  await to.getByRole('textbox').fill('04/04/2026')
  const refusal = to.getByText('Not before 05/05/2026')
  await refusal.waitFor()
  // Without a start there is no bound, and the refusal has to go although the second box wasn't
  // touched.
  await from.getByRole('textbox').fill('')
  await refusal.waitFor({ state: 'detached' })
})

test('a date can be missing, locked by its switch, or picked from a calendar that is always open', async () => {
  await open(page, '/Sample/Component/DatePicker')
  const missing = rowOf('TimePicker Directive')
  await missing.getByRole('textbox').focus()
  await missing.getByRole('textbox').blur()
  await missing.getByText('TimePicker can not be blank', { exact: true }).waitFor()

  const locked = rowOf('Datepicker Enabled')
  await expectValue(locked, '2016-02-08')
  expect(await locked.getByRole('textbox').isEditable()).toBe(false)
  // The switch is worked by key. The following fill waits until the box is editable, so it also
  // proves that the lock is off.
  await locked.getByRole('switch').press('Space')
  await locked.getByRole('textbox').fill('')
  await expectValue(locked, null)

  const always = rowOf('Always open')
  await always.getByRole('button', { name: 'Today' }).click()
  // Today changes with each run, so only the form of a UTC timestamp is checked, with the quotes
  // that JSON puts around it.
  await expect.poll(() => always.locator('output').innerText()).toMatch(/^"\d{4}-\d\d-\d\dT.*Z"$/)
  await always.getByRole('button', { name: 'Clear' }).click()
  await expectValue(always, null)
})

test('lists and tags take no more than their limit', async () => {
  await open(page, '/Sample/Component/TagInput')
  const tags = rowOf('Tags Mandatory, 3 at most')
  // The letters are sent key by key because each comma completes a tag. The fourth, d, exceeds the
  // limit of 3 and is dropped.
  await tags.locator('input:visible').pressSequentially('a,b,c,d,')
  await expectValue(tags, 'a,b,c')

  await open(page, '/Sample/Component/MultipleFilter')
  const plain = rowOf('Choices as a plain list')
  await plain.getByRole('combobox').click()
  for (const name of ['Option 3', 'Option 1']) await page.getByRole('option', { name }).click()
  // The value keeps the order of choosing, so 3 comes before 1.
  await expectValue(plain, [3, 1])
  await page.keyboard.press('Escape')
  await rowOf('SWITCH BOX / MOVE ITEM WITH LIMIT 3').getByText('Test Data 1').first().click()
  // force skips the wait for a clickable element, so the click is tried even on a disabled option.
  // The value must still be the first three.
  await page.getByRole('option', { name: 'Test Data 4' }).click({ force: true })
  await expectValue(rowOf('SWITCH BOX / MOVE ITEM WITH LIMIT 3'), [1, 2, 3])
})

test('a plain select gives way to its search box and returns with what was found', async () => {
  await open(page, '/Sample/Component/SelectBox')
  const row = rowOf('Fixed values, replaced by a search')
  await row.getByRole('button', { name: 'Search' }).click()
  await row.getByRole('textbox', { name: 'Search' }).fill('kua')
  await page.keyboard.press('Enter')
  await row.getByRole('combobox').click()
  await page.getByRole('option', { name: 'Kuantan' }).waitFor()
  // The two places that contain "kua" remain, together with the entry that stands for no choice.
  expect(await page.getByRole('listbox').getByRole('option').allInnerTexts()).toEqual([
    'Select Value',
    'Kuala Lumpur',
    'Kuantan',
  ])
  await page.getByRole('option', { name: 'Kuantan' }).click()
  await expectValue(row, 'Kuantan')
})

test('a file comes back as it was stored, and can be deleted', async () => {
  await open(page, '/Sample/Component/FileUpload')
  const row = rowOf('File')
  await row.locator('input[type=file]').setInputFiles(note)
  // Waiting starts before the click; a download that began earlier would be missed.
  const [download] = await Promise.all([
    page.waitForEvent('download'),
    row.getByRole('button', { name: 'Download' }).click(),
  ])
  expect(download.suggestedFilename()).toBe(note.name)
  expect(await readFile(await download.path())).toEqual(note.buffer)
  await row.getByRole('button', { name: 'Delete' }).click()
  await expectValue(row, null)
})

test('a report for phones keeps its rows behind its chart, and its screen can replace what the form holds', async () => {
  await open(page, '/Sample/Report/MultiBarChart')
  const press = (name: string) => page.getByRole('button', { name, exact: true }).click()
  const [store, rows] = [page.getByRole('textbox', { name: 'Store' }), page.locator('main tbody tr:visible')]
  await press('SEARCH')
  await rows.nth(1).waitFor()
  // The name is read from the report itself, so the test depends on no particular store, only on
  // there being at least two rows.
  const name = await rows.nth(1).locator('td').first().innerText()
  await store.fill(name)
  await press('SEARCH')
  await press('CHART')
  await page.locator('main canvas').nth(2).waitFor()
  // The locator counts visible rows only, so the table may stay in the document while the chart
  // covers for it.
  expect(await rows.count()).toBe(0)
  await press('TABLE')
  // One row with the chosen name shows that the second search used the store typed in between.
  await expect.poll(() => rows.locator('td:first-child').allInnerTexts()).toEqual([name])
  await press('CLEAR THE FORM')
  expect(await store.inputValue()).toBe('')
})

test('a select empties, locks or reloads those that depend on it, also outside an entry form', async () => {
  await open(page, '/Sample/Component/SelectBox')
  const [root, locked, reloaded] = ['Others depend on it', 'Locked without it', 'Reloaded after it'].map(rowOf)
  // The dependent select must have finished its first load, or the request held below could be
  // that one.
  await expect.poll(() => reloaded!.getByRole('combobox').inputValue()).toContain(' : ')
  let release = () => {}
  const held = new Promise<void>((resolve) => (release = resolve))
  // Only the next request for options is held back, until release() is called. Without this the
  // busy state could pass too quickly to be seen.
  await page.route(/SelectOptions/, (route) => held.then(() => route.continue()), { times: 1 })
  await root!.getByRole('combobox').hover()
  await root!.getByRole('button', { name: 'Clear' }).click()
  await reloaded!.locator('[aria-busy]').waitFor()
  release()
  await reloaded!.locator('[aria-busy]').waitFor({ state: 'detached' })
  // The three dependants differ: this one loads again and takes a value, the other two become
  // null, and only the locked one refuses typing.
  await expectValue(reloaded!, 1)
  for (const row of [rowOf('Emptied with it'), locked!]) await expectValue(row, null)
  expect(await rowOf('Emptied with it').locator('input').isEditable()).toBe(true)
  expect(await locked!.locator('input').isEditable()).toBe(false)
  await root!.getByRole('combobox').click()
  await page.getByRole('option', { name: 'Option 2' }).click()
  await expect.poll(() => locked!.locator('input').isEditable()).toBe(true)
})

test('submitting a rich text ends the editing and keeps the text', async () => {
  await open(page, '/Sample/Component/TextArea')
  const row = rowOf('Rich text')
  await row.getByRole('textbox', { name: 'Rich text' }).fill('Closed')
  await row.getByRole('button', { name: 'Submit' }).click()
  // Submitting must take the focus out of the editor, which shows that the editing has ended.
  await expect.poll(() => row.locator('[contenteditable]:focus').count()).toBe(0)
  await expectValue(row, '<p>Closed</p>')
})

test('who has lost the right to a screen uploads nothing, and is led one level up', async () => {
  await open(page, '/Inventory/Master/Category')
  const file = page.locator('input[type=file]')
  await page.getByRole('button', { name: /For Information/i }).click()
  const uploads: string[] = []
  // Files are sent as multipart requests, so this list records each upload. It is filled before
  // the file is chosen, as events aren't repeated for late listeners.
  page.on(
    'request',
    (request) => request.headers()['content-type']?.startsWith('multipart') && uploads.push(request.url()),
  )
  // The screen was opened with the right in place. Only the next question about it is answered
  // with an empty list, as if the right had been taken away meanwhile.
  await page.route(/Access\/Route\/.*Category/, (route) => route.fulfill({ json: { data: [] } }), { times: 1 })
  await file.setInputFiles(note)
  await page.getByText('You do not have sufficient permission to view: /Inventory/Master/Category').waitFor()
  // Address and uploads are compared together: the user lands on the parent menu, and no file has
  // left the browser.
  expect([new URL(page.url()).hash, uploads]).toEqual(['#/Inventory/Master', []])
})
