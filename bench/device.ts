import { addWhenPainted } from './browser.ts'
import { type Figure, percentile95 } from './measure.ts'
import { openUnwatched } from './openUnwatched.ts'
import { drawCode, makePhone, type Phone, waitUntilKept } from './phone.ts'
import type { BenchService } from './startService.ts'

/** What a user of the installed app waits for. */
export async function measureDevice({ url }: BenchService): Promise<Figure[]> {
  const phone = await makePhone()
  try {
    const page = await phone.start()
    await page.goto(`${url}/#/Login/DEMO`)
    await phone.film(await drawCode('2900000000018', 'EAN13'))
    await page.evaluate(addWhenPainted)
    await page.evaluate(() => navigator.serviceWorker.ready.then(() => undefined))
    const scans: number[] = []
    // The first scan also fetches the reader.
    for (let run = 0; run < 10; run++) {
      await page.evaluate(timeScan)
      await page.getByRole('button', { name: 'SCAN QR' }).click()
      scans.push(await page.evaluate(() => window.reaction))
      await page.getByText('2900000000018').waitFor()
      await page.keyboard.press('Escape')
    }

    await page.getByLabel('USERNAME').fill('admin')
    await page.getByLabel('PASSWORD', { exact: true }).fill('kestrova-demo')
    await page.getByRole('button', { name: 'SIGN IN' }).click()
    await page.getByRole('button', { name: 'SKIP' }).click()
    await page.getByText('Main Menus').waitFor()
    await waitUntilKept(page)
    return [
      {
        name: 'From a barcode before the camera to its text',
        value: percentile95(scans),
        unit: 'ms',
        limit: { most: 500 },
      },
      await measureStart(phone, url, false),
      await measureStart(phone, url, true),
    ]
  } finally {
    await phone.discard()
  }
}

/** From the camera's first picture until the page beneath shows again. */
function timeScan() {
  window.reaction = new Promise((resolve) => {
    const follow = ({ timeStamp }: Event) =>
      void window.whenPainted('body:not(:has(video))').then((time) => resolve(time - timeStamp))
    addEventListener('loadeddata', follow, { capture: true, once: true })
  })
}

/** Each run starts the browser anew and ends when the main page shows its modules. */
async function measureStart(phone: Phone, url: string, offline: boolean): Promise<Figure> {
  const times: number[] = []
  const script = `(${String(addWhenPainted)})(); reaction = whenPainted('main a[href="#/Inventory"]')`
  const opening = { profile: await phone.close(), url, offline, slowness: 4, script }
  // So many that the slowest doesn't count: the first after an installation also stores the compiled scripts.
  for (let run = 0; run < 21; run++) times.push(await openUnwatched(opening))
  return {
    name: `First page of the installed app ${offline ? 'offline' : 'online'}, four times slowed`,
    value: percentile95(times),
    unit: 'ms',
    limit: { most: 1000 },
  }
}
