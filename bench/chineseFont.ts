/*
 * Measures how many kilobytes of the web font a browser loads although its system already has a
 * Chinese font. It unpacks the package's font into a temporary folder, points Fontconfig at that
 * folder through the environment, and adds up the font replies while a listing with Chinese names
 * is shown. The browser is closed before the folder it reads from is removed.
 */
import { mkdtemp, readFile, rm, writeFile } from 'node:fs/promises'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { inflateSync } from 'node:zlib'
import { open, openBrowser, openPage, signIn } from './browser.ts'
import type { Figure } from './measure.ts'

const font = 'node_modules/@fontsource/noto-sans-sc/files/noto-sans-sc-chinese-simplified-400-normal.woff'

/** What a device that has a Chinese font loads of ours, for a listing with Chinese names. */
export async function measureChineseFont(url: string): Promise<Figure> {
  const folder = await mkdtemp(join(tmpdir(), 'kestrova-fonts-'))
  const FONTCONFIG_FILE = join(folder, 'fonts.conf')
  await writeFile(join(folder, 'chinese.ttf'), unpack(await readFile(font)))
  await writeFile(FONTCONFIG_FILE, `<fontconfig><dir>${folder}</dir><cachedir>${folder}</cachedir></fontconfig>`)
  const browser = await openBrowser({ FONTCONFIG_FILE })
  try {
    const page = await openPage(browser)
    const loads: Promise<Buffer>[] = []
    // Listens before the sign-in, so that no font reply goes by unseen. Without any reply the sum
    // is 0.
    page.on('response', (reply) => reply.url().includes('noto-sans-sc') && loads.push(reply.body()))
    await signIn(page, url)
    await open(page, '/Accounting/Master/DebtorListing')
    await page
      .getByRole('cell', { name: /[\u4e00-\u9fff]/ })
      .first()
      .waitFor()
    // Fonts that are still loading must arrive first, or their bytes would be missed.
    await page.evaluate(() => document.fonts.ready)
    const value = Buffer.concat(await Promise.all(loads)).length / 1024
    return { name: 'Chinese font loaded by a device that has one', value, unit: 'KB', limit: { most: 0 } }
  } finally {
    await browser.close()
    await rm(folder, { recursive: true })
  }
}

/** A web font as a system installs it: the same tables, unpacked. */
function unpack(woff: Buffer): Buffer {
  const count = woff.readUInt16BE(12)
  const head = Buffer.alloc(12 + 16 * count)
  woff.copy(head, 0, 4, 8)
  head.writeUInt16BE(count, 4)
  let place = head.length
  const tables = Array.from({ length: count }, (_, index) => {
    // The WOFF header takes 44 bytes and each table's entry 20: tag, offset, packed length,
    // unpacked length and checksum.
    const [tag, start, packed, size, sum] = [0, 4, 8, 12, 16].map((at) => woff.readUInt32BE(44 + 20 * index + at))
    const bytes = woff.subarray(start, start! + packed!)
    // Equal lengths mean that the table was stored unpacked. Tables start at multiples of four, so
    // one of 10 bytes is filled up with zeros to 12, while its entry keeps the 10.
    const table = Buffer.concat([packed === size ? bytes : inflateSync(bytes)], Math.ceil(size! / 4) * 4)
    for (const [at, number] of [tag, sum, place, size].entries()) head.writeUInt32BE(number!, 12 + 16 * index + 4 * at)
    place += table.length
    return table
  })
  return Buffer.concat([head, ...tables])
}
