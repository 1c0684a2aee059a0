import type { Page } from 'playwright-core'
import { inject, onTestFinished } from 'vitest'
import { makePhone, type Phone } from '../bench/phone.ts'
import { submitSignIn, watchFaults } from './openBrowser.ts'
import { readCode } from './outbox.ts'

/** A new phone, which is thrown away when the journey ends. */
export async function takePhone(): Promise<Phone> {
  const phone = await makePhone()
  onTestFinished(() => phone.discard())
  return phone
}

/** Opens the installed app from the home screen, anew where it was open. */
export async function openApp(phone: Phone, path = '/', settings?: Parameters<Phone['start']>[0]) {
  const page = await phone.start(settings)
  page.setDefaultTimeout(30_000)
  const faults = watchFaults(page)
  await page.goto(`${inject('url')}/#${path}`)
  return { page, faults }
}

/**
 * Signs a demo user in at the app's login page and binds the phone with the password that goes to a number; without a
 * number the binding is skipped. A user has one phone, so journeys that bind take different users.
 */
export async function signInOnPhone(page: Page, login: string, phoneNumber?: string): Promise<void> {
  const device = page.waitForResponse((reply) => reply.url().includes('/api/User/Device/GetUserDevice'))
  await submitSignIn(page, login)
  if ((await (await device).json()).user_device) await page.getByRole('button', { name: 'Next' }).click()
  if (phoneNumber) {
    await page.getByRole('textbox', { name: 'Phone number' }).fill(phoneNumber)
    await page.getByRole('textbox', { name: 'Device name' }).fill(`Phone of ${login}`)
    await page.getByRole('button', { name: 'SUBMIT' }).click()
    await page.getByRole('textbox', { name: 'OTP number' }).fill(await readCode(phoneNumber))
  }
  await page.getByRole('button', { name: phoneNumber ? 'CONFIRM' : 'SKIP' }).click()
  await page.getByText('Main Menus').waitFor()
}
