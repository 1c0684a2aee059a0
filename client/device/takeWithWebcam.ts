import { textOf } from './deviceTexts.ts'
import type { PhotoSettings } from './DeviceShellService.ts'
import styles from './takeWithWebcam.module.css'

/** Shows what the computer's camera sees until the user takes the picture. */
export async function takeWithWebcam(direction: PhotoSettings['direction']): Promise<Blob> {
  const facingMode = direction === 'BACK' ? 'environment' : 'user'
  const stream = await navigator.mediaDevices.getUserMedia({
    video: { facingMode, width: { ideal: 1920 }, height: { ideal: 1080 } },
  })
  const video = Object.assign(document.createElement('video'), {
    autoplay: true,
    muted: true,
    playsInline: true,
    srcObject: stream,
  })
  const take = Object.assign(document.createElement('button'), {
    type: 'button',
    className: styles.take,
    disabled: true,
  })
  take.textContent = textOf('Take a picture')
  const cancel = Object.assign(document.createElement('button'), { type: 'button' })
  cancel.textContent = textOf('Cancel')
  const dialog = Object.assign(document.createElement('dialog'), {
    className: styles.dialog,
    ariaLabel: take.textContent,
  })
  const buttons = Object.assign(document.createElement('div'), { className: styles.buttons })
  buttons.append(cancel, take)
  dialog.append(video, buttons)
  document.body.append(dialog)
  try {
    return await new Promise<Blob>((resolve, reject) => {
      video.onloadeddata = () => {
        take.disabled = false
        take.focus()
      }
      take.onclick = () => void toPicture(video).then(resolve, reject)
      cancel.onclick = () => dialog.close()
      dialog.onclose = () => reject(new Error('Camera cancelled.'))
      dialog.showModal()
    })
  } finally {
    for (const track of stream.getTracks()) track.stop()
    dialog.remove()
  }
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
