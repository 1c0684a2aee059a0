import type { Page } from 'playwright-core'
import { expect } from 'vitest'

/**
 * Loads the page anew with keys that bear times of their own, however long the machine takes for them: those of a hand,
 * but for what the answer types as a scanner does, so long after the key before.
 */
export async function timeKeys(page: Page): Promise<(codes: string, pause?: number) => Promise<void>> {
  await page.addInitScript(`{
    const times = new WeakMap()
    window.keyPause = 120
    window.lastKey = 0
    Object.defineProperty(KeyboardEvent.prototype, 'timeStamp', {
      get() {
        if (!times.has(this)) times.set(this, (window.lastKey += window.keyPause))
        return times.get(this)
      },
    })
    addEventListener('keydown', (event) => void event.timeStamp, { capture: true })
  }`)
  await page.reload()
  await expect.poll(() => page.getByText('Main Menus').count()).toBeGreaterThan(0)
  return async (codes, pause = 500) => {
    await page.evaluate(`window.lastKey += ${pause}; window.keyPause = 5`)
    await page.keyboard.type(codes)
    await page.evaluate('window.keyPause = 120')
  }
}
