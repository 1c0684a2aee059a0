import type { Page } from 'playwright-core'

/** Presses a button that saves a sales document, and answers the header that the service has stored. */
export async function saveDocument(page: Page, button = 'SAVE', confirm?: () => Promise<void>) {
  const reply = page.waitForResponse((response) => /Header\/\w+\/(Create|Update)/.test(response.url()))
  await page.getByRole('button', { name: button, exact: true }).click()
  await confirm?.()
  const [header] = await (await reply).json()
  await page.getByText(`${header.hd_refno} Record saved.`).waitFor()
  return header
}
