import { readFile } from 'node:fs/promises'
import { createRequire } from 'node:module'
import type { Page } from 'playwright-core'

declare global {
  var axe: typeof import('axe-core')
}

const script = await readFile(createRequire(import.meta.url).resolve('axe-core/axe.min.js'), 'utf8')

/** What an automatic check has to say of the page, each with the first place. */
export async function findBarriers(page: Page): Promise<string[]> {
  if (await page.evaluate(() => !('axe' in window))) await page.evaluate(script)
  return page.evaluate(async () => {
    // Describing each element that has passed takes longer than the checks.
    const { violations } = await axe.run({ resultTypes: ['violations'], selectors: false, preload: false })
    return violations.map(({ id, nodes }) => `${id}: ${nodes[0]?.html}`)
  })
}
