import type { Locator, Page } from 'playwright-core'
import { choose } from '../choose.ts'
import { open, type Visit, visit } from '../openBrowser.ts'
import { makeFolder, start } from '../operations/machines.ts'
import { activate } from '../registerCompany.ts'

export const press = (within: Page | Locator, name: string) => within.getByRole('button', { name, exact: true }).click()
export const box = (within: Page | Locator, name: string) => within.getByRole('textbox', { name, exact: true })

const timeZones = { Malaysia: 'Asia/Kuala_Lumpur', Thailand: 'Asia/Bangkok' }

/**
 * Starts a service without the demo and registers a company on its page. Answers the administrator, signed in, and the
 * way in for whomever he invites.
 */
export async function foundCompany(name: string, region: keyof typeof timeZones = 'Malaysia') {
  const dataDir = await makeFolder()
  const { url } = await start({ DATA_DIR: dataDir })
  const { page, context } = await visit('desktop', '/CompanyRegistration', undefined, url)
  await page.getByLabel('Server Location').selectOption({ label: region })
  await page.getByLabel('Business name').fill(name)
  await press(page, 'Next')
  await page.getByLabel('E-mail address').fill('owner@new.example')
  await press(page, 'Submit')
  await page.getByText('Company Registration Successful').waitFor()
  await context.close()

  const join = (address: string, window: 'desktop' | 'phone'): Promise<Visit> =>
    activate(address, window, { url, dataDir }, timeZones[region])
  return { owner: await join('owner@new.example', 'desktop'), join }
}

/** What is entered in one panel of a form: texts by the name of their field, and choices by their label. */
interface Panel {
  title?: string
  typed?: Record<string, string>
  chosen?: Record<string, string>
}

/** Enters a master record in its form, and waits for its listing. */
export async function addRecord(page: Page, path: string, ...panels: Panel[]): Promise<void> {
  await open(page, path)
  await page.getByRole('button', { name: 'CREATE', exact: true }).waitFor()
  for (const { title, typed = {}, chosen = {} } of panels) {
    if (title) await press(page, title)
    for (const [field, text] of Object.entries(typed)) await page.locator(`[name=${field}]`).fill(text)
    for (const [label, text] of Object.entries(chosen)) await choose(page, label, text)
  }
  await press(page, 'CREATE')
  await page.waitForURL(/Listing$/)
}

/** The rows of the table on a page, each as the words that are read in it. */
export async function readRows(page: Page): Promise<string[]> {
  const rows = await page.locator('tbody').getByRole('row').allInnerTexts()
  return rows.map((row) => row.replace(/\s+/g, ' ').trim())
}
