/*
 * Follows users through their main page, its messages and a picture upload, while callAs changes
 * data on the server behind a page that stays open. Numbers and drawings are read before such a
 * change and polled afterwards, as the page catches up in its own time. Events and requests are
 * awaited from before the step that causes them. Each test ends by expecting that the page
 * gathered no faults.
 */
import { expect, test } from 'vitest'
import { todayIn } from '../../common/rules/businessDays.ts'
import { callAs } from '../callAs.ts'
import { open, signIn, useBrowser } from '../openBrowser.ts'

useBrowser()

const company = 'Kestrova Retail'

test('a user adds, configures, sorts and removes widgets', async () => {
  const { page, faults } = await signIn('accounts', 'desktop', company)
  /** Headings of the main page and its graphs, from first to last. */
  const shown = () =>
    page
      .locator('main')
      .locator('h2, img')
      .evaluateAll((parts) => parts.map((part) => part.getAttribute('alt') ?? part.textContent))
  // A graph is an image and goes by its alt text; a heading has no such attribute and falls back
  // to its text.
  const graphs = ['Report graph 1', 'Report graph 3']
  await expect.poll(shown).toEqual(['Open Frequent', 'Open Recent', ...graphs, 'Quick Access', 'Main Menus'])

  await page.getByRole('button', { name: 'Add widget' }).click()
  const press = (widget: string, button: string) =>
    page.getByRole('row', { name: widget }).getByRole('button', { name: button }).click()
  // The slide makes room for the messages.
  await page.getByRole('button', { name: /^Messages/ }).click()
  await page
    .getByRole('complementary', { name: 'Messages' })
    .getByRole('button', { name: 'Close', exact: true })
    .click()
  await press('Quick Access', 'Add')
  // Three moves lead past Open Frequent, Open Recent and the graphs, which move as one widget
  // however many they are.
  for (let step = 0; step < 3; step++) await press('Quick Access', 'Move up')
  await expect.poll(shown).toEqual(['Quick Access', 'Open Frequent', 'Open Recent', ...graphs, 'Main Menus'])

  await press('Open Frequent', 'Remove')
  await page.getByRole('button', { name: 'Ok' }).click()
  await press('Report Graphs', 'Edit')
  // These buttons switch a graph on or off: the first goes and the second comes, which turns 1 and
  // 3 into 2 and 3.
  await page.getByRole('button', { name: 'Report graph 1' }).click()
  await page.getByRole('button', { name: 'Report graph 2' }).click()
  await page.getByRole('button', { name: 'SAVE' }).click()
  await page.getByText('Record saved.').waitFor()
  expect(await page.getByRole('dialog').count()).toBe(0)
  const arranged = ['Quick Access', 'Open Recent', 'Report graph 2', 'Report graph 3', 'Main Menus']
  await expect.poll(shown).toEqual(arranged)
  // After a reload the order can only come from what was saved, not from the state of the page.
  await page.reload()
  await expect.poll(shown).toEqual(arranged)
  expect(faults).toEqual([])
})

test('a main page left open shows what was sold meanwhile, once its user and the connection are back', async () => {
  const sales = await callAs('sales')
  // The choice is stored before the sign-in, so the page already opens with it.
  await sales.put('/api/UpdateDashboardSelection', { uwm_widget_no: 4, uwm_config: '1' })
  const { page, context, faults } = await signIn('sales', 'phone')
  const graph = page.getByRole('img', { name: 'Report graph 1' })
  const bars = () =>
    graph.evaluate(async (image: HTMLImageElement) => {
      // With force-cache the browser hands out the picture it already holds, however old. An
      // ordinary fetch could bring new figures by itself and hide that the page never renewed its
      // graph.
      const drawn = await (await fetch(image.src, { cache: 'force-cache' })).text()
      // The bars are compared as one string of their tags, so a change in any height or position
      // shows.
      return drawn.match(/<rect x.+?>/g)?.join()
    })
  await graph.waitFor()
  const before = await bars()

  const { dbtr_no: hd_customer } = (
    await sales.put('/api/Debtor/', { dbtr_code: 'LEFT', dbtr_name1: 'Left Open', dbtr_term: 1 })
  ).body
  const { prdt_price: dt_price } = (await sales.get('/api/Product/1')).body
  // The bill bears the date in Kuala Lumpur, which can differ from that of the machine: at 20:00
  // UTC the next day has begun there.
  const billHeader = { hd_type2: 'INV', hd_customer, hd_salesman: 1, hd_trandate: todayIn('Asia/Kuala_Lumpur') }
  const billDetail = [{ dt_prdcode: 1, dt_qty: 1, dt_price, promotion_price: dt_price }]
  const { status, body } = await sales.put('/api/BillHeader/TaxInvoice/Create', { billHeader, billDetail })
  // The reply serves as the message of a failure, because a status alone would not tell why the
  // bill was refused.
  expect([status, body[0]?.hd_active], JSON.stringify(body)).toEqual([200, 1])
  // The connection goes before the page is told that its user is back, so this attempt to renew
  // must fail and leave the old graph in place. Later no second event is sent: the returning
  // connection alone has to bring the new bars.
  await context.setOffline(true)
  // A window without a screen is never out of sight.
  await page.evaluate(() => document.dispatchEvent(new Event('visibilitychange')))
  expect(await graph.isVisible()).toBe(true)
  await context.setOffline(false)
  await expect.poll(bars).not.toBe(before)
  expect(faults).toEqual([])
})

test('a user opens a message, sees the bell count one less, and reads a broadcast with its picture', async () => {
  const { page, faults } = await signIn('cashier', 'phone', company)
  const bell = page.getByRole('button', { name: /^Messages/ })
  // A bell without digits counts as 0, and a text such as "Messages 12" as 12.
  const count = async () => Number(/\d+/.exec(await bell.innerText())?.[0] ?? 0)
  // Until the count has arrived the bell reads as 0, and taking that as the start would make the
  // final number wrong.
  await expect.poll(count).toBeGreaterThan(0)
  const before = await count()
  await bell.click()
  await page
    .getByRole('complementary', { name: 'Messages' })
    .getByRole('button', { name: /Stock count/ })
    .click()
  await page.getByRole('heading', { name: /Stock count/ }).waitFor()
  const picture = page.getByRole('img', { name: 'Picture 1' })
  // The natural width stays 0 while a picture loads and also if it cannot be read, so being
  // visible is not enough.
  await expect.poll(() => picture.evaluate((image: HTMLImageElement) => image.naturalWidth)).toBeGreaterThan(0)
  await expect.poll(count).toBe(before - 1)
  expect(faults).toEqual([])
})

test('an approver who comes back to any open page reads how much waits by then, and is asked nothing on a weak line', async () => {
  const cashier = await callAs('cashier')
  const [approval_group, day] = [2, '2061-05-07']
  const appRgHeader = { approval_group, aprq_start_date: day, aprq_end_date: day, aprq_objective: 'Swap' }
  // Each call adds one request for the approver to decide on, which the bell should then count.
  const ask = async () => {
    const { status, body } = await cashier.put('/api/ApprovalRequest/', { appRgHeader, appRqDetail: [] })
    expect(status, JSON.stringify(body)).toBe(200)
  }
  const { page, context, faults } = await signIn('admin', 'phone')
  const listing = '/Approval/Transaction/ApproverLeaveListing'
  // The page counts once by itself, a second after it has opened.
  const counted = page.waitForResponse(
    (reply) => /CountMessageNumber/.test(reply.url()) && page.url().endsWith(listing),
  )
  await open(page, listing)
  await page.getByRole('heading', { name: 'Leave By Approver' }).waitFor()
  // If this first count came in after the new request, it would raise the number by itself and the
  // next check would pass without the page having noticed its user's return.
  await counted
  const bell = page.getByRole('button', { name: /^Messages/ })
  const count = async () => Number(/\d+/.exec(await bell.innerText())?.[0] ?? 0)
  await expect.poll(count).toBeGreaterThan(0)
  const before = await count()
  const unlock = () => page.evaluate(() => document.dispatchEvent(new Event('visibilitychange')))

  await ask()
  await unlock()
  await expect.poll(count).toBe(before + 1)
  // The wait begins before the event is sent. A failed request proves that the page did ask while
  // it was offline, so the absence of a Retry question means something.
  const failed = page.waitForEvent('requestfailed')
  await context.setOffline(true)
  await unlock()
  await failed
  // This one is made while the page is offline, so the bell has to stay at one more than before.
  await ask()
  expect(await page.getByRole('button', { name: 'Retry...' }).count()).toBe(0)
  expect(await count()).toBe(before + 1)
  await context.setOffline(false)
  // From 5 waiting at the start, the bell must now show 7, with nothing but the connection to
  // prompt it.
  await expect.poll(count).toBe(before + 2)
  expect(faults).toEqual([])
})

test("a script under a picture's name is refused, a picture is kept", async () => {
  const { page, faults } = await signIn('hr', 'desktop', company)
  await open(page, '/HumanResource/Master/Employee/3')
  await page.getByRole('button', { name: 'Documents' }).click()
  // Both uploads go by the same name and type, so only their content can make the difference. The
  // file chooser is awaited before the click that opens it.
  const choose = async (buffer: Buffer) => {
    const chosen = page.waitForEvent('filechooser')
    await page.getByRole('button', { name: 'Choose file: Picture 1' }).click()
    await (await chosen).setFiles({ name: 'me.png', mimeType: 'image/png', buffer })
  }
  await choose(Buffer.from('<script>alert(1)</script>'))
  await page
    .getByText(
      'Only pictures (JPEG, PNG, GIF, WebP) and documents (PDF, Word, Excel, PowerPoint, text, CSV) can be uploaded.',
    )
    .waitFor()
  await page.keyboard.press('Escape')
  // A screenshot is a real PNG, which makes it a picture that has to be accepted.
  await choose(await page.screenshot())
  await expect.poll(() => page.getByLabel('Picture 1').first().inputValue()).toMatch(/\.png$/)
  expect(faults).toEqual([])
})
