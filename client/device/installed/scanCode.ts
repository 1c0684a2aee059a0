import { BarcodeDetector, prepareZXingModule, purgeZXingModule } from 'barcode-detector/ponyfill'
import reader from 'zxing-wasm/reader/zxing_reader.wasm?url'
import styles from '../cameraPage.module.css'
import { showCameraPage } from '../cameraPage.ts'
import type { ScanSettings } from '../DeviceShellService.ts'
import { textOf } from '../deviceTexts.ts'

/** Left to itself, the reader would be fetched from a public server. */
const overrides = { locateFile: () => reader }

const otherCamera = Symbol('other camera')

/** Opens the camera and answers the text of the first code that it sees; nothing when the user cancels. */
export async function scanCode(settings: ScanSettings = {}): Promise<string | undefined> {
  // It loads while the camera starts.
  const isLoaded = prepareZXingModule({ overrides, fireImmediately: true }).then(
    () => true,
    () => {
      // Else the failure would be kept for the next scan.
      purgeZXingModule()
      return false
    },
  )
  const { prompt: title = textOf('Hold the code inside the frame'), direction = 'BACK', canSwitch } = settings
  const overlay = Object.assign(document.createElement('div'), { className: styles.frame })
  overlay.append(Object.assign(document.createElement('p'), { textContent: title }))
  const button = Object.assign(document.createElement('button'), {
    type: 'button',
    textContent: textOf('Switch camera'),
  })
  const switched = new Promise<typeof otherCamera>((resolve) => (button.onclick = () => resolve(otherCamera)))
  const found = await showCameraPage({
    title,
    direction,
    size: 1280,
    overlay,
    button: canSwitch ? button : undefined,
    async work(video) {
      if (!(await isLoaded)) throw new Error(textOf('The scanner could not be loaded. Check the connection.'))
      return Promise.race([switched, findCode(video)])
    },
  })
  return found === otherCamera ? scanCode({ ...settings, direction: direction === 'BACK' ? 'FRONT' : 'BACK' }) : found
}

async function findCode(video: HTMLVideoElement): Promise<string | undefined> {
  const detector = new BarcodeDetector({ formats: ['qr_code', 'ean_13', 'ean_8', 'code_128'] })
  // Only the square in the middle is searched: it holds the frame, and takes half the time.
  const side = 720
  const pen = new OffscreenCanvas(side, side).getContext('2d', { willReadFrequently: true })!
  while (video.isConnected) {
    const { videoWidth: width, videoHeight: height } = video
    const cut = Math.min(width, height)
    pen.drawImage(video, (width - cut) / 2, (height - cut) / 2, cut, cut, 0, 0, side, side)
    const [code] = await detector.detect(pen.getImageData(0, 0, side, side))
    if (code) return code.rawValue
    await new Promise((resolve) => video.requestVideoFrameCallback(resolve))
  }
  return undefined
}
