import type { Page } from 'playwright-core'
import { PrinterSetup } from '../common/actions/pos/printerSetup.ts'

/** Makes the page a simulated phone without any printer, whichever one the till's journey gives the company meanwhile. */
export async function simulatePrinterless(page: Page): Promise<void> {
  await page.route(`**${PrinterSetup.getPrinterSetup.path}*`, (route) => route.fulfill({ json: { data: [] } }))
  await page.evaluate(() => localStorage.setItem('device', 'simulated'))
  await page.reload()
}
