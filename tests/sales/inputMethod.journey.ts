/*
 * Feeds composed text, as input methods produce it, into the boxes of a sales order, and checks
 * that the keys belonging to a composition aren't taken for commands. `writer` binds three helpers
 * to one page, and `write` joins the other two into a whole word. Each test calls it after signing
 * in, then works on the box that has the focus, so a box must be filled or clicked before anything
 * is composed. The cases cover the debtor's options, a remark in a slide and the date.
 */
import type { Page } from 'playwright-core'
import { expect, test } from 'vitest'
import { choose } from '../choose.ts'
import { open, signIn, useBrowser } from '../openBrowser.ts'
import { saveDocument } from './saveDocument.ts'

useBrowser()

/**
 * Writes as a Chinese keyboard does: the letters stand in the box until a key chooses the word. Safari tells of that key
 * only afterwards.
 */
async function writer(page: Page) {
  // Playwright's own keyboard can't keep a composition open, so the events go through the DevTools
  // protocol, which Chromium alone offers.
  const keyboard = await page.context().newCDPSession(page)
  // Key code 229 is what browsers report for a key that the input method handles. A caller who
  // means the real key passes its own code, such as 13 for Enter.
  const press = (key: string, windowsVirtualKeyCode = 229) =>
    keyboard.send('Input.dispatchKeyEvent', { type: 'rawKeyDown', key, code: key, windowsVirtualKeyCode })
  // Each call replaces the text composed so far and puts the cursor behind it. An empty text gives
  // the composition up.
  const compose = (text: string) =>
    keyboard.send('Input.imeSetComposition', { text, selectionStart: text.length, selectionEnd: text.length })
  // `isSafari` decides whether the key arrives while the composition is still open or after it has
  // ended. An empty `word` stands for a composition that was cancelled, so nothing is left in the
  // box.
  const write = async (letters: string, word: string, key: string, isSafari: boolean) => {
    await compose(letters)
    if (!isSafari) await press(key)
    if (word) await keyboard.send('Input.insertText', { text: word })
    else await compose('')
    if (isSafari) await press(key)
  }
  return { press, compose, write }
}

test('The keys that choose a Chinese word neither take an option, leave a field nor close a slide', async () => {
  const { page, faults } = await signIn('sales')
  const { write } = await writer(page)
  const slide = page.getByRole('dialog')
  await open(page, '/Inventory/Transaction/SalesOrder')
  const debtor = page.getByRole('combobox', { name: 'Debtor', exact: true })
  for (const isSafari of [false, true]) {
    // Filling anew in each round removes the word of the round before and opens the options again.
    // If Enter took the waiting option, the box would show the debtor instead of `Cash现`.
    await debtor.fill('Cash')
    await page.getByRole('option', { name: 'Cash Sales' }).first().waitFor()
    await write('xian', '现', 'Enter', isSafari)
    expect(await debtor.inputValue()).toBe('Cash现')
  }
  await choose(page, 'Debtor', 'Cash Sales')
  await page.getByRole('button', { name: 'ORDERS' }).click()
  await choose(page, 'Select Product', 'BEV-0001')
  await page.getByRole('button', { name: 'BEV-0001' }).or(page.locator('tbody tr')).first().click()
  const remark = slide.getByRole('textbox', { name: 'Additional Remark' })
  await remark.click()
  for (const isSafari of [false, true]) {
    await write('kuai', '快', 'Enter', isSafari)
    // This word is cancelled with Escape, which would close the slide if it were heard as a key of
    // its own.
    await write('song', '', 'Escape', isSafari)
    expect(await remark.evaluate((box) => box === document.activeElement)).toBe(true)
  }
  // Such a key of its own still leads on.
  await page.keyboard.press('Enter')
  expect(await remark.evaluate((box) => box === document.activeElement)).toBe(false)
  await slide.getByRole('button', { name: 'Save' }).click()
  await expect.poll(() => slide.count()).toBe(0)
  // The wait starts before saving, or the answer could come first and be missed.
  const saved = page.waitForResponse((response) => response.url().includes('/SalesOrder/Create'))
  await saveDocument(page)
  // The second element of the answer holds the lines. Two rounds each left one 快 and cancelled the
  // other word, hence 快快.
  expect((await (await saved).json())[1][0].dt_userdefine1).toBe('快快')
  expect(faults).toEqual([])
})

test('A date may be written with its Chinese signs, which tell the month from the day', async () => {
  const { page, faults } = await signIn('sales')
  const { write } = await writer(page)
  await open(page, '/Inventory/Transaction/SalesOrder')
  const date = page.getByRole('textbox', { name: 'Date', exact: true })
  const signs = { 年: 'nian', 月: 'yue', 日: 'ri' }
  for (const [written, meant] of [
    ['2026年12月3日', /^2026-12-03$/],
    ['5月1日', /-05-01$/],
  ] as const) {
    // Empties the box and also gives it the focus that the keyboard needs.
    await date.fill('')
    for (const sign of written) {
      // Digits have no entry and are typed plainly. So `5月1日` becomes the key 5, `yue` composed to
      // 月, the key 1, and `ri` composed to 日.
      const letters = signs[sign as keyof typeof signs]
      if (letters) await write(letters, sign, 'Enter', false)
      else await page.keyboard.type(sign)
    }
    await page.keyboard.press('Tab')
    // The second pattern leaves the year open, since none was written.
    await expect.poll(() => date.inputValue()).toMatch(meant)
  }
  expect(faults).toEqual([])
})

test('A date that is dictated is the one that was said, whatever was heard of it on the way', async () => {
  const { page, faults } = await signIn('sales')
  const { compose, write } = await writer(page)
  await open(page, '/Inventory/Transaction/SalesOrder')
  const date = page.getByRole('textbox', { name: 'Date', exact: true })
  await date.fill('')
  // Each text replaces the one before, as when speech is still being recognised. Nothing is
  // settled until `write` inserts the full date, whose space at the end must do no harm.
  for (const heard of ['5', '5 January', '5 January 2', '5 January 20']) await compose(heard)
  await write('5 January 2027', '5 January 2027 ', 'Process', true)
  await page.keyboard.press('Tab')
  await expect.poll(() => date.inputValue()).toBe('2027-01-05')
  expect(faults).toEqual([])
})

test('On an Android phone, where a word is being written until a space, Enter takes it at once', async () => {
  const { page, faults } = await signIn('sales', 'phone')
  const { compose, press } = await writer(page)
  await open(page, '/Inventory/Transaction/SalesOrder')
  const debtor = page.getByRole('combobox', { name: 'Debtor', exact: true })
  await debtor.fill('')
  await compose('Cash Sales')
  await page.getByRole('option', { name: 'Cash Sales' }).first().waitFor()
  // The composition is still open here, yet the key bears its real code 13 instead of 229. That is
  // what lets Enter take the option.
  await press('Enter', 13)
  await expect.poll(() => debtor.inputValue()).toMatch(/ : Cash Sales$/)
  expect(faults).toEqual([])
})
