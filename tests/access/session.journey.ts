/*
 * Plays what can befall a session in the browser: a wrong password, a change of company, a session
 * that has run out, a lost connection, files gone after an upgrade, and a log-out in another tab.
 * Tabs that are opened from one context share their storage, which is how one tab affects the
 * other here. Failures are made by routes that abort, delay or answer requests, by writing to the
 * page's database, or by ending the session at the service. What follows then shows whether the
 * page recovers and whether typed input survives.
 */
import type { Page } from 'playwright-core'
import { expect, test } from 'vitest'
import { choose } from '../choose.ts'
import { endAtService } from '../endAtService.ts'
import { open, signIn, submitSignIn, useBrowser, visit } from '../openBrowser.ts'

useBrowser()

/** Changes what the browser keeps of the session. */
const keep = (page: Page, values: Record<string, unknown>) =>
  page.evaluate(
    (changes) =>
      new Promise<void>((resolve) => {
        // Opened without a version number, the database keeps the version that the application
        // gave it.
        const opening = indexedDB.open('qel')
        opening.onsuccess = () => {
          const change = opening.result.transaction('values', 'readwrite')
          for (const [key, value] of Object.entries(changes)) change.objectStore('values').put(value, key)
          // The promise waits for the whole transaction, not for single puts, so a page that is
          // opened afterwards reads the changed values. The connection is closed because one left
          // open can block a later upgrade or deletion of the database.
          change.oncomplete = () => {
            opening.result.close()
            resolve()
          }
        }
      }),
    values,
  )

// The two windows differ at the start: on the desktop the user name must already have the focus,
// on the phone it need not.
test.each(['desktop', 'phone'] as const)(
  'a first visitor finds the companies, corrects his password and changes company (%s)',
  async (window) => {
    const { page, faults } = await visit(window)
    // With a keyboard he types at once.
    await page.locator(`[name=inputUsername]${window === 'desktop' ? ':focus' : ''}`).fill('reader')
    const password = page.getByLabel('PASSWORD', { exact: true })
    await password.fill('wrong')
    // Whoever is faster than the list of companies has to choose one.
    await expect.poll(() => page.getByRole('combobox', { name: 'Select Company' }).inputValue()).not.toBe('')
    await page.keyboard.press('Enter')
    await page.getByText('Login or Password is incorrect.').waitFor()
    // The refused password is marked, so typing replaces it and closes the notice.
    const countMarked = (box: HTMLInputElement) => box.selectionEnd! - box.selectionStart!
    // With the whole text marked, the selection runs from 0 to 5, which is the length of "wrong".
    // The next keys are typed without a click, so they rely on both this selection and the focus.
    await expect.poll(() => password.evaluate(countMarked)).toBe('wrong'.length)
    await page.keyboard.type('kestrova-demo')
    await page.getByRole('button', { name: 'SIGN IN' }).click()
    await page.getByRole('banner').getByText('Kestrova Trading').waitFor()
    await open(page, '/Accounting/Master/Bank/1')
    // Only the end of the title is compared, as the bank's own text may stand before it.
    await expect.poll(() => page.title()).toMatch(/Bank – Kestrova Trading – KestrovaERP$/)

    await page.getByRole('button', { name: 'Shortcuts' }).click()
    await page.getByRole('button', { name: 'Log Out' }).click()
    await page.getByRole('combobox', { name: 'Select Company' }).selectOption({ label: 'Kestrova Retail' })
    await page.getByLabel('USERNAME').fill('reader')
    await page.getByLabel('PASSWORD', { exact: true }).fill('kestrova-demo')
    await page.keyboard.press('Enter')
    await page.getByRole('banner').getByText('Kestrova Retail').waitFor()
    // The bank of the same number is another one here.
    await page.evaluate(() => {
      // history.go returns before the address has changed, so the listener is set first and the
      // test waits for the event.
      const isBack = new Promise((done) => addEventListener('hashchange', done, { once: true }))
      // Two steps back lead past the login page to the bank that was opened for Kestrova Trading.
      history.go(-2)
      return isBack.then(() => undefined)
    })
    await expect.poll(() => page.title()).toBe('Main – Kestrova Retail – KestrovaERP')
    // Not just the content but the address too has to be that of the main page, or a reload would
    // open the bank after all.
    expect(new URL(page.url()).hash).toBe('#/')
    expect(faults).toEqual([])
  },
)

test('a session that has run out goes on in every tab without a word, and one that is over ends at the login page', async () => {
  const { page, context, faults } = await signIn('reader')
  // The store belongs to the browser context, so this change also holds for the tab that is opened
  // next.
  await keep(page, { MSET: 1 })
  const other = await context.newPage()
  const renewals: string[] = []
  // Both tabs write to one list because the count for the whole browser matters: 1 renewal for two
  // tabs, not 1 for each.
  for (const tab of [page, other])
    tab.on('request', (request) => request.url().endsWith('/oauth/token') && renewals.push(request.url()))
  // The tabs start together so that both need a renewal at the same time. The replacement swaps
  // whatever follows the "#", so the second tab gets the same application at another page.
  await Promise.all([open(page, '/Accounting'), other.goto(page.url().replace(/#.*/, '#/Inventory'))])
  await page.locator('main').getByRole('link', { name: 'Master' }).waitFor()
  await other.locator('main').getByRole('link', { name: 'Master' }).waitFor()
  expect(renewals).toHaveLength(1)

  // This time RT is replaced as well, so the renewal can't succeed and the session is really over.
  await keep(page, { MSET: 1, RT: '1:stranger' })
  // The page may turn to the login while it is still being opened, so a failure of this step is
  // ignored. The button awaited next decides.
  await open(page, '/Inventory').catch(() => undefined)
  await page.getByRole('button', { name: 'SIGN IN' }).waitFor()
  expect(faults).toEqual([])
})

test('a lost connection is offered to be tried again, and the page then opens as if nothing had been', async () => {
  const { page, context, faults } = await signIn('admin')
  // Just the calls to the service fail. The application's own files still load, so it can show its
  // notice.
  await context.route('**/api/**', (route) => route.abort())
  await open(page, '/Accounting/Master/BankListing')
  const notice = page.getByRole('alertdialog', { name: 'Cannot connect to server' })
  await notice.getByRole('button', { name: 'Retry...' }).click()
  // The connection is still cut at the first retry, so the notice has to be there again. Only the
  // second retry can succeed.
  await notice.waitFor()
  await context.unroute('**/api/**')
  await notice.getByRole('button', { name: 'Retry...' }).click()
  await page.getByRole('columnheader', { name: 'Officer' }).waitFor()
  expect(await notice.count()).toBe(0)
  expect(faults).toEqual([])
})

test('a page that is first opened without a connection comes with "Retry..."', async () => {
  const { page, context } = await signIn('admin')
  // Here the files fail too, not just the calls, so the page's own code can't arrive. Signing in
  // has to come first, as it needs the connection.
  await context.route('**/*', (route) => route.abort())
  await open(page, '/SetupUtilities/CompanyQR')
  const retry = page.getByRole('button', { name: 'Retry...' })
  await retry.waitFor()
  await context.unroute('**/*')
  await retry.click()
  await page.locator('main img').waitFor()
})

test('a page whose files are missing, as after an upgrade, starts the application anew, but once', async () => {
  const { page, context } = await signIn('admin')
  const isPage = /\/assets\/(screens|partials)-/
  // The address without its "#" part is what the browser requests when the application starts
  // anew, so the route below catches exactly such a start.
  const start = page.url().replace(/#.*/, '')
  // A window may stand open over several upgrades.
  for (const hours of [0, 100]) {
    // The second round lies 100 hours, or 360,000,000 milliseconds, after the present. A new start
    // that was made in the first round must not forbid one then.
    await page.clock.setSystemTime(Date.now() + hours * 3_600_000)
    // The files stay missing until the start page is requested. If the application didn't start
    // anew, the image awaited below would not come.
    await context.route(isPage, (route) => route.fulfill({ status: 404 }))
    // The new start brings their new names.
    await context.route(start, async (route) => {
      await context.unroute(isPage)
      // The request goes on to handlers set earlier and then to the network. In the second round
      // the handler of the first still stands and is passed through as well.
      return route.fallback()
    })
    await open(page, '/SetupUtilities/CompanyQR')
    await page.locator('main img').waitFor()
    await open(page, '/')
    await page.getByText('Main Menus').waitFor()
    // The reload drops the screens that are already loaded, so the next round has to ask for their
    // files again.
    await page.reload()
  }

  await context.unrouteAll()
  // Nothing lifts this route, so a new start doesn't help. The page has to say so in the end
  // instead of starting over and over.
  await context.route(isPage, (route) => route.abort())
  await open(page, '/MyProfile')
  await page.getByText('This page could not be shown').waitFor()
})

test('what was typed is hidden while another tab is signed out, and saved under its own user once he is back', async () => {
  const { page, context, faults } = await signIn('admin')
  await open(page, '/Accounting/Master/Bank/1')
  const name = page.getByRole('textbox', { name: 'Name', exact: true })
  // Had an earlier run left this name behind, finding it at the end would prove nothing. The check
  // further down therefore expects true.
  const isOld = (await name.inputValue()) !== 'Typed Bank'
  await name.fill('Typed Bank')
  const [other, papers] = [await context.newPage(), await context.newPage()]
  await papers.goto(page.url().replace(/#.*/, '#/HumanResource/Master/EmployeeListing'))
  // The listing has to be filled before the log-out, or there would be nothing to hide.
  await papers.getByText('E002').first().waitFor()
  await other.goto(page.url().replace(/#.*/, '#/'))
  await other.getByRole('button', { name: 'Shortcuts' }).click()
  await other.getByRole('button', { name: 'Log Out' }).click()

  // The next person reads nothing here.
  await papers.getByRole('button', { name: 'SIGN IN' }).waitFor()
  const notice = page.getByRole('dialog', { name: 'You are signed out' })
  await notice.waitFor()
  // innerText leaves out what is not rendered, so this is what a person in front of the screen
  // could read.
  const texts = await page.locator('body').innerText()
  // The notice may name the company and the user whose input is waiting, but nothing of the form
  // beneath it.
  expect([texts.includes('Kestrova Trading\nadmin'), texts.includes('Bank'), isOld]).toEqual([true, false, true])
  // A screen reader goes by the accessibility tree, which could still hold what the eye no longer
  // sees.
  expect(await page.locator('body').ariaSnapshot()).not.toContain('Bank')
  // Going back while the notice stands must not cost the typed name, which is checked after the
  // sign-in.
  await page.goBack()
  // The other tab takes the same user to another company, so the name could end up in the wrong
  // books if the page simply took over the newest session.
  await submitSignIn(other, 'admin', 'Kestrova Retail')
  await other.getByRole('banner').getByText('Kestrova Retail').waitFor()

  const password = notice.getByLabel('PASSWORD', { exact: true })
  await password.fill('wrong')
  await page.keyboard.press('Enter')
  await notice.getByText('Login or Password is incorrect.').waitFor()
  // Nobody types before the wrong one is marked, which comes a moment after the text.
  await expect.poll(() => password.evaluate((box: HTMLInputElement) => box.selectionEnd! - box.selectionStart!)).toBe(5)
  await page.keyboard.type('kestrova-demo')
  await page.keyboard.press('Enter')
  await name.waitFor()
  expect(await name.inputValue()).toBe('Typed Bank')
  await page.getByRole('button', { name: /^(SAVE|UPDATE)$/ }).click()
  await page.getByRole('cell', { name: 'Typed Bank' }).waitFor()
  // The saved name has to belong to the company in which it was typed, not to Kestrova Retail,
  // which the other tab had entered meanwhile.
  expect(await page.getByRole('banner').innerText()).toContain('Kestrova Trading')
  // One browser has one user. Whoever comes back to this tab would enter the other company's papers here.
  await other.getByRole('banner').getByText('Kestrova Trading').waitFor()
  const told = other.getByRole('alertdialog', { name: 'You have signed in to Kestrova Trading in another tab.' })
  await told.getByRole('button', { name: 'Ok' }).click()
  await open(other, '/Accounting')
  await other.locator('main').getByRole('link', { name: 'Master' }).waitFor()
  // Once confirmed, the message stays away when the other tab moves on, and the tab that caused
  // the change gets none.
  expect((await told.count()) + (await page.getByRole('alertdialog').count())).toBe(0)
  expect(faults).toEqual([])
})

test('an order typed on a phone that was put away is saved, though its store and its session are gone', async () => {
  const { page, faults } = await signIn('sales', 'phone')
  await open(page, '/Inventory/Transaction/SalesOrder')
  await choose(page, 'Debtor', 'Cash Sales')
  await page.getByRole('button', { name: 'ORDERS' }).click()
  await choose(page, 'Select Product', 'BEV-0001')
  await page.getByRole('button', { name: /^BEV-0001 : / }).waitFor()
  await endAtService(page)
  // What such a phone leaves of the page's database; that of a new frame works.
  await page.evaluate(() => {
    const fail = () => {
      throw new DOMException('Connection to Indexed Database server lost.', 'UnknownError')
    }
    // A connection that is already open fails at its next transaction, and a new one can't be
    // opened either. A frame has its own global objects, so these changes don't reach its
    // prototypes.
    IDBDatabase.prototype.transaction = fail
    IDBFactory.prototype.open = fail
  })
  await page.getByRole('button', { name: 'SAVE', exact: true }).click()
  await page.getByRole('dialog', { name: 'You are signed out' }).getByLabel('PASSWORD', { exact: true }).waitFor()
  // The line break is typed as Enter and sends the form. No field is clicked, so the notice must
  // have put the focus into the password.
  await page.keyboard.type('kestrova-demo\n')
  await page.getByText(/^SO\d+ Record saved\.$/).waitFor()
  // The next start finds the session in the same store.
  await page.reload()
  await page.getByRole('combobox', { name: 'Debtor', exact: true }).waitFor()
  expect(faults).toEqual([])
})

test('one press tries again, or signs in again, for a text that is still looked up', async () => {
  const { page, context, faults } = await signIn('admin')
  await open(page, '/Inventory/Transaction/TaxInvoice')
  const press = (name: string | RegExp) => page.getByRole('button', { name }).click()
  const debtor = page.getByRole('combobox', { name: 'Debtor', exact: true })
  await debtor.waitFor()
  await context.route('**/SelectOptions/Debtor*', (route) => route.abort())
  // The pattern above matches a whole part of the path, so it doesn't cover this second address.
  await context.route('**/InventorySelectOptions/Debtor*', (route) => route.abort())
  await debtor.fill('Cash Sales')
  // The debtor is typed but not yet found when the next panel is asked for, so the lookup has to
  // finish first. It fails, and the retry must complete both.
  await press(/^ORDERS/)
  await page.getByRole('button', { name: 'Retry...' }).waitFor()
  await context.unrouteAll()
  await press('Retry...')
  await page.getByRole('button', { name: /^DEBTOR.*Cash Sales/ }).waitFor()

  await endAtService(page)
  // The search finds out that nobody is signed in any more only once he has pressed.
  let goOn = () => {}
  // The executor runs at once, so goOn is already the resolving function when it is called below.
  // After that call, later requests pass without waiting.
  const pressed = new Promise<void>((resolve) => (goOn = resolve))
  await context.route('**/api/**', (route) => pressed.then(() => route.fallback()))
  await page.getByRole('combobox', { name: 'Select Product' }).fill('BEV-0001')
  await press(/^GENERAL/)
  // Only now do the held requests reach the service and learn that the session has ended.
  goOn()
  await page.getByRole('dialog').getByLabel('PASSWORD', { exact: true }).fill('kestrova-demo')
  await press('SIGN IN')
  // The product typed before the sign-in has become a line of the order, without a second press on
  // GENERAL.
  await page.getByRole('button', { name: /^ORDERS.*1 line/ }).waitFor()
  expect(faults).toEqual([])
})

test('what was typed before a log-out elsewhere can be given up', async () => {
  const { page, context } = await signIn('admin', 'phone')
  await open(page, '/Accounting/Master/Bank')
  await page.getByRole('textbox', { name: 'Name', exact: true }).fill('Nobody needs this')
  const other = await context.newPage()
  await other.goto(page.url().replace(/#.*/, '#/'))
  await other.getByRole('button', { name: 'Shortcuts' }).click()
  await other.getByRole('button', { name: 'Log Out' }).click()
  await page.getByRole('button', { name: 'Give up what was typed' }).click()
  await page.getByRole('button', { name: 'Yes' }).click()
  await page.getByLabel('USERNAME').waitFor()
  // Giving up must take the notice away along with the input, so that the login page is free to
  // use.
  expect(await page.getByRole('dialog').count()).toBe(0)
})
