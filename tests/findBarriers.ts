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
    // What fades in or out has neither its colours nor its place.
    const passing = document.getAnimations().filter(({ effect }) => effect?.getComputedTiming().endTime !== Infinity)
    await Promise.allSettled(passing.map(({ finished }) => finished))
    // An open list belongs to its button or field, as a dialog does: it needs no landmark around it.
    const checks = {
      region: { options: { regionMatcher: 'dialog, svg, [role$=dialog], [role=menu], [role=listbox]' } },
    }
    // Describing each element that has passed takes longer than the checks.
    const options = { checks, resultTypes: ['violations' as const], selectors: false, preload: false }
    const { violations } = await axe.run(options)
    return violations.map(({ id, nodes }) => `${id}: ${nodes[0]?.html}`)
  })
}
