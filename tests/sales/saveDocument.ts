import type { Page } from 'playwright-core'
import { expect } from 'vitest'

/**
 * Presses a button that saves a sales document, and answers the header that the service has stored. The next document
 * then stands ready, and asks before it is left.
 */
export async function saveDocument(page: Page, button = 'SAVE', confirm?: () => Promise<void>) {
  const reply = page.waitForResponse((response) => /Header\/\w+\/(Create|Update)/.test(response.url()))
  await page.getByRole('button', { name: button, exact: true }).click()
  await confirm?.()
  const [header] = await (await reply).json()
  await page.getByText(`${header.hd_refno} Record saved.`).waitFor()
  await expect.poll(() => page.getByLabel('Document Type').inputValue()).not.toBe('')
  return header
}
