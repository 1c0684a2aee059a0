import { inject } from 'vitest'
import { type Visit, visit } from './openBrowser.ts'
import { readLinkIn } from './outbox.ts'
import { runSql } from './runSql.ts'

export interface RegisteredCompany {
  id: number
  cust_id: string
  schema: string
}

/** What `activate` chooses. */
export const firstPassword = 'first-password'

/** Registers a company in Thailand; its user "admin" is mailed his activation link. */
export async function registerCompany(company: string, email: string): Promise<RegisteredCompany> {
  const body = JSON.stringify({ company, email, region: 'TH' })
  await fetch(`${inject('url')}/public/api/CompanyRegistration`, { method: 'PUT', body })
  const [row] = await runSql('select * from kestrova.companies where name = $1', [company])
  return row as unknown as RegisteredCompany
}

/** Follows the link in the activation mail, which signs its owner in. */
export async function activate(
  address: string,
  window: 'desktop' | 'phone',
  { url, dataDir } = { url: inject('url'), dataDir: inject('dataDir') },
  timeZone?: string,
): Promise<Visit> {
  const visited = await visit(window, await readLinkIn(dataDir, address), timeZone, url)
  const { page } = visited
  await page.locator('[name=password]').fill(firstPassword)
  await page.locator('[name=passwordConfirm]').fill(firstPassword)
  await page.keyboard.press('Enter')
  await page.getByText('Main Menus').waitFor()
  // Some roles are offered a tour.
  await page.addLocatorHandler(page.getByRole('button', { name: 'Skip', exact: true }), (skip) => skip.click())
  return visited
}
