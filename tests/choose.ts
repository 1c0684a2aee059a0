import type { Locator, Page } from 'playwright-core'

/** Clicks into a select list once nothing covers it, types, and takes the first option that holds the text. */
export async function choose(within: Page | Locator, name: string, text: string): Promise<void> {
  const box = within.getByRole('combobox', { name, exact: true })
  await box.click()
  await box.fill(text)
  await box.page().getByRole('option', { name: text }).first().click()
}
