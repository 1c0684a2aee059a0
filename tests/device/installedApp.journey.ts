/*
 * Runs the app as installed on a phone or desktop, with its own storage, camera, printer and
 * service worker, and at last as a plain browser tab for contrast. A device from takePhone can be
 * started several times, and what one start keeps is there for the next; the tests about scanning,
 * working offline and new versions build on that. Starts with options then take away the
 * connection, room or permissions. The order of steps matters throughout: a worker must have kept
 * its files before a later start can depend on them.
 */
import { readFile } from 'node:fs/promises'
import type { Page } from 'playwright-core'
import { expect, inject, test, vi } from 'vitest'
import { drawCode, waitUntilKept } from '../../bench/phone.ts'
import { Keyboard } from '../../client/device/Keyboard.ts'
import { choose } from '../choose.ts'
import { openApp, signInOnPhone, takePhone } from '../installedApp.ts'
import { open, signIn, submitSignIn, useBrowser, visit } from '../openBrowser.ts'

useBrowser()

/**
 * Names must match as a whole, since "Print" would otherwise also fit "Print or export".
 */
const press = (page: Page, name: string) => page.getByRole('button', { name, exact: true }).click()

/** A browser that was once allowed one serial port; `printed` is what the port got, in hexadecimal. */
function offerSerialPort() {
  // The function is sent to the page as text, so it may use only what it declares itself and what
  // the browser offers.
  const printed: string[] = []
  // Two digits for each byte keep the text unambiguous: a line feed is "0a", not "a". Array.from
  // is needed because a map on the bytes themselves would turn the texts back into numbers.
  const write = (bytes: Uint8Array) => void printed.push(...Array.from(bytes, (b) => b.toString(16).padStart(2, '0')))
  // The port has no stream until it is opened, so a print that skips the opening fails.
  const port = { writable: null as unknown, open: async () => (port.writable = new WritableStream({ write })) }
  Object.defineProperty(navigator, 'serial', { value: { getPorts: async () => [port] } })
  Object.assign(window, { printed })
}

/** Prints an order from its listing and answers what the printer got. */
async function printOrder(page: Page, reference: string, printed: string): Promise<string> {
  await open(page, '/Inventory/Transaction/SalesOrderListing')
  await page.getByRole('textbox', { name: 'Reference No' }).fill(reference)
  await press(page, 'SEARCH')
  // The search has to narrow the listing to one order first, because a click on one of several
  // Print buttons is refused.
  await expect.poll(() => page.getByRole('button', { name: 'Print', exact: true }).count()).toBe(1)
  await press(page, 'Print')
  // The name of the variable is put into an expression that the page evaluates, so the same code
  // reads the serial port and the simulated printer.
  const read = () => page.evaluate<string>(`${printed}.join('')`)
  // Bytes may come in several parts. The signature line with its three line feeds marks the end,
  // and only then is the whole read.
  await expect.poll(read).toContain(Buffer.from('Signature\n\n\n').toString('hex'))
  return read()
}

test('a salesman sets up the app by a login code, scans an order, gets its PDF and prints it', async () => {
  const office = await signIn('admin')
  await open(office.page, '/SetupUtilities/CompanyQR')
  const shown = office.page.locator('img[src*="pictures/login"]')
  // Decoding ends once the picture can be drawn; an earlier screenshot could show an empty frame
  // and give the camera nothing to read.
  await shown.evaluate((picture: HTMLImageElement) => picture.decode())
  const loginCode = await shown.screenshot()

  const phone = await takePhone()
  await phone.film(loginCode)
  const { page, faults } = await openApp(phone)
  const asked = page.waitForResponse(/Companies\/DEMO/)
  await press(page, 'SCAN QR')
  await asked
  await signInOnPhone(page, 'sales', '+60123456025')

  await open(page, '/Inventory/Transaction/SalesOrder')
  await choose(page, 'Debtor', 'Cash Sales')
  // The term is filled in after the debtor has been chosen, and the order goes on only when it is
  // there.
  await expect.poll(() => page.getByRole('textbox', { name: 'Term' }).inputValue()).toContain('COD')
  await press(page, 'ORDERS')
  for (const [text, format, product] of [
    ['2900000000018', 'EAN13', 'BEV-0001'],
    ['HSE-0003', 'Code128', 'HSE-0003'],
  ] as const) {
    // The code is drawn into the film before each scan: first digits that stand for BEV-0001, then
    // a product code that stands for itself.
    await phone.film(await drawCode(text, format))
    // A camera that is opened while it still closes shows the old film.
    await vi.waitFor(
      async () => {
        // Every try presses the button again and gives the product ten seconds, within a minute in
        // all.
        await press(page, 'Scan')
        await page.getByRole('button', { name: product }).waitFor({ timeout: 10_000 })
      },
      { timeout: 60_000 },
    )
  }
  // Both waits begin before the button is pressed. Asking for PUT leaves out replies that merely
  // read an order.
  const saved = page.waitForResponse((reply) => reply.request().method() === 'PUT' && /SalesOrder/.test(reply.url()))
  const download = page.waitForEvent('download')
  await press(page, 'SAVE AS PDF')
  const [{ hd_refno }] = await (await saved).json()
  // Read as latin1, every byte becomes one character, so the first five characters are the first
  // five bytes of the file.
  expect((await readFile(await (await download).path(), 'latin1')).slice(0, 5)).toBe('%PDF-')
  expect(faults).toEqual([])

  const next = await openApp(phone)
  await next.page.evaluate(offerSerialPort)
  await next.page.getByText('Main Menus').waitFor()
  const simulated = await signIn('sales', 'phone')
  // The choice of device is stored first and the page then reloaded, so that the app starts with
  // it.
  await simulated.page.evaluate(() => localStorage.setItem('device', 'simulated'))
  await simulated.page.reload()
  await simulated.page.waitForFunction(() => 'simulatedDevice' in window)
  await simulated.page.evaluate('simulatedDevice.connectedPrinter = "paired"')
  // The same order is printed twice, through the serial port and on the simulated printer, and
  // both must get exactly the same bytes.
  expect(await printOrder(next.page, hd_refno, 'printed')).toBe(
    await printOrder(simulated.page, hd_refno, 'simulatedDevice.printed'),
  )

  // The phone stays bound: the next sign-in asks for no password by text message.
  await press(next.page, 'Shortcuts')
  await press(next.page, 'Log Out')
  await submitSignIn(next.page, 'sales')
  await next.page.getByText('Main Menus').waitFor()
  expect(next.faults).toEqual([])
})

test('the window installed on a desktop saves invoices and listings as PDF files, and binds no phone', async () => {
  const desktop = await takePhone()
  // These settings give the device a large window without touch, which makes it a desktop instead
  // of a phone.
  const window = { viewport: { width: 1440, height: 900 }, hasTouch: false, isMobile: false }
  const { page, faults } = await openApp(desktop, '/Login/DEMO', window)
  await submitSignIn(page, 'sales')
  await page.getByText('Main Menus').waitFor()
  // The download is awaited before the button is pressed, and the answer pairs the offered file
  // name with the first five characters of the content.
  const save = async (button: () => Promise<void>) => {
    const download = page.waitForEvent('download')
    await button()
    const file = await download
    return [file.suggestedFilename(), (await readFile(await file.path(), 'latin1')).slice(0, 5)]
  }
  const isPdf = (name: RegExp) => [expect.stringMatching(name), '%PDF-']

  await open(page, '/Reports/Product/StockBalance')
  await choose(page, 'Store', 'Klang')
  await press(page, 'SEARCH')
  // A row of the chosen store shows that the report has arrived; printing sooner could catch an
  // empty one.
  await page.getByRole('cell', { name: 'KLG' }).first().waitFor()
  const print = async () => {
    await press(page, 'Print or export')
    await page.getByRole('menuitem', { name: 'PRINT' }).click()
  }
  expect(await save(print)).toEqual(isPdf(/^kestrovaerp_\d+\.pdf$/))

  await open(page, '/Inventory/Transaction/TaxInvoice')
  await choose(page, 'Debtor', 'Cash Sales')
  await press(page, 'ORDERS')
  await choose(page, 'Select Product', 'HSE-0003')
  expect(await save(() => press(page, 'SAVE AS PDF'))).toEqual(isPdf(/_TaxInvoice_\w+\.pdf$/))
  expect(faults).toEqual([])
})

test('the app can be installed, opens without a connection and takes a new version at its next start', async () => {
  const phone = await takePhone()
  const { page } = await openApp(phone, '/Login/DEMO')
  await signInOnPhone(page, 'cashier')
  await waitUntilKept(page)
  const browser = await page.context().newCDPSession(page)
  // An empty list means that the browser itself finds nothing to prevent installing.
  expect(await browser.send('Page.getInstallabilityErrors')).toEqual({ installabilityErrors: [] })
  // Gathers the paths of all entries in all caches of the app, without their hosts and queries.
  const kept = await page.evaluate(async () => {
    const lists = await Promise.all((await caches.keys()).map(async (name) => (await caches.open(name)).keys()))
    return lists.flat().map(({ url }) => new URL(url).pathname)
  })
  // Only the start page, assets, translations and the manifest may be kept. A path such as
  // /api/Product/1 would be left in the list and fail the test.
  expect(kept.filter((path) => !/^\/(assets\/|translations\/|manifest|$)/.test(path))).toEqual([])
  // The workers for PDF and faces, and fonts and binary files, must not be among what is kept at
  // installing.
  expect(kept.filter((path) => /(pdf|face)Worker|\.(ttf|wasm|bin)$/.test(path))).toEqual([])

  // To a browser, a worker at another address is a new version.
  await page.evaluate(() => navigator.serviceWorker.register('sw.js?next').then(() => undefined))
  const versions = () =>
    page.evaluate(async () => {
      const { active, waiting } = await navigator.serviceWorker.ready
      return [active, waiting].map((worker) => worker?.scriptURL.replace(/.*\//, ''))
    })
  // The new worker has to wait, because the open page still belongs to the first one.
  await expect.poll(versions, { timeout: 30_000 }).toEqual(['sw.js', 'sw.js?next'])

  // With the browser's own cache emptied, the next start can only live on what the service worker
  // kept.
  await browser.send('Network.clearBrowserCache')
  // Nothing listens at this proxy, so the service worker is cut off too.
  const cutOff = { offline: true, proxy: { server: 'http://127.0.0.1:1', bypass: '<-loopback>' } }
  const offline = await openApp(phone, '/', cutOff)
  await offline.page.getByText('Main Menus').waitFor()
  await offline.page.getByRole('main').getByRole('link', { name: 'Mobile POS' }).click()
  await offline.page.getByRole('main').locator('a[href^="#/MobilePOS/"]').first().waitFor()
  expect(await offline.page.getByText('Cannot connect').count()).toBe(0)
  // The earlier page was the last user of the old worker, so the waiting one is in charge from
  // this start on.
  expect(await offline.page.evaluate(() => navigator.serviceWorker.controller?.scriptURL)).toContain('?next')
})

test('a phone without any room left signs in, stays signed in, and is not left with an old version', async () => {
  const phone = await takePhone()
  const start = async (path: string, isFull = true) => {
    const page = await phone.start()
    const browser = await page.context().newCDPSession(page)
    const { origin } = new URL(inject('url'))
    // The limit of one byte is set before the page is loaded, so the app meets it from its very
    // first request.
    if (isFull) await browser.send('Storage.overrideQuotaForOrigin', { origin, quotaSize: 1 })
    await page.goto(`${inject('url')}/#${path}`)
    return page
  }
  await signInOnPhone(await start('/Login/DEMO'), 'reader')
  // One start with room lets the worker install itself. The start after it is full again, and so
  // has a kept version but no space for another.
  const roomy = await start('/', false)
  await roomy.getByText('Main Menus').waitFor()
  await waitUntilKept(roomy)

  const page = await start('/')
  await page.getByText('Main Menus').waitFor()
  const isControlled = () => page.evaluate(() => Boolean(navigator.serviceWorker.controller))
  expect(await isControlled()).toBe(true)
  // The next version has a file that isn't kept yet.
  await page.evaluate(async () => {
    // Taking one script out of the cache forces the next version to store it again, which cannot
    // succeed without room.
    const name = (await caches.keys()).find((one) => one.includes('precache'))!
    const files = await caches.open(name)
    await files.delete((await files.keys()).find(({ url }) => url.endsWith('.js'))!)
  })
  // One that comes before the app looks for new versions passes unseen.
  const meetNext = () =>
    page.evaluate(async () => {
      const kept = await navigator.serviceWorker.getRegistration()
      // A new number in the address makes each attempt a new version, and its failure is swallowed
      // because it is expected. Nothing is registered once no worker is left, or the poll would
      // bring one back and never end.
      await (kept && navigator.serviceWorker.register(`sw.js?${Date.now()}`).catch(() => undefined))
      return Boolean(kept)
    })
  await expect.poll(meetNext, { timeout: 60_000, interval: 2000 }).toBe(false)
  // A page keeps its worker until it is loaded again, even if the registration is gone.
  await page.reload()
  await page.getByText('Main Menus').waitFor()
  expect(await isControlled()).toBe(false)
})

test('a window that is never closed takes a new version once it is left with nothing typed in it', async () => {
  const phone = await takePhone()
  const { page, faults } = await openApp(phone, '/Login/DEMO')
  await signInOnPhone(page, 'accounts')
  await waitUntilKept(page)
  // The clock is replaced before the reload, so that the timers the app sets at its start obey
  // runFor.
  await page.clock.install()
  await open(page, '/Accounting/Master/Bank')
  await page.reload()
  const name = page.getByRole('textbox', { name: 'Name', exact: true })
  await name.fill('Half a name')
  // The registration cannot be handed from the page to the test, so the promise ends in undefined.
  await page.evaluate(() => navigator.serviceWorker.register('sw.js?next').then(() => undefined))
  const waiting = () => page.evaluate(async () => Boolean((await navigator.serviceWorker.ready).waiting))
  await expect.poll(waiting).toBe(true)
  // Moves the clock on by 601 seconds, just past ten minutes, and runs the timers due in between.
  await page.clock.runFor('10:01')
  // With text in the field neither may change: the words stay and the new version goes on waiting.
  expect([await name.inputValue(), await waiting()]).toEqual(['Half a name', true])

  await name.fill('')
  await page.clock.runFor('10:01')
  // The same 601 seconds with an empty field now put the new worker in charge, and the form must
  // come back afterwards.
  await expect.poll(() => page.evaluate(() => navigator.serviceWorker.controller?.scriptURL)).toContain('?next')
  await name.waitFor()
  expect(faults).toEqual([])
})

test('the scanner can be left, and a blocked camera says how to allow it', async () => {
  const phone = await takePhone()
  const { page, faults } = await openApp(phone, '/Login/DEMO')
  await press(page, 'SCAN QR')
  // The state of a video is 0 until it has data, which counts as not yet true.
  await page.waitForFunction(() => document.querySelector('video')?.readyState)
  // The stream is held on to here because the video leaves with the scanner. After Cancel it must
  // be inactive, which means that the camera was let go.
  const stream = await page.evaluateHandle(() => document.querySelector('video')!.srcObject as MediaStream)
  // The scanner has to fill the whole screen of 390 by 844 pixels, without a margin.
  expect(await page.getByRole('dialog').boundingBox()).toEqual({ x: 0, y: 0, width: 390, height: 844 })
  await press(page, 'Cancel')
  await page.getByText('Scanning cancelled').waitFor()
  expect(await stream.evaluate(({ active }) => active)).toBe(false)
  expect(faults).toEqual([])

  const refusing = await openApp(phone, '/Login/DEMO', { permissions: [], locale: 'th' })
  // In Thai the button has another name, so it is found by its attribute.
  await refusing.page.locator('[data-tour=scan]').click()
  await refusing.page.getByText('กล้องถูกบล็อก กรุณาอนุญาต').waitFor()
})

test('a tab stays a browser, and the focus handler hands back what was typed into its stand-in', async () => {
  const { page, faults } = await visit('phone', '/Login/DEMO')
  const name = page.getByLabel('USERNAME')
  await name.fill('ad')
  await name.blur()
  expect(await page.getByRole('button', { name: 'SCAN QR' }).count()).toBe(0)
  // Like every function given to evaluate, the handler runs in the page without the scope of its
  // module.
  await page.evaluate(Keyboard.initUIHandler)
  await name.focus()
  await page.keyboard.type('min')
  expect(await name.inputValue()).toBe('ad')
  await page.keyboard.press('Enter')
  await page.getByLabel('PASSWORD', { exact: true }).focus()
  await page.keyboard.type('kestrova-demo')
  expect(await page.locator('body > form input').getAttribute('type')).toBe('password')
  await page.locator('body > form input').blur()
  expect(await page.locator('body > form').count()).toBe(0)
  await press(page, 'SIGN IN')
  await page.getByText('Main Menus').waitFor()
  // Only the installed app registers a worker; in a tab there must be none.
  expect(await page.evaluate(() => navigator.serviceWorker.getRegistration())).toBeUndefined()
  expect(faults).toEqual([])
})
