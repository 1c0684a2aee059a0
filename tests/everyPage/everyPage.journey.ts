/*
 * Starts one demo before the tests and reads what its companies have stored; the tests share both,
 * and the demo is stopped after the last. The first group walks stretches of routes at once, as
 * phone and as desktop, and gathers what each visit finds wrong. Two more tests need no full walk:
 * one reads the translations from disk, the other plants faults in a page to prove that the walk
 * reports them.
 */
import { readdirSync, readFileSync } from 'node:fs'
import { join } from 'node:path'
import { afterAll, beforeAll, describe, expect, test } from 'vitest'
import { routes } from '../../common/routes/routes.ts'
import { useBrowser } from '../openBrowser.ts'
import { beginWalk, type Sight } from './beginWalk.ts'
import { findEnglish, readStored } from './findEnglish.ts'
import { type Demo, startOwnDemo } from './ownDemo.ts'
import { stretches } from './stops.ts'

useBrowser()

let demo: Demo
let stored: Set<string>
beforeAll(async () => {
  demo = await startOwnDemo()
  stored = await readStored(demo)
})
afterAll(() => demo.stop())

// Two sights stand for all four: the tests of the translations prove that both languages have the same keys.
const sights: Sight[] = [
  { window: 'phone', locale: 'th' },
  { window: 'desktop', locale: 'zh' },
]

describe.concurrent.each(sights)('on a $window in $locale', (sight) => {
  test.for(stretches)(
    'the pages from $from on have no error, English word or barrier, and fit the window',
    { timeout: 1_800_000 },
    async ({ walker, stops }, { onTestFinished }) => {
      const walk = await beginWalk(demo, stored, walker, sight)
      // Registered before the first visit, so the window is closed even when a visit throws or the
      // expectation fails.
      onTestFinished(walk.end)
      const faults: string[] = []
      // One after another, since a walk has a single current page. Faults are gathered so that one
      // bad page doesn't hide those after it.
      for (const route of stops) faults.push(...(await walk.visit(route)))
      expect(faults, faults.join('\n')).toEqual([])
    },
  )
})

test.each(sights)('no text in $locale holds an English word, shown or not', ({ locale }) => {
  const folder = join(import.meta.dirname, '../../client/translations', locale)
  const texts = readdirSync(folder)
    .flatMap((part) => Object.values<string>(JSON.parse(readFileSync(join(folder, part), 'utf8'))))
    .map((text) => text.replace(/{{.*?}}/g, ''))
  // With nothing stored and nothing sent, international words and literal texts alone are excused.
  expect(findEnglish(texts, new Set(), [])).toEqual([])
})

test('the walk notices what is wrong with a page', async () => {
  const { currentPage, visit, inspect } = await beginWalk(demo, stored, 'Kestrova Trading', sights[0]!)
  const route = (path: string) => routes.find((each) => each.path === path)!
  expect(await visit(route('/Accounting/Master/BankListing'))).toEqual([])
  const page = currentPage()

  // "Sales" is stored too, as a role, but this page has not been sent it.
  expect(stored).toContain('Sales')
  await page.evaluate(() => {
    const planted = '<p>Sales</p><input aria-label="ชื่อ Name"><p style="width: 500px">ก</p><button></button>'
    document.querySelector('main')!.insertAdjacentHTML('beforeend', `<div id="planted">${planted}</div>`)
    console.error('Planted')
  })
  // The order counts: texts, width and barriers come from one look, and the console's errors are
  // added last.
  expect(await inspect()).toEqual([
    'English: Sales',
    'English: ชื่อ Name',
    expect.stringMatching(/^scrolls sideways/),
    expect.stringMatching(/^button-name/),
    expect.stringMatching(/^console: Planted/),
  ])
  await page.locator('#planted').evaluate((planted) => planted.remove())

  // This route hands over without being listed as one that does, so the walk must report it.
  expect(await visit(route('/Reports/Sales/Store/Today/ByStore'))).toEqual([
    '/Reports/Sales/Store/Today/ByStore · leads to /Reports/Sales/Store/Today',
  ])
})
