import styles from './cameraPage.module.css'
import type { PhotoSettings } from './DeviceShellService.ts'
import { textOf } from './deviceTexts.ts'
import { explainRefusal } from './Refusal.ts'
import { Webcam } from './Webcam.ts'

interface CameraPage<T> {
  title: string
  direction: PhotoSettings['direction']
  /** Longer side of the picture in pixels, as far as the camera has it. */
  size: number
  /** Lies over the picture. */
  overlay?: HTMLElement
  /** Stands beside "Cancel". */
  button?: HTMLButtonElement
  /** Runs once the picture shows; its answer closes the page. */
  work(video: HTMLVideoElement): Promise<T>
}

/** Shows what the camera sees, on a phone over the whole screen. Answers nothing when the user cancels. */
export async function showCameraPage<T>(page: CameraPage<T>): Promise<T | undefined> {
  const webcam = new Webcam()
  const { video } = webcam
  const cancel = Object.assign(document.createElement('button'), { type: 'button', textContent: textOf('Cancel') })
  const buttons = Object.assign(document.createElement('div'), { className: styles.buttons })
  const dialog = Object.assign(document.createElement('dialog'), { className: styles.page, ariaLabel: page.title })
  buttons.append(cancel, page.button ?? '')
  dialog.append(video, page.overlay ?? '', buttons)
  // The page opens at once: it takes a second tap, and can be left while the browser still asks for the camera.
  document.body.append(dialog)
  dialog.showModal()
  const close = () => dialog.close()
  addEventListener('hashchange', close)
  try {
    return await new Promise<T | undefined>((resolve, reject) => {
      cancel.onclick = close
      dialog.onclose = () => resolve(undefined)
      video.onloadeddata = () => void page.work(video).then(resolve, reject)
      openCamera(webcam, page).catch(reject)
    })
  } finally {
    removeEventListener('hashchange', close)
    close()
    dialog.remove()
    webcam.stop()
  }
}

async function openCamera(webcam: Webcam, { direction, size }: CameraPage<unknown>): Promise<void> {
  const facingMode = direction === 'BACK' ? 'environment' : 'user'
  await webcam
    .start({ facingMode, width: { ideal: size }, height: { ideal: (size * 9) / 16 } })
    .catch((failure: Error) => {
      if (failure.name === 'NotFoundError') throw new Error(textOf('This device has no camera.'))
      return explainRefusal('camera')(failure)
    })
}
