import { mkdtemp, readFile, rm, writeFile } from 'node:fs/promises'
import { createRequire } from 'node:module'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { type BrowserContext, chromium, type Page } from 'playwright-core'
import { leanChromium } from './leanChromium.ts'
import sharp from 'sharp'
import { prepareZXingModule, writeBarcode } from 'zxing-wasm/writer'

type Settings = Parameters<typeof chromium.launchPersistentContext>[1]

/** A phone with the app on its home screen, for journeys and measurements. It keeps its storage when the app closes. */
export interface Phone {
  /** Closes the app where it is open, and starts the browser for it anew; the page is still empty. */
  start(settings?: Settings): Promise<Page>
  /** Holds a picture before the camera, from the next time that it opens. */
  film(picture: Buffer): Promise<void>
  /** Closes the app, and answers the folder in which its browser keeps everything. */
  close(): Promise<string>
  discard(): Promise<void>
}

/** Makes a phone that has nothing stored, stands in Kuala Lumpur and allows camera and position. */
export async function makePhone(): Promise<Phone> {
  const folder = await mkdtemp(join(tmpdir(), 'kestrova-phone-'))
  const film = join(folder, 'camera.mjpeg')
  let context: BrowserContext | undefined
  const phone: Phone = {
    async start(settings) {
      await context?.close()
      context = await chromium.launchPersistentContext(join(folder, 'profile'), {
        executablePath: process.env.CHROMIUM,
        args: [leanChromium, '--use-fake-device-for-media-stream', `--use-file-for-fake-video-capture=${film}`],
        viewport: { width: 390, height: 844 },
        hasTouch: true,
        isMobile: true,
        locale: 'en-GB',
        timezoneId: 'Asia/Kuala_Lumpur',
        geolocation: { latitude: 3.1412, longitude: 101.6865, accuracy: 12 },
        permissions: ['camera', 'geolocation'],
        ...settings,
      })
      // Chromium's emulation doesn't reach "display-mode".
      await context.addInitScript(() => Object.defineProperty(navigator, 'standalone', { value: true }))
      return context.pages()[0]!
    },
    film: async (picture) =>
      writeFile(
        film,
        await sharp(picture).resize(1280, 720, { fit: 'contain', background: 'white' }).jpeg().toBuffer(),
      ),
    async close() {
      await context?.close()
      return join(folder, 'profile')
    },
    async discard() {
      await context?.close()
      await rm(folder, { recursive: true, force: true, maxRetries: 3 })
    },
  }
  await phone.film(Buffer.from('<svg xmlns="http://www.w3.org/2000/svg" width="16" height="9"/>'))
  return phone
}

/** A code as a camera sees it: small in the picture, a little askew and not quite sharp. */
export async function drawCode(text: string, format: 'QRCode' | 'EAN13' | 'Code128'): Promise<Buffer> {
  const writer = await readFile(createRequire(import.meta.url).resolve('zxing-wasm/writer/zxing_writer.wasm'))
  prepareZXingModule({ overrides: { wasmBinary: new Uint8Array(writer).buffer } })
  const { image, error } = await writeBarcode(text, { format, scale: 4 })
  if (!image) throw new Error(error)
  return sharp(await image.arrayBuffer())
    .rotate(4, { background: 'white' })
    .extend({ top: 200, bottom: 200, left: 200, right: 200, background: 'white' })
    .blur(0.8)
    .png()
    .toBuffer()
}

/** Waits until the app's files and the texts of its main page are kept for a start without a connection. */
export async function waitUntilKept(page: Page): Promise<void> {
  await page.evaluate(async () => {
    await navigator.serviceWorker.ready
    while (!(await caches.match('translations/en/Main.json', { ignoreVary: true })))
      await new Promise((resolve) => setTimeout(resolve, 50))
  })
}
