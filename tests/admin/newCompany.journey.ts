/*
 * Follows a freshly registered company through its administrator on a desktop and its clerk on a
 * phone, from the first account to an upgrade of its database. The first test fills the shared
 * visits and the company, and the later ones go on in the same open pages, so none of them can run
 * alone or in another order. The clerk's password changes on the way. Where the pages offer no way
 * to a state, such as a lost phone or a damaged table, SQL sets it up in the company's own schema.
 */
import type { Page } from 'playwright-core'
import { expect, inject, test } from 'vitest'
import { choose } from '../choose.ts'
import { findBarriers } from '../findBarriers.ts'
import { open, useBrowser, type Visit, visit } from '../openBrowser.ts'
import { readCode } from '../outbox.ts'
import { activate, registerCompany, type RegisteredCompany } from '../registerCompany.ts'
import { runSql } from '../runSql.ts'

// One company of their own, whose story the journeys tell in order: they change its rights and break its tables.
useBrowser()

const users = '/SetupUtilities/UserSetup'
const press = (page: Page, name: string) => page.getByRole('button', { name, exact: true }).click()
let admin: Visit
let clerk: Visit
let company: RegisteredCompany

test('a new administrator gives a clerk an account', async () => {
  company = await registerCompany('Meranti Works', 'owner@meranti.example')
  admin = await activate('owner@meranti.example', 'desktop')
  const { page } = admin
  await open(page, `${users}/UserByDepartment`)
  await page.getByRole('textbox', { name: 'Login' }).fill('clerk')
  await page.getByRole('textbox', { name: 'Display Name' }).fill('Clerk')
  await page.getByRole('textbox', { name: 'Email', exact: true }).fill('clerk@meranti.example')
  await choose(page, 'Roles', 'Staff')
  await page.keyboard.press('Escape')
  await press(page, 'CREATE AND SENDMAIL')
  clerk = await activate('clerk@meranti.example', 'phone')
})

test('a route that is granted appears in the menus of the role; the last administrator keeps his', async () => {
  const { page } = admin
  // The boxes are named by their routes. The quotes are needed because a path with slashes is no
  // valid bare value in a selector.
  const box = (path: string) => page.locator(`[name="${path}"]`)
  // Without a role the address leads to the listing.
  await page.goto(`${inject('url')}/#${users}/Authorization/RoleAuthorization`)
  await page.getByRole('row', { name: 'Staff' }).getByRole('button', { name: 'Edit' }).click()
  // Clearing the root first shows what the next two checks do: ticking a route ticks those above
  // it, so '/' comes back and '/Billing' is set without having been touched.
  await box('/').uncheck()
  await box('/Accounting/Master/BankListing').check()
  await box('/Billing/Dashboard').check()
  expect([await box('/').isChecked(), await box('/Billing').isChecked()]).toEqual([true, true])
  expect(await findBarriers(page)).toEqual([])
  await press(page, 'UPDATE')
  await page.getByText('Updated Access Authorization').waitFor()

  // The clerk's page was loaded before the right was granted, and the reload lets it build its
  // menus anew.
  await clerk.page.reload()
  await clerk.page.getByRole('link', { name: 'Accounting' }).click()
  await clerk.page.getByRole('link', { name: 'Master' }).click()
  await clerk.page.getByRole('link', { name: 'Bank', exact: true }).waitFor()
  await open(clerk.page, '/Billing/Dashboard')
  // The two are the administrator and the clerk.
  await clerk.page.getByText('Used: 2 Active User(s)').waitFor()
  expect(await clerk.page.getByRole('button', { name: 'Pay', exact: true }).isDisabled()).toBe(true)

  await press(page, 'BACK TO LIST')
  await page.getByRole('row', { name: 'Administrator' }).getByRole('button', { name: 'Edit' }).click()
  // This is the right to reach these very settings. With it gone from the only administrator,
  // nobody could give it back, so the update is refused and the change stays on the form as 'To be
  // revoked'.
  await box(`${users}/Authorization/RoleAuthorizationListing`).uncheck()
  await press(page, 'UPDATE')
  await page.getByText('At least one active user must keep the right').click()
  await page.getByText('To be revoked').waitFor()
  // Else the form asks before it is left.
  await press(page, 'RESET')
  await page.getByText('To be revoked').waitFor({ state: 'detached' })
})

test('a user changes his password with the present one', async () => {
  const { page } = clerk
  await open(page, '/MyProfile')
  // Two things are wrong at once: the confirmation is empty and the present password is a guess.
  // The empty box is reported first, and the guess only after it is filled.
  await page.getByLabel('Current Password', { exact: true }).fill('a guess')
  await page.getByLabel('New Password', { exact: true }).fill('second-password')
  await press(page, 'UPDATE')
  // The focus is awaited because the next keys go to whichever box has it.
  await expect.poll(() => page.locator(':focus').getAttribute('name')).toBe('txtConfirmPass')
  await page.keyboard.type('second-password')
  await press(page, 'UPDATE')
  await page.locator('[name=txtCurPass]:focus').waitFor()
  await page.getByText('The current password is incorrect.').click()
  await page.getByLabel('Current Password', { exact: true }).fill('first-password')
  await press(page, 'UPDATE')
  await page.getByText('Record saved.').waitFor()
  // The box is emptied after saving, so the change of address below doesn't set a password again.
  expect(await page.getByLabel('New Password', { exact: true }).inputValue()).toBe('')

  // A new address needs the present password too. The old one is now refused and the new one
  // accepted, which proves that the change above took effect.
  await page.getByLabel('Email', { exact: true }).fill('clerk.new@kestrova.example')
  await press(page, 'UPDATE')
  await page.locator('[name=txtCurPass]:focus').waitFor()
  await page.keyboard.type('first-password')
  await press(page, 'UPDATE')
  await page.getByText('The current password is incorrect.').click()
  await page.getByLabel('Current Password', { exact: true }).fill('second-password')
  await press(page, 'UPDATE')
  await page.getByText('Record saved.').waitFor()
})

test('a user at the limit of phones binds another only after he is unlocked, and registers his face', async () => {
  const { page } = clerk
  // Gives the clerk an employee record and a phone bound elsewhere, with three changes already
  // counted. The insert and the update are one statement, so the new emp_id passes straight from
  // one to the other.
  await runSql(`set search_path to ${company.schema};
    with hired as (insert into thp_employee (emp_code, emp_firstname) values ('C1', 'Clerk') returning emp_id)
    update usermst set user_emp_id = emp_id, user_device = 'lost', user_device_changed = 3
    from hired where user_login = 'clerk'`)
  // The page gets its simulated device from the storage, so it has to be loaded again after this.
  await page.evaluate(() => localStorage.setItem('device', 'simulated'))
  await page.reload()
  await press(page, 'Active Device')
  await page.getByRole('textbox', { name: 'Phone number' }).fill('+66 81 555 0199')
  await press(page, 'SUBMIT')
  // The number was typed with spaces, but the message is filed under the number without them.
  await page.getByPlaceholder('Fill your OTP number').fill(await readCode('+66815550199'))
  await press(page, 'CONFIRM')
  await page.getByText('You have changed your phone too often.').click()

  await open(admin.page, `${users}/UserByBranchListing`)
  await admin.page.getByRole('row', { name: 'clerk' }).getByRole('button', { name: 'Edit' }).click()
  // The list has such buttons, too.
  await admin.page.getByRole('textbox', { name: 'Login' }).waitFor()
  await press(admin.page, 'UNLOCK')
  await admin.page.getByText('Unlocked.').waitFor()

  // The dialog has stayed open with its code since the refusal, so the same attempt goes through
  // once the administrator has unlocked the clerk.
  await press(page, 'CONFIRM')
  await page.getByRole('dialog').waitFor({ state: 'detached' })
  await press(page, 'FACE REGISTRATION')
  await page.getByText('Face Registration - Done.').waitFor()
  expect(await page.getByRole('button', { name: 'Active Device' }).count()).toBe(0)
  const [bound] = await runSql(`select * from ${company.schema}.usermst where user_login = 'clerk'`)
  // The old value 'lost' has given way to an identifier of twenty characters, and the count of
  // changes is back from 3 to 0.
  expect(bound).toMatchObject({ user_device: expect.stringMatching(/^\w{20}$/), user_device_changed: 0 })
  // Both visits have been open since the first test, so this covers what went wrong in the earlier
  // ones as well.
  expect([...admin.faults, ...clerk.faults]).toEqual([])
})

test('support upgrades a company that lacks a column, after a run that stopped', async () => {
  const banks = `${company.schema}.bankmst`
  await runSql(`alter table ${banks} drop column bank_code, drop column bank_officer`)
  // The column returns as plain text and holds 'B' twice. The upgrade stops while these rows are
  // there and succeeds once they are deleted.
  await runSql(`alter table ${banks} add column bank_code text; insert into ${banks} (bank_code) values ('B'), ('B')`)
  const { page, faults } = await visit('desktop', '/Support/UpgradeDatabase')
  await page.getByLabel('Username').fill('support')
  await page.getByLabel('Password', { exact: true }).fill('kestrova-support')
  await page.keyboard.press('Enter')
  await choose(page, 'Clients', 'Meranti Works')
  await page.keyboard.press('Escape')
  await press(page, 'BEGIN UPGRADE')
  await page.getByText(`Error: ${company.cust_id} (The upgrade of Meranti Works is not complete)!`).waitFor()

  await runSql(`delete from ${banks}`)
  await press(page, 'BEGIN UPGRADE')
  await page.getByText('Upgrade Clients Database successful.').waitFor()
  // The query itself would fail if bank_officer were still absent. The result is empty because the
  // rows were deleted before the second run.
  expect(await runSql(`select bank_officer from ${banks}`)).toEqual([])
  expect(faults).toEqual([])
})
