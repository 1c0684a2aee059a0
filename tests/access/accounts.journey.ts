/*
 * Drives a browser through the ways into an account: registering a company, choosing a password by
 * a mailed link, resetting a forgotten one, and binding a phone to a user. The links come out of
 * the test mailbox and are opened like any address, and one SQL statement ages them. The steps
 * inside a test build on each other, since a link is first run out, then replaced, spoilt, used
 * and used again. Tests end by checking that the visited pages collected no faults.
 */
import type { Page } from 'playwright-core'
import { expect, test } from 'vitest'
import { open, signIn, submitSignIn, useBrowser, visit } from '../openBrowser.ts'
import { readLink } from '../outbox.ts'
import { runSql } from '../runSql.ts'

useBrowser()

/** Lets every link that was mailed to an address run out. */
const expireLinks = (address: string) =>
  runSql('update kestrova.links set expire_date = now() where email = $1', [address])

/**
 * Fills in the form behind a mailed link and sends it with Enter. It first confirms with one "!"
 * too many, so "gaharu-lane" meets "gaharu-lane!" and the form has to refuse. It doesn't wait for
 * the outcome: the caller waits for the text that tells whether the link was accepted, had run out
 * or was used.
 */
async function choosePassword(page: Page, path: string, password = 'gaharu-lane'): Promise<void> {
  await open(page, path)
  const again = page.locator('[name=passwordConfirm]')
  await page.locator('[name=password]').fill(password)
  await again.fill(`${password}!`)
  await page.getByText('Confirm Password incorrect.').waitFor()
  // isEnabled looks once and doesn't retry, so the message has to be awaited first.
  expect(await page.locator('[type=submit]').isEnabled()).toBe(false)
  await again.fill(password)
  await page.keyboard.press('Enter')
}

test('a business registers, its administrator sets a password by mail and finds working menus', async () => {
  const { page, faults } = await visit('phone', '/CompanyRegistration')
  // The time in the address keeps the mails of this run apart from those of an earlier one.
  const address = `owner${Date.now()}@gaharu.example`
  await page.getByRole('button', { name: 'Next' }).click()
  await page.getByText("Data can't be blank.").waitFor()
  await page.getByLabel('Business name').fill('Gaharu Lane Coffee')
  await page.keyboard.press('Enter')
  await page.getByLabel('E-mail address').fill(address)
  // Making a company takes a second, and some press again.
  let sent = 0
  // The listener has to stand before Enter is pressed, or the first request would go uncounted.
  page.on('request', (request) => {
    if (request.method() === 'PUT') sent++
  })
  // Two presses in a row, of which one may lead to a PUT.
  for (const _ of [1, 2]) await page.keyboard.press('Enter')
  await page.getByText('Company Registration Successful').waitFor()
  expect(sent).toBe(1)

  const late = await readLink(address)
  // This ages whatever links the address has at that moment, so it must come before RESEND, or the
  // new link would run out as well.
  await expireLinks(address)
  await choosePassword(page, late)
  await page.getByText('Your activation key has been expired.').waitFor()
  await page.getByRole('button', { name: 'RESEND' }).click()
  await page.getByText('Please check your email account for new one.').waitFor()
  const link = await readLink(address, late)
  // The last four characters are replaced, which leaves the link its length and its beginning. The
  // true link is used after this, so a refused attempt must not have spent it.
  await choosePassword(page, link.replace(/.{4}$/, 'AAAA'))
  await page.getByText('This link is not valid.').waitFor()

  await choosePassword(page, link)
  await page.getByRole('button', { name: 'Skip' }).click()
  await page.getByRole('link', { name: 'Accounting' }).click()
  await open(page, '/Accounting/Master/Bank')
  await page.getByRole('textbox', { name: 'Code', exact: true }).fill('B1')
  await page.getByRole('textbox', { name: 'Name', exact: true }).fill('First bank')
  await page.getByRole('button', { name: 'CREATE' }).click()
  await page.getByText('Record saved.').waitFor()

  // Many keep the mail as their way in, also to a device that doesn't know the company yet.
  const elsewhere = (await visit('desktop', link)).page
  // The password is the same as the one already set, so it is the link that gets refused and not
  // the password.
  await choosePassword(elsewhere, link)
  await elsewhere.getByText('This link has already been used.').waitFor()
  await elsewhere.getByRole('button', { name: 'TO LOGIN' }).click()
  // The company is chosen a moment after the login page appears, hence the poll.
  await expect.poll(() => elsewhere.locator('option:checked').innerText()).toBe('Gaharu Lane Coffee')
  // A reload needs the session that the activation has stored.
  await open(page, '/')
  await page.reload()
  await page.getByText('Gaharu Lane Coffee').waitFor()
  expect(faults).toEqual([])
})

test('a user who has forgotten his password chooses a new one by mail, once', async () => {
  // A new password ends all sign-ins of its user, and nobody else's journey takes this one.
  const address = 'sales@kestrova.example'
  const { page, faults } = await visit('desktop', '/Login/DEMO')
  await page.getByRole('button', { name: 'Forget password? click' }).click()
  await page.locator('[name=comp_id]').selectOption({ label: 'Kestrova Retail' })
  await page.getByLabel('Fill your email address.').fill(address)
  await page.getByRole('button', { name: 'RESET PASSWORD' }).click()
  await page.getByRole('button', { name: 'BACK TO LOGIN' }).click()

  const link = await readLink(address)
  // submitSignIn is given no password, so the one chosen here has to be the one it types. Another
  // value would lock out the sign-in below and other journeys that sign in as sales.
  await choosePassword(page, link, 'kestrova-demo')
  await page.getByRole('button', { name: 'TO LOGIN' }).click()
  await submitSignIn(page, 'sales', 'Kestrova Retail')
  await page.getByText('Main Menus').waitFor()

  // A different password is tried on the used link. Were it accepted, later sign-ins of sales
  // would fail.
  await choosePassword(page, link, 'another-one')
  await page.getByText('This link has already been used.').waitFor()
  // After the refusal the page leaves the reset address by itself, with some delay.
  await expect.poll(() => new URL(page.url()).hash).not.toContain('Reset')
  expect(faults).toEqual([])
})

test('a phone adds its company by its id and is bound to one user; another binds it once it is released', async () => {
  const { page, faults } = await visit('phone', '/Login')
  // The mark is set in a page that has already started, so it takes a reload for the application
  // to start with it.
  await page.evaluate(() => localStorage.setItem('device', 'simulated'))
  await page.reload()
  await page.getByRole('button', { name: 'Clean up company selection' }).click()
  await page.getByRole('button', { name: 'Yes' }).click()
  await page.getByText("This device doesn't know your company yet.").waitFor()
  await page.getByRole('button', { name: 'Add company' }).click()
  // Part of an id must not find the company, but small letters may: "DEM" is refused and "demo" is
  // accepted.
  await page.getByLabel('Fill company id.').fill('DEM')
  await page.keyboard.press('Enter')
  await page.getByText('There is no company with this id.').waitFor()
  await page.getByLabel('Fill company id.').fill('demo')
  await page.keyboard.press('Enter')
  await page.getByRole('dialog').waitFor({ state: 'detached' })
  // The phones of Trading's users are bound by other journeys.
  const enter = (login: string) => submitSignIn(page, login, 'Kestrova Retail')
  await enter('staff')
  await page.getByRole('textbox', { name: 'Phone number' }).fill('012 555 0101')
  await page.getByRole('button', { name: 'SUBMIT' }).click()
  // A code has six digits, as the pattern further down shows, so "0" is sure to be wrong.
  await page.getByPlaceholder('Fill your OTP number').fill('0')
  await page.getByRole('button', { name: 'CONFIRM' }).click()
  await page.getByText('OTP is incorrect.').click()

  // The phone stays at its question for the code while somebody else looks the code up at a
  // desktop.
  const helper = await signIn('hr', 'desktop', 'Kestrova Retail')
  await open(helper.page, '/SetupUtilities/OneTimePasswordServiceCenter')
  await helper.page.getByRole('combobox', { name: 'Employee' }).fill('Mei Ling')
  await helper.page.getByRole('option', { name: 'Mei Ling' }).click()
  await helper.page.getByRole('button', { name: 'SEARCH' }).click()
  // The pattern is anchored at both ends, so it takes a text of exactly six digits and not a
  // longer number such as a phone number.
  const code = await helper.page.getByText(/^\d{6}$/).innerText()

  await page.getByPlaceholder('Fill your OTP number').fill(code)
  await page.getByRole('button', { name: 'CONFIRM' }).click()
  await page.getByText('Main Menus').waitFor()

  await page.getByRole('button', { name: 'Shortcuts' }).click()
  await page.getByRole('button', { name: 'Log Out' }).click()
  // The log-out ends the session but not the binding, so another user is turned away on this
  // phone.
  await enter('sales')
  await page.getByText('This device has been activated by user staff').waitFor()
  await page.getByRole('button', { name: 'Close' }).click()

  const admin = await signIn('admin', 'desktop', 'Kestrova Retail')
  await open(admin.page, '/SetupUtilities/UserSetup/UserListing')
  await admin.page.getByRole('row', { name: 'staff' }).getByRole('button', { name: 'UNLOCK' }).click()
  await admin.page.getByRole('button', { name: 'Yes' }).click()
  await admin.page.getByText('Unlocked.').waitFor()
  await enter('sales')
  // The phone asks for a number again instead of showing the menus: the release lets sales begin a
  // binding of his own, and doesn't hand him that of staff.
  await page.getByRole('textbox', { name: 'Phone number' }).waitFor()
  expect([...faults, ...helper.faults, ...admin.faults]).toEqual([])
})
