/*
 * Checks how fields and device functions behave on a phone: where lists, calendars and messages
 * open, where a touch lands, which keys are asked for, and what is told about downloads and
 * Bluetooth devices. Every test signs in with the phone setting and opens one or more pages.
 * Positions are compared by bounding boxes, whose `y` grows downwards. Tests that need the device
 * call `simulateDevice` before they open their page, and then set or read its state from outside.
 */
import type { Locator } from 'playwright-core'
import { expect, test } from 'vitest'
import { simulateDevice, tellDevice } from '../attendance/clocks/clockPeople.ts'
import { open, signIn, useBrowser } from '../openBrowser.ts'

useBrowser()

test('a list that is set so moves above its box when the keyboard comes', async () => {
  const { page, faults } = await signIn('admin', 'phone')
  await open(page, '/Sample/Component/SelectBox')
  const box = page.getByRole('combobox', { name: 'Opens above the keyboard' })
  // In the middle of the screen the list has room on either side, so its place is not forced by an
  // edge.
  await box.evaluate((input) => input.scrollIntoView({ block: 'center' }))
  const isAbove = async () => (await page.getByRole('listbox').boundingBox())!.y < (await box.boundingBox())!.y
  await box.tap()
  // The first tap leaves the list beneath the box; the second one must bring it above.
  await expect.poll(isAbove).toBe(false)
  await box.tap()
  await expect.poll(isAbove).toBe(true)
  expect(faults).toEqual([])
})

test.each([
  [390, 844],
  [360, 640],
  [390, 450],
])('on a phone of %i by %i a field stays in sight with what opens from it', async (width, height) => {
  const { page, faults } = await signIn('admin', 'phone')
  await page.setViewportSize({ width, height })
  // Three conditions are polled together, so a failure shows which one broke: the field starts
  // below the top 140 pixels, what has opened starts no higher than the field ends, and it ends
  // within the screen. With a height of 640, a field at 300 that is 40 high and a panel at 345
  // that is 280 high pass: 300 > 140, 340 <= 345, 625 <= 640.
  const expectClear = (field: Locator, opened: Locator) =>
    expect
      .poll(async () => {
        const [above, below] = [(await field.boundingBox())!, (await opened.boundingBox())!]
        const headings = 140
        return [above.y > headings, above.y + above.height <= below.y, below.y + below.height <= height]
      })
      .toEqual([true, true, true])
  // The last field of a page that has nothing more to scroll.
  await open(page, '/Accounting/Master/Area')
  const date = page.getByRole('textbox', { name: 'Start Date' })
  await date.tap()
  await expectClear(date, page.getByRole('dialog', { name: 'Start Date' }))

  await open(page, '/Accounting/Master/Debtor')
  const term = page.getByRole('combobox', { name: 'Term', exact: true })
  // A text that names no record makes CREATE put a message at the field, which the list must then
  // leave readable.
  await term.fill('no such term')
  await page.getByRole('button', { name: 'CREATE' }).tap()
  const fault = page.locator('p', { hasText: /^Data not found$/ })
  await fault.waitFor()
  await term.tap()
  // The message takes the part of the field here: the list has to open beneath it, not over it.
  await expectClear(fault, page.locator('[data-mantine-escape-popover]'))
  expect(faults).toEqual([])
})

test('a touch finds its field, though the one just left tells what is wrong and moves the page', async () => {
  const { page, faults } = await signIn('admin', 'phone')
  await open(page, '/Accounting/Master/Area')
  await page.getByRole('textbox', { name: 'Code' }).tap()
  const next = page.getByRole('textbox', { name: 'Name 1' })
  // The touch is 4 pixels below the upper edge, so a field that the new message pushes down would
  // slip from under the finger.
  await next.tap({ position: { x: 40, y: 4 } })
  await page.getByText("Data can't be blank.").waitFor()
  expect(await next.and(page.locator(':focus')).count()).toBe(1)
  expect(faults).toEqual([])
})

test('a date is picked at the first touch and typed after the second', async () => {
  const { page, faults } = await signIn('admin', 'phone')
  await open(page, '/Accounting/Master/Area')
  const date = page.getByRole('textbox', { name: 'Start Date' })
  const calendar = page.getByRole('dialog', { name: 'Start Date' })
  await date.tap()
  await calendar.getByRole('button', { name: 'Today' }).tap()
  await date.tap()
  await calendar.getByRole('button', { name: 'Clear' }).waitFor()
  // Going back closes the calendar and stays on the page, for the same field is tapped again next.
  await page.goBack()
  await calendar.waitFor({ state: 'detached' })
  await date.tap()
  await calendar.waitFor()
  // After that closing the count starts anew: one tap has shown the calendar, and this second one
  // puts it away for typing.
  await date.tap()
  await calendar.waitFor({ state: 'detached' })
  expect(await date.getAttribute('inputmode')).toBe('numeric')
  // The digits replace the date that was picked, and the field adds the slashes: 281285 becomes
  // 28/12/85.
  await page.keyboard.type('281285')
  expect(await date.inputValue()).toBe('28/12/85')
  // A tablet may have a real keyboard, which needs no second touch.
  await page.getByRole('textbox', { name: 'Code' }).tap()
  await date.tap()
  await page.keyboard.type('050386')
  expect(await date.inputValue()).toBe('05/03/86')
  expect(faults).toEqual([])
})

// The modes stand in the order of `boxes` below. `null` means that the attribute is absent and the
// ordinary keyboard comes, since the decimal keys of an iPhone have no minus.
test.each([
  ['iPhone', [null, 'decimal', null]],
  ['Android', ['decimal', 'decimal', 'decimal']],
])('on an %s every figure that may be negative gets keys with a minus', async (phone, modes) => {
  const { page } = await signIn('admin', 'phone')
  // An init script takes effect when a document is loaded, hence the reload after the page was
  // opened.
  await page.addInitScript((value) => void Object.defineProperty(navigator, 'userAgent', { value }), phone)
  await open(page, '/Sample/Component/NumberBox')
  await page.reload()
  const boxes = ['Sample Number', 'Number Mandatory', 'Figure that may be negative']
  expect(await Promise.all(boxes.map((label) => page.getByLabel(label).getAttribute('inputmode')))).toEqual(modes)
})

test('a phone tells whether a file was downloaded', async () => {
  const { page, faults } = await signIn('admin', 'phone')
  await simulateDevice(page)
  await open(page, '/Sample/Component/FileUpload')
  const note = { name: 'note.pdf', mimeType: 'application/pdf', buffer: Buffer.from('%PDF-1.4 a small document') }
  await page.locator('input[type=file]').first().setInputFiles(note)
  const download = page.getByRole('button', { name: 'Download' })
  await download.waitFor()
  // The notices last a second; a busy machine must not miss them.
  await page.clock.install()
  // Time jumps a minute ahead and then stands still, so a notice stays until `runFor` lets its
  // timer run out.
  await page.clock.pauseAt(Date.now() + 60_000)
  await download.tap()
  await page.getByText('File downloaded').waitFor()
  // The expression is passed as text because `simulatedDevice` exists in the page, not in this
  // module; its promise is awaited there.
  expect(await page.evaluate('simulatedDevice.files[0].file.text()')).toBe(note.buffer.toString())
  // Two seconds clear the first notice away before the failing download is tried.
  await page.clock.runFor(2000)
  await page.evaluate('simulatedDevice.failures["Filesystem.writeFile"] = "The storage is full."')
  await download.tap()
  await page.getByText('Error download file').waitFor()
  expect(faults).toEqual([])
})

test('the list of Bluetooth devices reaches every page with three buttons', async () => {
  const { page, faults } = await signIn('admin', 'phone')
  await simulateDevice(page)
  const printers = Array.from({ length: 45 }, (_, at) => ({ id: `00:${at}`, name: `Printer ${at + 1}` }))
  await tellDevice(page, { printers })
  await open(page, '/SetupUtilities/Printer/BluetoothDeviceList')
  // The name must match exactly, or "Printer 10" would be meant as well.
  await page.getByText('Printer 1', { exact: true }).waitFor()
  await page.getByRole('button', { name: 'DISCOVER' }).click()
  const buttons = page.getByRole('group', { name: 'Pages' }).getByRole('button')
  // Pressing the last button moves the three along: 123, press 3, 234, press 4, 345, press 5. That
  // is the page with Printer 45.
  for (const offered of ['123', '234', '345']) {
    await expect.poll(async () => (await buttons.allInnerTexts()).join('')).toBe(offered)
    await buttons.last().click()
  }
  await page.getByText('Printer 45').waitFor()
  expect(faults).toEqual([])
})
