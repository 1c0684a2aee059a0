import styles from './cameraPage.module.css'
import { showCameraPage } from './cameraPage.ts'
import type { PhotoSettings } from './DeviceShellService.ts'
import { textOf } from './deviceTexts.ts'

/** Shows what the camera sees until the user takes the picture. */
export async function takeWithWebcam(direction: PhotoSettings['direction']): Promise<Blob> {
  const title = textOf('Take a picture')
  const button = Object.assign(document.createElement('button'), {
    type: 'button',
    className: styles.take,
    textContent: title,
    disabled: true,
  })
  const picture = await showCameraPage({
    title,
    direction,
    size: 1920,
    button,
    async work(video) {
      button.disabled = false
      button.focus()
      await new Promise((resolve) => (button.onclick = resolve))
      return toPicture(video)
    },
  })
  if (!picture) throw new Error('Camera cancelled.')
  return picture
}

function toPicture(video: HTMLVideoElement): Promise<Blob> {
  const canvas = Object.assign(document.createElement('canvas'), { width: video.videoWidth, height: video.videoHeight })
  canvas.getContext('2d')!.drawImage(video, 0, 0)
  return new Promise((resolve, reject) =>
    canvas.toBlob(
      (picture) => (picture ? resolve(picture) : reject(new Error('The camera gave no picture.'))),
      'image/jpeg',
      1,
    ),
  )
}
