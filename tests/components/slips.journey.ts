/*
 * Checks that a second press on a spot where something else has just come up is not taken as
 * meant, while one that comes later, elsewhere or by key is. `setTime` fixes what
 * `performance.now` returns, so the outcome does not hang on the speed of the machine. The first
 * tests use `place`, which swaps a button for other markup and logs the presses that get through;
 * the later ones try the same on the sign-in page, an order, a keypad and a long list. Presses are
 * often aimed at coordinates measured beforehand, as a locator would follow the control or wait
 * for it.
 */
import type { Page } from 'playwright-core'
import { expect, test } from 'vitest'
import { choose } from '../choose.ts'
import { open, signIn, useBrowser, visit } from '../openBrowser.ts'

useBrowser()

/** The next presses come this many milliseconds after the page was opened, however busy the machine is. */
const setTime = (page: Page, time: number) =>
  page.evaluate(`new Promise((drawn) => requestAnimationFrame(() => requestAnimationFrame(() => {
    performance.now = () => ${time}
    drawn()
  })))`)

/** Puts a button into the middle of the page which gives way to something else once it is pressed. */
const place = (page: Page, next: string) =>
  page.evaluate((markup) => {
    const frame = document.createElement('main')
    frame.style.cssText = 'position:fixed; inset:0; z-index:9999; background:#fff'
    const style = 'style="position:absolute; top:100px; left:100px; width:200px; height:60px"'
    frame.innerHTML = `<button ${style}>First</button>`
    frame.dataset.pressed = ''
    // Each press that gets through adds the name of the element hit and a space. After the first,
    // the log is exactly "button " and the markup is swapped; later presses are logged and change
    // nothing.
    frame.onclick = ({ target }) => {
      frame.dataset.pressed += `${(target as HTMLElement).localName} `
      // `replace` with a text changes the first ">" alone, so the style goes to the outermost tag
      // and the new element lies just where the button was.
      if (frame.dataset.pressed === 'button ') frame.innerHTML = markup.replace('>', ` ${style}>`)
    }
    document.querySelector('#app')!.replaceChildren(frame)
  }, next)

// The last column is the log after two presses: "button " means that the second was swallowed,
// while "button a " means that it reached the link.
test.each([
  ['another button', '<button>Next</button>', 'button '],
  ['a box to tick, beside whose label it lies', '<label><input type="checkbox">Next</label>', 'button '],
  ['a link', '<a href="#/Login">Next</a>', 'button a '],
  ['what only unfolds', '<button aria-expanded="false">Next</button>', 'button button '],
  ['the same button, drawn anew', '<button>First</button>', 'button button '],
])('a second press on the same spot meets %s', async (_, next, pressed) => {
  const { page, faults } = await visit()
  await page.getByLabel('USERNAME').waitFor()
  const told = () => page.locator('main[data-pressed]').getAttribute('data-pressed')
  await setTime(page, 5000)
  await place(page, next)
  // The button covers 100 to 300 across and 100 to 160 down, so this is its middle. The next press
  // lies about 14 pixels off and still counts as the same spot.
  await page.mouse.click(200, 130)
  await page.mouse.click(210, 120)
  expect(await told()).toBe(pressed)
  expect(faults).toEqual([])
})

// Each case changes one thing. The first moves the clock from 5000 to 6001, just over a second;
// the others leave it standing and differ by 50 pixels, still on the same button, or by using a
// key.
test.each([
  ['a second later', async (page: Page) => (await setTime(page, 6001), page.mouse.click(200, 130))],
  ['elsewhere', (page: Page) => page.mouse.click(250, 130)],
  ['by key', (page: Page) => page.getByText('Next').press('Enter')],
])('a press %s is meant', async (_, press) => {
  const { page } = await visit()
  await page.getByLabel('USERNAME').waitFor()
  await setTime(page, 5000)
  await place(page, '<button>Next</button>')
  await page.mouse.click(200, 130)
  await press(page)
  expect(await page.locator('main[data-pressed]').getAttribute('data-pressed')).toBe('button button ')
})

test('a key that is held down presses once, and a finger that closes a notice presses nothing beneath it', async () => {
  const { page, faults } = await visit('phone', '/Login/DEMO')
  let tries = 0
  // The comparison becomes 1 or 0, so `tries` counts the attempts to sign in.
  page.on('request', (request) => (tries += Number(request.url().endsWith('/oauth/token'))))
  await page.getByLabel('USERNAME').fill('sales')
  await page.getByLabel('PASSWORD', { exact: true }).fill('wrong')
  const button = page.getByRole('button', { name: 'SIGN IN' })
  const notice = page.getByText('Login or Password is incorrect.')
  await button.focus()
  // The word has four letters, so the key goes down four times without coming up, which Playwright
  // reports as repeats after the first.
  for (const _ of 'held') await page.keyboard.down('Enter')
  await page.keyboard.up('Enter')
  await notice.waitFor()
  const { x, y } = (await button.boundingBox())!
  // The tap goes to the place of the button, not through its locator, so that it hits the notice
  // lying over it.
  await page.touchscreen.tap(x + 20, y + 20)
  await notice.waitFor({ state: 'detached' })
  expect(tries).toBe(1)
  // With the notice gone, a tap on the same button is meant and makes the second attempt.
  await button.tap()
  await notice.waitFor()
  expect([tries, faults]).toEqual([2, []])
})

test('whoever double-clicks "SAVE" still reads why nothing was saved, and closes that by the next click', async () => {
  const { page, faults } = await signIn('sales')
  await open(page, '/Inventory/Transaction/SalesOrder')
  await page.getByRole('button', { name: 'SAVE', exact: true }).dblclick()
  const notice = page.getByText('You need to have debtor selected to proceed!')
  // The second half of the double click must have left the notice open, or there would be nothing
  // here to click.
  await notice.click()
  await notice.waitFor({ state: 'detached' })
  expect(faults).toEqual([])
})

test('a keypad takes a letter that has come up where "ABC" was', async () => {
  const { page, faults } = await signIn('admin')
  await page.setViewportSize({ width: 844, height: 390 })
  await open(page, '/Sample/Component/QrStation')
  const { x, y, width, height } = (await page.getByRole('button', { name: 'ABC', exact: true }).boundingBox())!
  await setTime(page, 60_000)
  // The names merely count two presses on one point, 12 pixels right of the middle of "ABC". The
  // clock stands still between them, and yet the second must count, as fast typing on a keypad is
  // meant.
  for (const _ of ['ABC', 'W']) await page.mouse.click(x + width / 2 + 12, y + height / 2)
  expect(await page.getByRole('textbox', { name: 'Employee Code' }).inputValue()).toBe('W')
  expect(faults).toEqual([])
})

test('"Save" in a line of an order, tapped twice, does not store the order', async () => {
  const { page, faults } = await signIn('sales', 'phone')
  const slide = page.getByRole('dialog')
  let saves = 0
  page.on('request', (request) => (saves += Number(/OrderHeader.*Create/.test(request.url()))))
  await open(page, '/Inventory/Transaction/SalesOrder')
  await choose(page, 'Debtor', 'Cash Sales')
  await page.getByRole('button', { name: 'ORDERS' }).click()
  await choose(page, 'Select Product', 'BEV-0001')
  // The line comes up where its product was chosen.
  await page.getByRole('button', { name: /^BEV-0001/ }).click()
  await slide.getByRole('textbox', { name: 'Qty' }).fill('2')
  // Measured while the slide is open, because the later taps go to the same point after it has
  // closed.
  const { x, y, width, height } = (await slide.getByRole('button', { name: 'Save' }).boundingBox())!
  const tap = () => page.touchscreen.tap(x + width / 2, y + height / 2)
  await setTime(page, 60_000)
  await tap()
  await slide.waitFor({ state: 'detached' })
  await tap()
  // This is 1001 ms after the first tap. The third tap then stores the order, which proves that
  // the point does lie on its button and that the second tap was held off.
  await setTime(page, 61_001)
  expect(saves).toBe(0)
  await tap()
  await page.getByText(' Record saved.').first().waitFor()
  expect([saves, faults]).toEqual([1, []])
})

test('whoever drags the scroll bar of a long list ticks the next line on the same spot', async () => {
  const { page } = await visit()
  await page.getByLabel('USERNAME').waitFor()
  await setTime(page, 5000)
  await page.evaluate(() => {
    const line = '<p style="height:60px; margin:0"><label><input type="checkbox">Invoice</label></p>'
    document.querySelector('#app')!.innerHTML =
      `<main style="position:fixed; inset:0; z-index:9999; overflow:auto; background:#fff">${line.repeat(50)}</main>`
  })
  const lines = page.getByRole('checkbox')
  const { x, y } = (await lines.first().boundingBox())!
  await page.mouse.click(x + 5, y + 5)
  // Ten lines of 60 pixels are scrolled away, so the eleventh lies exactly where the first was.
  await page.evaluate(() => document.querySelector('main')!.scrollTo(0, 600))
  await setTime(page, 7000)
  await page.mouse.click(x + 5, y + 5)
  // Two ticks mean that the second press was neither swallowed nor spent on unticking the first
  // line.
  expect(await lines.evaluateAll((boxes) => boxes.filter((box) => (box as HTMLInputElement).checked).length)).toBe(2)
})
